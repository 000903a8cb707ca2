/*
 * Turns pointer events into clicks, drags, looks and locks for the different kinds of buttons.
 * Handlers build on those of the base class, and the order matters: what comes before the base
 * call can hold a click back or be seen by its listeners, and what comes after it finds the state
 * that those listeners left. Looks follow showState or the pointer handlers, while movement and
 * cool-downs advance frame by frame. ScaleButton and ScaleToggle measure their normal size in
 * onCreated and return to it when they are disabled.
 */
#include "ui/controls/buttons.h"

#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/frame/clock.h"
#include "engine/render/material.h"
#include "engine/scene/renewal.h"
#include "ui/controls/button_units.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

void StateMaterials::show(ControlState state, Graphic* graphic) const {
  // The state is used as an index, so the order here has to match the values of ControlState. A
  // state added there needs an entry here, or the lookup runs past the end.
  const Ref<Material>* const materials[] = {&PointerNormalMat, &PointerHighlightedMat,
                                            &PointerPressedMat, &PointerSelectedMat,
                                            &PointerDisableMat};
  const Ref<Material>& material = *materials[static_cast<int>(state)];
  if (material && graphic) graphic->setMaterial(material);
}

// --- ButtonEx ---

ButtonEx::ButtonEx() : id(++allocId) {}

// The handlers call this after the base class has done its part. If a listener of the plain click
// switches the button off, onClickNew is therefore no longer raised.
void ButtonEx::raise(const Ref<UiEvent<>>& told, const PointerEvent* event) {
  if (isPrimary(event) && isActive() && isInteractable()) told->raise();
}

void ButtonEx::onPointerDown(PointerEvent* event) {
  Button::onPointerDown(event);
  raise(onClickDown, event);
}

void ButtonEx::onPointerClick(PointerEvent* event) {
  Button::onPointerClick(event);
  raise(onClickNew, event);
}

void ButtonEx::onPointerUp(PointerEvent* event) {
  Button::onPointerUp(event);
  raise(onClickUp, event);
}

void ButtonEx::onPointerEnter(PointerEvent* event) {
  // A finger that slides from one card onto another presses the second one.
  if (event && object().name().starts_with("CardBend") && event->currentHit.object == &object() &&
      event->pressHit.object != &object()) {
    // Only objects with that prefix in their name take a press over, and a press that began on
    // this very card keeps its target.
    event->pressTarget = event->hovered;
  }
  Button::onPointerEnter(event);
}

void ButtonEx::onPointerExit(PointerEvent* event) {
  Button::onPointerExit(event);
  raise(onPointExit, event);
}

void ButtonEx::showState(ControlState state, bool instant) {
  Button::showState(state, instant);
  show(state, targetGraphic());
}

// --- ButtonEx: drags ---

bool ButtonEx::handles(PointerKind kind) const {
  // Only the three drag kinds depend on dragId; presses, clicks and the others are accepted either
  // way.
  const bool isDrag =
      kind == PointerKind::BeginDrag || kind == PointerKind::Drag || kind == PointerKind::EndDrag;
  return !isDrag || dragId > 0;
}

void ButtonEx::onBeginDrag(PointerEvent* event) {
  if (dragId > 0) {
    // The manager goes first, the way a Lua method receives its self. Begin and end also pass the
    // scene object, which onDrag leaves out.
    OnBeginDragFunc({ClientDragMgr.callable(), dragId, id, static_cast<Object*>(event), &object()});
  }
}
void ButtonEx::onDrag(PointerEvent* event) {
  if (dragId > 0) OnDragFunc({ClientDragMgr.callable(), dragId, id, static_cast<Object*>(event)});
}
void ButtonEx::onEndDrag(PointerEvent* event) {
  if (dragId > 0) {
    OnEndDragFunc({ClientDragMgr.callable(), dragId, id, static_cast<Object*>(event), &object()});
  }
}

void ButtonEx::RegisterLuaFunction() {
  // These statics serve all buttons of this class, so one call is enough for them together.
  findScript(OnBeginDragFunc, "g_ClientDragMgr.OnBeginDrag");
  findScript(OnDragFunc, "g_ClientDragMgr.OnDrag");
  findScript(OnEndDragFunc, "g_ClientDragMgr.OnEndDrag");
  findScript(ClientDragMgr, "g_ClientDragMgr");
}

