/*
 * Three components that react to the size of the screen. ScreenResolutionDetecter compares the
 * size in every update and raises a ResolutionChangeEvent when it differs. The two adapters listen
 * for that event while they are enabled: one lays its rectangle over the safe area, the other
 * enlarges a background on screens of unusual shape. Both also adjust themselves when they are
 * enabled, because they hear nothing while disabled.
 */
#include "ui/layout/screen_adapters.h"

#include "core/script/lua_notify_handler.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/device/device.h"
#include "engine/scene/renewal.h"
#include "ui/layout/safe_area_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- TransformAdapterForX ---

const ListenerId TransformAdapterForX::renewing_ = onRenewed<TransformAdapterForX>(
    [](TransformAdapterForX& adapter) { adapter._lastScreenSize = Vec2(0); });

void TransformAdapterForX::onEnabled() {
  // Kept in a member because onDisabled has to hand the same callback to RemoveListener.
  listener_ = [this](const ResolutionChangeEvent& e) { OnResulotionChange(e); };
  Events::Instance().AddListener<ResolutionChangeEvent>(listener_);
  UpdateSafeArea(GetSafeArea());
}

void TransformAdapterForX::onDisabled() {
  Events::Instance().RemoveListener<ResolutionChangeEvent>(listener_);
}

void TransformAdapterForX::OnResulotionChange(const ResolutionChangeEvent&) {
  // A safe area that changes while the screen keeps its size isn't taken up here.
  if (Vec2(Device::screenWidth, Device::screenHeight) != _lastScreenSize) {
    UpdateSafeArea(GetSafeArea());
  }
}

Rect TransformAdapterForX::GetSafeArea() { return SafeAreaManager::Instance()->GetSafeArea(); }

void TransformAdapterForX::UpdateSafeArea(Rect safeArea) {
  const Vec2 screenSize(Device::screenWidth, Device::screenHeight);
  // Spares the rectangle from being set again to the same values. After a renewal the remembered
  // size is 0, so the next call applies the area again.
  if (safeArea == _lastSafeArea && screenSize == _lastScreenSize) return;
  _lastSafeArea = safeArea;
  _lastScreenSize = screenSize;
  UpdateSizeToSafeArea(safeArea, screenSize);
}

void TransformAdapterForX::UpdateSizeToSafeArea(Rect safeArea, Vec2 screenSize) {
  RectTransform* rect = transform().rect();
  if (!rect) return;
  SafeAreaManager& manager = *SafeAreaManager::Instance();
  // The anchors are shares of the parent: an area from 132 to 2268 on a width of 2400 gives 0.055
  // and 0.945.
  rect->setAnchorMin(manager.GetAnchorMin(safeArea, screenSize));
  rect->setAnchorMax(manager.GetAnchorMax(safeArea, screenSize));
  // With both offsets at 0 the edges lie exactly on the anchors; otherwise earlier distances from
  // them would remain.
  rect->setOffsetMin(Vec2(0));
  rect->setOffsetMax(Vec2(0));
}

// --- ScreenResolutionDetecter ---

ScreenResolutionDetecter::ScreenResolutionDetecter() {
  if (auto& fix = constructorHotfix<ScreenResolutionDetecter>) fix(this);
}

void ScreenResolutionDetecter::onCreated() {
  // Taken at the start, so that the first update doesn't report a change from 0.
  _lastWidth = Device::screenWidth;
  _lastHeight = Device::screenHeight;
}

void ScreenResolutionDetecter::onUpdate() {
  const int32_t width = Device::screenWidth, height = Device::screenHeight;
  if (width == _lastWidth && height == _lastHeight) return;
  // Kept first: whoever fails isn't told again in every frame, and keeps nobody else from hearing.
  const int32_t oldWidth = std::exchange(_lastWidth, width);
  const int32_t oldHeight = std::exchange(_lastHeight, height);
  // Guarded, so that a failure here doesn't keep the event from being raised.
  D::guarded([&] { FixUIOverlap(); });
  OnScreenResolutionChange(oldWidth, oldHeight, width, height);
}

void ScreenResolutionDetecter::FixUIOverlap() {
  if (auto& fix = hotfix<&ScreenResolutionDetecter::FixUIOverlap>) return fix(this);
  UIManager::FixOverlap();
}

