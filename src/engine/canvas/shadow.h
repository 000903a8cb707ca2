// Copies of a graphic behind it.
#pragma once

#include "engine/canvas/mesh_modifier.h"

namespace engine {

class Shadow : public MeshModifier {
 public:
  static void describe(Class<Shadow>& c);

  Color effectColor() const { return effectColor_; }
  void setEffectColor(Color color);
  Vec2 effectDistance() const { return effectDistance_; }
  void setEffectDistance(Vec2 distance);

  void modifyMesh(MeshBuilder& builder) override;

 protected:
  // Puts a moved copy of the stream's part from `start` to `end` in front of that part: coloured,
  // its alpha multiplied by that of the vertices.
  static void addCopy(VertexList& stream, Color32 color, size_t start, size_t end, Vec2 move);

 private:
  Color effectColor_{0, 0, 0, 0.5f};
  Vec2 effectDistance_{1, -1};
};

// Four copies, one towards each corner.
class Outline : public Shadow {
 public:
  static void describe(Class<Outline>& c);
  void modifyMesh(MeshBuilder& builder) override;
};

// Colours for the four sides of a graphic.
class SideGradient : public MeshModifier {
 public:
  static void describe(Class<SideGradient>& c);
  void modifyMesh(MeshBuilder& builder) override;

  Color top = kWhite, bottom = kWhite, left = kWhite, right = kWhite;
  float verticalOffset = 0, horizontalOffset = 0;
};

}  // namespace engine
