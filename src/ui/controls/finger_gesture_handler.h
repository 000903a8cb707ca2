// Tells the scripts what fingers do.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "engine/device/input.h"
#include "engine/render/collider.h"

namespace engine {
class Canvas;
}

namespace kvrn {

using namespace engine;

// The touches of the frame, in one list for everybody.
class InputHelper {
 public:
  static void describe(Class<InputHelper>& c);

  static inline std::vector<Touch> TouchList;

  static std::vector<Touch>& GetTouches();  // filled anew
};

// A finger, from its way down to its way up.
class FingerInfo final : public Object {
 public:
  static void describe(Class<FingerInfo>& c);

  bool bFingerStartInUI = false;
  Vec2 startPos{0};  // in pixels
  bool bHasMoved = false;
};

// Routes the touches of each frame. Things in the scene are found by the names of their colliders:
// "CardBend" for cards, "trap" and "LevelMode_" for what can be tapped.
class FingerGestureHandler final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<FingerGestureHandler>& c);
  FingerGestureHandler();

  static inline Ref<FingerGestureHandler> Inst;
  static inline float fMoveDeltaMagValue = 10;  // pixels; shorter moves are none

  Ref<Camera> m_Camera;  // things in the scene are looked up through it; none: nothing is routed
  std::map<int32_t, Ref<FingerInfo>> fingerInfos;
  float m_DragXFactor = 0.25f, m_DragZFactor = 0.06f;
  std::vector<int32_t> nonFromUITouchFingerId, yesFromUITouchFingerId;

  void OnFingerDown(int32_t fingerIdx, Vec2 position);
  void OnFingerMove(const Touch& touch);
  void OnFingerUp(int32_t fingerIdx, Vec2 position);
  void CheckClickNavigationBack();
  void CheckClickRefreshLuaScripts();
  FingerInfo* GetFingerInfo(int32_t fingerIdx);

  // The name of the front-most canvas there, "" without any, and the button that would be pressed.
  std::string Cacl_FirstTouchCanvasAndButton(Vec2 position, Ref<SceneObject>& firstUIButton);
  static Canvas* GetNearestCanvas(Transform* transform);

  bool IsTouchModel(std::string& goName, Vec2 touchPos);
  bool IsTouchCardModel(std::string& goName);
  void FingerUpDoMoveOrSelect(Vec2 touchPos);
  bool GetTarget(Vec3 screenPosition, RayHit& hit);
  // As if all frames took the same time.
  static Vec2 FixTouchDelta(const Touch& touch);

  void onCreated() override;
  void onLateUpdate() override;

 private:
  std::vector<Touch> touches_;  // of this frame; the scripts may fill the shared list again
  std::vector<PointerHit> _castResult;
  std::vector<Ref<Canvas>> _canvasList;
};

// Tells the scripts when its widget is selected.
class OnUIHandler final : public Component, public PointerHandler {
 public:
  static void describe(Class<OnUIHandler>& c);

  void onSelect(PointerEvent*) override;
};

}  // namespace kvrn
