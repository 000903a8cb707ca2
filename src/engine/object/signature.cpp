/*
 * Carries a call from C++ out to a function known only at run time, whether it belongs to the
 * scripts or is another Callable. callOut() puts the arguments that go in, runs the function and
 * leaves readResults() to write the result and the out values into the caller's places. The
 * CallShape steers both directions.
 */
#include "engine/object/signature.h"

#include "engine/object/description.h"
#include "engine/object/local_call.h"

namespace engine::signature {

std::string readString(Call& call, int i) { return std::string(call.text(i)); }

namespace {

// What can't be none, and so needs an answer where one is promised.
bool needsValue(const TypeInfo& type) {
  return (type.kind >= TypeKind::Integer && type.kind <= TypeKind::Double) ||
         type.kind == TypeKind::Enum || type.kind == TypeKind::Struct;
}

void putArgument(Call& call, const ParameterInfo& parameter, void* place) {
  // A view's type() names std::string while its place holds a std::string_view, so write() would
  // misread it; views must be caught first.
  if (parameter.isView)
    call.put(*static_cast<std::string_view*>(place));
  else if (parameter.isPointer)
    call.put(static_cast<Object*>(place));
  else
    call.write(parameter.type(), place);
}

void readResult(Call& call, int i, const ParameterInfo& parameter, void* place) {
  const TypeInfo& type = parameter.type();
  if (parameter.isPointer)
    *static_cast<Object**>(place) = call.object(i, type.described());
  else
    call.read(i, type, place);
}

void readResults(Call& call, const CallShape& shape, bool strict, void* const* places,
                 void* result) {
  // Counts the values that came back, not the parameters: with a result, a passed int and a T&,
  // the T& is value 1.
  int next = 0;
  if (result) {
    if (strict && needsValue(shape.result.type()) && call.isNone(0)) {
      throw WrongValue("the function answered nothing");
    }
    readResult(call, next++, shape.result, result);
  }
  for (int i = 0; i < shape.count; ++i) {
    const ParameterInfo& parameter = shape.parameters[i];
    // What was passed as well stays as it was when nothing comes back.
    bool isKept = parameter.in && next >= call.count();
    if (parameter.out && !isKept) readResult(call, next++, parameter, places[i]);
  }
}

}  // namespace

void callOut(const std::shared_ptr<Callable>& function, const CallShape& shape, bool strict,
             void* const* places, void* result) {
  // An own share keeps the function alive when the call itself replaces the callback it came from.
  auto running = function;
  auto putAll = [&](Call& call) {
    for (int i = 0; i < shape.count; ++i) {
      if (shape.parameters[i].in) putArgument(call, shape.parameters[i], places[i]);
    }
  };
  if (ScriptValue* script = running->script()) {
    OutgoingCall out(*script);
    if (!out) return;
    putAll(*out);
    out.run();
    readResults(*out, shape, strict, places, result);
  } else {
    LocalCall arguments;
    putAll(arguments);
    LocalCall call(arguments.results());
    running->invoke(call);
    LocalCall results(call.results());
    readResults(results, shape, strict, places, result);
  }
}

}  // namespace engine::signature
