/*
 * Merges meshes into batches that share material, texture and mask. Each add() of a mesh appends
 * its transformed vertices to one geometry, clips them where needed and records a Piece with the
 * batch that findBatch() chose; indices are merely counted at that point. finish() turns the
 * counts into ranges and fills them, so it has to follow the last add(), and clear() has to come
 * before the next round. `extents_` runs parallel to `batches_` and leads to the clusters of boxes
 * that show whether a mesh can move to an earlier batch unnoticed.
 */
#include "engine/canvas/batcher.h"

#include <limits>

#include "engine/canvas/canvas.h"
#include "engine/render/textures/texture.h"

namespace engine {

namespace {

// How many boxes a mesh is compared with before it gets a batch of its own.
constexpr int kPatience = 512;

constexpr float kInfinite = std::numeric_limits<float>::infinity();

// Inner lies within outer when joining the two doesn't enlarge outer; shared edges count as
// inside.
bool contains(const Rect& outer, const Rect& inner) {
  return glm::min(outer.min(), inner.min()) == outer.min() &&
         glm::max(outer.max(), inner.max()) == outer.max();
}

uint8_t scaled(uint8_t channel, float factor) {
  // Adding 0.5 rounds to the nearest: 101 * 0.5 gives 51. The clamp comes before the cast, because
  // a tint above 1 could leave the range of a byte.
  return static_cast<uint8_t>(std::clamp(static_cast<float>(channel) * factor + 0.5f, 0.f, 255.f));
}

Color32 tinted(Color32 color, Color tint) {
  return {scaled(color.r, tint.r), scaled(color.g, tint.g), scaled(color.b, tint.b),
          scaled(color.a, tint.a)};
}

Color32 between(Color32 a, Color32 b, float t) {
  return toColor32(lerp(toColor(a), toColor(b), t));
}

}  // namespace

// The indices may stay, since finish() resizes and overwrites them.
void Batcher::clear() {
  batches_.clear();
  geometry_.vertices.clear();
  geometry_.furtherUvs.clear();
  pieces_.clear();
  extents_.clear();
  clusters_.clear();
  clipped_.clear();
}

void Batcher::add(const DrawSlot& slot, const Mat4& toCanvas, const Style& style) {
  const std::vector<uint32_t>& indices = slot.mesh().indices;
  if (indices.empty()) return;
  const Bounds bounds = transformed(*slot.bounds(), toCanvas);
  Rect area = Rect::fromCorners(Vec2(bounds.min), Vec2(bounds.max));
  const auto& clip = slot.clip();
  if (clip && !clip->overlaps(area)) return;

  const auto firstVertex = static_cast<uint32_t>(geometry_.vertices.size());
  addVertices(slot, toCanvas, style);
  // The mesh's indices are not copied; finish() reads them through this pointer.
  Piece piece{indices.data(), firstVertex, static_cast<uint32_t>(indices.size())};
  if (clip && !contains(*clip, area)) {
    area = intersection(area, *clip);
    piece = {nullptr, static_cast<uint32_t>(clipped_.size())};
    this->clip(indices, firstVertex, *clip);
    // clip() appends to `clipped_`, so the growth since `first` was taken is the number of this
    // piece's indices.
    piece.count = static_cast<uint32_t>(clipped_.size()) - piece.first;
  }
  // The area has been cut to the clip rectangle by now, so hidden parts don't keep a mesh from
  // joining a batch.
  Box box{area.min(), area.max()};
  // Before a camera, what stands out of the plane may cover more than its place there.
  if (bounds.min.z < -0.01f || bounds.max.z > 0.01f) box = {Vec2(-kInfinite), Vec2(kInfinite)};

  piece.batch = findBatch(slot, style, box);
  extend(extents_[piece.batch], box);
  batches_[piece.batch].indexCount += piece.count;
  pieces_.push_back(piece);
}

void Batcher::add(ParticleHost& host, const Style& style) {
  batches_.push_back({.mask = style.mask, .host = &host, .alpha = style.tint.a});
  extents_.push_back({.last = -1});
  // The endless box overlaps that of each later mesh, so the search in findBatch() can't get past
  // the host to an earlier batch.
  extend(extents_.back(), {Vec2(-kInfinite), Vec2(kInfinite)});
}

void Batcher::addVertices(const DrawSlot& slot, const Mat4& toCanvas, const Style& style) {
  const Triangles& mesh = slot.mesh();
  const size_t first = geometry_.vertices.size();
  geometry_.vertices.insert(geometry_.vertices.end(), mesh.vertices.begin(), mesh.vertices.end());
  const auto added = std::span(geometry_.vertices).subspan(first);
  for (Vertex& vertex : added) vertex.position = transformPoint(toCanvas, vertex.position);
  if (style.tint != kWhite) {
    for (Vertex& vertex : added) vertex.color = tinted(vertex.color, style.tint);
  }

  auto& further = geometry_.furtherUvs;
  const bool passes = style.shaderChannels && !mesh.furtherUvs.empty();
  // Further coordinates stay empty until a mesh needs them; from then on there is one set per
  // vertex. If 100 vertices came before and 4 bring some, the list grows to 104 and the first 100
  // keep default values.
  if (!passes && further.empty()) return;
  further.resize(geometry_.vertices.size());
  for (size_t i = 0; passes && i < mesh.furtherUvs.size(); ++i) {
    const FurtherUvs& uvs = mesh.furtherUvs[i];
    if (style.shaderChannels & Canvas::Uv1) further[first + i].uv1 = uvs.uv1;
    if (style.shaderChannels & Canvas::Uv2) further[first + i].uv2 = uvs.uv2;
    if (style.shaderChannels & Canvas::Uv3) further[first + i].uv3 = uvs.uv3;
  }
}

uint32_t Batcher::addBetween(uint32_t a, uint32_t b, float t) {
  // Copies, not references: push_back() may move the vertices.
  const Vertex from = geometry_.vertices[a], to = geometry_.vertices[b];
  geometry_.vertices.push_back({glm::mix(from.position, to.position, t),
                                between(from.color, to.color, t), glm::mix(from.uv0, to.uv0, t)});
  if (auto& further = geometry_.furtherUvs; !further.empty()) {
    const FurtherUvs x = further[a], y = further[b];
    further.push_back(
        {glm::mix(x.uv1, y.uv1, t), glm::mix(x.uv2, y.uv2, t), glm::mix(x.uv3, y.uv3, t)});
  }
  return static_cast<uint32_t>(geometry_.vertices.size()) - 1;
}

// Cuts each triangle at the edges of the rectangle, one edge after the other.
void Batcher::clip(const std::vector<uint32_t>& indices, uint32_t firstVertex,
                   const Rect& rectangle) {
  const Vec2 min = rectangle.min(), max = rectangle.max();
  for (size_t i = 0; i + 2 < indices.size(); i += 3) {
    polygon_.clear();
    for (size_t c = i; c < i + 3; ++c) polygon_.push_back(firstVertex + indices[c]);
    for (int edge = 0; edge < 4; ++edge) {
      // Edges 0 and 1 are the lower and upper limits in x, 2 and 3 those in y.
      const int axis = edge / 2;
      // How far a corner lies inside of this edge.
      auto depth = [&](uint32_t corner) {
        const float place = geometry_.vertices[corner].position[axis];
        return edge % 2 ? max[axis] - place : place - min[axis];
      };
      cut_.clear();
      for (size_t c = 0; c < polygon_.size(); ++c) {
        const uint32_t from = polygon_[c], to = polygon_[(c + 1) % polygon_.size()];
        const float a = depth(from), b = depth(to);
        // A corner exactly on the edge is kept and makes no crossing, so it isn't doubled. At a
        // crossing the depths have opposite signs, so a - b can't be 0: depths 3 and -1 put the
        // new corner at 3 / 4 of the way.
        if (a >= 0) cut_.push_back(from);
        if ((a > 0 && b < 0) || (a < 0 && b > 0)) cut_.push_back(addBetween(from, to, a / (a - b)));
      }
      polygon_.swap(cut_);
    }
    // The cut triangle is still convex, so a fan from its first corner fills it: five corners give
    // three triangles, fewer than three give none.
    for (size_t c = 2; c < polygon_.size(); ++c) {
      clipped_.insert(clipped_.end(), {polygon_[0], polygon_[c - 1], polygon_[c]});
    }
  }
}

int Batcher::findBatch(const DrawSlot& slot, const Style& style, const Box& box) {
  int patience = kPatience;
  // Searches from the newest batch back. Joining batch b draws the mesh before all batches after
  // b, which is invisible only if it touches none of them; so the first touched batch that doesn't
  // match ends the search. touches() draws on the same patience, which bounds the work for each
  // mesh.
  for (int b = static_cast<int>(batches_.size()) - 1; b >= 0 && patience > 0; --b, --patience) {
    const Batch& batch = batches_[b];
    if (!batch.host && batch.material == slot.material() && batch.texture == slot.texture() &&
        batch.mask.kind == style.mask.kind && batch.mask.depth == style.mask.depth) {
      return b;
    }
    if (touches(extents_[b], box, patience)) break;
  }
  batches_.push_back({slot.material(), slot.texture(), style.mask});
  // No cluster yet: the caller has to pass the box to extend() next.
  extents_.push_back({box, -1});
  return static_cast<int>(batches_.size()) - 1;
}

// Out of patience, it says yes.
bool Batcher::touches(const Extent& extent, const Box& box, int& patience) const {
  if (!extent.around.overlaps(box)) return false;
  for (int c = extent.last; c >= 0; c = clusters_[c].previous) {
    const Cluster& cluster = clusters_[c];
    // A needless yes costs one more batch, while a wrong no could change what is drawn on top.
    if (--patience <= 0) return true;
    if (!cluster.around.overlaps(box)) continue;
    const auto boxes = std::span(cluster.boxes).first(cluster.count);
    if (std::any_of(boxes.begin(), boxes.end(), [&](auto& other) { return other.overlaps(box); })) {
      return true;
    }
  }
  return false;
}

void Batcher::extend(Extent& extent, const Box& box) {
  extent.around.add(box);
  // Clusters of all batches share one vector and are chained by index from the newest back. The
  // 17th box of a batch opens its second cluster.
  if (extent.last < 0 || clusters_[extent.last].count == Cluster::kMost) {
    clusters_.push_back({.around = box, .previous = extent.last});
    extent.last = static_cast<int>(clusters_.size()) - 1;
  }
  // Taken after push_back(), which may have moved the clusters.
  Cluster& cluster = clusters_[extent.last];
  cluster.around.add(box);
  cluster.boxes[cluster.count++] = box;
}

void Batcher::finish() {
  uint32_t next = 0;
  for (Batch& batch : batches_) {
    batch.firstIndex = next;
    // The count restarts at 0 and serves as the write position below, ending at its old value.
    // Counts of 6, 3 and 12 give first indices 0, 6 and 9, and 21 in all.
    next += std::exchange(batch.indexCount, 0);
  }
  geometry_.indices.resize(next);
  // Pieces are in the order of adding, so within a batch later meshes are drawn later.
  for (const Piece& piece : pieces_) {
    Batch& batch = batches_[piece.batch];
    uint32_t* to = geometry_.indices.data() + batch.firstIndex + batch.indexCount;
    if (piece.indices) {
      // A mesh counts its vertices from 0, so its first place is added; clipped indices already
      // refer to the shared vertices.
      for (uint32_t i = 0; i < piece.count; ++i) to[i] = piece.first + piece.indices[i];
    } else {
      std::copy_n(clipped_.data() + piece.first, piece.count, to);
    }
    batch.indexCount += piece.count;
  }
  if (!geometry_.furtherUvs.empty()) geometry_.furtherUvs.resize(geometry_.vertices.size());
  geometry_.changed();
}

}  // namespace engine
