#include "net/http/web_texture_image.h"

#include "core/logger.h"
#include "engine/base/hash.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"
#include "engine/widgets/loop_list.h"
#include "net/http/web_texture_manager.h"
#include "platform/event_post_manager.h"
#include "resources/resource_exceptions.h"
#include "ui/controls/key_info.h"

namespace kvrn {

WebTextureImage::WebTextureImage() : _guid("WebTextureImage_" + newGuid()) {}

// An image that was never active hears no hook.
WebTextureImage::~WebTextureImage() { SetMaterialImage(""); }

void WebTextureImage::Initialize() {
  if (!_image) _image = object().get<Image>();
  if (object().getAbove<LoopList>(Search::InactiveToo, false)) _isInLoopList = true;
}

void WebTextureImage::LoadWebTexture(const std::string& url, bool addToLRU, bool cacheToDisk,
                                     const std::string& playfabKey,
                                     const Callback<void(bool)>& action) {
  Initialize();
  _addToLRU = addToLRU;
  _cacheToDisk = cacheToDisk;
  _playfabKey = playfabKey;
  _action = action;
  SetMaterialImage(url);
}

void WebTextureImage::SetMaterialImage(const std::string& newImageURL) {
  if (newImageURL == _imageURL) return;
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
    _image->material()->setTexture(MainTex, texture);
    _image->markMaterialDirty();
  }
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

void WebTextureImage::SpawnMaterial() {
  if (_spawnMaterial) return;
  _backupMaterial = _image->material();
  _spawnMaterial = make<Material>(_backupMaterial->shader());
  _spawnMaterial->copyPropertiesFrom(*_backupMaterial);
  _image->setMaterial(_spawnMaterial);
  _image->markMaterialDirty();
}

void WebTextureImage::DestroyMaterial() {
  if (!_spawnMaterial) return;
  destroy(std::exchange(_spawnMaterial, {}));
  if (!_image) return;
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

void WebTextureImage::onDestroyed() {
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
  c.method<&WebTextureImage::LoadWebTexture>();
  c.method<&WebTextureImage::CleanMaterialAndImage>();
}

}  // namespace kvrn
