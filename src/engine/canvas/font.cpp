/*
 * Draws letters when they are first asked for, packs them into an atlas and hands out their boxes
 * and texture coordinates. glyph() changes only the atlas in memory and notes the font in a list;
 * updateTextures() brings the textures of the noted fonts up to date. If the atlas grew or was
 * emptied, textureRebuilt then says that coordinates handed out earlier no longer hold.
 */
#include "engine/canvas/font.h"

#include <cmath>

#include "engine/base/text.h"
#include "engine/content/asset_kind.h"
#include "engine/render/material.h"
#include "engine/render/texture.h"

namespace engine {

constinit Event<Font*> Font::textureRebuilt;

namespace {

std::vector<Ref<Font>> changed;  // with letters that their textures lack

// Larger letters are drawn at this size and stretched.
constexpr float kLargestPixels = 256;

// A letter in one style, and perhaps in one size.
uint64_t keyOf(char32_t character, int style, int size = 0) {
  // The character takes the lower 21 bits, enough for all of Unicode, the style the next two, the
  // size the rest. An A in style 1 without a size gives 0x200041, so such keys fit into the 32
  // bits that unitAdvance() uses.
  return character | uint64_t(style & 3) << 21 | uint64_t(size) << 23;
}

}  // namespace

Font::Font(std::unique_ptr<FontFace> face)
    : face_(std::move(face)), metrics_(face_->metrics()), texture_(make<Texture2D>()) {
  texture_->setName("Font Texture");
  texture_->wrap = TextureWrap::Clamp;
  updateTexture();
}
Font::~Font() = default;

std::optional<float> Font::unitAdvance(char32_t character, int style) {
  auto [entry, isNew] = advances_.try_emplace(static_cast<char32_t>(keyOf(character, style)));
  // A letter that the face lacks is remembered as none, so the face isn't asked again.
  if (isNew) entry->second = face_->advance(character, style);
  return entry->second;
}

std::optional<int> Font::advance(char32_t character, int size, int style) {
  auto unit = unitAdvance(character, style);
  if (!unit) return {};
  // In whole pixels: 0.53 at size 20 is 10.6 and becomes 11.
  return static_cast<int>(std::lround(*unit * static_cast<float>(size)));
}

void Font::request(std::string_view text, int size, int style) {
  while (!text.empty()) glyph(takeCharacter(text), static_cast<float>(size), style);
  updateTextures();
}

void Font::updateTextures() {
  while (!changed.empty()) {
    Ref<Font> font = std::move(changed.back());
    // Taken off the list before the update, because a listener of textureRebuilt may ask for new
    // letters and put the font on it again; the loop then gets to it once more.
    changed.pop_back();
    if (font) font->updateTexture();
  }
}

void Font::updateTexture() {
  texture_->setPicture({atlas_.width(), atlas_.height(), PixelFormat::Alpha8, atlas_.pixels()});
  if (std::exchange(toldVersion_, textureVersion_) != textureVersion_) textureRebuilt(this);
}

Glyph Font::glyph(char32_t character, float pixels, int style) {
  if (pixels <= 0) return {};
  const float drawnPixels = std::min(pixels, kLargestPixels);
  // A letter of 512 pixels is drawn at 256 with a stretch of 2, which doubles its box but not its
  // part of the texture.
  const float stretch = pixels / drawnPixels;
  const Drawn& drawn = draw(character, drawnPixels, style);
  // Read after draw(), which may have made the atlas larger.
  const float w = static_cast<float>(atlas_.width()), h = static_cast<float>(atlas_.height());
  const Rect& box = drawn.box;
  return {{box.x * stretch, box.y * stretch, box.width * stretch, box.height * stretch},
          {drawn.x / w, drawn.y / h, drawn.width / w, drawn.height / h}};
}

Texture* Font::texture() { return texture_; }

Material* Font::material() {
  if (!material_) material_ = make<Material>(Shader::find("UI/Default"));
  material_->setMainTexture(texture());
  return material_;
}

const Font::Drawn& Font::draw(char32_t character, float pixels, int style) {
  // Sizes are told apart in steps of 1/64 pixel: 12 gives 768 and 12.5 gives 800, while 12.005
  // shares the picture of 12.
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
        if (!atlas_.grow()) {
          if (drawn_.empty()) throw std::length_error("a letter is larger than any texture");
          // Only what is asked for from now on comes back.
          atlas_.clear();
          drawn_.clear();
        }
        // Growing changes what the coordinates are divided by, and emptying gives the places to
        // other letters, so both count as a new version.
        ++textureVersion_;
        place = atlas_.add(width, height, coverage);
      }
      if (std::find(changed.begin(), changed.end(), this) == changed.end()) {
        changed.emplace_back(this);
      }
      drawn = {{float(left), float(bottom), float(width), float(height)},
               place->x,
               place->y,
               width,
               height};
    }
  }
  // Letters without a picture, such as a space, are kept as an empty entry too and not tried
  // again.
  return drawn_.emplace(key, drawn).first->second;
}

static const bool known = AssetKind::add({.kind = &classOf<Font>,
                                          .extensions = {"ttf", "otf"},
                                          .read = [](AssetFile file) -> AssetKind::Make {
                                            // Reading only takes over the bytes; the font is made
                                            // from them when the returned function is called.
                                            return [content = std::move(file.content)] {
                                              return make<Font>(readFontFile(content));
                                            };
                                          }});

void Font::describe(Class<Font>& c) {
  c.name("Font").base<Asset>();
  c.method<&Font::advance>().defaults({0});
  c.method<&Font::request>().defaults({0});
}

}  // namespace engine
