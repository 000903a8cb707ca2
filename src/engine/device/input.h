// Fingers, mouse, keys and the way the device is held, the same during a whole frame.
#pragma once

#include <vector>

#include "engine/base/vectors.h"
#include "engine/object/description.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
  static void describe(Class<Touch>& c);

  int finger = 0;  // 0 for the first one down
  TouchPhase phase = TouchPhase::Began;
  Vec2 position{0};  // in pixels from the bottom left
  Vec2 delta{0};     // since the last frame
  float time = 0;    // seconds since its last change; may be 0
};

// Escape is the back key of a phone.
enum class Key { Escape, Home, Space, KeypadEnter, F2, Enter, Backspace };

class Input {
 public:
  static void describe(Class<Input>& c);

  // In the order in which the fingers went down. A finger changes its phase once in a frame: a
  // shorter tap begins in one and ends in the next.
  static const std::vector<Touch>& touches();

  // The mouse is the first finger, and the other way round.
  static Vec2 mousePosition();
  static bool mouseDown();  // went down in this frame
  static bool mouseHeld();
  static bool mouseUp();  // came up in this frame

  static bool keyDown(Key key);  // went down in this frame
  static bool keyUp(Key key);    // came up in this frame
  // What the keyboard has written since the last frame.
  static const std::string& writtenText();

  static inline Vec3 acceleration{0, 0, -1};  // in g; lying flat on its back
  static inline bool gyroscope = false;
  static inline float gyroscopeInterval = 0;  // seconds

  // --- For the window and for tests ---
  // Shows from the next frame on. `finger` is any number that the system gives a finger while it is
  // down.
  static void feedTouch(int64_t finger, TouchPhase phase, Vec2 position);
  static void feedMouse(Vec2 position, bool held);
  static void feedKey(Key key, bool held);
  static void feedText(std::string_view text);
};

}  // namespace engine
