/*
 * Lets an object carry the path and owner of an asset taken for it, until RemoveAsset hands both
 * to ResourceManager; the rest describes the types to the engine.
 */
#include "resources/pools/asset_holders.h"

#include "resources/resource_manager.h"

namespace kvrn {

void GameObjectAsset::AddAsset(const std::string& newPath, const Value& newOwner) {
  path = newPath;
  owner = newOwner;
}

void GameObjectAsset::RemoveAsset() {
  if (path.empty() || owner.kind() == ValueKind::None) return;
  // Both fields are emptied before the call, so a second RemoveAsset, even one made during it,
  // finds nothing and the asset is given back once.
  const std::string held = std::exchange(path, "");
  const Value holder = std::exchange(owner, {});
  ResourceManager::Instance()->DestroyOrCancelAsset(held, holder);
}

void GameObjectAsset::describe(Class<GameObjectAsset>& c) {
  c.name("GameObjectAsset").base<Component>();
  // A copy of the object has taken nothing.
  c.field<&GameObjectAsset::path>().stored(false);
  c.field<&GameObjectAsset::owner>().stored(false);
  c.methods<&GameObjectAsset::AddAsset, &GameObjectAsset::RemoveAsset>();
}

void MaterialAsset::describe(Class<MaterialAsset>& c) {
  c.name("MaterialAsset").base<Component>();
  c.field<&MaterialAsset::Asset>();
}

void VariantData::describe(Class<VariantData>& c) {
  c.name("VariantData");
  c.fields<&VariantData::channelName, &VariantData::path>();
}

}  // namespace kvrn
