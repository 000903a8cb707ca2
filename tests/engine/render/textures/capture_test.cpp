/*
 * Checks the two ways to get hold of what the screen shows: captureScreen writes a picture file
 * once the next frame has run, and readScreen copies a rectangle into a texture at once.
 */
#include "engine/render/textures/capture.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/device/device.h"
#include "engine/frame/frame.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_data.h"

namespace engine {
namespace {

TEST(Capture, WritesAWholePictureAlsoWithoutAScreen) {
  folders.persistentData = temporaryFolder();
  std::string path = folders.persistentData + "/shot.png";
  // Without a Screen the size of the picture comes from these two numbers.
  Device::screenWidth = 64;
  Device::screenHeight = 48;
  FrameLoop::step(0.1);
  captureScreen("shot.png");
  EXPECT_FALSE(fileExists(path));
  FrameLoop::step(0.1);
  auto picture = decodePicture(readBytes(path));
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->width, 64);
  EXPECT_EQ(picture->height, 48);

  CapturedLog log;
  captureScreen("../shot.png");
  log.expect("can't be the name of a picture");
}

TEST(Capture, ReadsAPartOfTheScreenIntoATexture) {
  Screen screen(20, 10);
  auto* camera = SceneObject::create()->add<Camera>();
  camera->clearKind = ClearKind::Color;
  camera->clearColor = {1, 0, 0, 1};
  FrameLoop::step(0.1);
  auto texture = make<Texture2D>(4, 2, PixelFormat::Rgb24);
  // Of columns 18 to 21 and rows 9 to 10 the screen has 18, 19 and row 9, so two pixels come out
  // red.
  readScreen(*texture, {18, 9, 4, 2});
  Color red{1, 0, 0, 1};
  std::vector<Color> expected{red, red, kBlack, kBlack, kBlack, kBlack, kBlack, kBlack};
  EXPECT_EQ(texture->pixels(), expected);
  // The target starts at (2, 1). Column -1 is off the screen and column 0 lands on (3, 1), which
  // is pixel 1 * 4 + 3 = 7.
  readScreen(*texture, {-1, 0, 2, 1}, 2, 1);
  expected[7] = red;
  EXPECT_EQ(texture->pixels(), expected);
}

}  // namespace
}  // namespace engine
