// Components that make an object follow others.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {

struct ConstraintSource {
  static void describe(Class<ConstraintSource>& c);

  Ref<Transform> transform;
  float weight = 1;
};

// Follows the weighted middle of its sources. Once a frame, after all updates.
class Constraint : public Component {
 public:
  static void describe(Class<Constraint>& c);

  std::vector<ConstraintSource> sources;
  bool isOn = false;
  Vec3 translationOffset{0};  // added to the position it follows

  void onLateUpdate() override;

 protected:
  Constraint() = default;

 private:
  virtual void follow(Vec3 position, Quat) { transform().setPosition(position); }
};

class PositionConstraint final : public Constraint {
 public:
  static void describe(Class<PositionConstraint>& c);
};

// The rotation as well.
class ParentConstraint final : public Constraint {
 public:
  static void describe(Class<ParentConstraint>& c);

 private:
  void follow(Vec3 position, Quat rotation) override;
};

}  // namespace engine
