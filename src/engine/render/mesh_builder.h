// The triangles of a graphic while it is being built.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/color.h"
#include "engine/base/vectors.h"

namespace engine {

struct UiVertex {
  Vec3 position;
  Vec3 normal{0, 0, -1};
  Vec4 tangent{1, 0, 0, -1};
  Color32 color{255, 255, 255, 255};
  Vec2 uv0, uv1, uv2, uv3;
};

// As a triangle stream: three vertices for each triangle, so that a quad takes six (its corners 0,
// 1, 2, 2, 3, 0).
using VertexList = std::vector<UiVertex>;

class MeshBuilder {
 public:
  int vertexCount() const { return static_cast<int>(vertices_.size()); }
  const UiVertex& vertex(int index) const { return vertices_.at(index); }
  void setVertex(int index, const UiVertex& vertex) { vertices_.at(index) = vertex; }
  void addVertex(const UiVertex& vertex) { vertices_.push_back(vertex); }
  void addTriangle(int a, int b, int c);
  // Four vertices and the triangles 0, 1, 2 and 2, 3, 0.
  void addQuad(const UiVertex (&corners)[4]);

  // Replaces what the list holds.
  void copyStream(VertexList& stream) const;
  void addStream(const VertexList& stream);
  void clear();

  const std::vector<UiVertex>& vertices() const { return vertices_; }
  const std::vector<uint32_t>& indices() const { return indices_; }

 private:
  std::vector<UiVertex> vertices_;
  std::vector<uint32_t> indices_;
};

// An empty list for as long as this lives, out of a pool that all effects share.
class PooledVertexList {
 public:
  PooledVertexList();
  ~PooledVertexList();
  PooledVertexList(const PooledVertexList&) = delete;
  PooledVertexList& operator=(const PooledVertexList&) = delete;

  VertexList& operator*() { return *list_; }
  VertexList* operator->() { return list_.get(); }

 private:
  std::shared_ptr<VertexList> list_;
};

}  // namespace engine
