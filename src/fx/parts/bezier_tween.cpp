/*
 * Moves an object along a quadratic curve in its parent's space. AddTween stores points, timing
 * and curve in the fields and starts at once; enabling the component with m_AutoPlay set starts
 * again from whatever the fields hold then.
 */
#include "fx/parts/bezier_tween.h"

#include "engine/frame/ease.h"
#include "engine/scene/transform.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

Ref<Tween> BezierTween::AddTween(Vec3 _p0, Vec3 _p1, Vec3 _p2, float _duration, const Curve& curve,
                                 bool autoPlay) {
  p0 = _p0;
  p1 = _p1;
  p2 = _p2;
  duration = _duration;
  this->curve = curve.keys().empty() ? Curve::straight() : curve;
  m_AutoPlay = autoPlay;
  return start();
}

void BezierTween::onEnabled() {
  if (m_AutoPlay) start();
}

Ref<Tween> BezierTween::start() {
  auto show = [self = Ref(this)](float t) {
    if (!self) return;
    const float s = 1 - t;
    // The three weights add up to 1: at t = 0.5 they are 0.25, 0.5 and 0.25. So p1 bends the path,
    // which need not pass through it.
    self->transform().setLocalPosition(s * s * self->p0 + 2 * s * t * self->p1 + t * t * self->p2);
  };
  return UIManager::Motor_TweenKitFloat2(show, 0, 1, duration, curve, ease::Linear, 1, true,
                                         m_AutoPlay);
}

void BezierTween::describe(Class<BezierTween>& c) {
  c.name("BezierTween").base<Component>();
  c.fields<&BezierTween::p0, &BezierTween::p1, &BezierTween::p2, &BezierTween::duration,
           &BezierTween::curve, &BezierTween::m_AutoPlay>();
  c.method<&BezierTween::AddTween>();
}

}  // namespace kvrn
