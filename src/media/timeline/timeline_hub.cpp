/*
 * Connects scripts to the director on the same object. The first use takes the director, listens
 * for its start and stop, and lists its tracks by name for later bindings. A script starts the
 * timeline with two callbacks, may hold it under a reason, and lets it go on by raising an event
 * of the same name; clips reach the listed animators by index. When the director stops, the stop
 * callback runs first and then the raised events, animators, reason and callbacks are dropped. The
 * methods that scripts call first look for a hotfix, which then does the whole job in their place.
 */
#include "media/timeline/timeline_hub.h"

#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/base/numbers.h"

namespace kvrn {

TimelineHub::TimelineHub() {
  if (auto& fix = constructorHotfix<TimelineHub>) fix(this);
}

void TimelineHub::takeDirector() {
  // Both onCreated and the script calls come here; the early return keeps the listeners from being
  // added twice.
  if (_playableDirector) return;
  _playableDirector = object().getOrAdd<Director>();
  played_ = _playableDirector->played.add([self = Ref(this)](Director&) {
    if (self) self->OnPlayableDirectorPlayed();
  });
  stopped_ = _playableDirector->stopped.add([self = Ref(this)](Director&) {
    if (self) self->OnPlayableDirectorStopped();
  });
  // The tracks are read once, from the timeline the director has at this moment; without one the
  // listeners are still in place.
  const Timeline* timeline = _playableDirector->timeline();
  if (!timeline) return;
  for (auto& track : timeline->tracks) {
    // emplace keeps the first track of a name and reports the second, which ends the listing: with
    // tracks A, B, A, C only A and B can be bound.
    if (track && !_streamNameSourceObjectDict.emplace(track->name(), track).second) {
      return D::LogError("two tracks of a timeline are called " + track->name(), this);
    }
  }
}

void TimelineHub::onDestroyed() {
  // If the director went first, there is nothing left to remove the listeners from.
  if (!_playableDirector) return;
  _playableDirector->played.remove(played_);
  _playableDirector->stopped.remove(stopped_);
}

void TimelineHub::StartTimeline(const Callback<void()>& onPlayStarted,
                                const Callback<void()>& onPlayStopped) {
  if (auto& fix = hotfix<&TimelineHub::StartTimeline>)
    return fix(this, onPlayStarted, onPlayStopped);
  // onCreated may not have run yet, so the director is taken here as well. The callbacks must be
  // stored before play(), because the played signal reads them.
  takeDirector();
  _onPlayStarted = onPlayStarted;
  _onPlayStopped = onPlayStopped;
  _playableDirector->play();
}

void TimelineHub::OnPlayableDirectorPlayed() {
  _isPlaying = true;
  // The local copy keeps the callback alive even if the script replaces the stored one while it
  // runs.
  if (const auto call = _onPlayStarted) call();
}

void TimelineHub::OnPlayableDirectorStopped() {
  // The stop callback may destroy this object; the Ref shows that, and no field may be touched
  // afterwards.
  const Ref<TimelineHub> self = this;
  if (const auto call = _onPlayStopped) D::guarded([&] { call(); });
  if (!self) return;
  // The speed goes back to 1 for what is listed now, which undoes SetPlaySpeed; this has to come
  // before the list is cleared.
  for (auto& animator : _animators) {
    if (animator) animator->speed = 1;
  }
  _hashSet.clear();
  _animators.clear();
  _pauseReason.clear();
  _isPlaying = false;
  _onPlayStarted = _onPlayStopped = {};
}

// --- Holding it ---

void TimelineHub::PauseTimeline(const std::string& pauseReason) {
  if (auto& fix = hotfix<&TimelineHub::PauseTimeline>) return fix(this, pauseReason);
  _pauseReason = pauseReason;
  // Holding sets the speed to 0 and doesn't stop the director, so no stop signal comes,
  // IsPlaying() stays true and the state is kept. Events raised earlier aren't looked at here;
  // IsEventRaised tells about those.
  if (_playableDirector) _playableDirector->setRootSpeed(0);
}

void TimelineHub::ResumeTimeline() {
  if (auto& fix = hotfix<&TimelineHub::ResumeTimeline>) return fix(this);
  _pauseReason.clear();
  if (_playableDirector) _playableDirector->setRootSpeed(1);
}

void TimelineHub::RaiseEvent(const std::string& keyEvent) {
  if (auto& fix = hotfix<&TimelineHub::RaiseEvent>) return fix(this, keyEvent);
  // An empty name would equal the empty reason of a timeline that isn't held, and so set its speed
  // to 1.
  if (keyEvent.empty()) return;
  // The event is remembered whether or not it ends a hold, so it can still be asked for until the
  // timeline stops.
  _hashSet.insert(keyEvent);
  if (_pauseReason == keyEvent) ResumeTimeline();
}

bool TimelineHub::IsEventRaised(const std::string& keyEvent) {
  if (auto& fix = hotfix<&TimelineHub::IsEventRaised>) return fix(this, keyEvent);
  return _hashSet.contains(keyEvent);
}

bool TimelineHub::IsPlaying() {
  if (auto& fix = hotfix<&TimelineHub::IsPlaying>) return fix(this);
  return _isPlaying;
}

// --- What its clips reach ---

void TimelineHub::ClearAnimators() {
  if (auto& fix = hotfix<&TimelineHub::ClearAnimators>) return fix(this);
  _animators.clear();
}

void TimelineHub::AddAnimator(const Ref<StateMachine>& animator) {
  if (auto& fix = hotfix<&TimelineHub::AddAnimator>) return fix(this, animator);
  _animators.push_back(animator);
}

int32_t TimelineHub::GetLength() {
  if (auto& fix = hotfix<&TimelineHub::GetLength>) return fix(this);
  return static_cast<int32_t>(_animators.size());
}

void TimelineHub::FireEvent(int32_t index, const std::string& tiggerAnimatorName) {
  if (auto& fix = hotfix<&TimelineHub::FireEvent>) return fix(this, index, tiggerAnimatorName);
  // The length may come from an override or a hotfix and differ from the list, so the index is
  // checked against both. An entry whose animator is gone is passed over without an error.
  const int32_t length = GetLength();
  const bool isThere =
      index >= 0 && index < length && static_cast<size_t>(index) < _animators.size();
  if (!isThere) {
    return D::LogError(
        formatText("!!! FireEvent invalid index: {0}, length: {1}", {index, length}));
  }
  if (auto& animator = _animators[index]) animator->setTrigger(tiggerAnimatorName);
}

// Only the kinds that visit one animator in each pass have a count: with 4 listed, leaving out the
// first or the last gives 3 and taking all gives 4. An empty list gives -1 for the first two. The
// other kinds throw.
int32_t TimelineHub::GetRepeatCount(IterType iterType) {
  if (auto& fix = hotfix<&TimelineHub::GetRepeatCount>) return fix(this, iterType);
  const auto count = static_cast<int32_t>(_animators.size());
  switch (iterType) {
    case IterType::IterSecondUntilLast:
    case IterType::IterFirstUntilSecondToLast:
      return count - 1;
    case IterType::IterAll:
      return count;
    default:
      throw std::invalid_argument(formatText("!!! GetIterTypeLength invalid iterType: {0}",
                                             {static_cast<int32_t>(iterType)}));
  }
}

// --- Time and bindings ---

void TimelineHub::SetTotalDuration(float duration) {
  if (auto& fix = hotfix<&TimelineHub::SetTotalDuration>) return fix(this, duration);
  _totalDuration = duration;
}

float TimelineHub::GetTotalDuration() {
  if (auto& fix = hotfix<&TimelineHub::GetTotalDuration>) return fix(this);
  return _totalDuration;
}

void TimelineHub::SetPlaySpeed(float speed) {
  if (auto& fix = hotfix<&TimelineHub::SetPlaySpeed>) return fix(this, speed);
  // The director and the animators get the same speed to stay in step; an animator added later
  // isn't given it.
  if (_playableDirector) _playableDirector->setRootSpeed(speed);
  for (auto& animator : _animators) {
    if (animator) animator->speed = speed;
  }
}

void TimelineHub::SetBinding(const std::string& key, Object* value) {
  if (auto& fix = hotfix<&TimelineHub::SetBinding>) return fix(this, key, value);
  // Taking the director also fills the track list, so it must come before the search.
  takeDirector();
  auto track = _streamNameSourceObjectDict.find(key);
  // An unknown name, a track that is gone and a missing director all end in the same message.
  if (track == _streamNameSourceObjectDict.end() || !track->second || !_playableDirector) {
    return D::LogError("!!! SetBinding key: " + key + " not found");
  }
  _playableDirector->setBinding(track->second, value);
}

// --- TimelineHubQGUI ---

TimelineHubQGUI::TimelineHubQGUI() {
  if (auto& fix = constructorHotfix<TimelineHubQGUI>) fix(this);
}

// Until this is called the length is 0 and FireEvent does nothing.
void TimelineHubQGUI::Initialize(int32_t size, const OnFireEvent& onFireEvent) {
  if (auto& fix = hotfix<&TimelineHubQGUI::Initialize>) return fix(this, size, onFireEvent);
  _size = size;
  _onFireEvent = onFireEvent;
}

int32_t TimelineHubQGUI::GetLength() {
  if (auto& fix = hotfix<&TimelineHubQGUI::GetLength>) return fix(this);
  return _size;
}

void TimelineHubQGUI::FireEvent(int32_t index, const std::string& tiggerAnimatorName) {
  if (auto& fix = hotfix<&TimelineHubQGUI::FireEvent>) return fix(this, index, tiggerAnimatorName);
  // The index goes to the script unchecked, since only the script knows what it stands for.
  if (const auto call = _onFireEvent) call(index, tiggerAnimatorName);
}

// --- Descriptions ---

void TimelineHub::describe(Class<TimelineHub>& c) {
  using H = TimelineHub;
  c.name("Zolo.TimelineHub").base<Component>().needs<Director>();
  c.methods<&H::StartTimeline, &H::PauseTimeline, &H::ResumeTimeline, &H::RaiseEvent,
            &H::IsEventRaised, &H::IsPlaying, &H::ClearAnimators, &H::AddAnimator, &H::GetLength,
            &H::FireEvent, &H::GetRepeatCount, &H::SetTotalDuration, &H::GetTotalDuration,
            &H::SetPlaySpeed, &H::SetBinding>();
  c.state<&TimelineHub::_playableDirector, &TimelineHub::_animators, &TimelineHub::_pauseReason,
          &TimelineHub::_isPlaying, &TimelineHub::_onPlayStarted, &TimelineHub::_onPlayStopped,
          &TimelineHub::_totalDuration, &TimelineHub::_streamNameSourceObjectDict>();
}

void TimelineHubQGUI::describe(Class<TimelineHubQGUI>& c) {
  c.name("Zolo.TimelineHubQGUI").base<TimelineHub>();
  c.methods<&TimelineHubQGUI::Initialize, &TimelineHubQGUI::GetLength,
            &TimelineHubQGUI::FireEvent>();
}

void UIIdentifier::describe(Class<UIIdentifier>& c) {
  c.name("Zolo.UIIdentifier").base<Component>();
  c.fields<&UIIdentifier::_category, &UIIdentifier::_index>();
}

namespace {
using enum IterType;
// A new IterType must be added here for scripts to see it, and needs a case in GetRepeatCount if
// it visits one in each pass, or that method throws.
static const Enumeration iterTypes(
    "Zolo.IterType", constants<FirstOne, SecondUntilLast, LastOne, FirstUntilSecondToLast, All,
                               IterSecondUntilLast, IterFirstUntilSecondToLast, IterAll>);
static const Enumeration categories(
    "Zolo.UICategory", constants<UICategory::Button, UICategory::Title, UICategory::Text,
                                 UICategory::Popup, UICategory::Background, UICategory::Other>);
}  // namespace

}  // namespace kvrn
