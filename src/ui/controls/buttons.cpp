#include "ui/controls/buttons.h"

#include "core/script/lua_notify_handler.h"
#include "engine/frame/clock.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/toggle.h"

namespace kvrn {

// --- ButtonEx ---

void ButtonEx::raise(UiEvent<>& told, const PointerEvent* event) {
  if (isPrimary(event) && isActive() && isInteractable()) told.raise();
}

void ButtonEx::onPointerDown(PointerEvent* event) {
  Button::onPointerDown(event);
  raise(*onClickDown, event);
}

void ButtonEx::onPointerClick(PointerEvent* event) {
  Button::onPointerClick(event);
  raise(*onClickNew, event);
}

void ButtonEx::onPointerUp(PointerEvent* event) {
  Button::onPointerUp(event);
  raise(*onClickUp, event);
}

void ButtonEx::onPointerExit(PointerEvent* event) {
  Button::onPointerExit(event);
  raise(*onPointExit, event);
}

// --- ButtonClickCd ---

bool ButtonClickCd::IsInClickCd() {
  return EnableClickCd && engine::clock().realTime() - mLastClickTime < ClickCdTime;
}

void ButtonClickCd::onPointerClick(PointerEvent* event) {
  if (IsInClickCd()) return;
  mLastClickTime = engine::clock().realTime();
  Button::onPointerClick(event);
}

void ButtonClickCd::onEnabled() {
  Button::onEnabled();
  mLastClickTime = 0;
}

// --- ScaleButton ---

void ScaleButton::InitDefaultCurve() {
  Duration = 0.5f;
  XCurve = YCurve = Curve({{0, 0, 7.359f, 0.088f, 0, 0.089f},
                           {0.498f, 0.985f, -3.791f, 0.858f, 0.333f, 0.333f},
                           {0.594f, 0.017f, -6.246f, -6.246f, 0.333f, 0.413f},
                           {0.71f, -0.423f, -0.144f, -0.144f, 0.333f, 0.333f},
                           {0.928f, 0.142f, 0.76f, 0.76f, 0.333f, 0.333f},
                           {1, 0, -1.702f, -1.702f, 0.952f, 0}});
}

void ScaleButton::SetScaleTran(Transform* tran) {
  if (tran) m_Tran = ScaleTran = tran;
}

void ScaleButton::onCreated() {
  m_Tran = ScaleTran ? ScaleTran.get() : &transform();
  m_DefaultScale = m_Tran->localScale();
}

void ScaleButton::onPointerDown(PointerEvent* event) {
  ButtonClickCd::onPointerDown(event);
  if (!isActive() || !isInteractable()) return;
  stopRoutines(*this);
  startRoutine(*this, press(this));
}

Routine ScaleButton::press(Ref<ScaleButton> self) {
  co_await nextFrame();
  for (float elapsed = 0; elapsed < self->Duration && self->m_Tran; co_await nextFrame()) {
    elapsed += engine::clock().frameTime();
    const float part = elapsed / self->Duration;
    const Vec3 normal = self->m_DefaultScale;
    const Vec2 share{self->XCurve.evaluate(part), self->YCurve.evaluate(part)};
    const Vec2 scale = Vec2(normal) * (1.f + (self->MaxScale - 1.f) * share);
    self->m_Tran->setLocalScale({scale.x, scale.y, self->m_Tran->localScale().z});
  }
}

void ScaleButton::onDisabled() {
  ButtonClickCd::onDisabled();
  if (m_Tran) m_Tran->setLocalScale(m_DefaultScale);
}

// --- QGUISoundEffectUnit ---

void QGUISoundEffectUnit::onCreated() {
  const bool hasTarget = DestButton || DestToggle || DestTabButton || DestDropDown;
  if (!hasTarget) DestButton = object().get<Button>();
  if (!hasTarget && !DestButton) DestTabButton = object().get<TabButton>();
  listen(DestButton);
  listen(DestToggle);
  listen(DestTabButton);
  if (DestDropDown) {
    DestDropDown->changed->add([self = Ref(this)](int) {
      if (self) self->play(self->DestDropDown);
    });
  }
}

void QGUISoundEffectUnit::listen(Button* button) {
  if (!button) return;
  button->click->add([self = Ref(this), button = Ref(button)] {
    if (self) self->play(button);
  });
}

void QGUISoundEffectUnit::listen(Toggle* toggle) {
  if (!toggle) return;
  toggle->changed->add([self = Ref(this), toggle = Ref(toggle)](bool on) {
    if (self && on) self->play(toggle);
  });
}

void QGUISoundEffectUnit::play(Control* control) {
  if (EnableSound) {
    notify<&LuaNotifyHandler::QGUISoundEffectUnit_OnSoundEffectTriggerHandle>(control, SoundType);
  }
}

// --- Descriptions ---

void ButtonEx::describe(Class<ButtonEx>& c) {
  c.name("ButtonEx").base<Button>();
  describeEvent<&ButtonEx::onClickDown>(c, "onClickDown", "m_OnClickDown");
  describeEvent<&ButtonEx::onClickNew>(c, "onClickNew", "m_OnClickNew");
  describeEvent<&ButtonEx::onClickUp>(c, "onClickUp", "m_OnClickUp");
  describeEvent<&ButtonEx::onPointExit>(c, "onPointExit", "m_OnPointExit");
}

void ButtonClickCd::describe(Class<ButtonClickCd>& c) {
  c.name("ButtonClickCd").base<Button>();
  c.field<&ButtonClickCd::EnableClickCd>();
  c.field<&ButtonClickCd::ClickCdTime>();
  c.method<&ButtonClickCd::IsInClickCd>();
}

void ScaleButton::describe(Class<ScaleButton>& c) {
  c.name("ScaleButton").base<ButtonClickCd>();
  c.field<&ScaleButton::XCurve>();
  c.field<&ScaleButton::YCurve>();
  c.field<&ScaleButton::MaxScale>();
  c.field<&ScaleButton::ScaleTran>();
  c.field<&ScaleButton::Duration>();
  c.method<&ScaleButton::InitDefaultCurve>();
  c.method<&ScaleButton::SetScaleTran>();
}

void QGUISoundEffectUnit::describe(Class<QGUISoundEffectUnit>& c) {
  c.name("QGUISoundEffectUnit").base<Component>();
  c.field<&QGUISoundEffectUnit::DestButton>();
  c.field<&QGUISoundEffectUnit::DestToggle>();
  c.field<&QGUISoundEffectUnit::DestTabButton>();
  c.field<&QGUISoundEffectUnit::DestDropDown>();
  c.field<&QGUISoundEffectUnit::SoundType>();
  c.field<&QGUISoundEffectUnit::EnableSound>();
}

}  // namespace kvrn
