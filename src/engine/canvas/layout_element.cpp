#include "engine/canvas/layout_element.h"

namespace engine {

void markLayoutDirty(Transform&) {}
bool settleLayouts() { return false; }

void LayoutElement::describe(Class<LayoutElement>& c) { c.name("LayoutElement"); }

}  // namespace engine
