// Works on the pixels of textures.
#pragma once

#include "engine/render/textures/texture.h"

namespace kvrn {

using namespace engine;

class CTextureUtility {
 public:
  // The foreground over the background, and `alpha` as it is.
  static Color32 AlphaBlend(Color32 foreground, Color32 background, uint8_t alpha);

  // Colours a mask of greys: dark pixels get the foreground, light ones become the transparent
  // background. Colours are 0xBBGGRR. False for a texture without 8 bits for each of four channels.
  static bool DisturbCaptchaImage(Texture2D& texture, uint32_t foreground, uint32_t background);

  // Moves the alpha channel into a new texture; the old one keeps its colours and is transparent.
  // What was written shows once the caller applies it.
  static Ref<Texture2D> SplitToRGBAndAlpha(Texture2D& texture);
};

}  // namespace kvrn
