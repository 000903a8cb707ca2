/*
 * Turns the frame's touches into down, move and up calls for a deriving class, and gives it the
 * shared bookkeeping for each. noteDown sets up a finger's record and puts its id in one of two
 * lists, by whether it landed on a canvas. noteMove and isTap go by these, and noteUp drops them.
 * findCanvas finds the canvas and button for the script notices, while hitsAt looks into the scene
 * through the camera.
 */
#include "core/finger_router.h"

#include "core/defines.h"
#include "core/script/lua_notify_handler.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/render/camera.h"
#include "engine/widgets/control.h"
#include "ui/controls/finger_gesture_handler.h"

namespace kvrn {

std::vector<Touch>& InputHelper::GetTouches() { return TouchList = Input::touches(); }

// Scales the movement by frame time over the touch's own time: with 0.01 and 0.02 the factor is
// 0.5, and a delta of 10 becomes 5. A touch time of 0 makes the factor infinite or NaN, and the
// delta is then returned as it is.
Vec2 steadyDelta(const Touch& touch) {
  const float factor = engine::clock().frameTime() / touch.time;
  return std::isfinite(factor) ? touch.delta * factor : touch.delta;
}

void FingerRouter::routeTouches(float shortestMove) {
  touches_ = InputHelper::GetTouches();
  // isActive is asked again before each touch, since a handler may deactivate this component; the
  // touches left over are then dropped.
  for (size_t i = 0; i < touches_.size() && isActive(); ++i) {
    const Touch touch = touches_[i];
    D::guarded([&] {
      if (touch.phase == TouchPhase::Began) {
        OnFingerDown(touch.finger, touch.position);
      } else if (touch.phase == TouchPhase::Ended) {
        OnFingerUp(touch.finger, touch.position);
      } else if (touch.phase == TouchPhase::Moved && glm::length(touch.delta) >= shortestMove) {
        OnFingerMove(touch);
      }
    });
  }
}

FingerInfo* FingerRouter::GetFingerInfo(int32_t fingerIdx) {
  // Asking for an unknown finger adds a fresh record, so callers need no test for a missing one.
  Ref<FingerInfo>& info = fingerInfos[fingerIdx];
  if (!info) info = make<FingerInfo>();
  return info;
}

bool FingerRouter::noteDown(int32_t finger, Vec2 position) {
  Ref<SceneObject> button;
  const std::string canvas = findCanvas(position, button);
  const bool startedOnUI = !canvas.empty();
  // An earlier touch of this finger may have been cancelled.
  const Ref<FingerInfo> info = GetFingerInfo(finger);
  info->bFingerStartInUI = startedOnUI;
  info->startPos = position;
  info->bHasMoved = false;
  // Out of both lists before it joins one, so that the finger stands in a single list, and once.
  std::erase(nonFromUITouchFingerId, finger);
  std::erase(yesFromUITouchFingerId, finger);
  (startedOnUI ? yesFromUITouchFingerId : nonFromUITouchFingerId).push_back(finger);

  notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchOnScreen>(startedOnUI, position, canvas,
                                                                 button);
  return startedOnUI;
}

void FingerRouter::noteMove(const Touch& touch, Vec2 delta) {
  GetFingerInfo(touch.finger)->bHasMoved = true;
  const auto& off = nonFromUITouchFingerId;
  // A finger that began on the interface is marked as moved, but its moves are not told to the
  // scripts.
  if (std::find(off.begin(), off.end(), touch.finger) == off.end()) return;
  // With the default factors a delta of (10, 10) becomes (2.5, 0.3).
  delta *= Vec2(m_DragXFactor, m_DragZFactor * 0.5f);
  notifyGuarded<&LuaNotifyHandler::InputHandler_OnTouchMoveOnNonUI>(
      delta.x, delta.y, touch.position.x, touch.position.y);
}

// Ask this before noteUp. Afterwards GetFingerInfo would make a fresh record, whose defaults read
// as a tap whatever the finger did.
bool FingerRouter::isTap(int32_t finger) {
  const Ref<FingerInfo> info = GetFingerInfo(finger);
  return !info->bFingerStartInUI && !info->bHasMoved;
}

void FingerRouter::noteUp(int32_t finger, Vec2 position) {
  fingerInfos.erase(finger);
  std::erase(nonFromUITouchFingerId, finger);
  std::erase(yesFromUITouchFingerId, finger);

  const auto& hub = LuaNotifyHandler::m_notifyCallback;
  // Spares the canvas search when no script listens for taps.
  if (!hub || !hub->InputHandler_OnTapOnScreen || !PointerEvents::current()) return;
  Ref<SceneObject> button;
  const std::string canvas = findCanvas(position, button);
  notifyGuarded<&LuaNotifyHandler::InputHandler_OnTapOnScreen>(canvas, position, button);
}

std::string FingerRouter::findCanvas(Vec2 position, Ref<SceneObject>& button) {
  button = nullptr;
  _canvasList.clear();
  const PointerEvents* events = PointerEvents::current();
  if (!events) return "";
  events->castAll(position, _castResult);
  if (_castResult.empty()) return "";
  // The button is sought above the first hit, whatever its layer; the canvases below come from the
  // interface layers alone.
  if (auto* found = _castResult[0].object->getAbove<Button>()) button = &found->object();

  for (const PointerHit& hit : _castResult) {
    const int layer = hit.object->layer();
    if (layer != LayerDefine::UI && layer != LayerDefine::UIAlways &&
        layer != LayerDefine::CustomUI) {
      continue;
    }
    const Ref<Canvas> canvas = FingerGestureHandler::GetNearestCanvas(&hit.object->transform());
    const bool isNew =
        std::find(_canvasList.begin(), _canvasList.end(), canvas) == _canvasList.end();
    if (canvas && isNew) _canvasList.push_back(canvas);
  }
  // The earlier hits are in front.
  auto isBehind = [](const Ref<Canvas>& a, const Ref<Canvas>& b) {
    return std::pair(a->sortingLayer(), a->sortingOrder()) <
           std::pair(b->sortingLayer(), b->sortingOrder());
  };
  // Among canvases of equal layer and order max_element returns the first, which is the one hit
  // earlier.
  const auto top = std::max_element(_canvasList.begin(), _canvasList.end(), isBehind);
  return top == _canvasList.end() ? "" : (*top)->object().name();
}

std::vector<RayHit> FingerRouter::hitsAt(Vec2 point) const {
  if (!m_Camera || point.x < 0 || point.y < 0 || point.x > Device::screenWidth ||
      point.y > Device::screenHeight) {
    return {};
  }
  auto hits = castRayThrough(m_Camera->screenRay(point), m_Camera->farPlane - m_Camera->nearPlane,
                             m_Camera->cullingMask);
  // A stable sort, so hits at the same distance keep the order of the cast.
  std::stable_sort(hits.begin(), hits.end(),
                   [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
  return hits;
}

void InputHelper::describe(Class<InputHelper>& c) {
  c.name("InputHelper");
  c.field<&InputHelper::TouchList>();
  c.method<&InputHelper::GetTouches>();
}

void FingerInfo::describe(Class<FingerInfo>& c) {
  c.name("FingerInfo").base<Object>();
  c.constructor<>();
  c.fields<&FingerInfo::bFingerStartInUI, &FingerInfo::startPos, &FingerInfo::bHasMoved>();
}

}  // namespace kvrn
