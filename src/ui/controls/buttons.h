// The game's kinds of buttons.
#pragma once

#include "engine/animation/state_machine.h"
#include "engine/base/curve.h"
#include "engine/frame/routine.h"
#include "engine/render/textures/sprite.h"
#include "engine/script/script_value.h"
#include "engine/widgets/toggle.h"
#include "ui/looks/outlines.h"

namespace engine {
class Image;
class Label;
}  // namespace engine

namespace kvrn {

using namespace engine;

class QGUIScaleEffectUnit;

// Materials that show the states of a widget; a missing one changes nothing.
struct StateMaterials {
  Ref<Material> PointerNormalMat, PointerHighlightedMat, PointerPressedMat, PointerSelectedMat,
      PointerDisableMat;

  void show(ControlState state, Graphic* graphic) const;
};

// Tells of presses as well, and has the scripts drag it. Only the primary button counts, and only
// while it can be used.
class ButtonEx final : public Button, public StateMaterials {
 public:
  static void describe(Class<ButtonEx>& c);
  ButtonEx();

  int32_t id;          // its own, from 1 on
  int32_t dragId = 0;  // above 0 the scripts hear of drags; otherwise they belong to who is around

  const Ref<UiEvent<>> onClickDown = make<UiEvent<>>();
  const Ref<UiEvent<>> onClickNew = make<UiEvent<>>();
  const Ref<UiEvent<>> onClickUp = make<UiEvent<>>();
  const Ref<UiEvent<>> onPointExit = make<UiEvent<>>();

  // --- The scripts' manager of drags, "g_ClientDragMgr", and its functions ---
  static inline ScriptTable ClientDragMgr;
  static inline ScriptFunction OnBeginDragFunc, OnDragFunc, OnEndDragFunc;
  static void RegisterLuaFunction();
  static void DisposeLuaFunc();

  std::string GetPointerEventDataInfo(PointerEvent* eventData);

  bool handles(PointerKind kind) const override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerClick(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;
  void onPointerEnter(PointerEvent* event) override;
  void onPointerExit(PointerEvent* event) override;
  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;
  void showState(ControlState state, bool instant) override;

 private:
  void raise(const Ref<UiEvent<>>& told, const PointerEvent* event);

  static inline int32_t allocId = 0;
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

// The button that most windows use: its text's outline turns grey while it can't be pressed.
class GeneralButtonComp final : public ButtonClickCd {
 public:
  static void describe(Class<GeneralButtonComp>& c);

  static inline const Color TEXT_OUTLINE_DISABLE_COLOR{99 / 255.f, 99 / 255.f, 99 / 255.f, 1};

  Ref<Label> m_RefText;
  Ref<OutlineOpt> textOutline;                    // none: that of the text
  Color textOutlineOptOriginalColor{0, 0, 0, 0};  // until it is set: what the outline has

  void SetTextDefaultOutlineColor(Color color) { textOutlineOptOriginalColor = color; }
  void ResetTextColor();

  void onCreated() override;
  void showState(ControlState state, bool instant) override;

 private:
  void showOutline(bool isUsable);

  Ref<QGUIScaleEffectUnit> _scaleEffectUnit;
};

// Shrinks for a moment when it is pressed.
class ScaleButton final : public ButtonClickCd, public StateMaterials {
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
  void onPointerUp(PointerEvent* event) override;
  void onDisabled() override;
  void showState(ControlState state, bool instant) override;

 private:
  static Routine press(Ref<ScaleButton> self);

  Ref<Transform> m_Tran;
  Vec3 m_DefaultScale{1};
  float m_ElapseTime = 0;
};

// Has its state machine show the press.
class ScaleButtonOpt final : public Button {
 public:
  static void describe(Class<ScaleButtonOpt>& c);

  static constexpr int POINTER_DOWN = 1, IDLE = 0;
  static constexpr const char* BtnStatus = "BtnStatus";
  static constexpr const char* IDLE_ANIM_PATH = "IdleAnim";

  int32_t m_IdleAnimStateIdx = 0;

  void ResetScale();
  void ModifyIdleAnimIdx(int32_t idx);

  void onCreated() override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;

 private:
  Ref<StateMachine> _animator;
  Ref<Transform> _scalePivot;
};

// Is small while it is pressed.
class ScaleToggle final : public Toggle {
 public:
  static void describe(Class<ScaleToggle>& c);

  Vec3 PressScale{0.9f};
  Ref<Transform> ScaleTran;  // the part that shrinks; none: all of it
  float Strength = 1.5f;     // of the scale in a second

  void onCreated() override;
  void onPointerDown(PointerEvent* event) override;
  void onPointerUp(PointerEvent* event) override;
  void onUpdate() override;
  void onDisabled() override;

 private:
  void moveTo(Vec3 scale);

  Ref<Transform> m_Tran;
  Vec3 m_DefaultScale{1}, m_TargetScale{1};
  bool m_Enabled = false;  // it moves
};

// Is locked for a while after each click.
class QGUIButtonWithCD final : public Button {
 public:
  static void describe(Class<QGUIButtonWithCD>& c);

  enum class CDState : int32_t { CD_Off, CD_On };

  float m_CD = 5;  // seconds; below 0 it stays locked until somebody resets it
  Ref<Image> switchTarget;
  Ref<Sprite> m_OnSprite, m_OffSprite;     // of the free and of the locked button
  Callback<void(int32_t)> OnStateChanged;  // locks the button in place of the usual way

  bool IsOn() const { return m_State == CDState::CD_Off; }
  void setIsOn(bool on) { SetState(on ? 0 : 1); }
  void SetState(int32_t state);
  void ResetState();

  void onPointerClick(PointerEvent* event) override;
  void onEnabled() override;
  void onUpdate() override;
  void onDestroyed() override;

 private:
  float m_CurCD = -1;
  CDState m_State = CDState::CD_Off;
};

// Turns something on and off. Whoever hears of the click reads the new state.
class SwitchButton final : public Button {
 public:
  static void describe(Class<SwitchButton>& c);

  Ref<Image> m_Background;
  Ref<Sprite> m_OffBgSprite, m_OnBgSprite;
  Ref<SceneObject> m_OffBtn, m_OnBtn;  // the one that fits is shown

  bool IsOn() const { return m_isOn; }
  void SetOn(bool on);

  void onPointerClick(PointerEvent* event) override;

 private:
  bool m_isOn = false;
};

}  // namespace kvrn
