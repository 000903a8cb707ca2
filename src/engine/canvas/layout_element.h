// What the things on a canvas say about the size they would like to have, and how layouts settle.
#pragma once

#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace engine {

// An interface of components. Sizes are in units of the canvas, for axis 0 (width) or 1 (height);
// -1 says nothing.
class LayoutElement {
 public:
  static void describe(Class<LayoutElement>& c);

  // Called before the sizes of that axis are asked for, from the bottom of the tree up. Widths are
  // settled before heights.
  virtual void computeInputs(int) {}
  virtual float minimumSize(int) const { return -1; }
  virtual float preferredSize(int) const { return -1; }
  virtual float flexibleSize(int) const { return -1; }

 protected:
  ~LayoutElement() = default;
};

// Has the last word about its object: what it says counts in place of what the others say.
class LayoutHints final : public Component, public LayoutElement {
 public:
  static void describe(Class<LayoutHints>& c);

  // The layout around leaves the object where it is.
  bool ignored() const { return ignored_; }
  void setIgnored(bool ignored);

  // Width and height.
  Vec2 minimum() const { return minimum_; }
  void setMinimum(Vec2 size) { change(minimum_, size); }
  Vec2 preferred() const { return preferred_; }
  void setPreferred(Vec2 size) { change(preferred_, size); }
  Vec2 flexible() const { return flexible_; }
  void setFlexible(Vec2 size) { change(flexible_, size); }

  float minimumSize(int axis) const override { return minimum_[axis]; }
  float preferredSize(int axis) const override { return preferred_[axis]; }
  float flexibleSize(int axis) const override { return flexible_[axis]; }

  void onEnabled() override;
  void onDisabled() override;

 private:
  void change(Vec2& field, Vec2 size);

  Vec2 minimum_{-1}, preferred_{-1}, flexible_{-1};
  bool ignored_ = false;
};

// What all elements of an object say together. The preferred size is never below the minimum.
struct LayoutSize {
  float minimum = 0, preferred = 0, flexible = 0;
};
LayoutSize layoutSize(const RectTransform& rectangle, int axis);

// The layouts that depend on this place are settled in the next pass.
void markLayoutDirty(Transform& place);
// Settles what has been marked; the pass calls it. False when there was nothing.
bool settleLayouts();
// Whether the component is part of what settles just now: a new size is no news to it then.
bool isSettling(const Component& component);

// Puts a rectangle at a distance from the left or top edge of its parent.
void placeFromEdge(RectTransform& rectangle, int axis, float distance);

// Settles the rectangle with all below it before it returns.
void rebuildNow(RectTransform& rectangle);

}  // namespace engine
