// Keeps the clips loaded that were played last, so that they start without a load the next time.
#pragma once

#include <unordered_set>

#include "core/lru_cache.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class SoundCacheManager final : public Object {
 public:
  static void describe(Class<SoundCacheManager>& c);
  SoundCacheManager() { Initialize(); }

  static SoundCacheManager* Instance();

  static inline bool ENABLE_SOUND_CACHE = true;
  static inline int32_t SIZE_SOUND = 20;
  static inline std::string SOUND_CACHE_MANAGER = "SoundCacheManager";  // the owner of its clips

  // Begins anew.
  void Initialize();
  void OnPlaySound(const std::string& clipPath);
  void Clear();

 private:
  using Cache = LRUCache<std::string, std::string>;  // the owner by the clip's path
  void OnItemRemove(const std::string& clipPath, const std::string& owner);

  std::unique_ptr<Cache> _cache;
  std::unordered_set<std::string> _set;  // the clips that it holds
};

}  // namespace kvrn
