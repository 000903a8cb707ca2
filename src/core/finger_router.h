// What the fingers on the screen do, from frame to frame.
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

// Tells the fingers that went down on the interface from the others, and the scripts of both. What
// a finger means to the things in the scene is for those who derive from it.
class FingerRouter : public Component {
 public:
  Ref<Camera> m_Camera;  // things in the scene are looked up through it
  std::map<int32_t, Ref<FingerInfo>> fingerInfos;
  float m_DragXFactor = 0.25f, m_DragZFactor = 0.06f;
  std::vector<int32_t> nonFromUITouchFingerId, yesFromUITouchFingerId;

  virtual FingerInfo* GetFingerInfo(int32_t fingerIdx);
  virtual void OnFingerDown(int32_t fingerIdx, Vec2 position) = 0;
  virtual void OnFingerMove(const Touch& touch) = 0;
  virtual void OnFingerUp(int32_t fingerIdx, Vec2 position) = 0;

 protected:
  // Calls the three above for what has happened in this frame. Shorter moves are none.
  void routeTouches(float shortestMove);

  // What they have in common. The first answers whether the finger is on the interface.
  bool noteDown(int32_t finger, Vec2 position);
  void noteMove(const Touch& touch, Vec2 delta);
  void noteUp(int32_t finger, Vec2 position);
  bool isTap(int32_t finger);  // off the interface, and without a move

  // The name of the front-most canvas there, "" without any, and the button that would be pressed.
  virtual std::string findCanvas(Vec2 position, Ref<SceneObject>& button);
  // What the camera shows at that point of the screen, the nearest first.
  std::vector<RayHit> hitsAt(Vec2 point) const;

 private:
  std::vector<Touch> touches_;  // of this frame; the scripts may fill the shared list again
  std::vector<PointerHit> _castResult;
  std::vector<Ref<Canvas>> _canvasList;
};

// As if all frames took the same time.
Vec2 steadyDelta(const Touch& touch);

}  // namespace kvrn
