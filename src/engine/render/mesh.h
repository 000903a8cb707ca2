// Triangles with their shapes.
#pragma once

#include <array>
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

// A range of the indices that is drawn with a material of its own.
struct MeshPart {
  uint32_t firstIndex = 0, indexCount = 0;
};

// Moves the vertices that hang on it. The matrix leads from the mesh's space to the bone's own, as
// both lie when nothing is bent.
struct Bone {
  std::string name;
  Mat4 toBone{1};
};

// On which bones a vertex hangs. The weights make 1 together, or all are 0: it hangs on none.
struct BoneWeights {
  std::array<uint16_t, 4> bones{};
  std::array<float, 4> weights{};
};

// What a file says of a mesh.
struct Model {
  Triangles triangles;
  std::vector<MeshPart> parts;
  std::vector<BlendShape> blendShapes;
  std::vector<Bone> bones;
  std::vector<BoneWeights> boneWeights;  // one for each vertex; none without bones
};

// Made in code or loaded. Whoever changes it says so with `changed`.
class Mesh final : public Asset {
 public:
  static void describe(Class<Mesh>& c);
  Mesh() = default;
  explicit Mesh(Model model);

  Geometry geometry;
  std::vector<MeshPart> parts;
  std::vector<BlendShape> blendShapes;
  std::vector<Bone> bones;
  std::vector<BoneWeights> boneWeights;
  Bounds bounds{};

  void addPart(const std::vector<uint32_t>& triangles);
  // Has the normals follow the triangles.
  void computeNormals();
  // Brings the bounds up to date and shows the new triangles.
  void changed();

 private:
  void copyFrom(const Asset& source) override;
};

}  // namespace engine
