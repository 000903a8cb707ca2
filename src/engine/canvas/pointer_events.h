// Finds what lies under the fingers and tells it what they do.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace engine {

// Looks for hits and knows the selected object. There need not be one: then nothing is touched.
class PointerEvents final : public Component {
 public:
  static void describe(Class<PointerEvents>& c);

  // The one that has been active for the longest time; none without any.
  static PointerEvents* current();

  // How far a finger moves before it drags, in pixels.
  int dragThreshold = 5;

  // What lies under a point of the screen, the front-most first: graphics of all canvases, then
  // colliders by their distance. Replaces what the list holds.
  void castAll(Vec2 position, std::vector<PointerHit>& hits) const;

  SceneObject* selected() const { return selected_; }
  // Tells the one that was selected before, then the new one. None is fine.
  void select(SceneObject* object, PointerEvent* event = nullptr);

  // Whether something on a canvas lies under a finger that is down.
  bool isOverUi(int finger) const;

  void onEnabled() override;
  void onDisabled() override;

 private:
  Ref<SceneObject> selected_;
  bool isSelecting_ = false;
};

// Sits on a canvas: what the canvas and those below it draw can be touched. The nearest one above
// counts, also when it is disabled.
class PointerCaster final : public Component {
 public:
  static void describe(Class<PointerCaster>& c);
};

// Sits beside PointerEvents and turns touches and the mouse into events.
//
// A finger sends enter, down and "prepare drag"; past the threshold "begin drag", then drag with
// every move; at its end up, then click when it is still over what it pressed, or else drop; then
// "end drag" and exit. Each goes to the nearest handler above, enter and exit reach all above. When
// the drag belongs to another object than the press, the pressed one hears "up" as it begins, and
// no click.
class TouchInput final : public Component {
 public:
  static void describe(Class<TouchInput>& c);

  // Of a finger that is down.
  PointerEvent* event(int finger) const;

  // Looks at the touches of this frame; the frame does it before anything else looks at them.
  void process();

  void onDisabled() override;

 private:
  struct Finger {
    Ref<PointerEvent> event;  // none while it is up
    std::vector<Ref<SceneObject>> entered;
    Ref<SceneObject> lastPress;
    float lastPressTime = 0;
    int clicks = 0;
    bool mayClick = false;
  };
  void press(Finger& finger);
  void move(Finger& finger);
  void release(Finger& finger, bool isCancelled);
  static void hover(Finger& finger, const Ref<PointerEvent>& event, SceneObject* object);

  std::map<int, Finger> fingers_;
  std::vector<PointerHit> hits_;
};

}  // namespace engine
