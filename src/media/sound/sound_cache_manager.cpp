/*
 * Keeps clips loaded by taking a hold of its own on each at the ResourceManager, under its own
 * owner name. _cache decides which paths stay, while _set notes the holds taken, so that each is
 * asked for and given back once.
 */
#include "media/sound/sound_cache_manager.h"

#include "core/singleton.h"
#include "engine/sound/sound_clip.h"
#include "resources/resource_manager.h"

namespace kvrn {

SoundCacheManager* SoundCacheManager::Instance() {
  return Singleton<SoundCacheManager>::Instance();
}

void SoundCacheManager::Initialize() {
  // A second call gives back the old holds before the cache that lists them is replaced.
  if (_cache) Clear();
  _cache = std::make_unique<Cache>(
      SIZE_SOUND,
      [this](const std::string& path, const std::string& owner) { OnItemRemove(path, owner); });
}

void SoundCacheManager::OnPlaySound(const std::string& clipPath) {
  if (!ENABLE_SOUND_CACHE) return;
  _cache->TryAdd(clipPath, SOUND_CACHE_MANAGER);
  // The insertion succeeds for a path not held yet, so a replay takes no second hold.
  if (_set.insert(clipPath).second) {
    ResourceManager::Instance()->GetAsset<SoundClip>(clipPath, SOUND_CACHE_MANAGER);
  }
}

void SoundCacheManager::OnItemRemove(const std::string& clipPath, const std::string& owner) {
  if (_set.erase(clipPath)) ResourceManager::Instance()->DestroyOrCancelAsset(clipPath, owner);
}

void SoundCacheManager::Clear() {
  // The cache goes first: a removal it reports must still find its path in _set, or OnItemRemove
  // would skip giving the clip back.
  _cache->Clear();
  _set.clear();
}

void SoundCacheManager::describe(Class<SoundCacheManager>& c) {
  c.name("Pellux.Engine.SoundCacheManager").base<Object>();
  c.fields<&SoundCacheManager::ENABLE_SOUND_CACHE, &SoundCacheManager::SIZE_SOUND,
           &SoundCacheManager::SOUND_CACHE_MANAGER>();
  c.property<&SoundCacheManager::Instance>();
  c.methods<&SoundCacheManager::Initialize, &SoundCacheManager::OnPlaySound,
            &SoundCacheManager::Clear, &SoundCacheManager::OnItemRemove>();
}

}  // namespace kvrn
