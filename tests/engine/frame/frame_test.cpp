/*
 * Checks the order of work in a frame, the counting of time, posted actions, and saving and
 * shutting down. Components, routines, tweens and steps write words into one shared record, and a
 * test compares the whole list. TestClock runs the frames, so the times are exact.
 */
#include "engine/frame/frame.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/folders.h"
#include "engine/base/settings.h"
#include "engine/frame/clock.h"
#include "engine/frame/dispatcher.h"
#include "engine/frame/routine.h"
#include "engine/frame/tween.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace engine {
namespace {

EventLog record;
// Read by a step below, whose lambda has no captures, so it has to live outside the tests. It is
// true for a single frame only.
bool aStepFails = false;

class Recorder : public Component {
 public:
  static void describe(Class<Recorder>& c) {
    c.name("Recorder").base<Component>();
    c.method<&Recorder::hear>();
  }
  void hear() { record.add("message"); }
  void onStarted() override { record.add("started"); }
  void onFixedStep() override { record.add("fixed step"); }
  void onUpdate() override { record.add("update"); }
  void onLateUpdate() override { record.add("late update"); }
  void onDestroyed() override { record.add("destroyed"); }
  void onQuit() override { record.add("quit"); }
};

// Goes on after the updates of the next frame, then once more at the end of that same frame.
Routine recordRoutine() {
  co_await nextFrame();
  record.add("routine");
  co_await endOfFrame();
  record.add("end of frame");
}

// The steps are listed out of order on purpose, since the phase decides when they run. The last
// number orders steps within a phase: the one that throws, at -2, comes before "clips" at -1,
// which has to run all the same.
const FrameStep steps[] = {
    {Phase::Render, [] { record.add("render"); }, -1},
    {Phase::Layout, [] { record.add("layout"); }, -1},
    {Phase::Clips,
     [] {
       if (aStepFails) throw std::runtime_error("in a step");
     },
     -2},
    {Phase::Clips, [] { record.add("clips"); }, -1},
    {Phase::Device, [] { record.add("input"); }, -1},
    {Phase::ShutDown, [] { record.add("threads"); }, 100},
};

struct FrameTest : testing::Test {
  TestClock clock;
  FrameTest() {
    // Being static, the folder is made once and shared by the tests of this fixture.
    static const std::string folder = temporaryFolder();
    folders.persistentData = folder;
  }
};

TEST_F(FrameTest, RunsItsPhasesInOrder) {
  CapturedLog log;
  SceneObject* object = SceneObject::create("Recorder");
  auto* recorder = object->add<Recorder>();
  startRoutine(*recorder, recordRoutine());
  // With a duration of 0 the tween sets its value once in the frame and is done.
  tweenValue(0.f, 1, 0, [](float) { record.add("tween"); });
  post([] { record.add("posted"); });
  message("Recorder", "hear");
  // Asked for before the frame, yet the object still goes through all of it: "destroyed" comes
  // last.
  destroy(object);
  // Throws away what was written while setting up.
  record.take();
  aStepFails = true;
  // Long enough for two fixed steps in one frame.
  clock.step(0.04);
  aStepFails = false;
  EXPECT_EQ(record.take(), std::vector<std::string>(
                               {"input", "message", "posted", "started", "fixed step", "fixed step",
                                "update", "routine", "tween", "clips", "late update", "layout",
                                "render", "end of frame", "destroyed"}));
  log.expect("in a step");
}

TEST_F(FrameTest, KeepsTimeInExactSteps) {
  Clock& time = engine::clock();
  const int64_t frame = time.frame();
  const double begun = time.preciseTime();
  EXPECT_EQ(time.realTime(), 0);
  clock.step(0.02);
  // The cast cuts off decimals, so a frame time a hair below 0.02 would show here.
  EXPECT_EQ(static_cast<int>(time.frameTime() * 1000), 20);  // not 19
  EXPECT_EQ(time.frame(), frame + 1);
  time.setTimeScale(2);
  // A new scale must not change the time of the frame that is already under way.
  EXPECT_EQ(time.frameTime(), 0.02f);
  clock.step(0.1, 9);
  // 0.02 at scale 1, then 9 steps of 0.1 at scale 2: 0.02 + 1.8 = 1.82.
  EXPECT_DOUBLE_EQ(time.preciseTime() - begun, 1.82);
  // The stopwatch ignores the scale and counts units of 100 ns: 0.02 + 0.9 = 0.92 s.
  EXPECT_EQ(time.stopwatch(), 9'200'000);
  EXPECT_EQ(DateTime::utcNow().text("HH:mm:ss.ff"), "12:00:00.92");
}

TEST_F(FrameTest, TimeGoesOnWhateverItsScale) {
  Clock& time = engine::clock();
  // Values that aren't finite leave the scale as it was; finite ones are held between 0 and 100.
  for (float scale : {NAN, INFINITY, -INFINITY}) time.setTimeScale(scale);
  EXPECT_EQ(time.timeScale(), 1);
  time.setTimeScale(-1);
  EXPECT_EQ(time.timeScale(), 0);
  time.setTimeScale(1e9f);
  EXPECT_EQ(time.timeScale(), 100);
}

TEST_F(FrameTest, ActionsOfOtherThreadsRunInOrderInTheNextPass) {
  std::vector<int> order;
  std::thread([&] {
    for (int i = 0; i < 3; ++i) {
      post([&, i] {
        order.push_back(i);
        // An action posted by an action waits for the next pass, so a chain of them can't hold up
        // a frame forever. i is copied because the loop is over by the time it runs.
        post([&, i] { order.push_back(i + 10); });
      });
    }
  }).join();
  clock.step(0.1);
  EXPECT_EQ(order, std::vector({0, 1, 2}));
  clock.step(0.1);
  EXPECT_EQ(order, std::vector({0, 1, 2, 10, 11, 12}));
}

TEST_F(FrameTest, SavesChangedSettingsAndShutsDownInOrder) {
  settings().set("volume", 7);
  clock.step(0.1);
  // A second Settings object reads the file, which shows what was written and not just what is in
  // memory.
  EXPECT_EQ(Settings(folders.persistentData + "/settings.json").getInt("volume"), 7);

  SceneObject::create("Recorder")->add<Recorder>();
  // No ordinary frame follows this change, so it has to be saved while shutting down.
  settings().set("volume", 8);
  record.take();
  // Asked for before run(), so the loop goes straight to its end: the record has no "started" or
  // "update".
  FrameLoop::quit();
  EXPECT_EQ(FrameLoop::run(), 0);
  EXPECT_EQ(record.take(), std::vector<std::string>({"quit", "destroyed", "threads"}));
  EXPECT_EQ(Settings(folders.persistentData + "/settings.json").getInt("volume"), 8);
}

}  // namespace
}  // namespace engine
