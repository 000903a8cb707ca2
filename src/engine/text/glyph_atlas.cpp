/*
 * Packs pictures onto shelves, strips of a fixed height that fill from left to right and are
 * stacked from y = 0. Adding picks a shelf, copies the picture in and widens the span of changed
 * rows. When there is no room, the caller can grow or clear the atlas and add again; clearing
 * makes all earlier places void.
 */
#include "engine/text/glyph_atlas.h"

#include <algorithm>

namespace engine {

namespace {
constexpr int kLargest = 4096;
}

// The lowest shelf that fits without wasting much of its height, else a new one on top.
GlyphAtlas::Shelf* GlyphAtlas::findShelf(int width, int height) {
  Shelf* best = nullptr;
  for (Shelf& shelf : shelves_) {
    // A height of 20 accepts shelves from 20 to 29.
    if (shelf.height < height || shelf.height > height + height / 4 + 4) continue;
    if (shelf.used + width > width_) continue;
    if (!best || shelf.height < best->height) best = &shelf;
  }
  if (best) return best;
  const int top = shelves_.empty() ? 0 : shelves_.back().y + shelves_.back().height;
  if (top + height > height_ || width > width_) return nullptr;
  return &shelves_.emplace_back(Shelf{top, height, 0});
}

std::optional<GlyphAtlas::Place> GlyphAtlas::add(int width, int height, const Bytes& picture) {
  Shelf* shelf = findShelf(width + 2, height + 2);
  if (!shelf) return {};
  const Place place{shelf->used + 1, shelf->y + 1};
  shelf->used += width + 2;
  // After takeChanged the span is {height_, 0}, which min and max turn into just these rows.
  changed_ = {std::min(changed_.begin, place.y), std::max(changed_.end, place.y + height)};
  for (int row = 0; row < height; ++row) {
    std::copy_n(picture.begin() + row * width, width,
                pixels_.begin() + (place.y + row) * width_ + place.x);
  }
  return place;
}

bool GlyphAtlas::grow() {
  if (width_ == kLargest && height_ == kLargest) return false;
  // The sides double in turn: 256 x 256, 512 x 256, 512 x 512. Old shelves gain room at their
  // right ends, or new ones fit above them.
  const int width = height_ < width_ ? width_ : width_ * 2;
  const int height = height_ < width_ ? height_ * 2 : height_;
  Bytes pixels(static_cast<size_t>(width) * height);
  for (int row = 0; row < height_; ++row) {
    std::copy_n(pixels_.begin() + row * width_, width_, pixels.begin() + row * width);
  }
  pixels_.swap(pixels);
  width_ = width;
  height_ = height;
  changed_ = {0, height_};
  return true;
}

void GlyphAtlas::clear() {
  std::fill(pixels_.begin(), pixels_.end(), 0);
  shelves_.clear();
  changed_ = {0, height_};
}

}  // namespace engine
