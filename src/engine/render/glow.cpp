/*
 * Takes the bright parts of a picture, blurs them through ever smaller targets and back up, and
 * adds the result to the picture. Each pass reads the target of the one before, which then returns
 * to the pool. The last one stays in the material as "_BloomTex", so it may go back only after the
 * pass that uses it.
 */
#include "engine/render/glow.h"

namespace engine {

static PixelFormat formatOf(Texture& texture) {
  auto* target = cast<TargetTexture>(&texture);
  return target ? target->format() : PixelFormat::Argb32;
}

Ref<TargetTexture> blurred(Texture& source, Material& material, const Glow& glow) {
  material.setNumber("_Spread", glow.spread);
  material.setNumber("_BloomIntensity", glow.intensity);
  material.setVector("_ThresholdParams", {1, -glow.threshold, 0, 0});

  auto draw = [&](Texture& from, int width, int height, int pass) {
    Ref<TargetTexture> next = TargetPool::take(width, height, 0, formatOf(source));
    next->discard();
    drawScreenPass(from, next, &material, pass);
    return next;
  };
  Ref<TargetTexture> current = draw(source, std::max(source.width() / 4, 1),
                                    std::max(source.height() / 4, 1), glow_pass::Bright);
  auto goOn = [&](int width, int height, int pass) {
    // The draw runs before the exchange, so the old target is given back only once it has been
    // read.
    TargetPool::giveBack(std::exchange(current, draw(*current, width, height, pass)));
  };
  // One pixel can't be halved.
  int halvings = 0;
  // 1920 x 1080 with 4 levels goes 480 x 270, 240 x 135, 120 x 67, 60 x 33, then up to 480 x 264,
  // as halves are rounded down.
  for (; halvings + 1 < glow.levels && std::min(current->width(), current->height()) > 1;
       ++halvings) {
    goOn(current->width() / 2, current->height() / 2, glow_pass::Down);
  }
  for (; halvings > 0; --halvings) {
    goOn(current->width() * 2, current->height() * 2, glow_pass::Up);
  }
  material.setTexture("_BloomTex", current);
  return current;
}

void drawGlow(Texture& source, TargetTexture* destination, Material& material, const Glow& glow) {
  Ref<TargetTexture> light = blurred(source, material, glow);
  drawScreenPass(source, destination, &material, glow_pass::Add);
  TargetPool::giveBack(light);
}

}  // namespace engine
