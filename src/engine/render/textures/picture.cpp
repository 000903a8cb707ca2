#include "engine/render/textures/picture.h"

#include <png.h>
#include <zlib.h>

#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <stdexcept>
#include <utility>

// These need <cstdio> before them.
#include <jerror.h>
#include <jpeglib.h>

namespace engine {

namespace {

// Ordinary files have ten. Each one goes over the whole picture, however few bytes it takes.
constexpr int kMostScans = 100;

bool isAllowed(unsigned width, unsigned height, int64_t mostPixels) {
  return width && height && std::max(width, height) <= Picture::kLargestSide &&
         int64_t{width} * height <= mostPixels;
}

int pngFormat(PixelFormat format) {
  switch (format) {
    case PixelFormat::Argb32:
      return PNG_FORMAT_RGBA;
    case PixelFormat::Rgb24:
      return PNG_FORMAT_RGB;
    case PixelFormat::Alpha8:
      return PNG_FORMAT_GRAY;
  }
  return 0;
}

// A PNG file is a list of chunks: length, name, content, check sum.
template <class Use>
void eachChunk(ByteView file, Use use) {
  constexpr size_t kFrame = 12;
  for (size_t place = 8; place + kFrame <= file.size();) {
    const uint8_t* at = file.data() + place;
    const size_t length = size_t{at[0]} << 24 | at[1] << 16 | at[2] << 8 | at[3];
    const ByteView chunk = file.subspan(place, std::min(length + kFrame, file.size() - place));
    use(chunk.text().substr(4, 4), chunk);
    place += chunk.size();
  }
}

// The library would unpack them all: a file of some megabytes can hold gigabytes of texts.
Bytes withoutTexts(ByteView file) {
  Bytes rest = ByteView(file.first(std::min<size_t>(file.size(), 8))).copy();
  eachChunk(file, [&](std::string_view name, ByteView chunk) {
    if (!name.ends_with("Xt")) rest.insert(rest.end(), chunk.begin(), chunk.end());
  });
  return rest;
}

// Whether the pixels end with the picture. The library would unpack what follows them as well,
// which may take minutes.
bool endsInTime(ByteView file, size_t width, size_t height) {
  const size_t most = (8 * width + 16) * height + (1 << 16);  // 16 bits for each of four colours
  z_stream stream{};
  int result = inflateInit(&stream);
  Bytes part(1 << 16);
  eachChunk(file, [&](std::string_view name, ByteView chunk) {
    if (name != "IDAT") return;
    stream.next_in = const_cast<uint8_t*>(chunk.data()) + 8;
    stream.avail_in = static_cast<unsigned>(chunk.size() - 12);
    while (result == Z_OK && stream.avail_in > 0 && stream.total_out <= most) {
      stream.next_out = part.data();
      stream.avail_out = static_cast<unsigned>(part.size());
      result = inflate(&stream, Z_NO_FLUSH);
    }
  });
  inflateEnd(&stream);
  return stream.total_out <= most;
}

std::optional<Picture> decodePng(ByteView given, int64_t mostPixels) {
  const Bytes file = withoutTexts(given);
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return std::nullopt;
  // Without a limit it is the game's own, and windows wait for it.
  const bool isFromOutside = mostPixels < INT64_MAX;
  if (!isAllowed(image.width, image.height, mostPixels) ||
      (isFromOutside && !endsInTime(file, image.width, image.height))) {
    png_image_free(&image);
    return std::nullopt;
  }
  image.format = PNG_FORMAT_RGBA;
  image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // else 16 bits without a gamma count as linear
  Picture picture{static_cast<int>(image.width), static_cast<int>(image.height)};
  picture.pixels.resize(size_t{4} * image.width * image.height);
  // A negative row length turns the picture upside down.
  int rowLength = -static_cast<int>(4 * image.width);
  if (!png_image_finish_read(&image, nullptr, picture.pixels.data(), rowLength, nullptr)) {
    return std::nullopt;
  }
  return picture;
}

// The library leaves by a jump, over which no object with a destructor may live.
struct JpegErrors : jpeg_error_mgr {
  std::jmp_buf leave;
  JpegErrors() {
    jpeg_std_error(this);
    error_exit = [](j_common_ptr info) {
      std::longjmp(static_cast<JpegErrors*>(info->err)->leave, 1);
    };
    emit_message = [](j_common_ptr info, int) {
      // It would fill up a picture that ends too soon.
      if (info->err->msg_code == JWRN_JPEG_EOF) info->err->error_exit(info);
    };
    output_message = [](j_common_ptr) {};
  }
};

uint8_t* rowOf(Picture& picture, unsigned fromTop) {
  size_t length = size_t(picture.width) * Picture::bytesPerPixel(picture.format);
  return picture.pixels.data() + (picture.height - 1 - fromTop) * length;
}

// Ends the reading of a file that goes over its picture without end.
struct JpegScans : jpeg_progress_mgr {
  JpegScans() : jpeg_progress_mgr{} {
    progress_monitor = [](j_common_ptr info) {
      if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > kMostScans)
        info->err->error_exit(info);
    };
  }
};

bool readJpeg(ByteView file, int64_t mostPixels, Picture& picture, Bytes& inks) {
  jpeg_decompress_struct info{};
  JpegErrors errors;
  JpegScans scans;
  info.err = &errors;
  if (setjmp(errors.leave)) {
    jpeg_destroy_decompress(&info);
    return false;
  }
  jpeg_create_decompress(&info);
  info.progress = &scans;
  jpeg_mem_src(&info, file.data(), file.size());
  jpeg_read_header(&info, TRUE);
  // Arithmetic coding goes over the picture for seconds without taking a byte of the file, and no
  // browser knows it.
  const bool isFromOutside = mostPixels < INT64_MAX;
  if (!isAllowed(info.image_width, info.image_height, mostPixels) ||
      (isFromOutside && info.arith_code)) {
    errors.error_exit(reinterpret_cast<j_common_ptr>(&info));
  }
  // Pictures for printing have four inks, which the library doesn't turn into light.
  const bool hasInks = info.num_components == 4;
  info.out_color_space = hasInks ? JCS_CMYK : JCS_RGB;
  jpeg_start_decompress(&info);
  picture.width = static_cast<int>(info.output_width);
  picture.height = static_cast<int>(info.output_height);
  picture.format = PixelFormat::Rgb24;
  picture.pixels.resize(size_t{3} * info.output_width * info.output_height);
  if (hasInks) inks.resize(size_t{4} * info.output_width);
  while (info.output_scanline < info.output_height) {
    uint8_t* row = rowOf(picture, info.output_scanline);
    uint8_t* read = hasInks ? inks.data() : row;
    jpeg_read_scanlines(&info, &read, 1);
    // Programs that say "Adobe" store what is left white.
    const int turned = info.saw_Adobe_marker ? 0 : 255;
    for (unsigned i = 0; hasInks && i < 3 * info.output_width; ++i) {
      row[i] = (inks[i / 3 * 4 + i % 3] ^ turned) * (inks[i / 3 * 4 + 3] ^ turned) / 255;
    }
  }
  jpeg_finish_decompress(&info);
  jpeg_destroy_decompress(&info);
  return true;
}

}  // namespace

