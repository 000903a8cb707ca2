// Light that shines over what lies around it.
#pragma once

#include "engine/render/screen_effect.h"

namespace engine {

struct Glow {
  float threshold = 0;  // darker places don't glow
  float intensity = 1;
  float spread = 1;  // of each blur, in pixels of the picture it blurs
  int levels = 1;    // the first is a quarter of the picture's size, each further one half of that
};

// The passes of a material for it, such as the shader "Glow" brings.
namespace glow_pass {
enum { Bright, Down, Up, Add, Outline };
}

// The glow alone, also as the material's "_BloomTex". To be given back to the pool.
Ref<TargetTexture> blurred(Texture& source, Material& material, const Glow& glow);
// The picture with its glow.
void drawGlow(Texture& source, TargetTexture* destination, Material& material, const Glow& glow);

}  // namespace engine
