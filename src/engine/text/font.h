// Fonts: the widths of their letters, and the texture from which they are drawn.
#pragma once

#include <cmath>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/object/asset.h"
#include "engine/text/font_face.h"
#include "engine/text/glyph_atlas.h"

namespace engine {

class Texture;
class Texture2D;

// A letter in the texture of its font. The box is in pixels, seen from the pen on the base line;
// that of a letter that draws nothing is empty.
struct Glyph {
  Rect box, uv;
};

// Its name is that of its file, without folder and extension.
class Font final : public Asset {
 public:
  static void describe(Class<Font>& c);
  explicit Font(std::unique_ptr<FontFace> face);
  ~Font();

  const FontMetrics& metrics() const { return metrics_; }

  // Asked in this order for letters that a font lacks; what none of them has is drawn as a box. At
  // first those of the system.
  static std::vector<Ref<Font>>& fallbacks();
  // Chinese letters have shapes of their own in "JP", "KR", "SC" (at first) and "TC", as
  // collections among the system's fonts call them.
  static void setRegion(const std::string& region);

  // The width of a letter at a size of 1; none for what is nothing to see, like joiners and marks
  // of direction.
  std::optional<float> unitAdvance(char32_t character, int style = Normal);
  // In whole pixels, at any size.
  std::optional<int> advance(char32_t character, int size, int style = Normal);

  // Draws the letters into the texture, where they aren't there yet.
  void request(std::string_view text, int size, int style = Normal);
  Glyph glyph(char32_t character, float pixels, int style = Normal);

  Texture* texture();

  // The letters of a font lie at other places of its texture now. Whoever keeps such places has to
  // ask for them again.
  static Event<Font*> textureRebuilt;
  // Grows whenever that happens.
  int textureVersion() const { return textureVersion_; }
  // Puts new letters into the textures and tells of those that moved. A request does it, and the
  // pass that builds the graphics.
  static void updateTextures();

 private:
  // Larger letters are drawn at this size and stretched.
  static constexpr float kLargestPixels = 256;

  struct Drawn {
    Rect box;
    int x, y, width, height;  // in the atlas
  };
  FontFace* faceWith(char32_t character, int style) const;
  const Drawn& draw(char32_t character, float pixels, int style);
  void forgetLetters();
  void clearTexture(float largestPixels);
  bool wasJustCleared() const;
  void updateTexture();

  std::unique_ptr<FontFace> face_;
  FontMetrics metrics_;
  std::unordered_map<char32_t, std::optional<float>> advances_;
  std::unordered_map<uint64_t, Drawn> drawn_;
  GlyphAtlas atlas_;
  int textureVersion_ = 0, toldVersion_ = 0;
  Ref<Texture2D> texture_;
  float largestPixels_ = kLargestPixels;
  double clearedAt_ = -INFINITY;
};

}  // namespace engine
