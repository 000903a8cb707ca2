#include "core/time/zone_clock_manager.h"

#include "engine/script/script_fixture.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct ZoneClock : ScriptTest {
  // Before anybody asks for the manager: it looks at the zone once.
  void start(const char* zone) {
    time_zone::set(zone);
    run("Z = Kvrn.Engine.ZoneClockManager.Instance");
  }
  void expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (auto& [expressions, results] : cases) EXPECT_EQ(text(expressions), results) << expressions;
  }

  TestClock clock;
};

TEST_F(ZoneClock, ConvertsBothWays) {
  start("America/New_York");
  expect({
      {"Z:IsBuiltinConvert(), Z:GetTimestampUTC(1970, 1, 1, 0, 0, 0)", "false 0"},
      {"Z:GetLocalTimeByTimestamp(0)", "1969 12 31 19 0 0"},
      {"Z:GetLocalTimeByUTCTime(2024, 7, 1, 3, 4, 5)", "2024 6 30 23 4 5"},
      {"Z:GetUTCMinusTimeZoneTimestampByLocalDate(2024, 6, 30, 23, 4, 5)", "true 1719803045"},
      {"Z:GetUTCMinusTimeZoneTimestampByLocalDate(2024, 3, 10, 2, 30, 0)", "false 0"},  // skipped
      {"Z:GetUTCMinusTimeZoneTimestampByLocalDate(2024, 11, 3, 1, 30, 0)", "false 0"},  // twice
  });
  EXPECT_EQ(log.take(), std::vector<std::string>{});
}

TEST_F(ZoneClock, LogsWhatIsNoTime) {
  start("UTC");
  expect({{"Z:GetTimestampUTC(2024, 2, 30, 0, 0, 0)", "1709294400"},  // now
          {"Z:GetLocalTimeByUTCTime(2024, 13, 1, 0, 0, 0)", "2024 3 1 12 0 0"}});
  log.expect("Exception: ");
  log.expect("Error: !!! GetTimestampUTC 2024-2-30 0:0:0");
  log.expect("Exception: ");
  log.expect("Error: !!! GetTimestampUTC 2024-13-1 0:0:0");
  expect({{"Z:GetUTCMinusTimeZoneTimestampByLocalDate(2024, 1, 1, 24, 0, 0)", "false 0"},
          {"Z:GetUTCMinusTimeZoneTimestampByLocalDate(2038, 1, 19, 3, 14, 8)", "false 0"},
          {"Z:GetLocalTimeByTimestamp(1 << 60)", "1 1 1 0 0 0"}});
  EXPECT_EQ(log.take().size(), 3u);
}

TEST_F(ZoneClock, LeavesUnknownZonesToThePlatform) {
  start("Nowhere/Land");
  expect({{"Z:IsBuiltinConvert()", "true"},
          {"Z:GetUTCMinusTimeZoneTimestampByLocalDate(Z:GetLocalTimeByTimestamp(1719803045))",
           "true 1719803045"}});
  log.expect("Error: the device's time zone is unknown");
}

TEST_F(ZoneClock, EveryMethodCanBeReplaced) {
  start("UTC");
  run("hotfix(Kvrn.Engine.ZoneClockManager, '.ctor', function(self) end)");
  EXPECT_TRUE(make<ZoneClockManager>()->IsBuiltinConvert());
}

}  // namespace
}  // namespace kvrn
