// What everything that is scrolled with a finger has in common.
#pragma once

#include "engine/canvas/pointer_event.h"

namespace engine {

enum class ScrollMovement {
  Free,     // goes anywhere
  Elastic,  // springs back from beyond its ends
  Clamped,  // stops at them
};

// Follows the finger from where its drag began, then runs on and comes to rest.
class DragScroller : public Component, public PointerHandler {
 public:
  static void describe(Class<DragScroller>& c);

  bool horizontal = true, vertical = true;
  ScrollMovement movement = ScrollMovement::Elastic;
  float elasticity = 0.1f;      // seconds; more is softer
  bool inertia = true;          // off: stops where the finger leaves it
  float deceleration = 0.135f;  // the part of the speed that is left after a second

  // Through which the content is seen: the one set here, or else the own rectangle.
  Ref<RectTransform> viewport;
  RectTransform& view() const { return viewport ? *viewport : *transform().rect(); }

  // Of the content, in units per second.
  Vec2 velocity{0};
  bool isDragging() const { return isDragging_; }

  void onPrepareDrag(PointerEvent* event) override;
  void onBeginDrag(PointerEvent* event) override;
  void onDrag(PointerEvent* event) override;
  void onEndDrag(PointerEvent* event) override;

  void onLateUpdate() override;
  void onDisabled() override;

 protected:
  // Both in the space of the view.
  virtual void moveBy(Vec2 distance) = 0;
  // By how much the content would lie beyond its ends, once it had been moved.
  virtual Vec2 excessAfter(Vec2 distance) const = 0;

 private:
  bool findPlace(const PointerEvent* event, Vec2& place) const;
  float moveOn(int axis, float excess, float seconds);

  bool isDragging_ = false;
  int finger_ = 0;         // the one that began the drag leads it, whoever else comes
  Vec2 position_{0};       // of the finger on the screen
  Vec2 way_{0};            // of the finger in the view
  Vec2 dragged_{0};        // how far the content has followed it
  Vec2 draggedBefore_{0};  // in the last frame
};

}  // namespace engine
