// Textures by their web address, shared by all who show them.
//
//   WebTextureManager::Instance()->GetWWWTexture(url, owner, true)->Then(...);
//   ...
//   WebTextureManager::Instance()->DestroyWWWTexture(url, owner);
#pragma once

#include <unordered_map>

#include "core/lru_cache.h"
#include "core/singleton.h"
#include "engine/frame/promise.h"

namespace engine {
class Texture;
}

namespace kvrn {

class WebTextureManager final : public Object, public Singleton<WebTextureManager> {
 public:
  static void describe(Class<WebTextureManager>& c);

  // The first request for an address decides whether the file is kept on the device, and which
  // client event tells of the download.
  Ref<PromiseOf<Texture>> GetWWWTexture(const std::string& url, const Value& guid, bool cacheToDisk,
                                        const std::string& playfabKey = "");
  // Throws for an address that nobody holds, unless errors are to be ignored.
  void DestroyWWWTexture(const std::string& url, const Value& guid, bool ignoreError = false);
};

// Keeps the textures shown last, when nobody shows them any more: 20, or as many as 64 MB hold.
class WebTextureLRU final : public Object, public Singleton<WebTextureLRU> {
 public:
  static void describe(Class<WebTextureLRU>& c);
  WebTextureLRU();

  static constexpr int32_t SIZE_TEXTURE = 20;
  static constexpr int64_t kMostBytes = 64 << 20;
  static inline const std::string CacheString = "WebTextureLRU_";

  void AddWebTexture(const std::string& guid, const std::string& url);
  void ClearCache();

 private:
  void measure(const std::string& url, const Texture& texture);
  void OnItemRemove(const std::string& url, const std::string& guid);

  const std::string _guid;  // it owns what it keeps
  // The addresses that it holds, and the bytes of their pixels once they are there.
  std::unordered_map<std::string, int64_t> _sets;
  LRUCache<std::string, std::string> _cache;
};

}  // namespace kvrn
