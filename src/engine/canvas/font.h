// Fonts: letters, their sizes, and the texture they are drawn from.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/object/class_info.h"

namespace engine {

class Material;
class Texture;

enum FontStyle { Normal = 0, Bold = 1, Italic = 2 };

// A letter as it lies in the texture. Lengths are pixels, seen from the pen on the base line.
struct Glyph {
  float advance = 0;
  Rect box;  // empty for letters that draw nothing
  Rect uv;
};

// Above and below the base line, for a size of 1.
struct FontMetrics {
  float ascent = 0.8f, descent = 0.2f, lineHeight = 1;
};

// The shapes of a font's letters.
class FontFace {
 public:
  struct Shape {
    float advance = 0;
    int left = 0, bottom = 0, width = 0, height = 0;  // of the picture, in pixels
    Bytes coverage;                                   // its rows from the bottom up, one byte each
  };

  virtual ~FontFace() = default;
  virtual const FontMetrics& metrics() const = 0;
  // For a size of 1, without drawing it; none when the font lacks the letter.
  virtual std::optional<float> advance(char32_t character, int style) = 0;
  virtual Shape draw(char32_t character, float pixels, int style) = 0;
};

class Font final : public Object {
 public:
  static void describe(Class<Font>& c);
  explicit Font(std::unique_ptr<FontFace> face);
  ~Font();

  // From the bytes of a font file. The name is that of the file, without folder and extension.
  // Throws for a damaged one.
  static Ref<Font> read(Bytes file, std::string_view path);

  const FontMetrics& metrics() const { return face_->metrics(); }

  // For a size of 1; none when the font lacks the letter.
  std::optional<float> unitAdvance(char32_t character, int style = Normal);
  // In whole pixels.
  std::optional<int> advance(char32_t character, int size, int style = Normal);

  // Has the letters ready in the texture.
  void request(std::string_view text, int size, int style = Normal);
  // The pointer is valid until the next call; none when the font lacks the letter.
  const Glyph* glyph(char32_t character, float pixels, int style);

  // Its main texture holds the letters.
  Material* material();
  Texture* texture();

  // The letters lie elsewhere in the texture now, or there is a new texture: whoever holds texture
  // coordinates has to ask again.
  static Event<Font*> textureRebuilt;

 private:
  struct Atlas;

  std::unique_ptr<FontFace> face_;
  std::unique_ptr<Atlas> atlas_;
};

}  // namespace engine
