#include "net/http/web_texture_image.h"

#include "core/logger.h"
#include "engine/base/hash.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/textures/texture.h"
#include "engine/widgets/loop_list.h"
#include "net/http/web_texture_manager.h"
#include "platform/event_post_manager.h"
#include "resources/resource_exceptions.h"
#include "ui/controls/key_info.h"

namespace kvrn {

namespace {

// Also of a texture that has gone.
ObjectId pictureOf(const Material& material) {
  auto* value = material.find(WebTextureImage::MainTex);
  auto* picture = value ? std::get_if<TextureValue>(value) : nullptr;
  return picture ? picture->texture.id() : 0;
}

}  // namespace

WebTextureImage::WebTextureImage() : _guid("WebTextureImage_" + newGuid()) {}

void WebTextureImage::Initialize() {
  if (!_image) _image = object().get<Image>();
  if (object().getAbove<LoopList>(Search::InactiveToo, false)) _isInLoopList = true;
}

void WebTextureImage::LoadWebTexture(const std::string& url, bool addToLRU, bool cacheToDisk,
                                     const std::string& playfabKey,
                                     const Callback<void(bool)>& action) {
  Initialize();
  // Something else was put on the image since: the picture isn't shown any more.
  if (_spawnMaterial && !isShown()) CleanMaterialAndImage();
  _addToLRU = addToLRU;
  _cacheToDisk = cacheToDisk;
  _playfabKey = playfabKey;
  _action = action;
  SetMaterialImage(url);
}

void WebTextureImage::SetMaterialImage(const std::string& newImageURL) {
  if (newImageURL == _imageURL) {
    // Whatever the object was to show in between doesn't count any more.
    if (!_imageURL.empty()) LatestRequest(object(), _imageURL);
    return;
  }
  const std::string old = std::exchange(_imageURL, newImageURL);
  if (!old.empty()) {
    D::guarded([&] { WebTextureManager::Instance()->DestroyWWWTexture(old, _guid); });
  }
  // Whoever heard of the end of the old one may have asked for another.
  if (_imageURL.empty() || _imageURL != newImageURL) return;

  const LatestRequest request(object(), _imageURL);
  const Ref<WebTextureImage> self = this;
  WebTextureManager::Instance()
      ->GetWWWTexture(_imageURL, _guid, _cacheToDisk, _playfabKey)
      ->OnPromiseEvent(
          [self, request](const Ref<Texture>& texture) {
            if (self) self->show(texture, request.isLatest());
          },
          [self](const Failure& error) {
            if (self) self->fail(error);
          });
}

void WebTextureImage::show(const Ref<Texture>& texture, bool isLatest) {
  if (isLatest && _addToLRU) WebTextureLRU::Instance()->AddWebTexture(_guid, _imageURL);
  if (isLatest && _image) {
    SpawnMaterial();
    _spawnMaterial->setTexture(MainTex, texture);
    _image->material()->setTexture(MainTex, texture);
    _image->markMaterialDirty();
  }
  // Nobody shows it: asked for again, it has to come anew.
  if (!isLatest) SetMaterialImage("");
  _action(isLatest && _image);
}

void WebTextureImage::fail(const Failure& error) {
  if (error.as<ResourceCancelException>()) return;
  const std::string url = _imageURL;
  const Callback<void(bool)> action = _action;
  // Without its reference the failed load is forgotten, and the next request tries again.
  CleanMaterialAndImage();
  WritePlayFabEvent(url, error);
  action(false);
}

// By its own material, or by one that was made from it since, as clips do.
bool WebTextureImage::isShown() const {
  if (!_spawnMaterial || !_image) return false;
  const Material* now = _image->material();
  return now == _spawnMaterial || pictureOf(*now) == pictureOf(*_spawnMaterial);
}

void WebTextureImage::SpawnMaterial() {
  if (isShown()) return;
  destroy(_spawnMaterial);
  _backupMaterial = _image->material();
  _spawnMaterial = make<Material>(_backupMaterial->shader());
  _spawnMaterial->copyPropertiesFrom(*_backupMaterial);
  _image->setMaterial(_spawnMaterial);
  _image->markMaterialDirty();
}

void WebTextureImage::DestroyMaterial() {
  if (!_spawnMaterial) return;
  const bool wasShown = isShown();
  destroy(std::exchange(_spawnMaterial, {}));
  if (!wasShown) return;
  _image->setMaterial(_backupMaterial);
  _image->markMaterialDirty();
}

void WebTextureImage::CleanMaterialAndImage() {
  Initialize();
  DestroyMaterial();
  SetMaterialImage("");
}

void WebTextureImage::onDisabled() {
  if (_isInLoopList) CleanMaterialAndImage();
}

void WebTextureImage::onReleased() {
  DestroyMaterial();
  SetMaterialImage("");
}

void WebTextureImage::WritePlayFabEvent(const std::string& url, const Failure& e) {
  const auto* known = e.as<std::exception>();
  const std::string text = known ? log::textOf(*known) : "";  // "runtime_error: no texture"
  EventPostManager::post("client_app_web_texture_load_failed",
                         {{"roleId", EventPostManager::GetRoleId()},
                          {"url", url},
                          {"reason", text.substr(0, text.find(':'))},
                          {"message", e.message()}});
}

void WebTextureImage::describe(Class<WebTextureImage>& c) {
  c.name("WebTextureImage").base<Component>();
  c.methods<&WebTextureImage::LoadWebTexture, &WebTextureImage::CleanMaterialAndImage>();
}

}  // namespace kvrn
