/*
 * Builds tweens over a material's values from a getter and a setter of Material. Each public
 * function picks the pair and the value type, and tweenProperty wraps them into a motion.
 */
#include "engine/render/material_tweens.h"

namespace engine {

namespace {

template <auto Get, auto Set, class T>
Ref<Tween> tweenProperty(Material& material, ShaderProperty property, T end, float duration) {
  // The lambdas capture by copy, so naming `material` in them would copy the whole material and
  // tween that copy. Through this Ref they reach the original.
  const Ref<Material> owner = &material;
  auto get = [=] { return std::invoke(Get, *owner, property); };
  auto set = [=](T value) { std::invoke(Set, *owner, property, value); };
  return make<Tween>(std::make_unique<ValueMotion<T>>(get, set, end), duration, &material);
}

}  // namespace

Ref<Tween> tweenNumber(Material& material, ShaderProperty property, float end, float duration) {
  return tweenProperty<&Material::number, &Material::setNumber>(material, property, end, duration);
}

// The getter falls back on the shader's declared color, so a color that was never set can be
// tweened too.
Ref<Tween> tweenColor(Material& material, Color end, float duration, ShaderProperty property) {
  return tweenProperty<&Material::color, &Material::setColor>(material, property, end, duration);
}

Ref<Tween> tweenTextureOffset(Material& material, Vec2 end, float duration,
                              ShaderProperty property) {
  return tweenProperty<&Material::textureOffset, &Material::setTextureOffset>(material, property,
                                                                              end, duration);
}

}  // namespace engine
