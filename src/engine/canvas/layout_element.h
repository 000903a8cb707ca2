// What the things on a canvas say about the size they would like to have.
#pragma once

#include "engine/object/component.h"
#include "engine/object/transform.h"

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

// The layouts that depend on this place are settled in the next pass.
void markLayoutDirty(Transform& place);
// Settles what has been marked; the pass calls it. False when there was nothing.
bool settleLayouts();

}  // namespace engine
