/*
 * Mixes colours in whole numbers and rewrites the pixels of textures with the result.
 * DisturbCaptchaImage uses AlphaBlend for each pixel, and SplitToRGBAndAlpha works on a copy of
 * the pixels that it writes back.
 */
#include "ui/manager/texture_utility.h"

namespace kvrn {

Color32 CTextureUtility::AlphaBlend(Color32 foreground, Color32 background, uint8_t alpha) {
  auto blend = [alpha](int front, int back) {
    // The division cuts off the fraction. With alpha 51, front 200 and back 100 this is (10200 +
    // 20400) / 255 = 120.
    return static_cast<uint8_t>((alpha * front + (255 - alpha) * back) / 255);
  };
  return {blend(foreground.r, background.r), blend(foreground.g, background.g),
          blend(foreground.b, background.b), alpha};
}

bool CTextureUtility::DisturbCaptchaImage(Texture2D& texture, uint32_t foreground,
                                          uint32_t background) {
  if (texture.format() != PixelFormat::Argb32) return false;
  auto unpacked = [](uint32_t color) {
    return Color32{static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8),
                   static_cast<uint8_t>(color >> 16)};
  };
  const Color32 front = unpacked(foreground), back = unpacked(background);
  Picture picture = texture.picture();
  for (size_t i = 0; i < picture.pixels.size(); i += 4) {
    // The first byte of each four serves as the grey: 0 gives alpha 255 and the pure foreground,
    // 255 gives alpha 0 and the background.
    Color32 pixel = AlphaBlend(front, back, 255 - picture.pixels[i]);
    std::memcpy(&picture.pixels[i], &pixel, 4);
  }
  texture.setPicture(std::move(picture));
  return true;
}

Ref<Texture2D> CTextureUtility::SplitToRGBAndAlpha(Texture2D& texture) {
  auto alpha = make<Texture2D>(texture.width(), texture.height(), PixelFormat::Alpha8);
  auto pixels = texture.pixels();
  // Must come before the loop, which sets the alpha in this same list to 0.
  alpha->setPixels(pixels);
  for (Color& pixel : pixels) pixel.a = 0;
  texture.setPixels(pixels);
  return alpha;
}

}  // namespace kvrn
