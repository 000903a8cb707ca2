/*
 * Tests of the client's clock, identity, saved times, reminders, network notices and reports, and
 * of how version texts are read. They put a test clock, prepared Java answers and a scripted
 * server in place of the real surroundings, then call the static functions or a client made on the
 * spot. Several depend on the order of their steps, since what an earlier call has saved or
 * remembered decides the later answer.
 */
#include "app/app_client.h"

#include <gmock/gmock.h>

#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "engine/frame/routine.h"
#include "launch/patch/patch_mgr.h"
#include "platform/native_utility.h"
#include "platform/stand_in/java_answers.h"
#include "support/captured_log.h"
#include "support/scripted_server.h"
#include "support/test_clock.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

TEST(AppClient, KeepsTheTimeOfTheServers) {
  TestClock clock;
  // In milliseconds; noon is 12:00 UTC on 1 March 2024, where the test clock begins.
  constexpr uint64_t noon = 1'709'294'400'000, server = 1'600'000'000'000;
  EXPECT_EQ(CAppClient::ServerTime(), noon);
  EXPECT_EQ(CAppClient::ServerTime_NEW(), noon);
  CAppClient::setServerTime(server);
  clock.pass(2.5);
  EXPECT_EQ(CAppClient::ServerTime(), server + 2500);
  // In whole seconds, the 2.5 that have passed come out as 3.
  EXPECT_EQ(GameMain::g_App_GetGlobalTime(), server / 1000 + 3);
  // The wall clock goes back from 12:00 to 11:00. One function holds on to the latest time it has
  // returned, the other follows by 3,600,000 milliseconds.
  clock.setWallClock(DateTime({2024, 3, 1, 11}, DateKind::Utc));
  EXPECT_EQ(CAppClient::ServerTime(), server + 2500);
  EXPECT_EQ(CAppClient::ServerTime_NEW(), server - 3'600'000);
  // So far back the result would lie below zero; it has to be 0, not a huge unsigned number.
  clock.setWallClock(DateTime({1970, 1, 1}, DateKind::Utc));
  EXPECT_EQ(CAppClient::ServerTime_NEW(), 0u);
  // Without this the last answer, server + 2500, would still hold at noon.
  CAppClient::ResetLastReturnedServerTime();
  clock.setWallClock(DateTime({2024, 3, 1, 12}, DateKind::Utc));
  EXPECT_EQ(CAppClient::ServerTime(), server);
}

TEST(AppClient, HasAnIdentity) {
  TestClock clock;
  answerJavaCalls();
  std::string own = Utilities::GetAppTimeUUID();
  EXPECT_EQ(CAppClient::LoadUUIDFromLocal(), own);
  EXPECT_EQ(NativeUtility::LoadUUIDFromLocal(), own);
  CAppClient::ClearLocalUUID();
  EXPECT_EQ(NativeUtility::LoadUUIDFromLocal(), "");
  // Written through one class and read through the other: both use the same stored identity.
  NativeUtility::SaveUUIDToLocal("other");
  EXPECT_EQ(CAppClient::LoadUUIDFromLocal(), "other");
}

