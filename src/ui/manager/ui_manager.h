// Through which the scripts reach their windows.
#pragma once

#include "engine/script/script_env.h"

namespace engine {
class SceneObject;
}

namespace kvrn {

using namespace engine;

class UIManager {
 public:
  // Not there yet: it will take the functions that it calls from the globals.
  static void RegLuaGlobalFunctions(ScriptEnv*) {}

  // Whether a click is running that counts as recorded. The scripts hear of every assignment.
  static bool InInUIClickedRecording() { return _InInUIClickedRecording; }
  static void setInInUIClickedRecording(bool recording);

  // Of an object that has been destroyed, or that there never was.
  static bool Motor_CheckGameObjectHasBeenDestoryed(const Value& object) { return object.isNone(); }
  // All canvases of the object and below it, those of inactive ones too.
  static void Motor_SetCanvasEnable(SceneObject* object, bool enable);

 private:
  static inline bool _InInUIClickedRecording = false;
};

}  // namespace kvrn
