// PNG and JPEG files that no program of an artist writes.
#pragma once

#include <cstdint>
#include <cstdio>
#include <functional>
#include <string>
#include <utility>
#include <vector>
// It needs <cstdio> before it.
#include <jpeglib.h>

#include "engine/base/bytes.h"

// With their lengths and check sums.
engine::Bytes pngOf(const std::vector<std::pair<std::string, engine::Bytes>>& chunks);
engine::Bytes packed(const engine::Bytes& bytes);

// Of one colour: its light, its red, green and blue, or its four inks.
engine::Bytes jpegOf(int width, int height, const engine::Bytes& pixel,
                     const std::function<void(jpeg_compress_struct&)>& change = {});