TEST(AppClient, NotesWhenItWasInstalledAndFirstUsed) {
  CapturedLog log;
  TestClock clock;
  constexpr uint32_t noon = 1'709'294'400;
  time_zone::set("Europe/Berlin");  // where 1970 began an hour off from this summer
  clock.setWallClock(DateTime::fromUnixSeconds(noon));
  auto client = make<CAppClient>();
  client->Init();
  EXPECT_EQ(CAppClient::LoadFirstInstallTime(), noon);
  EXPECT_EQ(CAppClient::LoadStartActivateTime(), noon);
  EXPECT_TRUE(CAppClient::LoadIsSendEvtqInstallLog());
  EXPECT_TRUE(CAppClient::LoadIsSendEvtqActiveLog());
  EXPECT_EQ(Device::sleepTimeout, -1);

  // 150 days later it is the end of July, with summer time in Berlin. The install time must stay,
  // while the launch time moves on.
  clock.setWallClock(DateTime::fromUnixSeconds(noon + 150 * 86400));
  auto second = make<CAppClient>();
  log.expect("Warning: ");
  // A second client doesn't take the place of the first, but its Init still works on the saved
  // times.
  EXPECT_EQ(CAppClient::Inst, client);
  second->Init();
  EXPECT_EQ(CAppClient::LoadFirstInstallTime(), noon);
  EXPECT_EQ(CAppClient::LoadLaunchTime(), noon + 150 * 86400);
  EXPECT_FALSE(CAppClient::LoadIsSendEvtqInstallLog());
  EXPECT_FALSE(CAppClient::LoadIsSendEvtqActiveLog());
  // Midnight UTC on 1 July as Unix seconds: Berlin's two hours don't shift it, and the 999
  // milliseconds are dropped.
  EXPECT_EQ(CAppClient::LoadUTCToLocalTimeStamp(2024, 7, 1, 0, 0, 0, 999), 1'719'792'000u);
}

TEST(AppClient, RemindsThePlayerAgainAfterSomeDays) {
  CapturedLog log;
  TestClock clock;
  auto client = make<CAppClient>();
  LocalData& data = *client->m_LocalData;
  const DateTime now = DateTime::localNow();
  struct Case {
    int64_t seconds;  // since the last offer
    int ticket, gold;
    bool panel;
  };
  constexpr int64_t day = 86400;
  // Limits of one, three and five days, each tried exactly and one second later: the exact limit
  // doesn't count as passed. The ticket count goes first, then the panel, then gold and month
  // card. With 0 there was no offer yet, which resets everything.
  for (auto& [seconds, ticket, gold, panel] :
       {Case{day, 7, 7, true}, Case{day + 1, 0, 7, true}, Case{3 * day, 0, 7, true},
        Case{3 * day + 1, 0, 7, false}, Case{5 * day, 0, 7, false}, Case{5 * day + 1, 0, 0, false},
        Case{0, 0, 0, false}}) {
    const DateTime offered = seconds ? now - std::chrono::seconds(seconds) : DateTime();
    data.m_LastUpdateGuideBuyTime = offered;
    data.m_BuyTicketTipNum = data.m_BuyGoldTipNum = data.m_BuyMonthCardTipNum = 7;
    data.m_bHasShowMonthlyCardPanel = true;
    data.m_FunGameGuidanceNum = 1;
    data.m_LastUpdateFunGameGuidanceTime = seconds > day ? offered : now;
    client->Init();
    EXPECT_EQ(data.m_BuyTicketTipNum, ticket) << seconds;
    EXPECT_EQ(data.m_BuyGoldTipNum, gold) << seconds;
    EXPECT_EQ(data.m_BuyMonthCardTipNum, gold) << seconds;
    EXPECT_EQ(data.m_bHasShowMonthlyCardPanel, panel) << seconds;
    // Init leaves an earlier offer's time alone, and fills in the present one where there was
    // none.
    EXPECT_EQ(data.m_LastUpdateGuideBuyTime, seconds ? offered : now);
    EXPECT_EQ(data.m_FunGameGuidanceNum, seconds > day ? 3 : 1) << seconds;
  }
}

TEST(AppClient, TellsTheScriptsOfTheNetworkInEveryFrame) {
  CapturedLog log;
  TestClock clock;
  LuaHostManager::CreateLuaEnv();
  std::vector<std::pair<int, int>> states;
  LuaNotifyHandler::m_notifyCallback->NetworkStateChange = [&](int last, int current) {
    states.emplace_back(last, current);
    // The failure must end up in the log without stopping Update; the two frames make the two
    // entries expected below.
    throw std::runtime_error("no network for me");
  };
  auto client = make<CAppClient>();
  clock.step(0.0339);
  client->Update();
  // 33.9 milliseconds are cut to 33, not rounded.
  EXPECT_EQ(CAppClient::DeltaTime, 33u);
  // Makes the present state the last one, so the next frame reports a change from 2, not from 0.
  CAppClient::SetLastReachability();
  Device::reachability = Reachability::None;
  client->Update();
  EXPECT_THAT(states, testing::ElementsAre(std::pair(0, 2), std::pair(2, 0)));
  log.expect("no network for me");
  log.expect("no network for me");
  LuaHostManager::DisposeLuaEnv();
}

TEST(AppClient, AnswersQuestionsAboutTheInstallationOnce) {
  answerJavaCalls();
  CAppClient::SetupStartupPlayerPrefs();
  EXPECT_TRUE(CAppClient::IsNewLocalUUIDDevice());
  EXPECT_TRUE(CAppClient::IsNewInstallDevice());
  // There is an identity now, yet the answer below stays as it was first given.
  CAppClient::GenerateUUIDIfNotExist();
  settings().set("UserLocalData", "{}");
  CAppClient::SetupStartupPlayerPrefs();
  EXPECT_TRUE(CAppClient::IsNewLocalUUIDDevice());
  // With the remembered answer gone the question is asked again, and the saved player data now
  // makes it false.
  settings().remove("KEY_IS_LOCAL_DATA_EMPTY_REQUESTED");
  CAppClient::SetupStartupPlayerPrefs();
  EXPECT_FALSE(CAppClient::IsNewInstallDevice());
}

TEST(AppClient, SendsReports) {
  TestClock clock;
  ScriptedServer server;
  server.answer("POST", "/reports", "");
  const std::string keys = temporaryFolder() + "/keys.json";
  // The server's address is known only at run time, so the key file is written here.
  replaceFile(keys, R"({"CAppClient.EVTQ_URL": ")" + server.address("/reports") + R"("})");
  readServiceKeys(keys);
  RoutineHandle report = runRoutine(CAppClient::PostEVTQ("Start", R"({"a": "é"})"));
  // The report is a routine: it moves on as the clock steps through frames.
  ASSERT_TRUE(clock.stepUntil([&] { return report->ended(); }));
  auto requests = server.take();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].body, R"({"a": "é"})");
  EXPECT_EQ(requests[0].headers["type"], "Start");
  EXPECT_EQ(requests[0].headers["project"], "kt04");
  EXPECT_EQ(requests[0].headers["content-type"], "application/json");
}

TEST(GameMain, KnowsItsVersions) {
  struct Case {
    const char* text;
    int32_t game, patch;
  };
  // Both numbers need the "p": "123" yields none, while "123p" keeps its first. After a second
  // "p", as in "1p2p3", the patch is -1 too.
  for (auto& [text, game, patch] :
       {Case{"123p45", 123, 45}, Case{"p45", -1, -1}, Case{"123p", 123, -1}, Case{"123", -1, -1},
        Case{"Development Build", -1, -1}, Case{"1p2p3", 1, -1}}) {
    hotfix<& PatchMgr::GameVersion> = [=](PatchMgr*) { return std::string(text); };
    EXPECT_EQ(GameMain::GetAppGameVersion(), game) << text;
    EXPECT_EQ(GameMain::GetAppPatchVersion(), patch) << text;
  }
  Device::applicationVersion = "1.2.305";
  // 2 times 10000 plus 305; the leading 1 doesn't show.
  EXPECT_EQ(GameMain::GetAppEngineVersion(), 20305);
}

}  // namespace
}  // namespace kvrn
