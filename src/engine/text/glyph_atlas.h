// Puts the pictures of letters beside one another into one big picture.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "engine/base/bytes.h"

namespace engine {

class GlyphAtlas {
 public:
  struct Place {
    int x, y;
  };

  // Copies a picture in, one byte for a pixel, with a free pixel around it. None when there is no
  // room left.
  std::optional<Place> add(int width, int height, const Bytes& picture);

  // Doubles the room; what is there keeps its place. False at the largest size.
  bool grow();
  void clear();

  int width() const { return width_; }
  int height() const { return height_; }
  const Bytes& pixels() const { return pixels_; }  // rows from the bottom up

  // The rows that have changed since it was asked last.
  struct Rows {
    int begin = 0, end = 0;
  };
  Rows takeChanged() { return std::exchange(changed_, {height_, 0}); }

 private:
  struct Shelf {
    int y, height, used;
  };
  Shelf* findShelf(int width, int height);

  int width_ = 256, height_ = 256;
  Bytes pixels_ = Bytes(width_ * height_);
  std::vector<Shelf> shelves_;
  Rows changed_{0, height_};
};

}  // namespace engine
