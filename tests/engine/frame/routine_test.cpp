/*
 * Runs coroutine routines frame by frame on a test clock and compares what they noted with the
 * exact frames expected. RoutineTest holds the clock and the list of notes; the routines get a
 * pointer to it and write through note(), so an entry reads as frame number and text. A routine
 * given to runRoutine() takes its first step in a later frame, one given to startRoutine() takes
 * it within the call and belongs to a component. An outer routine resumes one frame after the one
 * it awaited has ended.
 */
#include "engine/frame/routine.h"

#include <gtest/gtest.h>

#include "engine/frame/clock.h"
#include "engine/frame/dispatcher.h"
#include "engine/frame/frame.h"
#include "engine/frame/promise.h"
#include "engine/object/operation.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace engine {
namespace {

using Texts = std::vector<std::string>;

class Host : public Component {
 public:
  static void describe(Class<Host>& c) { c.name("Host").base<Component>(); }
};

// Notes what happens together with the frame in which it does.
struct RoutineTest : testing::Test {
  TestClock clock;
  const int64_t begun = engine::clock().frame();
  Texts texts;

  // The body runs before texts is destroyed, so a Local that ends during the shutdown can still
  // write its note.
  ~RoutineTest() override { FrameLoop::shutDown(); }

  void note(const std::string& text) {
    texts.push_back(std::to_string(engine::clock().frame() - begun) + " " + text);
  }
  // Notes the end of a routine's locals.
  struct Local {
    RoutineTest* test;
    std::string name;
    Local(RoutineTest* t, std::string n) : test(t), name(std::move(n)) {}
    ~Local() { test->note(name + " freed"); }
  };
};

Routine inner(RoutineTest* test) {
  test->note("inner begins");
  co_await seconds(0);
  test->note("inner ends");
}

Routine outer(RoutineTest* test) {
  test->note("outer begins");
  co_await inner(test);
  test->note("outer goes on");
  co_await nextFrame();
  test->note("outer ends");
}

TEST_F(RoutineTest, BeginsInTheNextPassOfTheDispatcher) {
  // The action runs in frame 1, and what it queues waits for frame 2, in the order of queueing.
  // Then each wait costs a frame: inner ends in 3, outer resumes in 4, and nextFrame() brings it
  // to 5.
  post([this] {
    runRoutine(outer(this));
    post([this] { note("posted by an action"); });
  });
  clock.step(0.1, 6);
  EXPECT_EQ(texts, Texts({"2 outer begins", "2 inner begins", "2 posted by an action",
                          "3 inner ends", "4 outer goes on", "5 outer ends"}));
}

// Awaits the same object times over, so a second wait on it must start afresh. A null wait is
// allowed and costs one frame.
Routine waitFor(RoutineTest* test, std::string name, Ref<Waitable> wait, int times = 1) {
  for (; times > 0; --times) {
    co_await wait;
    test->note(name);
  }
}

TEST_F(RoutineTest, WaitsForEveryKindOfThing) {
  Ref<Operation> operation = make<Operation>();
  auto promise = make<Promise>();
  bool condition = false;
  runRoutine(waitFor(this, "operation", operation));
  runRoutine(waitFor(this, "promise", promise));
  runRoutine(waitFor(this, "condition", until([&] { return condition; })));
  auto half = seconds(0.5f);
  runRoutine(waitFor(this, "half", half, 2));
  runRoutine(waitFor(this, "end of frame", endOfFrame(), 2));
  RoutineHandle handle = runRoutine(waitFor(this, "none", nullptr));
  runRoutine(waitFor(this, "handle", handle));

  clock.step(0.1, 2);
  EXPECT_EQ(texts, Texts({"1 end of frame", "2 none", "2 end of frame"}));
  texts.clear();
  promise->Resolve();
  // The waiting routine must still go on in frame 3, although the promise is reset before its next
  // step.
  promise->Reset();  // as a pooled one
  condition = true;
  post([=] { operation->finish(); });
  runRoutine(waitFor(this, "ended handle", handle));
  clock.step(0.1);
  EXPECT_EQ(texts, Texts({"3 operation", "3 promise", "3 condition", "3 handle"}));
  texts.clear();
  clock.step(0.1, 8);
  // The half second is counted from each await: begun in frame 1, five frames of 0.1 s lead to 6
  // and five more to 11.
  EXPECT_EQ(texts, Texts({"4 ended handle", "6 half", "11 half"}));
}

TEST_F(RoutineTest, SecondsStandWhileTheTimeScaleIsZero) {
  runRoutine(waitFor(this, "frame", nextFrame(), 4));
  runRoutine(waitFor(this, "0.2 s", seconds(0.2f)));
  clock.step(0.1);
  // Takes effect with the next frame, so the current one keeps its 0.1 s. Frames 2 and 3 then add
  // nothing to the 0.2 s wait, frames 4 and 5 add 0.1 s each.
  engine::clock().setTimeScale(0);
  EXPECT_FLOAT_EQ(engine::clock().frameTime(), 0.1f);
  clock.step(0.1, 2);
  EXPECT_EQ(engine::clock().frameTime(), 0);
  EXPECT_FLOAT_EQ(engine::clock().unscaledFrameTime(), 0.1f);
  engine::clock().setTimeScale(1);
  clock.step(0.1, 2);
  EXPECT_EQ(texts, Texts({"2 frame", "3 frame", "4 frame", "5 frame", "5 0.2 s"}));
}

Routine results(RoutineTest* test, Ref<PromiseOf<int>> promise, Ref<Promise> failing) {
  test->note(std::to_string(co_await promise));
  try {
    co_await failing;
  } catch (const std::exception& error) {
    test->note(error.what());
  }
  // The same rejected promise throws again. Outside the try block the failure ends the routine and
  // passes to whoever awaits it.
  co_await failing;
}

Routine catching(RoutineTest* test, Routine routine) {
  try {
    co_await routine;
  } catch (const std::exception& error) {
    test->note("caught " + std::string(error.what()));
  }
}

TEST_F(RoutineTest, PassesValuesAndFailuresOn) {
  CapturedLog log;
  auto promise = make<PromiseOf<int>>();
  auto failing = Promise::rejected(std::runtime_error("bad"));
  runRoutine(results(this, promise, failing));
  runRoutine(catching(this, results(this, promise, failing)));
  // Both routines begin in frame 1 with the promise already resolved, which still costs a frame.
  // The second failure comes in frame 4 and reaches catching() in frame 5. The routine that nobody
  // awaits logs it, the caught one doesn't, hence a single message.
  promise->Resolve(42);
  clock.step(0.1, 5);
  EXPECT_EQ(texts, Texts({"2 42", "2 42", "3 bad", "3 bad", "5 caught bad"}));
  log.expect("runtime_error: bad");
  EXPECT_EQ(log.take(), Texts());
}

// A routine that is no C++ coroutine: it waits for one thing after the other.
class Listed final : public RoutineBody {
 public:
  Listed(RoutineTest* test, std::vector<Value> waits) : test_(test), waits_(std::move(waits)) {}
  // done is null at the first step and afterwards the thing waited for; its result() throws if
  // that failed. Null is returned once the list is used up.
  Ref<Waitable> step(Waitable* done) override {
    std::string text = "begins";
    try {
      if (done) text = "got " + done->result().toText();
    } catch (const std::exception& error) {
      text = "failed: " + std::string(error.what());
    }
    test_->note(text);
    return next_ < waits_.size() ? waitFor(waits_[next_++]) : nullptr;
  }

