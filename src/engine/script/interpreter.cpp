#include "engine/script/interpreter.h"

#include <mutex>

#include "engine/base/main_thread.h"
#include "engine/script/class_binding.h"
#include "engine/script/conversion.h"
#include "engine/script/overloads.h"

namespace engine::script {

Interpreter* interpreter = nullptr;

namespace {

struct Dropped {
  struct Held {
    uint32_t generation;
    int place;
  };
  std::vector<Held> held;
  std::vector<Ref<Object>> objects;
  std::vector<std::shared_ptr<void>> values;
};

std::mutex droppedLock;
Dropped& dropped() {
  static auto* const lists = new Dropped;  // values may still be dropped while the program ends
  return *lists;
}

// Notes where an error comes from while its stack still stands.
int noteTrace(lua_State* L) {
  Interpreter& in = interpreterOf(L);
  const char* text = lua_type(L, 1) == LUA_TSTRING ? lua_tostring(L, 1) : nullptr;
  if (text && !in.passedError.empty() && in.passedError == text) {
    in.trace = in.passedTrace;
  } else {
    luaL_traceback(L, L, nullptr, 1);
    in.trace = lua_tostring(L, -1);
    lua_pop(L, 1);
  }
  return 1;
}

}  // namespace

// --- The interpreter ---

namespace {

int newTable(lua_State* L, const char* mode) {
  lua_newtable(L);
  if (mode) {
    lua_newtable(L);
    lua_pushstring(L, mode);
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
  }
  return luaL_ref(L, LUA_REGISTRYINDEX);
}

void finish(Interpreter& in) {
  in.ending = true;
  lua_close(in.main);
  delete &in;
  freeDropped();
}

}  // namespace

void openInterpreter() {
  static uint32_t lastGeneration = 0;
  auto* in = new Interpreter;
  lua_State* L = luaL_newstate();
  *static_cast<Interpreter**>(lua_getextraspace(L)) = in;
  in->main = in->current = L;
  in->generation = ++lastGeneration;
  interpreter = in;
  luaL_openlibs(L);
  // With the usual numbers, scripts that make 100 KB in a frame would collect for 20 ms in it,
  // where they hold 100 MB. With these a round takes longer, and the scripts grow by a tenth
  // meanwhile.
  constexpr int kWork = 4, kStep = 14;  // what a step does for each 16 bytes of its 2^14
  lua_gc(L, LUA_GCINC, 0, kWork, kStep);
  in->objects = newTable(L, "v");
  in->callables = newTable(L, "v");
  in->heldPlaces = newTable(L, nullptr);
  bindClasses(L);
  bindFunctionLists(L);
}

void closeInterpreter(Interpreter& in) {
  HookSlot::clearScripts();
  interpreter = nullptr;
  if (in.uses)
    in.closing = true;
  else
    finish(in);
}

// --- Use ---

Use::Use(Interpreter& in) : interpreter(in), L(in.current) {
  if (!onMainThread()) throw std::logic_error("scripts run on the main thread only");
  top_ = lua_gettop(L);
  ++in.uses;
  lua_checkstack(L, LUA_MINSTACK);
  lua_pushcfunction(L, noteTrace);
}

Use::~Use() {
  lua_settop(L, top_);
  if (--interpreter.uses == 0 && interpreter.closing) finish(interpreter);
}

void Use::call(int arguments, int results) {
  int status = lua_pcall(L, arguments, results, top_ + 1);
  interpreter.current = L;  // the error may have jumped out of a bound call
  if (status != LUA_OK) raise();
}

void Use::call(lua_CFunction function, int arguments, int results) {
  lua_pushcfunction(L, function);
  lua_insert(L, -1 - arguments);
  call(arguments, results);
}

void Use::raise() {
  std::string& trace = interpreter.trace;
  if (lua_type(L, -1) == LUA_TSTRING) {
    throw ScriptError(std::string(readText(L, -1)), std::move(trace));
  }
  ScriptError error("(an error that is a " + std::string(luaL_typename(L, -1)) + ")",
                    std::move(trace));
  error.value = readAny(L, -1);
  throw error;
}

// --- Errors into scripts ---

void pushException(lua_State* L) {
  auto push = [&](std::string_view mark, const std::string& text) {
    luaL_where(L, 1);
    lua_pushlstring(L, mark.data(), mark.size());
    lua_pushlstring(L, text.data(), text.size());
    lua_concat(L, 3);
  };
  try {
    throw;
  } catch (const ScriptError& error) {
    Interpreter& in = interpreterOf(L);
    if (error.value.isNone()) {
      std::string_view text = error.what();
      in.passedError = text;
      in.passedTrace = error.stack;
      lua_pushlstring(L, text.data(), text.size());
    } else {
      pushAny(L, error.value);
    }
  } catch (const NativeError& error) {
    push("", error.what());
  } catch (const std::exception& error) {
    log::exception(error);
    push(kHostException, log::textOf(error));
  } catch (...) {
    log::currentException();
    push(kHostException, "unknown");
  }
}

// --- Held values ---

HeldValue::~HeldValue() {
  std::lock_guard lock(droppedLock);
  dropped().held.push_back({generation_, place_});
}

bool HeldValue::isFunction() const { return kind_ == ScriptKind::Function; }

Interpreter* HeldValue::owner() const {
  return interpreter && interpreter->generation == generation_ ? interpreter : nullptr;
}

namespace {

// A call to a script function.
class OutgoingScriptCall final : public NativeCall {
 public:
  OutgoingScriptCall(Interpreter& in, const HeldValue& function)
      : NativeCall(in.current, 0, 0), use_(in) {
    function.push(L);
    first_ = lua_gettop(L);
  }
  void run() {
    use_.call(put_);
    count_ = lua_gettop(L) - first_ + 1;
    areResults_ = true;
  }

