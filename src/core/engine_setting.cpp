#include "core/engine_setting.h"

#include "core/logger.h"
#include "engine/object/asset.h"

namespace kvrn {

void EngineSetting::DestroyObject(Object* object, bool allowDestroyAssets) {
  if (!allowDestroyAssets && cast<Asset>(object)) {
    return D::LogError("Destroying assets is not permitted: " + object->toText(), object);
  }
  destroyNow(object);
}

void EngineSetting::describe(Class<EngineSetting>& c) {
  c.name("EngineSetting");
  c.field<&EngineSetting::eDefaultFPS>("eDefaultFPS");
  c.field<&EngineSetting::s_MaxUnimportantEffectCount>("s_MaxUnimportantEffectCount");
  c.field<&EngineSetting::s_SoundMaxDistance>("s_SoundMaxDistance");
  c.field<&EngineSetting::s_WorldSoundMaxDistance>("s_WorldSoundMaxDistance");

  // Scripts know the switches by two names.
  c.field<&EngineSetting::s_EnableFPSLimit>("s_EnableFPSLimit");
  c.field<&EngineSetting::s_EnableFPSLimit>("EnableFPSLimit");
  c.field<&EngineSetting::s_EnableFxEffectSkip>("s_EnableFxEffectSkip");
  c.field<&EngineSetting::s_EnableFxEffectSkip>("EnableFxEffectSkip");
  c.field<&EngineSetting::s_EnableSendReport>("s_EnableSendReport");
  c.field<&EngineSetting::s_EnableSendReport>("EnableSendReport");
  c.field<&EngineSetting::s_SafeWWWEnabled>("s_SafeWWWEnabled");
  c.field<&EngineSetting::s_SafeWWWEnabled>("SafeWWWEnabled");
  c.field<&EngineSetting::s_SafeBundleLoadEnabled>("s_SafeBundleLoadEnabled");
  c.field<&EngineSetting::s_SafeBundleLoadEnabled>("SafeBundleLoadEnabled");
  c.field<&EngineSetting::s_AntialiasingEnabled>("s_AntialiasingEnabled");
  c.field<&EngineSetting::s_AntialiasingEnabled>("AntialiasingEnabled");
  c.field<&EngineSetting::s_EnableShowSysInfo>("s_EnableShowSysInfo");
  c.field<&EngineSetting::s_EnableShowSysInfo>("EnableShowSysInfo");

  c.method<&EngineSetting::DestroyObject>("DestroyObject").defaults({false});
}

}  // namespace kvrn
