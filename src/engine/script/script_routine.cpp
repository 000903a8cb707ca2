/*
 * Turns a script function into a routine body that runs as a Lua thread. The first step creates
 * the thread and moves the function onto it; later steps push that same thread and resume it with
 * what the finished wait has brought. What the script yields becomes the next wait, and when the
 * function returns, the step answers null. An error in the thread is raised again in C++ with the
 * thread's own trace.
 */
#include "engine/script/script_routine.h"

#include "engine/script/conversion.h"

namespace engine {

using namespace script;

namespace {

class ScriptRoutine final : public RoutineBody {
 public:
  explicit ScriptRoutine(const ScriptFunction& function) : function_(function.callable()) {}

  Ref<Waitable> step(Waitable* done) override {
    auto* held = static_cast<HeldValue*>((thread_ ? thread_ : function_)->script());
    Interpreter* in = held->owner();
    if (!in) return nullptr;  // nobody is left to go on
    Use use(*in);
    held->push(use.L);
    if (!thread_) {
      lua_State* thread = lua_newthread(use.L);
      thread_ = hold(use.L, -1);
      // The function must be on top to be moved, so the thread goes below it and is all that
      // remains here.
      lua_insert(use.L, -2);
      lua_xmove(use.L, thread, 1);
    }
    return resume(use, lua_tothread(use.L, -1), done);
  }

 private:
  Ref<Waitable> resume(Use& use, lua_State* thread, Waitable* done) {
    int yielded = 0;
    int status = lua_resume(thread, use.L, done ? pushResult(thread, *done) : 0, &yielded);
    use.interpreter.current = use.L;  // an error may have jumped out of a bound call
    if (status == LUA_OK) return nullptr;
    if (status != LUA_YIELD) {
      luaL_traceback(use.L, thread, nullptr, 0);
      use.interpreter.trace = readText(use.L, -1);
      lua_xmove(thread, use.L, 1);
      use.raise();
    }
    // After yield(a, b) `yielded` is 2, and -2 is the place of a: only the first value counts.
    Ref<Waitable> wait = yielded ? readWait(thread, -yielded) : nextFrame();
    lua_pop(thread, yielded);
    return wait;
  }

  // What `coroutine.yield` answers.
  static int pushResult(lua_State* thread, Waitable& done) {
    try {
      pushAny(thread, done.result());
      return 1;
    } catch (const std::exception& error) {
      lua_pushnil(thread);
      lua_pushstring(thread, error.what());
      return 2;
    }
  }

  static Ref<Waitable> readWait(lua_State* thread, int index) {
    if (lua_isnil(thread, index)) return nextFrame();
    if (auto* box = boxAt<ObjectBox>(thread, index)) {
      if (auto* wait = cast<Waitable>(box->object)) return wait;
      if (!box->object) return nextFrame();
    }
    Routine nested;
    read(thread, index, typeOf<Routine>(), &nested);
    return startNested(std::move(nested));
  }

  std::shared_ptr<Callable> function_, thread_;
};

}  // namespace

Routine makeRoutine(const ScriptFunction& function) {
  return Routine(std::make_unique<ScriptRoutine>(function));
}

}  // namespace engine
