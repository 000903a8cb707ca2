/*
 * Runs the timeline clips that fire events on a hub, jump or hold the playhead, show effects and
 * play sounds. Each clip asset makes a behaviour that gets a copy of its settings or, for a time
 * machine, the asset itself. Events and widget effects begin in two steps: onStarts only sets a
 * flag, because the bound object arrives with process, which takes the flag down and does the work
 * once. Time machine clips are carried out by the mixer of their track, which also keeps the
 * marker times. While that mixer is made, the track tells the hub how long the whole play will
 * last.
 */
#include "media/timeline/hub_clips.h"

#include "core/logger.h"
#include "core/script/lua_notify_handler.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/numbers.h"
#include "fx/effect_handle.h"
#include "fx/effect_mgr.h"
#include "media/sound/new_sound_manager.h"

namespace kvrn {

// --- Events ---

Ref<TimelineBehaviour> EventClip::makeBehaviour(Director&) const {
  auto behaviour = make<EventBehaviour>();
  behaviour->_IterType = _iterType;
  behaviour->_EventEachAnimator = _eventEachAnimator;
  behaviour->_Reverse = _reverse;
  behaviour->_EventFinish = _eventFinish;
  return behaviour;
}

// The next play begins with the first pass again, and a start that process has not used yet is
// dropped.
void EventBehaviour::onGraphStops() {
  _hitCount = 0;
  _onBehaviourPlayCalled = false;
}

// Works once for each start of the clip, since the flag is taken down by the first step that sees
// it. The Iter types fire one target in each pass, chosen by _hitCount; the others fire their
// whole range at once.
void EventBehaviour::process(const TimelineStep&, Object* bound) {
  if (!std::exchange(_onBehaviourPlayCalled, false)) return;
  const Ref<TimelineHub> hub = cast<TimelineHub>(bound);
  if (!hub) return D::LogError("an event clip has no hub for " + _EventEachAnimator);
  // Keeps the behaviour alive to the end of the method, as the scripts behind an event may end the
  // play.
  const Ref<EventBehaviour> self = this;
  const int32_t length = hub->GetLength();
  // What this step fires, and whether all have had their turn then.
  int32_t first = 0, last = length - 1;
  bool isOneByOne = false;
  switch (_IterType) {
    case IterType::FirstOne:
      last = 0;
      break;
    case IterType::LastOne:
      first = last;
      break;
    case IterType::IterSecondUntilLast:
      isOneByOne = true;
      [[fallthrough]];
    case IterType::SecondUntilLast:
      first = 1;
      break;
    case IterType::IterFirstUntilSecondToLast:
      isOneByOne = true;
      [[fallthrough]];
    case IterType::FirstUntilSecondToLast:
      last = length - 2;
      break;
    case IterType::IterAll:
      isOneByOne = true;
      [[fallthrough]];
    case IterType::All:
      break;
    default:
      throw std::invalid_argument(
          formatText("!!! invalid actionType: {0}", {static_cast<int32_t>(_IterType)}));
  }
  bool isFinished = true;
  if (isOneByOne) {
    // With a length of 4, IterSecondUntilLast fires 1, 2 and 3 in three passes, or 3, 2 and 1 in
    // reverse. Only the pass that reaches the far end raises the finish event.
    const int32_t now = _Reverse ? last - _hitCount : first + _hitCount;
    isFinished = now == (_Reverse ? first : last);
    first = last = now;
  }
  // Counted before anything is fired. If an event ends the play, onGraphStops sets the count to 0,
  // and counting after that would make the next play begin with its second pass.
  ++_hitCount;
  const std::string trigger = _EventEachAnimator, finish = _EventFinish;
  // The hub is asked for again before each event, because the one before may have destroyed it.
  for (int32_t i = first; i <= last && hub; ++i) hub->FireEvent(i, trigger);
  if (isFinished && hub) hub->RaiseEvent(finish);
}

// --- Jumps and holds ---

Ref<TimelineBehaviour> TimeMachineClip::makeBehaviour(Director&) const {
  auto behaviour = make<TimeMachineBehaviour>();
  // The asset is shared and not copied, so the behaviour reads the values that the asset has at
  // that moment.
  behaviour->clip = this;
  return behaviour;
}

// True while the clip is to act. WaitUntil acts as long as its event has not been raised, so a
// jump with it repeats its stretch until the event comes. Always and Never need no hub.
bool TimeMachineBehaviour::ConditionMet(TimelineHub* hub) const {
  if (clip->condition != Condition::WaitUntil) return clip->condition == Condition::Always;
  if (!hub) throw std::runtime_error("a time machine has no hub to wait for " + clip->waitKeyEvent);
  return !hub->IsEventRaised(clip->waitKeyEvent);
}

// Goes through the clips of the track and acts for those with weight. It passes over a clip that
// has held the timeline in this play, and one that has failed in its present run. When the weight
// falls to zero the failure is forgotten, so the next run tries again.
void TimeMachineMixerBehaviour::process(const TimelineStep& step, Object* bound,
                                        const std::vector<Input>& clips) {
  const Ref<TimelineHub> hub = cast<TimelineHub>(bound);
  // Asked before each clip and before failed_ is touched, since what a clip sets off may end this
  // mixer too.
  const Ref<TimeMachineMixerBehaviour> self = this;
  const std::vector<Input> inputs = clips;  // a hub's scripts may end the play
  for (const Input& input : inputs) {
    auto* behaviour = cast<TimeMachineBehaviour>(input.behaviour.get());
    if (!self || !behaviour) continue;
    if (input.weight <= 0) {
      failed_.erase(behaviour);
    } else if (!behaviour->clipExecuted && !failed_.contains(behaviour)) {
      // One line for each run of the clip.
      bool isDone = false;
      // When act throws, isDone stays false, and the clip is then left alone instead of failing
      // anew in each step.
      D::guarded([&] {
        act(step, hub, *behaviour);
        isDone = true;
      });
      if (!isDone && self) failed_.insert(behaviour);
    }
  }
}

// Carries out one clip whose turn it is. A marker does nothing here, it only lends its start to
// the jumps. A jump leaves clipExecuted alone and so happens again whenever the playhead comes
// back and the condition still holds; a pause happens once in each play.
void TimeMachineMixerBehaviour::act(const TimelineStep& step, TimelineHub* hub,
                                    TimeMachineBehaviour& behaviour) {
  const Ref<const TimeMachineClip> clip = behaviour.clip;
  if (clip->action == TimeMachineAction::Marker || !behaviour.ConditionMet(hub)) return;
  if (clip->action == TimeMachineAction::JumpToTime) {
    step.director.setTime(clip->timeToJumpTo);
  } else if (clip->action == TimeMachineAction::JumpToMarker) {
    auto marker = markerClips.find(clip->markerToJumpTo);
    if (marker == markerClips.end()) {
      throw std::out_of_range("there is no marker " + clip->markerToJumpTo);
    }
    step.director.setTime(marker->second);
  } else if (clip->action == TimeMachineAction::Pause) {
    if (!hub) throw std::runtime_error("a time machine has no hub to hold");
    // Set before the call: if the hub's scripts end the play in it, onGraphStops clears the flag,
    // and setting it afterwards would make the next play run past its pause.
    behaviour.clipExecuted = true;
    hub->PauseTimeline(clip->waitKeyEvent);
  }
}

// Goes through the clips twice. The first round gathers all markers, because a jump may name one
// that comes later in the list; the second adds up what the jumps cost in time. A track with a
// pause clip, whatever its condition, reports -1 and skips the sum.
Ref<TrackMixer> TimeMachineTrack::makeMixer(Director& director, int) {
  auto mixer = make<TimeMachineMixerBehaviour>();
  bool isHeld = false;
  for (TimelineClip& clip : clips) {
    const auto* asset = cast<TimeMachineClip>(clip.asset.get());
    if (!asset) continue;
    switch (asset->action) {
      case TimeMachineAction::Marker:
        clip.displayName = "● " + asset->markerLabel;
        // An entry that is there already stays as it is, so a second marker with the same label is
        // ignored.
        mixer->markerClips.emplace(asset->markerLabel, clip.start);
        break;
      case TimeMachineAction::JumpToTime:
        clip.displayName = "↩ " + formatText("{0}", {asset->timeToJumpTo});
        break;
      case TimeMachineAction::JumpToMarker:
        clip.displayName = "↩︎  " + asset->markerToJumpTo;
        break;
      case TimeMachineAction::Pause:
        clip.displayName = "||";
        isHeld = true;
        break;
    }
  }

  const Ref<TimelineHub> hub = director.object().get<TimelineHub>();
  // The mixer is still handed out, as jumps with the condition Always or Never work without a hub.
  if (!hub) {
    D::LogError("a timeline with a time machine has no hub", &director);
    return mixer;
  }
  if (isHeld) {
    hub->SetTotalDuration(-1);
    return mixer;
  }
  float extra = 0;  // of the passes after the first one
  for (const TimelineClip& clip : clips) {
    const auto* asset = cast<TimeMachineClip>(clip.asset.get());
    double target = 0;
    if (asset && asset->action == TimeMachineAction::JumpToTime) target = asset->timeToJumpTo;
    if (asset && asset->action == TimeMachineAction::JumpToMarker) {
      auto marker = mixer->markerClips.find(asset->markerToJumpTo);
      // A label that no marker has stops the making of the mixer here, before anything is played.
      if (marker == mixer->markerClips.end()) {
        throw std::out_of_range("there is no marker " + asset->markerToJumpTo);
      }
      target = marker->second;
    }
    if (target <= 0) continue;
    // A jump at 10 s back to 4 s with a repeat count of 3 plays the 6 s between them twice more
    // and adds 12 s. A count below 1 is taken as 1 and adds nothing.
    const int32_t passes = std::max(hub->GetRepeatCount(asset->iterType), 1);
    extra += static_cast<float>(clip.start - target) * static_cast<float>(passes - 1);
  }
  hub->SetTotalDuration(static_cast<float>(director.duration()) + extra);
  return mixer;
}

// --- Effects in the world ---

Ref<TimelineBehaviour> Particle3DPlayClip::makeBehaviour(Director&) const {
  auto behaviour = make<Particle3DPlayBehaviour>();
  behaviour->m_path = m_path;
  behaviour->m_Position = m_Position;
  behaviour->m_Rotation = m_Rotation;
  behaviour->m_Scale = m_Scale;
  return behaviour;
}

Particle3DPlayBehaviour::Particle3DPlayBehaviour() {
  // A fix for the constructor runs after the members have their defaults. A fix for a method, as
  // below, returns at once and so takes the place of the whole body.
  if (auto& fix = constructorHotfix<Particle3DPlayBehaviour>) fix(this);
}

void Particle3DPlayBehaviour::SpawnParticle() {
  if (auto& fix = hotfix<&Particle3DPlayBehaviour::SpawnParticle>) return fix(this);
  if (!CoroutineStarter::IsExist()) return;
  // Scripts can call this method too, so an effect from an earlier call is ended first; the
  // behaviour holds one at most.
  DestroyParticle();
  m_Fx = CEffectMgr::Inst()->AddWorldAbsPosistionFXByPath(
      m_path, m_Position.x, m_Position.y, m_Position.z, m_Rotation.x, m_Rotation.y, m_Rotation.z,
      m_Scale, 0, 1, -1, 0, 0, 0, nullptr, nullptr);
  if (!m_Fx) {
    D::LogError("!!! Particle3DPlayBehaviour::SpawnParticle path: " + m_path + " not found");
  }
}

void Particle3DPlayBehaviour::DestroyParticle() {
  if (auto& fix = hotfix<&Particle3DPlayBehaviour::DestroyParticle>) return fix(this);
  // The member is emptied before Destroy runs, so the call from onGraphDestroyed after one from
  // onPauses finds nothing left to end. The reference is let go even when there is no starter.
  const Ref<IFX> effect = std::exchange(m_Fx, nullptr);
  if (effect && CoroutineStarter::IsExist()) effect->Destroy();
}

// --- Effects on widgets ---

Ref<TimelineBehaviour> ParticleUIPlayClip::makeBehaviour(Director&) const {
  auto behaviour = make<ParticleUIPlayBehaviour>();
  behaviour->m_Path = m_Path;
  behaviour->m_Scale = m_Scale;
  return behaviour;
}

ParticleUIPlayBehaviour::ParticleUIPlayBehaviour() {
  if (auto& fix = constructorHotfix<ParticleUIPlayBehaviour>) fix(this);
}

void ParticleUIPlayBehaviour::process(const TimelineStep&, Object* bound) {
  // The starter is asked for first: while there is none the flag stays up, and a later step can
  // still show the effect.
  if (!CoroutineStarter::IsExist() || !std::exchange(_isOnBehaviourPlayCalled, false)) return;
  m_FromObject = cast<SceneObject>(bound);
  SpawnParticle();
}

void ParticleUIPlayBehaviour::SpawnParticle() {
  if (auto& fix = hotfix<&ParticleUIPlayBehaviour::SpawnParticle>) return fix(this);
  if (!m_FromObject || !CoroutineStarter::IsExist()) return;
  DestroyParticle();
  // The callback has its own copy of the path and does not refer to the behaviour, so it may come
  // when the behaviour is gone. The scripts are told only of an effect that was really loaded.
  m_UIFx = CEffectMgr::Inst()->AddUIFXByPathWithCallBack(
      m_Path, m_FromObject, true, 0, 0, 1, -1, m_Scale, m_Scale, m_Scale, false,
      [path = m_Path](SceneObject* loaded) {
        if (loaded) notify<&LuaNotifyHandler::TimelineParticleUIPlay_OnLoadFinish>(loaded, path);
      });
}

// Does nothing before the first process has set the object. After that the manager is asked to
// clear the object even when no effect is held here.
void ParticleUIPlayBehaviour::DestroyParticle() {
  if (auto& fix = hotfix<&ParticleUIPlayBehaviour::DestroyParticle>) return fix(this);
  if (!m_FromObject || !CoroutineStarter::IsExist()) return;
  const Ref<IFX> effect = std::exchange(m_UIFx, nullptr);
  if (effect) effect->Destroy();
  CEffectMgr::Inst()->ClearUIFX(m_FromObject);
}

// --- Sounds ---

Ref<TimelineBehaviour> SoundPlayClip::makeBehaviour(Director&) const {
  // The qualified name is needed, as the object clips have a SoundPlayBehaviour of their own in
  // kvrn.
  auto behaviour = make<zolo::SoundPlayBehaviour>();
  behaviour->soundPath = soundPath;
  return behaviour;
}

namespace zolo {

SoundPlayBehaviour::SoundPlayBehaviour() {
  if (auto& fix = constructorHotfix<SoundPlayBehaviour>) fix(this);
}

void SoundPlayBehaviour::onStarts(const TimelineStep&) {
  if (auto& sounds = NewSoundManager::Inst) _soundEvent = sounds->Motor_PlayerSound(soundPath);
}

void SoundPlayBehaviour::onPauses(const TimelineStep&) {
  // The number is given up with the stop, so a second pause cannot stop the same sound again.
  if (auto& sounds = NewSoundManager::Inst) sounds->Motor_StopSound(std::exchange(_soundEvent, 0));
}

void SoundPlayBehaviour::describe(Class<SoundPlayBehaviour>& c) {
  // The prefix keeps this name apart from the plain SoundPlayBehaviour that the object clips
  // describe.
  c.name("Zolo.SoundPlayBehaviour").base<TimelineBehaviour>();
  c.constructor<>();
  c.field<&SoundPlayBehaviour::soundPath>();
  c.state<&SoundPlayBehaviour::_soundEvent>();
}

}  // namespace zolo

// --- Descriptions ---

void EventClip::describe(Class<EventClip>& c) {
  c.name("Zolo.EventClip").base<TimelineClipAsset>();
  c.fields<&EventClip::_iterType, &EventClip::_eventEachAnimator, &EventClip::_reverse,
           &EventClip::_eventFinish>();
}

void EventBehaviour::describe(Class<EventBehaviour>& c) {
  // Name and base are all that is described here. The behaviours marked replaceable also give a
  // constructor and their fields.
  c.name("Zolo.EventBehaviour").base<TimelineBehaviour>();
}

void TimeMachineClip::describe(Class<TimeMachineClip>& c) {
  c.name("Zolo.TimeMachineClip").base<TimelineClipAsset>();
  c.fields<&TimeMachineClip::action, &TimeMachineClip::condition, &TimeMachineClip::markerToJumpTo,
           &TimeMachineClip::markerLabel, &TimeMachineClip::timeToJumpTo,
           &TimeMachineClip::waitKeyEvent, &TimeMachineClip::iterType>();
}

void TimeMachineBehaviour::describe(Class<TimeMachineBehaviour>& c) {
  c.name("Zolo.TimeMachineBehaviour").base<TimelineBehaviour>();
}

void TimeMachineMixerBehaviour::describe(Class<TimeMachineMixerBehaviour>& c) {
  c.name("Zolo.TimeMachineMixerBehaviour").base<TrackMixer>();
}

void Particle3DPlayClip::describe(Class<Particle3DPlayClip>& c) {
  c.name("Zolo.Particle3DPlayClip").base<TimelineClipAsset>();
  c.fields<&Particle3DPlayClip::m_path, &Particle3DPlayClip::m_Position,
           &Particle3DPlayClip::m_Rotation, &Particle3DPlayClip::m_Scale>();
}

void Particle3DPlayBehaviour::describe(Class<Particle3DPlayBehaviour>& c) {
  using B = Particle3DPlayBehaviour;
  c.name("Zolo.Particle3DPlayBehaviour").base<TimelineBehaviour>();
  c.constructor<>();
  c.fields<&B::m_path, &B::m_Position, &B::m_Rotation, &B::m_Scale>();
  c.methods<&B::SpawnParticle, &B::DestroyParticle>();
  c.state<&Particle3DPlayBehaviour::m_Fx>();
}

void ParticleUIPlayClip::describe(Class<ParticleUIPlayClip>& c) {
  c.name("Zolo.ParticleUIPlayClip").base<TimelineClipAsset>();
  c.fields<&ParticleUIPlayClip::m_Path, &ParticleUIPlayClip::m_Scale>();
}

void ParticleUIPlayBehaviour::describe(Class<ParticleUIPlayBehaviour>& c) {
  using B = ParticleUIPlayBehaviour;
  c.name("Zolo.ParticleUIPlayBehaviour").base<TimelineBehaviour>();
  c.constructor<>();
  c.fields<&B::m_Path, &B::m_Scale>();
  c.methods<&B::SpawnParticle, &B::DestroyParticle>();
  c.state<&ParticleUIPlayBehaviour::m_UIFx, &ParticleUIPlayBehaviour::_isOnBehaviourPlayCalled>();
}

void SoundPlayClip::describe(Class<SoundPlayClip>& c) {
  c.name("Zolo.SoundPlayClip").base<TimelineClipAsset>();
  c.field<&SoundPlayClip::soundPath>();
}

void EventTrack::describe(Class<EventTrack>& c) { c.name("Zolo.EventTrack").base<Track>(); }
void TimeMachineTrack::describe(Class<TimeMachineTrack>& c) {
  c.name("Zolo.TimeMachineTrack").base<Track>();
}
void Particle3DPlayTrack::describe(Class<Particle3DPlayTrack>& c) {
  c.name("Zolo.Particle3DPlayTrack").base<Track>();
}
void ParticleUIPlayTrack::describe(Class<ParticleUIPlayTrack>& c) {
  c.name("Zolo.ParticleUIPlayTrack").base<Track>();
}
void SoundPlayTrack::describe(Class<SoundPlayTrack>& c) {
  c.name("Zolo.SoundPlayTrack").base<Track>();
}

namespace {
using Action = TimeMachineAction;
// Both enumerations are named as parts of Zolo.TimeMachineBehaviour, though the types stand in the
// namespace itself.
static const Enumeration actions(
    "Zolo.TimeMachineBehaviour.TimeMachineAction",
    constants<Action::Marker, Action::JumpToTime, Action::JumpToMarker, Action::Pause>);
static const Enumeration conditions(
    "Zolo.TimeMachineBehaviour.Condition",
    constants<Condition::Always, Condition::Never, Condition::WaitUntil>);
}  // namespace

}  // namespace kvrn
