// Lets cameras shake.
#pragma once

#include "engine/base/event.h"
#include "engine/render/camera.h"

namespace engine {

// Sits beside a camera. The camera is moved only while it draws: for everybody else it stands
// still.
class CameraShaker final : public Component, public BeforeCull {
 public:
  static void describe(Class<CameraShaker>& c);

  // It grows over `fadeIn` seconds and then dies away over `fadeOut`.
  struct Shake {
    static void describe(Class<Shake>& c);
    float magnitude = 0;
    float roughness = 0;  // changes of direction in a second
    float fadeIn = 0, fadeOut = 0;
    Vec3 positionInfluence{0}, rotationInfluence{0};  // for each axis; units and degrees
  };
  // All shakers take part.
  static void shake(const Shake& shake);

  void onBeforeCull() override;
  void onEnabled() override;
  void onDisabled() override;

 private:
  void putBack();

  bool isMoved_ = false;
  Vec3 restPosition_{0};
  Quat restRotation_{1, 0, 0, 0};
  ListenerId listener_ = 0;
};

}  // namespace engine
