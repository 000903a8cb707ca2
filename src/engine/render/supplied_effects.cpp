#include "engine/render/supplied_effects.h"

namespace engine {

void BloomEffect::describe(Class<BloomEffect>& c) {
  c.name("BloomEffect").base<ScreenEffect>();
  c.field<&BloomEffect::threshold>();
  c.field<&BloomEffect::intensity>();
  c.field<&BloomEffect::blurSize>();
  c.field<&BloomEffect::blurIterations>();
}

void ColorCorrection::describe(Class<ColorCorrection>& c) {
  c.name("ColorCorrection").base<ScreenEffect>();
  c.field<&ColorCorrection::saturation>();
}

void AntiAliasing::describe(Class<AntiAliasing>& c) {
  c.name("AntiAliasing").base<ScreenEffect>();
  c.field<&AntiAliasing::standard>();
}

void OutlineLight::describe(Class<OutlineLight>& c) {
  c.name("OutlineLight").base<ScreenEffect>();
  c.field<&OutlineLight::mIsOpen>();
  c.method<&OutlineLight::show>();
  c.method<&OutlineLight::hide>();
}

void CameraShaker::Shake::describe(Class<Shake>& c) {
  c.name("CameraShake");
  c.field<&Shake::magnitude>();
  c.field<&Shake::roughness>();
  c.field<&Shake::fadeIn>();
  c.field<&Shake::fadeOut>();
  c.field<&Shake::positionInfluence>();
  c.field<&Shake::rotationInfluence>();
}

void CameraShaker::describe(Class<CameraShaker>& c) {
  c.name("CameraShaker").base<Component>();
  c.method<&CameraShaker::shake>();
}

}  // namespace engine
