// Puts the meshes of many graphics together, so that they are drawn in few calls.
#pragma once

#include <vector>

#include "engine/canvas/draw_slot.h"
#include "engine/canvas/particle_host.h"
#include "engine/render/draw_item.h"
#include "engine/render/material.h"

namespace engine {

// Meshes are drawn in the order in which they were added, as far as anybody can see: one that
// touches nothing in between joins an earlier batch of its kind.
class Batcher {
 public:
  struct Style {
    MaskStep mask;
    Color tint = kWhite;
    int shaderChannels = 0;  // Canvas::ShaderChannels
  };

  void clear();
  // The slot stays as it is until the end.
  void add(const DrawSlot& slot, const Mat4& toCanvas, const Style& style);
  // What comes later is drawn over everything that the host draws.
  void add(ParticleHost& host, const Style& style);
  void finish();

  // One call.
  struct Batch {
    Ref<Material> material;
    Ref<Texture> texture;
    MaskStep mask;
    uint32_t firstIndex = 0, indexCount = 0;
    Ref<ParticleHost> host;  // draws here; there are no triangles then
    float alpha = 1;         // of the host
  };
  const std::vector<Batch>& batches() const { return batches_; }
  // In the space of the root canvas.
  Geometry& geometry() { return geometry_; }

 private:
  // The triangles of one mesh.
  struct Piece {
    const uint32_t* indices;  // none: in `clipped_`
    uint32_t first, count;    // what is added to the indices, or where they begin there
    int batch;
  };
  struct Box {
    Vec2 min, max;
    bool overlaps(const Box& other) const {
      return min.x < other.max.x && other.min.x < max.x && min.y < other.max.y &&
             other.min.y < max.y;
    }
    void add(const Box& other) {
      min = glm::min(min, other.min);
      max = glm::max(max, other.max);
    }
  };
  // Where some meshes of a batch are. Neighbours mostly follow one another, so that a look at the
  // box around them is enough.
  struct Cluster {
    static constexpr int kMost = 16;
    Box around;
    int previous;  // of the same batch, or -1
    int count = 0;
    Box boxes[kMost];
  };
  struct Extent {
    Box around;
    int last;  // cluster
  };

  void addVertices(const DrawSlot& slot, const Mat4& toCanvas, const Style& style);
  void clip(const std::vector<uint32_t>& indices, uint32_t firstVertex, const Rect& rectangle);
  uint32_t addBetween(uint32_t a, uint32_t b, float t);
  int findBatch(const DrawSlot& slot, const Style& style, const Box& box);
  bool touches(const Extent& extent, const Box& box, int& patience) const;
  void extend(Extent& extent, const Box& box);

  std::vector<Batch> batches_;
  Geometry geometry_;

  std::vector<Piece> pieces_;
  std::vector<Extent> extents_;  // of the batches
  std::vector<Cluster> clusters_;
  std::vector<uint32_t> clipped_;
  std::vector<uint32_t> polygon_, cut_;  // while a triangle is clipped
};

}  // namespace engine
