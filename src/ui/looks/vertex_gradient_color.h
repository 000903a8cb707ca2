// Colours a text or picture from corner to corner.
#pragma once

#include "ui/looks/mesh_effects.h"

namespace kvrn {

using namespace engine;

// Holds four corner colours, two offsets and a switch, from which RunModifyMesh recolours the mesh
// of a graphic. The setters all go through change(), which marks the graphic dirty when a value
// differs from the stored one. Code that writes a field directly has to mark the graphic itself,
// or the old colours may stay on show.
class VertexGradientColor final : public OrderedMeshEffect {
 public:
  static void describe(Class<VertexGradientColor>& c);

  Color colorTopLeft() const { return m_colorTopLeft; }
  void setColorTopLeft(Color color) { change(m_colorTopLeft, color); }
  Color colorBottomLeft() const { return m_colorBottomLeft; }
  void setColorBottomLeft(Color color) { change(m_colorBottomLeft, color); }
  Color colorBottomRight() const { return m_colorBottomRight; }
  void setColorBottomRight(Color color) { change(m_colorBottomRight, color); }
  Color colorTopRight() const { return m_colorTopRight; }
  void setColorTopRight(Color color) { change(m_colorTopRight, color); }
  // By which part of the whole the colours are moved, -1..1.
  float gradientOffsetVertical() const { return m_gradientOffsetVertical; }
  // The limit is applied before the comparison: 1.5 after 1 is no change and marks nothing.
  void setGradientOffsetVertical(float offset);
  float gradientOffsetHorizontal() const { return m_gradientOffsetHorizontal; }
  void setGradientOffsetHorizontal(float offset);
  // Each letter gets the whole gradient.
  bool splitTextGradient() const { return m_splitTextGradient; }
  void setSplitTextGradient(bool split) { change(m_splitTextGradient, split); }

  int32_t Priority() const override { return 2; }
  void RunModifyMesh(MeshBuilder& builder) override;

 private:
  // The exchange stores the new value and hands back the old one for the comparison. T is deduced
  // from both arguments, so they must have the same type.
  template <class T>
  void change(T& field, T value) {
    if (std::exchange(field, value) != value) markGraphicDirty();
  }

  // With four white corners the vertices come out white, whatever the offsets are.
  Color m_colorTopLeft = kWhite, m_colorBottomLeft = kWhite;
  Color m_colorBottomRight = kWhite, m_colorTopRight = kWhite;
  float m_gradientOffsetVertical = 0, m_gradientOffsetHorizontal = 0;
  bool m_splitTextGradient = false;
};

}  // namespace kvrn
