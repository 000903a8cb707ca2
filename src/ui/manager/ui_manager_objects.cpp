// Scene objects and UI effects.
#include "core/app/custom_application.h"
#include "core/event_manager.h"
#include "core/logger.h"
#include "core/util/extensions.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer_event.h"
#include "engine/render/collider.h"
#include "engine/scene/rect_bounds.h"
#include "fx/ui_fx.h"
#include "ui/controls/button_units.h"
#include "ui/controls/buttons.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- Placement and activation ---

namespace {
Transform* placeOf(Object* o) {
  SceneObject* go = sceneObjectOf(o);
  return go ? &go->transform() : nullptr;
}
}  // namespace

void UIManager::Motor_SafeSetActive(Object* o, bool active) {
  if (auto& fix = hotfix<&UIManager::Motor_SafeSetActive>) return fix(o, active);
  if (SceneObject* go = sceneObjectOf(o)) go->setActive(active);
}

void UIManager::Motor_EnableGoCollider(Object* o, bool bEnable) {
  if (auto& fix = hotfix<&UIManager::Motor_EnableGoCollider>) return fix(o, bEnable);
  SceneObject* go = sceneObjectOf(o);
  if (auto* collider = go ? go->get<Collider>() : nullptr) collider->setEnabled(bEnable);
}

void UIManager::Motor_GetGoPosition(Object* o, float& x, float& y, float& z) {
  if (auto& fix = hotfix<&UIManager::Motor_GetGoPosition>) return fix(o, x, y, z);
  Transform* place = placeOf(o);
  const Vec3 position = place ? place->position() : Vec3(0);
  x = position.x;
  y = position.y;
  z = position.z;
}

void UIManager::Motor_SetGoLocalPosition(Object* o, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetGoLocalPosition>) return fix(o, x, y, z);
  if (Transform* place = placeOf(o)) place->setLocalPosition({x, y, z});
}

void UIManager::Motor_SetGoLocalPositionX(Object* o, float x) {
  if (auto& fix = hotfix<&UIManager::Motor_SetGoLocalPositionX>) return fix(o, x);
  if (Transform* place = placeOf(o)) Extensions::SetLocalPositionX(place, x);
}

void UIManager::Motor_SetGoLocalRotation(Object* o, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetGoLocalRotation>) return fix(o, x, y, z);
  if (Transform* place = placeOf(o)) place->setLocalEuler({x, y, z});
}

void UIManager::Motor_SetGoLocalScale(Object* o, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetGoLocalScale>) return fix(o, x, y, z);
  if (Transform* place = placeOf(o)) place->setLocalScale({x, y, z});
}

void UIManager::Motor_GetUIPos(SceneObject* go, float& x, float& y) {
  if (auto& fix = hotfix<&UIManager::Motor_GetUIPos>) return fix(go, x, y);
  x = y = 0;
  if (!go) return D::LogError("GameObject go is null in Motor_GetUIPos");
  if (!instance) return D::LogError("UIManager.instance is null in Motor_GetUIPos");
  const Vec3 position = go->transform().position();
  x = position.x;
  y = position.y;
}

// --- Effects ---

namespace {

// The effect when it is one of the UI. The error line names what is missing and where.
CUIFx* uiEffect(CFX* ifx, const char* operation) {
  auto* effect = ifx ? cast<CUIFx>(ifx->m_FX.get()) : nullptr;
  if (!effect) D::LogErrorFormat("ifx in {0} is null, please check your qkit", operation);
  return effect;
}

}  // namespace

void UIManager::Motor_SetGoShaderParamFloat(SceneObject* go,
                                            const std::optional<std::string>& paramName,
                                            float paramValue) {
  if (auto& fix = hotfix<&UIManager::Motor_SetGoShaderParamFloat>) {
    return fix(go, paramName, paramValue);
  }
  if (!go) {
    return D::LogError("gameobject in Motor_SetGoShaderParamFloat is null, please check");
  }
  if (!paramName) {
    return D::LogError("paramName in Motor_SetGoShaderParamFloat is null, please check");
  }
  Extensions::SetShaderFloatProp(go, ShaderProperty(*paramName).id, paramValue, 0);
}

