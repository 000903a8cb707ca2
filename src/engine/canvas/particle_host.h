// Lets particle systems take part in a canvas.
#pragma once

#include "engine/canvas/graphic.h"

namespace engine {

class ParticleRenderer;

// Draws the particle systems below it in its own place among the graphics. What clips, fades and
// hides it does the same to them.
class ParticleHost final : public Graphic {
 public:
  static void describe(Class<ParticleHost>& c);

  // Looks again for the systems below. Who adds or removes one asks for it.
  void refresh();
  const std::vector<Ref<ParticleRenderer>>& renderers() const { return renderers_; }

  // How many frames share one update; only noted.
  static inline int framingCount = 1;

  // Adds them with the sorting and mask of the canvas's own items.
  void collect(const View& view, DrawItems& items, const DrawItem& own, float alpha) const;

  void clip(const Rect& rectangle, bool valid) override;
  void cull(const Rect& rectangle, bool valid) override;
  void onEnabled() override;

 protected:
  void populate(MeshBuilder&) override {}

 private:
  std::vector<Ref<ParticleRenderer>> renderers_;
  std::optional<Rect> clip_;
};

}  // namespace engine