void ButtonEx::DisposeLuaFunc() {
  // Lets go of the same four script values that RegisterLuaFunction looked up; drags need it to
  // run again before they can reach the scripts.
  OnBeginDragFunc = OnDragFunc = OnEndDragFunc = {};
  ClientDragMgr = {};
}

std::string ButtonEx::GetPointerEventDataInfo(PointerEvent* eventData) {
  if (!eventData) return "";
  const PointerEvents* events = PointerEvents::current();
  // Without a current event system, or with nothing selected, the last line of the text just stays
  // empty.
  const SceneObject* selected = events ? events->selected() : nullptr;
  const Vec2 scroll = eventData->scrollDelta;
  return eventData->toText() + "\n<b>pointerId</b>: " + std::to_string(eventData->pointerId) +
         "\n<b>clickTime</b>: " + Value(eventData->clickTime).toText() +
         "\n<b>clickCount</b>: " + std::to_string(eventData->clickCount) +
         "\n<b>dragging</b>: " + Value(eventData->dragging).toText() +
         "\n<b>scrollDelta</b>: " + Value(scroll).toText() +
         "\n<b>selectedObject</b>: " + (selected ? selected->toText() : "");
}

// --- ButtonClickCd ---

bool ButtonClickCd::IsInClickCd() {
  // With ClickCdTime 1 and a click at 10.0, one at 10.6 is ignored and one at 11.0 passes, because
  // the comparison is strict.
  return EnableClickCd && engine::clock().realTime() - mLastClickTime < ClickCdTime;
}

void ButtonClickCd::onPointerClick(PointerEvent* event) {
  if (IsInClickCd()) return;
  // An ignored click doesn't get here, so hammering the button can't prolong the wait. The time is
  // kept even while EnableClickCd is off, and it is set before the listeners run, so they already
  // see the cool-down.
  mLastClickTime = engine::clock().realTime();
  Button::onPointerClick(event);
}

void ButtonClickCd::onEnabled() {
  Button::onEnabled();
  // A click from before the button was hidden no longer counts once it is shown again.
  mLastClickTime = 0;
}

// --- GeneralButtonComp ---

void GeneralButtonComp::onCreated() {
  _scaleEffectUnit = object().get<QGUIScaleEffectUnit>();
  if (!_scaleEffectUnit) {
    D::LogError(
        "没有挂缩放动效组件 QGUIScaleEffectUnit " + UIManager::GetGameObjectFullPath(&object()),
        this);
  }
  // A colour of all zeros means that none was set. This has to be worked out before the outline is
  // looked up, because a colour only counts as designed together with an assigned outline.
  const bool isDesigned = textOutline && textOutlineOptOriginalColor != Color(0, 0, 0, 0);
  if (!textOutline && m_RefText) textOutline = m_RefText->object().get<OutlineOpt>();
  // onCreated can run again on renewal. By then outline and colour are normally both set, so an
  // outline that happens to be grey isn't taken for the original.
  if (textOutline && !isDesigned) textOutlineOptOriginalColor = textOutline->effectColor();
}

static const ListenerId renewing =
    onRenewed<GeneralButtonComp>([](GeneralButtonComp& self) { self.onCreated(); });

void GeneralButtonComp::showState(ControlState state, bool instant) {
  ButtonClickCd::showState(state, instant);
  // The states in between leave scale and outline alone, so that the press clip isn't disturbed
  // while it plays.
  if (state != ControlState::Normal && state != ControlState::Disabled) return;
  if (_scaleEffectUnit) _scaleEffectUnit->ResetScale();
  showOutline(state == ControlState::Normal);
}

// SetTextDefaultOutlineColor only stores a colour. A call of this afterwards brings it onto the
// outline, or the grey one if the button can't be pressed.
void GeneralButtonComp::ResetTextColor() { showOutline(isInteractable()); }

void GeneralButtonComp::showOutline(bool isUsable) {
  if (!textOutline) return;
  textOutline->setEffectColor(isUsable ? textOutlineOptOriginalColor : TEXT_OUTLINE_DISABLE_COLOR);
}

// --- ScaleButton ---

