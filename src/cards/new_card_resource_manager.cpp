#include "cards/new_card_resource_manager.h"

#include "core/logger.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

NewCardResourceManager::NewCardResourceManager() {
  if (auto& fix = constructorHotfix<NewCardResourceManager>) fix(this);
}

NewCardResourceManager* NewCardResourceManager::Instance() {
  if (auto& fix = hotfix<&NewCardResourceManager::Instance>) return fix();
  if (!_instance) _instance = findComponent<NewCardResourceManager>();
  return _instance;
}

void NewCardResourceManager::GetTextureAsync(
    const std::string& textureName, const std::string& guid,
    const Callback<void(const std::string&, const Ref<Texture>&)>& action) {
  if (auto& fix = hotfix<&NewCardResourceManager::GetTextureAsync>) {
    return fix(this, textureName, guid, action);
  }
  // No category has been registered: names without one belong to the additional textures.
  const size_t slash = textureName.find('/');
  D::LogError("!!! GetTextureAsync not found category: " +
              (slash == std::string::npos ? "Addtion" : textureName.substr(0, slash)));
}

void NewCardResourceManager::describe(Class<NewCardResourceManager>& c) {
  c.name("NewCardResourceManager").base<Component>();
  c.property<&NewCardResourceManager::Instance>();
  c.method<&NewCardResourceManager::GetTextureAsync>();
}

}  // namespace kvrn
