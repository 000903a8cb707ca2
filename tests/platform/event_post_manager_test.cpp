#include "platform/event_post_manager.h"

#include "app/app_client.h"
#include "core/helpers/utilities.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"
#include "phone_fixture.h"
#include "platform/frame_rate_calculator.h"
#include "platform/localize_booker.h"
#include "platform/plexa_sdk_manager.h"

namespace kvrn {
namespace {

struct ClientEvents : PhoneTest {
  ClientEvents() {
    Device::applicationVersion = "1.5.0";
    startReports();
    run("E = EventPostManager.Inst");
  }
};

TEST_F(ClientEvents, TellWhatAllOfThemTell) {
  run("hub.GameMain_GetMainPlayerId = function() return 'r1' end");
  CAppClient::setServerTime(2'000'000'400);
  EventPostManager::post("client_app_a", {{"UUID", "own"}, {"size", 5}});
  Json report = clientReports().at(0);
  EXPECT_EQ(report["MotorTime"], 5000);
  EXPECT_EQ(report["AppRunTime"], 0);
  EXPECT_EQ(report["UUID"], Utilities::GetAppTimeUUID());
  Texts keys;
  for (auto& [key, value] : report.items()) keys.push_back(key);
  EXPECT_EQ(join(keys, " "),
            "project source type imei udid app_ver "
            "UUID size VersionName _roleId AppRunTime RequestServerTime MotorTime eventName");
  report.erase("UUID");
  EXPECT_EQ(jsonText(report),
            R"({"project":"kt4","source":"sample","type":"PlayFab","imei":"sample-imei",)"
            R"("udid":"sample-device","app_ver":"0","size":5,"VersionName":"1.5.0",)"
            R"("_roleId":"r1","AppRunTime":0,"RequestServerTime":2000000,"MotorTime":5000,)"
            R"("eventName":"client_app_a"})");

  clock.setWallClock(DateTime({2020, 1, 1}, DateKind::Utc));
  EventPostManager::post("client_app_b");
  EXPECT_EQ(clientReports().at(0)["AppRunTime"], 0);
}

TEST_F(ClientEvents, ComeFromScripts) {
  run("E:RequestWriteClientPlayerEventForLua('client_app_a', {a = 1, 5, b = {}, c = 0.5})");
  run("E:RequestWriteClientPlayerEventForLua('client_app_b', {})");
  run("E:RequestWriteClientPlayerEventForLua('client_app_c', nil)");
  auto reports = clientReports();
  ASSERT_EQ(reports.size(), 3u);
  EXPECT_EQ(reports[0]["a"], 1);
  EXPECT_EQ(reports[0]["b"], "table");
  EXPECT_EQ(reports[0]["c"], 0.5);
  for (auto& report : reports) EXPECT_EQ(report["_roleId"], "");
  EXPECT_EQ(reports[1].size(), 13u);
  EXPECT_EQ(reports[2].size(), 13u);
}

TEST_F(ClientEvents, NameThePlayer) {
  for (auto [result, id] : {std::pair("17", "17"), {"nil", ""}, {"'r1'", "r1"}}) {
    run("hub.GameMain_GetMainPlayerId = function() return " + std::string(result) + " end");
    EXPECT_EQ(EventPostManager::GetRoleId(), id);
  }
}

TEST_F(ClientEvents, ShowInTheLogOfBuildsForDevelopment) {
  auto lines = [&] {
    EventPostManager::post("client_app_a", {{"a", 1}});
    auto all = log.take();
    return std::count(all.begin(), all.end(), "Log: 2024-03-01 12:00:05 client_app_a {\"a\":1}");
  };
  EXPECT_EQ(lines(), 0);
  hotfix<& Utilities::IsEvtq> = [] { return false; };
  EXPECT_EQ(lines(), 1);
  EventPostManager::DISABLE_LOG = true;
  EXPECT_EQ(lines(), 0);
}

// The player's id comes from a script; this one posts an event of its own first.
TEST_F(ClientEvents, SurviveOneThatIsPostedInBetween) {
  run(R"(
    hub.GameMain_GetMainPlayerId = function()
      hub.GameMain_GetMainPlayerId = nil
      E:RequestWriteClientPlayerEventForLua('client_app_inner', {inner = 1})
      return 'r1'
    end)");
  auto& events = *EventPostManager::Inst();
  Dict& body = events.GetCacheDict();
  body.set("outer", 1);
  events.RequestWriteClientPlayerEventForHostside("client_app_outer", body);
  auto reports = clientReports();
  ASSERT_EQ(reports.size(), 2u);
  EXPECT_EQ(reports[0]["eventName"], "client_app_inner");
  EXPECT_FALSE(reports[0].contains("outer"));
  EXPECT_EQ(reports[1]["outer"], 1);
  EXPECT_FALSE(reports[1].contains("inner"));
}

TEST_F(ClientEvents, NeverFailTheirCaller) {
  run("hub.GameMain_GetMainPlayerId = function() error('nobody') end");
  Dict own{{"a", 1}};
  EventPostManager::Inst()->RequestWriteClientPlayerEventForHostside("client_app_a", own);
  log.expect("use not cached dict eventName: client_app_a");
  log.expect("nobody");
  EXPECT_EQ(clientReports().at(0)["a"], 1);
  javaStandIn().fail(kSdk, "getUdid", "offline");
  EventPostManager::post("client_app_a");
  log.expect("nobody");
  log.expect("offline");
  EXPECT_EQ(clientReports().size(), 0u);
}

// --- Reports about the frame rate ---

TEST_F(ClientEvents, TellHowSmoothlyItRuns) {
  auto* rate = SceneObject::create()->add<FrameRateCaculator>();
  rate->PostStatistics();
  EXPECT_EQ(clientReports().at(0)["MinFPS"], "340282350000000000000000000000000000000.0000");
  clock.step(0.016, 30);
  EXPECT_FALSE(rate->GameCountTotal());
  auto run = [&](double seconds, int frames = 1) { clock.step(seconds, frames); };
  run(0.2, 3);  // there is nothing to compare them with
  run(0.016, 3);
  EXPECT_EQ(rate->JunkCount(), 0);
  run(0.1);
  EXPECT_EQ(rate->JunkCount(), 1);
  run(0.016, 3);
  run(0.2);
  EXPECT_EQ(rate->JunkCount(), 2);
  EXPECT_EQ(rate->BigJunkCount(), 1);
  EXPECT_NEAR(rate->Stutter(), 0.3 / 0.996, 0.001);
  run(0.02, 55);
  EXPECT_NEAR(rate->MaxFPS(), 50, 1);
}

TEST_F(ClientEvents, CountTimeAtEveryTimeScale) {
  auto* rate = SceneObject::create()->add<FrameRateCaculator>();
  rate->setIsStarted(true);
  for (float scale : {0.f, 0.5f, 1.f, 0.f}) {
    engine::clock().setTimeScale(scale);
    clock.step(0.05, 30);
  }
  EXPECT_NEAR(rate->GameTimeTotal(), 6, 0.001);
  EXPECT_NEAR(rate->AverageFPS(), 20, 0.1);
  EXPECT_NEAR(rate->MaxFPS(), 20, 0.1);
}

// --- Reports about localised texts ---

TEST_F(ClientEvents, TellWhichTextsWereUsed) {
  auto& booker = *LocalizeBooker::Instance();
  const std::string key = "LocalizeBooker_1.5.0p0";
  booker.Set(1);
  booker.Save();
  booker.UploadLocalize();
  EXPECT_FALSE(settings().has(key));

  booker.Initialize(100);
  booker.Set(1);
  booker.Set(11);
  booker.Set(104);
  for (int index : {0, -5, 105}) {
    booker.Set(index);
    log.expect("LocalizeBooker::Set luaIndex: " + std::to_string(index) + " length: 104");
  }
  booker.Save();
  EXPECT_EQ(settings().getText(key), "AQQAAAAAAAAAAAAAgA==");
  booker.Initialize(160);  // more texts than there were
  booker.Set(160);
  booker.Save();
  EXPECT_EQ(settings().getText(key), "AQQAAAAAAAAAAAAAgAAAAAAAAIA=");
  booker.Initialize(100);
  log.expect("!!! LocalizeBooker::Initialize invalid 100 20");
  booker.UploadLocalize();
  auto reports = clientReports();
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_EQ(reports[0]["version"], "1.5.0p0");
  EXPECT_EQ(reports[0]["base64str"], "AQQAAAAAAAAAAAAAgAAAAAAAAIA=");

  settings().set(key, "no base64!");
  booker.Initialize(100);
  log.take();
  booker.Set(500);
}

}  // namespace
}  // namespace kvrn