void UIManager::Motor_SetUIFxShaderParamFloat(CFX* ifx, const std::optional<std::string>& paramName,
                                              float paramValue, bool recursive) {
  if (auto& fix = hotfix<&UIManager::Motor_SetUIFxShaderParamFloat>) {
    return fix(ifx, paramName, paramValue, recursive);
  }
  CUIFx* effect = uiEffect(ifx, "Motor_SetUIFxShaderParamFloat");
  if (!effect) return;
  if (!paramName) {
    return D::LogError(
        "paramName in Motor_SetUIFxShaderParamFloat is null, please check your qkit");
  }
  effect->SetShaderFloatParam(*paramName, paramValue, recursive);
}

void UIManager::Motor_SetUIFxPosition(CFX* ifx, float x, float y, float z) {
  if (auto& fix = hotfix<&UIManager::Motor_SetUIFxPosition>) return fix(ifx, x, y, z);
  if (CUIFx* effect = uiEffect(ifx, "Motor_SetUIFxPosition")) effect->SetPositionParam(x, y, z);
}

void UIManager::Motor_SetUIFxVisible(CFX* ifx, bool bVisible) {
  if (auto& fix = hotfix<&UIManager::Motor_SetUIFxVisible>) return fix(ifx, bVisible);
  if (CUIFx* effect = uiEffect(ifx, "Motor_SetUIFxVisible")) effect->SetVisible(bVisible);
}

bool UIManager::Motor_GetUIFxVisible(CFX* ifx) {
  if (auto& fix = hotfix<&UIManager::Motor_GetUIFxVisible>) return fix(ifx);
  CUIFx* effect = uiEffect(ifx, "Motor_GetUIFxVisible");
  return effect && effect->IsVisible();
}

void UIManager::Motor_SetRectPos(CFX* ifx, Vec2 sizeDelta, Vec2 anchoredPos) {
  if (auto& fix = hotfix<&UIManager::Motor_SetRectPos>) return fix(ifx, sizeDelta, anchoredPos);
  if (CUIFx* effect = uiEffect(ifx, "Motor_SetRectPos")) {
    effect->SetRectPosParam(sizeDelta, anchoredPos);
  }
}

void UIManager::Motor_SetFxRefActive_Child(SceneObject* go, bool active) {
  if (auto& fix = hotfix<&UIManager::Motor_SetFxRefActive_Child>) return fix(go, active);
  if (!go) return;
  std::vector<Ref<CFxActiveRef>> parts;  // what is shown may end the others
  for (CFxActiveRef* part : go->getAllBelow<CFxActiveRef>()) parts.emplace_back(part);
  for (auto& part : parts) {
    if (part) part->SetActive(active);
  }
}

void UIManager::Motor_QGUIImageClear(Object* o) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIImageClear>) return fix(o);
  auto* go = cast<SceneObject>(o);
  auto* image = go ? go->get<Image>() : cast<Image>(o);
  if (!image) {
    return D::LogError("Motor_QGUIImageClearSprite Can't find Image: " +
                       (o ? o->toText() : std::string()));
  }
  image->setSprite(nullptr);
  image->setMaterial(nullptr);
}

// --- The lights of a shader: x, y, intensity and range, in the space of the UI root ---

namespace {

constexpr const char *kLights = "_LotteryPointLights", *kLightCount = "_LotteryPointsNum";

void setLight(SceneObject* go, int32_t index, float intensity, float range, float offsetY,
              bool reset) {
  std::vector<Vec4> lights = globalShaderValues.vectors(kLights);
  if (index < 0 || index >= std::ssize(lights)) {
    throw NativeError("there is no light " + std::to_string(index));
  }
  if (!go) throw NativeError("a light needs an object");
  if (reset) std::fill(lights.begin(), lights.end(), Vec4(0));
  const Vec3 center = rectBounds(go->transform(), *UIManager::instance->CommonUIRoot).center();
  lights[index] = {center.x, center.y + offsetY, intensity, range};
  globalShaderValues.setVectors(kLights, std::move(lights));
}

}  // namespace