 private:
  RoutineTest* test_;
  std::vector<Value> waits_;
  size_t next_ = 0;
};

TEST_F(RoutineTest, OtherBodiesWaitForTheSameThings) {
  Routine throwing =
      results(this, PromiseOf<int>::resolved(1), Promise::rejected(std::logic_error("no")));
  std::vector<Value> waits = {Promise::resolved("value"), 42,
                              toValue(typeOf<Routine>(), &throwing)};
  // The first step belongs to the call, hence frame 0. The plain 42 costs one frame and yields an
  // empty result. The nested routine begins in frame 2, notes its texts in 3 and 4, fails in 5,
  // and its failure arrives in 6.
  startRoutine(*SceneObject::create("Host")->add<Host>(),
               Routine(std::make_unique<Listed>(this, std::move(waits))));
  clock.step(0.1, 6);
  EXPECT_EQ(texts, Texts({"0 begins", "1 got value", "2 got ", "3 1", "4 no", "6 failed: no"}));
}

Routine ask(int* answer, Ref<SceneObject> window) {
  co_await nextFrame();
  // Ends the routine that awaits this one while this step is still running. The write that follows
  // goes to a local of asking(), so the coroutine frames have to last until the step returns.
  window->setActive(false);
  *answer = 5;
}

Routine asking(RoutineTest* test, Ref<SceneObject> window) {
  RoutineTest::Local local(test, "asking");
  int answer = 0;
  co_await ask(&answer, window);
}

TEST_F(RoutineTest, AStepMayEndTheRoutineAroundIt) {
  SceneObject* window = SceneObject::create("window");
  RoutineHandle handle = startRoutine(*window->add<Host>(), asking(this, window));
  clock.step(0.1);
  EXPECT_TRUE(handle->ended());
  EXPECT_EQ(texts, Texts({"1 asking freed"}));
}

Routine waitingFor(RoutineTest* test, Callback<bool()> condition) {
  RoutineTest::Local local(test, "waiting");
  co_await until(std::move(condition));
  test->note("never");
}

Routine around(Routine nested) { co_await nested; }

TEST_F(RoutineTest, AConditionMayEndTheRoutineThatAsksIt) {
  for (bool isNested : {false, true}) {
    for (std::string answer : {"no", "yes", "throw"}) {
      SCOPED_TRACE(answer);
      CapturedLog log;
      Ref<SceneObject> window = SceneObject::create("window");
      Routine waiting = waitingFor(this, [=, text = std::string("kept by the condition")] {
        // Ends the routine from inside its own condition. The captured text is read after that, so
        // the condition must outlive its routine until the call returns.
        window->setActive(false);
        if (answer == "throw") throw std::runtime_error(text);
        return answer == "yes";
      });
      if (isNested) waiting = around(std::move(waiting));
      RoutineHandle handle = startRoutine(*window->add<Host>(), std::move(waiting));
      texts.clear();
      clock.step(0.1);
      EXPECT_TRUE(handle->ended());
      ASSERT_EQ(texts.size(), 1u);
      EXPECT_TRUE(texts[0].ends_with("waiting freed"));
      if (answer == "throw") log.expect("kept by the condition");
    }
  }
}

TEST_F(RoutineTest, ADestroyedHandleStopsNobodyElse) {
  destroyNow(runRoutine(outer(this)));
  auto first = runRoutine(waitFor(this, "first", nextFrame(), 2));
  runRoutine(waitFor(this, "second", nextFrame(), 2));
  clock.step(0.1);
  destroyNow(first);
  clock.step(0.1);
  EXPECT_EQ(texts, Texts({"2 second"}));
}

Routine holding(RoutineTest* test, std::string name, Routine nested = {}) {
  RoutineTest::Local local(test, name);
  if (nested) co_await nested;
  co_await seconds(1000);
}

TEST_F(RoutineTest, StoppingFreesTheInnermostFirst) {
  RoutineHandle handle = runRoutine(holding(this, "outer", holding(this, "inner")));
  RoutineHandle unstarted = runRoutine(holding(this, "never"));
  // A routine stopped before its first step has not yet made its Local, so nothing is noted for
  // it. Stopping an ended routine or a null handle does nothing.
  stopRoutine(unstarted);
  clock.step(0.1);
  stopRoutine(handle);
  stopRoutine(handle);
  stopRoutine(nullptr);
  EXPECT_EQ(texts, Texts({"1 inner freed", "1 outer freed"}));
  EXPECT_TRUE(handle->ended());
}

Routine stoppingItself(RoutineTest* test, Component* component) {
  RoutineTest::Local local(test, "local");
  co_await nextFrame();
  // Stopping from within doesn't cut the running step short: the note after it is still written,
  // and the locals are freed at the next wait.
  stopRoutines(*component);
  test->note("still runs");
  co_await nextFrame();
  test->note("never");
}

TEST_F(RoutineTest, BelongsToAComponent) {
  CapturedLog log;
  SceneObject* parent = SceneObject::create("Parent");
  Component* component = SceneObject::create("Host", &parent->transform())->add<Host>();

  startRoutine(*component, stoppingItself(this, component));
  clock.step(0.1, 2);
  EXPECT_EQ(texts, Texts({"1 still runs", "1 local freed"}));
  texts.clear();

  // Its first step is part of the call; it outlives its component's being disabled, no more.
  RoutineHandle first = startRoutine(*component, waitFor(this, "frame", nextFrame(), 100));
  startRoutine(*component, holding(this, "second"));
  component->setEnabled(false);
  clock.step(0.1);
  EXPECT_EQ(texts, Texts({"3 frame"}));
  parent->setActive(false);
  EXPECT_TRUE(first->ended());
  EXPECT_EQ(texts, Texts({"3 frame", "3 second freed"}));

  // The host's parent is inactive, and that suffices for a refusal: an empty handle and a logged
  // error.
  EXPECT_FALSE(startRoutine(*component, holding(this, "refused")));
  log.expect("Error: a routine can't start on the inactive object \"Host\"");

  parent->setActive(true);
  texts.clear();
  startRoutine(*component, holding(this, "third"));
  // Deferred, unlike destroyNow(): the routine's locals last until the next frame.
  destroy(component);
  EXPECT_EQ(texts, Texts());
  clock.step(0.1);
  EXPECT_EQ(texts, Texts({"4 third freed"}));
}

}  // namespace
}  // namespace engine
