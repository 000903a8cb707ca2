// Lets the scripts take part in a timeline: they start it, hold it and let it go on by name, and
// its clips reach what the scripts have listed.
#pragma once

#include <map>
#include <set>

#include "engine/animation/director.h"
#include "engine/scene/scene_object.h"

namespace engine {
class StateMachine;
}

namespace kvrn {

using namespace engine;

// How a clip goes through what is listed: one of them, several at once, or one in each pass.
enum class IterType : int32_t {
  FirstOne,
  SecondUntilLast,
  LastOne,
  FirstUntilSecondToLast,
  All,
  IterSecondUntilLast,
  IterFirstUntilSecondToLast,
  IterAll
};

// Stands beside the director. What it was told is forgotten when the timeline has stopped.
class TimelineHub : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<TimelineHub>& c);
  TimelineHub();

  void StartTimeline(const Callback<void()>& onPlayStarted, const Callback<void()>& onPlayStopped);
  // The time stands until the event of that name is raised, or until it is resumed.
  void PauseTimeline(const std::string& pauseReason);
  void ResumeTimeline();
  void RaiseEvent(const std::string& keyEvent);
  bool IsEventRaised(const std::string& keyEvent);
  bool IsPlaying();

  void ClearAnimators();
  void AddAnimator(const Ref<StateMachine>& animator);
  virtual int32_t GetLength();
  virtual void FireEvent(int32_t index, const std::string& tiggerAnimatorName);
  // How often a loop runs that visits one in each pass.
  int32_t GetRepeatCount(IterType iterType);

  void SetTotalDuration(float duration);  // seconds; -1 when nobody knows
  float GetTotalDuration();
  void SetPlaySpeed(float speed);
  // By the name of the track.
  void SetBinding(const std::string& key, Object* value);

  void onCreated() override { takeDirector(); }
  void onDestroyed() override;

 private:
  void takeDirector();  // scripts may begin before the object is first shown
  void OnPlayableDirectorPlayed();
  void OnPlayableDirectorStopped();

  Ref<Director> _playableDirector;
  std::set<std::string> _hashSet;  // the events that were raised
  std::vector<Ref<StateMachine>> _animators;
  std::string _pauseReason;
  bool _isPlaying = false;
  Callback<void()> _onPlayStarted, _onPlayStopped;
  float _totalDuration = 0;
  std::map<std::string, Ref<Track>> _streamNameSourceObjectDict;
  ListenerId played_ = 0, stopped_ = 0;
};

// For timelines of windows: the scripts know what an index means.
class TimelineHubQGUI final : public TimelineHub {
 public:
  static void describe(Class<TimelineHubQGUI>& c);
  TimelineHubQGUI();

  using OnFireEvent = Callback<void(int32_t, const std::string&)>;
  void Initialize(int32_t size, const OnFireEvent& onFireEvent);
  int32_t GetLength() override;
  void FireEvent(int32_t index, const std::string& tiggerAnimatorName) override;

 private:
  int32_t _size = 0;
  OnFireEvent _onFireEvent;
};

enum class UICategory : int32_t { Button = 1, Title, Text, Popup, Background, Other };

// Marks a part of a window for its authors.
class UIIdentifier final : public Component {
 public:
  static void describe(Class<UIIdentifier>& c);
  UICategory _category = UICategory::Button;
  int32_t _index = 0;
};

}  // namespace kvrn
