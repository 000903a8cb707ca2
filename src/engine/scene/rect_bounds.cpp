#include "engine/scene/rect_bounds.h"

#include <glm/gtc/matrix_inverse.hpp>

#include "engine/scene/scene_object.h"

namespace engine {

// Into the space of an object above it, into the world without one.
static Mat4 matrixUpTo(const Transform* above, const Transform& place) {
  Mat4 matrix(1);
  for (const Transform* t = &place; t != above; t = t->parent()) {
    matrix = transformMatrix(t->localPosition(), t->localRotation(), t->localScale()) * matrix;
  }
  return matrix;
}

Mat4 matrixBetween(const Transform& place, const Transform& space) {
  const Transform* both = &space;
  Vec3 scale(1);  // not the determinant: turns make it nearly 0 where this is 0
  for (; !place.isBelow(both); both = both->parent()) scale *= both->localScale();
  if (scale.x * scale.y * scale.z == 0) return space.toLocal() * place.toWorld();
  return glm::affineInverse(matrixUpTo(both, space)) * matrixUpTo(both, place);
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
