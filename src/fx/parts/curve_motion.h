// Movements along curves, and recorded ones that are shown elsewhere.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "fx/position_deform.h"

namespace kvrn {

using namespace engine;

// Lets its object fly along a curve.
class CustomBezierMove final : public Component {
 public:
  static void describe(Class<CustomBezierMove>& c);

  std::vector<Ref<SceneObject>> m_ObjLst;  // the way that F2 tries out
  float m_Duration = 1;

  // Each point of the curve tells how far it lies along the way from `begin` to `end` and how far
  // beside it, in lengths of the way. A later call takes the place of the running flight.
  void Motor_Bezier(const Ref<SceneObject>& begin, const Ref<SceneObject>& end,
                    const std::vector<std::vector<float>>& pathLst, float duration,
                    const Callback<void()>& callback);

  // Of length 1, square to the way as it is seen from the front; none for a way straight ahead.
  static Vec3 aside(Vec3 way);

  void onUpdate() override;

 private:
  void start(std::vector<Vec3> path, float duration);
  static Routine fly(Ref<CustomBezierMove> self, std::vector<Vec3> path, float duration);

  Callback<void()> m_Callback;
};

// Bends an animation: what it moves from one place of the world to another one goes between two
// new ones.
class AnimatorPositionDeform final : public Component {
 public:
  static void describe(Class<AnimatorPositionDeform>& c);

  Ref<Transform> _MoveObeject;
  Vec3 _StartPosition{0}, _EndPosition{0};  // where the animation leads

  void StartDeform(Vec3 newStartPosition, Vec3 newEndPosition);
  void StopDeform();

  void onLateUpdate() override;

 private:
  Mat4 _matrix4x4{1};
  bool _deforming = false;
  PositionDeform deform_;
};

// Keeps some of its object's angles at 0, whatever turns it.
class TweenKitPathRotationLocker final : public Component {
 public:
  static void describe(Class<TweenKitPathRotationLocker>& c);

  bool LockXRotation = false, LockYRotation = false, LockZRotation = false;

  void onLateUpdate() override;
};

}  // namespace kvrn
