/*
 * Plays a short film on a clock that the tests step by hand, and compares pixels, events and sound
 * with what is due at that moment. The time of the video follows the clock steps while decoding
 * takes real time, so a test steps first and then lets settle() wait for the picture. Players made
 * by player() write their events into one shared log, which take() empties between checks. Color
 * conversion is tested apart from the player, on a MediaStream alone.
 */
#include "engine/video/video_player.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"
#include "support/captured_log.h"
#include "support/event_log.h"
#include "support/listener.h"
#include "support/screen.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Color32 kRed{255, 0, 0}, kBlue{0, 0, 255}, kBlack{0, 0, 0};

// The test video lasts for 1 s: its upper half is red, then blue, the lower one is black.
class VideoTest : public testing::Test {
 protected:
  // Runs before the members go, so the players, whose callbacks write to happened, are destroyed
  // while that log still exists.
  ~VideoTest() override { LifeCycle::destroyAll(); }

  VideoPlayer* player(const std::string& url) {
    auto* player = SceneObject::create()->add<VideoPlayer>();
    player->setUrl(url);
    player->started.add([&](VideoPlayer&) { happened.add("started"); });
    player->endReached.add([&](VideoPlayer&) { happened.add("end"); });
    player->failed.add([&](VideoPlayer&, const std::string& why) { happened.add(why); });
    return player;
  }
  // Pictures are decoded in real time.
  void settle(VideoPlayer* player, Color32 expected) {
    EXPECT_TRUE(clock.stepUntil([&] { return near(top(player), expected); }));
  }
  // Adds up the differences of the three channels, as lossy coding shifts colors a little. Red
  // against blue gives 255 + 0 + 255 = 510, far above the bound of 60.
  static bool near(Color32 a, Color32 b) {
    return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 60;
  }
  static Color32 top(const VideoPlayer* player) {
    // Stands for "no picture yet". It is far from red and blue, so settle() goes on waiting, but
    // it does count as near black: 1 + 2 + 3 = 6.
    if (!player->picture()) return {1, 2, 3};
    // Rows are stored from the bottom up: the last pixel belongs to the upper half, the first one
    // to the black lower half.
    return toColor32(player->picture()->pixels().back());
  }

  const std::string file = testData("engine/video/red_blue.mp4");
  EventLog happened;
  CapturedLog log;
  TestClock clock;
};

TEST_F(VideoTest, FollowsRealTime) {
  VideoPlayer* video = player("file://" + file);
  video->play();
  EXPECT_THAT(happened.take(), IsEmpty());
  EXPECT_FALSE(video->isPlaying());
  ASSERT_TRUE(clock.stepUntil([&] { return video->isPlaying(); }));
  EXPECT_TRUE(video->isPrepared());
  EXPECT_DOUBLE_EQ(video->duration(), 1);
  EXPECT_THAT(happened.take(), ElementsAre("started"));
  settle(video, kRed);
  EXPECT_TRUE(near(toColor32(video->picture()->pixels().front()), kBlack));

  clock.step(0.25);
  video->pause();
  // Longer than the whole video, so a pause that let time run on would show. The exact 0.25 below
  // also needs settle() to add no time.
  clock.step(3);
  EXPECT_TRUE(video->isPaused());
  EXPECT_DOUBLE_EQ(video->time(), 0.25);
  video->play();
  // 0.25 + 0.5 = 0.75 s, which lies in the blue part.
  clock.step(0.5);
  settle(video, kBlue);
  EXPECT_THAT(happened.take(), IsEmpty());

  // The last picture stays, and it can be played again.
  clock.step(0.5);
  // 0.75 + 0.5 = 1.25 s is past the end at 1 s.
  EXPECT_FALSE(video->isPlaying());
  settle(video, kBlue);
  EXPECT_THAT(happened.take(), ElementsAre("end"));
  video->loops = true;
  video->play();
  EXPECT_TRUE(video->isPlaying());
  settle(video, kRed);
  // Two whole rounds and a half: two "end" events, one "started", and blue at 0.5 s of the third
  // round.
  clock.step(2.5);
  settle(video, kBlue);
  EXPECT_THAT(happened.take(), ElementsAre("started", "end", "end"));
}

TEST_F(VideoTest, TellsOfAnUnreadableFile) {
  // This source file exists but holds no video, unlike the first path, which names nothing.
  const std::string noVideo = testData("engine/video/video_player_test.cpp");
  for (const std::string& url : {std::string("/no/such/file.mp4"), noVideo, std::string()}) {
    VideoPlayer* video = player(url);
    video->prepare();
    EXPECT_THAT(happened.take(), IsEmpty());
    std::vector<std::string> events;
    // take() empties the log, so the events are kept in a variable by the very check that finds
    // them.
    EXPECT_TRUE(clock.stepUntil([&] { return !(events = happened.take()).empty(); }));
    EXPECT_EQ(events.size(), 1);
    EXPECT_FALSE(video->isPrepared());
  }
}

