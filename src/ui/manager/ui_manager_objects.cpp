// Scene objects and UI effects.
#include "app/custom_application.h"
#include "core/event_manager.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer_event.h"
#include "engine/render/collider.h"
#include "engine/render/material.h"
#include "engine/scene/rect_bounds.h"
#include "fx/ui_fx.h"
#include "ui/controls/button_units.h"
#include "ui/controls/buttons.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- Placement and activation ---

namespace {
// Gives nothing when o is neither a scene object nor a component of one. The setters below then do
// nothing, without an error.
Transform* placeOf(Object* o) {
  SceneObject* go = sceneObjectOf(o);
  return go ? &go->transform() : nullptr;
}
}  // namespace

// Of a scene object or the one that a component belongs to; nothing for anything else.
static void Motor_SafeSetActive(Object* o, bool active) {
  if (SceneObject* go = sceneObjectOf(o)) go->setActive(active);
}

static void Motor_EnableGoCollider(Object* o, bool bEnable) {
  SceneObject* go = sceneObjectOf(o);
  // Switches a collider on the object itself; those on its children stay as they are.
  if (auto* collider = go ? go->get<Collider>() : nullptr) collider->setEnabled(bEnable);
}

static void Motor_GetGoPosition(Object* o, float& x, float& y, float& z) {
  Transform* place = placeOf(o);
  // This is the world position, while the setters below work in the space of the parent. A missing
  // object gives (0, 0, 0), which a script can't tell from one that stands at the origin.
  const Vec3 position = place ? place->position() : Vec3(0);
  x = position.x;
  y = position.y;
  z = position.z;
}

static void Motor_SetGoLocalPosition(Object* o, float x, float y, float z) {
  if (Transform* place = placeOf(o)) place->setLocalPosition({x, y, z});
}

static void Motor_SetGoLocalPositionX(Object* o, float x) {
  if (Transform* place = placeOf(o)) Extensions::SetLocalPositionX(place, x);
}

static void Motor_SetGoLocalRotation(Object* o, float x, float y, float z) {
  if (Transform* place = placeOf(o)) place->setLocalEuler({x, y, z});
}

static void Motor_SetGoLocalScale(Object* o, float x, float y, float z) {
  if (Transform* place = placeOf(o)) place->setLocalScale({x, y, z});
}

static void Motor_GetUIPos(SceneObject* go, float& x, float& y) {
  // Set first, so the script gets 0, 0 and no leftover values when one of the checks below ends
  // the call.
  x = y = 0;
  if (!go) return D::LogError("GameObject go is null in Motor_GetUIPos");
  if (!UIManager::instance) return D::LogError("UIManager.instance is null in Motor_GetUIPos");
  const Vec3 position = go->transform().position();
  x = position.x;
  y = position.y;
}

// --- Effects ---

namespace {

// The effect when it is one of the UI. The error line names what is missing and where.
CUIFx* uiEffect(CFX* ifx, const char* operation) {
  // The wrapper can exist while the effect inside it is missing or of another kind. Both cases are
  // logged with the same message as a null ifx.
  auto* effect = ifx ? cast<CUIFx>(ifx->m_FX.get()) : nullptr;
  if (!effect) D::LogErrorFormat("ifx in {0} is null, please check your qkit", operation);
  return effect;
}

}  // namespace

static void Motor_SetGoShaderParamFloat(SceneObject* go,
                                        const std::optional<std::string>& paramName,
                                        float paramValue) {
  if (!go) {
    return D::LogError("gameobject in Motor_SetGoShaderParamFloat is null, please check");
  }
  // A missing name is told apart from an empty one: this check stops the first alone.
  if (!paramName) {
    return D::LogError("paramName in Motor_SetGoShaderParamFloat is null, please check");
  }
  Extensions::SetShaderFloatProp(go, ShaderProperty(*paramName).id, paramValue, 0);
}

static void Motor_SetUIFxShaderParamFloat(CFX* ifx, const std::optional<std::string>& paramName,
                                          float paramValue, bool recursive) {
  CUIFx* effect = uiEffect(ifx, "Motor_SetUIFxShaderParamFloat");
  // uiEffect has already logged the reason, so the name is checked only when there is an effect,
  // and one call logs one error at most.
  if (!effect) return;
  if (!paramName) {
    return D::LogError(
        "paramName in Motor_SetUIFxShaderParamFloat is null, please check your qkit");
  }
  effect->SetShaderFloatParam(*paramName, paramValue, recursive);
}

static void Motor_SetUIFxPosition(CFX* ifx, float x, float y, float z) {  // NaN: stays
  if (CUIFx* effect = uiEffect(ifx, "Motor_SetUIFxPosition")) effect->SetPositionParam(x, y, z);
}

static void Motor_SetUIFxVisible(CFX* ifx, bool bVisible) {
  if (CUIFx* effect = uiEffect(ifx, "Motor_SetUIFxVisible")) effect->SetVisible(bVisible);
}

static bool Motor_GetUIFxVisible(CFX* ifx) {
  CUIFx* effect = uiEffect(ifx, "Motor_GetUIFxVisible");
  // A missing effect gives false, the same as a hidden one; the error in the log is the
  // difference.
  return effect && effect->IsVisible();
}

static void Motor_SetRectPos(CFX* ifx, Vec2 sizeDelta, Vec2 anchoredPos) {
  if (CUIFx* effect = uiEffect(ifx, "Motor_SetRectPos")) {
    effect->SetRectPosParam(sizeDelta, anchoredPos);
  }
}

