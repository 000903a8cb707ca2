// What stands beside a button: press animations, click sounds, vibrations.
#pragma once

#include "engine/animation/clip_player.h"
#include "engine/canvas/pointer_event.h"
#include "engine/widgets/control.h"
#include "fx/parts/effect_events.h"

namespace engine {
class DropDown;
class Toggle;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Plays a clip when it is pressed and another when it is let go; both move the child "ScalePivot".
class PressAnimation : public Component, public PointerHandler {
 public:
  static void describe(Class<PressAnimation>& c);

  static constexpr const char* POINTER_DOWN = "PointerDown";
  static constexpr const char* POINTER_UP = "PointerUp";

  Ref<Clip> PointerDownAnim, PointerUpAnim;

  void onCreated() override;

 protected:
  bool isUsable() const { return _selectable && _selectable->isInteractable(); }
  void play(const char* clip);

  Ref<ClipPlayer> _animation;
  Ref<Control> _selectable;
  Ref<Transform> _scalePivot;
};

class QGUIScaleEffectUnit final : public PressAnimation {
 public:
  static void describe(Class<QGUIScaleEffectUnit>& c);

  static inline bool IsResetScaleWork = true;

  void ResetScale();

  void onCreated() override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;
  void onFocus(bool focused) override;

 private:
  void press(const char* clip);
};

// Has the scripts play a sound whenever its widget is used. Without targets that is the button or
// tab on its own object.
class QGUISoundEffectUnit final : public Component {
 public:
  static void describe(Class<QGUISoundEffectUnit>& c);

  Ref<Button> DestButton;
  Ref<Toggle> DestToggle, DestTabButton;
  Ref<DropDown> DestDropDown;
  std::string SoundType;
  bool EnableSound = true;

  static void RegistSoundEffectTriggerHandle(
      const Callback<void(Object*, const std::string&)>& handle);

  void onCreated() override;

 private:
  void listen(Button* button);
  void listen(Toggle* toggle);
  void play(Control* control);
};

// Has the scripts vibrate the phone for a button.
class VibrateButtonEvent final : public Component {
 public:
  static void describe(Class<VibrateButtonEvent>& c);

  std::vector<CustomVibrateButtonEvent> customEvents;
  int32_t vibrateType = 0;  // 0 on each click, 1 when it is enabled, 2 when it is disabled

  void onCreated() override;
  void onEnabled() override { trigger(1); }
  void onDisabled() override { trigger(2); }

 private:
  void trigger(int32_t type);

  Ref<Button> button;
};

}  // namespace kvrn
