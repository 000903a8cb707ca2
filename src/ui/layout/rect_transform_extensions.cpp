#include "ui/layout/rect_transform_extensions.h"

#include "engine/scene/transform.h"

namespace kvrn {

void RectTransformExtensions::SetAnchor(RectTransform* rect, int32_t anchorType) {
  struct Anchors {
    Vec2 min, max;
  };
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
  if (!rect || anchorType < 0 || anchorType >= std::ssize(kAnchors)) return;
  rect->setAnchorMin(kAnchors[anchorType].min);
  rect->setAnchorMax(kAnchors[anchorType].max);
}

void RectTransformExtensions::describe(Class<RectTransformExtensions>& c) {
  c.name("Kvrn.UI.RectTransformExtensions");
  c.method<&RectTransformExtensions::SetAnchor>();
}

}  // namespace kvrn