void ScaleButton::InitDefaultCurve() {
  Duration = 0.5f;
  // The value rises to 0.985 at about half of the time, swings below 0 and ends at 0, which is the
  // normal size. With MaxScale 0.9 that gives a factor of 0.9015 at the deepest point and 1.0423
  // at the swing back, where the value is -0.423.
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
  // The size found here is the one that presses are reckoned from, so it must be read before
  // anything scales the part.
  m_Tran = ScaleTran ? ScaleTran.get() : &transform();
  m_DefaultScale = m_Tran->localScale();
}

void ScaleButton::onPointerDown(PointerEvent* event) {
  ButtonClickCd::onPointerDown(event);
  if (!isActive() || !isInteractable()) return;
  // Two presses at once would both write the scale, so the earlier one is stopped first.
  stopRoutines(*this);
  startRoutine(*this, press(this));
}

// The routine keeps its own Ref in its frame, since it goes on long after onPointerDown has
// returned.
Routine ScaleButton::press(Ref<ScaleButton> self) {
  co_await nextFrame();
  self->m_ElapseTime = 0;
  // A Duration of 0, the default, skips the loop, which also keeps the division below from
  // dividing by zero. The part is checked again on each pass because it may go away between two
  // frames.
  while (self->m_ElapseTime < self->Duration && self->m_Tran) {
    self->m_ElapseTime += engine::clock().frameTime();
    const float part = self->m_ElapseTime / self->Duration;
    const Vec3 normal = self->m_DefaultScale;
    const Vec2 share{self->XCurve.evaluate(part), self->YCurve.evaluate(part)};
    // Each axis has its own curve: a value of 0 gives the normal size, 1 gives MaxScale, and 0.5
    // with a MaxScale of 0.9 gives 0.95. The depth keeps whatever scale it has.
    const Vec2 scale = Vec2(normal) * (1.f + (self->MaxScale - 1.f) * share);
    self->m_Tran->setLocalScale({scale.x, scale.y, self->m_Tran->localScale().z});
    co_await nextFrame();
  }
}

void ScaleButton::onPointerUp(PointerEvent* event) {
  ButtonClickCd::onPointerUp(event);
  // Comes after the base class, so the normal material wins over the one that the release may have
  // brought through showState.
  if (isInteractable()) show(ControlState::Normal, targetGraphic());
}

void ScaleButton::showState(ControlState state, bool instant) {
  ButtonClickCd::showState(state, instant);
  show(state, targetGraphic());
}

void ScaleButton::onDisabled() {
  ButtonClickCd::onDisabled();
  m_ElapseTime = 0;
  // Puts the measured size back at once, wherever in the curve the press had got to.
  if (m_Tran) m_Tran->setLocalScale(m_DefaultScale);
}

// --- ScaleButtonOpt ---

void ScaleButtonOpt::onCreated() {
  _animator = object().get<StateMachine>();
  _scalePivot = transform().find("ScalePivot");
}

void ScaleButtonOpt::onPointerDown(PointerEvent* event) {
  Button::onPointerDown(event);
  // Only a number is handed over; which animation belongs to it is up to the state machine.
  // Without one the press still works as a plain button.
  if (isInteractable() && _animator) _animator->setInt(BtnStatus, POINTER_DOWN);
}

void ScaleButtonOpt::onPointerUp(PointerEvent* event) {
  Button::onPointerUp(event);
  if (isInteractable() && _animator) _animator->setInt(BtnStatus, IDLE);
}

void ScaleButtonOpt::ModifyIdleAnimIdx(int32_t idx) {
  // The index is kept even when there is no state machine to receive it.
  m_IdleAnimStateIdx = idx;
  if (_animator) _animator->setInt(IDLE_ANIM_PATH, idx);
}

void ScaleButtonOpt::ResetScale() {
  if (_scalePivot) _scalePivot->setLocalScale(Vec3(1));
}

// --- ScaleToggle ---

void ScaleToggle::onCreated() {
  m_Tran = ScaleTran ? ScaleTran.get() : &transform();
  m_DefaultScale = m_Tran->localScale();
}

// Only sets the goal, and onUpdate does the moving. A release in the middle of a press therefore
// turns around from the current size without a jump.
void ScaleToggle::moveTo(Vec3 scale) {
  if (!isInteractable()) return;
  m_TargetScale = scale;
  m_Enabled = true;
}

void ScaleToggle::onPointerDown(PointerEvent* event) {
  Toggle::onPointerDown(event);
  moveTo(PressScale);
}

