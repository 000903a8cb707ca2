// Texts, places and values of widgets.
#include "core/logger.h"
#include "engine/animation/state_machine.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/render/material.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/text_input.h"
#include "media/skelan_play_animation.h"
#include "ui/controls/theme_view_auto_builder.h"
#include "ui/layout/rect_transform_extensions.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/localize.h"
#include "ui/text/right_to_left.h"

namespace kvrn {
namespace {

// An object, or none with the error line that all these operations share.
template <class T>
T* present(T* object) {
  if (!object) D::LogError("obj is null");
  return object;
}

RectTransform* rectOf(Object* obj) {
  if (!present(obj)) return nullptr;
  auto* place = cast<Transform>(obj);
  if (auto* go = cast<SceneObject>(obj)) place = &go->transform();
  RectTransform* rect = place ? place->rect() : nullptr;
  if (!rect) D::LogError("recttransfomr is null");
  return rect;
}

void setAlpha(Graphic& graphic, float alpha) {
  Color color = graphic.color();
  color.a = alpha;
  graphic.setColor(color);
}

}  // namespace

// --- Texts ---

void UIManager::Motor_SetTextLineSpacing(Label* text, float lineSpacing) {
  if (auto& fix = hotfix<&UIManager::Motor_SetTextLineSpacing>) return fix(text, lineSpacing);
  if (!text) return log::error("!!! Motor_SetTextLineSpacing text == null");
  // The layout looks at the text whenever it changes, and must know by then.
  if (auto* layout = text->object().get<LocalizeLayoutText>()) layout->SetLineSpacing(lineSpacing);
  text->setLineSpacing(lineSpacing);
}

void UIManager::Motor_SetTextAlignment(Label* text, TextAnchor alignment) {
  if (auto& fix = hotfix<&UIManager::Motor_SetTextAlignment>) return fix(text, alignment);
  if (!text) return log::error("!!! Motor_SetTextAlignment text == null");
  if (auto* layout = text->object().get<LocalizeLayoutText>()) layout->SetAlignment(alignment);
  text->setAlignment(alignment);
}

void UIManager::Motor_SetTextEnableAnchorFix(Label* text, bool enable) {
  if (auto& fix = hotfix<&UIManager::Motor_SetTextEnableAnchorFix>) return fix(text, enable);
  if (!text) return log::error("!!! Motor_SetTextEnableAnchorFix text == null");
  if (auto* layout = text->object().get<LocalizeLayoutText>()) layout->SetEnableAnchorFix(enable);
}

void UIManager::Motor_SetAllTextEnableAnchorFix(SceneObject* go, bool enable) {
  if (auto& fix = hotfix<&UIManager::Motor_SetAllTextEnableAnchorFix>) return fix(go, enable);
  if (!go) return;
  for (Label* text : go->getAllBelow<Label>(Search::InactiveToo)) {
    Motor_SetTextEnableAnchorFix(text, enable);
  }
}

void UIManager::Motor_SetInputFieldRTL(const Ref<TextInput>& inputField, bool isRTL) {
  if (auto& fix = hotfix<&UIManager::Motor_SetInputFieldRTL>) return fix(inputField, isRTL);
  Label* text = inputField->label();
  if (!text) return D::LogError("Motor_SetInputFieldRTL inputField.textComponent == null");
  text->setAlignment(
      static_cast<TextAnchor>(GetTextAnchor(static_cast<int32_t>(text->alignment()), isRTL)));
  if (auto* bothWays = cast<RightToLeftLabel>(text)) bothWays->setRightToLeft(isRTL);
}

int32_t UIManager::GetTextAnchor(int32_t textAlignment, bool isRTL) {
  if (auto& fix = hotfix<&UIManager::GetTextAnchor>) return fix(textAlignment, isRTL);
  if (textAlignment < 0 || textAlignment > 8) {
    throw NativeError("GetTextAnchor invalid textAlignment: " + std::to_string(textAlignment));
  }
  constexpr int32_t left = 0, middle = 1, right = 2;  // in each row
  const int32_t column = textAlignment % 3;
  return textAlignment - column + (column == middle ? middle : isRTL ? right : left);
}

// --- Places ---

void UIManager::NormalizeRectTransform(Object* obj) {
  if (auto& fix = hotfix<&UIManager::NormalizeRectTransform>) return fix(obj);
  RectTransform* rect = rectOf(obj);
  if (!rect) return;
  rect->setLocalScale(Vec3(1));
  rect->setLocalPosition(Vec3(0));
  rect->setAnchorMin(Vec2(0));
  rect->setAnchorMax(Vec2(1));
  rect->setPivot(Vec2(0.5f));
  rect->setOffsetMin(Vec2(0));
  rect->setOffsetMax(Vec2(0));
}

void UIManager::NormalizeRectTransform2(Object* obj) {
  if (auto& fix = hotfix<&UIManager::NormalizeRectTransform2>) return fix(obj);
  RectTransform* rect = rectOf(obj);
  if (!rect) return;
  rect->setLocalScale(Vec3(1));
  rect->setLocalEuler(Vec3(0));
}

void UIManager::Motor_SetRectAnchor(Object* obj, int32_t anchorType) {
  if (auto& fix = hotfix<&UIManager::Motor_SetRectAnchor>) return fix(obj, anchorType);
  if (anchorType > 8) return D::LogError("this anchor not support");
  RectTransform* rect = rectOf(obj);
  if (!rect || !rect->parent()) return;
  const Vec2 before = rect->anchorMin();
  RectTransformExtensions::SetAnchor(rect, static_cast<AnchorPresets>(anchorType));
  if (!rect->parent()->rect()) return;
  // As if the parent were a window for the screen that windows are made for.
  rect->setAnchoredPosition(rect->anchoredPosition() +
                            (before - rect->anchorMin()) * Vec2(1920, 1080));
}

void UIManager::Motor_AddRectTransform(SceneObject* obj) {
  if (auto& fix = hotfix<&UIManager::Motor_AddRectTransform>) return fix(obj);
  if (present(obj)) obj->transform().makeRect();
}

void UIManager::Motor_NoramlizeTrasnform(SceneObject* obj) {
  if (auto& fix = hotfix<&UIManager::Motor_NoramlizeTrasnform>) return fix(obj);
  if (!present(obj)) return;
  obj->transform().setLocalPosition(Vec3(0));
  obj->transform().setLocalEuler(Vec3(0));
  obj->transform().setLocalScale(Vec3(1));
}

void UIManager::Motor_SetLocalPosition(SceneObject* obj, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetLocalPosition>) return fix(obj, x, y, z);
  if (present(obj)) obj->transform().setLocalPosition({x, y, z});
}

