// The shapes of a font's letters.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"

namespace engine {

enum FontStyle { Normal = 0, Bold = 1, Italic = 2 };

// Above and below the base line, for a size of 1.
struct FontMetrics {
  float ascent = 0.8f, descent = 0.2f, lineHeight = 1;
};

class FontFace {
 public:
  // A letter as a picture, in pixels, seen from the pen on the base line.
  struct Picture {
    int left = 0, bottom = 0, width = 0, height = 0;
    Bytes coverage;  // one byte for a pixel, rows from the bottom up
  };

  virtual ~FontFace() = default;
  virtual FontMetrics metrics() const = 0;
  // For a size of 1; none when the font lacks the letter.
  virtual std::optional<float> advance(char32_t character, int style) = 0;
  virtual Picture draw(char32_t character, float pixels, int style) = 0;
};

// From a TrueType or OpenType file. Throws for a damaged one.
std::unique_ptr<FontFace> readFontFile(Bytes file);
// The same without holding the whole file. Of a collection, the face whose family's name ends with
// that word, else the first one: "Noto Sans CJK TC".
std::unique_ptr<FontFace> openFontFile(const std::string& path, std::string_view word = "");

}  // namespace engine
