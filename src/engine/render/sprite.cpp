/*
 * Fills in a sprite's rectangle from its texture, finds the sprites of an atlas by name, and
 * registers both kinds of asset with their file extensions while the program starts. A sprite made
 * without a size has no usable rectangle until onLoaded has run.
 */
#include "engine/render/sprite.h"

#include "engine/content/asset_kind.h"

namespace engine {

Sprite::Sprite(Texture* from, const Rect& part, Vec2 center, float density, Vec4 edges)
    : texture(from), rectangle(part), border(edges), pivot(center), pixelsPerUnit(density) {}

void Sprite::onLoaded() {
  // Both sides have to be missing: a rectangle of 0 x 20 stays as it is.
  bool isWhole = rectangle.width <= 0 && rectangle.height <= 0;
  if (isWhole && texture) {
    rectangle = {0, 0, static_cast<float>(texture->width()), static_cast<float>(texture->height())};
  }
}

Sprite* SpriteAtlas::sprite(std::string_view name) const {
  for (Sprite* sprite : sprites) {
    // Empty entries are skipped, and of two sprites with the same name the first one wins.
    if (sprite && sprite->name() == name) return sprite;
  }
  return nullptr;
}

// --- Description

static const bool knownSprite =
    AssetKind::add({.kind = &classOf<Sprite>, .extensions = {"png", "jpg", "jpeg"}});
static const bool knownAtlas =
    AssetKind::add({.kind = &classOf<SpriteAtlas>, .extensions = {"spriteatlas"}});

void Sprite::describe(Class<Sprite>& c) {
  c.name("Sprite").base<Asset>();
  c.constructor<Texture*, Rect>();
  c.field<&Sprite::texture>();
  c.field<&Sprite::rectangle>();
  c.field<&Sprite::border>();
  c.field<&Sprite::pivot>();
  c.field<&Sprite::pixelsPerUnit>();
}

void SpriteAtlas::describe(Class<SpriteAtlas>& c) {
  c.name("SpriteAtlas").base<Asset>();
  c.field<&SpriteAtlas::sprites>();
  c.method<&SpriteAtlas::sprite>();
}

}  // namespace engine
