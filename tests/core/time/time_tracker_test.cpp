#include "core/time/time_tracker.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

TEST(TimeTracker, WritesItsMarksWhenOpen) {
  TestClock clock;
  CapturedLog log;
  folders.persistentData = temporaryFolder() + "/data";
  TimeTracker& tracker = TimeTracker::Instance();
  tracker.TraceEvent("closed");
  tracker.DumpFile("start.txt");
  EXPECT_FALSE(fileExists(folders.persistentData + "/start.txt"));

  tracker.open();
  clock.pass(0.0125);
  tracker.TraceEvent("a begin");
  clock.pass(1);
  tracker.TraceEvent("a end");
  tracker.DumpFile("no/such/folder.txt");
  log.expect("Exception");
  EXPECT_TRUE(tracker.IsOpen());
  tracker.DumpFile("start.txt");
  EXPECT_FALSE(tracker.IsOpen());
  EXPECT_EQ(readText(folders.persistentData + "/start.txt"),
            "!!! Event a begin : 12.500\n!!! Event a end : 1012.500\n");
}

TEST(TimeTracker, TellsTheTimeSinceTheStart) {
  TestClock clock;
  clock.step(2.5);
  EXPECT_EQ(TimeTracker::GetStartupSecondsString(), "2.500");
}

TEST(TimeWatcher, MeasuresWhileItRuns) {
  TestClock clock;
  auto watcher = TimeWatcher::ConstructWatcher();
  clock.pass(1);
  EXPECT_EQ(watcher->End(), "0");
  watcher->Start();
  clock.pass(0.0015);
  EXPECT_EQ(watcher->End(), "1.5");
  clock.pass(1);
  EXPECT_EQ(watcher->End(), "1.5");
  watcher->Start();
  clock.pass(1);
  EXPECT_EQ(watcher->End(), "1001.5");
  watcher->Restart();
  clock.pass(2);
  EXPECT_EQ(watcher->End(), "2000");
}

}  // namespace
}  // namespace kvrn
