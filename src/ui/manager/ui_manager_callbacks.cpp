// Functions on events of widgets.
#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/frame/tween.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/loop_list.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"
#include "engine/widgets/toggle.h"
#include "fx/parts/auto_animator.h"
#include "ui/controls/buttons.h"
#include "ui/controls/drag_and_drop.h"
#include "ui/lists/loop_lists.h"
#include "ui/lists/scroll_helpers.h"
#include "ui/manager/motor_actions.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- The registrations ---

namespace {

// Ties callbacks to widget events and hands out integer handles for taking them off again. For
// most widgets a script's call reaches RegisterOn, which picks the event and the matching
// UIManager method; that method wraps event and callback in an action object. The action is stored
// in m_dicFuns under a new handle and then attached, and Motor_UnRegisterLuaFun later takes it out
// by that handle and detaches it. The drag control, tween and animator functions pass the callback
// straight to their target and return no handle, so m_dicFuns has no entry for them.
int32_t keep(UIManager& manager, const Ref<MotorActionDataBase>& action) {
  const int32_t handle = MotorActionDataBase::GenNewFuncIndex();
  manager.m_dicFuns[handle] = action;
  action->RegistAction();
  return handle;
}

// These function types pick one RegMotorAction out of its overloads, for the hotfix slot as well
// as for describeCallbacks. The click form has a type of its own because of the extra bool.
template <class... Args>
using Registration = int32_t(const Ref<UiEvent<Args...>>&, const Callback<void(Args...)>&);
using ClickRegistration = int32_t(const Ref<UiEvent<>>&, const Callback<void()>&, bool);

}  // namespace

int32_t UIManager::RegMotorAction(const Ref<UiEvent<>>& objEvent, const Callback<void()>& action,
                                  bool recordClickedState) {
  if (auto& fix = hotfix<overload<ClickRegistration>(&UIManager::RegMotorAction)>) {
    return fix(this, objEvent, action, recordClickedState);
  }
  return keep(*this, make<MotorActionData<>>(objEvent, action, recordClickedState));
}

int32_t UIManager::RegMotorAction(const Ref<UiEvent<std::string>>& objEvent,
                                  const Callback<void(std::string)>& action) {
  if (auto& fix = hotfix<overload<Registration<std::string>>(&UIManager::RegMotorAction)>) {
    return fix(this, objEvent, action);
  }
  return keep(*this, make<MotorActionData<std::string>>(objEvent, action));
}

int32_t UIManager::RegMotorAction(const Ref<UiEvent<int>>& objEvent,
                                  const Callback<void(int)>& action) {
  if (auto& fix = hotfix<overload<Registration<int>>(&UIManager::RegMotorAction)>) {
    return fix(this, objEvent, action);
  }
  return keep(*this, make<MotorActionData<int>>(objEvent, action));
}

// This name has a single signature, so its address is taken without overload, and RegisterOn has
// to choose it by name for bool events.
int32_t UIManager::RegMotorActionBool(const Ref<UiEvent<bool>>& objEvent,
                                      const Callback<void(bool)>& action) {
  if (auto& fix = hotfix<&UIManager::RegMotorActionBool>) return fix(this, objEvent, action);
  return keep(*this, make<MotorActionData<bool>>(objEvent, action));
}

int32_t UIManager::RegMotorActionVector2(const Ref<UiEvent<Vec2>>& objEvent,
                                         const Callback<void(Vec2)>& action) {
  if (auto& fix = hotfix<&UIManager::RegMotorActionVector2>) return fix(this, objEvent, action);
  return keep(*this, make<MotorActionData<Vec2>>(objEvent, action));
}

int32_t UIManager::RegisterQGUIEventTrigger(EventTrigger* eventTrigger, int32_t eventTriggerType,
                                            const Ref<UiEvent<PointerEvent*>>& event) {
  if (auto& fix = hotfix<&UIManager::RegisterQGUIEventTrigger>) {
    return fix(this, eventTrigger, eventTriggerType, event);
  }
  // The number is cast as it comes, so it has to be a PointerKind value. The action made from this
  // entry is kept like the others, so the same kind of handle takes it off.
  const EventTrigger::Entry entry{static_cast<PointerKind>(eventTriggerType), event};
  return keep(*this, make<MotorEventTriggerEntryData>(eventTrigger, entry));
}

// --- On widgets ---