void UIManager::Motor_SetLocalEulerAngles(SceneObject* obj, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetLocalEulerAngles>) return fix(obj, x, y, z);
  if (present(obj)) obj->transform().setLocalEuler({x, y, z});
}

void UIManager::Motor_SetLocalScale(SceneObject* obj, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetLocalScale>) return fix(obj, x, y, z);
  if (present(obj)) obj->transform().setLocalScale({x, y, z});
}

void UIManager::Motor_SetParentTransform(SceneObject* child, SceneObject* parent) {
  if (auto& fix = hotfix<&UIManager::Motor_SetParentTransform>) return fix(child, parent);
  if (child && parent) child->transform().setParent(&parent->transform());
}

namespace {
// False, with an error line that names the operation, when there is no rectangle.
bool findCorners(SceneObject* go, const std::string& operation, Vec3 (&corners)[4]) {
  RectTransform* rect = go ? go->transform().rect() : nullptr;
  if (rect) {
    rect->worldCorners(corners);
  } else {
    D::LogError(operation + (go ? " GetComponent RectTransform is null!" : " obj is null!"));
  }
  return rect;
}
}  // namespace

Vec4 UIManager::Motor_GetUIWorldCorner(SceneObject* gameObject) {
  if (auto& fix = hotfix<&UIManager::Motor_GetUIWorldCorner>) return fix(gameObject);
  Vec3 corners[4];
  if (!findCorners(gameObject, "Motor_GetUIWorldCorner", corners)) return Vec4(0);
  return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

void UIManager::Motor_GetUILeftBottomAndRightTopWorldCorner(SceneObject* gameObject,
                                                            Vec3& lbWorldPos, Vec3& rtWorldPos) {
  if (auto& fix = hotfix<&UIManager::Motor_GetUILeftBottomAndRightTopWorldCorner>) {
    return fix(gameObject, lbWorldPos, rtWorldPos);
  }
  Vec3 corners[4];
  const bool found =
      findCorners(gameObject, "Motor_GetUILeftBottomAndRightTopWorldCorner", corners);
  lbWorldPos = found ? corners[0] : Vec3(0);
  rtWorldPos = found ? corners[2] : Vec3(0);
}

void UIManager::Motor_RecaculHorizontalLayout(SceneObject* go) {
  if (auto& fix = hotfix<&UIManager::Motor_RecaculHorizontalLayout>) return fix(go);
  if (RectTransform* rect = go ? go->transform().rect() : nullptr) rebuildNow(*rect);
}

void UIManager::Motor_SetRaycastTargrtHierarchy(SceneObject* rootGo, bool isActive) {
  if (auto& fix = hotfix<&UIManager::Motor_SetRaycastTargrtHierarchy>) return fix(rootGo, isActive);
  if (!rootGo) return;
  for (Graphic* graphic : rootGo->getAllBelow<Graphic>()) graphic->setRaycastTarget(isActive);
}

// --- Widgets and animations ---

void UIManager::Motor_QGUIDropdownSetOptions(DropDown* dropdown, const ScriptTable& optionList) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIDropdownSetOptions>) {
    return fix(dropdown, optionList);
  }
  if (!dropdown) return;
  std::vector<DropDownOption> options;
  if (optionList) {
    for (auto& [key, value] : optionList.entries()) {
      if (key.isNumber()) options.push_back({value.toText(), nullptr});
    }
  }
  dropdown->setOptions(std::move(options));
}

