// How much room a part of the UI takes.
#pragma once

#include "engine/base/geometry.h"
#include "engine/scene/transform.h"

namespace engine {

// From the space of a place into that of another object. It also holds while what both belong to is
// shrunk to nothing, as a window that opens by growing.
Mat4 matrixBetween(const Transform& place, const Transform& space);

// The box around the rectangles at and below a place, in the space of another object. Inactive ones
// don't count; without any, it is the empty box at the origin.
Bounds rectBounds(const Transform& place, const Transform& space);

}  // namespace engine
