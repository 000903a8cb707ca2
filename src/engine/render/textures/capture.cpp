#include "engine/render/textures/capture.h"

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/gpu_draw.h"

namespace engine {

void readScreen(Texture2D& texture, const Rect& part, int x, int y) {
  // What lies on the screen, then what of it lies in the texture.
  const int left = std::max({0, static_cast<int>(part.x), static_cast<int>(part.x) - x});
  const int bottom = std::max({0, static_cast<int>(part.y), static_cast<int>(part.y) - y});
  x += left - static_cast<int>(part.x);
  y += bottom - static_cast<int>(part.y);
  const int right = std::min(static_cast<int>(part.max().x), Device::screenWidth);
  const int top = std::min(static_cast<int>(part.max().y), Device::screenHeight);
  const int width = std::min(right - left, texture.width() - x);
  const int height = std::min(top - bottom, texture.height() - y);
  if (width <= 0 || height <= 0) return;

  const Bytes pixels = readPicture(nullptr, left, bottom, width, height);
  Picture picture = texture.picture();
  const int step = Picture::bytesPerPixel(picture.format);
  for (int row = 0; row < height; ++row) {
    const uint8_t* from = &pixels[size_t{4} * row * width];
    uint8_t* to = &picture.pixels[(size_t(y + row) * picture.width + x) * step];
    for (int column = 0; column < width; ++column, from += 4, to += step) {
      // A format of one channel holds the last one.
      std::copy_n(step == 1 ? from + 3 : from, step, to);
    }
  }
  texture.setPicture(std::move(picture));
}

Picture screenPicture() {
  Picture picture{Device::screenWidth, Device::screenHeight};
  picture.pixels = readPicture(nullptr, 0, 0, picture.width, picture.height);
  return picture;
}

// --- Files

namespace {

struct Capture {
  std::string fileName;
  int64_t frame;  // in which it was asked for
};
std::vector<Capture> captures;

const FrameStep writeCaptures(
    Phase::EndOfFrame,
    [] {
      for (auto& capture : std::exchange(captures, {})) {
        if (capture.frame == clock().frame()) {
          captures.push_back(capture);
          continue;
        }
        guarded({}, [&] {
          replaceFile(folders.persistentData + "/" + capture.fileName, encodePng(screenPicture()));
        });
      }
    },
    end_of_frame_order::Captures);

}  // namespace

void captureScreen(const std::string& fileName) {
  if (fileName.empty() || fileName[0] == '.' || fileName.find('/') != std::string::npos) {
    log::error("\"" + fileName + "\" can't be the name of a picture");
    return;
  }
  captures.push_back({fileName, clock().frame()});
}

}  // namespace engine