// The scripts' way there: "Motor_RegisterQGUIButtonOnClick" and others, each for one event of one
// widget. A missing widget is an error of the caller.
template <class Widget, auto event, bool isRecorded, class... Args>
static int32_t RegisterOn(const Ref<Widget>& widget, const Callback<void(Args...)>& callback) {
  // The event is a pointer to member fixed at compile time, so one template serves many widgets.
  // UIManager::instance is used without a check below, so the manager must exist before a script
  // registers.
  const Ref<UiEvent<Args...>>& told = (*widget).*event;
  // The branches not taken are not instantiated, so a callback need not fit the other calls. For
  // Button::click Args is empty and isRecorded is passed on; for bool, Vec2, string and int events
  // it has no effect.
  if constexpr (std::is_same_v<std::tuple<Args...>, std::tuple<>>)
    return UIManager::instance->RegMotorAction(told, callback, isRecorded);
  else if constexpr (std::is_same_v<std::tuple<Args...>, std::tuple<bool>>)
    return UIManager::instance->RegMotorActionBool(told, callback);
  else if constexpr (std::is_same_v<std::tuple<Args...>, std::tuple<Vec2>>)
    return UIManager::instance->RegMotorActionVector2(told, callback);
  else
    return UIManager::instance->RegMotorAction(told, callback);
}

static int32_t Motor_RegisterScrollOnDragEnd(const Ref<ScrollView>& scrollRect,
                                             const Callback<void(Vec2)>& callback) {
  // The detector has to be on the scroll view's object already. If it is missing, nothing is
  // registered and the result is 0.
  if (auto* detect = scrollRect->object().get<ScrollViewDragDetect>()) {
    return UIManager::instance->RegMotorActionVector2(detect->onDragEndEvent, callback);
  }
  D::LogError("Can't Find the ScrollViewDragDetect");
  return 0;
}

static int32_t Motor_RegisterLoopScollRectOnRefresh(const Ref<LoopList>& scrollRect,
                                                    const Callback<void()>& callback) {
  // Unlike the drag detector above, this part is added when the list has none.
  auto* refresh = scrollRect->object().getOrAdd<LoopScrollRectBottomRefresh>();
  return UIManager::instance->RegMotorAction(refresh->onRefreshAction, callback, false);
}

static int32_t Motor_RegisterQGUIEventTrigger(const Ref<SceneObject>& go, int32_t eventTriggerType,
                                              const Callback<void(PointerEvent*)>& callback) {
  auto* trigger = go->getOrAdd<EventTrigger>();
  // A new event is made for each call and given this one callback, so a handle stands for a single
  // registration even when several share the trigger.
  auto event = make<EventTrigger::Event>();
  event->add(callback);
  return UIManager::instance->RegisterQGUIEventTrigger(trigger, eventTriggerType, event);
}

// --- Taking off ---

void UIManager::Motor_UnRegisterLuaFun(int32_t n) {
  if (auto& fix = hotfix<&UIManager::Motor_UnRegisterLuaFun>) return fix(n);
  // Without a manager there is no map to search, so giving back a handle does nothing.
  if (!instance) return;
  // The entry leaves the map before the action detaches, and node keeps its reference to the
  // action through the call. An unknown handle, or one already given back, yields an empty node
  // and nothing happens.
  if (auto node = instance->m_dicFuns.extract(n)) node.mapped()->UnregistAction();
}

static void Motor_UnRegisterQGUIEventTrigger(int32_t handle) {
  UIManager::Motor_UnRegisterLuaFun(handle);
}

static void Motor_ClearClickCallback(Button* button) {
  if (!button) return D::LogError("button in Motor_ClearClickCallback is null, please check");
  // This works on the event itself and leaves m_dicFuns alone, so the handles of registered clicks
  // keep their entries until they are unregistered.
  button->click->removeAll();
}

// --- Without a handle ---

static void Motor_RegisterQGUIDragableBeginDrag(const Ref<QGUIDragableControl>& control,
                                                const Callback<void()>& callback) {
  // The callback joins those already set instead of replacing them; the same operator is used for
  // the other two drag events below.
  control->m_onBeginDrag += callback;
}

static void Motor_RegisterQGUIDragableEndDrag(const Ref<QGUIDragableControl>& control,
                                              const Callback<void(float, float)>& callback) {
  control->m_onEndDrag += callback;
}

static void Motor_RegisterQGUIDragableOnDrag(const Ref<QGUIDragableControl>& control,
                                             const Callback<void(float, float)>& callback) {
  control->m_onDrag += callback;
}

static void Motor_RegisterTweenCompleted(const Ref<Tween>& tweener,
                                         const Callback<void()>& callback) {
  tweener->onComplete(callback);
}

static void Motor_RegisterTweenUpdate(const Ref<Tween>& tweener, const Callback<void()>& callback) {
  tweener->onUpdate(callback);
}

