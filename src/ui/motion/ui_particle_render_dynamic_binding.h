// Particle systems that come and go on a canvas.
#pragma once

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Tells the particle host above that its object has come or gone.
class UIParticleRenderDynamicBinding final : public Component {
 public:
  static void describe(Class<UIParticleRenderDynamicBinding>& c);

  bool AutoRefreshParentUIParticle = true;

  void RefreshUIParticle();

  void onStarted() override;
  void onDestroyed() override;
};

}  // namespace kvrn
