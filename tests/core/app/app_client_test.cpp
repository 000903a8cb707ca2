#include "core/app/app_client.h"

#include <gtest/gtest.h>

#include "core/app/game_main.h"
#include "core/util/utilities.h"
#include "engine/device/device.h"
#include "launch/patch/patch_mgr.h"
#include "platform/native_utility.h"
#include "platform/stand_in/java_answers.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

TEST(AppClient, KeepsTheTimeOfTheServers) {
  TestClock clock;
  // The test clock starts at noon on 1 March 2024, UTC. Both values are in milliseconds.
  constexpr uint64_t noon = 1'709'294'400'000, server = 1'600'000'000'000;
  EXPECT_EQ(CAppClient::ServerTime(), noon);
  EXPECT_EQ(CAppClient::ServerTime_NEW(), noon);
  CAppClient::setServerTime(server);
  clock.pass(2.5);
  EXPECT_EQ(CAppClient::ServerTime(), server + 2500);
  // This one is in seconds, and 2.5 s become 3 rather than being cut to 2.
  EXPECT_EQ(GameMain::g_App_GetGlobalTime(), server / 1000 + 3);
  clock.setWallClock(DateTime({2024, 3, 1, 11}, DateKind::Utc));
  // The wall clock has gone back by an hour, but ServerTime does not fall below what it last
  // returned. ServerTime_NEW follows the clock down.
  EXPECT_EQ(CAppClient::ServerTime(), server + 2500);
  EXPECT_EQ(CAppClient::ServerTime_NEW(), server - 3'600'000);
  clock.setWallClock(DateTime({1970, 1, 1}, DateKind::Utc));
  // The difference to noon is larger than the server's time. The result is unsigned and would wrap
  // round to a huge number if it were not held at 0.
  EXPECT_EQ(CAppClient::ServerTime_NEW(), 0u);
  CAppClient::ResetLastReturnedServerTime();
  clock.setWallClock(DateTime({2024, 3, 1, 12}, DateKind::Utc));
  // Without the reset, this would still be the last returned value, server + 2500.
  EXPECT_EQ(CAppClient::ServerTime(), server);
}

TEST(AppClient, HasAnIdentity) {
  TestClock clock;
  answerJavaCalls();
  std::string own = Utilities::GetAppTimeUUID();
  // With nothing stored, the first load takes the app's own identity and also stores it, as the
  // next check shows.
  EXPECT_EQ(CAppClient::LoadUUIDFromLocal(), own);
  EXPECT_EQ(NativeUtility::LoadUUIDFromLocal(), own);
  CAppClient::ClearLocalUUID();
  EXPECT_EQ(NativeUtility::LoadUUIDFromLocal(), "");
  NativeUtility::SaveUUIDToLocal("other");
  EXPECT_EQ(CAppClient::LoadUUIDFromLocal(), "other");
}

TEST(GameMain, KnowsItsVersions) {
  struct Case {
    const char* text;
    int32_t game, patch;
  };
  // The number before the first p is the game's and the rest is the patch's. Without a p neither
  // is known, and a rest such as "2p3" is no number, so it gives -1.
  for (auto& [text, game, patch] :
       {Case{"123p45", 123, 45}, Case{"p45", -1, -1}, Case{"123p", 123, -1}, Case{"123", -1, -1},
        Case{"Development Build", -1, -1}, Case{"1p2p3", 1, -1}}) {
    hotfix<&PatchMgr::GameVersion> = [=](PatchMgr*) { return std::string(text); };
    EXPECT_EQ(GameMain::GetAppGameVersion(), game) << text;
    EXPECT_EQ(GameMain::GetAppPatchVersion(), patch) << text;
  }
  Device::applicationVersion = "1.2.305";
  // This is 2 * 10000 + 305; the leading 1 has no part in it.
  EXPECT_EQ(GameMain::GetAppEngineVersion(), 20305);
}

}  // namespace
}  // namespace kvrn
