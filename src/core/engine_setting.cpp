/*
 * Checks requests to destroy an object, and publishes the engine's switches and limits.
 * DestroyObject turns away assets that the caller didn't allow, then whatever is neither an asset
 * nor tied to a scene object, and passes the rest to destroyNow.
 */
#include "core/engine_setting.h"

#include "core/logger.h"
#include "engine/object/asset.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void EngineSetting::DestroyObject(Object* object, bool allowDestroyAssets) {
  // Comes before the general check, so that a refused asset gets its own message.
  if (!allowDestroyAssets && cast<Asset>(object)) {
    return D::LogError("Destroying assets is not permitted: " + object->toText(), object);
  }
  // Managers and records stay: the client relies on them.
  if (object && !sceneObjectOf(object) && !cast<Asset>(object)) {
    return D::LogError(object->toText() + " can't be destroyed", object);
  }
  destroyNow(object);
}

void EngineSetting::describe(Class<EngineSetting>& c) {
  c.name("EngineSetting");
  c.fields<&EngineSetting::eDefaultFPS, &EngineSetting::s_MaxUnimportantEffectCount,
           &EngineSetting::s_SoundMaxDistance, &EngineSetting::s_WorldSoundMaxDistance>();

  // Scripts know the switches by two names.
  c.field<&EngineSetting::s_EnableFPSLimit>();
  // Both names lead to the same variable, so a value set under one is seen under the other.
  c.field<&EngineSetting::s_EnableFPSLimit>("EnableFPSLimit");
  c.field<&EngineSetting::s_EnableFxEffectSkip>();
  c.field<&EngineSetting::s_EnableFxEffectSkip>("EnableFxEffectSkip");
  c.field<&EngineSetting::s_EnableSendReport>();
  c.field<&EngineSetting::s_EnableSendReport>("EnableSendReport");
  c.field<&EngineSetting::s_SafeWWWEnabled>();
  c.field<&EngineSetting::s_SafeWWWEnabled>("SafeWWWEnabled");
  c.field<&EngineSetting::s_SafeBundleLoadEnabled>();
  c.field<&EngineSetting::s_SafeBundleLoadEnabled>("SafeBundleLoadEnabled");
  c.field<&EngineSetting::s_AntialiasingEnabled>();
  c.field<&EngineSetting::s_AntialiasingEnabled>("AntialiasingEnabled");
  c.field<&EngineSetting::s_EnableShowSysInfo>();
  c.field<&EngineSetting::s_EnableShowSysInfo>("EnableShowSysInfo");

  // A script that passes only the object gets false for allowDestroyAssets, so assets are refused
  // unless it asks for them.
  c.method<&EngineSetting::DestroyObject>().defaults({false});
}

}  // namespace kvrn
