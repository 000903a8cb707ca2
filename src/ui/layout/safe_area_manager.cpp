#include "ui/layout/safe_area_manager.h"

#include "core/util/singleton.h"
#include "engine/device/device.h"

namespace kvrn {

SafeAreaManager::SafeAreaManager() {
  if (auto& fix = constructorHotfix<SafeAreaManager>) fix(this);
}

SafeAreaManager* SafeAreaManager::Instance() {
  if (auto& fix = hotfix<&SafeAreaManager::Instance>) return fix();
  return Singleton<SafeAreaManager>::Instance();
}

Rect SafeAreaManager::GetSafeArea() {
  if (auto& fix = hotfix<&SafeAreaManager::GetSafeArea>) return fix(this);
  return FixSafeAreaTopBottom(Device::safeArea());
}

Rect SafeAreaManager::FixSafeAreaTopBottom(Rect safeArea) {
  if (auto& fix = hotfix<&SafeAreaManager::FixSafeAreaTopBottom>) return fix(this, safeArea);
  const auto width = static_cast<float>(Device::screenWidth);
  const float inset = std::max(safeArea.x, width - safeArea.max().x);
  return {inset, 0, width - 2 * inset, static_cast<float>(Device::screenHeight)};
}

void SafeAreaManager::describe(Class<SafeAreaManager>& c) {
  c.name("Pellux.UI.SafeAreaManager").base<Object>();
  c.property<&SafeAreaManager::Instance>();
  c.method<&SafeAreaManager::GetSafeArea>();
  c.method<&SafeAreaManager::FixSafeAreaTopBottom>();
}

}  // namespace kvrn
