/*
 * Lines and grids compute what they need from their children and then give them size and place,
 * one axis at a time. For an axis, computeInputs stores minimum, preferred and flexible size, and
 * setChildren divides the size that the rectangle has by then. LineLayout relies on the stored
 * inputs, so the order of the two steps matters. Changes to settings, children or size mark the
 * layout dirty and don't move anything at once.
 */
#include "engine/canvas/child_layout.h"

#include "engine/base/scalars.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/scene/scene_object.h"

namespace engine {

// --- ChildLayout ---

void ChildLayout::onEnabled() { markLayoutDirty(transform()); }
void ChildLayout::onDisabled() { markLayoutDirty(transform()); }
void ChildLayout::onSizeChanged() {
  // Size changes that happen while this is being settled don't mark it again, or a pass would ask
  // for the next one.
  if (!isSettling(*this)) markLayoutDirty(transform());
}
void ChildLayout::onChildrenChanged() { markLayoutDirty(transform()); }

std::vector<RectTransform*> ChildLayout::children() const {
  std::vector<RectTransform*> result;
  for (int i = 0; i < transform().childCount(); ++i) {
    RectTransform* child = transform().child(i)->rect();
    // Asks for the child's own flag, so a layout below an inactive parent still counts its
    // children.
    if (!child || !child->object().activeSelf()) continue;
    auto* hints = child->object().get<LayoutHints>();
    if (!hints || !hints->ignored()) result.push_back(child);
  }
  return result;
}

// Anchors count row by row from the upper left. For anchor 5, 5 % 3 = 2 gives 1 (right) and 5 / 3
// = 1 gives 0.5 (middle).
float ChildLayout::alignment(int axis) const {
  const int anchor = static_cast<int>(childAlignment_);
  return static_cast<float>(axis == 0 ? anchor % 3 : anchor / 3) / 2;
}

// --- Rows and columns ---

LayoutSize LineLayout::sizeOf(const RectTransform& child, int axis) const {
  LayoutSize size;
  if (controls_[axis])
    size = layoutSize(child, axis);
  else
    size.minimum = size.preferred = child.size()[axis];
  // Raises the flexible size to at least 1; a child that asks for more keeps its larger share.
  if (expands_[axis]) size.flexible = std::max(size.flexible, 1.f);
  return size;
}

void LineLayout::computeInputs(int axis) {
  LayoutSize sum;
  int count = 0;
  for (RectTransform* child : children()) {
    const LayoutSize size = sizeOf(*child, axis);
    // Along the line the needs add up; across it the neediest child decides.
    if (axis == along_) {
      sum.minimum += size.minimum;
      sum.preferred += size.preferred;
      sum.flexible += size.flexible;
    } else {
      sum.minimum = std::max(sum.minimum, size.minimum);
      sum.preferred = std::max(sum.preferred, size.preferred);
      sum.flexible = std::max(sum.flexible, size.flexible);
    }
    ++count;
  }
  float extra = padding().along(axis);
  // Gaps lie only between children: three of them with a spacing of 10 add 20.
  if (axis == along_ && count > 1) extra += spacing_ * static_cast<float>(count - 1);
  sum.minimum += extra;
  sum.preferred += extra;
  setInputs(axis, sum);
}

void LineLayout::setChildren(int axis) {
  if (axis == along_)
    setAlong(axis);
  else
    setAcross(axis);
}

void LineLayout::setAcross(int axis) {
  const float room = transform().rect()->size()[axis] - padding().along(axis);
  for (RectTransform* child : children()) {
    const LayoutSize size = sizeOf(*child, axis);
    if (controls_[axis]) {
      // A flexible child fills the room, another one takes at most its preferred size. The minimum
      // wins over both: with room 80, preferred 100 and minimum 90 the child gets 90 and sticks
      // out.
      child->setSize(
          axis, std::max(size.minimum, size.flexible > 0 ? room : std::min(size.preferred, room)));
    }
    placeFromEdge(*child, axis,
                  padding().before(axis) + (room - child->size()[axis]) * alignment(axis));
  }
}

void LineLayout::setAlong(int axis) {
  // The padding stays in, because minimum and preferred size from computeInputs contain it too.
  const float room = transform().rect()->size()[axis];
  const float minimum = minimumSize(axis), preferred = preferredSize(axis);
  const float flexible = flexibleSize(axis);
  // Between minimum and preferred size, all grow by the same share; what is left beyond goes to the
  // flexible ones, or stays free.
  const float share = inverseLerp(minimum, preferred, room);
  const float surplus = std::max(room - preferred, 0.f);
  float position = padding().before(axis);
  // Without flexible children nobody takes the surplus, so the whole line is shifted by the
  // alignment.
  if (flexible <= 0) position += surplus * alignment(axis);
  for (RectTransform* child : children()) {
    const LayoutSize size = sizeOf(*child, axis);
    // When both sums are equal there is no range to take a share of, and the children get their
    // preferred size.
    float cell = lerp(size.minimum, size.preferred, minimum == preferred ? 1 : share);
    // A surplus of 90 for children with flexible sizes 1 and 2 is split into 30 and 60.
    if (flexible > 0) cell += surplus * size.flexible / flexible;
    if (controls_[axis]) child->setSize(axis, cell);
    // A child whose size isn't controlled keeps it and is aligned within its cell. The next
    // position follows from the cell, not from the child.
    placeFromEdge(*child, axis, position + (cell - child->size()[axis]) * alignment(axis));
    position += cell + spacing_;
  }
}

// --- Grids ---

float GridLayout::lengthOf(int count, int axis) const {
  // Three cells of 100 with a spacing of 10 take 3 * 110 - 10 = 320. For no cells the result would
  // be minus one spacing, so callers handle empty grids beforehand.
  return static_cast<float>(count) * (cellSize_[axis] + spacing_[axis]) - spacing_[axis];
}

int GridLayout::along() const {
  auto* fit = object().get<FitToContent>();
  return fit && fit->horizontal() != FitMode::Free && fit->vertical() == FitMode::Free ? 1 : 0;
}

// Depends on the size that the rectangle has now along the line. For rows that is the width, which
// settles before the heights need it.
int GridLayout::cellsInLine() const {
  const int axis = along();
  const float room = transform().rect()->size()[axis] - padding().along(axis);
  // n cells take n steps less one spacing, so one spacing is added to the room: (320 + 10) / 110
  // gives 3. There is at least one cell in a line, even if it doesn't fit.
  const float step = cellSize_[axis] + spacing_[axis];
  // A hair more, for sizes that are sums of cells.
  return step > 0 ? std::max(1, static_cast<int>((room + spacing_[axis] + 0.001f) / step)) : 1;
}

void GridLayout::computeInputs(int axis) {
  const int count = static_cast<int>(children().size());
  LayoutSize size;
  if (count > 0 && axis == along()) {
    // As high as wide, when it may choose.
    size.minimum = cellSize_[axis];
    // Ten children prefer lines of ceil(sqrt(10)) = 4 cells.
    size.preferred = lengthOf(static_cast<int>(std::ceil(std::sqrt(count))), axis);
  } else if (count > 0) {
    // Rounds up to whole lines: 7 children with 3 in a line need (7 + 2) / 3 = 3 lines.
    size.minimum = size.preferred = lengthOf((count + cellsInLine() - 1) / cellsInLine(), axis);
  }
  size.minimum += padding().along(axis);
  size.preferred += padding().along(axis);
  setInputs(axis, size);
}

void GridLayout::setChildren(int axis) {
  const auto cells = children();
  if (cells.empty()) return;
  // A line is no longer than the number of children, so that two cells with room for five are
  // aligned as a block of two.
  const int count = static_cast<int>(cells.size()), line = std::min(cellsInLine(), count);
  const bool isAlong = axis == along();
  const float length = lengthOf(isAlong ? line : (count + line - 1) / line, axis);
  const float room = transform().rect()->size()[axis] - padding().along(axis);
  const float start = padding().before(axis) + (room - length) * alignment(axis);
  for (int i = 0; i < count; ++i) {
    const int index = isAlong ? i % line : i / line;
    cells[i]->setSize(axis, cellSize_[axis]);
    placeFromEdge(*cells[i], axis,
                  start + static_cast<float>(index) * (cellSize_[axis] + spacing_[axis]));
  }
}

// --- Descriptions ---

void Padding::describe(Class<Padding>& c) {
  c.name("Padding");
  c.constructor<>();
  c.fields<&Padding::left, &Padding::right, &Padding::top, &Padding::bottom>();
}

void ChildLayout::describe(Class<ChildLayout>& c) {
  c.name("ChildLayout").base<Component>().implements<LayoutElement>().needs<RectTransform>();
  c.property<&ChildLayout::padding, &ChildLayout::setPadding>().stored();
  c.property<&ChildLayout::childAlignment, &ChildLayout::setChildAlignment>().stored();
}

void LineLayout::describe(Class<LineLayout>& c) {
  c.name("LineLayout").base<ChildLayout>();
  c.property<&LineLayout::spacing, &LineLayout::setSpacing>().stored();
  c.property<&LineLayout::controlsWidth, &LineLayout::setControlsWidth>().stored();
  c.property<&LineLayout::controlsHeight, &LineLayout::setControlsHeight>().stored();
  c.property<&LineLayout::expandsWidth, &LineLayout::setExpandsWidth>().stored();
  c.property<&LineLayout::expandsHeight, &LineLayout::setExpandsHeight>().stored();
}

void RowLayout::describe(Class<RowLayout>& c) { c.name("RowLayout").base<LineLayout>(); }
void ColumnLayout::describe(Class<ColumnLayout>& c) { c.name("ColumnLayout").base<LineLayout>(); }

void GridLayout::describe(Class<GridLayout>& c) {
  c.name("GridLayout").base<ChildLayout>();
  c.property<&GridLayout::cellSize, &GridLayout::setCellSize>().stored();
  c.property<&GridLayout::spacing, &GridLayout::setSpacing>().stored();
}

}  // namespace engine
