/*
 * Turns a rectangle and its texture coordinates into quads and triangles. Everything goes through
 * at, which maps a point of the unit square to both the area and the texture. The sliced and tiled
 * forms cut the picture into smaller PictureMesh objects that share the builder, while the wedge
 * builds a fan of triangles itself.
 */
#include "engine/canvas/picture_mesh.h"

#include <cmath>
#include <map>

namespace engine {

namespace {

// A picture that would take more tiles than this has them stretched.
constexpr float kMostTiles = 4096;

// Where a ray from a point of the unit square leaves it.
Vec2 edgePoint(Vec2 from, float degrees) {
  const float angle = glm::radians(degrees);
  Vec2 direction{std::cos(angle), std::sin(angle)};
  // No way through the unit square is longer than 2, and the nearer of the two sides ahead wins.
  // From (0.5, 0.5) at 0 degrees, x gives 0.5 and y is skipped to avoid dividing by zero, so the
  // ray ends at (1, 0.5).
  float length = 2;
  for (int axis = 0; axis < 2; ++axis) {
    if (std::abs(direction[axis]) < 1e-6f) {
      direction[axis] = 0;
      continue;
    }
    const float way = (direction[axis] > 0 ? 1 : 0) - from[axis];
    length = std::min(length, way / direction[axis]);
  }
  return glm::clamp(from + direction * length, Vec2(0), Vec2(1));
}

}  // namespace

UiVertex PictureMesh::at(Vec2 point) const {
  UiVertex vertex;
  vertex.position = {area.min() + area.size() * point, 0};
  vertex.uv0 = uv.min() + uv.size() * point;
  vertex.color = color;
  return vertex;
}

void PictureMesh::add(const Rect& part) const {
  const Vec2 min = part.min(), max = part.max();
  builder.addQuad({at(min), at({min.x, max.y}), at(max), at({max.x, min.y})});
}

void PictureMesh::addSliced(Vec4 areaBorder, Vec4 uvBorder) const {
  // The cuts along each axis: x is the offset in the area, y the one in the texture.
  const Vec2 x[] = {{0, 0},
                    {areaBorder.x, uvBorder.x},
                    {area.width - areaBorder.z, uv.width - uvBorder.z},
                    {area.width, uv.width}};
  const Vec2 y[] = {{0, 0},
                    {areaBorder.y, uvBorder.y},
                    {area.height - areaBorder.w, uv.height - uvBorder.w},
                    {area.height, uv.height}};
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) {
      const Vec2 width = x[i + 1] - x[i], height = y[j + 1] - y[j];
      // Borders of 10 on both sides of an area 20 wide leave no middle column.
      if (width.x <= 0 || height.x <= 0) continue;
      PictureMesh{builder,
                  {area.x + x[i].x, area.y + y[j].x, width.x, height.x},
                  {uv.x + x[i].y, uv.y + y[j].y, width.y, height.y},
                  color}
          .add();
    }
  }
}

void PictureMesh::addTiled(Vec2 size) const {
  // The loops below would never advance with a size of 0.
  if (size.x <= 0 || size.y <= 0) return add();
  const Vec2 counts = glm::ceil(area.size() / size);
  // An area of 100 by 100 with tiles of 1 would take 10000. The factor is then 1.5625 + 0.01,
  // which makes 64 by 64, just 4096.
  if (counts.x * counts.y > kMostTiles) {
    // In a single row or column, all of them lie along one side.
    const float longest = std::max(counts.x, counts.y) / kMostTiles;
    size *= std::max(std::sqrt(counts.x * counts.y / kMostTiles), longest) + 0.01f;
  }
  for (float y = 0; y < area.height; y += size.y) {
    for (float x = 0; x < area.width; x += size.x) {
      // The last tile is cut, not squeezed: in a width of 25 with tiles of 10, the third shows 5
      // and half of the texture's width.
      const Vec2 shown = glm::min(size, area.size() - Vec2(x, y));
      const Vec2 uvSize = uv.size() * shown / size;
      PictureMesh{builder,
                  {area.x + x, area.y + y, shown.x, shown.y},
                  {uv.x, uv.y, uvSize.x, uvSize.y},
                  color}
          .add();
    }
  }
}

void PictureMesh::addWedge(Vec2 center, float startDegrees, float degrees) const {
  // The corners that the hand passes, by how far it has turned there.
  std::map<float, Vec2> corners;
  const float direction = degrees < 0 ? -1.f : 1.f;
  for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
    const Vec2 away = corner - center;
    // A center in a corner has no direction to that corner.
    if (away == Vec2(0)) continue;
    const float angle = glm::degrees(std::atan2(away.y, away.x));
    // Adding 720 keeps the remainder from going negative for usual angles. From 90 degrees by -90
    // about the middle, the top right corner at 45 gives 765, so 45 turned, and is kept.
    const float turned = std::fmod((angle - startDegrees) * direction + 720, 360.f);
    // Corners at either end are left out, as the edge points are there already.
    if (turned > 0.01f && turned < degrees * direction - 0.01f) corners[turned] = corner;
  }

  const int first = builder.vertexCount();
  builder.addVertex(at(center));
  builder.addVertex(at(edgePoint(center, startDegrees)));
  for (const auto& [turned, corner] : corners) builder.addVertex(at(corner));
  builder.addVertex(at(edgePoint(center, startDegrees + degrees)));
  for (int i = first + 2; i < builder.vertexCount(); ++i) {
    // Swapped by direction, so that the triangles wind clockwise either way, like the corners of
    // the quads.
    degrees < 0 ? builder.addTriangle(first, i - 1, i) : builder.addTriangle(first, i, i - 1);
  }
}

}  // namespace engine
