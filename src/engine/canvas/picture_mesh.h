// Meshes that show a part of a texture in a rectangle.
#pragma once

#include "engine/base/geometry.h"
#include "engine/render/mesh_builder.h"

namespace engine {

// Points of a picture go from (0, 0) at the bottom left to (1, 1).
struct PictureMesh {
  MeshBuilder& builder;
  Rect area;  // where it is drawn
  Rect uv;    // what is shown there
  Color32 color;

  UiVertex at(Vec2 point) const;

  // Vertices: bottom left, top left, top right, bottom right.
  void add() const { add({0, 0, 1, 1}); }
  // The part of the picture, in its place.
  void add(const Rect& part) const;

  // Nine parts. The borders (left, bottom, right, top) have one size in the area and another one in
  // the texture coordinates.
  void addSliced(Vec4 areaBorder, Vec4 uvBorder) const;
  // As many pictures of that size as it takes, from the bottom left.
  void addTiled(Vec2 size) const;
  // What a hand covers that turns about `center` by that angle; counter-clockwise is positive.
  void addWedge(Vec2 center, float startDegrees, float degrees) const;
};

}  // namespace engine
