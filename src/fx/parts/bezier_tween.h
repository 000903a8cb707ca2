// Moves its object along an arc.
#pragma once

#include "engine/frame/tween.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class BezierTween final : public Component {
 public:
  static void describe(Class<BezierTween>& c);

  Vec3 p0{0}, p1{0}, p2{0};  // start, control point, end, below the parent
  float duration = 0;
  Curve curve;
  bool m_AutoPlay = false;  // also whenever it is enabled

  Ref<Tween> AddTween(Vec3 _p0, Vec3 _p1, Vec3 _p2, float _duration, const Curve& curve,
                      bool autoPlay);

  void onEnabled() override;

 private:
  Ref<Tween> start();
};

}  // namespace kvrn
