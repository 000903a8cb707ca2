// Lets particle systems take part in a canvas.
#pragma once

#include "engine/canvas/graphic.h"

namespace engine {

class ParticleRenderer;

// Draws nothing itself. What clips and hides it, clips and hides the particle systems below it.
class ParticleHost final : public Graphic {
 public:
  static void describe(Class<ParticleHost>& c);

  // Looks again for the systems below. Who adds or removes one asks for it.
  void refresh();
  const std::vector<Ref<ParticleRenderer>>& renderers() const { return renderers_; }

  // How many frames share one update; only noted.
  static inline int framingCount = 1;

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
