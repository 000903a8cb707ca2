/*
 * Measures the content in the space of the view and derives positions, limits and change events
 * from that rectangle. Setting a position turns it into a distance, which moveBy() adds to the
 * anchored position of the content. onLateUpdate() compares the rectangle with that of the last
 * frame, so a move raises changed there and not where it was made.
 */
#include "engine/widgets/scroll_view.h"

#include "engine/canvas/layout_element.h"
#include "engine/scene/rect_bounds.h"

namespace engine {

Rect ScrollView::contentRect() const {
  // A script may just have filled the view, or changed a text in it.
  settleLayouts();
  const Rect seen = view().rectangle();
  if (!content) return seen;
  const Rect own = content->rectangle();
  const Bounds box =
      transformed(Bounds{Vec3(own.min(), 0), Vec3(own.max(), 0)}, matrixBetween(*content, view()));
  // What is smaller stands in the view as its pivot says.
  const Vec2 spare = glm::max(seen.size() - Vec2(box.size()), Vec2(0));
  // In a view 100 high, content 60 high with pivot y 1 leaves 40 spare, which goes below it; with
  // pivot y 0.5, 20 goes to either side.
  return Rect::fromCorners(Vec2(box.min) - spare * content->pivot(),
                           Vec2(box.max) + spare * (Vec2(1) - content->pivot()));
}

float ScrollView::normalizedPosition(int axis) const {
  const Rect all = contentRect(), seen = view().rectangle();
  const float hidden = all.size()[axis] - seen.size()[axis];
  if (hidden <= 0.01f) return axis == 0 ? 0 : 1;
  // With the view at 0..100 and the content at -50..250, 200 is hidden and the position is 50 /
  // 200 = 0.25.
  return (seen.min()[axis] - all.min()[axis]) / hidden;
}

void ScrollView::setNormalizedPosition(int axis, float position) {
  const Rect all = contentRect(), seen = view().rectangle();
  const float hidden = all.size()[axis] - seen.size()[axis];
  Vec2 distance{0};
  // From where the content starts to where it should: for 0.25 of 200 hidden it must start 50
  // before the view.
  distance[axis] = seen.min()[axis] - position * hidden - all.min()[axis];
  velocity[axis] = 0;
  moveBy(distance);
}

void ScrollView::setNormalizedPosition(Vec2 position) {
  setNormalizedPosition(0, position.x);
  setNormalizedPosition(1, position.y);
}

void ScrollView::moveBy(Vec2 distance) {
  if (content) content->setAnchoredPosition(content->anchoredPosition() + distance);
}

Vec2 ScrollView::excessAfter(Vec2 distance) const {
  const Rect all = contentRect(), seen = view().rectangle();
  Vec2 excess{0};
  for (int axis = 0; axis < 2; ++axis) {
    const float first = all.min()[axis] + distance[axis] - seen.min()[axis];
    const float last = all.max()[axis] + distance[axis] - seen.max()[axis];
    // The content is at least as large as the view, so it can't leave a gap at both ends. Content
    // 0..300 in a view 0..100 gives 20 when moved by 20, and -30 when moved by -230.
    excess[axis] = first > 0 ? first : last < 0 ? last : 0;
  }
  return excess;
}

void ScrollView::onLateUpdate() {
  DragScroller::onLateUpdate();
  const Rect now = contentRect();
  // The first frame has nothing to compare with and raises nothing.
  const auto before = std::exchange(shown_, now);
  if (before && *before != now) changed->raise(normalizedPosition());
}

void ScrollView::describe(Class<ScrollView>& c) {
  c.name("ScrollView").base<DragScroller>();
  c.field<&ScrollView::content>();
  c.property<overload<Vec2() const>(&ScrollView::normalizedPosition),
             overload<void(Vec2)>(&ScrollView::setNormalizedPosition)>("normalizedPosition");
  c.property<[](const ScrollView& view) { return view.normalizedPosition(0); },
             [](ScrollView& view, float position) { view.setNormalizedPosition(0, position); }>(
      "horizontalPosition");
  c.property<[](const ScrollView& view) { return view.normalizedPosition(1); },
             [](ScrollView& view, float position) { view.setNormalizedPosition(1, position); }>(
      "verticalPosition");
  describeEvent<&ScrollView::changed>(c, "changed", "changedListeners");
}

}  // namespace engine
