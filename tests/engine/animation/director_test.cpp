/*
 * Drives a Director through frames of a test clock and compares what its clips were told with an
 * expected list. Note assets make behaviours that write to the happened() log, and the listeners
 * set up by director() add "played", "paused" and "stopped" to the same log. A test builds tracks,
 * passes them to director(), calls play(), steps the clock and takes the log. Taking empties it,
 * so a take whose result is dropped clears the way for the next check. Since the first frame shows
 * the start, n frames of f seconds reach (n - 1) * f unless the end or a jump comes first.
 */
#include "engine/animation/director.h"

#include <fmt/format.h>

#include "animation_fixture.h"
#include "engine/animation/animation_track.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Notes the hooks of a clip. Its way to tell why it pauses is that of content: a clip that would
// have ended within the frame has come to its end.
class Note final : public TimelineClipAsset {
 public:
  static void describe(Class<Note>& c) { c.name("Note").base<TimelineClipAsset>(); }
  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;

  std::string label;
  // When false, only starts and pauses are logged; those two hooks write to the log directly and
  // do not ask this flag.
  bool notesAll = false;
  std::function<void()> action;      // when it starts
  std::function<void()> lastAction;  // when it pauses
};

class NoteBehaviour final : public TimelineBehaviour {
 public:
  static void describe(Class<NoteBehaviour>& c) {
    c.name("NoteBehaviour").base<TimelineBehaviour>();
  }
  // Copies the settings of the asset when the graph is built, which happens in play(). A test
  // therefore has to set the actions before play(); a later change to the asset does not reach
  // this behaviour.
  explicit NoteBehaviour(const Note& note)
      : label_(note.label),
        notesAll_(note.notesAll),
        action_(note.action),
        lastAction_(note.lastAction) {}

  void onCreated(const TimelineStep&) override { note("created"); }
  // The event is logged before the action runs, so it stays in the log even if the action throws
  // or stops the director.
  void onStarts(const TimelineStep& step) override {
    happened().add(fmt::format("{} starts at {}", label_, step.time));
    if (action_) action_();
  }
  void prepare(const TimelineStep&) override { note("prepare"); }
  void process(const TimelineStep&, Object* bound) override {
    note(bound ? "process " + bound->name() : "process");
  }
  void onPauses(const TimelineStep& step) override {
    // The comparison is strict. With a duration of 1, a time of 0.9 and a frame of 0.3 count as an
    // end, while 0.5 and 0.25 count as an interruption. A pause while the director is still
    // playing the clip's step is not enough to be an end either; both parts must hold.
    const bool isAtEnd = !step.isPlaying && step.time + step.seconds > step.duration;
    happened().add(label_ + (isAtEnd ? " ends" : " is interrupted"));
    if (lastAction_) lastAction_();
  }
  void onGraphStops() override { note("graph stops"); }
  void onGraphDestroyed() override { note("destroyed"); }

 private:
  void note(const std::string& event) {
    if (notesAll_) happened().add(label_ + " " + event);
  }
  std::string label_;
  bool notesAll_;
  std::function<void()> action_, lastAction_;
};

Ref<TimelineBehaviour> Note::makeBehaviour(Director&) const { return make<NoteBehaviour>(*this); }

// Goes back to a time whenever its clip is active, as long as the condition holds.
class JumpTrack final : public Track {
 public:
  static void describe(Class<JumpTrack>& c) { c.name("JumpTrack").base<Track>(); }

  double target = 0;
  // Has to be set before the clip becomes active, as calling an empty std::function throws.
  std::function<bool()> condition;
  int jumps = 0;

  class Mixer final : public TrackMixer {
   public:
    static void describe(Class<Mixer>& c) { c.name("JumpTrack.Mixer").base<TrackMixer>(); }
    explicit Mixer(JumpTrack& track) : track_(track) {}
    void process(const TimelineStep& step, Object*, const std::vector<Input>& clips) override {
      // A weight of 0 means that the clip is not active now. It is tested first, so the condition
      // is asked only while the clip is active.
      if (clips.at(0).weight == 0 || !track_.condition()) return;
      step.director.setTime(track_.target);
      // The new time must be readable at once, inside the step that is still running, and not just
      // from the next frame on.
      EXPECT_EQ(step.director.time(), track_.target);
      ++track_.jumps;
    }

   private:
    JumpTrack& track_;
  };
  Ref<TrackMixer> makeMixer(Director&, int clipCount) override {
    EXPECT_EQ(clipCount, 1);
    return make<Mixer>(*this);
  }
};

