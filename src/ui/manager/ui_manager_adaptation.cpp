// Fitting the canvases to the screen.
#include "core/defines.h"
#include "core/logger.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/canvas_fit.h"
#include "engine/canvas/screen_space.h"
#include "engine/device/device.h"
#include "ui/layout/safe_area_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// Fits the canvases to the shape of the screen. FixOverlap compares the width-to-height ratio with
// s_FixRatio and, when the screen is narrower, passes another reference size to
// ModifyCanvasRefResolution, which stores it and hands it to the CanvasFit objects under the
// camera node. isDoneFixOverlap makes this a one-time step; ResetCanvasRefResolution sets it too,
// so the standard size is not adjusted again. A hotfix, where there is one, runs in place of a
// method's body.
void UIManager::ModifyReferenceSize(int32_t newWidth, int32_t newHeight) {
  if (auto& fix = hotfix<&UIManager::ModifyReferenceSize>) return fix(newWidth, newHeight);
  referenceWidth = newWidth;
  referenceHeight = newHeight;
}

// Without the camera node nothing changes, not even the stored reference size, as the lookup comes
// first. Direct children are visited, and those without a CanvasFit are skipped.
void UIManager::ModifyCanvasRefResolution(int32_t newWidth, int32_t newHeight) {
  if (auto& fix = hotfix<&UIManager::ModifyCanvasRefResolution>) return fix(newWidth, newHeight);
  SceneObject* cameras = findObject("Main/UIManager/Camera");
  if (!cameras) return;
  ModifyReferenceSize(newWidth, newHeight);
  for (int i = 0; i < cameras->transform().childCount(); ++i) {
    if (auto* fit = cameras->transform().child(i)->object().get<CanvasFit>()) {
      fit->setReferenceSize(Vec2(referenceWidth, referenceHeight));
    }
  }
}

void UIManager::ResetCanvasRefResolution() {
  if (auto& fix = hotfix<&UIManager::ResetCanvasRefResolution>) return fix();
  isDoneFixOverlap = true;
  ModifyCanvasRefResolution(Setting::eScreenStdWidth, Setting::eScreenStdHeight);
}

void UIManager::FixOverlap() {
  if (auto& fix = hotfix<&UIManager::FixOverlap>) return fix();
  if (isDoneFixOverlap) return;
  D::guarded([] {
    if (s_FixRatioUseSafeArea) {
      const Rect area = SafeAreaManager::Instance()->GetSafeArea();
      // An empty area gives 0/0, which is NaN, and a comparison with NaN is false. The negated
      // test therefore returns, where <= would go on, and the flag stays unset for a later call.
      if (!(s_FixRatio > area.width / area.height)) return;  // no screen yet: no ratio
      // The margin counts for both sides: an area.x of 60 adds 120 to the standard width.
      ModifyCanvasRefResolution(static_cast<int32_t>(2 * area.x + Setting::eScreenStdWidth),
                                Setting::eScreenStdHeight);
    } else {
      const auto width = static_cast<float>(Device::screenWidth);
      if (!(s_FixRatio > width / static_cast<float>(Device::screenHeight))) return;
      ModifyCanvasRefResolution(2120, Setting::eScreenStdHeight);
    }
    isDoneFixOverlap = true;
  });
}

EnumResolutionType UIManager::GetResolutionType() {
  if (auto& fix = hotfix<&UIManager::GetResolutionType>) return fix();
  // Each bound lies in the middle between two kinds of screens.
  static constexpr float bounds[] = {1.2916667f, 1.4166667f, 1.55f, 1.6888889f, 1.9738889f};
  const float ratio =
      static_cast<float>(Device::screenWidth) / static_cast<float>(Device::screenHeight);
  // The index of the first bound above the ratio, plus 1, is the type. 1920x1080 gives 1.78, the
  // first greater bound is 1.9738889 at index 4, so the result is 5; beyond the last bound it is
  // 6.
  return static_cast<EnumResolutionType>(
      std::upper_bound(std::begin(bounds), std::end(bounds), ratio) - bounds + 1);
}

bool UIManager::CheckUIOverlap(RectTransform* rectTransform1, RectTransform* rectTransform2) {
  if (auto& fix = hotfix<&UIManager::CheckUIOverlap>) return fix(rectTransform1, rectTransform2);
  if (!rectTransform1 || !rectTransform2) return false;
  const Camera* camera = Motor_GetMainCamera();
  // One holds a corner or the middle of the other.
  auto holds = [camera](const RectTransform& rect, const RectTransform& other) {
    Vec3 corners[4];
    other.worldCorners(corners);
    Vec2 middle(0);
    for (Vec3 corner : corners) {
      const Vec2 point = worldToScreenPoint(corner, camera);
      if (containsScreenPoint(rect, point, camera)) return true;
      middle += point / 4.f;
    }
    // Two bars crossing at their middles hold no corner of each other; this point finds them.
    return containsScreenPoint(rect, middle, camera);
  };
  // Both directions count: a small rectangle inside a large one holds none of the large one's
  // corners.
  return holds(*rectTransform1, *rectTransform2) || holds(*rectTransform2, *rectTransform1);
}

Canvas* UIManager::GetWindowCanvas(Transform* child) {
  if (auto& fix = hotfix<&UIManager::GetWindowCanvas>) return fix(child);
  const Transform* root = instance ? instance->CommonUIRoot.get() : nullptr;
  // Climbs to the ancestor directly below CommonUIRoot. With no instance, or from outside that
  // tree, the error is logged; a window found without a Canvas gives null and no log.
  for (Transform* place = child; root && place; place = place->parent()) {
    if (place->parent() == root) return place->object().get<Canvas>();
  }
  D::LogErrorFormat("!!! GetWindowCanvas not found window canvas, child: {0}",
                    Value(child).toText());
  return nullptr;
}

static const Enumeration resolutions(
    "EnumResolutionType",
    constants<EnumResolutionType::eRatio_5_4, EnumResolutionType::eRatio_4_3,
              EnumResolutionType::eRatio_3_2, EnumResolutionType::eRatio_16_10,
              EnumResolutionType::eRatio_16_9, EnumResolutionType::eRatio_Iphx>);

void UIManager::describeAdaptation(Class<UIManager>& c) {
  c.methods<&UIManager::ModifyReferenceSize, &UIManager::ModifyCanvasRefResolution,
            &UIManager::ResetCanvasRefResolution, &UIManager::FixOverlap,
            &UIManager::GetResolutionType, &UIManager::CheckUIOverlap,
            &UIManager::GetWindowCanvas>();
}

}  // namespace kvrn
