// The client as it ships.
#pragma once

#include <gmock/gmock.h>

#include "engine/base/folders.h"
#include "launch/launch_start.h"
#include "platform/stand_in/java_answers.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {

using namespace engine;

struct RunningClient {
  // The log comes first among the members, so it is there before the clock and the screen are
  // built.
  CapturedLog log;
  TestClock clock;
  Screen screen;

  // The content is one of those that the build packs.
  RunningClient(const std::string& content, int width, int height) : screen(width, height) {
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = buildFolder() + "/" + content;
    answerJavaCalls();
    startLaunch();
    // Waits for the launch for at most 40 rounds of ten steps, which is 20 seconds of the test's
    // clock.
    for (int i = 0; i < 40 && !isLaunched(); ++i) clock.step(0.05, 10);
    EXPECT_TRUE(isLaunched());
    clock.step(0.05, 60);
    // Drops what the start has logged, so that a test can expect an empty log of its own.
    log.take();
  }
};

struct ShippedClientTest : testing::Test, RunningClient {
  ShippedClientTest() : RunningClient("sample", 960, 540) {}
};

}  // namespace kvrn
