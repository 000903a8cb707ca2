// Routines and promises in the hands of scripts.
#include "engine/frame/promise.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "script_fixture.h"
#include "support/test_clock.h"

namespace engine {
namespace {

// Both methods ask their hotfix slot first and run the C++ body only when it is empty, so a script
// can replace them by name.
class Loader : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Loader>& c) {
    c.name("Test.Loader").base<Component>();
    c.method<&Loader::Load>();
    c.method<&Loader::Count>();
    c.field<&Loader::steps>();
    c.field<&Loader::promise>();
  }
  // Load itself is a plain function, not a coroutine: the slot is looked up at the call, and what
  // comes back is the routine of load or that of the replacement.
  Routine Load(int count) {
    if (auto& fix = hotfix<&Loader::Load>) return fix(this, count);
    return load(this, count);
  }
  Ref<PromiseOf<int>> Count() {
    if (auto& fix = hotfix<&Loader::Count>) return fix(this);
    return PromiseOf<int>::resolved(steps);
  }
  // The coroutine takes its Loader as a Ref by value, so the suspended frame holds a reference of
  // its own.
  static Routine load(Ref<Loader> self, int count) {
    for (int i = 0; i < count; ++i) {
      // The step is counted before the wait. With count 2, steps is 1 at the start and 2 after one
      // frame; the routine ends one frame later.
      ++self->steps;
      co_await nextFrame();
    }
  }
  int steps = 0;
  Ref<Promise> promise = make<Promise>();
};

struct ScriptRoutines : ScriptTest {
  TestClock clock;
  Loader* loader = SceneObject::create("Loader")->add<Loader>();
  ScriptRoutines() {
    env->setGlobal("l", loader);
    // Each note adds its text and a blank, so the expected strings end with a blank.
    run("seen = '' function note(text) seen = seen .. text .. ' ' end start = "
        "RunningRoutine.start");
  }
  std::string seen() { return env->global("seen").text(); }
};

TEST_F(ScriptRoutines, RunOnlyWhenAScriptStartsThem) {
  run("routine = l:Load(2)");
  // Calling Load has only made the routine. A frame that passes before start leaves steps at 0.
  clock.step(0.1);
  EXPECT_EQ(loader->steps, 0);
  run("handle = start(l, routine)");
  EXPECT_EQ(loader->steps, 1);
  // The first frame brings steps to 2, the second leaves the loop and ends the handle.
  clock.step(0.1);
  clock.step(0.1);
  EXPECT_EQ(text("l.steps, handle.ended"), "2 true");
}

TEST_F(ScriptRoutines, AScriptFunctionIsOne) {
  // A bare yield waits for a frame, a yielded routine is waited for to its end, and a yielded
  // promise gives back its value. The last yield waits for a new promise that nobody resolves, so
  // nothing is expected after "value".
  run(R"(
    start(l, function()
      note("a")
      coroutine.yield()
      note("b")
      coroutine.yield(l:Load(1))
      note("c")
      note(coroutine.yield(l.promise))
      note(select(2, coroutine.yield(Promise.All {Promise(), l.promise})))
    end))");
  EXPECT_EQ(seen(), "a ");
  clock.step(0.1);
  EXPECT_EQ(seen(), "a b ");
  // The inner Load(1) has begun in the same frame in which "b" was noted.
  EXPECT_EQ(loader->steps, 1);
  clock.step(0.1, 3);
  EXPECT_EQ(seen(), "a b c ");
  loader->promise->Resolve("value");
  clock.step(0.1);
  EXPECT_EQ(seen(), "a b c value ");

  // One that fails ends, and the frame goes on.
  run("failing = start(l, function() coroutine.yield() error('no card') end)");
  clock.step(0.1);
  log.expect("Exception: ScriptError: [string \"test\"]:1: no card");
  EXPECT_EQ(text("failing.ended"), "true");
}

TEST_F(ScriptRoutines, TakeThePlaceOfAMethods) {
  // The replacement gives back a Lua function where C++ expects a Routine. It runs up to its yield
  // when started, so steps is 0 until the next frame sets it to 7.
  run(R"(hotfix(Test.Loader, "Load", function(self, count)
    return function() coroutine.yield() self.steps = count end
  end))");
  startRoutine(*loader, loader->Load(7));
  EXPECT_EQ(loader->steps, 0);
  clock.step(0.1);
  EXPECT_EQ(loader->steps, 7);
}

TEST_F(ScriptRoutines, APlainPromiseIsTakenForATypedOne) {
  // p is a global, so that the script can resolve later the promise that C++ already holds as a
  // PromiseOf<int>.
  run("hotfix(Test.Loader, 'Count', function() p = Promise() return p end)");
  int count = 0;
  loader->Count()->OnPromiseEvent([&](int answer) { count = answer; });
  run("p:Resolve(7)");
  EXPECT_EQ(count, 7);
  // A Loader is no promise, and the C++ caller gets that as an exception.
  run("hotfix(Test.Loader, 'Count', function(self) return self end)");
  EXPECT_THROW(loader->Count(), WrongValue);
}

// Handles and tweens have ends of their own; a scene ends by being unloaded.
TEST_F(ScriptRoutines, ScriptsDestroyObjectsOnly) {
  run("start(l, function() coroutine.yield() note('goes on') end)");
  for (const char* other :
       {"start(l, l:Load(2))", "Tween.value(0, 1, 1, print)", "Scene.active()"}) {
    // The refusal goes to the log and run returns normally, so the loop reaches all three values.
    run("SceneObject.destroy(" + std::string(other) + ")");
    log.expect("can't be destroyed");
  }
  clock.step(0.1);
  EXPECT_EQ(seen(), "goes on ");
  run("SceneObject.destroy(l)");
  // The destroyed object is looked at after a frame has passed; the script's variable then prints
  // as null.
  clock.step(0.1);
  EXPECT_EQ(text("l"), "null");
}

TEST_F(ScriptRoutines, EndWithTheInterpreter) {
  // The values 5, 6 and 7 would tell which of the three callbacks had run after the close; steps
  // has to stay 0.
  run("start(l, function() coroutine.yield() l.steps = 5 end)");
  run("l.promise:Then(function() l.steps = 6 end)");
  // What the interpreter itself calls at the end finds nobody to call either.
  run("g = setmetatable({}, {__gc = function() l.promise:Then(function() l.steps = 7 end) end})");
  env->close();
  clock.step(0.1);
  loader->promise->Resolve();
  EXPECT_EQ(loader->steps, 0);
}

TEST_F(ScriptRoutines, Promises) {
  // Resolve(4) runs down the chain: "then4", then 4 + 1 = 5, then the error goes to Catch, and
  // Finally comes last. Level 0 keeps the script's position out of the message "bad".
  run(R"(
    l.promise:Then(function(x) note("then" .. x) return x + 1 end)
             :Then(function(x) note(x) error("bad", 0) end)
             :Catch(function(reason) note(tostring(reason)) end)
             :Finally(function() note("end") end))");
  EXPECT_EQ(text("l.promise.state"), "0");
  loader->promise->Resolve(4);
  EXPECT_EQ(seen(), "then4 5 bad end ");
  // The handlers' results go to the promises that Then returns, so the first one keeps its value
  // 4. Its state is 0 while pending, 2 when resolved and 1 when rejected.
  EXPECT_EQ(text("l.promise.state, l.promise.value"), "2 4");

  run("p = Promise() p:Finally(function() end) p:Reject(Promise().reason)");
  EXPECT_EQ(text("p.state, p.reason"), "1 rejected without a reason");
}

}  // namespace
}  // namespace engine