static bool isRed(MediaSource film) {
  const auto first = MediaStream(std::move(film), MediaStream::Kind::Pictures).nextPicture();
  const uint8_t* pixel = first.value().picture.pixels.data();
  return pixel[0] > 248 && pixel[1] < 8 && pixel[2] < 8;
}

// Red, as films of such a size write it down.
TEST_F(VideoTest, HasTheColorsOfItsMatrixAndRange) {
  // The same red has other numbers under another matrix. With BT.601 in limited range, 81 and 240
  // give 1.164 * (81 - 16) + 1.596 * (240 - 128), about 254. Reading the 63 of the larger sizes
  // that way gives only about 234, which isRed() turns down.
  struct Case {
    int width, height;
    std::string range;
    uint8_t y, u, v;
  } cases[] = {
      {640, 360, "LIMITED", 81, 90, 240},   {640, 360, "FULL", 76, 85, 255},
      {1280, 544, "LIMITED", 63, 102, 240}, {1280, 720, "LIMITED", 63, 102, 240},
      {544, 960, "LIMITED", 63, 102, 240},
  };
  for (auto& [width, height, range, y, u, v] : cases) {
    const std::string path = temporaryFolder() + "/red.y4m";
    const std::string size = "W" + std::to_string(width) + " H" + std::to_string(height);
    const size_t pixels = static_cast<size_t>(width) * height;
    // A Y4M file is a line of text, then a FRAME line and the planes one after another. C444 keeps
    // all three at full size, hence the same count of bytes for each.
    replaceFile(path, "YUV4MPEG2 " + size + " F25:1 C444 XCOLORRANGE=" + range + "\nFRAME\n" +
                          std::string(pixels, char(y)) + std::string(pixels, char(u)) +
                          std::string(pixels, char(v)));
    EXPECT_TRUE(isRed({path, nullptr})) << size << " " << range;
  }

  // This one names its matrix, whatever its size.
  Picture red{1280, 720, PixelFormat::Rgb24};
  for (int i = 0; i < 1280 * 720; ++i) red.pixels.insert(red.pixels.end(), {255, 0, 0});
  // JPEG uses BT.601 in full range. At 1280 x 720 a choice by size, as in the cases above, would
  // get this red wrong.
  EXPECT_TRUE(isRed({"", std::make_shared<Bytes>(encodeJpeg(red, 100))}));
}

TEST_F(VideoTest, FillsItsTarget) {
  Screen screen(64, 64);
  auto clip = make<VideoClip>();
  clip->file = std::make_shared<Bytes>(readBytes(file));
  VideoPlayer* video = player("");
  video->setClip(clip);
  video->target = make<TargetTexture>(40, 40);
  video->play();
  settle(video, kRed);
  // y counts from the bottom here. Without an aspect set, the picture reaches both ends of the
  // square.
  EXPECT_TRUE(near(pixelOf(*video->target, 20, 38), kRed));
  EXPECT_TRUE(near(pixelOf(*video->target, 20, 2), kBlack));

  // 32 x 16 pixels inside a square.
  video->stop();
  video->aspect = VideoAspect::FitInside;
  video->target = make<TargetTexture>(40, 40);
  video->play();
  EXPECT_TRUE(clock.stepUntil([&] { return video->isPlaying(); }));
  // At 40 pixels wide the picture is 20 high and leaves bars of 10: it covers rows 10 to 29, red
  // from 20 on. Row 38 is in the upper bar, row 25 in the red.
  EXPECT_TRUE(near(pixelOf(*video->target, 20, 38), kBlack));
  EXPECT_TRUE(near(pixelOf(*video->target, 20, 25), kRed));
}

TEST_F(VideoTest, IsHeard) {
  Listener listener;
  VideoPlayer* video = player(file);
  video->play();
  ASSERT_TRUE(clock.stepUntil([&] { return video->isPlaying(); }));
  clock.step(0.1);
  // This first stretch is not judged, only the one after it; the same goes for the change to muted
  // below.
  listener.loudness(0.1);
  EXPECT_GT(listener.loudness(0.1), 0.2);
  video->setTrackMuted(0, true);
  listener.loudness(0.1);
  EXPECT_EQ(listener.loudness(0.1), 0);
}

}  // namespace
}  // namespace engine
