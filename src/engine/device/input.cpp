/*
 * Gathers what the window feeds between frames and turns it into one fixed picture for each frame.
 * The feed calls fill the waiting half of `state`; `showInput`, a step of the device phase, moves
 * it into the shown half, which the query methods read. Touches queue up finger by finger and may
 * take several frames to show, while keys and text move over whole. `state` has no lock, so
 * feeding and showing must not overlap.
 */
#include "engine/device/input.h"

#include "engine/frame/clock.h"
#include "engine/frame/frame.h"

namespace engine {
namespace {

bool isEnd(TouchPhase phase) {
  return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled;
}

// What the window has told of one finger and no frame has shown yet.
struct Sample {
  TouchPhase phase;
  Vec2 position;
  double time;
};

struct Finger {
  int64_t systemNumber;
  std::vector<Sample> waiting;
  double lastTime;
  Touch touch;  // as the last frame showed it

  // Asks the newest sample fed, not the phase on show: with Began shown and Ended waiting, the
  // finger already counts as up and may begin again.
  bool isUp() const { return isEnd(waiting.empty() ? touch.phase : waiting.back().phase); }
};

struct State {
  std::vector<Finger> fingers;  // in the order in which they went down
  std::vector<Touch> touches;
  Vec2 mouse{0};
  std::optional<Vec2> waitingMouse;         // moved without a button
  uint32_t keysDown = 0, keysUp = 0;        // bits by key, of this frame
  uint32_t waitingDown = 0, waitingUp = 0;  // of the next
  std::string text, waitingText;
} state;

// Scripts may ask for a key that doesn't exist.
bool holds(uint32_t keys, Key key) {
  auto bit = static_cast<uint32_t>(key);
  // The range is tested first because shifting a 32-bit number by 32 or more is undefined.
  return bit < 32 && keys >> bit & 1;
}

// Its next phase: one change in a frame, but all movements at once.
void showFinger(Finger& finger) {
  Touch& touch = finger.touch;
  Vec2 before = touch.position;
  double timeBefore = finger.lastTime;
  touch.phase = TouchPhase::Stationary;
  // A beginning or an end stops the loop and the rest waits. Began, Moved, Moved, Ended fed
  // together take two frames: Began alone, then both movements and the end.
  while (!finger.waiting.empty() && !isEnd(touch.phase) && touch.phase != TouchPhase::Began) {
    Sample next = finger.waiting.front();
    finger.waiting.erase(finger.waiting.begin());
    touch.phase = next.phase;
    touch.position = next.position;
    finger.lastTime = next.time;
  }
  bool began = touch.phase == TouchPhase::Began;
  touch.delta = began ? Vec2(0) : touch.position - before;
  // Runs from the last sample of earlier frames to the last one taken now: 10.00 and 10.02 give
  // 0.02, and nothing waiting gives 0.
  touch.time = began ? 0 : static_cast<float>(finger.lastTime - timeBefore);
  if (touch.phase == TouchPhase::Moved && touch.delta == Vec2(0)) {
    touch.phase = TouchPhase::Stationary;
  }
}

void showInput() {
  // An end stays on show for a whole frame before the finger goes. If samples wait behind it, the
  // finger has gone down again and keeps its number.
  std::erase_if(state.fingers, [](const Finger& finger) {
    return finger.waiting.empty() && isEnd(finger.touch.phase);
  });
  state.touches.clear();
  // Comes before the loop, so that finger 0, if there is one, decides the position.
  if (state.waitingMouse) state.mouse = *std::exchange(state.waitingMouse, {});
  for (Finger& finger : state.fingers) {
    showFinger(finger);
    state.touches.push_back(finger.touch);
    if (finger.touch.finger == 0) state.mouse = finger.touch.position;
  }
  state.keysDown = std::exchange(state.waitingDown, 0);
  state.keysUp = std::exchange(state.waitingUp, 0);
  state.text = std::exchange(state.waitingText, {});
}

const FrameStep showInputStep(Phase::Device, showInput, device_order::Input);

bool firstFingerIs(std::initializer_list<TouchPhase> phases) {
  return std::any_of(state.touches.begin(), state.touches.end(), [&](const Touch& touch) {
    return touch.finger == 0 && std::count(phases.begin(), phases.end(), touch.phase);
  });
}

// Gives the lowest number that no entry holds: with 0 and 2 taken, a new finger gets 1.
int freeNumber() {
  int number = 0;
  auto isTaken = [&](const Finger& finger) { return finger.touch.finger == number; };
  while (std::any_of(state.fingers.begin(), state.fingers.end(), isTaken)) ++number;
  return number;
}

static const Enumeration phases(
    "TouchPhase", constants<TouchPhase::Began, TouchPhase::Moved, TouchPhase::Stationary,
                            TouchPhase::Ended, TouchPhase::Cancelled>);
static const Enumeration keys("Key", constants<Key::Escape, Key::Home, Key::Space, Key::KeypadEnter,
                                               Key::F2, Key::Enter, Key::Backspace>);

}  // namespace

const std::vector<Touch>& Input::touches() { return state.touches; }

Vec2 Input::mousePosition() { return state.mouse; }
bool Input::mouseDown() { return firstFingerIs({TouchPhase::Began}); }
bool Input::mouseHeld() {
  return firstFingerIs({TouchPhase::Began, TouchPhase::Moved, TouchPhase::Stationary});
}
bool Input::mouseUp() { return firstFingerIs({TouchPhase::Ended, TouchPhase::Cancelled}); }

bool Input::keyDown(Key key) { return holds(state.keysDown, key); }
bool Input::keyUp(Key key) { return holds(state.keysUp, key); }

const std::string& Input::writtenText() { return state.text; }

void Input::feedTouch(int64_t finger, TouchPhase phase, Vec2 position) {
  auto known = std::find_if(state.fingers.begin(), state.fingers.end(),
                            [&](const Finger& other) { return other.systemNumber == finger; });
  // A finger that is up takes only Began, and one that is down takes anything but Began.
  bool isUp = known == state.fingers.end() || known->isUp();
  if (isUp != (phase == TouchPhase::Began)) return;  // its beginning or end went past us
  if (known == state.fingers.end()) {
    Touch touch;
    touch.finger = freeNumber();
    // Goes in at the end, which keeps the order of going down. The time of 0 never enters a
    // duration, since Began shows 0 anyway.
    known = state.fingers.insert(known, {finger, {}, 0, touch});
  }
  known->waiting.push_back({phase, position, clock().realTime()});
}

void Input::feedMouse(Vec2 position, bool held) {
  constexpr int64_t mouse = -1;
  static bool wasHeld = false;
  if (held || wasHeld) {
    feedTouch(mouse,
              !wasHeld ? TouchPhase::Began
              : held   ? TouchPhase::Moved
                       : TouchPhase::Ended,
              position);
  } else {
    state.waitingMouse = position;
  }
  wasHeld = held;
}

// Press and release have separate bits, so both fed between two frames show in the same one, and
// repeats merge.
void Input::feedKey(Key key, bool held) {
  (held ? state.waitingDown : state.waitingUp) |= 1u << static_cast<int>(key);
}

void Input::feedText(std::string_view text) { state.waitingText += text; }

void Touch::describe(Class<Touch>& c) {
  c.name("Touch");
  c.fields<&Touch::finger, &Touch::phase, &Touch::position, &Touch::delta, &Touch::time>();
}

void Input::describe(Class<Input>& c) {
  c.name("Input");
  c.property<&Input::touches>();
  c.property<&Input::mousePosition>();
  c.property<&Input::mouseDown>();
  c.property<&Input::mouseHeld>();
  c.property<&Input::mouseUp>();
  c.methods<&Input::keyDown, &Input::keyUp>();
  c.property<&Input::writtenText>();
  c.fields<&Input::acceleration, &Input::gyroscope, &Input::gyroscopeInterval>();
}

}  // namespace engine
