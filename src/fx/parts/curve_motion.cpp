/*
 * Flies an object along a curve, bends the movement of an animation and holds chosen angles at 0.
 * A flight is a routine that sets the position frame by frame and calls back at the end; there is
 * one at a time, since start stops the running one first. The other two components correct, in the
 * late update, what has been set on a transform before.
 */
#include "fx/parts/curve_motion.h"

#include "engine/base/scalars.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/scene/renewal.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- CustomBezierMove ---

Vec3 CustomBezierMove::aside(Vec3 way) { return normalized(Vec3(-way.y, way.x, 0)) * sign(way.x); }

void CustomBezierMove::Motor_Bezier(const Ref<SceneObject>& begin, const Ref<SceneObject>& end,
                                    const std::vector<std::vector<float>>& pathLst, float duration,
                                    const Callback<void()>& callback) {
  const Vec3 from = begin->transform().position();
  const Vec3 way = end->transform().position() - from;
  // For a way of (10, 0, 0) this is (0, 10, 0), so the point {0.5, 0.2} lies at (5, 2, 0) from the
  // start. The sign in aside keeps positive values upward for a way to the left as well.
  const Vec3 across = aside(way) * glm::length(way);
  std::vector<Vec3> path;
  for (const auto& point : pathLst) path.push_back(from + way * point.at(0) + across * point.at(1));
  // A flight that a later call replaces never reports its end, as its callback is overwritten
  // here.
  m_Callback = callback;
  start(std::move(path), duration);
}

void CustomBezierMove::start(std::vector<Vec3> path, float duration) {
  // Two flights at once would both write the position in every frame.
  stopRoutines(*this);
  startRoutine(*this, fly(this, std::move(path), duration));
}

Routine CustomBezierMove::fly(Ref<CustomBezierMove> self, std::vector<Vec3> path, float duration) {
  for (float elapsed = 0; elapsed <= duration; elapsed += engine::clock().frameTime()) {
    // A duration of 0 still gets its pass through the loop, with progress 1, so the object goes
    // straight to the end without a division by 0.
    const float progress = duration > 0 ? elapsed / duration : 1;
    self->transform().setPosition(UIManager::BezierCore(path, progress));
    co_await nextFrame();
  }
  // The field is emptied before the call, so that a callback stored by the next flight isn't wiped
  // afterwards.
  std::exchange(self->m_Callback, nullptr)();  // it may start the next flight
}

void CustomBezierMove::onUpdate() {
  if (!Input::keyDown(Key::F2)) return;
  std::vector<Vec3> path;
  for (const auto& object : m_ObjLst) {
    if (object) path.push_back(object->transform().position());
  }
  start(std::move(path), m_Duration);
}

// --- AnimatorPositionDeform ---

void AnimatorPositionDeform::StartDeform(Vec3 newStartPosition, Vec3 newEndPosition) {
  // The mapping is worked out once. Later changes to _StartPosition or _EndPosition count only
  // from the next StartDeform on.
  _matrix4x4 = mapStretch(_StartPosition, _EndPosition, newStartPosition, newEndPosition);
  deform_.start();
  _deforming = true;
}

void AnimatorPositionDeform::StopDeform() {
  _matrix4x4 = Mat4(1);
  _deforming = false;
}

static const ListenerId renewing =
    onRenewed<AnimatorPositionDeform>([](AnimatorPositionDeform& self) { self.StopDeform(); });

void AnimatorPositionDeform::onLateUpdate() {
  if (_deforming && _MoveObeject) deform_.apply(*_MoveObeject, _matrix4x4, true);
}

// --- TweenKitPathRotationLocker ---

void TweenKitPathRotationLocker::onLateUpdate() {
  // Without a lock the rotation isn't written back through Euler angles at all.
  if (!LockXRotation && !LockYRotation && !LockZRotation) return;
  // These are angles relative to the parent, so a turn of the parent still shows.
  const Vec3 angles = transform().localEuler();
  transform().setLocalEuler(
      {LockXRotation ? 0 : angles.x, LockYRotation ? 0 : angles.y, LockZRotation ? 0 : angles.z});
}

// --- Descriptions ---

void CustomBezierMove::describe(Class<CustomBezierMove>& c) {
  c.name("CustomBezierMove").base<Component>();
  c.fields<&CustomBezierMove::m_ObjLst, &CustomBezierMove::m_Duration>();
  c.method<&CustomBezierMove::Motor_Bezier>();
}

void AnimatorPositionDeform::describe(Class<AnimatorPositionDeform>& c) {
  c.name("AnimatorPositionDeform").base<Component>();
  c.fields<&AnimatorPositionDeform::_MoveObeject, &AnimatorPositionDeform::_StartPosition,
           &AnimatorPositionDeform::_EndPosition>();
  c.methods<&AnimatorPositionDeform::StartDeform, &AnimatorPositionDeform::StopDeform>();
}

void TweenKitPathRotationLocker::describe(Class<TweenKitPathRotationLocker>& c) {
  c.name("TweenKitPathRotationLocker").base<Component>();
  c.fields<&TweenKitPathRotationLocker::LockXRotation, &TweenKitPathRotationLocker::LockYRotation,
           &TweenKitPathRotationLocker::LockZRotation>();
}

}  // namespace kvrn
