// Texts, places and values of widgets.
#include "core/defines.h"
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
#include "ui/manager/ui_helpers.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/right_to_left.h"

namespace kvrn {
namespace {

// An object, or none with the error line that all these operations share.
template <class T>
T* present(T* object) {
  // Returns the pointer it was given, so that callers can use the call itself as their condition
  // and need no error line of their own.
  if (!object) D::LogError("obj is null");
  return object;
}

RectTransform* rectOf(Object* obj) {
  if (!present(obj)) return nullptr;
  // Accepts a transform or a scene object. Anything else leaves place null and ends in the second
  // error line, as does a transform without a rectangle. Callers just return on null, because the
  // reason has been logged by then.
  auto* place = cast<Transform>(obj);
  if (auto* go = cast<SceneObject>(obj)) place = &go->transform();
  RectTransform* rect = place ? place->rect() : nullptr;
  if (!rect) D::LogError("recttransfomr is null");
  return rect;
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

// Keeps the order used for the line spacing, the layout component before the label, for the same
// reason. A label without that component is simply set.
void UIManager::Motor_SetTextAlignment(Label* text, TextAnchor alignment) {
  if (auto& fix = hotfix<&UIManager::Motor_SetTextAlignment>) return fix(text, alignment);
  if (!text) return log::error("!!! Motor_SetTextAlignment text == null");
  if (auto* layout = text->object().get<LocalizeLayoutText>()) layout->SetAlignment(alignment);
  text->setAlignment(alignment);
}

void UIManager::Motor_SetTextEnableAnchorFix(Label* text, bool enable) {
  if (auto& fix = hotfix<&UIManager::Motor_SetTextEnableAnchorFix>) return fix(text, enable);
  if (!text) return log::error("!!! Motor_SetTextEnableAnchorFix text == null");
  // The setting lives in the layout component alone. A label without one is left as it is, with no
  // error line.
  if (auto* layout = text->object().get<LocalizeLayoutText>()) layout->SetEnableAnchorFix(enable);
}

static void Motor_SetAllTextEnableAnchorFix(SceneObject* go, bool enable) {  // below, too
  if (!go) return;
  // Includes labels on inactive objects, so that they have the setting by the time they are shown.
  for (Label* text : go->getAllBelow<Label>(Search::InactiveToo)) {
    // Goes through the public method, so a replacement set in hotfix for a single label applies
    // here too.
    UIManager::Motor_SetTextEnableAnchorFix(text, enable);
  }
}

// The input field must exist, as it is used without a test; a missing label inside it is reported.
static void Motor_SetInputFieldRTL(const Ref<TextInput>& inputField, bool isRTL) {
  Label* text = inputField->label();
  if (!text) return D::LogError("Motor_SetInputFieldRTL inputField.textComponent == null");
  // The new alignment depends on the row and on isRTL, not on the side the text was on before.
  // Calling this again with the same flag therefore changes nothing more.
  text->setAlignment(static_cast<TextAnchor>(
      UIManager::GetTextAnchor(static_cast<int32_t>(text->alignment()), isRTL)));
  // Other kinds of label change their side but have no reading direction to set.
  if (auto* bothWays = cast<RightToLeftLabel>(text)) bothWays->setRightToLeft(isRTL);
}

int32_t UIManager::GetTextAnchor(int32_t textAlignment, bool isRTL) {
  if (auto& fix = hotfix<&UIManager::GetTextAnchor>) return fix(textAlignment, isRTL);
  // Values outside of the three rows of three are a caller's mistake and raise an error, where
  // most setters here just log and return.
  if (textAlignment < 0 || textAlignment > 8) {
    throw NativeError("GetTextAnchor invalid textAlignment: " + std::to_string(textAlignment));
  }
  constexpr int32_t left = 0, middle = 1, right = 2;  // in each row
  const int32_t column = textAlignment % 3;
  // Taking the column away gives the first number of the row, and the new column is added to it.
  // With isRTL, 3 becomes 5 and 5 stays 5; without it, 5 becomes 3. The middle column stays, so 4
  // is 4 either way. Whether the text was left or right before makes no difference.
  return textAlignment - column + (column == middle ? middle : isRTL ? right : left);
}

// --- Places ---

// Takes a rectangle or its object. The first fills the parent, the second only turns and scales.
static void NormalizeRectTransform(Object* obj) {
  if (RectTransform* rect = rectOf(obj)) stretchOverParent(&rect->object());
}

static void NormalizeRectTransform2(Object* obj) {
  RectTransform* rect = rectOf(obj);
  if (!rect) return;
  // Position, anchors and size stay untouched here.
  rect->setLocalScale(Vec3(1));
  rect->setLocalEuler(Vec3(0));
}

// Stays in its place, as long as the parent has the reference size.
static void Motor_SetRectAnchor(Object* obj, int32_t anchorType) {
  if (anchorType > 8) return D::LogError("this anchor not support");
  RectTransform* rect = rectOf(obj);
  if (!rect || !rect->parent()) return;
  // Has to be read before SetAnchor replaces it, since the move below is worked out from the
  // difference. If the anchor goes from x = 0 to x = 0.5 and the reference width were 1000, the
  // anchored position changes by (0 - 0.5) * 1000 = -500, which makes up for the anchor's shift of
  // 500 to the right.
  const Vec2 before = rect->anchorMin();
  RectTransformExtensions::SetAnchor(rect, static_cast<AnchorPresets>(anchorType));
  // Under a parent without a rectangle the new anchor stays set, but the position isn't adjusted.
  if (!rect->parent()->rect()) return;
  // As if the parent were a window for the screen that windows are made for.
  rect->setAnchoredPosition(rect->anchoredPosition() +
                            (before - rect->anchorMin()) *
                                Vec2(Setting::eScreenStdWidth, Setting::eScreenStdHeight));
}

static void Motor_AddRectTransform(SceneObject* obj) {
  if (present(obj)) obj->transform().makeRect();
}

// Unlike NormalizeRectTransform2 this also moves the object to its parent's origin, and it needs
// no rectangle.
static void Motor_NoramlizeTrasnform(SceneObject* obj) {
  if (!present(obj)) return;
  obj->transform().setLocalPosition(Vec3(0));
  obj->transform().setLocalEuler(Vec3(0));
  obj->transform().setLocalScale(Vec3(1));
}

static void Motor_SetLocalPosition(SceneObject* obj, float x, float y, float z) {
  if (present(obj)) obj->transform().setLocalPosition({x, y, z});
}

static void Motor_SetLocalEulerAngles(SceneObject* obj, float x, float y, float z) {
  if (present(obj)) obj->transform().setLocalEuler({x, y, z});
}

static void Motor_SetLocalScale(SceneObject* obj, float x, float y, float z) {
  if (present(obj)) obj->transform().setLocalScale({x, y, z});
}

static void Motor_SetParentTransform(SceneObject* child, SceneObject* parent) {
  // A null parent doesn't detach the child: if either is missing, nothing happens and nothing is
  // logged.
  if (child && parent) child->transform().setParent(&parent->transform());
}

namespace {
// False, with an error line that names the operation, when there is no rectangle.
bool findCorners(SceneObject* go, const std::string& operation, Vec3 (&corners)[4]) {
  // One null pointer covers both failures, and the message tells them apart by looking at go
  // again. The corners aren't written on failure, so callers must bring their own values for that
  // case.
  RectTransform* rect = go ? go->transform().rect() : nullptr;
  if (rect) {
    rect->worldCorners(corners);
  } else {
    D::LogError(operation + (go ? " GetComponent RectTransform is null!" : " obj is null!"));
  }
  return rect;
}
}  // namespace

// Left, bottom, right and top in the world.
static Vec4 Motor_GetUIWorldCorner(SceneObject* gameObject) {
  Vec3 corners[4];
  if (!findCorners(gameObject, "Motor_GetUIWorldCorner", corners)) return Vec4(0);
  // Corners 0 and 2 lie opposite each other, which is enough for the four edges of an upright
  // rectangle. For a turned one they are still its own two corners and not the edges of a box
  // around it. The zeros returned on failure can't be told from a real result by their value; the
  // error line makes the difference.
  return {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
}

static void Motor_GetUILeftBottomAndRightTopWorldCorner(SceneObject* gameObject, Vec3& lbWorldPos,
                                                        Vec3& rtWorldPos) {
  Vec3 corners[4];
  const bool found =
      findCorners(gameObject, "Motor_GetUILeftBottomAndRightTopWorldCorner", corners);
  // Both results are written on failure too, so the caller never goes on with values from an
  // earlier call.
  lbWorldPos = found ? corners[0] : Vec3(0);
  rtWorldPos = found ? corners[2] : Vec3(0);
}

static void Motor_RecaculHorizontalLayout(SceneObject* go) {
  // Rebuilds within the call, so sizes can be read right after it. A missing object or rectangle
  // is passed over without an error line.
  if (RectTransform* rect = go ? go->transform().rect() : nullptr) rebuildNow(*rect);
}

static void Motor_SetRaycastTargrtHierarchy(SceneObject* rootGo, bool isActive) {
  if (!rootGo) return;
  // The search is left at its default here, while the one for labels above asks for inactive
  // objects explicitly.
  for (Graphic* graphic : rootGo->getAllBelow<Graphic>()) graphic->setRaycastTarget(isActive);
}

// --- Widgets and animations ---

static void Motor_QGUIDropdownSetOptions(DropDown* dropdown, const ScriptTable& optionList) {
  if (!dropdown) return;
  std::vector<DropDownOption> options;
  // Without a table the list stays empty and is still set, which removes the options the widget
  // had before.
  if (optionList) {
    for (auto& [key, value] : optionList.entries()) {
      // Entries under other keys, such as a named field in the table, are no options and are left
      // out. The options keep the order in which entries() gives them.
      if (key.isNumber()) options.push_back({value.toText(), nullptr});
    }
  }
  dropdown->setOptions(std::move(options));
}

static void Motor_QGUISetImageAlpha(Image* obj, float alpha) {
  if (!obj) return D::LogError("Motor_QGUISetImageAlpha: Can't find Image");
  obj->setAlpha(alpha);
}

static void Motor_QGUISetGraphicAlpha(Object* obj, float alpha) {
  // Takes any kind of Graphic, where Motor_QGUISetImageAlpha insists on an Image.
  auto* graphic = cast<Graphic>(obj);
  if (!graphic) return D::LogError("Motor_QGUISetGraphicAlpha: Can't find Graphic");
  graphic->setAlpha(alpha);
}

static void Motor_QGUISetImageSpriteGrey(Image* obj, bool b) {  // with all that share its material
  if (!obj) return D::LogError("Motor_QGUISetImageSpriteGrey: Can't find Image");
  // The default one belongs to all widgets.
  Material* material = obj->materialForRendering();
  // An image that is drawn with the default material is therefore left as it is; turning grey
  // needs a material of its own. The flag is written as the number 1 or 0.
  if (material != Graphic::defaultMaterial()) material->setNumber("_IsGray", b);
}

static void Motor_PlayAnimatorBool(StateMachine* ani, const std::string& stateName, bool state) {
  if (ani) ani->setBool(stateName, state);
}

static void Motor_AddKeyframe(InOut<std::optional<Curve>> curve, float time, float value,
                              float inTangent, float outTangent, float inWeight, float outWeight) {
  // An absent curve is an error, while a curve without keys is fine and gets its first one. The
  // key goes into the caller's own curve, as the parameter is handed in and out.
  if (!curve.value) return D::LogError("curve is null");
  curve.value->add({time, value, inTangent, outTangent, inWeight, outWeight});
}

static void Motor_ModifySkelanAnimationLst(
    SceneObject* rootGo, const std::optional<std::vector<std::string>>& animationLst) {
  if (!rootGo) return D::LogError("Motor_ModifySkelanAnimationLst error, rootGo == null");
  // A missing list is refused, but an empty one is a valid value and is passed on.
  if (!animationLst) {
    return D::LogError("Motor_ModifySkelanAnimationLst error, animationLst == null");
  }
  // Having no player below the object isn't treated as an error.
  if (auto* player = rootGo->getBelow<SkelanPlayAnimation>()) {
    player->ModifyAnimationLst(*animationLst);
  }
}

static void ChangeThemeViewAutoBuilder(SceneObject* go, const std::string& postfix,
                                       const Value& ownerId) {
  if (!go) return D::LogError("go is null");
  auto* builder = go->get<ThemeViewAutoBuilder>();
  if (!builder) return D::LogError("viewAutoBuilder is null");
  // Must be set before the update, because UpdateView isn't given the postfix as an argument. The
  // prefix is passed back unchanged from the builder itself.
  builder->Postfix = postfix;
  builder->UpdateView(builder->ThemePrefix, ownerId, "");
}

void UIManager::describeSetters(Class<UIManager>& c) {
  using M = UIManager;
  c.methods<&M::Motor_SetTextLineSpacing, &M::Motor_SetTextAlignment,
            &M::Motor_SetTextEnableAnchorFix, &Motor_SetAllTextEnableAnchorFix,
            &Motor_SetInputFieldRTL, &M::GetTextAnchor, &NormalizeRectTransform,
            &NormalizeRectTransform2, &Motor_SetRectAnchor, &Motor_AddRectTransform,
            &Motor_NoramlizeTrasnform>();
  // Coordinates that a call leaves out count as 0 and don't keep their present value: a position
  // given by x alone also sets y and z to 0.
  c.method<&Motor_SetLocalPosition>().defaults({0, 0, 0});
  c.method<&Motor_SetLocalEulerAngles>().defaults({0, 0, 0});
  c.method<&Motor_SetLocalScale>().defaults({0, 0, 0});
  c.methods<&Motor_SetParentTransform, &Motor_GetUIWorldCorner,
            &Motor_GetUILeftBottomAndRightTopWorldCorner, &Motor_RecaculHorizontalLayout,
            &Motor_SetRaycastTargrtHierarchy, &Motor_QGUIDropdownSetOptions,
            &Motor_QGUISetImageAlpha, &Motor_QGUISetGraphicAlpha, &Motor_QGUISetImageSpriteGrey,
            &Motor_PlayAnimatorBool, &Motor_AddKeyframe, &Motor_ModifySkelanAnimationLst,
            &ChangeThemeViewAutoBuilder>();
}

}  // namespace kvrn
