/*
 * Keeps what a graphic wants drawn until the canvas builds its batches. Most setters do nothing
 * for an equal value and otherwise call changed(), which asks the canvas to cull and build again.
 * A change of the graphic, or the slot coming or going, alters who is drawn and so has the lists
 * collected anew.
 */
#include "engine/canvas/draw_slot.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/graphic.h"
#include "engine/render/material.h"
#include "engine/render/textures/texture.h"

namespace engine {

float DrawSlot::inheritedAlpha() const { return FadeGroup::at(transform()).alpha; }

void DrawSlot::setGraphic(Graphic* graphic) {
  if (graphic_ == graphic) return;
  graphic_ = graphic;
  Canvas::treeChanged(transform());
}

void DrawSlot::changed() {
  changed_ = true;
  // Set when a DrawList collects the slot. Before that nobody needs telling, as collecting asks
  // for a build anyway.
  if (drawnBy_) drawnBy_->drawList().changed();
}

void DrawSlot::setMesh(const MeshBuilder& mesh) {
  mesh_.indices = mesh.indices();
  mesh_.vertices.clear();
  mesh_.furtherUvs.clear();
  bounds_.reset();
  if (!mesh.vertexCount()) return changed();

  bool hasFurther = false;
  // Starting at a vertex and not at the origin keeps the box tight: a mesh from 5 to 9 doesn't
  // reach back to 0.
  bounds_ = {mesh.vertex(0).position, mesh.vertex(0).position};
  for (const UiVertex& v : mesh.vertices()) {
    mesh_.vertices.push_back({v.position, v.color, v.uv0});
    bounds_->encapsulate(v.position);
    hasFurther |= v.uv1 != Vec2(0) || v.uv2 != Vec2(0) || v.uv3 != Vec2(0);
  }
  // Stored for all vertices or for none, so that an index finds the same vertex in both arrays.
  if (hasFurther) {
    for (const UiVertex& v : mesh.vertices()) mesh_.furtherUvs.push_back({v.uv1, v.uv2, v.uv3});
  }
  changed();
}

void DrawSlot::setMaterial(Material* material, Texture* texture) {
  if (material_ == material && texture_ == texture) return;
  material_ = material;
  texture_ = texture;
  changed();
}

void DrawSlot::setTint(Color tint) {
  if (tint_ == tint) return;
  tint_ = tint;
  changed();
}

void DrawSlot::setClip(const std::optional<Rect>& rectangle) {
  if (clip_ == rectangle) return;
  clip_ = rectangle;
  changed();
}

void DrawSlot::setFades(bool fades) {
  if (std::exchange(fades_, fades) != fades) changed();
}

void DrawSlot::setCulled(bool culled) {
  if (culled_ == culled) return;
  culled_ = culled;
  changed();
}

void DrawSlot::setHidden(bool hidden) {
  if (std::exchange(hidden_, hidden) != hidden) changed();
}

void DrawSlot::onEnabled() { Canvas::treeChanged(transform()); }
void DrawSlot::onDisabled() { Canvas::treeChanged(transform()); }

void DrawSlot::describe(Class<DrawSlot>& c) {
  c.name("DrawSlot").base<Component>();
  c.property<&DrawSlot::inheritedAlpha>();
}

}  // namespace engine
