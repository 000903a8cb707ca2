/*
 * Tests rectangles and boxes against points and each other, and finds where rays meet boxes,
 * spheres, triangles and planes. No state is kept between calls. Ray distances count in lengths of
 * the direction, which need not be 1, and an empty optional means no hit. Rectangles leave out
 * their upper edges, while boxes include both sides.
 */
#include "engine/base/geometry.h"

#include <limits>

namespace engine {

bool Rect::contains(Vec2 point) const {
  return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
}

bool Rect::overlaps(const Rect& other) const {
  return x < other.x + other.width && other.x < x + width && y < other.y + other.height &&
         other.y < y + height;
}

Rect intersection(const Rect& a, const Rect& b) {
  const Vec2 min = glm::max(a.min(), b.min());
  // The outer max keeps sizes from going negative: spans 0 to 2 and 5 to 7 give min 5 and max 5,
  // so width 0.
  return Rect::fromCorners(min, glm::max(min, glm::min(a.max(), b.max())));
}

std::string toText(const Rect& rect) {
  return toText(Vec4(rect.x, rect.y, rect.width, rect.height));
}

Bounds Bounds::around(std::span<const Vec3> points) {
  if (points.empty()) return {};
  // Starts from the first point, since a box at the origin would keep the origin inside.
  Bounds box{points[0], points[0]};
  for (Vec3 point : points) box.encapsulate(point);
  return box;
}

void Bounds::encapsulate(Vec3 point) { encapsulate(Bounds{point, point}); }

void Bounds::encapsulate(const Bounds& other) {
  min = glm::min(min, other.min);
  max = glm::max(max, other.max);
}

bool Bounds::contains(Vec3 point) const {
  return glm::all(glm::lessThanEqual(min, point)) && glm::all(glm::lessThanEqual(point, max));
}

Bounds transformed(const Bounds& bounds, const Mat4& matrix) {
  Vec3 center = transformPoint(matrix, bounds.center()), half = bounds.extents();
  // Absolute values of the columns add up to the farthest corner: a quarter turn about z makes
  // extents (1, 2, 3) reach (2, 1, 3).
  Vec3 reach = glm::abs(Vec3(matrix[0])) * half.x + glm::abs(Vec3(matrix[1])) * half.y +
               glm::abs(Vec3(matrix[2])) * half.z;
  return {center - reach, center + reach};
}

Ray transformed(const Ray& ray, const Mat4& matrix) {
  return {transformPoint(matrix, ray.origin), transformVector(matrix, ray.direction)};
}

std::optional<float> rayBounds(const Ray& ray, const Bounds& bounds) {
  constexpr float endless = std::numeric_limits<float>::infinity();
  float enter = -endless, leave = endless;
  for (int axis = 0; axis < 3; ++axis) {
    float toMin = bounds.min[axis] - ray.origin[axis], toMax = bounds.max[axis] - ray.origin[axis];
    float speed = ray.direction[axis];
    // Parallel to these two faces, the ray misses unless it starts between them; dividing could
    // give 0 / 0.
    if (speed == 0) {
      if (toMin > 0 || toMax < 0) return {};
      continue;
    }
    enter = std::max(enter, std::min(toMin / speed, toMax / speed));
    leave = std::min(leave, std::max(toMin / speed, toMax / speed));
  }
  // Inside all three pairs of faces at once only from the last entry to the first exit. A negative
  // entry means the box is behind or around the origin.
  if (enter < 0 || enter > leave) return {};
  return enter;
}

std::optional<float> raySphere(const Ray& ray, Vec3 center, float radius) {
  float speed = glm::length(ray.direction);
  if (speed == 0) return {};
  Vec3 direction = ray.direction / speed, toCenter = center - ray.origin;
  float nearest = glm::dot(toCenter, direction);
  Vec3 offset = toCenter - direction * nearest;
  // Pythagoras: radius 5 and offset 3 give a half chord of 4, so with nearest 10 the ray enters at
  // 6.
  float halfChordSquared = radius * radius - glm::dot(offset, offset);
  if (halfChordSquared < 0) return {};
  float enter = nearest - std::sqrt(halfChordSquared);
  if (enter < 0) return {};
  return enter / speed;
}

std::optional<float> rayTriangle(const Ray& ray, Vec3 a, Vec3 b, Vec3 c) {
  // The hit is a + u * (b - a) + v * (c - a).
  Vec3 ab = b - a, ac = c - a, fromA = ray.origin - a;
  Vec3 p = glm::cross(ray.direction, ac), q = glm::cross(fromA, ab);
  float volume = glm::dot(ab, p);
  // Zero when the ray runs parallel to the triangle or the triangle has no area.
  if (volume == 0) return {};
  float u = glm::dot(fromA, p) / volume, v = glm::dot(ray.direction, q) / volume;
  float distance = glm::dot(ac, q) / volume;
  if (u < 0 || v < 0 || u + v > 1 || distance < 0) return {};
  return distance;
}

std::optional<float> linePlane(const Ray& ray, Vec3 point, Vec3 normal) {
  float approach = glm::dot(ray.direction, normal);
  if (approach == 0) return {};
  // The normal's length cancels out, so it need not be 1.
  return glm::dot(point - ray.origin, normal) / approach;
}

}  // namespace engine
