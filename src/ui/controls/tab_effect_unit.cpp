/*
 * Adds an opening clip to the press clips of its base class, and can hide the tab beforehand by
 * scale or by alpha.
 */
#include "ui/controls/tab_effect_unit.h"

#include "engine/canvas/fade_group.h"

namespace kvrn {

void QGUITabEffectUnit::onCreated() {
  PressAnimation::onCreated();
  // The fade group must sit on the same object as the pivot, or Alpha2Zero can only stop the
  // animation.
  if (_scalePivot) _canvasGroup = _scalePivot->object().get<FadeGroup>();
  if (OpenAnim) _animation->add(OpenAnim, OPEN);
}

void QGUITabEffectUnit::onPointerDown(PointerEvent*) {
  if (PointerDownAnim && isUsable()) play(POINTER_DOWN);
}
void QGUITabEffectUnit::onPointerUp(PointerEvent*) {
  if (PointerUpAnim && isUsable()) play(POINTER_UP);
}

void QGUITabEffectUnit::Scale2Zero() {
  if (_scalePivot) _scalePivot->setLocalScale(Vec3(0));
  // Stopped so that a running clip can't bring the scale back.
  if (_animation) _animation->stop();
}

void QGUITabEffectUnit::Alpha2Zero() {
  if (_canvasGroup) _canvasGroup->setAlpha(0);
  if (_animation) _animation->stop();
}

void QGUITabEffectUnit::OnTabOpen() {
  if (OpenAnim) play(OPEN);
}

void QGUITabEffectUnit::ResetTabOpenState() {
  // Undoes Scale2Zero without playing the clip. The alpha stays as it is.
  if (OpenAnim && _scalePivot) _scalePivot->setLocalScale(Vec3(1));
}

void QGUITabEffectUnit::describe(Class<QGUITabEffectUnit>& c) {
  c.name("QGUITabEffectUnit").base<PressAnimation>();
  c.field<&QGUITabEffectUnit::OpenAnim>();
  c.methods<&QGUITabEffectUnit::Scale2Zero, &QGUITabEffectUnit::Alpha2Zero,
            &QGUITabEffectUnit::OnTabOpen, &QGUITabEffectUnit::ResetTabOpenState>();
}

}  // namespace kvrn
