#include "engine/scene/rect_bounds.h"

#include "engine/scene/scene_object.h"

namespace engine {

Mat4 matrixBetween(const Transform& place, const Transform& space) {
  Mat4 matrix(1);
  for (const Transform* t = &place; t; t = t->parent()) {
    if (t == &space) return matrix;
    matrix = transformMatrix(t->localPosition(), t->localRotation(), t->localScale()) * matrix;
  }
  return space.toLocal() * place.toWorld();
}

Bounds rectBounds(const Transform& place, const Transform& space) {
  std::vector<Vec3> corners;
  for (Transform* transform : place.object().getAllBelow<Transform>()) {
    const RectTransform* rect = transform->rect();
    if (!rect) continue;
    Vec3 four[4];
    rect->worldCorners(four);
    for (Vec3 corner : four) corners.push_back(space.pointToLocal(corner));
  }
  return Bounds::around(corners);
}

}  // namespace engine
