#include "engine/canvas/font.h"

#include <cmath>

#include "engine/base/text.h"

namespace engine {

Event<Font*> Font::textureRebuilt;

namespace {

std::vector<Ref<Font>> rebuilt;  // not told yet

// Larger letters are drawn at this size and stretched.
constexpr float kLargestPixels = 256;

// A letter in one style, and perhaps in one size.
uint64_t keyOf(char32_t character, int style, int size = 0) {
  return character | uint64_t(style & 3) << 21 | uint64_t(size) << 23;
}

}  // namespace

Font::Font(std::unique_ptr<FontFace> face) : face_(std::move(face)), metrics_(face_->metrics()) {}
Font::~Font() = default;

std::optional<float> Font::unitAdvance(char32_t character, int style) {
  auto [entry, isNew] = advances_.try_emplace(static_cast<char32_t>(keyOf(character, style)));
  if (isNew) entry->second = face_->advance(character, style);
  return entry->second;
}

std::optional<int> Font::advance(char32_t character, int size, int style) {
  auto unit = unitAdvance(character, style);
  if (!unit) return {};
  return static_cast<int>(std::lround(*unit * static_cast<float>(size)));
}

void Font::request(std::string_view text, int size, int style) {
  while (!text.empty()) glyph(takeCharacter(text), static_cast<float>(size), style);
  tellRebuilt();
}

void Font::tellRebuilt() {
  while (!rebuilt.empty()) {
    Ref<Font> font = std::move(rebuilt.back());
    rebuilt.pop_back();
    if (font) textureRebuilt(font);
  }
}

Glyph Font::glyph(char32_t character, float pixels, int style) {
  const float drawnPixels = std::min(pixels, kLargestPixels);
  const float stretch = pixels / drawnPixels;
  const Drawn& drawn = draw(character, drawnPixels, style);
  const float w = static_cast<float>(atlas_.width()), h = static_cast<float>(atlas_.height());
  const Rect& box = drawn.box;
  return {{box.x * stretch, box.y * stretch, box.width * stretch, box.height * stretch},
          {drawn.x / w, drawn.y / h, drawn.width / w, drawn.height / h}};
}

const Font::Drawn& Font::draw(char32_t character, float pixels, int style) {
  const uint64_t key = keyOf(character, style, static_cast<int>(std::lround(pixels * 64)));
  auto found = drawn_.find(key);
  if (found != drawn_.end()) return found->second;

  Drawn drawn{};
  if (unitAdvance(character, style)) {
    const FontFace::Picture picture = face_->draw(character, pixels, style);
    auto& [left, bottom, width, height, coverage] = picture;
    if (width > 0 && height > 0) {
      auto place = atlas_.add(width, height, coverage);
      while (!place) {
        // With no way to grow, only what is asked for from now on comes back.
        if (!atlas_.grow()) {
          atlas_.clear();
          drawn_.clear();
        }
        ++textureVersion_;
        if (std::find(rebuilt.begin(), rebuilt.end(), this) == rebuilt.end()) {
          rebuilt.emplace_back(this);
        }
        place = atlas_.add(width, height, coverage);
      }
      atlasChanged_ = true;
      drawn = {{float(left), float(bottom), float(width), float(height)},
               place->x,
               place->y,
               width,
               height};
    }
  }
  return drawn_.emplace(key, drawn).first->second;
}

void Font::describe(Class<Font>& c) {
  c.name("Font").base<Asset>();
  c.method<&Font::advance>("advance").defaults({0});
  c.method<&Font::request>("request").defaults({0});
}

}  // namespace engine
