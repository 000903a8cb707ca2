// Tracks that work with the hub beside their director, and clips that show effects and play sounds.
#pragma once

#include <map>

#include "media/timeline/timeline_hub.h"

namespace kvrn {

class IFX;

using namespace engine;

// --- Events for what the hub lists ---

class EventClip final : public TimelineClipAsset {
 public:
  static void describe(Class<EventClip>& c);

  IterType _iterType = IterType::FirstOne;
  std::string _eventEachAnimator;  // the trigger that each of them gets
  bool _reverse = false;           // from the last one; for one in each pass
  std::string _eventFinish;        // raised when all have had their turn

  Ref<TimelineBehaviour> makeBehaviour(Director&) const override;
};

class EventBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<EventBehaviour>& c);

  IterType _IterType = IterType::FirstOne;
  std::string _EventEachAnimator, _EventFinish;
  bool _Reverse = false;

  void onStarts(const TimelineStep&) override { _onBehaviourPlayCalled = true; }
  void process(const TimelineStep&, Object* bound) override;
  void onGraphStops() override;

 private:
  int32_t _hitCount = 0;  // passes of this play
  bool _onBehaviourPlayCalled = false;
};

class EventTrack final : public Track {
 public:
  static void describe(Class<EventTrack>& c);
};

// --- Jumps and holds ---

enum class TimeMachineAction : int32_t { Marker, JumpToTime, JumpToMarker, Pause };
enum class Condition : int32_t { Always, Never, WaitUntil };  // until an event has been raised

class TimeMachineClip final : public TimelineClipAsset {
 public:
  static void describe(Class<TimeMachineClip>& c);

  TimeMachineAction action = TimeMachineAction::Marker;
  Condition condition = Condition::Always;
  std::string markerToJumpTo, markerLabel;
  float timeToJumpTo = 0;  // seconds
  std::string waitKeyEvent;
  IterType iterType = IterType::FirstOne;  // how often the loop runs, for the total duration

  Ref<TimelineBehaviour> makeBehaviour(Director&) const override;
};

class TimeMachineBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<TimeMachineBehaviour>& c);

  Ref<const TimeMachineClip> clip;
  bool clipExecuted = false;  // held, once in each play

  bool ConditionMet(TimelineHub* hub) const;
  void onGraphStops() override { clipExecuted = false; }
};

class TimeMachineMixerBehaviour final : public TrackMixer {
 public:
  static void describe(Class<TimeMachineMixerBehaviour>& c);

  std::map<std::string, double> markerClips;  // where the first marker of each label starts

  void process(const TimelineStep& step, Object* bound, const std::vector<Input>& clips) override;

 private:
  void act(const TimelineStep& step, TimelineHub* hub, TimeMachineBehaviour& behaviour);
  std::set<const TimelineBehaviour*> failed_;  // in their present run
};

class TimeMachineTrack final : public Track {
 public:
  static void describe(Class<TimeMachineTrack>& c);

  Ref<TrackMixer> makeMixer(Director& director, int clipCount) override;
};

// --- Effects and sounds ---

class Particle3DPlayClip final : public TimelineClipAsset {
 public:
  static void describe(Class<Particle3DPlayClip>& c);

  std::string m_path;
  Vec3 m_Position{0}, m_Rotation{0};  // in the world, degrees
  float m_Scale = 1;

  Ref<TimelineBehaviour> makeBehaviour(Director&) const override;
};

class Particle3DPlayBehaviour final : public TimelineBehaviour {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Particle3DPlayBehaviour>& c);
  Particle3DPlayBehaviour();

  std::string m_path;
  Vec3 m_Position{0}, m_Rotation{0};
  float m_Scale = 1;

  void SpawnParticle();
  void DestroyParticle();

  void onStarts(const TimelineStep&) override { SpawnParticle(); }
  void onPauses(const TimelineStep&) override { DestroyParticle(); }
  void onGraphDestroyed() override { DestroyParticle(); }

 private:
  Ref<IFX> m_Fx;
};

class ParticleUIPlayClip final : public TimelineClipAsset {
 public:
  static void describe(Class<ParticleUIPlayClip>& c);

  std::string m_Path;
  float m_Scale = 1;

  Ref<TimelineBehaviour> makeBehaviour(Director&) const override;
};

// On the object that is bound to its track.
class ParticleUIPlayBehaviour final : public TimelineBehaviour {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<ParticleUIPlayBehaviour>& c);
  ParticleUIPlayBehaviour();

  std::string m_Path;
  float m_Scale = 1;

  void SpawnParticle();
  void DestroyParticle();

  void onStarts(const TimelineStep&) override { _isOnBehaviourPlayCalled = true; }
  void process(const TimelineStep&, Object* bound) override;
  void onPauses(const TimelineStep&) override { DestroyParticle(); }
  void onGraphDestroyed() override { DestroyParticle(); }

 private:
  Ref<SceneObject> m_FromObject;
  Ref<IFX> m_UIFx;
  bool _isOnBehaviourPlayCalled = false;
};

class SoundPlayClip final : public TimelineClipAsset {
 public:
  static void describe(Class<SoundPlayClip>& c);

  std::string soundPath;  // the name of a sound event

  Ref<TimelineBehaviour> makeBehaviour(Director&) const override;
};

// There is another one of that name, which belongs to an object.
namespace zolo {
class SoundPlayBehaviour final : public TimelineBehaviour {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SoundPlayBehaviour>& c);
  SoundPlayBehaviour();

  std::string soundPath;

  void onStarts(const TimelineStep&) override;
  void onPauses(const TimelineStep&) override;

 private:
  int32_t _soundEvent = 0;
};
}  // namespace zolo

class Particle3DPlayTrack final : public Track {
 public:
  static void describe(Class<Particle3DPlayTrack>& c);
};
class ParticleUIPlayTrack final : public Track {
 public:
  static void describe(Class<ParticleUIPlayTrack>& c);
};
class SoundPlayTrack final : public Track {
 public:
  static void describe(Class<SoundPlayTrack>& c);
};

}  // namespace kvrn
