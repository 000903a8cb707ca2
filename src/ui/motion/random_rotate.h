// Something that turns, and now and then whirls.
#pragma once

#include "engine/frame/ease.h"
#include "engine/scene/transform.h"

namespace kvrn {

using namespace engine;

// Turns are added about the axes of the world. On a machine with keys, the space bar whirls it and
// the enter key of the number pad brings it to rest.
class RandomRotate final : public Component {
 public:
  static void describe(Class<RandomRotate>& c);

  float singleRotateTime = 1.5f;
  Vec3 rotateAngles{0, 1500, 270};
  float singleScaleTime = 0.6f;
  int32_t rotateEase = ease::OutSine;
  Vec3 scale{1};
  int32_t scaleEase = ease::OutBounce;
  float IdleRotateSpeed = 30;  // degrees in a second

  void Idle();
  void IdleRotate();
  void Rotate();
  void StopRotate();

  void onStarted() override { Idle(); }
  void onUpdate() override;
};

}  // namespace kvrn
