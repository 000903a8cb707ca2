// Tweens of a material's values, for everybody who uses it.
#pragma once

#include "engine/frame/tween.h"
#include "engine/render/material.h"

namespace engine {

Ref<Tween> tweenNumber(Material& material, ShaderProperty property, float end, float duration);
Ref<Tween> tweenColor(Material& material, Color end, float duration,
                      ShaderProperty property = "_Color");
Ref<Tween> tweenTextureOffset(Material& material, Vec2 end, float duration,
                              ShaderProperty property = "_MainTex");

}  // namespace engine
