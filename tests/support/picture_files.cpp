/*
 * Builds picture files in memory. pngOf() frames the chunks it is given without looking into them,
 * so they may be wrong ones; packed() makes a zlib stream, as image data in a PNG needs; jpegOf()
 * has libjpeg compress a picture of one colour.
 */
#include "support/picture_files.h"

#include <zlib.h>

using engine::Bytes;

Bytes pngOf(const std::vector<std::pair<std::string, Bytes>>& chunks) {
  Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
  auto number = [&](uint32_t value) {
    // The highest byte goes first, as PNG wants it: 258 becomes 0, 0, 1, 2.
    for (int bits : {24, 16, 8, 0}) file.push_back(static_cast<uint8_t>(value >> bits));
  };
  for (auto& [name, content] : chunks) {
    number(content.size());
    // Taken after the length is written, because the check sum covers the name and the content but
    // not the length.
    const size_t begin = file.size();
    file.insert(file.end(), name.begin(), name.end());
    file.insert(file.end(), content.begin(), content.end());
    number(crc32(0, &file[begin], file.size() - begin));
  }
  return file;
}

Bytes packed(const Bytes& bytes) {
  // Room for the worst case; compress() then sets `size` to what it used.
  Bytes result(compressBound(bytes.size()));
  uLongf size = result.size();
  compress(result.data(), &size, bytes.data(), bytes.size());
  result.resize(size);
  return result;
}

Bytes jpegOf(int width, int height, const Bytes& pixel,
             const std::function<void(jpeg_compress_struct&)>& change) {
  unsigned char* written = nullptr;
  unsigned long size = 0;
  jpeg_compress_struct info{};
  jpeg_error_mgr errors;
  info.err = jpeg_std_error(&errors);
  jpeg_create_compress(&info);
  // The library allocates this buffer itself. Pointer and size are final only after
  // jpeg_finish_compress(), and the buffer is ours to free.
  jpeg_mem_dest(&info, &written, &size);
  info.image_width = width;
  info.image_height = height;
  info.input_components = static_cast<int>(pixel.size());
  info.in_color_space = pixel.size() == 4 ? JCS_CMYK : pixel.size() == 3 ? JCS_RGB : JCS_GRAYSCALE;
  jpeg_set_defaults(&info);
  jpeg_set_quality(&info, 100, TRUE);
  // It must come after the defaults, which would overwrite its changes, and before the start,
  // which puts the settings to use.
  if (change) change(info);
  jpeg_start_compress(&info, TRUE);
  Bytes row;
  // All lines are alike, so one row is written again and again.
  for (int x = 0; x < width; ++x) row.insert(row.end(), pixel.begin(), pixel.end());
  uint8_t* from = row.data();
  while (info.next_scanline < info.image_height) jpeg_write_scanlines(&info, &from, 1);
  jpeg_finish_compress(&info);
  jpeg_destroy_compress(&info);
  Bytes file(written, written + size);
  std::free(written);
  return file;
}
