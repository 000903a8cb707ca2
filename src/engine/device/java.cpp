/*
 * Carries calls between C++ and Java in both directions. Outgoing calls end at the bridge in use,
 * with the class name taken from the object's handle; calls coming in through `JavaCallback::call`
 * are posted to the dispatcher instead of running on the caller's thread.
 */
#include "engine/device/java.h"

#include "engine/device/java_stand_in.h"
#include "engine/frame/dispatcher.h"

namespace engine {
namespace {

std::atomic<JavaBridge*> bridge = nullptr;

}  // namespace

JavaBridge& JavaBridge::current() {
  // Read once, so that the test and the use see the same pointer even if `use` runs in between.
  JavaBridge* used = bridge;
  return used ? *used : javaStandIn();
}

void JavaBridge::use(JavaBridge* other) { bridge = other; }

JavaObject::JavaObject(const std::string& className)
    : handle_(JavaBridge::current()
                  .call({JavaCall::Constructor, nullptr, className, "new", {}, JavaKind::Object})
                  .as<JavaObject>()
                  .handle()) {}

JavaClass::JavaClass(const std::string& name) : JavaObject(JavaBridge::current().findClass(name)) {}

JavaObject currentActivity() { return JavaBridge::current().currentActivity(); }

JavaThreadScope::JavaThreadScope() { JavaBridge::current().attachThread(); }
JavaThreadScope::~JavaThreadScope() { JavaBridge::current().detachThread(); }

JavaValue java::call(JavaCall::Target target, const std::shared_ptr<JavaHandle>& handle,
                     const std::string& method, const JavaArguments& arguments, JavaKind result) {
  // Without a handle there is no class name to read, so the error names "null" as the class.
  if (!handle) throw JavaError("null", method, "there is no object");
  return JavaBridge::current().call(
      {target, handle.get(), handle->className, method, arguments, result});
}

JavaValue JavaValue::from(const Value& value) {
  switch (value.kind()) {
    case ValueKind::None:
      return nullptr;
    case ValueKind::Bool:
      return value.boolean();
    case ValueKind::Int32:
    case ValueKind::Uint32:
    case ValueKind::Int64:
    case ValueKind::Uint64: {
      int64_t number = value.integer();
      // The size of the number decides, not its kind: 2147483647 goes as an int, 2147483648 as a
      // long.
      if (number == static_cast<int32_t>(number)) return static_cast<int32_t>(number);
      return number;
    }
    case ValueKind::Float:
      return static_cast<float>(value.number());
    case ValueKind::Double:
      return value.number();
    case ValueKind::Text:
      return value.text();
    case ValueKind::List: {
      std::vector<std::string> texts;
      for (const Value& item : value.list()) texts.push_back(item.toText());
      return texts;
    }
    default:
      throw std::invalid_argument("Java takes texts, numbers and lists of texts");
  }
}

void JavaCallback::call(const std::shared_ptr<JavaCallback>& callback, const std::string& method,
                        JavaArguments arguments) {
  // The copied pointer keeps the callback alive until the function has run, even if Java lets go
  // of it first.
  post([callback, method, arguments = std::move(arguments)] {
    // Checked here and not when posting, as the owner may be destroyed in between. A callback made
    // without an owner always passes.
    if (callback->owner_ && !*callback->owner_) return;
    auto function = callback->methods_.find(method);
    if (function != callback->methods_.end()) function->second(arguments);
  });
}

}  // namespace engine
