#include "ui/controls/finger_gesture_handler.h"

#include "cards/card_effect_manager.h"
#include "core/defines.h"
#include "core/global_switch_manager.h"
#include "core/script/lua_notify_handler.h"
#include "core/util/utilities.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/widgets/control.h"
#include "fx/render_object.h"

namespace kvrn {

std::vector<Touch>& InputHelper::GetTouches() { return TouchList = Input::touches(); }

namespace {

bool contains(const std::string& name, const char* part) {
  return name.find(part) != std::string::npos;
}

// Models are two levels above their colliders.
SceneObject* modelOf(const RayHit& hit) {
  Transform* parent = hit.transform() ? hit.transform()->parent() : nullptr;
  return parent && parent->parent() ? &parent->parent()->object() : nullptr;
}

bool showsRenderObject(const SceneObject* object) {
  auto* shown = object ? object->get<CRenderObject>() : nullptr;
  return shown && shown->Visible();
}

void addOnce(std::vector<int32_t>& list, int32_t finger) {
  if (std::find(list.begin(), list.end(), finger) == list.end()) list.push_back(finger);
}

}  // namespace

FingerGestureHandler::FingerGestureHandler() {
  if (auto& fix = constructorHotfix<FingerGestureHandler>) fix(this);
}

void FingerGestureHandler::onCreated() {
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
}

void FingerGestureHandler::onLateUpdate() {
  if (!GlobalSwitchManager::TURN_ON_MODULE_FINGERGESTURE_SWITCHER || !m_Camera) return;
  touches_ = InputHelper::GetTouches();
  for (size_t i = 0; i < touches_.size() && isActive(); ++i) {
    const Touch touch = touches_[i];
    D::guarded([&] {
      if (touch.phase == TouchPhase::Began) {
        OnFingerDown(touch.finger, touch.position);
      } else if (touch.phase == TouchPhase::Ended) {
        OnFingerUp(touch.finger, touch.position);
      } else if (touch.phase == TouchPhase::Moved &&
                 glm::length(touch.delta) >= fMoveDeltaMagValue) {
        OnFingerMove(touch);
      }
    });
  }
  if (!isActive()) return;
  CheckClickNavigationBack();
  CheckClickRefreshLuaScripts();
}

// --- Fingers ---

FingerInfo* FingerGestureHandler::GetFingerInfo(int32_t fingerIdx) {
  if (auto& fix = hotfix<&FingerGestureHandler::GetFingerInfo>) return fix(this, fingerIdx);
  Ref<FingerInfo>& info = fingerInfos[fingerIdx];
  if (!info) info = make<FingerInfo>();
  return info;
}

void FingerGestureHandler::OnFingerDown(int32_t fingerIdx, Vec2 position) {
  if (auto& fix = hotfix<&FingerGestureHandler::OnFingerDown>) {
    return fix(this, fingerIdx, position);
  }
  if (!PointerEvents::current()) return;
  Ref<SceneObject> button;
  const std::string canvas = Cacl_FirstTouchCanvasAndButton(position, button);
  const bool startedOnUI = !canvas.empty();
  // An earlier touch of this finger may have been cancelled.
  const Ref<FingerInfo> info = GetFingerInfo(fingerIdx);
  info->bFingerStartInUI = startedOnUI;
  info->startPos = position;
  info->bHasMoved = false;
  std::erase(startedOnUI ? nonFromUITouchFingerId : yesFromUITouchFingerId, fingerIdx);
  addOnce(startedOnUI ? yesFromUITouchFingerId : nonFromUITouchFingerId, fingerIdx);

  const auto& hub = LuaNotifyHandler::m_notifyCallback;
  const bool isHeard = hub && hub->InputHandler_OnTouchOnScreen;
  notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchOnScreen>(startedOnUI, position, canvas,
                                                                 button);
  if (startedOnUI && isHeard) return;
  std::string touched;
  if (IsTouchModel(touched, position)) {
    notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchOnObject>(touched);
  }
}

void FingerGestureHandler::OnFingerMove(const Touch& touch) {
  if (auto& fix = hotfix<&FingerGestureHandler::OnFingerMove>) return fix(this, touch);
  GetFingerInfo(touch.finger)->bHasMoved = true;
  const auto& off = nonFromUITouchFingerId;
  if (std::find(off.begin(), off.end(), touch.finger) == off.end()) return;
  const Vec2 delta = FixTouchDelta(touch) * Vec2(m_DragXFactor, m_DragZFactor * 0.5f);
  notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchMoveOnNonUI>(
      delta.x, delta.y, touch.position.x, touch.position.y);
}

void FingerGestureHandler::OnFingerUp(int32_t fingerIdx, Vec2 position) {
  if (auto& fix = hotfix<&FingerGestureHandler::OnFingerUp>) return fix(this, fingerIdx, position);
  const Ref<FingerInfo> info = GetFingerInfo(fingerIdx);
  if (!info->bFingerStartInUI && !info->bHasMoved) {
    D::guarded([&] { FingerUpDoMoveOrSelect(position); });
  }
  fingerInfos.erase(fingerIdx);
  std::erase(nonFromUITouchFingerId, fingerIdx);
  std::erase(yesFromUITouchFingerId, fingerIdx);

  const auto& hub = LuaNotifyHandler::m_notifyCallback;
  if (!hub || !hub->InputHandler_OnTapOnScreen || !PointerEvents::current()) return;
  Ref<SceneObject> button;
  const std::string canvas = Cacl_FirstTouchCanvasAndButton(position, button);
  notifyGuarded<&LuaNotifyHandler::InputHandler_OnTapOnScreen>(canvas, position, button);
}

Vec2 FingerGestureHandler::FixTouchDelta(const Touch& touch) {
  if (auto& fix = hotfix<&FingerGestureHandler::FixTouchDelta>) return fix(touch);
  const float factor = engine::clock().frameTime() / touch.time;
  return std::isfinite(factor) ? touch.delta * factor : touch.delta;
}

void FingerGestureHandler::CheckClickNavigationBack() {
  if (auto& fix = hotfix<&FingerGestureHandler::CheckClickNavigationBack>) return fix(this);
  if (!Input::keyDown(Key::Escape)) return;
  notifyGuarded<&LuaNotifyHandler::InputHandler_OnClickNavigationBack>();
}

void FingerGestureHandler::CheckClickRefreshLuaScripts() {
  if (auto& fix = hotfix<&FingerGestureHandler::CheckClickRefreshLuaScripts>) return fix(this);
}

// --- On canvases ---

Canvas* FingerGestureHandler::GetNearestCanvas(Transform* transform) {
  if (auto& fix = hotfix<&FingerGestureHandler::GetNearestCanvas>) return fix(transform);
  return transform ? Canvas::above(*transform) : nullptr;
}

std::string FingerGestureHandler::Cacl_FirstTouchCanvasAndButton(Vec2 position,
                                                                 Ref<SceneObject>& firstUIButton) {
  if (auto& fix = hotfix<&FingerGestureHandler::Cacl_FirstTouchCanvasAndButton>) {
    return fix(this, position, firstUIButton);
  }
  firstUIButton = nullptr;
  _canvasList.clear();
  const PointerEvents* events = PointerEvents::current();
  if (!events) return "";
  events->castAll(position, _castResult);
  if (_castResult.empty()) return "";
  if (auto* button = _castResult[0].object->getAbove<Button>()) firstUIButton = &button->object();

  for (const PointerHit& hit : _castResult) {
    const int layer = hit.object->layer();
    if (layer != LayerDefine::UI && layer != LayerDefine::UIAlways &&
        layer != LayerDefine::CustomUI) {
      continue;
    }
    const Ref<Canvas> canvas = GetNearestCanvas(&hit.object->transform());
    const bool isNew =
        std::find(_canvasList.begin(), _canvasList.end(), canvas) == _canvasList.end();
    if (canvas && isNew) _canvasList.push_back(canvas);
  }
  // The earlier hits are in front.
  auto isBehind = [](const Ref<Canvas>& a, const Ref<Canvas>& b) {
    return std::pair(a->sortingLayer(), a->sortingOrder()) <
           std::pair(b->sortingLayer(), b->sortingOrder());
  };
  const auto top = std::max_element(_canvasList.begin(), _canvasList.end(), isBehind);
  return top == _canvasList.end() ? "" : (*top)->object().name();
}

// --- In the scene ---

bool FingerGestureHandler::GetTarget(Vec3 screenPosition, RayHit& hit) {
  if (auto& fix = hotfix<&FingerGestureHandler::GetTarget>) return fix(this, screenPosition, hit);
  hit = {};
  const Vec2 point = screenPosition;
  if (!m_Camera || point.x < 0 || point.y < 0 || point.x > Device::screenWidth ||
      point.y > Device::screenHeight) {
    return false;
  }
  auto hits = castRayThrough(m_Camera->screenRay(point), m_Camera->farPlane - m_Camera->nearPlane,
                             m_Camera->cullingMask);
  std::stable_sort(hits.begin(), hits.end(),
                   [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
  for (const RayHit& next : hits) {
    hit = next;
    const std::string& name = hit.object()->name();
    const bool isCard = contains(name, "CardBend");
    if (isCard || contains(name, "trap")) {
      if (isCard && showsRenderObject(hit.object())) return true;
      if (showsRenderObject(modelOf(hit))) return true;
    } else if (contains(name, "LevelMode_")) {
      return true;
    }
  }
  return false;
}

bool FingerGestureHandler::IsTouchModel(std::string& goName, Vec2 touchPos) {
  if (auto& fix = hotfix<&FingerGestureHandler::IsTouchModel>) return fix(this, goName, touchPos);
  goName = "";
  RayHit hit;
  if (!GetTarget(Vec3(touchPos, 0), hit) || !hit.object()) return false;
  const std::string& name = hit.object()->name();
  if (contains(name, "trap")) {
    if (const SceneObject* model = modelOf(hit)) goName = model->name();
    return true;
  }
  if (InputHelper::TouchList.size() >= 2 || !contains(name, "LevelMode_")) return false;
  goName = name;
  return true;
}

bool FingerGestureHandler::IsTouchCardModel(std::string& goName) {
  if (auto& fix = hotfix<&FingerGestureHandler::IsTouchCardModel>) return fix(this, goName);
  goName = "";
  RayHit hit;
  if (!GetTarget(Vec3(Input::mousePosition(), 0), hit) || !hit.object()) return false;
  if (!contains(hit.object()->name(), "CardBend")) return false;
  if (const SceneObject* model = modelOf(hit)) goName = model->name();
  return true;
}

void FingerGestureHandler::FingerUpDoMoveOrSelect(Vec2 touchPos) {
  if (auto& fix = hotfix<&FingerGestureHandler::FingerUpDoMoveOrSelect>) {
    return fix(this, touchPos);
  }
  const bool isOnlyTouch = InputHelper::TouchList.size() == 1;
  std::string name;
  if (IsTouchModel(name, touchPos)) {
    notifyGuarded<&LuaNotifyHandler::InputHandler_OnTapOnObject>(name);
  }
  if (isOnlyTouch && !IsTouchCardModel(name)) CardEffectManager::OnClickExceptMyCard();
}

// --- OnUIHandler ---

void OnUIHandler::onSelect(PointerEvent*) { notify<&LuaNotifyHandler::OnUISelect>(&object()); }

// --- Descriptions ---

void InputHelper::describe(Class<InputHelper>& c) {
  c.name("InputHelper");
  c.field<&InputHelper::TouchList>();
  c.method<&InputHelper::GetTouches>();
}

void FingerInfo::describe(Class<FingerInfo>& c) {
  c.name("FingerInfo").base<Object>();
  c.constructor<>();
  c.field<&FingerInfo::bFingerStartInUI>();
  c.field<&FingerInfo::startPos>();
  c.field<&FingerInfo::bHasMoved>();
}

void FingerGestureHandler::describe(Class<FingerGestureHandler>& c) {
  using H = FingerGestureHandler;
  c.name("FingerGestureHandler").base<Component>();
  c.field<&H::Inst>();
  c.field<&H::fMoveDeltaMagValue>();
  c.field<&H::m_Camera>();
  c.field<&H::fingerInfos>().stored(false);
  c.property<[](const H&) { return InputHelper::TouchList; }>("CurFrameTouches");
  c.field<&H::m_DragXFactor>();
  c.field<&H::m_DragZFactor>();
  c.field<&H::nonFromUITouchFingerId>().stored(false);
  c.field<&H::yesFromUITouchFingerId>().stored(false);
  c.method<&H::OnFingerDown>();
  c.method<&H::OnFingerMove>();
  c.method<&H::OnFingerUp>();
  c.method<&H::CheckClickNavigationBack>();
  c.method<&H::CheckClickRefreshLuaScripts>();
  c.method<&H::GetFingerInfo>();
  c.method<&H::Cacl_FirstTouchCanvasAndButton>();
  c.method<&H::GetNearestCanvas>();
  c.method<&H::IsTouchModel>();
  c.method<&H::IsTouchCardModel>();
  c.method<&H::FingerUpDoMoveOrSelect>();
  c.method<&H::GetTarget>();
  c.method<&H::FixTouchDelta>();
}

void OnUIHandler::describe(Class<OnUIHandler>& c) {
  c.name("OnUIHandler").base<Component>().implements<PointerHandler>();
}

}  // namespace kvrn
