/*
 * Draws letters on demand into an atlas in memory, one picture for each character, style and size,
 * and copies the atlas to a texture later. A call to glyph looks for a finished picture, else
 * finds a face that has the letter, draws it, makes room in the atlas and notes the font in the
 * shared list of changed ones. The letters reach the texture with updateTextures, which must
 * therefore run before anything is drawn with them. When the atlas grows or is cleared, a version
 * number rises and textureRebuilt tells that earlier texture coordinates no longer hold.
 */
#include "engine/text/font.h"

#include <cmath>

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/content/asset_kind.h"
#include "engine/frame/clock.h"
#include "engine/render/material.h"
#include "engine/render/textures/texture.h"

namespace engine {

constinit Event<Font*> Font::textureRebuilt;

namespace {

std::vector<Ref<Font>> changed;  // with letters that their textures lack

// A letter in one style, and perhaps in one size.
uint64_t keyOf(char32_t character, int style, int size = 0) {
  // A character takes the lowest 21 bits, the style the next two, the size all above. 'A' in style
  // 1 is 65 + 2097152 = 2097217. Without a size the key stays within 23 bits, which is why
  // unitAdvance can narrow it to 32.
  return character | uint64_t(style & 3) << 21 | uint64_t(size) << 23;
}

// Joiners, marks of direction, variation selectors, halves of surrogate pairs.
bool isInvisible(char32_t character) {
  static constexpr std::pair<char32_t, char32_t> ranges[] = {
      {0, 0x1F},        {0x7F, 0x9F},     {0x34F, 0x34F},   {0x61C, 0x61C},
      {0x180B, 0x180F}, {0x200B, 0x200F}, {0x2028, 0x202E}, {0x2060, 0x206F},
      {0xD800, 0xDFFF}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xE0000, 0xE0FFF}};
  return std::any_of(std::begin(ranges), std::end(ranges), [=](auto& range) {
    return character >= range.first && character <= range.second;
  });
}

// For a letter that no font has.
constexpr float kBoxAdvance = 0.6f;
// At 20 pixels the box is 10 wide and 14 high with an edge of 1. No part falls below 1, so that it
// stays visible at tiny sizes.
FontFace::Picture drawBox(float pixels) {
  const auto part = [=](float share) { return std::max(1, static_cast<int>(pixels * share)); };
  const int width = part(0.5f), height = part(0.7f), edge = part(0.06f);
  FontFace::Picture box{part(0.05f), 0, width, height, Bytes(width * height)};
  for (int i = 0; i < width * height; ++i) {
    const int x = i % width, y = i / width;
    const bool isInside = x >= edge && x < width - edge && y >= edge && y < height - edge;
    box.coverage[i] = isInside ? 0 : 255;
  }
  return box;
}

// Together they write most languages.
constexpr const char* kSystemFonts[] = {
    // Of phones.
    "/system/fonts/Roboto-Regular.ttf", "/system/fonts/NotoNaskhArabic-Regular.ttf",
    "/system/fonts/NotoSansThai-Regular.ttf", "/system/fonts/NotoSansHebrew-Regular.ttf",
    "/system/fonts/NotoSansCJK-Regular.ttc",
    // Of desktops.
    "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
    "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
    "/usr/share/fonts/truetype/wqy/wqy-zenhei.ttc"};

std::string region = "SC";

std::vector<Ref<Font>> systemFonts() {
  std::vector<Ref<Font>> found;
  for (const char* path : kSystemFonts) {
    if (!fileExists(path)) continue;
    guarded({}, [&] { found.push_back(make<Font>(openFontFile(path, region))); });
  }
  return found;
}

std::vector<Font*>& all = *new std::vector<Font*>;  // the last fonts go after everything else

}  // namespace

std::vector<Ref<Font>>& Font::fallbacks() {
  // Built at the first call. The constructor of Font must not come here, as it runs while this
  // list is being made.
  static std::vector<Ref<Font>> fonts = systemFonts();
  return fonts;
}

void Font::setRegion(const std::string& wanted) {
  if (std::exchange(region, wanted) == wanted) return;
  fallbacks() = systemFonts();
  // Any font may have cached widths and pictures from a fallback that is now replaced. Counting by
  // index bears that a listener of textureRebuilt creates a font and the list moves in memory.
  for (size_t i = 0; i < all.size(); ++i) all[i]->forgetLetters();
}

// The metrics are read from face_, so face_ has to stay declared before metrics_.
Font::Font(std::unique_ptr<FontFace> face)
    : face_(std::move(face)), metrics_(face_->metrics()), texture_(make<Texture2D>()) {
  texture_->setName("Font Texture");
  texture_->wrap = TextureWrap::Clamp;
  // Gives the texture its format and size before anyone asks for it. No event follows, as both
  // versions are still equal.
  updateTexture();
  all.push_back(this);
}
Font::~Font() { std::erase(all, this); }

void Font::forgetLetters() {
  advances_.clear();
  clearTexture(largestPixels_);
  updateTexture();
}

void Font::clearTexture(float largestPixels) {
  largestPixels_ = largestPixels;
  clearedAt_ = clock().realTime();
  // These places point into the atlas, so both are emptied together. References that draw has
  // returned end here too.
  drawn_.clear();
  atlas_.clear();
  ++textureVersion_;
}

// A font that was never cleared has -INFINITY as its time and so doesn't count.
bool Font::wasJustCleared() const { return clock().realTime() - clearedAt_ < 30; }

std::optional<float> Font::unitAdvance(char32_t character, int style) {
  // A new entry begins as none and stays so for invisible characters, which are thus looked up but
  // once. A letter that no font has gets the width of the box.
  auto [entry, isNew] = advances_.try_emplace(static_cast<char32_t>(keyOf(character, style)));
  if (isNew && !isInvisible(character)) {
    FontFace* face = faceWith(character, style);
    entry->second = face ? face->advance(character, style) : kBoxAdvance;
  }
  return entry->second;
}

