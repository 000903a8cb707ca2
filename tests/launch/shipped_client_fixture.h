// The client as it ships, started with the sample.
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

struct ShippedClientTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  Screen screen{960, 540};

  ShippedClientTest() {
    folders.persistentData = temporaryFolder();
    folders.streamingAssets = buildFolder() + "/sample";
    answerJavaCalls();
    startLaunch();
    for (int i = 0; i < 40 && !isLaunched(); ++i) clock.step(0.05, 10);
    clock.step(0.05, 60);
    log.take();
  }
};

}  // namespace kvrn
