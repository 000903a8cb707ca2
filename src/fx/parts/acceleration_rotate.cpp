/*
 * Moves a camera and a canvas away from their starting places by the averaged acceleration of the
 * device. Starting records both places and jumps to the current tilt, updates then approach the
 * target step by step, and ClearData puts both back and switches the component off.
 */
#include "fx/parts/acceleration_rotate.h"

#include <numeric>

#include "engine/base/scalars.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/scene/renewal.h"

namespace kvrn {

// Either object may be null; its entry stays empty and approach skips it. The position found here
// becomes the origin, so call ClearData before starting again, or a shifted position is taken for
// it.
void AccelerationRotate::StartApplyAccelerationForLua(SceneObject* camObj, SceneObject* canvasObj) {
  auto moved = [](SceneObject* object) {
    return object ? Moved{&object->transform(), object->transform().localPosition()} : Moved{};
  };
  cam_ = moved(camObj);
  canvas_ = moved(canvasObj);
  forgetReadings();
  setEnabled(true);
  const Vec3 now = reading();
  // A share of 1 goes the whole way at once.
  approach(cam_, now, 1);
  approach(canvas_, now, 1);
}

void AccelerationRotate::ClearData() {
  for (Moved* moved : {&cam_, &canvas_}) {
    if (moved->transform) moved->transform->setLocalPosition(moved->origin);
    *moved = {};
  }
  forgetReadings();
  setEnabled(false);
}

static const ListenerId renewing =
    onRenewed<AccelerationRotate>([](AccelerationRotate& self) { self.ClearData(); });

void AccelerationRotate::onUpdate() {
  const Vec3 now = reading();
  // Compared with the reading last acted on, not with that of the last frame, so a slow tilt adds
  // up until one axis passes its threshold.
  if (!glm::any(glm::greaterThan(glm::abs(now - oldAcceleration), changeThreshold))) return;
  oldAcceleration = now;
  const float seconds = engine::clock().frameTime();
  // With a factor of 1 and a frame of 0.02 seconds, 2% of the remaining way is covered.
  approach(cam_, now, seconds * lerpFactor.x);
  approach(canvas_, now, seconds * lerpFactor.y);
}

Vec3 AccelerationRotate::reading() {
  accelerationQueue.push_back(Input::acceleration);
  // At least one reading stays, whatever AvgCount says, so the division below never meets an empty
  // queue. The loop also shortens the queue when AvgCount was lowered meanwhile.
  while (static_cast<int32_t>(accelerationQueue.size()) > std::max(AvgCount, 1)) {
    accelerationQueue.pop_front();
  }
  const Vec3 sum = std::accumulate(accelerationQueue.begin(), accelerationQueue.end(), Vec3(0));
  // Counted from how a player holds it.
  return sum / static_cast<float>(accelerationQueue.size()) + Vec3(0, 0.4f, 1);
}

void AccelerationRotate::approach(const Moved& moved, Vec3 acceleration, float share) const {
  if (!moved.transform) return;
  // The sideways offset is turned round afterwards. With the default factors and ranges, a reading
  // of x 0.3 and y 0.5 gives the offset (-0.3, 0.1, 0).
  const float aside = clamp(acceleration.x * horizontalFactor, xRange.x, xRange.y);
  const float up = clamp(acceleration.y * verticalFactor, yRange.x, yRange.y);
  moved.transform->setLocalPosition(
      lerp(moved.transform->localPosition(), moved.origin + Vec3(-aside, up, 0), share));
}

void AccelerationRotate::forgetReadings() {
  accelerationQueue.clear();
  oldAcceleration = Vec3(0);
}

void AccelerationRotate::describe(Class<AccelerationRotate>& c) {
  c.name("AccelerationRotate").base<Component>();
  c.fields<&AccelerationRotate::horizontalFactor, &AccelerationRotate::verticalFactor,
           &AccelerationRotate::changeThreshold, &AccelerationRotate::lerpFactor,
           &AccelerationRotate::AvgCount, &AccelerationRotate::xRange,
           &AccelerationRotate::yRange>();
  c.methods<&AccelerationRotate::StartApplyAccelerationForLua, &AccelerationRotate::ClearData>();
}

}  // namespace kvrn
