/*
 * Works out which part of the screen windows may use and expresses it as a rectangle, as anchors
 * or as free pixels at the edges. GetSafeArea asks the delegate of the scripts first and falls
 * back on the device, and either answer goes through FixSafeAreaTopBottom. The other queries build
 * on that result. Each member function that can be replaced looks for its hotfix first and, if
 * there is one, returns what that gives.
 */
#include "ui/layout/safe_area_manager.h"

#include "core/singleton.h"
#include "engine/base/scalars.h"
#include "engine/device/device.h"

namespace kvrn {

namespace {

Vec2 screen() { return {Device::screenWidth, Device::screenHeight}; }

// A point at 132 on a width of 2400 gives 0.055. Points outside the screen are clamped to its
// edges.
Vec2 shareOf(Vec2 point, Vec2 size) { return glm::clamp(point * (1.f / size), 0.f, 1.f); }

}  // namespace

SafeAreaManager::SafeAreaManager() {
  if (auto& fix = constructorHotfix<SafeAreaManager>) fix(this);
}

SafeAreaManager* SafeAreaManager::Instance() {
  if (auto& fix = hotfix<&SafeAreaManager::Instance>) return fix();
  return Singleton<SafeAreaManager>::Instance();
}

void SafeAreaManager::SetupSafeAreaDelegate(const IsSafaAreaDelegate& luaDelegate) {
  if (auto& fix = hotfix<&SafeAreaManager::SetupSafeAreaDelegate>) return fix(this, luaDelegate);
  // A later delegate takes the place of the earlier one and counts from the next GetSafeArea on.
  _isSafaAreaDelegate = luaDelegate;
}

Rect SafeAreaManager::GetSafeArea() {
  if (auto& fix = hotfix<&SafeAreaManager::GetSafeArea>) return fix(this);
  Rect area;
  // Stays false unless the delegate answers true, so a failed call ends in the default area.
  bool isKnown = false;
  // Windows need an area whatever the scripts do.
  D::guarded([&] { isKnown = _isSafaAreaDelegate(area.x, area.y, area.width, area.height); });
  return isKnown ? FixSafeAreaTopBottom(area) : GetSafeAreaDefault();
}

Rect SafeAreaManager::GetSafeAreaDefault() {
  if (auto& fix = hotfix<&SafeAreaManager::GetSafeAreaDefault>) return fix(this);
  return FixSafeAreaTopBottom(GetScreenSafeArea());
}

Rect SafeAreaManager::GetScreenSafeArea() {
  if (auto& fix = hotfix<&SafeAreaManager::GetScreenSafeArea>) return fix(this);
  return Device::safeArea();
}

Rect SafeAreaManager::FixSafeAreaTopBottom(Rect safeArea) {
  if (auto& fix = hotfix<&SafeAreaManager::FixSafeAreaTopBottom>) return fix(this, safeArea);
  // On a screen of 2400 by 1080, an area from 132 to 2332 leaves 132 and 68 at the sides. The
  // larger counts for both, which gives x = 132 and a width of 2136 at full height.
  const float inset = std::max(safeArea.x, screen().x - safeArea.max().x);
  return {inset, 0, screen().x - 2 * inset, screen().y};
}

bool SafeAreaManager::IsNotchDevice() {
  if (auto& fix = hotfix<&SafeAreaManager::IsNotchDevice>) return fix(this);
  const Rect area = GetSafeArea();
  // Compared with a tolerance, since the area has been calculated in floats.
  return !nearlyEqual(area.x, 0) || !nearlyEqual(area.y, 0) ||
         !nearlyEqual(area.width, screen().x) || !nearlyEqual(area.height, screen().y);
}

Vec2 SafeAreaManager::GetAnchorMin(Rect safeArea, Vec2 screenSize) {
  if (auto& fix = hotfix<&SafeAreaManager::GetAnchorMin>) return fix(this, safeArea, screenSize);
  return shareOf(safeArea.min(), screenSize);
}

Vec2 SafeAreaManager::GetAnchorMax(Rect safeArea, Vec2 screenSize) {
  if (auto& fix = hotfix<&SafeAreaManager::GetAnchorMax>) return fix(this, safeArea, screenSize);
  return shareOf(safeArea.max(), screenSize);
}

Vec2 SafeAreaManager::GetHorizontalOffsetPixel() {
  if (auto& fix = hotfix<&SafeAreaManager::GetHorizontalOffsetPixel>) return fix(this);
  const Rect area = GetSafeArea();
  // For an area from 132 to 2268 on a width of 2400, the shares 0.055 and 0.945 give 132 pixels on
  // either side.
  return {GetAnchorMin(area, screen()).x * screen().x,
          screen().x * (1 - GetAnchorMax(area, screen()).x)};
}

Vec2 SafeAreaManager::GetVerticalOffsetPixel() {
  if (auto& fix = hotfix<&SafeAreaManager::GetVerticalOffsetPixel>) return fix(this);
  const Rect area = GetSafeArea();
  // Both are 0 as long as FixSafeAreaTopBottom returns the full height.
  return {GetAnchorMin(area, screen()).y * screen().y,
          screen().y * (1 - GetAnchorMax(area, screen()).y)};
}

void SafeAreaManager::describe(Class<SafeAreaManager>& c) {
  c.name("Pellux.UI.SafeAreaManager").base<Object>();
  c.property<&SafeAreaManager::Instance>();
  c.field<&SafeAreaManager::_isSafaAreaDelegate>();
  c.methods<&SafeAreaManager::SetupSafeAreaDelegate, &SafeAreaManager::GetSafeArea,
            &SafeAreaManager::GetSafeAreaDefault, &SafeAreaManager::GetScreenSafeArea,
            &SafeAreaManager::FixSafeAreaTopBottom, &SafeAreaManager::IsNotchDevice,
            &SafeAreaManager::GetAnchorMin, &SafeAreaManager::GetAnchorMax,
            &SafeAreaManager::GetHorizontalOffsetPixel, &SafeAreaManager::GetVerticalOffsetPixel>();
}

}  // namespace kvrn
