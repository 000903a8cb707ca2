// Lists everything that the content's bundles hold, and loads any of it by its name.
#pragma once

#include "core/singleton.h"
#include "engine/script/script_value.h"

namespace kvrn {

class QAResourceLoadManager final : public Object, public Singleton<QAResourceLoadManager> {
 public:
  static void describe(Class<QAResourceLoadManager>& c);

  // Each is loaded by the UI manager's operation of that name: "Motor_LoadSprite".
  enum class ResType : int32_t {
    Material,
    Prefab,
    Sprite,
    Texture,
    AnimationClip,
    AudioClip,
    AudioMixer,
    Font,
    Mesh,
    PhysicMaterial,
    Shader,
    VideoClip,
    RuntimeAnimatorController,
    TextAsset,
    None  // can't be loaded here
  };

  // The names, counted from 1. Throws when the content doesn't come from bundles.
  ScriptTable GetSupportResources() const;
  // Calls back with none when the asset can't be had.
  void LoadResource(const std::string& assetName, const Value& owner,
                    const ScriptFunction& action) const;
  void UnLoadResource(const std::string& assetName, const Value& owner) const;

  static ResType GetResourceType(std::string_view assetName);

 private:
  static bool IsSupportExtension(std::string_view assetName) {
    return GetResourceType(assetName) != ResType::None;
  }
};

}  // namespace kvrn
