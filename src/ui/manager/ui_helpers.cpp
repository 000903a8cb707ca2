/*
 * Helpers that lay a view over its parent, give a transform a wanted world scale and test the
 * current language against a list.
 */
#include "ui/manager/ui_helpers.h"

#include "ui/text/right_to_left.h"

namespace kvrn {

void stretchOverParent(SceneObject* view) {
  RectTransform& rect = view->transform().makeRect();
  rect.setLocalScale(Vec3(1));
  rect.setLocalPosition(Vec3(0));
  rect.setAnchorMin(Vec2(0));
  rect.setAnchorMax(Vec2(1));
  rect.setPivot(Vec2(0.5f));
  // With anchors at 0 and 1, zero offsets put the edges exactly on those of the parent.
  rect.setOffsetMin(Vec2(0));
  rect.setOffsetMax(Vec2(0));
}

void UIHelper::SetWorldScale(Transform* transform, Vec3 worldScale) {
  if (!transform) return;
  // At a local scale of 1, the world scale read next is that of the ancestors alone.
  transform->setLocalScale(Vec3(1));
  const Vec3 above = transform->worldScale();
  // Under ancestors scaled by 2, a wanted 3 becomes 1.5. An axis whose scale is zero, subnormal,
  // infinite or NaN gets 0 instead of a useless quotient.
  for (int i = 0; i < 3; ++i)
    worldScale[i] = std::isnormal(above[i]) ? worldScale[i] / above[i] : 0;
  transform->setLocalScale(worldScale);
}

bool UIHelper::IsLocalizeMirror(const std::vector<std::string>& mirrorOptLang) {
  return std::count(mirrorOptLang.begin(), mirrorOptLang.end(), currentLanguage()) > 0;
}

void UIHelper::describe(Class<UIHelper>& c) {
  c.name("Kvrn.UI.UIHelper");
  c.methods<&UIHelper::SetWorldScale, &UIHelper::IsLocalizeMirror>();
}

}  // namespace kvrn
