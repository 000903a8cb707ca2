// The game's kinds of buttons.
#pragma once

#include "engine/base/curve.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "engine/widgets/control.h"

namespace engine {
class DropDown;
class Toggle;
}  // namespace engine

namespace kvrn {

using namespace engine;

// Tells of presses as well. Only the primary button counts, and only while it can be used.
class ButtonEx final : public Button {
 public:
  static void describe(Class<ButtonEx>& c);

  const Ref<UiEvent<>> onClickDown = make<UiEvent<>>();
  const Ref<UiEvent<>> onClickNew = make<UiEvent<>>();
  const Ref<UiEvent<>> onClickUp = make<UiEvent<>>();
  const Ref<UiEvent<>> onPointExit = make<UiEvent<>>();

  void onPointerDown(PointerEvent* event) override;
  void onPointerClick(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;
  void onPointerExit(PointerEvent* event) override;

 private:
  void raise(UiEvent<>& told, const PointerEvent* event);
};

// Ignores clicks that follow the last one too soon.
class ButtonClickCd : public Button {
 public:
  static void describe(Class<ButtonClickCd>& c);

  bool EnableClickCd = false;
  float ClickCdTime = 1;  // seconds

  virtual bool IsInClickCd();
  void onPointerClick(PointerEvent* event) override;
  void onEnabled() override;

 private:
  double mLastClickTime = 0;
};

// The button that most windows use.
class GeneralButtonComp final : public ButtonClickCd {
 public:
  static void describe(Class<GeneralButtonComp>& c) {
    c.name("GeneralButtonComp").base<ButtonClickCd>();
  }
};

// Shrinks for a moment when it is pressed.
class ScaleButton final : public ButtonClickCd {
 public:
  static void describe(Class<ScaleButton>& c);

  Curve XCurve, YCurve;  // 1 is MaxScale
  Vec2 MaxScale{0.9f};
  Ref<Transform> ScaleTran;  // the part that shrinks; none: all of it
  float Duration = 0;

  void InitDefaultCurve();
  void SetScaleTran(Transform* tran);

  void onCreated() override;
  void onPointerDown(PointerEvent* event) override;
  void onDisabled() override;

 private:
  static Routine press(Ref<ScaleButton> self);

  Ref<Transform> m_Tran;
  Vec3 m_DefaultScale{1};
};

// Has its state machine show the press.
class ScaleButtonOpt final : public Button {
 public:
  static void describe(Class<ScaleButtonOpt>& c) { c.name("ScaleButtonOpt").base<Button>(); }
};

// Is locked for a while after each click.
class QGUIButtonWithCD final : public Button {
 public:
  static void describe(Class<QGUIButtonWithCD>& c) { c.name("QGUIButtonWithCD").base<Button>(); }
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

  void onCreated() override;

 private:
  void listen(Button* button);
  void listen(Toggle* toggle);
  void play(Control* control);
};

}  // namespace kvrn
