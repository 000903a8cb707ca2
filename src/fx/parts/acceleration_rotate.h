// Shifts a camera and a canvas as the device is tilted.
#pragma once

#include <deque>

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Off until it is given the two.
class AccelerationRotate final : public Component {
 public:
  static void describe(Class<AccelerationRotate>& c);

  float horizontalFactor = 1, verticalFactor = 1;  // from readings to offsets
  Vec3 changeThreshold{0.01f};                     // smaller changes move nothing
  Vec2 lerpFactor{1};                              // of camera and canvas: their way in a second
  int32_t AvgCount = 5;                            // readings that count together
  Vec2 xRange{-1, 1}, yRange{-0.1f, 0.1f};         // of the offsets

  void StartApplyAccelerationForLua(SceneObject* camObj, SceneObject* canvasObj);
  // Puts both back.
  void ClearData();

  void onCreated() override { setEnabled(false); }
  void onUpdate() override;

 private:
  struct Moved {
    Ref<Transform> transform;
    Vec3 origin{0};
  };
  Vec3 reading();
  void approach(const Moved& moved, Vec3 acceleration, float share) const;
  void forgetReadings();

  Moved cam_, canvas_;
  std::deque<Vec3> accelerationQueue;
  Vec3 oldAcceleration{0};  // the one that was acted on last
};

}  // namespace kvrn