void UIManager::Motor_ConstructVectors(int32_t maxNum) {
  if (auto& fix = hotfix<&UIManager::Motor_ConstructVectors>) return fix(maxNum);
  constexpr int32_t most = 1024;  // more than any shader has room for
  if (maxNum < 0 || maxNum > most) throw NativeError("no number of lights");
  globalShaderValues.setVectors(kLights, std::vector<Vec4>(maxNum, Vec4(0)));
  globalShaderValues.setNumber(kLightCount, static_cast<float>(maxNum));
}

void UIManager::Motor_SetLotteryPointlightWithReset(SceneObject* go, int32_t index, float intensity,
                                                    float range, float offsetY) {
  if (auto& fix = hotfix<&UIManager::Motor_SetLotteryPointlightWithReset>) {
    return fix(go, index, intensity, range, offsetY);
  }
  setLight(go, index, intensity, range, offsetY, true);
}

void UIManager::Motor_SetLotteryPointlight(SceneObject* go, int32_t index, float intensity,
                                           float range, float offsetY) {
  if (auto& fix = hotfix<&UIManager::Motor_SetLotteryPointlight>) {
    return fix(go, index, intensity, range, offsetY);
  }
  setLight(go, index, intensity, range, offsetY, false);
}

// --- Others ---

void UIManager::Motor_QGUIClickGameObject(SceneObject* go) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIClickGameObject>) return fix(go);
  if (go) execute(go, PointerKind::Submit, make<PointerEvent>().get());
}

void UIManager::Motor_OpenURLResult(const std::string& url) {
  if (auto& fix = hotfix<&UIManager::Motor_OpenURLResult>) return fix(url);
  CustomApplication::OpenURL(url);
}

void UIManager::SetQGUISoundEffectUnitSoundEnable(SceneObject* go, bool enable) {
  if (auto& fix = hotfix<&UIManager::SetQGUISoundEffectUnitSoundEnable>) return fix(go, enable);
  auto* unit = go ? go->get<QGUISoundEffectUnit>() : nullptr;
  if (!unit) {
    return D::LogError("SetQGUISoundEffectUnitSoundEnable has no QGUISoundEffectUnit");
  }
  unit->EnableSound = enable;
}

void UIManager::EventBroadCast(int32_t eventType, float a) {
  if (auto& fix = hotfix<&UIManager::EventBroadCast>) return fix(eventType, a);
  EventManager::Broadcast(static_cast<EnumEventType>(eventType), a);
}

void UIManager::describeObjects(Class<UIManager>& c) {
  using M = UIManager;
  constexpr float kept = std::numeric_limits<float>::quiet_NaN();
  c.method<&M::Motor_SafeSetActive>();
  c.method<&M::Motor_EnableGoCollider>();
  c.method<&M::Motor_GetGoPosition>();
  c.method<&M::Motor_SetGoLocalPosition>();
  c.method<&M::Motor_SetGoLocalPositionX>();
  c.method<&M::Motor_SetGoLocalRotation>();
  c.method<&M::Motor_SetGoLocalScale>();
  c.method<&M::Motor_GetUIPos>();
  c.method<&M::Motor_SetGoShaderParamFloat>();
  c.method<&M::Motor_SetUIFxShaderParamFloat>().defaults({false});
  c.method<&M::Motor_SetUIFxPosition>().defaults({kept, kept, kept});
  c.method<&M::Motor_SetUIFxVisible>();
  c.method<&M::Motor_GetUIFxVisible>();
  c.method<&M::Motor_SetRectPos>();
  c.method<&M::Motor_SetFxRefActive_Child>();
  c.method<&M::Motor_QGUIImageClear>();
  c.method<&M::Motor_ConstructVectors>();
  c.method<&M::Motor_SetLotteryPointlightWithReset>();
  c.method<&M::Motor_SetLotteryPointlight>();
  c.method<&M::Motor_QGUIClickGameObject>();
  c.method<&M::Motor_OpenURLResult>();
  c.method<&M::SetQGUISoundEffectUnitSoundEnable>();
  c.method<&M::EventBroadCast>();
}

}  // namespace kvrn
