// A part of a texture, as canvases show it.
#pragma once

#include "engine/base/geometry.h"
#include "engine/render/textures/texture.h"

namespace engine {

class Sprite final : public Asset {
 public:
  static void describe(Class<Sprite>& c);
  Sprite() = default;
  Sprite(Texture* texture, const Rect& rectangle, Vec2 pivot = Vec2(0.5f),
         float pixelsPerUnit = 100, Vec4 border = Vec4(0));

  void onLoaded() override;

  Ref<Texture> texture;
  Rect rectangle;  // in pixels, from the bottom left; the whole texture when nothing is said
  Vec4 border{0};  // left, bottom, right, top: what keeps its size when the rest is stretched
  Vec2 pivot{0.5f};
  float pixelsPerUnit = 100;
};

// Sprites that belong together, found by name.
class SpriteAtlas final : public Asset {
 public:
  static void describe(Class<SpriteAtlas>& c);

  // None for an unknown name.
  Sprite* sprite(std::string_view name) const;

  std::vector<Ref<Sprite>> sprites;
};

}  // namespace engine
