// Triangles with their shapes.
#pragma once

#include <string>
#include <vector>

#include "engine/object/asset.h"
#include "engine/render/draw_item.h"

namespace engine {

// What a weight of 100 adds to the vertices. Either list may be empty.
struct BlendShape {
  std::string name;
  std::vector<Vec3> positions, normals;
};

class Mesh final : public Asset {
 public:
  static void describe(Class<Mesh>& c);

  const std::vector<Vertex>& vertices() const { return geometry_.vertices; }
  void setVertices(std::vector<Vertex> vertices);
  // One for each vertex, or none.
  const std::vector<Vec3>& normals() const { return geometry_.normals; }
  void setNormals(std::vector<Vec3> normals);

  // Each part is drawn with a material of its own. A new part has to be the next one.
  int partCount() const { return static_cast<int>(parts_.size()); }
  std::vector<uint32_t> triangles(int part) const;
  void setTriangles(int part, const std::vector<uint32_t>& indices);

  int blendShapeCount() const { return static_cast<int>(blendShapes_.size()); }
  const std::vector<BlendShape>& blendShapes() const { return blendShapes_; }
  void addBlendShape(BlendShape shape);

  const Bounds& bounds() const { return bounds_; }
  // Has the normals follow the triangles.
  void computeNormals();

  // --- For renderers ---
  struct Part {
    uint32_t firstIndex = 0, indexCount = 0;
  };
  const std::vector<Part>& parts() const { return parts_; }
  Geometry& geometry() { return geometry_; }

 private:
  void copyFrom(const Asset& source) override;

  Geometry geometry_;
  std::vector<Part> parts_;
  std::vector<BlendShape> blendShapes_;
  Bounds bounds_{};
};

}  // namespace engine
