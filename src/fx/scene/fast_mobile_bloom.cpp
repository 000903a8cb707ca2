/*
 * Draws a glow over the picture and lets the quality level for Bloom switch the effect on or off.
 * The settings are plain fields that apply reads for each picture, so a change shows with the next
 * one drawn. Quality reaches setEnabled through CheckQualityController, which runs when the effect
 * is enabled and when the Bloom key changes.
 */
#include "fx/scene/fast_mobile_bloom.h"

#include "core/helpers/utilities.h"
#include "engine/render/glow.h"

namespace kvrn {

void FastMobileBloom::SetConfig(float _lumilimit, float _bloomfactor, float _threshold,
                                float _intensity, float _blurSize, int32_t _blurIterations) {
  lumilimit = _lumilimit;
  bloomfactor = _bloomfactor;
  threshold = _threshold;
  intensity = _intensity;
  blurSize = _blurSize;
  blurIterations = _blurIterations;
}

void FastMobileBloom::apply(Texture& source, TargetTexture* destination) {
  // These two go to the material by name; the other four settings travel with the drawGlow call.
  fastBloomMaterial->setNumber("_lumiLimit", lumilimit);
  fastBloomMaterial->setNumber("_bloomfactor", bloomfactor);
  drawGlow(source, destination, *fastBloomMaterial,
           {threshold, intensity, blurSize, blurIterations});
}

// --- Quality ---

void FastMobileBloom::onCreated() {
  if (Utilities::IsLowEndIOSDevice()) setEnabled(false);
}

void FastMobileBloom::onEnabled() {
  QualityManager::Instance()->AddListener(this);
  CheckQualityController();
}

void FastMobileBloom::onDisabled() { QualityManager::Instance()->RemoveListener(this); }

void FastMobileBloom::OnQualityChange(eQualityLevelKey key) {
  if (key == eQualityLevelKey::Bloom) CheckQualityController();
}

void FastMobileBloom::CheckQualityController() {
  const int32_t level = QualityManager::Instance()->GetQualityLevel(eQualityLevelKey::Bloom);
  // A negative level leaves the effect as it is, 0 turns it off, and 1 or more turns it on.
  if (level >= 0) setEnabled(level != 0);
}

void FastMobileBloom::describe(Class<FastMobileBloom>& c) {
  c.name("FastMobileBloom").base<ScreenEffect>().implements<IQualityListener>();
  c.fields<&FastMobileBloom::lumilimit, &FastMobileBloom::bloomfactor, &FastMobileBloom::threshold,
           &FastMobileBloom::intensity, &FastMobileBloom::blurSize,
           &FastMobileBloom::blurIterations, &FastMobileBloom::fastBloomMaterial>();
  c.method<&FastMobileBloom::SetConfig>();
}

}  // namespace kvrn
