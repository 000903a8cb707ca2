/*
 * Keeps a picture's pixels in main memory and tells the graphics side, through version numbers,
 * when they have to be sent again. New pixels come in through setPicture, setPixels or setRows,
 * and each of them drops the source, because what could be read again no longer matches. While a
 * source is set, the pixels may be missing here; picture() then reads them on the spot, and
 * readAgain() does so on a worker. After setPixels the caller has to call apply(), which the other
 * two don't need.
 */
#include "engine/render/textures/texture.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/content/asset_kind.h"
#include "engine/frame/workers.h"
#include "engine/render/gpu.h"

namespace engine {

// Both are defined here and not in the header, because gpu_ can only be deleted where GpuTexture
// is a complete type.
Texture::Texture() = default;
Texture::~Texture() = default;

// Zero and negative sides become 1 without a word, since only a side that shrinks is logged.
void Texture::setSize(int width, int height) {
  width_ = std::clamp(width, 1, Picture::kLargestSide);
  height_ = std::clamp(height, 1, Picture::kLargestSide);
  if (width_ < width || height_ < height) {
    log::error(fmt::format("a texture of {} x {} is too large: it gets {} x {}", width, height,
                           width_, height_));
  }
}

// --- Texture2D ---

Texture2D::Texture2D(int width, int height, PixelFormat format) {
  // Runs first, so that the memory below is asked for with the limited size. The size_t keeps the
  // product from overflowing an int.
  setSize(width, height);
  const size_t size = size_t(width_) * height_ * Picture::bytesPerPixel(format);
  setPicture({width_, height_, format, Bytes(size)});
}

Texture2D::Texture2D(Picture picture) { setPicture(std::move(picture)); }

// Fills the mutable picture_ on the calling thread, so the first call can be slow. A source that
// gives nothing makes value() throw.
const Picture& Texture2D::picture() const {
  if (source_ && picture_.pixels.empty()) picture_ = source_().value();
  return picture_;
}

// The worker gets its own copy of the source and writes into the shared optional, so it doesn't
// touch the texture itself.
void Texture2D::readAgain() {
  auto picture = std::make_shared<std::optional<Picture>>();
  slowWorkers().runThen(
      [read = source_, picture] {
        *picture = read();
        return picture->has_value();
      },
      [self = Ref<Texture2D>(this), picture](bool isRead) {
        // The texture may have died meanwhile, or been given another picture. The missing source
        // shows the latter, and the old picture must not replace the new one.
        if (!self || !isRead || !self->source_) return;
        self->picture_ = std::move(**picture);
        self->apply();
      });
}

void Texture2D::setPicture(Picture picture) {
  source_ = nullptr;
  picture_ = std::move(picture);
  width_ = picture_.width;
  height_ = picture_.height;
  pixels_.set(static_cast<int64_t>(picture_.pixels.size()));
  apply();
}

void Texture2D::setRows(int begin, int end, const Bytes& pixels) {
  if (begin >= end) return;
  // Bytes in a row. picture() has to run while the source is still set, or there would be no
  // pixels to write the rows into.
  const size_t row = picture().pixels.size() / height_;
  source_ = nullptr;
  // The given pixels are those of the whole picture, so the same offsets count on both sides.
  std::copy(pixels.begin() + begin * row, pixels.begin() + end * row,
            picture_.pixels.begin() + begin * row);
  // Equal ends mean that no rows are waiting. Otherwise the range grows to cover both: rows 2 to 4
  // and then 10 to 12 give 2 to 12.
  const bool isFirst = changedBegin_ == changedEnd_;
  changedBegin_ = isFirst ? begin : std::min(begin, changedBegin_);
  changedEnd_ = std::max(end, changedEnd_);
  ++version_;
}

std::vector<Color> Texture2D::pixels() const {
  std::vector<Color> pixels(size_t(width_) * height_);
  const uint8_t* from = picture().pixels.data();
  for (Color& pixel : pixels) {
    // Alpha8 has one byte per pixel and comes out as white with that alpha; Rgb24 has three and
    // comes out opaque.
    if (format() == PixelFormat::Alpha8) {
      pixel = {1, 1, 1, *from++ / 255.f};
      continue;
    }
    pixel = {from[0] / 255.f, from[1] / 255.f, from[2] / 255.f, 1};
    from += 3;
    if (format() == PixelFormat::Argb32) pixel.a = *from++ / 255.f;
  }
  return pixels;
}

void Texture2D::setPixels(const std::vector<Color>& pixels) {
  if (pixels.size() != size_t(width_) * height_) {
    log::error("a texture of " + std::to_string(width_) + " x " + std::to_string(height_) +
                   " can't take " + std::to_string(pixels.size()) + " pixels",
               this);
    return;
  }
  source_ = nullptr;
  // The pixels may be missing here while there is a source. They needn't be read first, as every
  // byte is written below.
  picture_.pixels.resize(pixels.size() * Picture::bytesPerPixel(format()));
  uint8_t* to = picture_.pixels.data();
  for (const Color& pixel : pixels) {
    Color32 bytes = toColor32(pixel);
    if (format() != PixelFormat::Alpha8) {
      *to++ = bytes.r;
      *to++ = bytes.g;
      *to++ = bytes.b;
    }
    if (format() != PixelFormat::Rgb24) *to++ = bytes.a;
  }
}

bool Texture2D::decode(const Bytes& file) {
  auto picture = decodePicture(file);
  if (picture) setPicture(std::move(*picture));
  // Still true after the move: an optional that was moved from keeps holding a value.
  return picture.has_value();
}

void Texture2D::prepareToShow() {
  // gpuContext is 0 while no window is open.
  if (gpuContext) GpuTexture::of(*this);
}

void Texture2D::copyFrom(const Asset& source) {
  // The source must be a Texture2D. Going through picture() reads its pixels if they are missing,
  // and the copy starts without a source of its own.
  setPicture(static_cast<const Texture2D&>(source).picture());
}

Texture2D* whiteTexture() {
  static Ref<Texture2D> texture;
  // Asked on each call, because a Ref reads none once its texture is destroyed; a new one is made
  // then.
  if (!texture) {
    texture = make<Texture2D>(1, 1);
    texture->setPixels({kWhite});
    texture->apply();
  }
  return texture;
}

// --- Description ---

static const bool known = AssetKind::add({.kind = &classOf<Texture>,
                                          .extensions = {"png", "jpg", "jpeg"},
                                          .read = [](AssetFile file) -> AssetKind::Make {
                                            // Decoding is done while reading, so a damaged file
                                            // fails here, and the function returned below only has
                                            // to make the object.
                                            auto picture = decodePicture(file.content);
                                            if (!picture)
                                              throw std::runtime_error("it is no picture");
                                            // Mutable because the picture is moved out, which
                                            // makes it good for one call.
                                            return [picture = std::move(*picture)]() mutable {
                                              return make<Texture2D>(std::move(picture));
                                            };
                                          }});

static const Enumeration wraps(
    "TextureWrap", constants<TextureWrap::Repeat, TextureWrap::Clamp, TextureWrap::Mirror>);
static const Enumeration filters(
    "TextureFilter",
    constants<TextureFilter::Point, TextureFilter::Bilinear, TextureFilter::Trilinear>);
static const Enumeration formats(
    "PixelFormat", constants<PixelFormat::Argb32, PixelFormat::Rgb24, PixelFormat::Alpha8>);

void Texture::describe(Class<Texture>& c) {
  c.name("Texture").base<Asset>();
  c.property<&Texture::width>();
  c.property<&Texture::height>();
  c.fields<&Texture::wrap, &Texture::filter, &Texture::anisotropy>();
}

void Texture2D::describe(Class<Texture2D>& c) {
  c.name("Texture2D").base<Texture>();
  // Default arguments are no part of a C++ signature, so the form without a format is listed too.
  c.constructor<int, int>();
  c.constructor<int, int, PixelFormat>();
  c.property<&Texture2D::format>();
  c.property<&Texture2D::pixels, &Texture2D::setPixels>();
  c.methods<&Texture2D::apply, &Texture2D::decode, &Texture2D::encodePng>();
  c.method<&Texture2D::encodeJpeg>().defaults({75});
  c.fields<&Texture2D::readable, &Texture2D::compressed>();
}

}  // namespace engine
