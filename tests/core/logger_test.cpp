/*
 * Checks which log lines pass the threshold of D, how they are formatted, and the short history
 * that Debugger keeps. D::Init picks the threshold once, from a marker folder, and SetLogLevel can
 * change it afterwards. Both are static state, so the fixture puts them back after a test.
 */
#include "core/logger.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

using Lines = std::vector<std::string>;

struct LoggerTest : testing::Test {
  LoggerTest() { folders.persistentData = temporaryFolder(); }
  ~LoggerTest() override {
    // Without this, Init in the next test would return early and keep this test's threshold.
    D::isInit = false;
    D::SetLogLevel(D::INFO);
  }
  TestClock clock;
  CapturedLog log;
};

// Writes one line for each of the four levels, from lowest to highest. The lone brace in "three {"
// goes through the call without formatting and must come out unchanged.
void logAll() {
  D::Log("one");
  D::LogWarningFormat("{0} of {1}", 2, "five");
  D::LogError("three {");
  D::LogException(std::runtime_error("four"));
}

TEST_F(LoggerTest, PlayersBuildsLogErrorsAlone) {
  D::Init();
  logAll();
  EXPECT_EQ(log.take(), (Lines{"Error: three {", "Exception: runtime_error: four"}));

  // The folder counts at the start only.
  makeFolder(folders.persistentData + "/LOG_ENABLE");
  // Init has already run, so the folder made in between has no effect.
  D::Init();
  EXPECT_EQ(D::curLevel(), D::ERROR);
}

TEST_F(LoggerTest, TheMarkerFolderOpensAllLevels) {
  makeFolder(folders.persistentData + "/LOG_ENABLE");
  D::Init();
  logAll();
  EXPECT_EQ(log.take(),
            (Lines{"Log: 2024-03-01 12:00:00 one", "Warning: 2024-03-01 12:00:00 2 of five",
                   "Error: three {", "Exception: runtime_error: four"}));
}

TEST_F(LoggerTest, TheThresholdHoldsForEveryLevel) {
  for (int threshold = D::INFO; threshold <= D::OFF; ++threshold) {
    D::SetLogLevel(static_cast<D::LOG_LEVEL>(threshold));
    logAll();
    // The levels count up from 0, and a threshold cuts off those below it: at 2, the plain line
    // and the warning disappear and 4 - 2 lines remain. At OFF nothing is left.
    EXPECT_EQ(log.take().size(), 4u - threshold);
    EXPECT_EQ(D::IsPrintLevel(D::ERROR), threshold <= D::ERROR);
  }
}

TEST_F(LoggerTest, AFormatThatDoesNotFitIsFilledAsFarAsItGoes) {
  // A brace that opens no placeholder is copied, and a placeholder without an argument stays as
  // text.
  D::LogErrorFormat("{\"a\": {0}", 1);
  D::LogErrorFormat("{0} {1}", 1);
  EXPECT_EQ(log.take(), (Lines{"Error: {\"a\": 1", "Error: 1 {1}"}));
}

TEST_F(LoggerTest, TheDebuggerKeepsTheLastLines) {
  D::SetLogLevel(D::OFF);
  clock.setWallClock(DateTime({2024, 3, 1, 15, 4, 5}, DateKind::Utc));
  // The loop writes 101 lines into 100 slots, so number 100 lands in slot 0 again. Slot 1 still
  // holds number 1. Stamps use a twelve-hour clock, which turns 15:04:05 into 03:04:05. The lines
  // reach the log in spite of OFF, because Debugger doesn't ask for the threshold of D.
  for (int i = 0; i <= Debugger::MAX_LOG_NUM; ++i) Debugger::LogOutput(std::to_string(i));
  EXPECT_EQ(Debugger::logs[0], "2024-03-01 03:04:05 100");
  EXPECT_EQ(Debugger::logs[1], "2024-03-01 03:04:05 1");
  EXPECT_EQ(log.take().size(), 101u);
}

}  // namespace
}  // namespace kvrn
