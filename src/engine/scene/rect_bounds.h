// How much room a part of the UI takes.
#pragma once

#include "engine/base/geometry.h"
#include "engine/scene/transform.h"

namespace engine {

// The box around the rectangles at and below a place, in the space of another object. Inactive ones
// don't count; without any, it is the empty box at the origin.
Bounds rectBounds(const Transform& place, const Transform& space);

}  // namespace engine
