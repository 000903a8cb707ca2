// Pictures for materials, canvases and cameras.
#pragma once

#include <vector>

#include "engine/base/color.h"
#include "engine/object/asset.h"
#include "engine/object/held_memory.h"
#include "engine/render/textures/picture.h"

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
  Texture();
  friend class GpuTexture;
  // Holds both sides to 1..Picture::kLargestSide, with an error line when that is less.
  void setSize(int width, int height);

  int width_ = 1, height_ = 1;
  HeldMemory pixels_;
  std::unique_ptr<GpuTexture> gpu_;
};

// A picture whose pixels can be read and written. Rows go from the bottom up.
class Texture2D final : public Texture {
 public:
  static void describe(Class<Texture2D>& c);
  explicit Texture2D(int width = 1, int height = 1, PixelFormat format = PixelFormat::Argb32);
  explicit Texture2D(Picture picture);

  PixelFormat format() const { return picture_.format; }

  std::vector<Color> pixels() const;
  // A list of the wrong length is refused with an error line.
  void setPixels(const std::vector<Color>& pixels);
  // What was written shows from now on.
  void apply() { wholeVersion_ = ++version_; }

  // The pixels as they are kept; shown once they have been set.
  const Picture& picture() const;
  void setPicture(Picture picture);
  // Tells where the same picture can be read again, on any thread. The pixels are nowhere but on
  // the graphics card then, as soon as they are there; another context gets them after some frames.
  void setSource(std::function<std::optional<Picture>()> read) { source_ = std::move(read); }
  // Takes over some rows of a picture of the same size and format, and shows them.
  void setRows(int begin, int end, const Bytes& pixels);

  // Takes over picture, size and format of a PNG or JPEG file. False when it is damaged or too
  // large; the texture stays as it is then.
  bool decode(const Bytes& file);
  Bytes encodePng() const { return engine::encodePng(picture()); }
  Bytes encodeJpeg(int quality) const { return engine::encodeJpeg(picture(), quality); }

  void prepareToShow() override;

  // Only noted.
  bool readable = true;
  bool compressed = false;

 private:
  friend class GpuTexture;
  void copyFrom(const Asset& source) override;
  void readAgain();

  mutable Picture picture_;  // without pixels while only the graphics card has them
  std::function<std::optional<Picture>()> source_;  // none once the picture has changed
  int version_ = 1;                                 // grows when the screen has to get pixels again
  int wholeVersion_ = 1;                            // when it was all of them
  int changedBegin_ = 0, changedEnd_ = 0;           // the rows that it lacks since then
};

// 1 x 1, for whoever lacks a texture.
Texture2D* whiteTexture();

}  // namespace engine
