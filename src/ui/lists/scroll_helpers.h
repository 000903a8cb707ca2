// What stands beside a scroll view and tells of it.
#pragma once

#include "engine/canvas/pointer_event.h"
#include "engine/canvas/ui_event.h"

namespace kvrn {

using namespace engine;

// Turns a scroll view into pages.
class ScrollRectCenter final : public Component {
 public:
  static void describe(Class<ScrollRectCenter>& c);

  const Ref<UiEvent<int>> onValueChanged = make<UiEvent<int>>();  // the new child in the middle
  const Ref<UiEvent<int>> onScrollRectCenterDragBegin = make<UiEvent<int>>();  // always -1
  const Ref<UiEvent<int>> onScrollRectCenterDragEnd = make<UiEvent<int>>();    // the child to come
};

// Tells where on the screen a drag of the scroll view has ended.
class ScrollViewDragDetect final : public Component, public PointerHandler {
 public:
  static void describe(Class<ScrollViewDragDetect>& c);

  const Ref<UiEvent<Vec2>> onDragEndEvent = make<UiEvent<Vec2>>();

  void onEndDrag(PointerEvent* event) override;
};

}  // namespace kvrn