int Picture::bytesPerPixel(PixelFormat format) {
  return format == PixelFormat::Rgb24 ? 3 : format == PixelFormat::Alpha8 ? 1 : 4;
}

std::optional<Picture> decodePicture(ByteView file, int64_t mostPixels) {
  constexpr uint8_t pngStart[] = {0x89, 'P', 'N', 'G'};
  bool isPng = file.size() > 4 && std::memcmp(file.data(), pngStart, 4) == 0;
  if (isPng) return decodePng(file, mostPixels);
  bool isJpeg = file.size() > 2 && file[0] == 0xFF && file[1] == 0xD8;
  Picture picture;
  Bytes inks;
  return isJpeg && readJpeg(file, mostPixels, picture, inks) ? std::optional(std::move(picture))
                                                             : std::nullopt;
}

Picture shrunk(const Picture& picture, int width, int height) {
  const int step = Picture::bytesPerPixel(picture.format);
  Picture small{width, height, picture.format, Bytes(size_t(width) * height * step)};
  // Each new pixel lies between two old ones in either direction.
  struct Between {
    int pixels[2], shares[2];  // of 16
  };
  const auto between = [](int i, int length, int oldLength) {
    const float place = (i + 0.5f) * oldLength / length - 0.5f;
    const int first = static_cast<int>(place);
    const int share = static_cast<int>((place - first) * 16 + 0.5f);
    return Between{{first, std::min(first + 1, oldLength - 1)}, {16 - share, share}};
  };
  uint8_t* to = small.pixels.data();
  for (int y = 0; y < height; ++y) {
    const Between row = between(y, height, picture.height);
    for (int x = 0; x < width; ++x, to += step) {
      const Between column = between(x, width, picture.width);
      int light[3] = {}, sum = 0;
      for (int i = 0; i < 4; ++i) {
        const size_t pixel = size_t(row.pixels[i / 2]) * picture.width + column.pixels[i % 2];
        const uint8_t* from = &picture.pixels[pixel * step];
        // What can't be seen has no colour to give.
        const int weight = row.shares[i / 2] * column.shares[i % 2] * (step == 4 ? from[3] : 1);
        for (int color = 0; color < std::min(step, 3); ++color)
          light[color] += weight * from[color];
        sum += weight;
      }
      for (int color = 0; color < std::min(step, 3); ++color) {
        to[color] = static_cast<uint8_t>((light[color] + sum / 2) / std::max(sum, 1));
      }
      if (step == 4) to[3] = static_cast<uint8_t>((sum + 128) / 256);
    }
  }
  return small;
}

