// Colours and effects of widgets.
#include "core/logger.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/shadow.h"
#include "ui/looks/outlines.h"
#include "ui/looks/vertex_gradient_color.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// Recolours and restyles widgets: shadows, outlines, labels, images and gradients. The entry
// points that take a scene object test it first with the check here, which logs a null one, then
// look up the components on that object and set them; nothing is remembered between calls. Colours
// that come as text are parsed on the way, and an unreadable one is logged and leaves the widget
// as it was, except in the gradient that takes texts, where it turns white. The member functions
// ask for a hotfix before anything else, while the file-local ones run directly. The last function
// registers them all with the class description.
bool isThere(SceneObject* go, const char* operation) {
  if (!go) D::LogErrorFormat("GameObject in {0} is null, please check!", operation);
  return go;
}

// The empty optional is the signal to change nothing; the failure is already logged here, so
// callers just return.
std::optional<Color> readColor(const std::string& text) {
  const auto color = parseColor(text);
  if (!color) D::LogError("TryParseHtmlString failed!!!!" + text);
  return color;
}

// The graphic on the object that is meant.
template <class T>
void colorGraphic(Object* obj, const std::string& text, const char* missing) {
  SceneObject* go = sceneObjectOf(obj);
  T* graphic = go ? go->get<T>() : nullptr;
  // A missing object and an object without a T end in the same message, since both leave graphic
  // null.
  if (!graphic) return D::LogError(missing);
  if (const auto color = readColor(text)) graphic->setColor(*color);
}

// Reuses an effect that is already there, so repeated calls do not stack gradients, and switches
// it on because an existing one may have been disabled.
template <class T>
T* enabledEffect(SceneObject* go) {
  T* effect = go->getOrAdd<T>();
  effect->setEnabled(true);
  return effect;
}

}  // namespace

// A hotfix bound to this member replaces the whole body. It is asked for before the null check, so
// the replacement must cope with a null object itself.
void UIManager::Motor_QGUIModifyShadowColor(SceneObject* go, Color col) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIModifyShadowColor>) return fix(go, col);
  if (!isThere(go, "Motor_QGUIModifyShadowColor")) return;
  for (Shadow* shadow : go->getAll<Shadow>()) shadow->setEffectColor(col);
}

static void Motor_QGUIModifyShadowDistance(SceneObject* go, int32_t x, int32_t y) {
  if (!isThere(go, "Motor_QGUIModifyShadowDistance")) return;
  // Sets one distance on each shadow of the object; an object without shadows is passed over in
  // silence.
  for (Shadow* shadow : go->getAll<Shadow>()) shadow->setEffectDistance(Vec2(x, y));
}

static void Motor_QGUIModifyOutlineOptColor(SceneObject* go, Color col) {
  if (!isThere(go, "Motor_QGUIModifyOutlineOptColor")) return;
  for (OutlineOpt* outline : go->getAll<OutlineOpt>()) outline->setEffectColor(col);
}

// The width applies to each outline on the object itself, not to those of its children.
void UIManager::Motor_QGUIModifyOutlineOptWidth(SceneObject* go, int32_t width) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIModifyOutlineOptWidth>) return fix(go, width);
  if (!isThere(go, "Motor_QGUIModifyOutlineOptWidth")) return;
  for (OutlineOpt* outline : go->getAll<OutlineOpt>()) outline->setEffectWidth(width);
}

void UIManager::Motor_QGUIModifyOutlineOptColor2(SceneObject* go, const std::string& colStr) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIModifyOutlineOptColor2>) return fix(go, colStr);
  if (!isThere(go, "Motor_QGUIModifyOutlineOptColor")) return;
  // Parsed once before the loop, so a bad text gives one log entry and no outline is touched.
  const auto color = readColor(colStr);
  if (!color) return;
  for (OutlineOpt* outline : go->getAll<OutlineOpt>()) outline->setEffectColor(*color);
}

static void Motor_QGUIModifyTextColor(Object* obj, const std::string& colStr) {
  colorGraphic<Label>(obj, colStr, "no text component!!!");
}

static void Motor_QGUIModifyImageColor(Object* obj, const std::string& colStr) {
  colorGraphic<Image>(obj, colStr, "no image component!!!");
}

// Adds an outline with shadows that start switched off, so their presence alone fixes the order.
// "shadowIsOutside" gives outline, shadow; "strokeIsOutside" gives shadow, outline; any other
// text, the empty default included, gives shadow, outline, shadow.
void UIManager::Motor_QGUIModifyTextOutLine(SceneObject* go, const std::string& type) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIModifyTextOutLine>) return fix(go, type);
  // An outline that is already there ends the call, so a second call with another type does not
  // rearrange the effects.
  if (!isThere(go, "Motor_QGUIModifyTextOutLine") || go->get<OutlineOpt>()) return;
  // The effects act in the order of their adding.
  const bool shadowBefore = type != "shadowIsOutside", shadowBehind = type != "strokeIsOutside";
  if (shadowBefore) go->add<OutlineOptShadow>()->setEnabled(false);
  go->add<OutlineOpt>();
  if (shadowBehind) go->add<OutlineOptShadow>()->setEnabled(false);
}

