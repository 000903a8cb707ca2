#include "engine/script/script_env.h"

#include "engine/base/text.h"
#include "engine/frame/clock.h"
#include "engine/object/held_memory.h"
#include "engine/script/conversion.h"

namespace engine {

using namespace script;

namespace {
constexpr char kEnvironment = 0;  // the registry's key of the environment
}

ScriptEnv::ScriptEnv() {
  if (interpreter) throw std::logic_error("an interpreter exists already");
  openInterpreter();
  interpreter_ = interpreter;
  lua_State* L = interpreter_->main;
  lua_pushlightuserdata(L, this);
  lua_rawsetp(L, LUA_REGISTRYINDEX, &kEnvironment);
  // Modules come from the loaders alone, and never from the folder in which the program was
  // started.
  luaL_dostring(L, "package.path, package.cpath = '', ''");
  lua_getglobal(L, "package");
  lua_getfield(L, -1, "searchers");  // the first one knows the preloaded modules
  lua_pushcfunction(L, &ScriptEnv::search);
  lua_rawseti(L, -2, 2);
  for (int files : {3, 4}) {
    lua_pushnil(L);
    lua_rawseti(L, -2, files);
  }
  lua_pop(L, 2);
}

ScriptEnv::~ScriptEnv() {
  if (interpreter_) closeInterpreter(*interpreter_);
}

void ScriptEnv::close() {
  Interpreter* in = std::exchange(interpreter_, nullptr);
  if (!in) return;
  if (in->uses) in->closingEnvironment = this;
  closeInterpreter(*in);
}

Interpreter& ScriptEnv::open() const {
  if (!interpreter_) throw MissingObject("the interpreter is closed");
  return *interpreter_;
}

// Puts the entry of that name in the place of the table on top.
static void enter(Use& use, std::string_view name) {
  lua_pushlstring(use.L, name.data(), name.size());
  try {
    use.call([](lua_State* L) { return lua_gettable(L, 1), 1; }, 2, 1);
  } catch (const ScriptError&) {
    lua_pushnil(use.L);  // locked tables allow no questions for what they lack
  }
}

Value ScriptEnv::path(std::string_view path) const {
  Use use(open());
  lua_State* L = use.L;
  lua_pushglobaltable(L);
  if (path.starts_with("_G.")) path.remove_prefix(3);
  for (auto& name : split(path, ".")) {
    if (!lua_istable(L, -1) && !lua_isuserdata(L, -1)) return {};
    enter(use, name);
  }
  return readAny(L, -1);
}

Value ScriptEnv::global(std::string_view name) const {
  Use use(open());
  lua_pushglobaltable(use.L);
  enter(use, name);
  return readAny(use.L, -1);
}

void ScriptEnv::setGlobal(std::string_view name, const Value& value) {
  Use use(open());
  lua_pushglobaltable(use.L);
  lua_pushlstring(use.L, name.data(), name.size());
  pushAny(use.L, value);
  use.call([](lua_State* L) { return lua_settable(L, 1), 0; }, 3, 0);
}

ScriptFunction ScriptEnv::closure(NativeFunction function, const std::vector<Value>& upvalues) {
  if (!interpreter) throw MissingObject("there is no interpreter");
  Use use(*interpreter);
  lua_pushlightuserdata(use.L, reinterpret_cast<void*>(function));
  for (auto& value : upvalues) pushAny(use.L, value);
  auto call = [](lua_State* L) {
    auto function = reinterpret_cast<NativeFunction>(lua_touserdata(L, lua_upvalueindex(1)));
    return guardedCall(L, [=] {
      NativeCall call(L, 1, lua_gettop(L));
      function(call);
      return call.putCount();
    });
  };
  lua_pushcclosure(use.L, call, static_cast<int>(upvalues.size()) + 1);
  return ScriptFunction(hold(use.L, -1));
}

ScriptFunction ScriptEnv::compile(ByteView code, const std::string& chunkName,
                                  const ScriptTable& environment) {
  Use use(open());
  auto* text = reinterpret_cast<const char*>(code.data());
  if (luaL_loadbufferx(use.L, text, code.size(), chunkName.c_str(), "t") != LUA_OK) {
    throw ScriptError(std::string(readText(use.L, -1)), "");
  }
  if (environment) {
    pushCallable(use.L, environment.callable());
    lua_setupvalue(use.L, -2, 1);
  }
  return ScriptFunction(hold(use.L, -1));
}

std::vector<Value> ScriptEnv::run(std::string_view text, const std::string& chunkName) {
  return compile(text, chunkName)();
}

int ScriptEnv::search(lua_State* L) {
  return guardedCall(L, [L] {
    lua_rawgetp(L, LUA_REGISTRYINDEX, &kEnvironment);
    auto& env = *static_cast<ScriptEnv*>(lua_touserdata(L, -1));
    std::string name(readText(L, 1));
    for (auto& load : env.loaders_) {
      auto code = load(name);
      if (!code) continue;
      auto* text = reinterpret_cast<const char*>(code->data());
      if (luaL_loadbufferx(L, text, code->size(), ("@" + name).c_str(), "t") != LUA_OK) {
        throw NativeError("error loading module " + name + " from CustomLoader, " +
                          std::string(readText(L, -1)));
      }
      lua_pushvalue(L, 1);
      return 2;
    }
    std::string missing = "\n\tno such file '" + name + "' in CustomLoaders!";
    lua_pushlstring(L, missing.data(), missing.size());
    return 1;
  });
}

void ScriptEnv::onMemberOfDestroyed(std::function<void(std::string_view)> listener) {
  open().memberOfDestroyed = std::move(listener);
}

// The collector works between our steps as well, and doesn't tell when a round is over: an object
// that nobody holds goes with it.
static void markRound(lua_State* L) {
  interpreterOf(L).isCollected = false;
  lua_newtable(L);
  lua_newtable(L);
  lua_pushcfunction(L, [](lua_State* L) {
    interpreterOf(L).isCollected = true;
    return 0;
  });
  lua_setfield(L, -2, "__gc");
  lua_setmetatable(L, -2);
  lua_pop(L, 1);
}

void ScriptEnv::tick() {
  Use use(open());
  freeDropped();
  // A round costs what the scripts hold, and not what they have dropped, and each step of ours ends
  // the rest that the collector takes by itself. So there is a pause between whole rounds: the
  // longer they take, the longer it is.
  constexpr float kPause = 10, kLongestPause = 10;  // in rounds, in seconds
  // Until the next one, dropped pictures keep their memory, of which the collector knows nothing.
  // When there are many more, the pause ends, and the steps get longer.
  constexpr int64_t kGrowth = 64 << 20, kGrowthForStep = 4 << 20;
  constexpr int64_t kSteps = 4, kMostSteps = 64;
  const int64_t held = HeldMemory::all();
  restingMemory_ = std::min(restingMemory_, held);
  const int64_t grown = held - restingMemory_;
  const float now = clock().unscaledTime();
  if (now < pausesUntil_ && grown < kGrowth) return;
  if (!roundBegan_) {
    roundBegan_ = now;
    markRound(use.L);
  }
  int64_t steps = std::min(kSteps + grown / kGrowthForStep, kMostSteps);
  for (; steps > 0 && !use.interpreter.isCollected; --steps) lua_gc(use.L, LUA_GCSTEP, 0);
  if (!use.interpreter.isCollected) return;
  restingMemory_ = held;
  pausesUntil_ = now + std::min(kPause * (now - *roundBegan_), kLongestPause);
  roundBegan_.reset();
}

void ScriptEnv::collect() {
  Use use(open());
  freeDropped();
  lua_gc(use.L, LUA_GCCOLLECT);
  freeDropped();
}

void ScriptEnv::describe(Class<ScriptEnv>& c) { c.name("ScriptEnv"); }

}  // namespace engine
