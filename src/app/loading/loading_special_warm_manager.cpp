/*
 * Loads the special background's material ahead of its use and tells the caller whether it came.
 * WarmLoading asks CLoadingSpecailBg for the path, and both outcomes of the load meet in finish.
 */
#include "app/loading/loading_special_warm_manager.h"

#include <filesystem>

#include "app/loading/loading_special_bg.h"
#include "engine/render/material.h"
#include "engine/scene/scene_object.h"
#include "resources/resource_manager.h"

namespace kvrn {

static constexpr const char* kOwner = "CLoadingSpecialWarmManager";

// Searches the scene again on each call until a manager is found, then keeps it.
CLoadingSpecialWarmManager* CLoadingSpecialWarmManager::Instance() {
  if (!instance_) instance_ = findComponent<CLoadingSpecialWarmManager>();
  return instance_;
}

// An empty path means no special background, and finished is then called before this returns.
// Otherwise it is called when the load ends, provided the manager still exists.
void CLoadingSpecialWarmManager::WarmLoading(const Finished& finished, bool fromBackground) {
  const std::string path = CLoadingSpecailBg::GetSpecialBgPath();
  (fromBackground ? LocalSaveValue1 : LocalSaveValue2) = path;
  m_isLoading = !path.empty();
  if (!m_isLoading) return finished(false);
  Ref<CLoadingSpecialWarmManager> self = this;
  ResourceManager::Instance()
      ->GetAsset<Material>(path, kOwner)
      ->OnPromiseEvent(
          [=](const Ref<Material>& material) {
            if (self) self->finish(material, finished);
          },
          [=](const Failure&) {
            LoadFailedFileName = std::filesystem::path(path).stem();
            if (self) self->finish(nullptr, finished);
          });
}

// The state is settled before the callback, because UpdateBg fetches the material from within it.
// A failure keeps the earlier material, so callers have to go by the flag they are given.
void CLoadingSpecialWarmManager::finish(const Ref<Material>& material, const Finished& finished) {
  m_isLoading = false;
  if (material) m_specialBgMat = material;
  finished(material != nullptr);
}

void CLoadingSpecialWarmManager::describe(Class<CLoadingSpecialWarmManager>& c) {
  c.name("CLoadingSpecialWarmManager").base<Component>();
  c.property<&CLoadingSpecialWarmManager::Instance>();
  c.fields<&CLoadingSpecialWarmManager::m_defaultLoadingBgMat,
           &CLoadingSpecialWarmManager::LocalSaveValue1,
           &CLoadingSpecialWarmManager::LocalSaveValue2,
           &CLoadingSpecialWarmManager::LoadFailedFileName>();
  c.methods<&CLoadingSpecialWarmManager::WarmLoading, &CLoadingSpecialWarmManager::IsLoading,
            &CLoadingSpecialWarmManager::GetDefaultBgMat,
            &CLoadingSpecialWarmManager::GetSpecialBgMat,
            &CLoadingSpecialWarmManager::WritePlayerPrefsErrorEvent>();
}

}  // namespace kvrn
