// How the engine layer is to behave. Scripts may change all of it at run time.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

struct EngineSetting {
  static void describe(Class<EngineSetting>& c);

  static inline int32_t eDefaultFPS = 30;  // of the frame limiter, 60 at most
  static inline bool s_EnableFPSLimit = false;

  // An unimportant effect plays only while fewer than so many do.
  static inline bool s_EnableFxEffectSkip = true;
  static inline int32_t s_MaxUnimportantEffectCount = 200;

  // Sounds further away from the camera may be left out.
  static inline float s_SoundMaxDistance = 4;
  static inline float s_WorldSoundMaxDistance = 10;

  // Uploads wait one more frame before they read the answer.
  static inline bool s_SafeWWWEnabled = true;

  // Known to the scripts alone.
  static inline bool s_EnableSendReport = true;
  static inline bool s_SafeBundleLoadEnabled = false;
  static inline bool s_AntialiasingEnabled = false;
  static inline bool s_EnableShowSysInfo = false;

  // At once, not at the end of the frame. Assets are shared: they go only when that is allowed.
  static void DestroyObject(Object* object, bool allowDestroyAssets);
};

}  // namespace kvrn
