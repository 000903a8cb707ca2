/*
 * Two ways for a rectangle to find its size. FitToContent only marks the layout as dirty when
 * something changes and sets its size when setOwnSize() is called for an axis. KeepAspect works at
 * once, in each setter and callback, from its own size or that of its parent.
 */
#include "engine/canvas/fit_to_content.h"

#include "engine/scene/scene_object.h"

namespace engine {

// --- FitToContent ---

void FitToContent::setOwnSize(int axis) {
  // A free axis keeps the size it has.
  if (modes_[axis] == FitMode::Free) return;
  RectTransform& rect = *transform().rect();
  const LayoutSize size = layoutSize(rect, axis);
  rect.setSize(axis, modes_[axis] == FitMode::Minimum ? size.minimum : size.preferred);
}

void FitToContent::change(int axis, FitMode mode) {
  if (std::exchange(modes_[axis], mode) != mode) markLayoutDirty(transform());
}

void FitToContent::onEnabled() { markLayoutDirty(transform()); }
void FitToContent::onDisabled() { markLayoutDirty(transform()); }
void FitToContent::onSizeChanged() {
  // Setting the size while the layout settles can lead back here; marking it dirty then would ask
  // for another settling each time.
  if (!isSettling(*this)) markLayoutDirty(transform());
}

// --- KeepAspect ---

void KeepAspect::setRatio(float ratio) {
  ratio_ = ratio;
  apply();
}
void KeepAspect::setMode(AspectMode mode) {
  mode_ = mode;
  apply();
}

void KeepAspect::apply() {
  // Setting the size below can call onSizeChanged() and so this method again, which isApplying_
  // stops. A ratio of 0 or less is stored but has no effect, which also rules out a division by 0.
  if (!isActive() || isApplying_ || ratio_ <= 0) return;
  isApplying_ = true;
  RectTransform& rect = *transform().rect();
  const Vec2 size = rect.size();
  if (mode_ == AspectMode::WidthSetsHeight) {
    rect.setSize(1, size.x / ratio_);
  } else if (mode_ == AspectMode::HeightSetsWidth) {
    rect.setSize(0, size.y * ratio_);
  } else if (mode_ != AspectMode::None && rect.parent() && rect.parent()->rect()) {
    const Vec2 room = rect.parent()->rect()->size();
    const bool isWide = room.x > room.y * ratio_;
    // In a parent of 400 by 100 with a ratio of 2, the room is wide. FitInParent takes the height
    // and gets 200 by 100, EnvelopeParent takes the width and gets 400 by 200.
    const bool takesHeight = isWide == (mode_ == AspectMode::FitInParent);
    rect.setAnchorMin({0, 0});
    rect.setAnchorMax({1, 1});
    rect.setAnchoredPosition({0, 0});
    rect.setSize(takesHeight ? Vec2(room.y * ratio_, room.y) : Vec2(room.x, room.x / ratio_));
  }
  isApplying_ = false;
}

void FitToContent::describe(Class<FitToContent>& c) {
  // setOwnSize() uses the RectTransform without a check and relies on this, as KeepAspect::apply()
  // does on the same line below.
  c.name("FitToContent").base<Component>().needs<RectTransform>();
  c.property<&FitToContent::horizontal, &FitToContent::setHorizontal>().stored();
  c.property<&FitToContent::vertical, &FitToContent::setVertical>().stored();
}

void KeepAspect::describe(Class<KeepAspect>& c) {
  c.name("KeepAspect").base<Component>().needs<RectTransform>();
  c.property<&KeepAspect::ratio, &KeepAspect::setRatio>().stored();
  c.property<&KeepAspect::mode, &KeepAspect::setMode>().stored();
}

static const Enumeration fitModes("FitMode",
                                  constants<FitMode::Free, FitMode::Minimum, FitMode::Preferred>);
static const Enumeration aspectModes(
    "AspectMode",
    constants<AspectMode::None, AspectMode::WidthSetsHeight, AspectMode::HeightSetsWidth,
              AspectMode::FitInParent, AspectMode::EnvelopeParent>);

}  // namespace engine