class DirectorTest : public AnimationTest {
 protected:
  // Takes the end of the clip, whereas TimelineClip wants a duration: note("B", 1, 2) starts at 1
  // and lasts 1 second at normal rate.
  static TimelineClip note(const std::string& label, double start, double end, bool all = false) {
    auto asset = make<Note>();
    asset->label = label;
    asset->notesAll = all;
    return {start, end - start, 1, asset};
  }
  static Ref<Track> track(std::vector<TimelineClip> clips, const std::string& name = "") {
    auto track = make<Track>();
    track->setName(name);
    track->clips = std::move(clips);
    return track;
  }
  // The returned director belongs to its scene object "Stage", which a test destroys itself if
  // later rounds must not see it. With a duration of 0 the end is that of the last clip, as the
  // tests on pausing rely on. The listeners capture nothing, so they may outlive the call.
  static Director* director(std::vector<Ref<Track>> tracks, double duration = 0,
                            Director::WrapMode mode = Director::WrapMode::None) {
    auto timeline = make<Timeline>();
    timeline->tracks = std::move(tracks);
    timeline->setDuration(duration);
    auto* director = SceneObject::create("Stage")->add<Director>();
    director->setTimeline(timeline);
    director->wrapMode = mode;
    director->played.add([](Director&) { happened().add("played"); });
    director->paused.add([](Director&) { happened().add("paused"); });
    director->stopped.add([](Director&) { happened().add("stopped"); });
    return director;
  }
};

// Looks at the director as updates do.
class Observer final : public Component {
 public:
  static void describe(Class<Observer>& c) { c.name("Observer").base<Component>(); }
  // Adds 1 for each update that finds the director at 10 or later. It needs a Director on the same
  // object, as the result of get() is used unchecked.
  void onUpdate() override { atEnd += object().get<Director>()->time() >= 10; }
  int atEnd = 0;
};

TEST_F(DirectorTest, ShowsItsEndForOneFrame) {
  using Mode = Director::WrapMode;
  for (double frame : {0.25, 0.3}) {
    // Rounded up because the last frame of a pass may overshoot: 10 s take 40 frames of 0.25 s,
    // but 34 of 0.3 s.
    const int pass = static_cast<int>(std::ceil(10 / frame));
    // Over three passes a looping director is seen at its end once in each. One that does not wrap
    // is seen there once and then stops, and a holding one stays there for all of the remaining 1
    // + 2 * pass frames.
    for (auto [mode, framesAtEnd] :
         {std::pair(Mode::Loop, 3), {Mode::None, 1}, {Mode::Hold, 1 + 2 * pass}}) {
      SCOPED_TRACE(testing::Message() << static_cast<int>(mode) << " " << frame);
      Director* playing = director({}, 10, mode);
      auto* observer = playing->object().add<Observer>();
      happened().take();
      playing->play();
      // The first frame shows the start, and updates see what the frame before has left.
      clock.step(frame, 1 + pass);
      EXPECT_EQ(observer->atEnd, 0);
      clock.step(frame, 1 + 2 * pass);
      EXPECT_EQ(observer->atEnd, framesAtEnd);
      EXPECT_EQ(playing->isPlaying(), mode != Mode::None);
      if (mode == Mode::None)
        EXPECT_THAT(happened().take(), ElementsAre("played", "stopped"));
      else
        EXPECT_THAT(happened().take(), ElementsAre("played"));
      destroyNow(&playing->object());
    }
  }
}

// The clip at 3 counts passes and the one at 5 jumps back to 2 while fewer than three are counted.
// That gives 0 to 5, twice 2 to 5 with a jump at the end of the first, then on to 10: 5 + 3 + 3 +
// 5 = 16 seconds and two jumps. At 0.7 s a frame can step right over either clip, and both must
// still take effect.
TEST_F(DirectorTest, JumpsBackAsLongAsAConditionHolds) {
  for (double frame : {0.05, 0.7}) {
    SCOPED_TRACE(frame);
    int passes = 0;
    TimelineClip counter = note("pass", 3, 3.1);  // shorter than a frame of 0.7 s
    static_cast<Note&>(*counter.asset).action = [&] { ++passes; };
    auto jump = make<JumpTrack>();
    jump->clips = {{5, 0.5}};
    jump->target = 2;
    jump->condition = [&] { return passes < 3; };

    Director* playing = director({track({counter}), jump}, 10);
    playing->play();
    double seconds = 0;
    // The limit of 60 seconds ends the loop if the jumps never cease.
    for (; playing->isPlaying() && seconds < 60; seconds += frame) clock.step(frame);
    EXPECT_EQ(jump->jumps, 2);
    EXPECT_NEAR(seconds, 16, 5 * frame);  // it shows its start and its end, and jumps within frames
    destroyNow(&playing->object());
  }
}

