// What the boundary between C++ and scripts costs. The script loops call 1000 times a run, so a
// time of 50 us is 50 ns a call; "EmptyLoop" is what to take off first.
#include <benchmark/benchmark.h>

#include <lua.hpp>

#include "engine/object/description.h"
#include "engine/script/interpreter.h"
#include "engine/script/script_env.h"

namespace engine {
namespace {

class Counter : public Object {
 public:
  static void describe(Class<Counter>& c) {
    c.name("Bench.Counter");
    c.field<&Counter::value>();
    c.method<&Counter::Add>();
  }
  double Add(double x) { return value + x; }
  double value = 1;
};

// The same, written by hand against the interpreter's C interface.
double& handWrittenSelf(lua_State* L) {
  // A first argument without this metatable raises a Lua error here, so the cast sees a block that
  // holds one double.
  return *static_cast<double*>(luaL_checkudata(L, 1, "HandWritten"));
}
int handWrittenAdd(lua_State* L) {
  lua_pushnumber(L, handWrittenSelf(L) + luaL_checknumber(L, 2));
  return 1;
}

struct Scripts {
  Ref<ScriptEnv> env = make<ScriptEnv>();
  Ref<Counter> counter = make<Counter>();

  Scripts() {
    env->setGlobal("bound", counter);
    lua_State* L = script::interpreter->main;
    *static_cast<double*>(lua_newuserdatauv(L, sizeof(double), 0)) = 1;
    // The stack now holds the userdata, the metatable and soon the method table. Each setfield
    // pops the top into the table below it, setmetatable pops the metatable and setglobal the
    // userdata, so the stack ends as it began.
    luaL_newmetatable(L, "HandWritten");
    lua_newtable(L);
    lua_pushcfunction(L, handWrittenAdd);
    lua_setfield(L, -2, "Add");
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
    lua_setglobal(L, "handWritten");
  }
  // The body is pasted into a loop of 1000 rounds. Globals are copied to locals first, so that a
  // round reads an upvalue and doesn't pay for a lookup by name.
  Callback<void()> loop(const std::string& body) {
    auto made = env->run(
        "local bound, handWritten = bound, handWritten; "
        "return function() for i = 1, 1000 do " +
            body + " end end",
        "loop");
    return Callback<void()>(made.at(0).callable());
  }
};

void scriptLoop(benchmark::State& state, const char* body) {
  Scripts scripts;
  // Compiling is done before the timed loop. As a later local, the callback is destroyed before
  // the scripts it came from.
  auto loop = scripts.loop(body);
  for (auto _ : state) loop();
}
// The assignment stands here too, because most of the other bodies make one; taking this time off
// leaves the call or access itself.
BENCHMARK_CAPTURE(scriptLoop, EmptyLoop, "local x = i");
BENCHMARK_CAPTURE(scriptLoop, HandWrittenMethod, "local x = handWritten:Add(i)");
BENCHMARK_CAPTURE(scriptLoop, BoundMethod, "local x = bound:Add(i)");
BENCHMARK_CAPTURE(scriptLoop, BoundFieldRead, "local x = bound.value");
BENCHMARK_CAPTURE(scriptLoop, BoundFieldWrite, "bound.value = 1");
BENCHMARK_CAPTURE(scriptLoop, NewVector, "local x = Vector3(i, 2, 3)");

// Each frame makes 150 KB that nobody keeps, beside 100 MB that the scripts hold.
void collecting(benchmark::State& state) {
  Scripts scripts;
  // 2000 times 200 gives 400,000 records, each with a name and a list of its own, so the collector
  // has many live tables to go through.
  scripts.env->run(
      "data = {} for i = 1, 2000 do local rows = {} data[i] = rows for k = 1, 200 do "
      "rows[k] = {id = k, name = i .. '_' .. k, list = {1, 2, 3}} end end",
      "data");
  auto frame = scripts.loop("local x = {i, 'x'}");
  for (auto _ : state) {
    frame();
    // The tick is inside the timed loop, so its share counts as part of the frame.
    scripts.env->tick();
  }
}
BENCHMARK(collecting);

void callScript(benchmark::State& state) {
  Scripts scripts;
  auto made = scripts.env->run("return function(x) return x end", "callee");
  Callback<double(double)> function(made.at(0).callable());
  double x = 0;
  // Each result is the next argument, so a call can't be dropped or moved before the one it
  // depends on.
  for (auto _ : state) benchmark::DoNotOptimize(x = function(x + 1));
}
BENCHMARK(callScript);

void callScriptByHand(benchmark::State& state) {
  Scripts scripts;
  scripts.env->run("function identity(x) return x end", "callee");
  lua_State* L = script::interpreter->main;
  lua_getglobal(L, "identity");
  // luaL_ref pops the function and gives an integer key, which spares the loop a lookup by name.
  int function = luaL_ref(L, LUA_REGISTRYINDEX);
  double x = 0;
  for (auto _ : state) {
    lua_rawgeti(L, LUA_REGISTRYINDEX, function);
    lua_pushnumber(L, x + 1);
    // lua_pcall takes the function and its argument and leaves one value, a result or an error
    // message. One pop therefore balances the stack either way.
    if (lua_pcall(L, 1, 1, 0) == LUA_OK) benchmark::DoNotOptimize(x = lua_tonumber(L, -1));
    lua_pop(L, 1);
  }
}
BENCHMARK(callScriptByHand);

// plain and guarded do the same sum and differ by the slot check alone. noinline keeps both as
// real calls; inlined, they could be folded into the loop and the difference would say little.
class Hookable : public Object {
 public:
  static void describe(Class<Hookable>& c) { c.name("Bench.Hookable"); }
  static constexpr bool replaceable = true;
  __attribute__((noinline)) int plain(int x) { return sum += x; }
  __attribute__((noinline)) int guarded(int x) {
    if (auto& fix = hotfix<&Hookable::guarded>) return fix(this, x);
    return sum += x;
  }
  int sum = 0;
};

void plainMethod(benchmark::State& state) {
  auto object = make<Hookable>();
  for (auto _ : state) benchmark::DoNotOptimize(object->plain(1));
}
void emptyHookSlot(benchmark::State& state) {
  auto object = make<Hookable>();
  // Nothing here fills the slot, so this measures the price of a method that could be replaced but
  // isn't.
  for (auto _ : state) benchmark::DoNotOptimize(object->guarded(1));
}
BENCHMARK(plainMethod);
BENCHMARK(emptyHookSlot);

}  // namespace
}  // namespace engine
