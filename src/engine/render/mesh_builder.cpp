/*
 * Collects indexed triangles and converts them to and from flat streams. The way back doesn't
 * merge shared corners: a quad of 4 vertices and 6 indices returns from a stream as 6 vertices and
 * 6 indices.
 */
#include "engine/render/mesh_builder.h"

#include <numeric>

#include "engine/object/pool.h"

namespace engine {

void MeshBuilder::addTriangle(int a, int b, int c) {
  for (int index : {a, b, c}) indices_.push_back(static_cast<uint32_t>(index));
}

void MeshBuilder::addQuad(const UiVertex (&corners)[4]) {
  const int first = vertexCount();
  vertices_.insert(vertices_.end(), corners, corners + 4);
  addTriangle(first, first + 1, first + 2);
  addTriangle(first + 2, first + 3, first);
}

void MeshBuilder::copyStream(VertexList& stream) const {
  stream.clear();
  stream.reserve(indices_.size());
  for (uint32_t index : indices_) stream.push_back(vertices_[index]);
}

void MeshBuilder::addStream(const VertexList& stream) {
  // Drops an unfinished triangle at the end: of 8 vertices 6 are taken.
  const size_t whole = stream.size() / 3 * 3;
  const size_t first = vertices_.size();
  vertices_.insert(vertices_.end(), stream.begin(), stream.begin() + whole);
  indices_.resize(indices_.size() + whole);
  // Numbers the new vertices in order: after 4 existing ones, 4, 5, 6 and so on.
  std::iota(indices_.end() - whole, indices_.end(), static_cast<uint32_t>(first));
}

void MeshBuilder::clear() {
  vertices_.clear();
  indices_.clear();
}

namespace {

Pool<std::shared_ptr<VertexList>>& vertexLists() {
  // Clearing a list keeps its memory, which spares the next user the allocation.
  static Pool<std::shared_ptr<VertexList>> pool([] { return std::make_shared<VertexList>(); },
                                                [](auto& list) { list->clear(); });
  return pool;
}

}  // namespace

PooledVertexList::PooledVertexList() : list_(vertexLists().take()) {}
PooledVertexList::~PooledVertexList() { vertexLists().giveBack(std::move(list_)); }

}  // namespace engine