void UIManager::Motor_QGUISetImageAlpha(Image* obj, float alpha) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUISetImageAlpha>) return fix(obj, alpha);
  if (!obj) return D::LogError("Motor_QGUISetImageAlpha: Can't find Image");
  setAlpha(*obj, alpha);
}

void UIManager::Motor_QGUISetGraphicAlpha(Object* obj, float alpha) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUISetGraphicAlpha>) return fix(obj, alpha);
  auto* graphic = cast<Graphic>(obj);
  if (!graphic) return D::LogError("Motor_QGUISetGraphicAlpha: Can't find Graphic");
  setAlpha(*graphic, alpha);
}

void UIManager::Motor_QGUISetImageSpriteGrey(Image* obj, bool b) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUISetImageSpriteGrey>) return fix(obj, b);
  if (!obj) return D::LogError("Motor_QGUISetImageSpriteGrey: Can't find Image");
  // The default one belongs to all widgets.
  Material* material = obj->materialForRendering();
  if (material != Graphic::defaultMaterial()) material->setNumber("_IsGray", b);
}

void UIManager::Motor_PlayAnimatorBool(StateMachine* ani, const std::string& stateName,
                                       bool state) {
  if (auto& fix = hotfix<&UIManager::Motor_PlayAnimatorBool>) return fix(ani, stateName, state);
  if (ani) ani->setBool(stateName, state);
}

void UIManager::Motor_AddKeyframe(InOut<std::optional<Curve>> curve, float time, float value,
                                  float inTangent, float outTangent, float inWeight,
                                  float outWeight) {
  if (auto& fix = hotfix<&UIManager::Motor_AddKeyframe>) {
    return fix(curve, time, value, inTangent, outTangent, inWeight, outWeight);
  }
  if (!curve.value) return D::LogError("curve is null");
  curve.value->add({time, value, inTangent, outTangent, inWeight, outWeight});
}

void UIManager::Motor_ModifySkelanAnimationLst(
    SceneObject* rootGo, const std::optional<std::vector<std::string>>& animationLst) {
  if (auto& fix = hotfix<&UIManager::Motor_ModifySkelanAnimationLst>) {
    return fix(rootGo, animationLst);
  }
  if (!rootGo) return D::LogError("Motor_ModifySkelanAnimationLst error, rootGo == null");
  if (!animationLst) {
    return D::LogError("Motor_ModifySkelanAnimationLst error, animationLst == null");
  }
  if (auto* player = rootGo->getBelow<SkelanPlayAnimation>()) {
    player->ModifyAnimationLst(*animationLst);
  }
}

void UIManager::ChangeThemeViewAutoBuilder(SceneObject* go, const std::string& postfix,
                                           const Value& ownerId) {
  if (auto& fix = hotfix<&UIManager::ChangeThemeViewAutoBuilder>) return fix(go, postfix, ownerId);
  if (!go) return D::LogError("go is null");
  auto* builder = go->get<ThemeViewAutoBuilder>();
  if (!builder) return D::LogError("viewAutoBuilder is null");
  builder->Postfix = postfix;
  builder->UpdateView(builder->ThemePrefix, ownerId, "");
}

void UIManager::describeSetters(Class<UIManager>& c) {
  using M = UIManager;
  c.method<&M::Motor_SetTextLineSpacing>();
  c.method<&M::Motor_SetTextAlignment>();
  c.method<&M::Motor_SetTextEnableAnchorFix>();
  c.method<&M::Motor_SetAllTextEnableAnchorFix>();
  c.method<&M::Motor_SetInputFieldRTL>();
  c.method<&M::GetTextAnchor>();
  c.method<&M::NormalizeRectTransform>();
  c.method<&M::NormalizeRectTransform2>();
  c.method<&M::Motor_SetRectAnchor>();
  c.method<&M::Motor_AddRectTransform>();
  c.method<&M::Motor_NoramlizeTrasnform>();
  c.method<&M::Motor_SetLocalPosition>().defaults({0, 0, 0});
  c.method<&M::Motor_SetLocalEulerAngles>().defaults({0, 0, 0});
  c.method<&M::Motor_SetLocalScale>().defaults({0, 0, 0});
  c.method<&M::Motor_SetParentTransform>();
  c.method<&M::Motor_GetUIWorldCorner>();
  c.method<&M::Motor_GetUILeftBottomAndRightTopWorldCorner>();
  c.method<&M::Motor_RecaculHorizontalLayout>();
  c.method<&M::Motor_SetRaycastTargrtHierarchy>();
  c.method<&M::Motor_QGUIDropdownSetOptions>();
  c.method<&M::Motor_QGUISetImageAlpha>();
  c.method<&M::Motor_QGUISetGraphicAlpha>();
  c.method<&M::Motor_QGUISetImageSpriteGrey>();
  c.method<&M::Motor_PlayAnimatorBool>();
  c.method<&M::Motor_AddKeyframe>();
  c.method<&M::Motor_ModifySkelanAnimationLst>();
  c.method<&M::ChangeThemeViewAutoBuilder>();
}

}  // namespace kvrn
