/*
 * Copies pixels from the screen into textures, pictures and PNG files. readScreen cuts its
 * rectangle down to what both screen and texture hold before it touches a pixel. captureScreen
 * only notes a name and the current frame; a step at the end of a later frame takes the picture
 * and writes the file.
 */
#include "engine/render/textures/capture.h"

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/gpu_draw.h"

namespace engine {

// Scripts give any number. What is none lies outside of every screen, too.
static int pixelAt(float place) {
  constexpr float kFarAway = 1e6f;
  // The cast is undefined for floats beyond the range of int. NaN fails this comparison as well
  // and, not being below 0, ends as +1e6.
  if (std::abs(place) < kFarAway) return static_cast<int>(place);
  return static_cast<int>(place < 0 ? -kFarAway : kFarAway);
}

void readScreen(Texture2D& texture, const Rect& part, int x, int y) {
  // What lies on the screen, then what of it lies in the texture.
  const int partLeft = pixelAt(part.x), partBottom = pixelAt(part.y);
  // The third value skips what would fall left of the texture. With part.x = -10 and x = -15, left
  // is max(0, -10, 5) = 5, and x then moves by 15 to 0.
  const int left = std::max({0, partLeft, partLeft - x});
  const int bottom = std::max({0, partBottom, partBottom - y});
  x += left - partLeft;
  y += bottom - partBottom;
  const int right = std::min(pixelAt(part.max().x), Device::screenWidth);
  const int top = std::min(pixelAt(part.max().y), Device::screenHeight);
  const int width = std::min(right - left, texture.width() - x);
  const int height = std::min(top - bottom, texture.height() - y);
  // Either may be negative when the rectangle misses the screen or the texture, and the sizes and
  // indexes below need positive ones.
  if (width <= 0 || height <= 0) return;

  const Bytes pixels = readPicture(nullptr, left, bottom, width, height);
  Picture picture = texture.picture();
  const int step = Picture::bytesPerPixel(picture.format);
  for (int row = 0; row < height; ++row) {
    // The screen gives four bytes a pixel in rows of the cut width, while the texture's rows keep
    // their full width and the step of its format.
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

// --- Files ---

namespace {

struct Capture {
  std::string fileName;
  int64_t frame;  // in which it was asked for
};
std::vector<Capture> captures;

const FrameStep writeCaptures(
    Phase::EndOfFrame,
    [] {
      // The list is emptied first, since the loop itself puts requests back into it.
      for (auto& capture : std::exchange(captures, {})) {
        // Too early: what was asked for in frame 7 is written at the end of frame 8.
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
  // The first dot rules out "..", the slash any path into another folder.
  if (fileName.empty() || fileName[0] == '.' || fileName.find('/') != std::string::npos) {
    log::error("\"" + fileName + "\" can't be the name of a picture");
    return;
  }
  captures.push_back({fileName, clock().frame()});
}

}  // namespace engine
