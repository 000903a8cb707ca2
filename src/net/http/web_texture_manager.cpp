/*
 * Hands out web textures by address and owner, and keeps the latest ones alive. WebTextureManager
 * only picks a loader and passes on to ResourceManagerAsset. WebTextureLRU is one more owner with
 * a _guid of its own: it asks for each address it holds and gives it back when the cache drops it.
 * _cache keeps the order, _sets the bytes, and OnItemRemove brings the second in line with the
 * first.
 */
#include "net/http/web_texture_manager.h"

#include "engine/base/hash.h"
#include "engine/render/textures/texture.h"
#include "net/http/web_texture_loader.h"
#include "resources/resource_exceptions.h"

namespace kvrn {

Ref<PromiseOf<Texture>> WebTextureManager::GetWWWTexture(const std::string& url, const Value& guid,
                                                         bool cacheToDisk,
                                                         const std::string& playfabKey) {
  IResourceLoader& loader = cacheToDisk ? *AssetWebRequestDiskCacheTextureLoader::Instance()
                                        : *WebTextureLoader::Instance();
  return ResourceManagerAsset::Instance().GetAsset<Texture>(loader, url, guid, playfabKey);
}

void WebTextureManager::DestroyWWWTexture(const std::string& url, const Value& guid,
                                          bool ignoreError) {
  ResourceManagerAsset::Instance().DestroyAsset(url, guid, ignoreError);
}

void WebTextureManager::describe(Class<WebTextureManager>& c) {
  c.name("WebTextureManager");
  c.property<&Singleton<WebTextureManager>::Instance>("Instance");
  c.methods<&WebTextureManager::GetWWWTexture, &WebTextureManager::DestroyWWWTexture>();
}

WebTextureLRU::WebTextureLRU()
    : _guid(CacheString + newGuid()),
      _cache(SIZE_TEXTURE,
             [this](const std::string& url, const std::string& guid) { OnItemRemove(url, guid); }) {
}

void WebTextureLRU::AddWebTexture(const std::string& guid, const std::string& url) {
  _cache.Add(url, guid);
  // An address already held was asked for before; a second request under the same owner isn't
  // needed.
  if (!_sets.emplace(url, 0).second) return;
  WebTextureManager::Instance()
      ->GetWWWTexture(url, _guid, false)
      ->OnPromiseEvent(
          [this, url](const Ref<Texture>& texture) {
            if (texture) measure(url, *texture);
          },
          [](const Failure& failure) {
            // A cancelled load is no error here: the address may have been dropped before its
            // texture came.
            if (!failure.as<ResourceCancelException>()) D::LogException(failure);
          });
}

void WebTextureLRU::measure(const std::string& url, const Texture& texture) {
  const auto held = _sets.find(url);
  // Dropped while it was loading, so there is nothing to count.
  if (held == _sets.end()) return;
  // 1024 x 1024 makes 4,194,304 bytes: 16 such textures fill kMostBytes exactly, and a 17th makes
  // the loop drop. One texture above the limit stays while it is alone.
  held->second = int64_t{4} * texture.width() * texture.height();
  auto all = [this] {
    int64_t bytes = 0;
    for (auto& [address, own] : _sets) bytes += own;
    return bytes;
  };
  while (_cache.Count() > 1 && all() > kMostBytes) _cache.dropLast();
}

void WebTextureLRU::ClearCache() { _cache.Clear(); }

void WebTextureLRU::OnItemRemove(const std::string& url, const std::string&) {
  D::guarded([&] {
    // Only what _sets still held is given back, so an address isn't released twice.
    if (_sets.erase(url)) WebTextureManager::Instance()->DestroyWWWTexture(url, _guid, true);
  });
}

void WebTextureLRU::describe(Class<WebTextureLRU>& c) {
  c.name("WebTextureLRU");
  c.property<&Singleton<WebTextureLRU>::Instance>("Instance");
  c.methods<&WebTextureLRU::AddWebTexture, &WebTextureLRU::ClearCache>();
}

}  // namespace kvrn