 private:
  Use use_;
};

}  // namespace

Call* HeldValue::begin(void* space) {
  static_assert(sizeof(OutgoingScriptCall) <= callSize);
  Interpreter* in = owner();
  return in ? new (space) OutgoingScriptCall(*in, *this) : nullptr;
}
void HeldValue::invoke(Call& call) {
  OutgoingCall out(*this);
  if (!out) return;
  Value value;
  for (int i = 0; i < call.count(); ++i) {
    call.read(i, typeOf<Value>(), &value);
    (*out).write(typeOf<Value>(), &value);
  }
  out.run();
  for (int i = 0; i < (*out).count(); ++i) {
    (*out).read(i, typeOf<Value>(), &value);
    call.write(typeOf<Value>(), &value);
  }
}
void HeldValue::run(Call& call) { static_cast<OutgoingScriptCall&>(call).run(); }
void HeldValue::end(Call& call) noexcept {
  static_cast<OutgoingScriptCall&>(call).~OutgoingScriptCall();
}

std::shared_ptr<HeldValue> hold(lua_State* L, int index) {
  Interpreter& in = interpreterOf(L);
  index = lua_absindex(L, index);
  lua_rawgeti(L, LUA_REGISTRYINDEX, in.heldPlaces);
  lua_pushvalue(L, index);
  lua_rawget(L, -2);
  int place = static_cast<int>(lua_tointeger(L, -1));
  if (place == 0) {
    lua_pushvalue(L, index);
    place = luaL_ref(L, LUA_REGISTRYINDEX);
    lua_pushvalue(L, index);
    lua_pushinteger(L, place);
    lua_rawset(L, -4);
  }
  lua_pop(L, 2);
  if (in.held.size() <= static_cast<size_t>(place)) in.held.resize(place + 1);
  // A value that was dropped but not freed yet keeps its place.
  auto held = in.held[place].value.lock();
  if (!held) {
    held = std::make_shared<HeldValue>(in, place, static_cast<ScriptKind>(lua_type(L, index)));
    in.held[place] = {held, true};
  }
  return held;
}

// --- Dropped values ---

void dropLater(Ref<Object> object) {
  std::lock_guard lock(droppedLock);
  dropped().objects.push_back(std::move(object));
}

void dropLater(std::shared_ptr<void> value) {
  std::lock_guard lock(droppedLock);
  dropped().values.push_back(std::move(value));
}

void freeDropped() {
  for (;;) {
    Dropped now;
    {
      std::lock_guard lock(droppedLock);
      std::swap(now, dropped());
    }
    if (now.held.empty() && now.objects.empty() && now.values.empty()) return;
    now.objects.clear();  // what goes with them is dropped in the next round
    now.values.clear();
    if (!interpreter) continue;
    Interpreter& in = *interpreter;
    lua_State* L = in.current;
    lua_rawgeti(L, LUA_REGISTRYINDEX, in.heldPlaces);
    for (auto [generation, place] : now.held) {
      // It may have been taken up again, or freed with an earlier note.
      if (generation != in.generation) continue;
      auto& entry = in.held[place];
      if (!entry.taken || !entry.value.expired()) continue;
      entry = {};
      lua_rawgeti(L, LUA_REGISTRYINDEX, place);
      lua_pushnil(L);
      lua_rawset(L, -3);
      luaL_unref(L, LUA_REGISTRYINDEX, place);
    }
    lua_pop(L, 1);
  }
}

}  // namespace engine::script
