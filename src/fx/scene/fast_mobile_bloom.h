// Lets bright places glow.
#pragma once

#include "core/quality_manager.h"
#include "engine/render/screen_effect.h"

namespace kvrn {

using namespace engine;

// The quality level of Bloom switches it on and off.
class FastMobileBloom final : public ScreenEffect, public IQualityListener {
 public:
  static void describe(Class<FastMobileBloom>& c);

  // Places above the threshold glow, and those above `lumilimit` with a share of their light.
  float lumilimit = 0.1f, bloomfactor = 0.1f;
  float threshold = 0.25f, intensity = 1, blurSize = 1;
  int32_t blurIterations = 2;
  Ref<Material> fastBloomMaterial;  // with the passes of the shader "Glow"

  void SetConfig(float _lumilimit, float _bloomfactor, float _threshold, float _intensity,
                 float _blurSize, int32_t _blurIterations);

  void OnQualityChange(eQualityLevelKey key) override;
  void CheckQualityController();

  bool changesPicture() const override { return fastBloomMaterial.get(); }
  void apply(Texture& source, TargetTexture* destination) override;

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
};

}  // namespace kvrn