static void Motor_QGUIModifyTextGradientColor(SceneObject* go, Color topColor, Color bottomColor,
                                              Color leftColor, Color rightColor,
                                              float offsetVertical, float offsetHorizontal) {
  if (!isThere(go, "Motor_QGUITextGradientColor")) return;
  // All four sides and both offsets are overwritten on each call, so nothing of an earlier
  // gradient remains.
  auto* gradient = enabledEffect<SideGradient>(go);
  gradient->setTopColor(topColor);
  gradient->setBottomColor(bottomColor);
  gradient->setLeftColor(leftColor);
  gradient->setRightColor(rightColor);
  gradient->setVerticalOffset(offsetVertical);
  gradient->setHorizontalOffset(offsetHorizontal);
}

static void Motor_QGUIModifyVertexGradientColor(SceneObject* go, Color topLeftColor,
                                                Color bottomLeftColor, Color bottomRightColor,
                                                Color topRightColor, float offsetVertical,
                                                float offsetHorizontal) {
  if (!isThere(go, "Motor_QGUIVertexGradientColor")) return;
  auto* gradient = enabledEffect<VertexGradientColor>(go);
  gradient->setColorTopLeft(topLeftColor);
  gradient->setColorBottomLeft(bottomLeftColor);
  gradient->setColorBottomRight(bottomRightColor);
  gradient->setColorTopRight(topRightColor);
  gradient->setGradientOffsetVertical(offsetVertical);
  gradient->setGradientOffsetHorizontal(offsetHorizontal);
}

static void Motor_QGUIModifyGradientColor(SceneObject* go, const std::string& topColor,
                                          const std::string& bottomColor,
                                          const std::string& leftColor,
                                          const std::string& rightColor, float offsetVertical,
                                          float offsetHorizontal) {
  if (!isThere(go, "Motor_QGUITextGradientColor")) return;
  auto* gradient = enabledEffect<SideGradient>(go);
  // Takes the setter as a member pointer, so the four sides share one rule: an empty text keeps
  // the side's present colour, an unreadable one makes it white without a log entry. With "" for
  // the top and a misspelt bottom, the top stays and the bottom turns white.
  auto set = [&](void (SideGradient::*side)(Color), const std::string& text) {
    if (!text.empty()) (gradient->*side)(parseColor(text).value_or(kWhite));
  };
  set(&SideGradient::setTopColor, topColor);
  set(&SideGradient::setBottomColor, bottomColor);
  set(&SideGradient::setLeftColor, leftColor);
  set(&SideGradient::setRightColor, rightColor);
  // The offsets have no such "keep" value: leaving them out resets them to the default 0.
  gradient->setVerticalOffset(offsetVertical);
  gradient->setHorizontalOffset(offsetHorizontal);
}

static void Motor_QGUIModifyTextFontStyle(SceneObject* go, bool useBold, bool useItalic) {
  if (!isThere(go, "Motor_QGUIModifyTextFontStyle")) return;
  auto* text = go->get<Label>();
  if (!text) return D::LogError("no text component on " + go->name());
  // The style is a sum of bits, 1 for bold and 2 for italic: both give 3, neither gives 0. It
  // replaces the former style, so false takes a trait away.
  text->setFontStyle((useBold ? 1 : 0) + (useItalic ? 2 : 0));
}

void UIManager::describeColors(Class<UIManager>& c) {
  using M = UIManager;
  c.methods<&M::Motor_QGUIModifyShadowColor, &Motor_QGUIModifyShadowDistance,
            &Motor_QGUIModifyOutlineOptColor, &M::Motor_QGUIModifyOutlineOptWidth,
            &M::Motor_QGUIModifyOutlineOptColor2, &Motor_QGUIModifyTextColor,
            &Motor_QGUIModifyImageColor>();
  // The defaults stand for the last parameters: here the type, and in the three gradients below
  // the two offsets.
  c.method<&M::Motor_QGUIModifyTextOutLine>().defaults({""});
  c.method<&Motor_QGUIModifyTextGradientColor>().defaults({0, 0});
  c.method<&Motor_QGUIModifyVertexGradientColor>().defaults({0, 0});
  c.method<&Motor_QGUIModifyGradientColor>().defaults({0, 0});
  c.method<&Motor_QGUIModifyTextFontStyle>();
}

}  // namespace kvrn
