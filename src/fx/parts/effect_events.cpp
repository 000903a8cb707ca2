/*
 * Tells the scripts when playback passes a marked moment, in a state of a state machine or in a
 * shown effect. Each update compares the present time with that of the last one, and the marks in
 * between go to LuaNotifyHandler. StateEvents follows the time in the whole state and in the
 * running pass, while TimedEvents follows the clock since the effect was enabled. Scripts run in
 * the middle of these loops and may change the list or destroy the object, so the loops copy each
 * event and check again before the next.
 */
#include "fx/parts/effect_events.h"

#include "core/script/lua_notify_handler.h"
#include "engine/animation/state_machine.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

// The earlier end is left out and the later one counts, so that steps which follow each other
// never share a moment. A mark at 0.5 fires in the step from 0.4 to 0.5, and not again in the one
// from 0.5 to 0.6.
bool isPast(float moment, float currentTime, float previousTime) {
  return previousTime < moment && moment <= currentTime;
}

void tell(const std::string& function, const std::string& parameter, SceneObject* owner) {
  if (function.empty()) return;
  notifyGuarded<&LuaNotifyHandler::OnGeneralAnimationEvent>(function, parameter, owner);
}

void vibrate(const std::string& vibration, SceneObject* owner) {
  if (vibration.empty()) return;
  notifyGuarded<&LuaNotifyHandler::OnGeneralVibrateEvent>(vibration, owner);
}

}  // namespace

// --- In a state of a state machine ---

void CustomAnimationEvent::TriggerOn(SceneObject* owner) const {
  tell(functionName, stringParameter, owner);
}
void CustomAnimationEvent::TriggerIfPast(float currentTime, float previousTime,
                                         SceneObject* owner) const {
  if (isPast(time(), currentTime, previousTime)) TriggerOn(owner);
}

void FixedAnimationEvent::TriggerOn(SceneObject* owner) const {
  tell(functionName, stringParameter, owner);
}

void CustomVibrateEvent::TriggerOn(SceneObject* owner) const { vibrate(vibrationId, owner); }
void CustomVibrateEvent::TriggerIfPast(float currentTime, float previousTime,
                                       SceneObject* owner) const {
  if (isPast(time(), currentTime, previousTime)) TriggerOn(owner);
}

template <class StateEvent>
void StateEvents<StateEvent>::onEntered(StateMachine& machine, const StateInfo& state) {
  lastRealPlayTime = lastFractionalPlayTime = -VERY_SMALL_NUMBER;
  // Run at once, so that a mark at frame 0 fires on entering and doesn't wait for the next update.
  onUpdated(machine, state);
}

template <class StateEvent>
void StateEvents<StateEvent>::onUpdated(StateMachine& machine, const StateInfo& state) {
  // A Ref, because a script may destroy the object; the loop then ends.
  const Ref<SceneObject> owner = &machine.object();
  const float real = state.length * state.normalizedTime;
  // With a length of 2 and a normalizedTime of 2.25, real is 4.5 and fractional 0.5, a quarter
  // into the third pass.
  const float fractional = state.length * (state.normalizedTime - std::trunc(state.normalizedTime));
  // Both times are stored before any script runs, so the loop below works only with its own local
  // values.
  const float lastReal = std::exchange(lastRealPlayTime, real);
  const float lastFractional = std::exchange(lastFractionalPlayTime, fractional);
  for (size_t i = 0; i < customEvents.size() && owner; ++i) {
    const StateEvent event = customEvents[i];  // the scripts may change the list
    // Such an event is measured against the whole time in the state, which doesn't jump back when
    // a new pass begins. So it fires in one pass only.
    if (!event.repeatOnLoop) {
      event.TriggerIfPast(real, lastReal, owner);
    } else if (fractional >= lastFractional) {
      event.TriggerIfPast(fractional, lastFractional, owner);
    } else {
      // What was left of the last pass, and what has gone by of this one.
      event.TriggerIfPast(state.length, lastFractional, owner);
      event.TriggerIfPast(fractional, 0, owner);
    }
  }
}

