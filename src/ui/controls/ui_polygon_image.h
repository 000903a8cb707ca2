// Images that are touched in another shape than their rectangle.
#pragma once

#include "engine/canvas/image.h"

namespace engine {
class PolygonCollider2D;
}

namespace kvrn {

using namespace engine;

// Without a polygon, or without points in it, it is touched like any image.
class UIPolygonImage : public Image {
 public:
  static void describe(Class<UIPolygonImage>& c);

  Ref<PolygonCollider2D> polygon;

  void SetPolygonPos(const std::vector<Vec2>& points);
  // The polygon becomes the rectangle, a hair larger.
  void ResetPolygonPos();

  bool hitTest(Vec2 screenPoint, Camera* camera) const override;
};

// Only there to be touched.
class UIPolygonEmptyImage final : public UIPolygonImage {
 public:
  static void describe(Class<UIPolygonEmptyImage>& c);

 protected:
  void populate(MeshBuilder&) override {}
};

}  // namespace kvrn
