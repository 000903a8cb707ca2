// One call between C++ and somebody who knows it by name only: a script, an animation event, a
// message. Values go in, a body runs, values come out.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/object/type_info.h"

namespace engine {

// A value that can't become what the other side asks for.
class WrongValue : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

class Call {
 public:
  // What comes in, counted from 0: the arguments of a call into C++, the results of a call out.
  // Missing ones read as none.
  virtual int count() const = 0;
  virtual bool isNone(int i) = 0;
  virtual bool boolean(int i) = 0;  // none is false
  virtual int64_t integer(int i) = 0;
  virtual double number(int i) = 0;
  virtual std::string_view text(int i) = 0;  // valid until the call ends; none is ""
  virtual Object* object(int i, const ClassInfo& kind) = 0;  // null for none and destroyed ones
  virtual void read(int i, const TypeInfo& type, void* place) = 0;

  // What goes out, in order.
  virtual void putNone() = 0;
  virtual void put(bool value) = 0;
  virtual void put(int64_t value) = 0;
  virtual void put(double value) = 0;
  virtual void put(std::string_view value) = 0;
  virtual void put(Object* object) = 0;
  virtual void write(const TypeInfo& type, const void* place) = 0;

 protected:
  ~Call() = default;
};

class ScriptValue;

// A function that both sides can hold. Equal are only references to the same one.
class Callable {
 public:
  virtual ~Callable() = default;
  // Runs a C++ function: reads its arguments from the call and puts its results.
  virtual void invoke(Call& call) = 0;
  // What the scripts made, none for a C++ function.
  virtual ScriptValue* script() { return nullptr; }
};

// A function, table or other value of the scripts that C++ holds. All holders of one share one
// ScriptValue. Once its interpreter is closed it is inert.
class ScriptValue : public Callable {
 public:
  ScriptValue* script() final { return this; }
  virtual bool isFunction() const = 0;

 protected:
  static constexpr size_t callSize = 128;

 private:
  friend class OutgoingCall;
  // Makes the call's object in `space`; none when inert.
  virtual Call* begin(void* space) = 0;
  virtual void run(Call& call) = 0;
  virtual void end(Call& call) noexcept = 0;
};

// A call to a script function: put the arguments, run, read the results.
class OutgoingCall {
 public:
  explicit OutgoingCall(ScriptValue& function)
      : function_(function), call_(function.begin(space_)) {}
  ~OutgoingCall() {
    if (call_) function_.end(*call_);
  }
  OutgoingCall(const OutgoingCall&) = delete;
  OutgoingCall& operator=(const OutgoingCall&) = delete;

  // False when the interpreter is closed: nothing runs, and the answer is a neutral one.
  explicit operator bool() const { return call_ != nullptr; }
  Call& operator*() { return *call_; }
  void run() { function_.run(*call_); }

 private:
  ScriptValue& function_;
  alignas(16) std::byte space_[ScriptValue::callSize];
  Call* call_;
};

}  // namespace engine
