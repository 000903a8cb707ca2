/*
 * Turns touches and the back key into notifications for the scripts. Each frame onLateUpdate
 * starts the routing of the base class, whose calls arrive in OnFingerDown, OnFingerMove and
 * OnFingerUp; these keep the finger's record up to date there and look into the scene where
 * needed. GetTarget picks the collider that counts, and the methods built on it turn the hit into
 * a name for the scripts. The methods listed in describe look for a hotfix first and, if one is
 * set, run it instead of their own code.
 */
#include "ui/controls/finger_gesture_handler.h"

#include "cards/card_effect_manager.h"
#include "core/global_switch_manager.h"
#include "core/helpers/utilities.h"
#include "core/script/lua_notify_handler.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_events.h"
#include "fx/render_object.h"

namespace kvrn {

namespace {

bool contains(const std::string& name, const char* part) {
  return name.find(part) != std::string::npos;
}

// Models are two levels above their colliders.
SceneObject* modelOf(const RayHit& hit) {
  Transform* parent = hit.transform() ? hit.transform()->parent() : nullptr;
  return parent && parent->parent() ? &parent->parent()->object() : nullptr;
}

// A null object, or one without a render object, counts as not shown.
bool showsRenderObject(const SceneObject* object) {
  auto* shown = object ? object->get<CRenderObject>() : nullptr;
  return shown && shown->Visible();
}

}  // namespace

FingerGestureHandler::FingerGestureHandler() {
  if (auto& fix = constructorHotfix<FingerGestureHandler>) fix(this);
}

void FingerGestureHandler::onCreated() {
  // Comes before the assignment, because it has to see the instance held so far.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
}

void FingerGestureHandler::onLateUpdate() {
  // The switch and the camera are conditions for the back key as well, not just for the touches.
  if (!GlobalSwitchManager::TURN_ON_MODULE_FINGERGESTURE_SWITCHER || !m_Camera) return;
  routeTouches(fMoveDeltaMagValue);
  // Scripts called during the routing may have switched this object off; the keys are then left
  // alone.
  if (!isActive()) return;
  CheckClickNavigationBack();
  CheckClickRefreshLuaScripts();
}

// --- Fingers ---

FingerInfo* FingerGestureHandler::GetFingerInfo(int32_t fingerIdx) {
  if (auto& fix = hotfix<&FingerGestureHandler::GetFingerInfo>) return fix(this, fingerIdx);
  return FingerRouter::GetFingerInfo(fingerIdx);
}

void FingerGestureHandler::OnFingerDown(int32_t fingerIdx, Vec2 position) {
  if (auto& fix = hotfix<&FingerGestureHandler::OnFingerDown>) {
    return fix(this, fingerIdx, position);
  }
  // Without a current event system the finger is not even noted.
  if (!PointerEvents::current()) return;
  const auto& hub = LuaNotifyHandler::m_notifyCallback;
  const bool isHeard = hub && hub->InputHandler_OnTouchOnScreen;
  // noteDown has to stand first: with the operands swapped, a finger would go unnoted whenever no
  // script listens for touches on the screen.
  if (noteDown(fingerIdx, position) && isHeard) return;
  std::string touched;
  if (IsTouchModel(touched, position)) {
    notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchOnObject>(touched);
  }
}

void FingerGestureHandler::OnFingerMove(const Touch& touch) {
  if (auto& fix = hotfix<&FingerGestureHandler::OnFingerMove>) return fix(this, touch);
  // The step passes through FixTouchDelta first, so a hotfix of that method alone changes the
  // moves that are noted.
  noteMove(touch, FixTouchDelta(touch));
}

void FingerGestureHandler::OnFingerUp(int32_t fingerIdx, Vec2 position) {
  if (auto& fix = hotfix<&FingerGestureHandler::OnFingerUp>) return fix(this, fingerIdx, position);
  // Whether it was a tap is asked before the release is noted; noteUp then follows in either case.
  if (isTap(fingerIdx)) {
    D::guarded([&] { FingerUpDoMoveOrSelect(position); });
  }
  noteUp(fingerIdx, position);
}

Vec2 FingerGestureHandler::FixTouchDelta(const Touch& touch) {
  if (auto& fix = hotfix<&FingerGestureHandler::FixTouchDelta>) return fix(touch);
  return steadyDelta(touch);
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
  // Called with the class name because findCanvas is overridden to call this very method; a plain
  // call would never come to an end.
  return FingerRouter::findCanvas(position, firstUIButton);
}

// --- In the scene ---

bool FingerGestureHandler::GetTarget(Vec3 screenPosition, RayHit& hit) {
  // Goes through the hits in the order of hitsAt and stops at the first that counts. Cards and
  // traps must show a render object, while a level needs nothing but its name. Other colliders
  // don't end the search. When the result is false, hit may still hold the last collider looked
  // at, so callers have to check the result first.
  if (auto& fix = hotfix<&FingerGestureHandler::GetTarget>) return fix(this, screenPosition, hit);
  hit = {};
  for (const RayHit& next : hitsAt(screenPosition)) {
    hit = next;
    const std::string& name = hit.object()->name();
    const bool isCard = contains(name, "CardBend");
    if (isCard || contains(name, "trap")) {
      // A card may carry the render object on the collider itself or on its model; for a trap only
      // the model is asked.
      if (isCard && showsRenderObject(hit.object())) return true;
      if (showsRenderObject(modelOf(hit))) return true;
    } else if (contains(name, "LevelMode_")) {
      return true;
    }
  }
  return false;
}

// A trap counts even if no model is found above it, and goName is then empty. If GetTarget stops
// at a collider named just "CardBend", the result is false, and a trap later among the hits is not
// looked for.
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
  // With two or more touches levels no longer count, but traps still do.
  if (InputHelper::TouchList.size() >= 2 || !contains(name, "LevelMode_")) return false;
  goName = name;
  return true;
}

