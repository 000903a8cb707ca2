// What the files of this folder share about the interpreter.
#pragma once

#include <deque>
#include <lua.hpp>
#include <memory>
#include <vector>

#include "engine/object/description.h"
#include "engine/script/native_call.h"
#include "engine/script/overloads.h"
#include "engine/script/script_error.h"

namespace engine::script {

class HeldValue;

struct Interpreter {
  lua_State* main = nullptr;
  // Where calls go: the state on which a bound call came, else the main one. A coroutine may be
  // dead by the time of a later call.
  lua_State* current = nullptr;
  uint32_t generation = 0;
  int uses = 0;                    // C++ calls into it that have not returned
  bool closing = false;            // it ends with the last of them
  Ref<Object> closingEnvironment;  // until then, scripts may still call what it gave them
  // Only finalisers run any more, and new values get none: nothing that owns C++ values is pushed.
  bool ending = false;
  bool isCollected = false;  // the collector has ended the round that was marked last

  // Registry places of tables.
  int objects = 0;     // identity number → value, weak
  int callables = 0;   // address of a C++ function → its closure, weak
  int heldPlaces = 0;  // held value → its registry place
  struct HeldPlace {
    std::weak_ptr<HeldValue> value;
    bool taken = false;
  };
  std::vector<HeldPlace> held;  // by registry place
  std::deque<Overloads> overloads;

  std::function<void(std::string_view member)> memberOfDestroyed;

  // The script error that went through C++ last, with the trace of its origin.
  std::string passedError, passedTrace;
  std::string trace;  // of the error that ended the last protected call
};

// The open one; none before it is created and after it is closed.
extern Interpreter* interpreter;

inline Interpreter& interpreterOf(lua_State* L) {
  return **static_cast<Interpreter**>(lua_getextraspace(L));
}

void openInterpreter();
// Everything that C++ holds of it becomes inert at once; it ends when nobody uses it any more.
void closeInterpreter(Interpreter& interpreter);

// While one exists, C++ uses the interpreter's stack: the interpreter stays, and at the end the
// stack is put back. Throws on another thread than the main one.
class Use {
 public:
  explicit Use(Interpreter& interpreter);
  ~Use();
  Use(const Use&) = delete;
  Use& operator=(const Use&) = delete;

  // Calls the function below its arguments; the results take their place. Throws ScriptError.
  void call(int arguments, int results = LUA_MULTRET);
  // The same for a C function that isn't on the stack yet: for what may raise an error itself.
  void call(lua_CFunction function, int arguments, int results);
  // Throws the error value on top as a ScriptError, with the trace noted last.
  [[noreturn]] void raise();

  Interpreter& interpreter;
  lua_State* const L;

 private:
  int top_;
};

// Turns the exception being handled into an error value on the stack.
void pushException(lua_State* L);

// The body of a C function that the interpreter calls; answers the number of results. An error is
// raised only once nothing is left to destroy, as the interpreter jumps out.
template <class Body>
int guardedCall(lua_State* L, const Body& body) {
  static_assert(std::is_trivially_destructible_v<Body>);
  Interpreter& interpreter = interpreterOf(L);
  lua_State* before = std::exchange(interpreter.current, L);
  int results;
  try {
    results = body();
  } catch (...) {
    pushException(L);
    results = -1;
  }
  interpreter.current = before;
  return results >= 0 ? results : lua_error(L);
}

// --- Values that C++ holds ---

class HeldValue final : public ScriptValue {
 public:
  HeldValue(const Interpreter& interpreter, int place, ScriptKind kind)
      : generation_(interpreter.generation), place_(place), kind_(kind) {}
  ~HeldValue() override;

  bool isFunction() const override;
  void invoke(Call& call) override;
  ScriptKind kind() const { return kind_; }
  // The interpreter it belongs to; none once that is closed.
  Interpreter* owner() const;
  void push(lua_State* L) const { lua_rawgeti(L, LUA_REGISTRYINDEX, place_); }

 private:
  Call* begin(void* space) override;
  void run(Call& call) override;
  void end(Call& call) noexcept override;

  uint32_t generation_;
  int place_;
  ScriptKind kind_;
};

// All holders of one value share one HeldValue.
std::shared_ptr<HeldValue> hold(lua_State* L, int index);

// --- What finalisers and other threads let go, until the main thread frees it ---

void dropLater(Ref<Object> object);
void dropLater(std::shared_ptr<void> value);
void freeDropped();

}  // namespace engine::script
