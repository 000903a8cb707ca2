// Layouts that place their children: in a row, in a column, in a grid.
#pragma once

#include "engine/canvas/layout_element.h"
#include "engine/text/text_layout.h"

namespace engine {

struct Padding {
  static void describe(Class<Padding>& c);

  float left = 0, right = 0, top = 0, bottom = 0;

  bool operator==(const Padding&) const = default;
  float before(int axis) const { return axis == 0 ? left : top; }
  float along(int axis) const { return axis == 0 ? left + right : top + bottom; }
};

// Inactive children, and those whose hints say so, have no part in it.
//
// The rectangle settles in two steps for each axis, widths first: `computeInputs` works out what
// the layout itself needs, `setChildren` gives the children size and place. Either can be
// overridden.
class ChildLayout : public Component, public LayoutElement {
 public:
  static void describe(Class<ChildLayout>& c);

  Padding padding() const { return padding_; }
  void setPadding(Padding padding) { change(padding_, padding); }
  // Where the children stand when there is more room than they need.
  TextAnchor childAlignment() const { return childAlignment_; }
  void setChildAlignment(TextAnchor anchor) { change(childAlignment_, anchor); }

  void computeInputs(int axis) override = 0;
  virtual void setChildren(int axis) = 0;

  float minimumSize(int axis) const override { return inputs_[axis].minimum; }
  float preferredSize(int axis) const override { return inputs_[axis].preferred; }
  float flexibleSize(int axis) const override { return inputs_[axis].flexible; }

  void onEnabled() override;
  void onDisabled() override;
  void onSizeChanged() override;
  void onChildrenChanged() override;

 protected:
  template <class T>
  void change(T& field, T value) {
    if (std::exchange(field, value) != value) markLayoutDirty(transform());
  }
  std::vector<RectTransform*> children() const;
  void setInputs(int axis, const LayoutSize& inputs) { inputs_[axis] = inputs; }
  // 0 for left and top, 1/2 for the middle, 1 for right and bottom.
  float alignment(int axis) const;

 private:
  Padding padding_;
  TextAnchor childAlignment_ = TextAnchor::UpperLeft;
  LayoutSize inputs_[2];
};

// What rows and columns have in common.
class LineLayout : public ChildLayout {
 public:
  static void describe(Class<LineLayout>& c);

  float spacing() const { return spacing_; }
  void setSpacing(float spacing) { change(spacing_, spacing); }
  // Whether the children get the size that they would like to have, or keep the one they have.
  bool controlsWidth() const { return controls_[0]; }
  void setControlsWidth(bool controls) { change(controls_[0], controls); }
  bool controlsHeight() const { return controls_[1]; }
  void setControlsHeight(bool controls) { change(controls_[1], controls); }
  // Whether they share the room that is left.
  bool expandsWidth() const { return expands_[0]; }
  void setExpandsWidth(bool expands) { change(expands_[0], expands); }
  bool expandsHeight() const { return expands_[1]; }
  void setExpandsHeight(bool expands) { change(expands_[1], expands); }

  void computeInputs(int axis) override;
  void setChildren(int axis) override;

 protected:
  // The axis along which the children follow one another.
  explicit LineLayout(int along) : along_(along) {}

 private:
  LayoutSize sizeOf(const RectTransform& child, int axis) const;
  void setAlong(int axis);
  void setAcross(int axis);

  int along_;
  float spacing_ = 0;
  bool controls_[2] = {false, false}, expands_[2] = {false, false};
};

// From left to right.
class RowLayout : public LineLayout {
 public:
  static void describe(Class<RowLayout>& c);
  RowLayout() : LineLayout(0) {}
};

// From top to bottom.
class ColumnLayout : public LineLayout {
 public:
  static void describe(Class<ColumnLayout>& c);
  ColumnLayout() : LineLayout(1) {}
};

// Cells of one size, row by row from the top, as many in a row as the width holds. When the width
// follows the content (see FitToContent) and the height doesn't, column by column from the left.
class GridLayout : public ChildLayout {
 public:
  static void describe(Class<GridLayout>& c);

  Vec2 cellSize() const { return cellSize_; }
  void setCellSize(Vec2 size) { change(cellSize_, size); }
  Vec2 spacing() const { return spacing_; }
  void setSpacing(Vec2 spacing) { change(spacing_, spacing); }

  // How many cells a row holds, or a column.
  int cellsInLine() const;

  void computeInputs(int axis) override;
  void setChildren(int axis) override;

 private:
  int along() const;  // the axis of a line
  float lengthOf(int count, int axis) const;

  Vec2 cellSize_{100}, spacing_{0};
};

}  // namespace engine
