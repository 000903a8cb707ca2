/*
 * Sets the anchors or the pivot of a rectangle from a numbered preset, and registers both
 * enumerations by name. Anchors come from a table, pivots are calculated. Both depend on the order
 * of the enumerators in the header.
 */
#include "ui/layout/rect_transform_extensions.h"

#include "engine/scene/transform.h"

namespace kvrn {

void RectTransformExtensions::SetAnchor(RectTransform* source, AnchorPresets allign) {
  struct Anchors {
    Vec2 min, max;
  };
  // The preset is the index, so a new one needs its row at the same position. Where min and max
  // differ, the rectangle stretches along that axis.
  static const Anchors kAnchors[] = {
      {{0.5f, 0.5f}, {0.5f, 0.5f}},
      {{0, 1}, {0, 1}},
      {{1, 1}, {1, 1}},
      {{0, 0}, {0, 0}},
      {{1, 0}, {1, 0}},
      {{0, 0.5f}, {0, 0.5f}},
      {{1, 0.5f}, {1, 0.5f}},
      {{0.5f, 1}, {0.5f, 1}},
      {{0.5f, 0}, {0.5f, 0}},
      {{0, 0}, {0, 1}},
      {{1, 0}, {1, 1}},
      {{0.5f, 0}, {0.5f, 1}},
      {{0, 1}, {1, 1}},
      {{0, 0.5f}, {1, 0.5f}},
      {{0, 0}, {1, 0}},
      {{0, 0}, {1, 1}},
  };
  const auto preset = static_cast<size_t>(allign);
  // A negative number becomes a huge one in the unsigned cast, so one comparison covers both ends.
  if (!source || preset >= std::size(kAnchors)) return;
  source->setAnchorMin(kAnchors[preset].min);
  source->setAnchorMax(kAnchors[preset].max);
}

// Row by row from the top.
void RectTransformExtensions::SetPivot(RectTransform* source, PivotPresets preset) {
  const auto place = static_cast<uint32_t>(preset);
  if (!source || place >= 9) return;
  // MiddleRight is 5: the remainder 2 gives x = 1, and the row 1 gives y = 0.5.
  source->setPivot({static_cast<float>(place % 3) / 2, 1 - static_cast<float>(place / 3) / 2});
}

namespace {
using A = AnchorPresets;
using P = PivotPresets;
static const Enumeration anchors(
    "Kvrn.UI.AnchorPresets",
    constants<A::MiddleCenter, A::TopLeft, A::TopRight, A::BottomLeft, A::BottomRight,
              A::MiddleLeft, A::MiddleRight, A::TopCenter, A::BottomCenter, A::VertStretchLeft,
              A::VertStretchRight, A::VertStretchCenter, A::HorStretchTop, A::HorStretchMiddle,
              A::HorStretchBottom, A::StretchAll>);
static const Enumeration pivots(
    "Kvrn.UI.PivotPresets",
    constants<P::TopLeft, P::TopCenter, P::TopRight, P::MiddleLeft, P::MiddleCenter, P::MiddleRight,
              P::BottomLeft, P::BottomCenter, P::BottomRight>);
}  // namespace

void RectTransformExtensions::describe(Class<RectTransformExtensions>& c) {
  c.name("Kvrn.UI.RectTransformExtensions");
  c.methods<&RectTransformExtensions::SetAnchor, &RectTransformExtensions::SetPivot>();
}

}  // namespace kvrn