TEST_F(DirectorTest, TellsWhyAClipPauses) {
  for (double frame : {0.25, 0.3}) {
    SCOPED_TRACE(frame);
    // B is in the first track although it plays second, so the expected order shows that the clip
    // which is over pauses before the next one starts, whatever the order of the tracks.
    Director* playing = director({track({note("B", 1, 2)}), track({note("A", 0, 1)})});
    playing->play();
    clock.step(frame, 6);
    playing->setTime(0.25);
    clock.step(frame);
    playing->stop();
    EXPECT_EQ(playing->time(), 0);
    auto events = happened().take();
    // Cuts the times off, since they differ between the two frame lengths. An event without " at"
    // stays whole, as find() then returns npos.
    for (auto& event : events) event = event.substr(0, event.find(" at"));
    EXPECT_THAT(events, ElementsAre("played", "A starts", "A ends", "B starts", "B is interrupted",
                                    "A starts", "A is interrupted", "stopped"));

    // At the end of the whole, too.
    playing->play();
    // Both frame lengths pass the end at 2 within these two frames. The root is then done but the
    // end is still being shown; only the next frame pauses B, which makes "B ends" the third event
    // after "played" and the start.
    playing->setTime(1.9);
    clock.step(frame, 2);
    EXPECT_TRUE(playing->isRootDone());
    clock.step(frame);
    EXPECT_EQ(happened().take().at(2), "B ends");
    destroyNow(&playing->object());
  }
}

TEST_F(DirectorTest, StandsStillAtRootSpeed0) {
  Director* playing = director({track({note("A", 0, 1, true)})});
  playing->play();
  clock.step(0.25, 3);
  playing->setRootSpeed(0);
  happened().take();
  clock.step(0.5, 6);
  // Three frames of 0.25 s showed 0, 0.25 and 0.5. The six frames at speed 0 add nothing to that,
  // yet the clip is still prepared and processed.
  EXPECT_EQ(playing->time(), 0.5);
  EXPECT_TRUE(playing->isPlaying());
  EXPECT_THAT(happened().take(), testing::Each(testing::AnyOf("A prepare", "A process")));
  playing->setRootSpeed(1);
  clock.step(0.25);
  EXPECT_EQ(playing->time(), 0.75);
}

TEST_F(DirectorTest, CallsTheHooksInOrder) {
  Director* playing =
      director({track({note("A", 0, 9, true)}, "a"), track({note("B", 0, 9, true)})});
  playing->setBinding(playing->timeline()->tracks[0], &playing->object());
  playing->play();
  EXPECT_THAT(happened().take(), ElementsAre("A created", "B created", "played"));
  clock.step(0.5);
  // Each phase runs over all tracks before the next begins: starts, then prepare, then process.
  // Only the first track is bound, so only A is given an object.
  EXPECT_THAT(happened().take(), ElementsAre("A starts at 0", "B starts at 0", "A prepare",
                                             "B prepare", "A process Stage", "B process"));

  // An inactive object waits.
  playing->object().setActive(false);
  EXPECT_FALSE(playing->isPlaying());
  clock.step(0.5);
  EXPECT_THAT(happened().take(), ElementsAre("A is interrupted", "B is interrupted", "paused"));
  playing->object().setActive(true);
  clock.step(0.5);
  // The time was kept while the object was inactive, and the first frame after it goes on from 0
  // by 0.5 s. The clips are told of a new start.
  EXPECT_EQ(happened().take().at(0), "A starts at 0.5");

  // Every play builds anew.
  playing->play();
  // The old graph is taken down completely before the new one is created, and no "paused" or
  // "stopped" is told on the way.
  EXPECT_THAT(happened().take(),
              ElementsAre("A is interrupted", "B is interrupted", "A graph stops", "B graph stops",
                          "A destroyed", "B destroyed", "A created", "B created", "played"));
  playing->setTimeline(nullptr);
  EXPECT_FALSE(playing->hasGraph());
}

