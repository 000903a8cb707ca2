// A view on something larger, which is moved with the finger.
#pragma once

#include "engine/canvas/ui_event.h"
#include "engine/widgets/drag_scroller.h"

namespace engine {

class ScrollView : public DragScroller {
 public:
  static void describe(Class<ScrollView>& c);

  Ref<RectTransform> content;

  // Which part of the content is in view, 0..1 along each axis: x 0 is the left end, y 1 the top.
  // What fits into the view is at its left top.
  Vec2 normalizedPosition() const { return {normalizedPosition(0), normalizedPosition(1)}; }
  float normalizedPosition(int axis) const;
  void setNormalizedPosition(Vec2 position);
  void setNormalizedPosition(int axis, float position);

  // Told once in a frame in which the content has moved in the view, whoever moved it.
  const Ref<UiEvent<Vec2>> changed = make<UiEvent<Vec2>>();

  void onLateUpdate() override;

 protected:
  void moveBy(Vec2 distance) override;
  Vec2 excessAfter(Vec2 distance) const override;

 private:
  // Around the content, in the space of the view; at least as large as the view.
  Rect contentRect() const;

  std::optional<Rect> shown_;  // the content, as it was in the last frame
};

}  // namespace engine
