#include "resources/atlas_cache_manager.h"

#include "core/singleton.h"
#include "core/time/time_tracker.h"
#include "resources/resource_manager.h"

namespace kvrn {

const SpriteAtlasMapAsset::Atlases& SpriteAtlasMapAsset::Path2NameMap() {
  if (m_path2NameMap) return *m_path2NameMap;
  m_path2NameMap.emplace().reserve(map.size());
  for (auto& [name, path] : map) {
    if (m_path2NameMap->emplace(name, path).second) continue;
    D::LogError("!!! SpriteAtlasMapAsset duplicate key: " + name);
  }
  return *m_path2NameMap;
}

void SpriteAtlasMapAsset::setPath2NameMap(const Atlases& atlases) {
  map.clear();
  for (auto& [name, path] : atlases) map.push_back({name, path});
}

AtlasCacheManager* AtlasCacheManager::Instance() {
  return Singleton<AtlasCacheManager>::Instance();
}

Ref<Promise> AtlasCacheManager::LoadSpritePathMapNew() {
  static const std::string path = "Assets/Res/UI/UIAtlas_CN/SpriteAtlasMapAsset.asset";
  auto loaded = make<Promise>();
  trace("LoadSpritePathMap begin");
  ResourceManager::Instance()
      ->GetAsset<SpriteAtlasMapAsset>(path, this)
      ->OnPromiseEvent(
          [=, this](const Ref<SpriteAtlasMapAsset>& asset) {
            D::Log("End load LoadSpritePathMap data success!");
            sprite2PathDict = asset->Path2NameMap();
            trace("LoadSpritePathMap end");
            ResourceManager::Instance()->DestroyOrCancelAsset(path, this);
            loaded->Resolve();
          },
          [=, this](const Failure& reason) {
            D::Log("End load LoadSpritePathMap data failed!");
            // Held any longer, a bundle that can't be opened would fail the next attempt, too.
            auto* resources = ResourceManager::Instance();
            if (resources->IsUseBundle()) resources->DestroyOrCancelAsset(path, this);
            loaded->Reject(reason);
          });
  return loaded;
}

std::string AtlasCacheManager::GetSpritePath(const std::string& spriteName,
                                             bool isShowError) const {
  auto found = sprite2PathDict.find(spriteName);
  if (found != sprite2PathDict.end()) return found->second;
  if (isShowError) {
    D::LogErrorFormat("!!! Failed to locate spriteName: {0}, please check", spriteName);
  }
  return "";
}

void SpriteAtlasMapAsset::PathName::describe(Class<PathName>& c) {
  c.name("SpriteAtlasMapAsset.PathName");
  c.fields<&PathName::name, &PathName::path>();
}

void SpriteAtlasMapAsset::describe(Class<SpriteAtlasMapAsset>& c) {
  c.name("SpriteAtlasMapAsset").base<Asset>();
  c.field<&SpriteAtlasMapAsset::map>();
}

void AtlasCacheManager::describe(Class<AtlasCacheManager>& c) {
  c.name("AtlasCacheManager").base<Object>();
}

}  // namespace kvrn
