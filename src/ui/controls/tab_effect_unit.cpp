#include "ui/controls/tab_effect_unit.h"

#include "engine/animation/clip_player.h"
#include "engine/canvas/fade_group.h"

namespace kvrn {

static constexpr const char* OPEN = "Open";

void QGUITabEffectUnit::onCreated() {
  _scalePivot = transform().find("ScalePivot");
  if (_scalePivot) _canvasGroup = _scalePivot->object().get<FadeGroup>();
  _animation = object().getOrAdd<ClipPlayer>();
  _animation->playsAutomatically = false;
  if (OpenAnim) _animation->add(OpenAnim, OPEN);
}

void QGUITabEffectUnit::Scale2Zero() {
  if (_scalePivot) _scalePivot->setLocalScale(Vec3(0));
  if (_animation) _animation->stop();
}

void QGUITabEffectUnit::Alpha2Zero() {
  if (_canvasGroup) _canvasGroup->setAlpha(0);
  if (_animation) _animation->stop();
}

void QGUITabEffectUnit::OnTabOpen() {
  if (OpenAnim && _animation) _animation->play(OPEN);
}

void QGUITabEffectUnit::describe(Class<QGUITabEffectUnit>& c) {
  c.name("QGUITabEffectUnit").base<Component>();
  c.field<&QGUITabEffectUnit::OpenAnim>();
  c.method<&QGUITabEffectUnit::Scale2Zero>();
  c.method<&QGUITabEffectUnit::Alpha2Zero>();
  c.method<&QGUITabEffectUnit::OnTabOpen>();
}

}  // namespace kvrn
