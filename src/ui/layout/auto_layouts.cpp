/*
 * Sets sizes from content in several ways: rows and columns that can skip one axis, components
 * that measure their children or text in the late update, and fitters that clamp or report a
 * preferred size. The measuring components settle the layouts first and then write their own
 * rectangle. MinMaxLayoutElementSize instead writes wishes into the layout hints on its object and
 * leaves the sizing to others.
 */
#include "ui/layout/auto_layouts.h"

#include "engine/canvas/label.h"
#include "engine/frame/routine.h"
#include "engine/scene/rect_bounds.h"

namespace kvrn {

// --- Rows and columns ---

void AutoHorizontalLayoutGroup::setChildren(int axis) {
  // Axis 0 runs along the row and is always set. Heights are set only while lockVertical is true,
  // so by default they stay as they are.
  if (axis == 0 || lockVertical) LineLayout::setChildren(axis);
}

void AutoVerticalLayoutGroup::setChildren(int axis) {
  if (axis == 1 || lockHorizontal) LineLayout::setChildren(axis);
}

// --- Sizes that follow the content ---

void AutoCalcSizeDelta::onLateUpdate() {
  // Must come before the measuring, which reads sizes that layouts may still change.
  settleLayouts();
  // The bounds start as a point at the origin, which therefore always counts: a single child from
  // 50 to 100 gives a width of 100.
  Bounds bounds{Vec3(0), Vec3(0)};
  object().getAllBelow(classOf<RectTransform>(), below_);
  for (Component* component : below_) {
    if (component == &transform()) continue;
    const auto& rect = static_cast<RectTransform&>(*component);
    bounds.encapsulate(Bounds::fromCenter(rect.localPosition(), Vec3(rect.size(), 0)));
  }
  // The minimum holds for each axis by itself: bounds of 100 by 20 with a MinSize of 60 by 40 give
  // 100 by 40.
  if (auto* own = transform().rect()) own->setSize(glm::max(MinSize, Vec2(bounds.size())));
}

void AutoLayoutBackground::onLateUpdate() {
  // The flag is cleared as it is read, so later frames stop here. ForceCalcOnce neither reads nor
  // clears it.
  if (!std::exchange(m_Dirty, false)) return;
  settleLayouts();
  CalcSize();
}

void AutoLayoutBackground::CalcSize() {
  RectTransform* own = transform().rect();
  if (!own) return;
  std::vector<Ref<RectTransform>> children;
  Bounds bounds{Vec3(0), Vec3(0)};
  for (int i = 0; i < own->childCount(); ++i) {
    RectTransform* child = own->child(i)->rect();
    if (!child) continue;
    children.emplace_back(child);
    const Rect box = child->rectangle();
    // The corners are brought from the child's space into this one's, so its position, turn and
    // scale count.
    bounds.encapsulate(
        transformed(Bounds{Vec3(box.min(), 0), Vec3(box.max(), 0)}, matrixBetween(*child, *own)));
  }
  const auto& [left, right, top, bottom] = m_Padding;
  // Children from 0 to 100 with 10 of padding left and 30 right give a shift of 50 + 10 = 60. They
  // then reach from -60 to 40 in a width of 140, which leaves 10 and 30 around a pivot in the
  // middle.
  const Vec2 shift = Vec2(bounds.center()) + Vec2(right - left, top - bottom) / 2.f;
  for (auto& child : children) {
    if (child) child->setAnchoredPosition(child->anchoredPosition() - shift);
  }
  own->setSize(Vec2(bounds.size()) + Vec2(left + right, top + bottom));
  // Moves by what the children were moved back, so the two cancel out.
  own->setAnchoredPosition(own->anchoredPosition() + shift);
}

void AutoShrunkTextWidth::onCreated() { text_ = object().get<Label>(); }

void AutoShrunkTextWidth::Motor_ForceShrunk() {
  RectTransform* rect = transform().rect();
  if (!text_ || !rect) return;
  // Its window may have been without size until now.
  if (designedSize_.x <= 0) designedSize_ = rect->size();
  const float width = text_->preferredWidth();
  if (width <= 0 || width > designedSize_.x || width == rect->size().x) return;
  stopRoutines(*this);
  // A text 80 wide in a design of 200 by 30 gives 82 by 30.
  rect->setSize({width + 2, designedSize_.y});
}

// --- Sizes that layouts ask for ---

void QGUIContentSizeFitterExt::setOwnSize(int axis) {
  if (!m_UseClamp || mode(axis) != FitMode::Preferred) return FitToContent::setOwnSize(axis);
  RectTransform& rect = *transform().rect();
  const float preferred = layoutSize(rect, axis).preferred;
  // The minimum is applied last and wins over a smaller maximum. Between 100 and 200, a preferred
  // 250 becomes 200.
  rect.setSize(axis, std::max(GetMinSize(axis), std::min(preferred, GetMaxSize(axis))));
}

Vec2 QGUIContentSizeFitterImmediate::GetPreferredSize() {
  RectTransform* rect = transform().rect();
  if (!rect) return Vec2(0);
  // Rebuilds first, so that the sizes read below fit the present content.
  rebuildNow(*rect);
  auto* fitter = object().get<FitToContent>();
  auto along = [&](int axis) {
    const LayoutSize size = layoutSize(*rect, axis);
    // Without a fitter the preferred size counts on both axes.
    return fitter && fitter->mode(axis) == FitMode::Minimum ? size.minimum : size.preferred;
  };
  return {along(0), along(1)};
}

MinMaxLayoutElementSize::MinMaxLayoutElementSize() {
  if (auto& fix = constructorHotfix<MinMaxLayoutElementSize>) fix(this);
}

void MinMaxLayoutElementSize::onCreated() {
  if (auto* hints = object().get<LayoutHints>()) hints->setMinimum({_minWidth, hints->minimum().y});
  prefer(-1);
}

void MinMaxLayoutElementSize::onSizeChanged() {
  const RectTransform* rect = transform().rect();
  // With a _maxWidth of 300, a width of 320 asks for 300, while 250 withdraws the wish with -1.
  prefer(rect && rect->size().x >= _maxWidth ? _maxWidth : -1);
}

void MinMaxLayoutElementSize::onDisabled() { prefer(-1); }

void MinMaxLayoutElementSize::prefer(float width) {
  // Only the width changes; the preferred height is written back as it was.
  if (auto* hints = object().get<LayoutHints>()) hints->setPreferred({width, hints->preferred().y});
}

// --- Descriptions ---

void AutoHorizontalLayoutGroup::describe(Class<AutoHorizontalLayoutGroup>& c) {
  c.name("AutoHorizontalLayoutGroup").base<LineLayout>();
  c.field<&AutoHorizontalLayoutGroup::lockVertical>();
}

void AutoVerticalLayoutGroup::describe(Class<AutoVerticalLayoutGroup>& c) {
  c.name("AutoVerticalLayoutGroup").base<LineLayout>();
  c.field<&AutoVerticalLayoutGroup::lockHorizontal>();
}

void AutoCalcSizeDelta::describe(Class<AutoCalcSizeDelta>& c) {
  c.name("AutoCalcSizeDelta").base<Component>();
  c.field<&AutoCalcSizeDelta::MinSize>();
}

void AutoLayoutBackground::describe(Class<AutoLayoutBackground>& c) {
  c.name("AutoLayoutBackground").base<Component>();
  c.field<&AutoLayoutBackground::m_Padding>();
  c.method<&AutoLayoutBackground::ForceCalcOnce>();
}

void AutoShrunkTextWidth::describe(Class<AutoShrunkTextWidth>& c) {
  c.name("AutoShrunkTextWidth").base<Component>();
  c.field<&AutoShrunkTextWidth::designedSize_>("designedSize");  // a copy may have been shrunk
  c.method<&AutoShrunkTextWidth::Motor_ForceShrunk>();
}

void QGUIContentSizeFitterExt::describe(Class<QGUIContentSizeFitterExt>& c) {
  c.name("QGUIContentSizeFitterExt").base<FitToContent>();
  c.fields<&QGUIContentSizeFitterExt::m_UseClamp, &QGUIContentSizeFitterExt::m_Min,
           &QGUIContentSizeFitterExt::m_Max>();
  c.methods<&QGUIContentSizeFitterExt::GetMinSize, &QGUIContentSizeFitterExt::GetMaxSize>();
}

void QGUIContentSizeFitterImmediate::describe(Class<QGUIContentSizeFitterImmediate>& c) {
  c.name("QGUIContentSizeFitterImmediate").base<Component>();
  c.method<&QGUIContentSizeFitterImmediate::GetPreferredSize>();
}

void MinMaxLayoutElementSize::describe(Class<MinMaxLayoutElementSize>& c) {
  c.name("MinMaxLayoutElementSize").base<Component>();
  c.fields<&MinMaxLayoutElementSize::_minWidth, &MinMaxLayoutElementSize::_maxWidth>();
}

}  // namespace kvrn
