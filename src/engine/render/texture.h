// Pictures for materials, canvases and cameras.
#pragma once

#include <string>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/color.h"
#include "engine/object/asset.h"

namespace engine {

class GpuTexture;

enum class TextureWrap { Repeat, Clamp, Mirror };
enum class TextureFilter { Point, Bilinear, Trilinear };

// Only asset textures carry a name, and those of the pool: who cleans up goes by that. Everything
// about a texture works without a screen; the pixels go there when it is first drawn.
class Texture : public Asset {
 public:
  static void describe(Class<Texture>& c);
  ~Texture();

  int width() const { return width_; }
  int height() const { return height_; }

  TextureWrap wrap = TextureWrap::Repeat;
  TextureFilter filter = TextureFilter::Bilinear;
  int anisotropy = 1;

 protected:
  Texture() = default;
  friend class GpuTexture;

  int width_ = 1, height_ = 1;
  std::unique_ptr<GpuTexture> gpu_;
};

enum class PixelFormat { Argb32, Rgb24, Alpha8 };
int bytesPerPixel(PixelFormat format);

// A picture whose pixels can be read and written. Rows go from the bottom up.
class Texture2D final : public Texture {
 public:
  static void describe(Class<Texture2D>& c);
  Texture2D(int width, int height, PixelFormat format = PixelFormat::Argb32);

  PixelFormat format() const { return format_; }

  std::vector<Color> pixels() const;
  // A list of the wrong length is refused with an error line.
  void setPixels(const std::vector<Color>& pixels);
  // What was written shows from now on.
  void apply() { ++version_; }

  // The same as bytes: red, green, blue and alpha, as far as the format has them.
  const Bytes& data() const { return data_; }
  void setData(Bytes data);

  // Takes over picture, size and format: PNG gives 32 bits, JPEG 24. Damaged or oversized data:
  // false, and the texture stays as it is.
  bool decode(ByteView file);
  Bytes encodePng() const;
  Bytes encodeJpeg(int quality = 75) const;  // 1..100

  // Requests that are only noted: the pixels are kept, so that they can be sent to the screen
  // again.
  bool readable = true;
  bool compressed = false;

 private:
  friend class GpuTexture;
  PixelFormat format_;
  Bytes data_;
  int version_ = 1;  // grows when the screen has to get the pixels again
};

// 1 x 1, for whoever lacks a texture.
Texture2D* whiteTexture();

}  // namespace engine