Bytes encodePng(const Picture& picture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = picture.width;
  image.height = picture.height;
  image.format = pngFormat(picture.format);
  int rowLength = -picture.width * Picture::bytesPerPixel(picture.format);
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  Bytes file(size);
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, picture.pixels.data(), rowLength,
                                 nullptr)) {
    throw std::runtime_error(image.message);
  }
  file.resize(size);
  return file;
}

Bytes encodeJpeg(const Picture& picture, int quality) {
  // The library would end the process.
  if (std::max(picture.width, picture.height) > JPEG_MAX_DIMENSION) {
    throw std::runtime_error("a picture of this size can't be a JPEG file");
  }
  // The library takes rows of three bytes a pixel.
  int step = Picture::bytesPerPixel(picture.format);
  Bytes row(size_t{3} * picture.width);
  unsigned char* written = nullptr;
  unsigned long size = 0;

  jpeg_compress_struct info{};
  jpeg_error_mgr errors;
  info.err = jpeg_std_error(&errors);
  jpeg_create_compress(&info);
  jpeg_mem_dest(&info, &written, &size);
  info.image_width = picture.width;
  info.image_height = picture.height;
  info.input_components = 3;
  info.in_color_space = JCS_RGB;
  jpeg_set_defaults(&info);
  jpeg_set_quality(&info, std::clamp(quality, 1, 100), TRUE);
  jpeg_start_compress(&info, TRUE);
  while (info.next_scanline < info.image_height) {
    const uint8_t* from = rowOf(const_cast<Picture&>(picture), info.next_scanline);
    for (int x = 0; x < picture.width; ++x) {
      for (int channel = 0; channel < 3; ++channel) {
        row[3 * x + channel] = from[x * step + (step == 1 ? 0 : channel)];
      }
    }
    unsigned char* rows[] = {row.data()};
    jpeg_write_scanlines(&info, rows, 1);
  }
  jpeg_finish_compress(&info);
  jpeg_destroy_compress(&info);
  Bytes file(written, written + size);
  std::free(written);
  return file;
}

}  // namespace engine
