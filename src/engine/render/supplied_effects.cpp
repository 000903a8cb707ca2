#include "engine/render/supplied_effects.h"

namespace engine {

void BloomEffect::describe(Class<BloomEffect>& c) {
  c.name("BloomEffect").base<ScreenEffect>();
  c.field<&BloomEffect::threshold>("threshold");
  c.field<&BloomEffect::intensity>("intensity");
  c.field<&BloomEffect::blurSize>("blurSize");
  c.field<&BloomEffect::blurIterations>("blurIterations");
}

void ColorCorrection::describe(Class<ColorCorrection>& c) {
  c.name("ColorCorrection").base<ScreenEffect>();
  c.field<&ColorCorrection::saturation>("saturation");
}

void AntiAliasing::describe(Class<AntiAliasing>& c) {
  c.name("AntiAliasing").base<ScreenEffect>();
  c.field<&AntiAliasing::standard>("standard");
}

void OutlineLight::describe(Class<OutlineLight>& c) {
  c.name("OutlineLight").base<ScreenEffect>();
  c.field<&OutlineLight::mIsOpen>("mIsOpen");
  c.method<&OutlineLight::show>("show");
  c.method<&OutlineLight::hide>("hide");
}

void CameraShaker::Shake::describe(Class<Shake>& c) {
  c.name("CameraShake");
  c.field<&Shake::magnitude>("magnitude");
  c.field<&Shake::roughness>("roughness");
  c.field<&Shake::fadeIn>("fadeIn");
  c.field<&Shake::fadeOut>("fadeOut");
  c.field<&Shake::positionInfluence>("positionInfluence");
  c.field<&Shake::rotationInfluence>("rotationInfluence");
}

void CameraShaker::describe(Class<CameraShaker>& c) {
  c.name("CameraShaker").base<Component>();
  c.method<&CameraShaker::shake>("shake");
}

}  // namespace engine
