// Through which the scripts reach their windows.
#pragma once

#include "engine/script/script_env.h"

namespace kvrn {

using namespace engine;

class UIManager {
 public:
  // Not there yet: it will take the functions that it calls from the globals.
  static void RegLuaGlobalFunctions(ScriptEnv*) {}

  // Whether a click is running that counts as recorded. The scripts hear of every assignment.
  static bool InInUIClickedRecording() { return _InInUIClickedRecording; }
  static void setInInUIClickedRecording(bool recording);

 private:
  static inline bool _InInUIClickedRecording = false;
};

}  // namespace kvrn