static void Motor_AddAnimatorEndEvent(Object* o, const std::string& clipName,
                                      const Callback<void()>& func) {
  auto* go = cast<SceneObject>(o);
  // A script may pass the scene object or its StateMachine: the first is searched for the
  // animator, the second is the animator itself.
  auto* animator = go ? go->get<StateMachine>() : cast<StateMachine>(o);
  if (!animator) return D::LogError("Can't Add AnimatorEvent");
  // The AutoAnimator is added with the first end event, and later ones for the same object use it
  // again.
  animator->object().getOrAdd<AutoAnimator>()->AddEndEvent(clipName, func);
}

void UIManager::describeCallbacks(Class<UIManager>& c) {
  using M = UIManager;
  // The default lets a script leave out the last argument, which then counts as false.
  c.method<overload<ClickRegistration>(&M::RegMotorAction)>().defaults({false});
  c.method<overload<Registration<std::string>>(&M::RegMotorAction)>();
  c.method<overload<Registration<int>>(&M::RegMotorAction)>();
  c.methods<&M::RegMotorActionBool, &M::RegMotorActionVector2, &M::RegisterQGUIEventTrigger>();

  constexpr bool recorded = true, quiet = false;
  // The instances of RegisterOn share one function name, so each gets its script name as a string.
  c.method<&RegisterOn<Button, &Button::click, recorded>>("Motor_RegisterQGUIButtonOnClick");
  c.method<&RegisterOn<ButtonEx, &ButtonEx::onClickDown, recorded>>(
      "Motor_RegisterQGUIButtonExOnClickDown");
  c.method<&RegisterOn<ButtonEx, &ButtonEx::onClickNew, recorded>>(
      "Motor_RegisterQGUIButtonExOnClick");
  c.method<&RegisterOn<ButtonEx, &ButtonEx::onClickUp, recorded>>(
      "Motor_RegisterQGUIButtonExOnClickUp");
  c.method<&RegisterOn<ButtonEx, &ButtonEx::onPointExit, quiet>>(
      "Motor_RegisterQGUIButtonExOnPointExit");
  c.method<&RegisterOn<TextInput, &TextInput::changed, quiet, std::string>>(
      "Motor_RegisterQGUITextOnValueChanged");
  c.method<&RegisterOn<TextInput, &TextInput::endEdit, quiet, std::string>>(
      "Motor_RegisterQGUITextOnEndEdit");
  c.method<&RegisterOn<Toggle, &Toggle::changed, quiet, bool>>(
      "Motor_RegisterQGUIToggleOnValueChanged");
  // The event is declared in Toggle and reached through its member pointer, while the first
  // template argument still makes the parameter a TabButton.
  c.method<&RegisterOn<TabButton, &Toggle::changed, quiet, bool>>(
      "Motor_RegisterQGUITabButtonOnValueChanged");
  c.method<&RegisterOn<ScrollView, &ScrollView::changed, quiet, Vec2>>(
      "Motor_RegisterScrollRectOnValueChange");
  c.method<&RegisterOn<LoopList, &LoopList::changed, quiet, Vec2>>(
      "Motor_RegisterLoopScollRectOnValueChanged");
  c.method<&RegisterOn<DropDown, &DropDown::changed, quiet, int>>(
      "Motor_RegisterQGUIDropdownOnValueChanged");
  using Center = ScrollRectCenter;
  c.method<&RegisterOn<Center, &Center::onValueChanged, quiet, int>>(
      "Motor_RegisterScrollRectCenterOnValueChange");
  c.method<&RegisterOn<Center, &Center::onScrollRectCenterDragBegin, quiet, int>>(
      "Motor_RegisterScrollRectCenterDragBegin");
  c.method<&RegisterOn<Center, &Center::onScrollRectCenterDragEnd, quiet, int>>(
      "Motor_RegisterScrollRectCenterDragEnd");
  c.methods<&Motor_RegisterScrollOnDragEnd, &Motor_RegisterLoopScollRectOnRefresh,
            &Motor_RegisterQGUIEventTrigger, &M::Motor_UnRegisterLuaFun,
            &Motor_UnRegisterQGUIEventTrigger, &Motor_ClearClickCallback,
            &Motor_RegisterQGUIDragableBeginDrag, &Motor_RegisterQGUIDragableEndDrag,
            &Motor_RegisterQGUIDragableOnDrag, &Motor_RegisterTweenCompleted,
            &Motor_RegisterTweenUpdate, &Motor_AddAnimatorEndEvent>();
}

}  // namespace kvrn
