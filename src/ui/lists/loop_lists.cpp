#include "ui/lists/loop_lists.h"

namespace kvrn {

LoopScrollRectBottomRefresh::LoopScrollRectBottomRefresh() {
  if (auto& fix = constructorHotfix<LoopScrollRectBottomRefresh>) fix(this);
}

void LoopScrollRectBottomRefresh::onCreated() { _loopScrollRect = object().get<LoopList>(); }

void LoopScrollRectBottomRefresh::onUpdate() {
  if (!_loopScrollRect) return;
  const float position = _loopScrollRect->normalizedPosition().y;
  const float previous = std::exchange(_previousPos, position);
  if (position > previous && position > 1) {
    _leavedBottom = true;
  } else if (position < previous && position >= 1 - BOTTOM_OFFSET && _leavedBottom) {
    _leavedBottom = false;
    onRefreshAction->raise();
  }
}

void ScrollID::describe(Class<ScrollID>& c) {
  c.name("ScrollID").base<Component>();
  c.field<&ScrollID::id>();
  c.field<&ScrollID::templateType>();
}

void LoopScrollRectBottomRefresh::describe(Class<LoopScrollRectBottomRefresh>& c) {
  c.name("LoopScrollRectBottomRefresh").base<Component>();
  c.field<&LoopScrollRectBottomRefresh::BOTTOM_OFFSET>();
  describeEvent<&LoopScrollRectBottomRefresh::onRefreshAction>(c, "onRefreshAction",
                                                               "refreshListeners");
}

}  // namespace kvrn
