// Rectangles, boxes and what a ray meets.
#pragma once

#include <optional>
#include <span>
#include <string>

#include "engine/base/vectors.h"

namespace engine {

// x and y are the corner with the smallest values.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;

  static Rect fromCorners(Vec2 min, Vec2 max) {
    return {min.x, min.y, max.x - min.x, max.y - min.y};
  }

  Vec2 min() const { return {x, y}; }
  Vec2 max() const { return {x + width, y + height}; }
  Vec2 size() const { return {width, height}; }
  Vec2 center() const { return {x + width / 2, y + height / 2}; }

  // The lower edges belong to the rectangle, the upper ones to its neighbours.
  bool contains(Vec2 point) const;
  // Sharing an edge is no overlap.
  bool overlaps(const Rect& other) const;

  bool operator==(const Rect&) const = default;
};

// The part that two rectangles have in common; without any, one of no size.
Rect intersection(const Rect& a, const Rect& b);

std::string toText(const Rect& rect);  // "(x, y, width, height)"

// A box whose edges follow the axes.
struct Bounds {
  Vec3 min, max;

  static Bounds fromCenter(Vec3 center, Vec3 size) {
    return {center - size / 2.f, center + size / 2.f};
  }
  // The smallest box around the points; around none, the empty box at the origin.
  static Bounds around(std::span<const Vec3> points);

  Vec3 center() const { return (min + max) / 2.f; }
  Vec3 size() const { return max - min; }
  Vec3 extents() const { return size() / 2.f; }

  // Grow until the point or the other box is inside.
  void encapsulate(Vec3 point);
  void encapsulate(const Bounds& other);
  bool contains(Vec3 point) const;

  bool operator==(const Bounds&) const = default;
};

// The box around the turned box.
Bounds transformed(const Bounds& bounds, const Mat4& matrix);

struct Ray {
  Vec3 origin;
  Vec3 direction = kForward;

  Vec3 at(float distance) const { return origin + direction * distance; }
};

// The direction keeps the matrix's scale, so that distances along both rays agree: a ray taken into
// an object's space still answers distances of the world.
Ray transformed(const Ray& ray, const Mat4& matrix);

// The distance at which the ray enters a shape, in lengths of its direction. A ray that starts
// inside a solid shape does not enter it.
std::optional<float> rayBounds(const Ray& ray, const Bounds& bounds);
std::optional<float> raySphere(const Ray& ray, Vec3 center, float radius);
// From either side.
std::optional<float> rayTriangle(const Ray& ray, Vec3 a, Vec3 b, Vec3 c);
// The whole line counts: the distance is negative when the plane lies behind the ray.
std::optional<float> linePlane(const Ray& ray, Vec3 point, Vec3 normal);

}  // namespace engine