// The counterpart for cards: true if the hit that GetTarget stops at, under the mouse position, is
// a card. As above, goName stays empty when there is no model.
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
  // Counted up front, before the scripts hear of the tap.
  const bool isOnlyTouch = InputHelper::TouchList.size() == 1;
  std::string name;
  if (IsTouchModel(name, touchPos)) {
    notifyGuarded<&LuaNotifyHandler::InputHandler_OnTapOnObject>(name);
  }
  // Applies to a single finger that is not on a card. A tap on a trap or a level therefore does
  // both: it notifies the scripts above and ends up here. name is merely a place for the result,
  // as the tapped name has already been sent.
  if (isOnlyTouch && !IsTouchCardModel(name)) CardEffectManager::OnClickExceptMyCard();
}

// --- OnUIHandler ---

void OnUIHandler::onSelect(PointerEvent*) { notify<&LuaNotifyHandler::OnUISelect>(&object()); }

// --- Descriptions ---

void FingerGestureHandler::describe(Class<FingerGestureHandler>& c) {
  using H = FingerGestureHandler;
  c.name("FingerGestureHandler").base<Component>();
  c.fields<&H::Inst, &H::fMoveDeltaMagValue, &H::m_Camera>();
  c.field<&H::fingerInfos>().stored(false);
  // The lambda returns by value, so a reader gets a copy of the touches of that moment.
  c.property<[](const H&) { return InputHelper::TouchList; }>("CurFrameTouches");
  c.fields<&H::m_DragXFactor, &H::m_DragZFactor>();
  c.field<&H::nonFromUITouchFingerId>().stored(false);
  c.field<&H::yesFromUITouchFingerId>().stored(false);
  c.methods<&H::OnFingerDown, &H::OnFingerMove, &H::OnFingerUp, &H::CheckClickNavigationBack,
            &H::CheckClickRefreshLuaScripts, &H::GetFingerInfo, &H::Cacl_FirstTouchCanvasAndButton,
            &H::GetNearestCanvas, &H::IsTouchModel, &H::IsTouchCardModel,
            &H::FingerUpDoMoveOrSelect, &H::GetTarget, &H::FixTouchDelta>();
}

void OnUIHandler::describe(Class<OnUIHandler>& c) {
  c.name("OnUIHandler").base<Component>().implements<PointerHandler>();
}

}  // namespace kvrn