void ScreenResolutionDetecter::OnScreenResolutionChange(int32_t oldWidth, int32_t oldHeight,
                                                        int32_t newWidth, int32_t newHeight) {
  // A replacement takes over both the event and the notice to the scripts.
  if (auto& fix = hotfix<&ScreenResolutionDetecter::OnScreenResolutionChange>) {
    return fix(this, oldWidth, oldHeight, newWidth, newHeight);
  }
  // Guarded apart from the notice below, which is sent even if a listener fails.
  D::guarded([&] {
    Events::Instance().Raise(ResolutionChangeEvent{{}, oldWidth, oldHeight, newWidth, newHeight});
  });
  notify<&LuaNotifyHandler::GameMain_OnResolutionChange>(newWidth, newHeight);
}

// --- BigBackgroundAdapter ---

BigBackgroundAdapter::BigBackgroundAdapter() {
  if (auto& fix = constructorHotfix<BigBackgroundAdapter>) fix(this);
}

void BigBackgroundAdapter::onCreated() {
  const RectTransform* rect = transform().rect();
  const Vec2 size = rect ? rect->size() : Vec2(GoReferenceWidth, GoReferenceHeight);
  // Remembered before KeepAspect can resize the rectangle, so that DoFitScreen always calculates
  // with the original size.
  _rectWidthOriginal = size.x;
  _rectHeightOriginal = size.y;
}

void BigBackgroundAdapter::onEnabled() {
  DoFitScreen();
  listener_ = [this](const ResolutionChangeEvent& e) { OnResolutionChange(e); };
  Events::Instance().AddListener<ResolutionChangeEvent>(listener_);
}

void BigBackgroundAdapter::onDisabled() {
  Events::Instance().RemoveListener<ResolutionChangeEvent>(listener_);
}

void BigBackgroundAdapter::OnResolutionChange(const ResolutionChangeEvent& e) {
  if (auto& fix = hotfix<&BigBackgroundAdapter::OnResolutionChange>) return fix(this, e);
  DoFitScreen();
}

void BigBackgroundAdapter::DoFitScreen() {
  if (auto& fix = hotfix<&BigBackgroundAdapter::DoFitScreen>) return fix(this);
  // Between the narrowest and the widest screen that the background covers as it is.
  const float a = _rectWidthOriginal / static_cast<float>(UIManager::referenceHeight);
  const float b = static_cast<float>(UIManager::referenceWidth) / _rectHeightOriginal;
  const float aspect =
      static_cast<float>(Device::screenWidth) / static_cast<float>(Device::screenHeight);
  // If the reference were 1920 by 1080, a background of 2340 by 1420 would give limits of about
  // 2.17 and 1.35. A screen of 16:9, at 1.78, would then need nothing, while one at 2.4 would get
  // the fitter. Taking min and max makes the test work whichever limit is larger.
  if (aspect >= std::min(a, b) && aspect <= std::max(a, b)) return;
  // Later changes of the screen find the same fitter again instead of adding another.
  auto* fitter = object().getOrAdd<KeepAspect>();
  // Covers the whole parent at the given ratio, and what is too much sticks out over the edges.
  fitter->setMode(AspectMode::EnvelopeParent);
  fitter->setRatio(_rectWidthOriginal / _rectHeightOriginal);
}

// --- Descriptions ---

void TransformAdapterForX::describe(Class<TransformAdapterForX>& c) {
  c.name("Pellux.UI.TransformAdapterForX").base<Component>();
  c.methods<&TransformAdapterForX::GetSafeArea, &TransformAdapterForX::UpdateSafeArea,
            &TransformAdapterForX::UpdateSizeToSafeArea, &TransformAdapterForX::OnResulotionChange,
            &TransformAdapterForX::AssertOnAwake>();
}

void ScreenResolutionDetecter::describe(Class<ScreenResolutionDetecter>& c) {
  c.name("ScreenResolutionDetecter").base<Component>();
  c.methods<&ScreenResolutionDetecter::FixUIOverlap,
            &ScreenResolutionDetecter::OnScreenResolutionChange>();
  c.state<&ScreenResolutionDetecter::_lastWidth, &ScreenResolutionDetecter::_lastHeight>();
}

void BigBackgroundAdapter::describe(Class<BigBackgroundAdapter>& c) {
  c.name("BigBackgroundAdapter").base<Component>();
  c.fields<&BigBackgroundAdapter::GoReferenceWidth, &BigBackgroundAdapter::GoReferenceHeight>();
  c.methods<&BigBackgroundAdapter::DoFitScreen, &BigBackgroundAdapter::OnResolutionChange>();
  c.state<&BigBackgroundAdapter::_rectWidthOriginal, &BigBackgroundAdapter::_rectHeightOriginal>();
}

}  // namespace kvrn