TEST_F(DirectorTest, ShowsASetTimeWithoutPlaying) {
  auto asset = make<AnimationClipAsset>();
  asset->clip = moving(4);
  auto animation = make<AnimationTrack>();
  // Starts at 1, lasts 2 seconds and plays at double rate. Time 1.5 thus shows (1.5 - 1) * 2 = 1,
  // and time 3, the very end, shows 4. Time 0.5 lies before the clip and writes nothing, so the
  // object stays at 4; stop() does not put it back either.
  animation->clips = {{1, 2, 2, asset}};
  Director* playing = director({animation});
  playing->setBinding(animation, &playing->transform());
  for (auto [time, place] : {std::pair(1.5, 1), {3, 4}, {0.5, 4}}) {
    playing->setTime(time);
    playing->evaluate();
    EXPECT_EQ(x(playing), place);
    playing->stop();
  }
  EXPECT_THAT(happened().take(), IsEmpty());  // it never played
}

// Pauses a director with its last words.
class Janitor final : public Component {
 public:
  static void describe(Class<Janitor>& c) { c.name("Janitor").base<Component>(); }
  void onDestroyed() override { director->pause(); }
  Ref<Director> director;
};

TEST_F(DirectorTest, MayBePausedAfterItsEnd) {
  Director* playing = director({track({note("A", 0, 1)})});
  auto* janitor = SceneObject::create()->add<Janitor>();
  // As a child, the director goes down together with the janitor, whose last call then reaches a
  // director that has already paused. The log must hold "paused" just once.
  playing->transform().setParent(&janitor->transform());
  janitor->director = playing;
  playing->play();
  clock.step(0.5);
  destroyNow(&janitor->object());
  EXPECT_THAT(happened().take(),
              ElementsAre("played", "A starts at 0", "A is interrupted", "paused"));
}

TEST_F(DirectorTest, MayEndAsItsLastClipPauses) {
  void (*const endings[])(Director&) = {
      [](Director& director) { director.stop(); },
      [](Director& director) { director.setTimeline(nullptr); },
      [](Director& director) { director.pause(); },
      [](Director& director) { destroy(&director.object()); },
  };
  for (auto end : endings) {
    for (bool loops : {true, false}) {
      TimelineClip last = note("A", 0, 1);
      Ref<Director> playing;
      // Refers to the variable and not to its value, which is still empty here; it is filled
      // before the clip can pause.
      static_cast<Note&>(*last.asset).lastAction = [&] { end(*playing); };
      playing = director({track({last})}, 0, Director::WrapMode::Loop);
      playing->play();
      // Looping, the frames show 0, 0.5 and 1, and the clip has paused by the fourth at the
      // latest. Otherwise the explicit pause() below sets off the same hook from outside a step.
      clock.step(0.5, loops ? 3 : 1);
      if (!loops) playing->pause();
      clock.step(0.5);
      // The Ref is tested first, since one of the endings destroys the object.
      EXPECT_FALSE(playing && playing->isPlaying());
      if (playing) destroyNow(&playing->object());
    }
  }
}

TEST_F(DirectorTest, GoesOnWhenPartsOfItFail) {
  class Broken final : public Track {
   public:
    static void describe(Class<Broken>& c) { c.name("Broken").base<Track>(); }
    Ref<TrackMixer> makeMixer(Director&, int) override { throw std::runtime_error("no mixer"); }
  };
  auto broken = make<Broken>();
  broken->clips = {note("A", 0, 1)};
  Director* playing = director({broken, track({note("B", 0, 1)})});
  // Can still be set here, because the behaviour copies the action only in play(). The clip is
  // expected to start even though its track got no mixer.
  static_cast<Note&>(*broken->clips[0].asset).action = [] { throw std::runtime_error("no start"); };
  playing->play();
  clock.step(0.5);
  log.expect("no mixer");
  log.expect("no start");
  EXPECT_THAT(happened().take(), ElementsAre("played", "A starts at 0", "B starts at 0"));

  // A hook that stops the director ends the step.
  TimelineClip stopping = note("C", 0, 1);
  static_cast<Note&>(*stopping.asset).action = [&] { playing->stop(); };
  auto timeline = make<Timeline>();
  timeline->tracks = {track({stopping, note("D", 0, 1)})};
  playing->play(timeline);
  happened().take();
  clock.step(0.5);
  // C is paused and the director stopped from within the start of C, so D, next in line, must not
  // start any more.
  EXPECT_THAT(happened().take(), ElementsAre("C starts at 0", "C is interrupted", "stopped"));
}

}  // namespace
}  // namespace engine
