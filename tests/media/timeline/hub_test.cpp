// Timelines that the scripts take part in.
#include "media/timeline/timeline_hub.h"

#include <gmock/gmock.h>

#include "engine/animation/state_machine.h"
#include "media/timeline/hub_clips.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// Holds one director and one timeline for the hub under test. A test first adds its tracks, then
// calls hub(), which binds the tracks present at that moment; heard collects what the hub sends
// out.
struct Hub : testing::Test {
  TestClock clock;
  CapturedLog log;
  SceneObject* stage = SceneObject::create("Stage");
  Director* director = stage->add<Director>();
  Ref<Timeline> timeline = make<Timeline>();
  std::vector<std::string> heard;

  template <class T>
  Ref<T> track(const std::string& name) {
    auto made = make<T>();
    made->setName(name);
    timeline->tracks.push_back(made);
    return made;
  }
  // Makes a clip that fires "go" at the chosen animators and raises "all" when it has finished.
  // The clips of machine() wait for that same "all", which ties the two kinds together.
  static Ref<EventClip> event(IterType type, bool reverse = false) {
    auto clip = make<EventClip>();
    clip->_iterType = type;
    clip->_eventEachAnimator = "go";
    clip->_reverse = reverse;
    clip->_eventFinish = "all";
    return clip;
  }
  // One name serves as both label and jump target, so a Marker clip and a JumpToMarker clip find
  // each other when given the same marker.
  static Ref<TimeMachineClip> machine(TimeMachineAction action, Condition condition,
                                      const std::string& marker = "") {
    auto clip = make<TimeMachineClip>();
    clip->action = action;
    clip->condition = condition;
    clip->markerLabel = clip->markerToJumpTo = marker;
    clip->waitKeyEvent = "all";
    clip->iterType = IterType::IterAll;
    return clip;
  }
  TimelineHubQGUI* hub(int size) {
    director->setTimeline(timeline);
    auto* made = stage->add<TimelineHubQGUI>();
    made->Initialize(size, [this](int index, const std::string& name) {
      // Joins the name and the index, so "go" for the animator at index 2 is heard as "go2".
      heard.push_back(name + std::to_string(index));
    });
    for (auto& one : timeline->tracks) made->SetBinding(one->name(), made);
    return made;
  }
};

// A stretch from 1 to 2 is played until each has had its turn, whatever the length of a frame.
TEST_F(Hub, LoopsVisitOneInEachPass) {
  // With IterAll and three animators, the first pass fires go0 at 1.2. "All" isn't raised yet at
  // 1.8, so time returns to 1; go1 and go2 follow in the next passes, and then the jump lets time
  // run on. The empty clip at 3 stretches the timeline to 4.
  struct Case {
    IterType type;
    bool reverse;
    std::vector<std::string> order;
  };
  auto events = track<EventTrack>("events");
  events->clips = {{.start = 1.2, .duration = 0.3}};
  auto machines = track<TimeMachineTrack>("machines");
  machines->clips = {{.start = 1,
                      .duration = 0.1,
                      .asset = machine(TimeMachineAction::Marker, Condition::Always, "m")},
                     {.start = 1.8,
                      .duration = 0.2,
                      .asset = machine(TimeMachineAction::JumpToMarker, Condition::WaitUntil, "m")},
                     {.start = 3, .duration = 1}};
  auto* made = hub(3);
  for (auto& [type, reverse, order] :
       {Case{IterType::IterAll, false, {"go0", "go1", "go2"}},
        Case{IterType::IterAll, true, {"go2", "go1", "go0"}},
        Case{IterType::IterSecondUntilLast, false, {"go1", "go2"}},
        Case{IterType::IterFirstUntilSecondToLast, true, {"go1", "go0"}},
        Case{IterType::All, false, {"go0", "go1", "go2"}},
        Case{IterType::LastOne, false, {"go2"}}}) {
    // Frames of 0.7 fall at 0.7, 1.4 and 2.1, which steps right over the jump clip from 1.8 to 2.
    // Clips must take effect even if no frame lands inside them.
    for (double frame : {0.05, 0.7}) {
      events->clips[0].asset = event(type, reverse);
      heard.clear();
      made->StartTimeline([&] { heard.emplace_back("played"); },
                          [&] {
                            // The event is still raised while the stop callback runs and is
                            // cleared only afterwards, as the check after the loop shows.
                            EXPECT_TRUE(made->IsEventRaised("all"));
                            heard.emplace_back("stopped");
                          });
      // Three passes need about 6 s, or 120 of the short frames. The limit of 400 makes a loop
      // that never ends fail the test instead of hanging it.
      for (int i = 0; i < 400 && made->IsPlaying(); ++i) clock.step(frame);
      auto expected = order;
      expected.insert(expected.begin(), "played");
      expected.emplace_back("stopped");
      EXPECT_EQ(heard, expected);
      EXPECT_FALSE(made->IsEventRaised("all"));
    }
  }
}

