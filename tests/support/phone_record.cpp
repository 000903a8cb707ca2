/*
 * Turns calls to Java, and some requests to the device and the frame loop, into texts in one
 * EventLog. The constructor puts its own functions into places that the whole process shares, and
 * the destructor clears them, so two records must not overlap. The EventLog has to outlive the
 * PhoneRecord, since the functions refer to it.
 */
#include "support/phone_record.h"

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/frame/frame.h"

using namespace engine;

namespace {

// The function set as quitHeard captures nothing, so it finds the record here.
EventLog* quitRecord = nullptr;

std::string textOf(const JavaValue& value) {
  // std::visit needs an overload for each kind that the variant can hold. The endings keep numbers
  // of different types apart: 2 is an int32_t, 2L an int64_t, 0.5f a float and 0.5 a double.
  struct Writer {
    std::string operator()(std::monostate) { return "null"; }
    std::string operator()(const std::string& text) { return "\"" + text + "\""; }
    std::string operator()(int32_t number) { return std::to_string(number); }
    std::string operator()(int64_t number) { return std::to_string(number) + "L"; }
    std::string operator()(float number) { return numberText(number) + "f"; }
    std::string operator()(double number) { return numberText(number); }
    std::string operator()(bool value) { return value ? "true" : "false"; }
    // Texts in a list get no quotes: "a" and "b" become [a, b].
    std::string operator()(const std::vector<std::string>& texts) {
      return "[" + join(texts, ", ") + "]";
    }
    std::string operator()(const JavaObject& object) {
      return object ? object.handle()->className : "null";
    }
    std::string operator()(const std::shared_ptr<JavaCallback>& callback) {
      return callback->interfaceName;
    }
  };
  return std::visit(Writer(), static_cast<const JavaValue::variant&>(value));
}

}  // namespace

std::string textOf(const JavaCall& call) {
  // Fields are written without parentheses, which tells them from calls without arguments.
  if (call.target == JavaCall::StaticField) return call.className + "." + call.method;
  if (call.target == JavaCall::InstanceField) return call.className + "->" + call.method;
  std::vector<std::string> arguments;
  for (const JavaValue& value : call.arguments) arguments.push_back(textOf(value));
  std::string name = call.target == JavaCall::Constructor ? "new " + call.className
                     : call.target == JavaCall::Static    ? call.className + "." + call.method
                                                          : call.className + "->" + call.method;
  return name + "(" + join(arguments, ", ") + ")";
}

PhoneRecord::PhoneRecord(EventLog& record) : openWith_(Device::openWith) {
  javaStandIn().listen([&](const JavaCall& call) { record.add(textOf(call)); },
                       [&](bool attached) { record.add(attached ? "attach" : "detach"); });
  Device::openWith = [&](const std::string& address) { record.add("open " + address); };
  Device::vibrateWith = [&] { record.add("vibrate"); };
  quitRecord = &record;
  FrameLoop::quitHeard = [] { quitRecord->add("quit"); };
}

PhoneRecord::~PhoneRecord() {
  javaStandIn().listen({}, {});
  // openWith gets back what the constructor found there. The other two get fixed values, whatever
  // they held before. quitRecord may keep its old pointer, because nothing here reads it once
  // quitHeard is null.
  Device::openWith = openWith_;
  Device::vibrateWith = [] {};
  FrameLoop::quitHeard = nullptr;
}
