// Operations that rectangles lack.
#pragma once

#include "engine/object/description.h"

namespace engine {
class RectTransform;
}

namespace kvrn {

using namespace engine;

enum class AnchorPresets {
  MiddleCenter,
  TopLeft,
  TopRight,
  BottomLeft,
  BottomRight,
  MiddleLeft,
  MiddleRight,
  TopCenter,
  BottomCenter,
  // From here on they stretch with the parent.
  VertStretchLeft,
  VertStretchRight,
  VertStretchCenter,
  HorStretchTop,
  HorStretchMiddle,
  HorStretchBottom,
  StretchAll,
};

enum class PivotPresets {
  TopLeft,
  TopCenter,
  TopRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  BottomLeft,
  BottomCenter,
  BottomRight,
};

// Numbers that are no preset change nothing.
struct RectTransformExtensions {
  static void describe(Class<RectTransformExtensions>& c);

  static void SetAnchor(RectTransform* source, AnchorPresets allign);
  static void SetPivot(RectTransform* source, PivotPresets preset);
};

}  // namespace kvrn
