#include "ui/lists/scroll_helpers.h"

namespace kvrn {

// The scroll view on the object hears of the drag by itself.
void ScrollViewDragDetect::onEndDrag(PointerEvent* event) {
  if (event) onDragEndEvent->raise(event->position);
}

void ScrollRectCenter::describe(Class<ScrollRectCenter>& c) {
  c.name("Kvrn.UI.ScrollRectCenter").base<Component>();
  describeEvent<&ScrollRectCenter::onValueChanged>(c, "onValueChanged", "valueListeners");
  describeEvent<&ScrollRectCenter::onScrollRectCenterDragBegin>(c, "onScrollRectCenterDragBegin",
                                                                "dragBeginListeners");
  describeEvent<&ScrollRectCenter::onScrollRectCenterDragEnd>(c, "onScrollRectCenterDragEnd",
                                                              "dragEndListeners");
}

void ScrollViewDragDetect::describe(Class<ScrollViewDragDetect>& c) {
  c.name("ScrollViewDragDetect").base<Component>().implements<PointerHandler>();
  describeEvent<&ScrollViewDragDetect::onDragEndEvent>(c, "onDragEndEvent", "dragEndListeners");
}

}  // namespace kvrn
