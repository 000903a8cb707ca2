// What a camera draws, and how others take part in it.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/color.h"
#include "engine/base/geometry.h"
#include "engine/render/sorting_layer.h"

namespace engine {

class Camera;
class GpuGeometry;
class Material;
class ShaderValues;
class Texture;

struct Vertex {
  Vec3 position;
  Color32 color{255, 255, 255, 255};
  Vec2 uv0;
};

struct FurtherUvs {
  Vec2 uv1, uv2, uv3;
};

// Front faces are wound clockwise.
struct Triangles {
  std::vector<Vertex> vertices;
  std::vector<Vec3> normals;           // one for each vertex, or none
  std::vector<FurtherUvs> furtherUvs;  // one for each vertex, or none: they read 0
  std::vector<uint32_t> indices;
};

// Triangles that are drawn. Who changes them says so, or the old ones stay.
class Geometry : public Triangles {
 public:
  Geometry();
  ~Geometry();

  void changed() { ++version_; }

 private:
  friend class GpuGeometry;
  int version_ = 1;
  std::unique_ptr<GpuGeometry> gpu_;
};

// How an item takes part in masks. Content shows where `depth` masks lie on top of one another. A
// mask's own shape is drawn twice: as Enter before its content and as Leave after it, both with the
// depth outside of it.
struct MaskStep {
  enum Kind { Content, Enter, Leave } kind = Content;
  int depth = 0;
  bool isVisible = true;  // of Enter: whether the shape itself is seen

  bool operator==(const MaskStep&) const = default;
};

// What is drawn in one call. Everything it points to has to live until the list has been drawn.
struct DrawItem {
  Geometry* geometry = nullptr;
  uint32_t firstIndex = 0, indexCount = 0;
  Material* material = nullptr;             // none: the default one
  int pass = -1;                            // of its shader; -1 for all
  Texture* texture = nullptr;               // in place of the material's main texture
  const ShaderValues* overrides = nullptr;  // they win over the material
  Mat4 toWorld{1};
  std::optional<Rect> clip;  // in the space of the geometry; nothing outside is drawn
  MaskStep mask;

  // The place in the order: layer, order, queue, far before near. What agrees in all of it stays in
  // the order in which it was added: the items of a canvas get one queue and one distance. Items up
  // to the queue LastOpaque come before all of that, near ones first.
  int sortingLayer = kDefaultSortingLayer;
  int sortingOrder = 0;
  int queue = -1;  // the material's
  float distance = 0;
};

// What is being looked at, and from where.
struct View {
  Camera* camera = nullptr;  // none for the overlay, which covers the screen after all cameras
  Mat4 worldToView{1}, projection{1};
  Vec3 eye;
  Vec2 size;              // of the screen or target, in pixels
  uint32_t layers = ~0u;  // those of scene objects that are seen

  bool sees(int layer) const { return layers >> (layer & 31) & 1; }
  Vec3 right() const { return {worldToView[0][0], worldToView[1][0], worldToView[2][0]}; }
  Vec3 up() const { return {worldToView[0][1], worldToView[1][1], worldToView[2][1]}; }
  // In front of the eye.
  float distanceTo(Vec3 point) const { return transformPoint(worldToView, point).z; }
};

using DrawItems = std::vector<DrawItem>;

// Somebody who draws through cameras: a static object beside his code.
class DrawSource {
 public:
  // `update` brings everything up to date before a camera draws; none when there's nothing to do.
  // `collect` adds what the view sees.
  DrawSource(void (*update)(), void (*collect)(const View& view, DrawItems& items));
};

}  // namespace engine
