// Lets bright places glow.
#pragma once

#include "engine/render/screen_effect.h"

namespace kvrn {

using namespace engine;

class FastMobileBloom final : public ScreenEffect {
 public:
  static void describe(Class<FastMobileBloom>& c);

  float lumilimit = 0.1f, bloomfactor = 0.1f;
  float threshold = 0.25f, intensity = 1, blurSize = 1;
  int32_t blurIterations = 2;
  Ref<Material> fastBloomMaterial;

  void SetConfig(float _lumilimit, float _bloomfactor, float _threshold, float _intensity,
                 float _blurSize, int32_t _blurIterations);

  bool changesPicture() const override { return false; }
};

}  // namespace kvrn
