// Every page of the gallery is opened once.
#include <gtest/gtest.h>

#include <filesystem>

#include "core/script/lua_host_manager.h"
#include "engine/base/folders.h"
#include "launch/launch_start.h"
#include "platform/stand_in/java_answers.h"
#include "support/captured_log.h"
#include "support/screen.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

TEST(GalleryTest, ShowsEveryPageWithoutAnErrorLine) {
  CapturedLog log;
  TestClock clock;
  Screen screen{960, 540};
  folders.persistentData = temporaryFolder();
  folders.streamingAssets = buildFolder() + "/gallery";
  answerJavaCalls();
  startLaunch();
  for (int i = 0; i < 40 && !isLaunched(); ++i) clock.step(0.05, 10);
  ASSERT_TRUE(isLaunched());
  clock.step(0.05, 20);
  log.take();

  for (auto& script : std::filesystem::directory_iterator(testData("gallery/scripts/share"))) {
    const std::string page = script.path().stem();
    LuaHostManager::DoLuaScript("OpenPage '" + page + "'");
    clock.step(0.05, 40);
    for (const std::string& line : log.take()) {
      EXPECT_FALSE(line.starts_with("Error") || line.starts_with("Exception")) << page << ": " << line;
    }
  }
}

}  // namespace
}  // namespace kvrn