template <class StateEvent>
void StateEvents<StateEvent>::triggerMissed(SceneObject& object) {
  const Ref<SceneObject> owner = &object;
  for (size_t i = 0; i < customEvents.size() && owner; ++i) {
    const StateEvent event = customEvents[i];
    // A repeating event is judged by the running pass alone. If the state has a length of 1 and
    // was last updated at 1.3, a mark at 0.8 counts as missed, although it fired in the first
    // pass.
    const float last = event.repeatOnLoop ? lastFractionalPlayTime : lastRealPlayTime;
    if (event.alwaysTrigger && last < event.time()) event.TriggerOn(owner);
  }
}

template <class StateEvent>
void StateEvents<StateEvent>::onLeft(StateMachine& machine, const StateInfo& state) {
  const Ref<SceneObject> owner = &machine.object();
  triggerMissed(*owner);
  // A script told by triggerMissed may have destroyed the object, so the machine is used only
  // while its owner is there.
  if (owner) onUpdated(machine, state);
}

void vgMecanimEvent::onEntered(StateMachine& machine, const StateInfo& state) {
  const Ref<SceneObject> owner = &machine.object();
  // The scripts hear of the entry before any mark at frame 0, which the base handles next.
  onEnterEvent.TriggerOn(owner);
  if (owner) StateEvents::onEntered(machine, state);
}

void vgMecanimEvent::onLeft(StateMachine& machine, const StateInfo& state) {
  const Ref<SceneObject> owner = &machine.object();
  triggerMissed(*owner);
  // The exit event comes after the missed marks, but before those that onUpdated finds in the last
  // step.
  if (owner) onExitEvent.TriggerOn(owner);
  if (owner) onUpdated(machine, state);
}

// --- In an effect ---

void CustomTimeEvent::TriggerOn(SceneObject*) const {
  if (functionName.empty()) return;
  // Unlike tell, this passes no object on, so the scripts get only the name and the parameter.
  notifyGuarded<&LuaNotifyHandler::OnGeneralEffectFxEvent>(functionName, stringParameter);
}
void CustomTimeEvent::TriggerIfPast(float startTime, float currentTime, float previousTime,
                                    SceneObject* owner) const {
  // Marks count from the start of the effect, the other two times are clock times. An effect shown
  // at 100 reaches its mark of 0.5 at 100.5.
  if (isPast(time + startTime, currentTime, previousTime)) TriggerOn(owner);
}

void CustomVibrateTimeEvent::TriggerOn(SceneObject* owner) const { vibrate(vibrationId, owner); }
void CustomVibrateTimeEvent::TriggerIfPast(float startTime, float currentTime, float previousTime,
                                           SceneObject* owner) const {
  if (isPast(time + startTime, currentTime, previousTime)) TriggerOn(owner);
}

template <class TimeEvent>
void TimedEvents<TimeEvent>::onEnabled() {
  _startPlayTime = engine::clock().time();
  _lastTime = -1;  // before everything, also in the very first frame
}

template <class TimeEvent>
void TimedEvents<TimeEvent>::onUpdate() {
  // The start is copied because an event that shows the effect anew changes _startPlayTime while
  // the loop runs.
  const float now = engine::clock().time(), start = _startPlayTime;
  // When an event leads to onEnabled, _lastTime goes back to -1 and no longer equals now. The loop
  // then stops, and the next update begins with the first event of the new showing.
  const float last = std::exchange(_lastTime, now);
  // An event may hide the effect, or show it anew: then it begins again.
  for (size_t i = 0; i < customEvents.size() && isActive() && _lastTime == now; ++i) {
    // A copy, since a script may change customEvents, for instance through SetStringParameter,
    // while this event is being told.
    const TimeEvent event = customEvents[i];
    event.TriggerIfPast(start, now, last, &object());
  }
}