static void Motor_SetFxRefActive_Child(SceneObject* go, bool active) {
  if (!go) return;
  std::vector<Ref<CFxActiveRef>> parts;  // what is shown may end the others
  // This search doesn't ask for inactive objects, so parts on those are not switched.
  for (CFxActiveRef* part : go->getAllBelow<CFxActiveRef>()) parts.emplace_back(part);
  for (auto& part : parts) {
    if (part) part->SetActive(active);
  }
}

static void Motor_QGUIImageClear(Object* o) {
  auto* go = cast<SceneObject>(o);
  // Accepts the object or the Image itself; another kind of component on the same object is not
  // followed to its image and ends in the error below.
  auto* image = go ? go->get<Image>() : cast<Image>(o);
  if (!image) {
    return D::LogError("Motor_QGUIImageClearSprite Can't find Image: " +
                       (o ? o->toText() : std::string()));
  }
  image->setSprite(nullptr);
  image->setMaterial(nullptr);
}

// --- The lights of a shader ---
// Of each its x, y, intensity and range, in the space of the UI root.

namespace {

constexpr const char *kLights = "_LotteryPointLights", *kLightCount = "_LotteryPointsNum";

void setLight(SceneObject* go, int32_t index, float intensity, float range, float offsetY,
              bool reset) {
  // A copy of the shared list. The shader values change when it is written back at the end, so a
  // throw on the way leaves the lights as they were.
  std::vector<Vec4> lights = globalShaderValues.vectors(kLights);
  // The list has the length that Motor_ConstructVectors gave it, so that has to run first. After a
  // call with 3, indexes 0 to 2 are accepted and 3 throws.
  if (index < 0 || index >= std::ssize(lights)) {
    throw NativeError("there is no light " + std::to_string(index));
  }
  if (!go) throw NativeError("a light needs an object");
  // Puts out the other lights before this one is set, so it ends up as the single one lit. The
  // number of lights stays the same.
  if (reset) std::fill(lights.begin(), lights.end(), Vec4(0));
  const Vec3 center = rectBounds(go->transform(), *UIManager::instance->CommonUIRoot).center();
  // A center of (10, 20) with offsetY 5, intensity 2 and range 30 is stored as (10, 25, 2, 30).
  // The place is taken once: if the widget moves, the light has to be set again.
  lights[index] = {center.x, center.y + offsetY, intensity, range};
  globalShaderValues.setVectors(kLights, std::move(lights));
}

}  // namespace

// The lights of a shader that all widgets share.
static void Motor_ConstructVectors(int32_t maxNum) {
  constexpr int32_t most = 1024;  // more than any shader has room for
  // Zero is allowed and leaves an empty list, for which setLight refuses any index.
  if (maxNum < 0 || maxNum > most) throw NativeError("no number of lights");
  // Starts over with dark lights: what was set before is lost, even when the number is the same.
  // List and count are written together so that the shader doesn't read past the lights there are.
  globalShaderValues.setVectors(kLights, std::vector<Vec4>(maxNum, Vec4(0)));
  globalShaderValues.setNumber(kLightCount, static_cast<float>(maxNum));
}

static void Motor_SetLotteryPointlightWithReset(SceneObject* go, int32_t index, float intensity,
                                                float range, float offsetY) {
  setLight(go, index, intensity, range, offsetY, true);
}

static void Motor_SetLotteryPointlight(SceneObject* go, int32_t index, float intensity, float range,
                                       float offsetY) {
  setLight(go, index, intensity, range, offsetY, false);
}

// --- Others ---

static void Motor_QGUIClickGameObject(SceneObject* go) {
  // Sends a submit with a fresh event, so handlers find no real pointer data such as a position in
  // it.
  if (go) execute(go, PointerKind::Submit, make<PointerEvent>().get());
}

static void Motor_OpenURLResult(const std::string& url) { CustomApplication::OpenURL(url); }

static void SetQGUISoundEffectUnitSoundEnable(SceneObject* go, bool enable) {
  auto* unit = go ? go->get<QGUISoundEffectUnit>() : nullptr;
  if (!unit) {
    return D::LogError("SetQGUISoundEffectUnitSoundEnable has no QGUISoundEffectUnit");
  }
  unit->EnableSound = enable;
}

static void EventBroadCast(int32_t eventType, float a) {
  // Scripts pass the event as a number, which has to be the value of an EnumEventType.
  EventManager::Broadcast(static_cast<EnumEventType>(eventType), a);
}

void UIManager::describeObjects(Class<UIManager>& c) {
  // NaN can't be a real coordinate, so it can stand for "not given" where 0 would move the effect.
  constexpr float kept = std::numeric_limits<float>::quiet_NaN();
  c.methods<&Motor_SafeSetActive, &Motor_EnableGoCollider, &Motor_GetGoPosition,
            &Motor_SetGoLocalPosition, &Motor_SetGoLocalPositionX, &Motor_SetGoLocalRotation,
            &Motor_SetGoLocalScale, &Motor_GetUIPos, &Motor_SetGoShaderParamFloat>();
  // Scripts may leave out recursive and then get false.
  c.method<&Motor_SetUIFxShaderParamFloat>().defaults({false});
  // A call with x alone moves the effect along x and keeps its y and z.
  c.method<&Motor_SetUIFxPosition>().defaults({kept, kept, kept});
  c.methods<&Motor_SetUIFxVisible, &Motor_GetUIFxVisible, &Motor_SetRectPos,
            &Motor_SetFxRefActive_Child, &Motor_QGUIImageClear, &Motor_ConstructVectors,
            &Motor_SetLotteryPointlightWithReset, &Motor_SetLotteryPointlight,
            &Motor_QGUIClickGameObject, &Motor_OpenURLResult, &SetQGUISoundEffectUnitSoundEnable,
            &EventBroadCast>();
}

}  // namespace kvrn
