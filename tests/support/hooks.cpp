/*
 * Sets a replacement on the hook of each method and accessor, calls it, and names those that never
 * reached the replacement's begin().
 */
#include "support/hooks.h"

#include "engine/object/local_call.h"

namespace {

using namespace engine;

// A replacement that notes the call and answers a neutral value.
struct Replacement : ScriptValue {
  bool ran = false;

  bool isFunction() const override { return true; }
  void invoke(Call&) override {}
  Call* begin(void*) override {
    ran = true;
    return nullptr;
  }
  void run(Call&) override {}
  void end(Call&) noexcept override {}
};

}  // namespace

std::vector<std::string> methodsWithoutHook(const ClassInfo& kind, void* self) {
  std::vector<std::string> names;
  for (auto* methods : {&kind.methods(), &kind.accessors()}) {
    for (const MethodInfo& method : *methods) {
      // A new one for each method, so that `ran` starts as false.
      auto replacement = std::make_shared<Replacement>();
      if (method.hook) {
        method.hook->set(replacement);
        // One empty value for each parameter; the arguments don't matter when the replacement
        // takes over.
        LocalCall call(std::vector<Value>(method.parameterCount));
        method(self, call);
        method.hook->clear();
      }
      // This names a method without a hook too, which was never called.
      if (!replacement->ran) names.emplace_back(method.name);
    }
  }
  return names;
}
