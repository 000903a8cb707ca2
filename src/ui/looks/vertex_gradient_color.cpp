/*
 * Recolours a mesh so that each vertex gets a mix of four corner colours, weighted by its place
 * within a box around the vertices. RunModifyMesh copies the stream out of the builder, colours it
 * and puts it back in place of the old one. The setters only limit and store the offsets; they
 * take effect when the mesh is next modified.
 */
#include "ui/looks/vertex_gradient_color.h"

#include "engine/base/geometry.h"

namespace kvrn {

void VertexGradientColor::setGradientOffsetVertical(float offset) {
  change(m_gradientOffsetVertical, std::clamp(offset, -1.f, 1.f));
}

void VertexGradientColor::setGradientOffsetHorizontal(float offset) {
  change(m_gradientOffsetHorizontal, std::clamp(offset, -1.f, 1.f));
}

void VertexGradientColor::RunModifyMesh(MeshBuilder& builder) {
  constexpr size_t letter = 6;
  PooledVertexList stream;
  builder.copyStream(*stream);
  Bounds bounds{};
  for (size_t i = 0; i < stream->size(); ++i) {
    // When splitting, a new box is measured at every sixth vertex; otherwise the one measured at
    // vertex 0 serves the whole stream.
    if (i == 0 || (m_splitTextGradient && i % letter == 0)) {
      // The last group may be shorter than six, so its end stops at the end of the stream.
      const size_t end =
          m_splitTextGradient ? std::min(i + letter, stream->size()) : stream->size();
      bounds = {(*stream)[i].position, (*stream)[i].position};
      for (size_t k = i; k < end; ++k) bounds.encapsulate((*stream)[k].position);
    }
    UiVertex& vertex = (*stream)[i];
    const Vec2 size = Vec2(bounds.size()), place = Vec2(vertex.position - bounds.min);
    // In a box from y 10 to 30, a vertex at 25 gets 0.75, or 0.25 with an offset of -0.5. A box
    // without height would mean dividing by zero, so there the offset alone counts.
    const float up = (size.y > 0 ? place.y / size.y : 0) + m_gradientOffsetVertical;
    const float right = (size.x > 0 ? place.x / size.x : 0) + m_gradientOffsetHorizontal;
    // Replaces the colour that the vertex had instead of tinting it.
    vertex.color = toColor32(lerp(lerp(m_colorBottomLeft, m_colorTopLeft, up),
                                  lerp(m_colorBottomRight, m_colorTopRight, up), right));
  }
  builder.clear();
  builder.addStream(*stream);
}

void VertexGradientColor::describe(Class<VertexGradientColor>& c) {
  using V = VertexGradientColor;
  c.name("VertexGradientColor").base<OrderedMeshEffect>();
  c.property<&V::colorTopLeft, &V::setColorTopLeft>().stored();
  c.property<&V::colorBottomLeft, &V::setColorBottomLeft>().stored();
  c.property<&V::colorBottomRight, &V::setColorBottomRight>().stored();
  c.property<&V::colorTopRight, &V::setColorTopRight>().stored();
  c.property<&V::gradientOffsetVertical, &V::setGradientOffsetVertical>().stored();
  c.property<&V::gradientOffsetHorizontal, &V::setGradientOffsetHorizontal>().stored();
  c.property<&V::splitTextGradient, &V::setSplitTextGradient>().stored();
}

}  // namespace kvrn
