/*
 * Draws the particle renderers below an object as if they were one graphic. refresh claims them
 * through their host pointer, clip and cull pass on the state of the host, and collect appends
 * their draw items with the host's sorting. A renderer that is added later takes no part until
 * refresh runs again.
 */
#include "engine/canvas/particle_host.h"

#include "engine/canvas/canvas.h"
#include "engine/render/effect_renderers.h"
#include "engine/scene/scene_object.h"

namespace engine {

void ParticleHost::refresh() {
  for (ParticleRenderer* renderer : renderers_) {
    // Another host may have claimed the renderer since; its claim is left alone.
    if (renderer && renderer->host == this) renderer->host = nullptr;
  }
  renderers_.clear();
  for (auto* renderer : object().getAllBelow<ParticleRenderer>(Search::InactiveToo)) {
    renderers_.emplace_back(renderer);
    renderer->host = this;
  }
  // Renderers just found get the clip already in force. Without one, the empty rectangle is
  // ignored.
  clip(clip_.value_or(Rect()), clip_.has_value());
}

void ParticleHost::clip(const Rect& rectangle, bool valid) {
  clip_ = valid ? std::optional(rectangle) : std::nullopt;
  Canvas* canvas = this->canvas();
  const Mat4 toWorld = canvas ? canvas->root().transform().toWorld() : Mat4(1);
  for (ParticleRenderer* renderer : renderers_) {
    if (renderer) renderer->setClip(clip_, toWorld);
  }
}

void ParticleHost::cull(const Rect& rectangle, bool valid) {
  Graphic::cull(rectangle, valid);
  for (ParticleRenderer* renderer : renderers_) {
    if (renderer) renderer->isCulled = drawSlot().isCulled();
  }
}

void ParticleHost::collect(const View& view, DrawItems& items, const DrawItem& own,
                           float alpha) const {
  for (ParticleRenderer* renderer : renderers_) {
    if (!renderer || !renderer->isActive() || renderer->host != this) continue;
    const size_t first = items.size();
    renderer->collectHosted(view, items, alpha);
    // Only the items that this renderer has just appended are changed.
    for (size_t i = first; i < items.size(); ++i) {
      items[i].mask = own.mask;
      items[i].sortingLayer = own.sortingLayer;
      items[i].sortingOrder = own.sortingOrder;
      items[i].queue = own.queue;
      items[i].distance = own.distance;
    }
  }
}

void ParticleHost::onEnabled() {
  Graphic::onEnabled();
  refresh();
}

void ParticleHost::describe(Class<ParticleHost>& c) {
  c.name("ParticleHost").base<Graphic>();
  c.field<&ParticleHost::framingCount>();
  c.method<&ParticleHost::refresh>();
}

}  // namespace engine