void ScaleToggle::onPointerUp(PointerEvent* event) {
  Toggle::onPointerUp(event);
  moveTo(m_DefaultScale);
}

void ScaleToggle::onUpdate() {
  if (!m_Enabled || !m_Tran) return;
  // A frame of 0.02 seconds with a Strength of 1.5 allows a step of 0.03, so the speed doesn't
  // depend on the frame rate.
  const float step = engine::clock().frameTime() * Strength;
  const Vec3 scale = moveTowards(m_Tran->localScale(), m_TargetScale, step);
  m_Tran->setLocalScale(scale);
  // The exact comparison relies on moveTowards landing on the target itself in its last step.
  // After that the updates cost nothing until the next press.
  m_Enabled = scale != m_TargetScale;
}

void ScaleToggle::onDisabled() {
  Toggle::onDisabled();
  // Otherwise onUpdate would go on towards the old target when the toggle is shown again.
  m_Enabled = false;
  if (m_Tran) m_Tran->setLocalScale(m_DefaultScale);
}

// --- QGUIButtonWithCD ---

void QGUIButtonWithCD::onPointerClick(PointerEvent* event) {
  if (!isPrimary(event) || !isActive() || !isInteractable()) return;
  // Listeners run before the lock, so they still read IsOn() as true.
  Button::onPointerClick(event);
  // Somebody who heard the click may have switched the button off for good: the end of a cool-down
  // would bring it back. With a listener of its own, that one decides.
  if (interactable() || OnStateChanged) SetState(static_cast<int32_t>(CDState::CD_On));
}

void QGUIButtonWithCD::SetState(int32_t state) {
  const bool isLocked = state == static_cast<int32_t>(CDState::CD_On);
  // Comes before the early return: locking a locked button starts the full time again, for example
  // from 2 back to 5 seconds, without telling anybody.
  if (isLocked) m_CurCD = m_CD;
  const auto next = static_cast<CDState>(state);
  // The new state is stored before sprites and listener follow, so a listener that reads IsOn() or
  // sets the same state again finds it in place.
  if (std::exchange(m_State, next) == next) return;
  if (switchTarget && m_OnSprite && m_OffSprite) {
    switchTarget->setSprite(isLocked ? m_OffSprite : m_OnSprite);
  }
  if (OnStateChanged)
    OnStateChanged(state);
  else
    setInteractable(!isLocked);
}

void QGUIButtonWithCD::ResetState() {
  // Also the way out of a lock with a negative m_CD, which onUpdate doesn't end.
  SetState(static_cast<int32_t>(CDState::CD_Off));
  m_CurCD = -1;
}

void QGUIButtonWithCD::onEnabled() {
  Button::onEnabled();
  // Hiding and showing the button ends a running cool-down.
  ResetState();
}

void QGUIButtonWithCD::onUpdate() {
  if (m_CD < 0 || m_State == CDState::CD_Off) return;
  // The lock ends in the update after the time has run out. With 0.05 seconds and frames of 0.02
  // the rest goes 0.03, 0.01, -0.01, and the fourth update unlocks.
  if (m_CurCD > 0)
    m_CurCD -= engine::clock().frameTime();
  else
    SetState(static_cast<int32_t>(CDState::CD_Off));
}

// Lets go of whatever the listener holds on to.
void QGUIButtonWithCD::onDestroyed() { OnStateChanged = nullptr; }

// --- SwitchButton ---

void SwitchButton::onPointerClick(PointerEvent* event) {
  // The flip has to come before the base call, which tells the listeners of the click.
  if (isPrimary(event) && isActive() && isInteractable()) SetOn(!m_isOn);
  Button::onPointerClick(event);
}

// Raises no click, so code can set the state without setting off the listeners. A missing sprite
// leaves the background as it is.
void SwitchButton::SetOn(bool on) {
  m_isOn = on;
  const Ref<Sprite>& sprite = on ? m_OnBgSprite : m_OffBgSprite;
  if (m_Background && sprite) m_Background->setSprite(sprite);
  if (m_OffBtn) m_OffBtn->setActive(!on);
  if (m_OnBtn) m_OnBtn->setActive(on);
}

// --- Descriptions ---

