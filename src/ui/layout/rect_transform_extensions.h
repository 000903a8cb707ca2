// Operations that rectangles lack.
#pragma once

#include "engine/object/description.h"

namespace engine {
class RectTransform;
}

namespace kvrn {

using namespace engine;

struct RectTransformExtensions {
  static void describe(Class<RectTransformExtensions>& c);

  // 0..8 are points: the middle, the four corners, the middles of the sides; 9..15 stretch along
  // sides, lines and the whole. Others change nothing.
  static void SetAnchor(RectTransform* rect, int32_t anchorType);
};

}  // namespace kvrn
