// Moments that content marks in effects and animations. What happens then, the scripts decide. A
// mark without a name is none.
#pragma once

#include "engine/animation/state_graph.h"
#include "engine/render/collider.h"

namespace kvrn {

using namespace engine;

// --- In a state of a state machine ---
// 60 frames are a second, whatever the clip says.

struct CustomAnimationEvent {
  static void describe(Class<CustomAnimationEvent>& c);

  std::string functionName;
  int32_t frame = 0;
  bool alwaysTrigger = false;  // also when the state is left before
  bool repeatOnLoop = true;    // in every pass
  std::string stringParameter;

  float time() const { return static_cast<float>(frame) / 60; }
  void TriggerOn(SceneObject* owner) const;
  void TriggerIfPast(float currentTime, float previousTime, SceneObject* owner) const;
};

struct FixedAnimationEvent {
  static void describe(Class<FixedAnimationEvent>& c);

  std::string functionName, stringParameter;

  void TriggerOn(SceneObject* owner) const;
};

struct CustomVibrateEvent {
  static void describe(Class<CustomVibrateEvent>& c);

  std::string vibrationId;
  int32_t frame = 0;
  bool alwaysTrigger = false;
  bool repeatOnLoop = false;

  float time() const { return static_cast<float>(frame) / 60; }
  void TriggerOn(SceneObject* owner) const;
  void TriggerIfPast(float currentTime, float previousTime, SceneObject* owner) const;
};

template <class StateEvent>
class StateEvents : public StateBehaviour {
 public:
  std::vector<StateEvent> customEvents;

  void onEntered(StateMachine& machine, const StateInfo& state) override;
  void onUpdated(StateMachine& machine, const StateInfo& state) override;
  void onLeft(StateMachine& machine, const StateInfo& state) override;

 protected:
  // Those that must not be missed, when the state ends before their time.
  void triggerMissed(SceneObject& owner);

 private:
  // So that an event at frame 0 is still ahead when the state begins.
  static constexpr float VERY_SMALL_NUMBER = 1e-8f;

  float lastRealPlayTime = 0;        // seconds into the state
  float lastFractionalPlayTime = 0;  // and into the running pass
};

class vgMecanimEvent final : public StateEvents<CustomAnimationEvent> {
 public:
  static void describe(Class<vgMecanimEvent>& c);

  FixedAnimationEvent onEnterEvent, onExitEvent;

  void onEntered(StateMachine& machine, const StateInfo& state) override;
  void onLeft(StateMachine& machine, const StateInfo& state) override;
};

class VibrateMecanimEvent final : public StateEvents<CustomVibrateEvent> {
 public:
  static void describe(Class<VibrateMecanimEvent>& c);
};

// --- In an effect ---
// Seconds after it has been shown.

struct CustomTimeEvent {
  static void describe(Class<CustomTimeEvent>& c);

  std::string functionName;
  float time = 0;
  std::string stringParameter;

  void TriggerOn(SceneObject* owner) const;
  void TriggerIfPast(float startTime, float currentTime, float previousTime,
                     SceneObject* owner) const;
};

struct CustomVibrateTimeEvent {
  static void describe(Class<CustomVibrateTimeEvent>& c);

  std::string vibrationId;
  float time = 0;

  void TriggerOn(SceneObject* owner) const;
  void TriggerIfPast(float startTime, float currentTime, float previousTime,
                     SceneObject* owner) const;
};

template <class TimeEvent>
class TimedEvents : public Component {
 public:
  std::vector<TimeEvent> customEvents;

  void onEnabled() override;
  void onUpdate() override;

 private:
  float _startPlayTime = 0, _lastTime = 0;
};

class EffectFxEvent final : public TimedEvents<CustomTimeEvent> {
 public:
  static void describe(Class<EffectFxEvent>& c);

  float duration = 0;  // of the effect, in seconds; nobody measures its elements then

  // Of one event, or with -1 of all.
  void SetStringParameter(const std::string& stringParam, int32_t Idx);
};

class EffectVibrateEvent final : public TimedEvents<CustomVibrateTimeEvent> {
 public:
  static void describe(Class<EffectVibrateEvent>& c);
};

// --- Others ---

struct CustomVibrateButtonEvent {
  static void describe(Class<CustomVibrateButtonEvent>& c);

  std::string vibrationId;

  void TriggerOn(SceneObject* owner) const;
  void TriggerIfPast(SceneObject* owner) const { TriggerOn(owner); }
};

// Tells the scripts when something begins to touch its object.
class CollisionNotify final : public Component, public Collision2DListener {
 public:
  static void describe(Class<CollisionNotify>& c);

  void onCollisionBegan2D(SceneObject* other) override;
};

}  // namespace kvrn