void EffectFxEvent::SetStringParameter(const std::string& stringParam, int32_t Idx) {
  for (int32_t i = 0; i < std::ssize(customEvents); ++i) {
    // An index beyond the list changes nothing: with three events, 5 matches none of them.
    if (Idx == -1 || Idx == i) customEvents[i].stringParameter = stringParam;
  }
}

// --- Others ---

void CustomVibrateButtonEvent::TriggerOn(SceneObject* owner) const { vibrate(vibrationId, owner); }

void CollisionNotify::onCollisionBegan2D(SceneObject*) {
  // The scripts get the object that carries this component, not the one that touched it.
  notifyGuarded<&LuaNotifyHandler::OnCollisionEnter2D>(&object());
}

// --- Descriptions ---

void CustomAnimationEvent::describe(Class<CustomAnimationEvent>& c) {
  c.name("CustomAnimationEvent");
  c.fields<&CustomAnimationEvent::functionName, &CustomAnimationEvent::frame,
           &CustomAnimationEvent::alwaysTrigger, &CustomAnimationEvent::repeatOnLoop,
           &CustomAnimationEvent::stringParameter>();
  // A property, as it is worked out from the frame: frame 30 gives 0.5 seconds.
  c.property<&CustomAnimationEvent::time>();
}

void FixedAnimationEvent::describe(Class<FixedAnimationEvent>& c) {
  c.name("FixedAnimationEvent");
  c.fields<&FixedAnimationEvent::functionName, &FixedAnimationEvent::stringParameter>();
}

void CustomVibrateEvent::describe(Class<CustomVibrateEvent>& c) {
  c.name("CustomVibrateEvent");
  c.fields<&CustomVibrateEvent::vibrationId, &CustomVibrateEvent::frame,
           &CustomVibrateEvent::alwaysTrigger, &CustomVibrateEvent::repeatOnLoop>();
  c.property<&CustomVibrateEvent::time>();
}

void VibrateMecanimEvent::describe(Class<VibrateMecanimEvent>& c) {
  c.name("VibrateMecanimEvent").base<StateBehaviour>();
  // StateEvents has no description of its own, so each class made from it lists customEvents
  // itself.
  c.field<&VibrateMecanimEvent::customEvents>();
}

void vgMecanimEvent::describe(Class<vgMecanimEvent>& c) {
  c.name("vgMecanimEvent").base<StateBehaviour>();
  c.fields<&vgMecanimEvent::onEnterEvent, &vgMecanimEvent::onExitEvent,
           &vgMecanimEvent::customEvents>();
}

void CustomTimeEvent::describe(Class<CustomTimeEvent>& c) {
  c.name("CustomTimeEvent");
  c.fields<&CustomTimeEvent::functionName, &CustomTimeEvent::time,
           &CustomTimeEvent::stringParameter>();
}

void CustomVibrateTimeEvent::describe(Class<CustomVibrateTimeEvent>& c) {
  c.name("CustomVibrateTimeEvent");
  c.fields<&CustomVibrateTimeEvent::vibrationId, &CustomVibrateTimeEvent::time>();
}

void EffectFxEvent::describe(Class<EffectFxEvent>& c) {
  c.name("EffectFxEvent").base<Component>();
  c.field<&EffectFxEvent::duration>();
  c.field<&EffectFxEvent::customEvents>();
  c.method<&EffectFxEvent::SetStringParameter>();
}

void EffectVibrateEvent::describe(Class<EffectVibrateEvent>& c) {
  c.name("EffectVibrateEvent").base<Component>();
  c.field<&EffectVibrateEvent::customEvents>();
}

void CustomVibrateButtonEvent::describe(Class<CustomVibrateButtonEvent>& c) {
  c.name("CustomVibrateButtonEvent");
  c.field<&CustomVibrateButtonEvent::vibrationId>();
  c.method<&CustomVibrateButtonEvent::TriggerIfPast>();
}

void CollisionNotify::describe(Class<CollisionNotify>& c) {
  c.name("CollisionNotify").base<Component>().implements<Collision2DListener>();
}

}  // namespace kvrn
