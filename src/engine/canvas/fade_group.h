// Fades and blocks everything below an object together.
#pragma once

#include "engine/scene/component.h"

namespace engine {

// What counts for an object is what all groups at and above it say together: alphas multiply, and
// one that forbids is enough. A disabled group doesn't count.
class FadeGroup final : public Component {
 public:
  static void describe(Class<FadeGroup>& c);

  float alpha() const { return alpha_; }
  void setAlpha(float alpha);  // held to 0..1
  bool interactable() const { return interactable_; }
  void setInteractable(bool interactable);
  bool blocksRaycasts() const { return blocksRaycasts_; }
  void setBlocksRaycasts(bool blocks) { blocksRaycasts_ = blocks; }

  // All groups at and above a place.
  struct Sum {
    float alpha = 1;
    bool interactable = true;
    bool blocksRaycasts = true;
  };
  static Sum at(const Transform& place);

  // An interface of components that look at `interactable`.
  class Listener {
   public:
    static void describe(Class<Listener>& c);
    // A group at or above the object has changed, come or gone.
    virtual void onGroupChanged() = 0;

   protected:
    ~Listener() = default;
  };

  void onEnabled() override;
  void onDisabled() override;

 private:
  void tellBelow();

  float alpha_ = 1;
  bool interactable_ = true;
  bool blocksRaycasts_ = true;
};

}  // namespace engine
