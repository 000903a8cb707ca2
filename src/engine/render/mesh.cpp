/*
 * Fills a mesh from a loaded model, from parts added in code or from another mesh, and derives its
 * bounds from the vertices. Loading and copying end in `changed`; addPart and computeNormals don't
 * call it, so their caller does so once after the last edit.
 */
#include "engine/render/mesh.h"

#include "engine/content/asset_kind.h"
#include "engine/render/gltf.h"

namespace engine {

Mesh::Mesh(Model model)
    : parts(std::move(model.parts)),
      blendShapes(std::move(model.blendShapes)),
      bones(std::move(model.bones)),
      boneWeights(std::move(model.boneWeights)) {
  static_cast<Triangles&>(geometry) = std::move(model.triangles);
  changed();
}

// The range is noted before the indices are appended, so it starts at the old size: with 6 indices
// present, 3 more give {6, 3}. The indices go in unshifted and count from the mesh's first vertex.
void Mesh::addPart(const std::vector<uint32_t>& triangles) {
  auto& indices = geometry.indices;
  parts.push_back({static_cast<uint32_t>(indices.size()), static_cast<uint32_t>(triangles.size())});
  indices.insert(indices.end(), triangles.begin(), triangles.end());
}

void Mesh::computeNormals() {
  auto& [vertices, normals, furtherUvs, indices] = static_cast<Triangles&>(geometry);
  normals.assign(vertices.size(), Vec3(0));
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    const uint32_t* corner = &indices[i];
    Vec3 start = vertices[corner[0]].position;
    // The cross product is as long as twice the triangle's area, so large triangles weigh more in
    // the sum at a shared corner.
    Vec3 normal =
        glm::cross(vertices[corner[1]].position - start, vertices[corner[2]].position - start);
    for (int k = 0; k < 3; ++k) normals[corner[k]] += normal;
  }
  for (Vec3& normal : normals) normal = normalized(normal);
}

void Mesh::changed() {
  geometry.changed();
  bounds = {};
  if (geometry.vertices.empty()) return;
  // Starts at a vertex, since growing the empty bounds would draw the origin in. A mesh without
  // vertices keeps the empty ones.
  bounds = {geometry.vertices[0].position, geometry.vertices[0].position};
  for (auto& vertex : geometry.vertices) bounds.encapsulate(vertex.position);
}

void Mesh::copyFrom(const Asset& asset) {
  auto& source = static_cast<const Mesh&>(asset);
  // Takes the triangles alone; `changed` then announces them for this mesh's own geometry.
  static_cast<Triangles&>(geometry) = source.geometry;
  parts = source.parts;
  blendShapes = source.blendShapes;
  bones = source.bones;
  boneWeights = source.boneWeights;
  changed();
}

static const bool known = AssetKind::add({.kind = &classOf<Mesh>,
                                          .extensions = {"glb", "gltf"},
                                          .read = [](AssetFile file) -> AssetKind::Make {
                                            // The file is parsed right away and the mesh made
                                            // later. The model is moved out at that point, so the
                                            // function serves for one mesh.
                                            return [model = readGltf(file.content)]() mutable {
                                              return make<Mesh>(std::move(model));
                                            };
                                          },
                                          .pack = &gltfWithData});

void Mesh::describe(Class<Mesh>& c) {
  c.name("Mesh").base<Asset>();
  c.field<&Mesh::bounds>().stored(false);
  c.methods<&Mesh::computeNormals, &Mesh::changed>();
}

}  // namespace engine
