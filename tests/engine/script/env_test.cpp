// The interpreter itself: globals, modules, functions held by C++, errors on their way through both
// sides, and the end of it all.
#include <filesystem>
#include <thread>

#include "engine/base/files.h"
#include "engine/base/numbers.h"
#include "engine/frame/frame.h"
#include "engine/object/held_memory.h"
#include "engine/script/interpreter.h"
#include "script_fixture.h"
#include "support/test_data.h"

namespace engine {
namespace {

// Counts the guards still standing. Back at 0, it shows that errors crossing C++ frames ran the
// destructors, which a plain longjmp would skip.
int alive = 0;
struct Guard {
  Guard() { ++alive; }
  ~Guard() { --alive; }
};

class Host : public Object {
 public:
  static void describe(Class<Host>& c) {
    c.name("Test.Host");
    c.field<&Host::onClick>();
    c.field<&Host::format>();
    c.method<&Host::Run>();
    c.method<&Host::Fail>();
    c.method<&Host::Close>();
    c.method<&Host::Place>();
  }
  void Run(const Callback<void()>& function) {
    Guard guard;
    std::string text(100, 'x');
    function();
  }
  void Fail() { throw std::out_of_range("no such card"); }
  void Close() { env->close(); }
  std::string Place(const Callback<bool(const std::string&, InOut<Vec3>, float&)>& function) {
    Vec3 place(1, 2, 3);
    float angle = 0;
    bool ok = function("fan", place, angle);
    return engine::toText(place) + (ok ? " true " : " false ") + numberText(angle);
  }
  Ref<ScriptEnv> env;
  Callback<void(int)> onClick;
  Callback<std::string(int)> format;
};

struct ScriptEnvTest : ScriptTest {
  Ref<Host> host = make<Host>();
  ScriptEnvTest() { env->setGlobal("h", host); }
};

TEST_F(ScriptEnvTest, GlobalsByPath) {
  // Lookup by path honours a's __index, so a.other answers with the key itself. A missing global
  // must come back as none, though _G now raises for it.
  run("a = {b = {c = 5}, f = false} setmetatable(a, {__index = function(_, key) return key end})");
  run("setmetatable(_G, {__index = error})");  // for scripts, what is missing is an error
  EXPECT_EQ(env->path("a.b.c"), Value(5));
  EXPECT_EQ(env->path("_G.a.b.c"), Value(5));
  EXPECT_EQ(env->path("a.other"), Value("other"));
  for (auto missing : {"", "x", "x.y", "a.b.c.d", "a.b.x.y"}) {
    EXPECT_TRUE(env->path(missing).isNone()) << missing;
  }
  EXPECT_FALSE(env->path("a.x.y").boolean());
  // This value would end a long string early if it were pasted into source; it has to arrive as
  // data.
  env->setGlobal("text", "[==[ ]==] os.exit()");
  EXPECT_EQ(text("text"), "[==[ ]==] os.exit()");
  EXPECT_THROW(make<ScriptEnv>(), std::logic_error);
}

TEST_F(ScriptEnvTest, ChunksAndModules) {
  // The table stands in for the globals: x is read from it and y written to it, so _G gets no y.
  ScriptTable environment = ScriptTable::create();
  environment.set("x", 4);
  EXPECT_EQ(env->compile("y = x return x + 1, y", "chunk", environment)(),
            (std::vector<Value>{5, 4}));
  EXPECT_EQ(environment.get<int>("y"), 4);
  EXPECT_TRUE(env->global("y").isNone());
  // string.dump gives bytecode, which Lua does not verify when it loads it, so compile has to
  // refuse it.
  Value binary = run("return string.dump(function() end)").at(0);
  EXPECT_THROW(env->compile(binary.text(), "chunk"), ScriptError);

  // An empty answer means the loader doesn't know the name. A module gets its name as ..., its
  // source is named after it, and a second require returns the same table.
  env->addLoader([](const std::string& name) -> std::optional<Bytes> {
    if (name == "cards")
      return ByteView("return {name = ..., at = debug.getinfo(1).source}").copy();
    if (name == "broken") return ByteView("return return").copy();
    return {};
  });
  EXPECT_EQ(
      text("require('cards').name, require('cards').at, require('cards') == require('cards')"),
      "cards @cards true");
  EXPECT_NE(
      error("require 'broken'").find("error loading module broken from CustomLoader, broken:1:"),
      std::string::npos);
  EXPECT_NE(error("require 'missing'").find("\n\tno such file 'missing' in CustomLoaders!"),
            std::string::npos);
}

TEST_F(ScriptEnvTest, ModulesAreNoFilesOfTheFolderItStartedIn) {
  const std::string folder = temporaryFolder() + "/started";
  makeFolder(folder + "/planted");
  for (std::string name : {"planted.lua", "planted.so", "planted/init.lua"}) {
    replaceFile(folder + "/" + name, "return 1");
  }
  // Lua's usual search paths include the working directory, where the planted files would match
  // their patterns.
  std::filesystem::current_path(folder);
  EXPECT_NE(error("require 'planted'").find("module 'planted' not found"), std::string::npos);
}

TEST_F(ScriptEnvTest, FunctionsGoBothWays) {
  // A function that came from the scripts goes back as the same one.
  run("f = function(x) got = x end h.onClick = f");
  host->onClick(3);
  EXPECT_EQ(text("got, h.onClick == f"), "3 true");
  // One of C++ as well, and it takes any script's arguments.
  host->format = [](int x) { return "card " + std::to_string(x); };
  // A C++ function read twice has to be one script function, or the comparison would fail.
  EXPECT_EQ(text("h.format(7), h.format == h.format"), "card 7 true");
  run("h.onClick = h.format");
  host->onClick(1);
  // Missing answers are neutral, wrong ones are errors.
  run("h.format = function() end");
  EXPECT_EQ(host->format(1), "");
  run("h.format = function() return {} end");
  EXPECT_THROW(host->format(1), WrongValue);
  EXPECT_EQ(error("h.format = 5"),
            "[string \"test\"]:1: field 'format': function expected, got number");
  run("h.format = nil");
  EXPECT_FALSE(host->format);

  // place.x becomes #'fan' = 3. The three answers fill the result, the InOut place and the out
  // angle in turn.
  EXPECT_EQ(text("h:Place(function(name, place) place.x = #name return true, place, 45 end)"),
            "(3, 2, 3) true 45");
}

TEST_F(ScriptEnvTest, OneFunctionIsOneListener) {
  run("count = 0 f = function(x) count = count + x end");
  std::vector<Callback<void(int)>> listeners;
  auto add = [&] {
    Callback<void(int)> f(env->global("f").callable());
    std::erase(listeners, f);
    listeners.push_back(f);
  };
  add();
  // A collection between the two must not give the function a new identity, or erase would miss it
  // and leave two listeners.
  env->collect();
  add();
  ASSERT_EQ(listeners.size(), 1u);
  listeners[0](1);
  std::erase(listeners, Callback<void(int)>(env->global("f").callable()));
  EXPECT_TRUE(listeners.empty());
  EXPECT_EQ(text("count"), "1");

  // + appends and - takes out one occurrence: f, then f g f, then one f and one g. With count at 1
  // already, a call with 1 makes it 1 + 1 + 10 = 12.
  run(R"(
    g = function(x) count = count + 10 * x end
    h.onClick = h.onClick + f
    h.onClick = h.onClick + g + f
    h.onClick = h.onClick - f)");
  host->onClick(1);
  EXPECT_EQ(text("count"), "12");
  run("h.onClick = h.onClick - g");
  EXPECT_EQ(text("h.onClick == f, h.onClick - f, f - g == f"), "true nil true");
}

TEST_F(ScriptEnvTest, ErrorsPassThroughCppUnchanged) {
  lua_State* L = script::interpreter->main;
  int top = lua_gettop(L);
  // Level 0 adds no position, so the text must come through two nested Run calls as it was. The
  // table thrown below must arrive as a table, with its code.
  EXPECT_EQ(text(R"(pcall(h.Run, h, function() h:Run(function() error("deep", 0) end) end))"),
            "false deep");
  EXPECT_EQ(text(R"(select(2, pcall(h.Run, h, function() error({code = 5}) end)).code)"), "5");
  EXPECT_EQ(alive, 0);
  EXPECT_EQ(lua_gettop(L), top);

  try {
    run("local function inner() error('deep') end h:Run(function() inner() end)");
    FAIL();
  } catch (const ScriptError& error) {
    EXPECT_STREQ(error.what(), "[string \"test\"]:1: deep");
    // The stack must be taken where the error is raised; once the frames are unwound, inner would
    // be gone from it.
    EXPECT_NE(error.stack.find("in upvalue 'inner'"), std::string::npos) << error.stack;
  }
  EXPECT_EQ(lua_gettop(L), top);
}

TEST_F(ScriptEnvTest, ExceptionsAreMarkedAndLoggedOnce) {
  // The script gets the exception as an error text marked as the host's, and the log gets it one
  // time.
  EXPECT_EQ(text("pcall(h.Fail, h)"), "false host exception: out_of_range: no such card");
  EXPECT_EQ(log.take(), std::vector<std::string>{"Exception: out_of_range: no such card"});
  EXPECT_EQ(text("h.onClick"), "nil");
}

TEST_F(ScriptEnvTest, NestsDeepUntilAnErrorComes) {
  // Each level is a script call inside a C++ call, so it uses up the C stack. Lua's limit on
  // nested C calls has to stop it, and the guards must unwind.
  run("depth = 0 function dive() depth = depth + 1 h:Run(dive) end");
  EXPECT_NE(error("dive()").find("C stack overflow"), std::string::npos);
  EXPECT_GT(env->global("depth").integer(), 50);
  EXPECT_EQ(alive, 0);
}

TEST_F(ScriptEnvTest, CallsComeOnCoroutinesAndOutliveThem) {
  // The callback is made on a coroutine that is collected before the call, so it can't depend on
  // that coroutine's stack.
  run(R"(
    local routine = coroutine.wrap(function()
      h.onClick = function(x) got = x end
      h:Run(function() trace = debug.traceback() end)
    end)
    routine() routine = nil collectgarbage())");
  EXPECT_NE(env->global("trace").text().find("'Run'"), std::string::npos)
      << env->global("trace").text();
  host->onClick(5);
  EXPECT_EQ(text("got"), "5");
}

TEST_F(ScriptEnvTest, TablesHeldByCpp) {
  run("t = {10, 20, 30, name = 'x', [7] = 1.5, f = print} t[0] = 'zero'");
  ScriptTable t(env->global("t").callable());
  EXPECT_EQ(t.length(), 3);
  EXPECT_EQ(t.get<int>(2), 20);
  // A value of another kind reads as the neutral one, like a missing key.
  EXPECT_EQ(t.get<int>("name"), 0);
  EXPECT_EQ(t.get<std::string>("name"), "x");
  EXPECT_EQ(t.get<std::string>("missing"), "");
  EXPECT_EQ(t.kind("f"), ScriptKind::Function);
  EXPECT_EQ(t.kind(9), ScriptKind::Nil);
  EXPECT_EQ(nameOf(t.kind("name")), "LUA_TSTRING");
  auto entries = t.entries();
  ASSERT_EQ(entries.size(), 7u);
  EXPECT_EQ(entries[0], (std::pair<Value, Value>(1, 10)));
  EXPECT_EQ(entries[2], (std::pair<Value, Value>(3, 30)));

  run("t = setmetatable({}, {__index = {'a', 'b'}, __len = function() return 2 end})");
  ScriptTable shielded(env->global("t").callable());
  EXPECT_EQ(shielded.length(), 2);
  EXPECT_EQ(shielded.get<std::string>(2), "b");

  // Keys may be objects; a weak table forgets what nobody holds.
  run("t = setmetatable({}, {__mode = 'v'})");
  ScriptTable weak(env->global("t").callable());
  // Once this statement ends, the weak table alone refers to the new one, so it lasts until the
  // next collection. Text counts as a plain value in Lua and stays.
  weak.set(host, ScriptTable::create().callable());
  weak.append("text");
  EXPECT_EQ(weak.kind(host), ScriptKind::Table);
  env->collect();
  EXPECT_EQ(weak.kind(host), ScriptKind::Nil);
  EXPECT_EQ(weak.get<std::string>(1), "text");
  EXPECT_THROW(t.set({}, 1), ScriptError);
}

TEST_F(ScriptEnvTest, NativeFunctions) {
  auto add = env->closure(
      [](NativeCall& call) {
        // Arguments count from 0. Lua's own arithmetic would turn '2' into a number; this check
        // refuses it.
        if (call.kind(0) != ScriptKind::Number) throw NativeError("a number, please");
        call.put(call.number(0) + call.upvalue(1).number(0));
        call.put(call.upvalue(0).text(0));
      },
      {"sum", 5});
  env->setGlobal("add", add.callable());
  EXPECT_EQ(text("add(2)"), "7 sum");
  EXPECT_EQ(error("add('2')"), "[string \"test\"]:1: a number, please");
}

TEST_F(ScriptEnvTest, ClosedEverythingIsInert) {
  run("t = {1} h.onClick = function() stored = true end h.format = function() return 'x' end");
  ScriptTable table(env->global("t").callable());
  auto dropped = host->onClick;
  env->close();
  // After close, calls do nothing and give neutral answers, while asking for a global throws, both
  // through a closed interpreter and through none.
  host->onClick(1);
  EXPECT_EQ(host->format(1), "");
  EXPECT_EQ(table.length(), 0);
  EXPECT_TRUE(table.entries().empty());
  EXPECT_THROW(env->global("t"), MissingObject);
  env = nullptr;
  EXPECT_THROW(env->global("t"), MissingObject);

  // A callback of the closed interpreter has to read as nil in the new one, not as some value of
  // the new one's.
  env = make<ScriptEnv>();
  env->setGlobal("h", host);
  EXPECT_EQ(text("h.onClick, t, stored"), "nil nil nil");
  host->onClick(1);
  // Callbacks of the closed interpreter are let go on another thread while a new one is open, and
  // the tick after that has to cope.
  std::thread([dropped = std::move(dropped), host = host] { host->onClick = nullptr; }).join();
  env->tick();
}

TEST_F(ScriptEnvTest, DroppedOnAnotherThread) {
  run("h.onClick = function() end");
  std::thread([host = host] {
    EXPECT_THROW(host->onClick(1), std::logic_error);
    host->onClick = nullptr;
  }).join();
  // h.onClick is the sole strong holder, so the function can be collected once the callback lets
  // go of it.
  run("weak = setmetatable({function() end}, {__mode = 'v'}) h.onClick = weak[1]");
  host->onClick = nullptr;
  env->collect();
  EXPECT_EQ(text("weak[1]"), "nil");
}

// A round costs time, and what waits for the next one costs memory.
TEST_F(ScriptEnvTest, CollectsInRoundsWithPauses) {
  auto wait = [this](int frames) {
    for (int i = 0; i < frames; ++i) {
      FrameLoop::step(0.02);
      env->tick();
    }
  };
  wait(100);
  run("weak = setmetatable({{}}, {__mode = 'v'})");
  wait(150);
  EXPECT_EQ(text("weak[1]"), "nil");
}

// The collector sees a few bytes of each. During the pause after a round they would all wait.
TEST_F(ScriptEnvTest, DroppedPicturesGoBeforeTheyFillTheMemory) {
  run("data = {} for i = 1, 100000 do data[i] = {i} end");
  env->collect();
  int64_t most = 0;
  for (int i = 0; i < 600; ++i) {
    // Nothing holds the picture. At even one byte a pixel, 600 of them are 600 MiB, so the peak
    // stays below 250 only if they are freed on the way.
    run("Texture2D(1024, 1024)");
    FrameLoop::step(0.02);
    env->tick();
    most = std::max(most, HeldMemory::all());
  }
  EXPECT_LT(most >> 20, 250);
}

TEST_F(ScriptEnvTest, CloseAskedForByAScript) {
  run("h.format = function() return 'x' end");
  host->env = env;
  // The script goes on to its end; what C++ holds of it is inert at once.
  auto results = run("h:Close() return h.format, 5");
  EXPECT_EQ(results, (std::vector<Value>{{}, 5}));
  EXPECT_EQ(host->format(1), "");
  // Possible because the first one is closed; while one is open, making a second throws.
  env = make<ScriptEnv>();
}

}  // namespace
}  // namespace engine
