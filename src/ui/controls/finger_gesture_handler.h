// Tells the scripts what fingers do.
#pragma once

#include "core/finger_router.h"
#include "engine/canvas/pointer_event.h"

namespace engine {
class Canvas;
}

namespace kvrn {

using namespace engine;

// Routes the touches of each frame. Things in the scene are found by the names of their colliders:
// "CardBend" for cards, "trap" and "LevelMode_" for what can be tapped.
class FingerGestureHandler final : public FingerRouter {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<FingerGestureHandler>& c);
  FingerGestureHandler();

  static inline Ref<FingerGestureHandler> Inst;
  static inline float fMoveDeltaMagValue = 10;  // pixels; shorter moves are none

  // Without a camera nothing is routed.
  void OnFingerDown(int32_t fingerIdx, Vec2 position) override;
  void OnFingerMove(const Touch& touch) override;
  void OnFingerUp(int32_t fingerIdx, Vec2 position) override;
  void CheckClickNavigationBack();
  void CheckClickRefreshLuaScripts();
  FingerInfo* GetFingerInfo(int32_t fingerIdx) override;

  // The name of the front-most canvas there, "" without any, and the button that would be pressed.
  std::string Cacl_FirstTouchCanvasAndButton(Vec2 position, Ref<SceneObject>& firstUIButton);
  static Canvas* GetNearestCanvas(Transform* transform);

  bool IsTouchModel(std::string& goName, Vec2 touchPos);
  bool IsTouchCardModel(std::string& goName);
  void FingerUpDoMoveOrSelect(Vec2 touchPos);
  bool GetTarget(Vec3 screenPosition, RayHit& hit);
  static Vec2 FixTouchDelta(const Touch& touch);

  void onCreated() override;
  void onLateUpdate() override;

 private:
  std::string findCanvas(Vec2 position, Ref<SceneObject>& button) override {
    return Cacl_FirstTouchCanvasAndButton(position, button);
  }
};

// Tells the scripts when its widget is selected.
class OnUIHandler final : public Component, public PointerHandler {
 public:
  static void describe(Class<OnUIHandler>& c);

  void onSelect(PointerEvent*) override;
};

}  // namespace kvrn
