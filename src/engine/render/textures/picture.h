// PNG and JPEG files.
#pragma once

#include <functional>
#include <optional>

#include "engine/base/bytes.h"

namespace engine {

enum class PixelFormat { Argb32, Rgb24, Alpha8 };

// Pixels are bytes in the order red, green, blue, alpha, as far as the format has them. Rows go
// from the bottom up.
struct Picture {
  int width = 0, height = 0;
  PixelFormat format = PixelFormat::Argb32;
  Bytes pixels;

  static constexpr int kLargestSide = 8192;
  static int bytesPerPixel(PixelFormat format);
};

// Whether a picture of that many pixels is wanted; asked before it is read.
using WantedPixels = std::function<bool(int64_t)>;
// PNG gives 32 bits, JPEG 24. None for damaged files, and for those with a longer side than
// `kLargestSide` or of a size that isn't wanted. They may come from anywhere: nothing but their
// pixels is unpacked. Any thread may call it.
std::optional<Picture> decodePicture(ByteView file, const WantedPixels& isWanted = {});

// Of another size, which is at least half the old one on either side.
Picture shrunk(const Picture& picture, int width, int height);

Bytes encodePng(const Picture& picture);
// 1..100. The alpha channel is left out.
Bytes encodeJpeg(const Picture& picture, int quality);

}  // namespace engine
