/*
 * Describes sprites and atlases as assets and prepares sprite files for packing. spreadColors is
 * handed to AssetKind as the pack step for sprites: it decodes the file, gives hidden pixels near
 * visible ones a colour, and encodes the result as PNG. Files it has nothing to change in come
 * back as a plain copy.
 */
#include "engine/render/textures/sprite.h"

#include "engine/content/asset_kind.h"
#include "engine/render/textures/picture.h"

namespace engine {

Sprite::Sprite(Texture* from, const Rect& part, Vec2 center, float density, Vec4 edges)
    : texture(from), rectangle(part), border(edges), pivot(center), pixelsPerUnit(density) {}

void Sprite::onLoaded() {
  // A rectangle with just one side missing isn't taken for the whole texture.
  bool isWhole = rectangle.width <= 0 && rectangle.height <= 0;
  if (isWhole && texture) {
    rectangle = {0, 0, static_cast<float>(texture->width()), static_cast<float>(texture->height())};
  }
}

Sprite* SpriteAtlas::sprite(std::string_view name) const {
  for (Sprite* sprite : sprites) {
    if (sprite && sprite->name() == name) return sprite;
  }
  return nullptr;
}

// --- Description ---

// Sprites are stretched, and their pixels mix with their neighbours: transparent ones take the
// colour of the nearest one that can be seen, or else edges get a rim of what nobody was to see.
static Bytes spreadColors(ByteView file, const std::string&) {
  std::optional<Picture> picture = decodePicture(file);
  // JPEG files decode to Rgb24 and leave here, so they aren't turned into PNG.
  if (!picture || picture->format != PixelFormat::Argb32) return file.copy();
  const int width = picture->width, count = width * picture->height;
  auto* pixels = reinterpret_cast<Color32*>(picture->pixels.data());
  std::vector<bool> isColored(count);
  std::vector<int> edge;
  for (int i = 0; i < count; ++i) {
    if (pixels[i].a == 0) continue;
    isColored[i] = true;
    edge.push_back(i);
  }
  // Every pixel can be seen, so there is nothing to fill.
  if (edge.size() == isColored.size()) return file.copy();

  constexpr int kReach = 8;  // pixels; also for smaller copies
  // Each round goes one pixel further from the last round's edge. A diagonal neighbour takes two
  // rounds, as only the four direct ones are visited.
  for (int step = 0; step < kReach; ++step) {
    std::vector<int> next;
    for (int i : edge) {
      const int x = i % width;
      // At the left and right border a pixel names itself, which is already coloured and gets
      // skipped. Otherwise, at width 4, pixel 4 would colour pixel 3, the far end of another row.
      // The range check does the same for the first and last row.
      for (int to : {x > 0 ? i - 1 : i, x + 1 < width ? i + 1 : i, i - width, i + width}) {
        if (to < 0 || to >= count || isColored[to]) continue;
        // Marked at once, so no pixel is listed twice and the first colour to arrive stays.
        isColored[to] = true;
        // Alpha stays 0: the pixel remains invisible and only lends its colour when pixels are
        // mixed.
        pixels[to] = {pixels[i].r, pixels[i].g, pixels[i].b, 0};
        next.push_back(to);
      }
    }
    edge = std::move(next);
  }
  return encodePng(*picture);
}

static const bool knownSprite = AssetKind::add(
    {.kind = &classOf<Sprite>, .extensions = {"png", "jpg", "jpeg"}, .pack = &spreadColors});
static const bool knownAtlas =
    AssetKind::add({.kind = &classOf<SpriteAtlas>, .extensions = {"spriteatlas"}});

void Sprite::describe(Class<Sprite>& c) {
  c.name("Sprite").base<Asset>();
  c.constructor<Texture*, Rect>();
  c.fields<&Sprite::texture, &Sprite::rectangle, &Sprite::border, &Sprite::pivot,
           &Sprite::pixelsPerUnit>();
}

void SpriteAtlas::describe(Class<SpriteAtlas>& c) {
  c.name("SpriteAtlas").base<Asset>();
  c.field<&SpriteAtlas::sprites>();
  c.method<&SpriteAtlas::sprite>();
}

}  // namespace engine
