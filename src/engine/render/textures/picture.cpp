#include "engine/render/textures/picture.h"

#include <png.h>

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

bool isAllowed(unsigned width, unsigned height, const WantedPixels& isWanted) {
  return width && height && std::max(width, height) <= Picture::kLargestSide &&
         (!isWanted || isWanted(int64_t{width} * height));
}

uint8_t* rowOf(Picture& picture, unsigned fromTop) {
  const size_t length = size_t(picture.width) * Picture::bytesPerPixel(picture.format);
  return picture.pixels.data() + (picture.height - 1 - fromTop) * length;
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

// Both libraries leave by a jump, over which no object with a destructor may live: whoever calls
// readPng and readJpeg holds them.

void unpackPng(png_structp png, png_infop info, ByteView file, const WantedPixels& isWanted,
               Picture& picture) {
  // Texts and profiles may be gigabytes once they are unpacked.
  png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
  png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_AS_DEFAULT,
                              reinterpret_cast<const uint8_t*>("gAMA\0sRGB"), 2);
  png_set_progressive_read_fn(
      png, &picture,
      [](png_structp png, png_infop info) {
        png_set_expand(png);
        png_set_scale_16(png);
        png_set_gray_to_rgb(png);
        png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
        png_set_alpha_mode(png, PNG_ALPHA_PNG, PNG_DEFAULT_sRGB);
        png_set_interlace_handling(png);
        png_read_update_info(png, info);
      },
      [](png_structp png, uint8_t* pixels, unsigned row, int) {
        auto& picture = *static_cast<Picture*>(png_get_progressive_ptr(png));
        if (pixels) png_progressive_combine_row(png, rowOf(picture, row), pixels);
      },
      nullptr);
  // The file is pushed through the library, which then unpacks no more than the picture needs. When
  // it pulls, it goes on behind the last row, for minutes.
  const auto push = [&](ByteView part) {
    png_process_data(png, info, const_cast<uint8_t*>(part.data()), part.size());
  };
  const size_t header = std::min<size_t>(file.size(), 33);  // until its size is known
  push(file.first(header));
  const unsigned width = png_get_image_width(png, info), height = png_get_image_height(png, info);
  if (!isAllowed(width, height, isWanted)) return;
  picture = {static_cast<int>(width), static_cast<int>(height)};
  picture.pixels.resize(size_t{4} * width * height);
  push(file.subspan(header));
  // Some files break off behind their pixels.
  constexpr uint8_t kEnd[] = {0, 0, 0, 0, 'I', 'E', 'N', 'D', 0xAE, 0x42, 0x60, 0x82};
  push({kEnd, sizeof kEnd});
}

bool readPng(ByteView file, const WantedPixels& isWanted, Picture& picture) {
  png_structp png = png_create_read_struct(
      PNG_LIBPNG_VER_STRING, nullptr, [](png_structp png, const char*) { png_longjmp(png, 1); },
      [](png_structp, const char*) {});
  png_infop info = png_create_info_struct(png);
  if (!setjmp(png_jmpbuf(png))) unpackPng(png, info, file, isWanted, picture);
  // What follows the pixels may be damaged, but not their check sum.
  constexpr uint32_t kPixels = 0x49444154;  // "IDAT"
  const bool isWhole = picture.height > 0 && png_get_io_chunk_type(png) != kPixels &&
                       (std::cmp_equal(png_get_current_row_number(png), picture.height) ||
                        png_get_current_pass_number(png) == PNG_INTERLACE_ADAM7_PASSES);
  png_destroy_read_struct(&png, &info, nullptr);
  return isWhole;
}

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

// Ends the reading of a file that goes over its picture without end.
struct JpegScans : jpeg_progress_mgr {
  JpegScans() : jpeg_progress_mgr{} {
    progress_monitor = [](j_common_ptr info) {
      if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > kMostScans)
        info->err->error_exit(info);
    };
  }
};

bool readJpeg(ByteView file, const WantedPixels& isWanted, Picture& picture, Bytes& inks) {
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
  if (info.arith_code || !isAllowed(info.image_width, info.image_height, isWanted))
    errors.error_exit(reinterpret_cast<j_common_ptr>(&info));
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

std::optional<Picture> decodePicture(ByteView file, const WantedPixels& isWanted) {
  constexpr uint8_t pngStart[] = {0x89, 'P', 'N', 'G'};
  const bool isPng = file.size() > 4 && std::memcmp(file.data(), pngStart, 4) == 0;
  const bool isJpeg = file.size() > 2 && file[0] == 0xFF && file[1] == 0xD8;
  Picture picture;
  Bytes inks;
  const bool isRead = isPng    ? readPng(file, isWanted, picture)
                      : isJpeg ? readJpeg(file, isWanted, picture, inks)
                               : false;
  return isRead ? std::optional(std::move(picture)) : std::nullopt;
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
