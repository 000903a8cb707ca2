// Shows the picture of a web address in the image beside it.
#pragma once

#include "engine/render/shader_values.h"
#include "engine/scene/component.h"

namespace engine {
class Failure;
class Image;
class Material;
class Texture;
}  // namespace engine

namespace kvrn {

using namespace engine;

class WebTextureImage : public Component {
 public:
  static void describe(Class<WebTextureImage>& c);
  WebTextureImage();

  static inline const int32_t MainTex = ShaderProperty("_MainTex").id;

  // The action hears whether the picture is shown; nothing when the load was cancelled, nor for the
  // address that stands here already. Without an address, the texture goes and the look stays.
  void LoadWebTexture(const std::string& url, bool addToLRU, bool cacheToDisk,
                      const std::string& playfabKey, const Callback<void(bool shown)>& action);
  // Back to the look of before the first picture.
  void CleanMaterialAndImage();

  void onCreated() override { Initialize(); }
  void onDisabled() override;
  void onReleased() override;

 private:
  void Initialize();
  void SetMaterialImage(const std::string& newImageURL);
  void show(const Ref<Texture>& texture, bool isLatest);
  void fail(const Failure& error);
  bool isShown() const;
  void SpawnMaterial();
  void DestroyMaterial();
  void WritePlayFabEvent(const std::string& url, const Failure& e);

  Ref<Image> _image;
  bool _isInLoopList = false;  // its row is used again for others
  Ref<Material> _backupMaterial, _spawnMaterial;
  std::string _imageURL;    // shown, or being loaded
  const std::string _guid;  // owns the texture
  Callback<void(bool)> _action;
  bool _addToLRU = true;
  bool _cacheToDisk = false;
  std::string _playfabKey;
};

}  // namespace kvrn