// None when no font has the letter.
FontFace* Font::faceWith(char32_t character, int style) const {
  if (face_->advance(character, style)) return face_.get();
  for (Font* font : fallbacks()) {
    if (font && font->face_->advance(character, style)) return font->face_.get();
  }
  return nullptr;
}

std::optional<int> Font::advance(char32_t character, int size, int style) {
  auto unit = unitAdvance(character, style);
  if (!unit) return {};
  // A width of 0.6 at size 16 is 9.6 and becomes 10.
  return static_cast<int>(std::lround(*unit * static_cast<float>(size)));
}

void Font::request(std::string_view text, int size, int style) {
  while (!text.empty()) glyph(takeCharacter(text), static_cast<float>(size), style);
  updateTextures();
}

void Font::updateTextures() {
  for (size_t i = 0; i < all.size(); ++i) {
    Font& font = *all[i];
    // A font that had to draw smaller gets back to full size in steps, such as 64, 128, 256, with
    // a pause between them. Halving and doubling are exact in floats, so the comparison holds.
    if (font.largestPixels_ == kLargestPixels || font.wasJustCleared()) continue;
    // The text that was too much may have gone.
    font.clearTexture(font.largestPixels_ * 2);
    font.updateTexture();
  }
  while (!changed.empty()) {
    // Taken off the list before the update: listeners may ask for new letters meanwhile, which
    // adds fonts to the list, and the loop then handles those as well.
    Ref<Font> font = std::move(changed.back());
    changed.pop_back();
    if (font) font->updateTexture();
  }
}

void Font::updateTexture() {
  const auto [begin, end] = atlas_.takeChanged();
  const bool hasGrown =
      texture_->width() != atlas_.width() || texture_->height() != atlas_.height();
  // Rows can be replaced only in a texture of the same size and format; otherwise the whole
  // picture is set.
  if (hasGrown || texture_->format() != PixelFormat::Alpha8)
    texture_->setPicture({atlas_.width(), atlas_.height(), PixelFormat::Alpha8, atlas_.pixels()});
  else
    texture_->setRows(begin, end, atlas_.pixels());
  // The version is noted before the event, so a listener that leads back here isn't told of the
  // same change twice. Several changes since the last update make one event.
  if (std::exchange(toldVersion_, textureVersion_) != textureVersion_) textureRebuilt(this);
}

Glyph Font::glyph(char32_t character, float pixels, int style) {
  if (pixels <= 0) return {};
  // At a limit of 256, a letter of 512 pixels is drawn at 256 and its box stretched by 2; its
  // place in the texture isn't.
  const float drawnPixels = std::min(pixels, largestPixels_);
  const float stretch = pixels / drawnPixels;
  const Drawn& drawn = draw(character, drawnPixels, style);
  // Read after draw, which may have made the atlas grow.
  const float w = static_cast<float>(atlas_.width()), h = static_cast<float>(atlas_.height());
  const Rect& box = drawn.box;
  return {{box.x * stretch, box.y * stretch, box.width * stretch, box.height * stretch},
          {drawn.x / w, drawn.y / h, drawn.width / w, drawn.height / h}};
}

Texture* Font::texture() { return texture_; }

const Font::Drawn& Font::draw(char32_t character, float pixels, int style) {
  // Sizes are told apart in steps of 1/64 pixel: 12.5 becomes 800.
  const uint64_t key = keyOf(character, style, static_cast<int>(std::lround(pixels * 64)));
  auto found = drawn_.find(key);
  if (found != drawn_.end()) return found->second;

  Drawn drawn{};
  if (unitAdvance(character, style)) {
    FontFace* face = faceWith(character, style);
    const FontFace::Picture picture = face ? face->draw(character, pixels, style) : drawBox(pixels);
    auto& [left, bottom, width, height, coverage] = picture;
    if (width > 0 && height > 0) {
      auto place = atlas_.add(width, height, coverage);
      // Tries again until the letter fits: first the atlas grows, and when it can't, it is
      // cleared. If it is already empty by then, the exception ends the loop.
      while (!place) {
        if (atlas_.grow()) {
          // Coordinates are shares of the atlas size, so growing alone makes those given out
          // before wrong.
          ++textureVersion_;
        } else {
          if (drawn_.empty()) throw std::length_error("a letter is larger than any texture");
          // What is asked for from now on comes back. When that is too much as well, such as a text
          // of many large letters, all are drawn smaller: else every frame would draw them anew.
          clearTexture(wasJustCleared() ? largestPixels_ / 2 : largestPixels_);
        }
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
  // Entered last, since clearing in the loop above would have thrown it out. Letters without a
  // picture get an empty entry, which spares the search next time. The reference outlives later
  // insertions, but not a clearing.
  return drawn_.emplace(key, drawn).first->second;
}

static const bool known = AssetKind::add({.kind = &classOf<Font>,
                                          .extensions = {"ttf", "otf"},
                                          .read = [](AssetFile file) -> AssetKind::Make {
                                            // The content moves into this function and on into the
                                            // font, so it serves for one font.
                                            return [content = std::move(file.content)]() mutable {
                                              return make<Font>(readFontFile(std::move(content)));
                                            };
                                          }});

void Font::describe(Class<Font>& c) {
  c.name("Font").base<Asset>();
  // A pointer to a method doesn't carry its default arguments, so the one for the style is given
  // here.
  c.method<&Font::advance>().defaults({0});
  c.method<&Font::request>().defaults({0});
}

}  // namespace engine
