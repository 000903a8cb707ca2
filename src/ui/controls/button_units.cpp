/*
 * Answers the use of a widget with a clip, a sound or a vibration, each from a component that sits
 * beside it. onCreated looks up the widget, and pointer handlers or listeners do the rest. The
 * scale unit plays its clips through the base class or puts the scale back. Sounds pass through
 * one handler that the scripts register for all units together.
 */
#include "ui/controls/button_units.h"

#include "core/global_switch_manager.h"
#include "core/script/lua_notify_handler.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/toggle.h"
#include "ui/controls/buttons.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- Press animations ---

void PressAnimation::onCreated() {
  _scalePivot = transform().find("ScalePivot");
  _selectable = object().get<Control>();
  _animation = object().getOrAdd<ClipPlayer>();
  // Nothing may play by itself: clips start by name through play(), and a clip that isn't assigned
  // is not added.
  _animation->playsAutomatically = false;
  _animation->setDefaultClip(nullptr);
  if (PointerDownAnim) _animation->add(PointerDownAnim, POINTER_DOWN);
  if (PointerUpAnim) _animation->add(PointerUpAnim, POINTER_UP);
}

// A clip that throws a standard exception is logged here, so it can't break off the pointer event
// that asked for it.
void PressAnimation::play(const char* clip) {
  try {
    if (_animation) _animation->play(clip);
  } catch (const std::exception& failure) {
    D::Log(failure.what(), this);
  }
}

void QGUIScaleEffectUnit::onCreated() {
  PressAnimation::onCreated();
  if (_scalePivot) return;
  D::LogError("animation need scalepivot node " + UIManager::GetGameObjectFullPath(&object()),
              this);
}

void QGUIScaleEffectUnit::ResetScale() {
  if (IsResetScaleWork && _scalePivot) _scalePivot->setLocalScale(Vec3(1));
}

// A button that is switched off between down and up gets no up clip. Its scale goes back to 1 at
// once, so it doesn't stay in the pressed pose.
void QGUIScaleEffectUnit::press(const char* clip) {
  if (isUsable())
    play(clip);
  else
    ResetScale();
}

void QGUIScaleEffectUnit::onPointerDown(PointerEvent*) { press(POINTER_DOWN); }
void QGUIScaleEffectUnit::onPointerUp(PointerEvent*) { press(POINTER_UP); }

void QGUIScaleEffectUnit::onFocus(bool focused) {
  // The release of a press may never arrive once the focus is gone.
  if (!focused && GlobalSwitchManager::TURN_ON_OnApplicationFocus) ResetScale();
}

// --- QGUISoundEffectUnit ---

void QGUISoundEffectUnit::onCreated() {
  // One assigned target is enough to rule out the search on the own object, and a Button found
  // there rules out the tab.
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
  // The listener can outlive this component, hence the check of self.
  button->click->add([self = Ref(this), button = Ref(button)] {
    if (self) self->play(button);
  });
}

void QGUISoundEffectUnit::listen(Toggle* toggle) {
  if (!toggle) return;
  toggle->changed->add([self = Ref(this), toggle = Ref(toggle)](bool on) {
    // Only switching on makes a sound, so a toggle that goes off because another one came on stays
    // silent.
    if (self && on) self->play(toggle);
  });
}

void QGUISoundEffectUnit::play(Control* control) {
  if (EnableSound) {
    notify<&LuaNotifyHandler::QGUISoundEffectUnit_OnSoundEffectTriggerHandle>(control, SoundType);
  }
}

void QGUISoundEffectUnit::RegistSoundEffectTriggerHandle(
    const Callback<void(Object*, const std::string&)>& handle) {
  const auto& hub = LuaNotifyHandler::m_notifyCallback;
  // The new handler replaces the one before. Without a hub it is dropped, so the hub has to exist
  // first.
  if (hub) hub->QGUISoundEffectUnit_OnSoundEffectTriggerHandle = handle;
}

// --- VibrateButtonEvent ---

void VibrateButtonEvent::onCreated() {
  button = object().get<GeneralButtonComp>();
  if (!button) button = object().get<ButtonEx>();
  if (!button) button = object().get<Button>();
  if (!button) return D::LogError("button is null. pleace check!", this);
  button->click->add([self = Ref(this)] {
    if (self) self->trigger(0);
  });
}

void VibrateButtonEvent::trigger(int32_t type) {
  // With vibrateType 1 a click arrives as 0 and ends here, while onEnabled passes 1 and goes on.
  if (type != vibrateType || !button || !button->isInteractable()) return;
  const Ref<SceneObject> owner = &object();
  // An event may change the list or destroy the object, hence the copy and the check before each
  // one.
  for (auto& event : std::vector(customEvents)) {
    if (owner) event.TriggerOn(owner);
  }
}

// --- Descriptions ---

void PressAnimation::describe(Class<PressAnimation>& c) {
  c.name("PressAnimation").base<Component>().implements<PointerHandler>();
  c.fields<&PressAnimation::PointerDownAnim, &PressAnimation::PointerUpAnim>();
}

void QGUIScaleEffectUnit::describe(Class<QGUIScaleEffectUnit>& c) {
  c.name("QGUIScaleEffectUnit").base<PressAnimation>();
  c.field<&QGUIScaleEffectUnit::IsResetScaleWork>();
  c.method<&QGUIScaleEffectUnit::ResetScale>();
}

void QGUISoundEffectUnit::describe(Class<QGUISoundEffectUnit>& c) {
  c.name("QGUISoundEffectUnit").base<Component>();
  c.fields<&QGUISoundEffectUnit::DestButton, &QGUISoundEffectUnit::DestToggle,
           &QGUISoundEffectUnit::DestTabButton, &QGUISoundEffectUnit::DestDropDown,
           &QGUISoundEffectUnit::SoundType, &QGUISoundEffectUnit::EnableSound>();
  c.method<&QGUISoundEffectUnit::RegistSoundEffectTriggerHandle>();
}

void VibrateButtonEvent::describe(Class<VibrateButtonEvent>& c) {
  c.name("VibrateButtonEvent").base<Component>();
  c.fields<&VibrateButtonEvent::customEvents, &VibrateButtonEvent::vibrateType>();
}

}  // namespace kvrn
