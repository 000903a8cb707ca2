/*
 * Draws the screen effects: each apply reads the source picture and writes its result to the
 * destination. Bloom and outline share one glow material, so the values one of them leaves there
 * are still set when the other starts. The outline also borrows a target from the pool for the
 * shapes of its layer and has to give it back.
 */
#include "engine/render/supplied_effects.h"

#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"

namespace engine {

// What draws them all; each sets its values anew.
static Material& glowMaterial() {
  // The Ref lives on the heap and is never deleted, so it isn't destroyed with the other statics
  // when the program ends.
  static const Ref<Material>& material = *new Ref<Material>(make<Material>(Shader::find("Glow")));
  return *material;
}

void BloomEffect::apply(Texture& source, TargetTexture* destination) {
  drawGlow(source, destination, glowMaterial(), {threshold, intensity, blurSize, blurIterations});
}

void OutlineLight::apply(Texture& source, TargetTexture* destination) {
  const int number = layerNumber(layer);
  auto* camera = object().get<Camera>();
  Ref<TargetTexture> shapes = TargetPool::take(source.width(), source.height());
  // The order counts: a negative number must not reach the shift, nor a missing camera the call.
  // Layer 3 gives the mask 8. When one of the three fails, the source is passed on without an
  // outline.
  if (number < 0 || !camera || !drawLayers(*camera, 1u << number, *shapes)) {
    drawScreenPass(source, destination);
  } else {
    Material& material = glowMaterial();
    Ref<TargetTexture> glow = blurred(*shapes, material, {0, intensity, blurSize, blurIterations});
    material.setTexture("_ShapesTex", shapes);
    material.setColor("_Color", color);
    drawScreenPass(source, destination, &material, glow_pass::Outline);
    TargetPool::giveBack(glow);
  }
  // Taken before the checks, so it goes back on either path, and only after the pass that reads
  // it.
  TargetPool::giveBack(shapes);
}

void ColorCorrection::apply(Texture& source, TargetTexture* destination) {
  static const Ref<Material>& material =
      *new Ref<Material>(make<Material>(Shader::find("ColorCorrection")));
  // One material serves every ColorCorrection, so the value is set before each pass.
  material->setNumber("_Saturation", saturation);
  drawScreenPass(source, destination, material);
}

void BloomEffect::describe(Class<BloomEffect>& c) {
  c.name("BloomEffect").base<ScreenEffect>();
  c.fields<&BloomEffect::threshold, &BloomEffect::intensity, &BloomEffect::blurSize,
           &BloomEffect::blurIterations>();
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
  c.fields<&OutlineLight::mIsOpen, &OutlineLight::layer, &OutlineLight::color,
           &OutlineLight::intensity, &OutlineLight::blurSize, &OutlineLight::blurIterations>();
  c.methods<&OutlineLight::show, &OutlineLight::hide>();
}

}  // namespace engine
