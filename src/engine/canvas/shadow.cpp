/*
 * Changes the vertices of a graphic after it has filled its mesh. Shadow and Outline take the
 * vertices out as a stream, lengthen it and put it back in place of the old mesh; SideGradient
 * recolours the vertices where they are. Setters mark the graphic dirty only when a value really
 * changes, which spares needless rebuilds.
 */
#include "engine/canvas/shadow.h"

#include "engine/base/geometry.h"

namespace engine {

// --- Shadow ---

void Shadow::setEffectColor(Color color) {
  if (std::exchange(effectColor_, color) != color) markGraphicDirty();
}

void Shadow::setEffectDistance(Vec2 distance) {
  if (std::exchange(effectDistance_, distance) != distance) markGraphicDirty();
}

void Shadow::addCopy(VertexList& stream, size_t start, Vec2 move) const {
  const Color32 color = toColor32(effectColor_);
  const size_t end = stream.size();
  // Room for the vertices plus one more set of those copied: 12 with start 6 become 18.
  stream.reserve(end + end - start);
  for (size_t i = start; i < end; ++i) {
    stream.push_back(stream[i]);
    // The original has just gone to the end, so the earlier slot becomes the copy and is drawn
    // first, behind it. An effect alpha of 128 on a vertex with alpha 128 gives 128 * 128 / 255 =
    // 64.
    UiVertex& copy = stream[i];
    copy.position += Vec3(move, 0);
    copy.color = {color.r, color.g, color.b, static_cast<uint8_t>(color.a * copy.color.a / 255)};
  }
}

void Shadow::modifyMesh(MeshBuilder& builder) {
  PooledVertexList stream;
  builder.copyStream(*stream);
  addCopy(*stream, 0, effectDistance_);
  builder.clear();
  builder.addStream(*stream);
}

void Shadow::describe(Class<Shadow>& c) {
  c.name("Shadow").base<MeshModifier>();
  c.property<&Shadow::effectColor, &Shadow::setEffectColor>().stored();
  c.property<&Shadow::effectDistance, &Shadow::setEffectDistance>().stored();
}

// --- Outline ---

void Outline::modifyMesh(MeshBuilder& builder) {
  PooledVertexList stream;
  builder.copyStream(*stream);
  size_t start = 0;
  const Vec2 d = effectDistance();
  for (Vec2 move : {d, Vec2(d.x, -d.y), Vec2(-d.x, d.y), -d}) {
    const size_t end = stream->size();
    addCopy(*stream, start, move);
    // The originals now begin here. With 6 vertices start runs 0, 6, 12, 18, so each pass copies
    // the originals and not an earlier copy, and the stream ends with 30.
    start = end;
  }
  builder.clear();
  builder.addStream(*stream);
}

void Outline::describe(Class<Outline>& c) { c.name("Outline").base<Shadow>(); }

// --- Gradient ---

void SideGradient::modifyMesh(MeshBuilder& builder) {
  // The bounds start from vertex 0, which an empty mesh doesn't have.
  if (builder.vertexCount() == 0) return;
  Bounds bounds{builder.vertex(0).position, builder.vertex(0).position};
  for (const UiVertex& vertex : builder.vertices()) bounds.encapsulate(vertex.position);
  // A flat graphic has no width or height; the minimum avoids dividing by zero.
  const Vec2 size = glm::max(Vec2(bounds.size()), Vec2(1e-6f));
  for (int i = 0; i < builder.vertexCount(); ++i) {
    UiVertex vertex = builder.vertex(i);
    // From 0 at the left or bottom to 1 at the right or top, before the offset: in a graphic from
    // x -100 to 100, a vertex at 50 gets 0.75.
    const Vec2 place = Vec2(vertex.position - bounds.min) / size + offset_;
    const Color color = lerp(bottom_, top_, place.y) * lerp(left_, right_, place.x);
    vertex.color = toColor32(toColor(vertex.color) * color);
    builder.setVertex(i, vertex);
  }
}

void SideGradient::describe(Class<SideGradient>& c) {
  using S = SideGradient;
  c.name("SideGradient").base<MeshModifier>();
  c.property<&S::topColor, &S::setTopColor>().stored();
  c.property<&S::bottomColor, &S::setBottomColor>().stored();
  c.property<&S::leftColor, &S::setLeftColor>().stored();
  c.property<&S::rightColor, &S::setRightColor>().stored();
  c.property<&S::verticalOffset, &S::setVerticalOffset>().stored();
  c.property<&S::horizontalOffset, &S::setHorizontalOffset>().stored();
}

}  // namespace engine
