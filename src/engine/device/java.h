// Calls to the Java side of the device.
//
//   JavaClass utility("com.halcyra.tools.Utility");
//   int network = utility.callStatic<int32_t>("GetNetworkInfo");
//   JavaClass("com.halcyra.Shop").callStatic("register", {id, 0.99f});
//
// The C++ type of an argument and of the result is part of a call: Java looks its methods up by
// them. Calls work on every thread. Arguments and results are never logged: passwords and tokens
// pass here.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "engine/object/value.h"

namespace engine {

// A Java exception, or a class or method that doesn't exist. The bridge lets all of them through.
class JavaError : public std::runtime_error {
 public:
  JavaError(std::string className, std::string method, std::string message)
      : std::runtime_error(className + "." + method + ": " + message),
        className(std::move(className)),
        method(std::move(method)),
        message(std::move(message)) {}
  std::string className, method, message;
};

// What the device holds for us; the bridge derives from it.
struct JavaHandle {
  explicit JavaHandle(std::string className) : className(std::move(className)) { ++open; }
  virtual ~JavaHandle() { --open; }
  JavaHandle(const JavaHandle&) = delete;

  const std::string className;
  static inline std::atomic<int> open = 0;  // how many there are
};

class JavaCallback;
class JavaValue;
using JavaArguments = std::vector<JavaValue>;

// An object on the Java side, or null. The last copy releases it.
class JavaObject {
 public:
  JavaObject() = default;
  explicit JavaObject(std::shared_ptr<JavaHandle> handle) : handle_(std::move(handle)) {}
  // A new one, made without arguments.
  explicit JavaObject(const std::string& className);

  explicit operator bool() const { return handle_ != nullptr; }
  const std::shared_ptr<JavaHandle>& handle() const { return handle_; }

  // Results: void, std::string (null is ""), std::optional<std::string>, int32_t, int64_t, float,
  // bool and JavaObject. Fields hold an int32_t or a JavaObject.
  template <class R = void>
  R call(const std::string& method) const;
  template <class R = void>
  R call(const std::string& method, const JavaArguments& arguments) const;
  template <class R = void>
  R callStatic(const std::string& method) const;
  template <class R = void>
  R callStatic(const std::string& method, const JavaArguments& arguments) const;
  template <class R>
  R field(const std::string& name) const;
  template <class R>
  R staticField(const std::string& name) const;

 protected:
  std::shared_ptr<JavaHandle> handle_;
};

class JavaClass : public JavaObject {
 public:
  explicit JavaClass(const std::string& name);
};

// The part of the application that Android shows.
JavaObject currentActivity();

class JavaValue
    : public std::variant<std::monostate, std::string, int32_t, int64_t, float, double, bool,
                          std::vector<std::string>, JavaObject, std::shared_ptr<JavaCallback>> {
 public:
  using variant::variant;
  JavaValue(std::nullptr_t) {}
  JavaValue(const std::optional<std::string>& text) {
    if (text) emplace<std::string>(*text);
  }
  // From a script or a list of any values: whole numbers are Java ints when they fit.
  static JavaValue from(const Value& value);

  // Throws std::invalid_argument for a value of another kind.
  template <class T>
  T as() const {
    if constexpr (std::is_same_v<T, std::optional<std::string>>) {
      if (std::holds_alternative<std::monostate>(*this)) return {};
      return as<std::string>();
    } else {
      constexpr bool canBeNull = std::is_same_v<T, std::string> || std::is_same_v<T, JavaObject>;
      if (canBeNull && std::holds_alternative<std::monostate>(*this)) return T();
      if (auto held = std::get_if<T>(this)) return *held;
      throw std::invalid_argument("a Java value of another kind");
    }
  }
};

// An object that Java calls, as an implementation of one of its interfaces. It may do so on any
// thread, as long as it likes: the functions run on the main thread, in the next dispatcher pass,
// and no more once the owner has been destroyed.
class JavaCallback {
 public:
  using Function = std::function<void(const JavaArguments&)>;

