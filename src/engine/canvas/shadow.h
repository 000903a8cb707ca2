// Effects on the colours and copies of a graphic.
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

  // One copy behind the graphic.
  void modifyMesh(MeshBuilder& builder) override;

 protected:
  // Makes the vertices from `start` on a moved copy in the effect's colour, of which the alpha of
  // each vertex takes its share; the vertices themselves follow behind.
  void addCopy(VertexList& stream, size_t start, Vec2 move) const;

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

// Each vertex gets the colour of its place between the four sides, on top of its own.
class SideGradient : public MeshModifier {
 public:
  static void describe(Class<SideGradient>& c);

  Color topColor() const { return top_; }
  void setTopColor(Color color) { change(top_, color); }
  Color bottomColor() const { return bottom_; }
  void setBottomColor(Color color) { change(bottom_, color); }
  Color leftColor() const { return left_; }
  void setLeftColor(Color color) { change(left_, color); }
  Color rightColor() const { return right_; }
  void setRightColor(Color color) { change(right_, color); }
  // By which part of the graphic the colours are moved.
  float verticalOffset() const { return offset_.y; }
  void setVerticalOffset(float offset) { change(offset_.y, offset); }
  float horizontalOffset() const { return offset_.x; }
  void setHorizontalOffset(float offset) { change(offset_.x, offset); }

  void modifyMesh(MeshBuilder& builder) override;

 private:
  template <class T>
  void change(T& field, T value) {
    if (std::exchange(field, value) != value) markGraphicDirty();
  }

  Color top_ = kWhite, bottom_ = kWhite, left_ = kWhite, right_ = kWhite;
  Vec2 offset_{0};
};

}  // namespace engine
