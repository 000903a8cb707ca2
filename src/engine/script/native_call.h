// A call from a script into C++, and the C++ functions that take their arguments raw.
#pragma once

#include "engine/object/callback.h"
#include "engine/object/value.h"

struct lua_State;

namespace engine {

// What a value is to the interpreter.
enum class ScriptKind : int8_t {
  None = -1,
  Nil,
  Boolean,
  LightUserdata,
  Number,
  String,
  Table,
  Function,
  Userdata,  // objects, vectors, lists
  Thread,
};

// "LUA_TSTRING" and the like.
std::string_view nameOf(ScriptKind kind);

// What C++ throws to raise a plain script error, such as a wrong argument. Any other exception
// becomes a marked one; see script_error.h.
class NativeError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Values on the interpreter's stack as a Call: the arguments of a script's call into C++, or the
// results of a call out.
class NativeCall : public Call {
 public:
  // `count` values from stack place `first` on.
  NativeCall(lua_State* state, int first, int count) : L(state), first_(first), count_(count) {}

  int count() const override { return count_; }
  ScriptKind kind(int i) const;
  bool isNone(int i) override;
  bool boolean(int i) override;
  int64_t integer(int i) override;
  double number(int i) override;
  std::string_view text(int i) override;
  Object* object(int i, const ClassInfo& kind) override;
  void read(int i, const TypeInfo& type, void* place) override;
  // Where none is an error and not 0.
  int64_t neededInteger(int i);
  double neededNumber(int i);

  // One of the values that the function was made with, counted from 0, as value 0 of a call.
  NativeCall upvalue(int i) const;

  void putNone() override;
  void put(bool value) override;
  void put(int64_t value) override;
  void put(double value) override;
  void put(std::string_view value) override;
  void put(Object* object) override;
  void write(const TypeInfo& type, const void* place) override;
  int putCount() const { return put_; }

  lua_State* const L;
  std::string_view property;  // the one that it sets, for error texts

 protected:
  // Says that value i doesn't fit.
  [[noreturn]] void refuse(int i, const std::string& reason) const;
  int at(int i) const { return first_ + i; }
  template <class Read>
  auto checked(int i, const Read& read) const;

  int first_;
  int count_;
  int put_ = 0;
  bool areResults_ = false;  // of a script function
};

using NativeFunction = void (*)(NativeCall& call);

}  // namespace engine
