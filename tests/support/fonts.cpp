/*
 * Makes a font whose face computes its measures and pictures, and one that is read from a file
 * among the system's fonts.
 */
#include "support/fonts.h"

#include <filesystem>

#include "engine/base/files.h"

using namespace engine;

namespace {

class FixedFace final : public FontFace {
 public:
  // Measures are for size 1, like the 1 that advance() answers; draw() alone works in pixels.
  FontMetrics metrics() const override { return {1, 0, 1}; }
  std::optional<float> advance(char32_t character, int) override {
    if (character >= 0xD800 && character < 0xE000) return {};
    return 1;
  }
  Picture draw(char32_t, float pixels, int) override {
    const int side = static_cast<int>(pixels);
    // One byte for each pixel. Fractions are cut off: 12.7 pixels give a box of 12 by 12, with 144
    // bytes.
    return {0, 0, side, side, Bytes(side * side, 255)};
  }
};

}  // namespace

Ref<Font> makeFixedFont(const std::string& name) {
  auto font = make<Font>(std::make_unique<FixedFace>());
  font->setName(name);
  return font;
}

Ref<Font> loadRealFont() {
  const std::string wanted = "DejaVuSans.ttf";
  // The first file of that name wins. If the folder itself is missing, the iterator throws its own
  // error before the one below is reached.
  for (auto& file : std::filesystem::recursive_directory_iterator("/usr/share/fonts")) {
    if (file.path().filename() != wanted) continue;
    auto font = make<Font>(readFontFile(readBytes(file.path())));
    font->setName("DejaVuSans");
    return font;
  }
  throw std::runtime_error(wanted + " isn't installed; see tools/packages");
}