template <class T>
static void describeMaterials(Class<T>& c) {
  // StateMaterials has no description of its own, so each button that derives from it lists the
  // materials through this template.
  c.template field<&T::PointerNormalMat>();
  c.template field<&T::PointerHighlightedMat>();
  c.template field<&T::PointerPressedMat>();
  c.template field<&T::PointerSelectedMat>();
  c.template field<&T::PointerDisableMat>();
}

void ButtonEx::describe(Class<ButtonEx>& c) {
  c.name("ButtonEx").base<Button>();
  // Ids are handed out anew by the constructor, so a stored one could clash with that of another
  // button.
  c.field<&ButtonEx::id>().stored(false);
  c.field<&ButtonEx::dragId>();
  describeMaterials(c);
  c.fields<&ButtonEx::ClientDragMgr, &ButtonEx::OnBeginDragFunc, &ButtonEx::OnDragFunc,
           &ButtonEx::OnEndDragFunc>();
  c.methods<&ButtonEx::RegisterLuaFunction, &ButtonEx::DisposeLuaFunc,
            &ButtonEx::GetPointerEventDataInfo>();
  describeEvent<&ButtonEx::onClickDown>(c, "onClickDown", "m_OnClickDown");
  describeEvent<&ButtonEx::onClickNew>(c, "onClickNew", "m_OnClickNew");
  describeEvent<&ButtonEx::onClickUp>(c, "onClickUp", "m_OnClickUp");
  describeEvent<&ButtonEx::onPointExit>(c, "onPointExit", "m_OnPointExit");
}

void ButtonClickCd::describe(Class<ButtonClickCd>& c) {
  c.name("ButtonClickCd").base<Button>();
  c.fields<&ButtonClickCd::EnableClickCd, &ButtonClickCd::ClickCdTime>();
  c.method<&ButtonClickCd::IsInClickCd>();
}

void ScaleButton::describe(Class<ScaleButton>& c) {
  c.name("ScaleButton").base<ButtonClickCd>();
  describeMaterials(c);
  c.fields<&ScaleButton::XCurve, &ScaleButton::YCurve, &ScaleButton::MaxScale,
           &ScaleButton::ScaleTran, &ScaleButton::Duration>();
  c.methods<&ScaleButton::InitDefaultCurve, &ScaleButton::SetScaleTran>();
}

void GeneralButtonComp::describe(Class<GeneralButtonComp>& c) {
  using B = GeneralButtonComp;
  c.name("GeneralButtonComp").base<ButtonClickCd>();
  c.fields<&B::TEXT_OUTLINE_DISABLE_COLOR, &B::m_RefText, &B::textOutline,
           &B::textOutlineOptOriginalColor>();
  c.methods<&B::SetTextDefaultOutlineColor, &B::ResetTextColor>();
}

void ScaleButtonOpt::describe(Class<ScaleButtonOpt>& c) {
  c.name("ScaleButtonOpt").base<Button>();
  c.field<&ScaleButtonOpt::m_IdleAnimStateIdx>();
  c.methods<&ScaleButtonOpt::ResetScale, &ScaleButtonOpt::ModifyIdleAnimIdx>();
}

void ScaleToggle::describe(Class<ScaleToggle>& c) {
  c.name("ScaleToggle").base<Toggle>();
  c.fields<&ScaleToggle::PressScale, &ScaleToggle::ScaleTran, &ScaleToggle::Strength>();
}

void QGUIButtonWithCD::describe(Class<QGUIButtonWithCD>& c) {
  using B = QGUIButtonWithCD;
  c.name("QGUIButtonWithCD").base<Button>();
  c.fields<&B::m_CD, &B::switchTarget, &B::m_OnSprite, &B::m_OffSprite, &B::OnStateChanged>();
  // Writing false here locks the button for the full time, just like a click.
  c.property<&B::IsOn, &B::setIsOn>();
  c.methods<&B::SetState, &B::ResetState>();
}

void SwitchButton::describe(Class<SwitchButton>& c) {
  using B = SwitchButton;
  c.name("SwitchButton").base<Button>();
  c.fields<&B::m_Background, &B::m_OffBgSprite, &B::m_OnBgSprite, &B::m_OffBtn, &B::m_OnBtn,
           &B::m_isOn>();
  // Writes through the property go through SetOn and update the pictures, unlike writes to the
  // field m_isOn.
  c.property<&B::IsOn, &B::SetOn>();
}

}  // namespace kvrn