TEST_F(Hub, HoldsUntilItsEventIsRaised) {
  auto machines = track<TimeMachineTrack>("machines");
  machines->clips = {{.start = 1,
                      .duration = 0.2,
                      .asset = machine(TimeMachineAction::Pause, Condition::WaitUntil)}};
  auto sounds = track<EventTrack>("events");
  sounds->clips = {{.start = 1.1, .duration = 0.1, .asset = event(IterType::FirstOne)}};
  timeline->setDuration(2);
  auto* made = hub(1);
  made->StartTimeline({}, {});
  // Frames of 0.8 fall at 0.8 and 1.6, so the second would overshoot the hold. Time must be put
  // back to exactly 1, or the event at 1.1 would fire too early.
  for (int i = 0; i < 4; ++i) clock.step(0.8);
  // While a hold waits for an event the length can't be known, and -1 says so.
  EXPECT_EQ(made->GetTotalDuration(), -1);
  EXPECT_TRUE(made->IsPlaying());
  EXPECT_DOUBLE_EQ(director->time(), 1);  // what stands behind the hold hasn't begun
  EXPECT_TRUE(heard.empty());
  // Neither another event nor an empty name may release the hold.
  made->RaiseEvent("other");
  made->RaiseEvent("");
  clock.step(0.5);
  EXPECT_DOUBLE_EQ(director->time(), 1);
  made->RaiseEvent("all");
  clock.step(0.5);
  EXPECT_THAT(heard, ElementsAre("go0"));
}

TEST_F(Hub, MayBeStartedBeforeItIsShown) {
  auto events = track<EventTrack>("events");
  events->clips = {{.start = 0, .duration = 0.1, .asset = event(IterType::FirstOne)}};
  timeline->setDuration(1);
  // hub() works on the members, so both stage and director are replaced before it is called.
  stage = SceneObject::create("Hidden");
  stage->setActive(false);
  director = stage->add<Director>();
  auto* made = hub(1);
  made->StartTimeline({}, [&] { heard.emplace_back("stopped"); });
  // 2.4 s pass, more than the whole timeline of 1 s. None of it may count while the stage is
  // hidden, as the event at 0 has to be heard later.
  clock.step(0.6, 4);
  EXPECT_TRUE(heard.empty());
  stage->setActive(true);
  clock.step(0.6, 4);
  EXPECT_THAT(heard, ElementsAre("go0", "stopped"));
}

TEST_F(Hub, TellsHowLongItsLoopsTake) {
  auto machines = track<TimeMachineTrack>("machines");
  machines->clips = {{.start = 2,
                      .duration = 1,
                      .asset = machine(TimeMachineAction::Marker, Condition::Always, "m")},
                     {.start = 5,
                      .duration = 1,
                      .asset = machine(TimeMachineAction::JumpToMarker, Condition::Never, "m")}};
  timeline->setDuration(10);
  auto* made = hub(0);
  made->StartTimeline({}, {});
  EXPECT_EQ(made->GetTotalDuration(), 10);  // nothing listed: one pass
  // getOrAdd() hands out the same state machine each time, yet it counts as four entries, since
  // the list doesn't drop duplicates.
  for (int i = 0; i < 4; ++i) made->AddAnimator(stage->getOrAdd<StateMachine>());
  director->play();
  // Four entries mean three extra passes from the marker at 2 to the jump at 5: 10 + 3 * 3 = 19.
  EXPECT_EQ(made->GetTotalDuration(), 19);
  // A type that doesn't iterate has no repeat count, and asking for one is an error of the caller.
  EXPECT_THROW(made->GetRepeatCount(IterType::All), std::invalid_argument);
}

TEST_F(Hub, FiresTriggersAndBindsTracksByName) {
  track<EventTrack>("A");
  track<EventTrack>("B");
  track<EventTrack>("A");
  track<EventTrack>("C");
  director->setTimeline(timeline);
  auto* made = stage->add<TimelineHub>();
  // Adding the hub reads the names of the tracks, so the timeline has to be set on the director
  // before that.
  log.expect("two tracks of a timeline are called A");
  made->SetBinding("B", made);
  EXPECT_EQ(director->binding(timeline->tracks[1]), made);
  made->SetBinding("C", made);
  // C stands behind the second A. Names are taken in only as far as the duplicate, so B can be
  // bound and C can't.
  log.expect("!!! SetBinding key: C not found");
  made->FireEvent(0, "x");
  log.expect("!!! FireEvent invalid index: 0, length: 0");
}

}  // namespace
}  // namespace kvrn
