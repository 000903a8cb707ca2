// Which errors are reported, and what the reports tell.
#include "qa/fault_trail_sdk_reporter.h"

#include "core/helpers/utilities.h"
#include "engine/device/device.h"
#include "engine/device/error_reporter.h"
#include "engine/script/script_error.h"
#include "launch/patch/patch_mgr.h"
#include "platform/phone_fixture.h"

namespace kvrn {
namespace {

struct FaultReports : PhoneTest {
  ErrorReporter* service;

  FaultReports() {
    Device::applicationVersion = "1.5.0";
    Device::applicationIdentifier = "game";
    hotfix<& PatchMgr::GameVersion> = [](PatchMgr*) { return std::string("245p17"); };
    SceneObject* host = SceneObject::create("FaultTrailSdkReporter");
    service = host->add<ErrorReporter>();
    host->add<FaultTrailSdkReporter>();
  }
  ~FaultReports() override { log.take(); }

  // "type|value|function@file:line ..." of the only exception, and forgets the event.
  std::string exception() {
    if (service->sent.size() != 1 || service->sent[0].exceptions.size() != 1) {
      return std::to_string(service->sent.size()) + " events";
    }
    const ErrorException exception = service->sent[0].exceptions[0];
    service->sent.clear();
    std::string text = exception.type + "|" + exception.value + "|";
    for (auto& frame : exception.frames) {
      text += frame.function + "@" + frame.file + ":" + std::to_string(frame.line) + " ";
    }
    return text;
  }
  // After the last one has been forgotten.
  std::string reported(LogKind kind, const std::string& text, const std::string& stack = "") {
    clock.pass(1);
    engine::log::handler()->line({kind, text, stack});
    return exception();
  }
};

TEST_F(FaultReports, TellWhatTheClientKnows) {
  run("hub.GameMain_GetMainPlayerId = function() return '7' end");
  Utilities::setServerGroupID("3");
  Device::name = "Ann's phone";
  run("FaultTrailSdkReporter.Instance:ReportLuaError('no card')");
  service->sendsPersonalData = true;
  service->sendMessage("b");
  ASSERT_EQ(service->sent.size(), 2u);
  const ErrorEvent& event = service->sent[0];
  EXPECT_EQ(event.message, "no card");
  EXPECT_EQ(event.release, "1.5.0p17");
  EXPECT_EQ(event.tags.get("release").text(), "game-1.5.0");
  EXPECT_EQ(event.tags.get("environment").text(), "release-1.5.0");
  EXPECT_FALSE(event.tags.get("deviceUniqueIdentifier").text().empty());
  EXPECT_EQ(event.extras.get("screenOrientation").text(), "LandscapeLeft");
  EXPECT_EQ(event.user.get("email").text(), "7");
  EXPECT_EQ(event.user.get("serverGroupId").text(), "3");
  EXPECT_EQ(event.deviceName, "");
  EXPECT_EQ(service->sent[1].deviceName, "Ann's phone");
}

TEST_F(FaultReports, ComeFromTheLog) {
  EXPECT_EQ(reported(LogKind::Log, "a"), "0 events");
  EXPECT_EQ(reported(LogKind::Warning, "a"), "0 events");
  EXPECT_EQ(reported(LogKind::Exception, "MissingObject: there is: none",
                     "stack traceback:\n\tshare/Deck.lua:12: in function 'deal'\n\t[C]: in ?"),
            "MissingObject|there is: none|function 'deal'@share/Deck.lua:12 [C]: in ?@:0 ");
  EXPECT_EQ(reported(LogKind::Assert, "a", "b"), "Assert|a|b@:0 ");
  EXPECT_EQ(reported(LogKind::Error, "LUA: a: b\n:c\nd"), "LUA: a: b|c\nd|");
  EXPECT_EQ(reported(LogKind::Error, "LUA: a\n"), "LUA: a||");
  EXPECT_EQ(reported(LogKind::Error, "LUA: a"), "LUA: a||");
  service->setEnabled(false);
  EXPECT_EQ(reported(LogKind::Error, "a"), "0 events");
}

// Errors of the client tell where the scripts were.
TEST_F(FaultReports, NameTheScriptsThatCalled) {
  run("function deal() D.LogError('no card') end deal()");
  EXPECT_THAT(exception(), testing::HasSubstr("deal"));
}

TEST_F(FaultReports, LeaveHalfASecondBetweenThem) {
  for (double pause : {0.0, 0.3, 0.3, 0.49, 0.02}) {
    clock.pass(pause);
    engine::log::error(std::to_string(pause));
  }
  EXPECT_EQ(service->sent.size(), 3u);
}

// Scripts that are asked for the report may end the reporter.
TEST_F(FaultReports, OutliveTheirReporter) {
  run(R"(hub.GameMain_GetMainPlayerId = function()
    EngineSetting.DestroyObject(FaultTrailSdkReporter.Instance.object)
    return '7'
  end)");
  engine::log::error("a");
  clock.step(1);
  engine::log::error("b");
  log.expect("Error: a");
  log.expect("Error: b");
  EXPECT_EQ(log.take(), Texts{});
}

}  // namespace
}  // namespace kvrn