  JavaCallback(std::string interfaceName, std::map<std::string, Function> methods)
      : interfaceName(std::move(interfaceName)), methods_(std::move(methods)) {}
  JavaCallback(std::string interfaceName, std::map<std::string, Function> methods, Object* owner)
      : JavaCallback(std::move(interfaceName), std::move(methods)) {
    owner_ = owner;
  }

  // For the Java side.
  static void call(const std::shared_ptr<JavaCallback>& callback, const std::string& method,
                   JavaArguments arguments);

  const std::string interfaceName;

 private:
  std::map<std::string, Function> methods_;
  std::optional<Ref<Object>> owner_;
};

// Keeps a worker thread known to Java for its lifetime. Threads without it are made known for each
// call.
class JavaThreadScope {
 public:
  JavaThreadScope();
  ~JavaThreadScope();
  JavaThreadScope(const JavaThreadScope&) = delete;
};

// --- What lies behind: Java itself, or its stand-in ---

enum class JavaKind { None, Text, Int, Long, Float, Bool, Object };

struct JavaCall {
  enum Target { Constructor, Static, Instance, StaticField, InstanceField };

  Target target;
  const JavaHandle* handle;  // none for a constructor
  std::string className;
  std::string method;  // or the field
  JavaArguments arguments;
  JavaKind result;
};

class JavaBridge {
 public:
  virtual ~JavaBridge() = default;
  virtual std::shared_ptr<JavaHandle> findClass(const std::string& name) = 0;
  virtual JavaValue call(const JavaCall& call) = 0;
  virtual JavaObject currentActivity() = 0;
  virtual void attachThread() = 0;
  virtual void detachThread() = 0;

  // The one in use; the stand-in until the device gives another.
  static JavaBridge& current();
  static void use(JavaBridge* bridge);
};

// --- How a typed call is made ---

namespace java {

template <class R>
constexpr JavaKind kindOf() {
  if constexpr (std::is_void_v<R>)
    return JavaKind::None;
  else if constexpr (std::is_same_v<R, int32_t>)
    return JavaKind::Int;
  else if constexpr (std::is_same_v<R, int64_t>)
    return JavaKind::Long;
  else if constexpr (std::is_same_v<R, float>)
    return JavaKind::Float;
  else if constexpr (std::is_same_v<R, bool>)
    return JavaKind::Bool;
  else if constexpr (std::is_same_v<R, JavaObject>)
    return JavaKind::Object;
  else
    return JavaKind::Text;
}

// Throws JavaError for a null handle, too.
JavaValue call(JavaCall::Target target, const std::shared_ptr<JavaHandle>& handle,
               const std::string& method, const JavaArguments& arguments, JavaKind result);

template <class R>
R typed(const JavaValue& value) {
  if constexpr (!std::is_void_v<R>) return value.as<R>();
}

}  // namespace java

template <class R>
R JavaObject::call(const std::string& method) const {
  return call<R>(method, JavaArguments());
}
template <class R>
R JavaObject::callStatic(const std::string& method) const {
  return callStatic<R>(method, JavaArguments());
}
template <class R>
R JavaObject::call(const std::string& method, const JavaArguments& arguments) const {
  return java::typed<R>(
      java::call(JavaCall::Instance, handle_, method, arguments, java::kindOf<R>()));
}
template <class R>
R JavaObject::callStatic(const std::string& method, const JavaArguments& arguments) const {
  return java::typed<R>(
      java::call(JavaCall::Static, handle_, method, arguments, java::kindOf<R>()));
}
template <class R>
R JavaObject::field(const std::string& name) const {
  return java::typed<R>(java::call(JavaCall::InstanceField, handle_, name, {}, java::kindOf<R>()));
}
template <class R>
R JavaObject::staticField(const std::string& name) const {
  return java::typed<R>(java::call(JavaCall::StaticField, handle_, name, {}, java::kindOf<R>()));
}

}  // namespace engine
