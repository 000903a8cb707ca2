// The component that runs the routines of code that has no component of its own.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class CoroutineStarter : public Component {
 public:
  static void describe(Class<CoroutineStarter>& c);

  // Looked for once, at the first call: the first scene brings it along.
  static CoroutineStarter* Instance();
  // It has been found, and lives.
  static bool IsExist() { return _instance != nullptr; }

  void onCreated() override;

 private:
  static inline Ref<CoroutineStarter> _instance;
  static inline bool _initialized = false;
};

}  // namespace kvrn
