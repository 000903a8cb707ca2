// From a script to the phone and back.
#include "phone_fixture.h"
#include "platform/platform_start.h"

namespace kvrn {
namespace {

using WholeWay = PhoneTest;

// Follows one chain through all parts: the script logs in, Java answers, onLoginDone asks for the
// microphone, and the granted permission sends a player event that leaves as a report.
TEST_F(WholeWay, FromAScriptToThePhoneAndBack) {
  startPlatform();
  clock.step(4, 2);  // the start's own report
  // Drops the calls of the start, so that its report can't be mistaken for the event.
  calls();
  openPermissions = {{1, true}};
  run(R"lua(
    hub.GameMain_GetMainPlayerId = function() return player or "" end
    hub.Android_FuncGetPermissionLanguage = function() return "So that others hear you." end
    hub.onLoginDone = function(code, server)
      player = code == 0 and server:match('"uid":"(.-)"')
      token = server:match('"token":"(.-)"')
      local microphone = PermissionProvider.PermissionRequestCodeEnum.Microphone
      PermissionServiceMgr.Instance:RequestPermission(microphone, function(granted)
        EventPostManager.Inst:RequestWriteClientPlayerEventForLua("client_app_voice",
                                                                  {granted = granted})
      end)
    end
    HxPlexaSdk.Motor3d.SdkM3d.hxLogin())lua");
  // The way back takes several frames, since answers from Java and the report each wait for one.
  clock.step(0.1, 3);
  EXPECT_EQ(run("return token"), "sample-token");
  EXPECT_THAT(calls().back(), testing::AllOf(testing::StartsWith("AndroidPlugin.EVTQ("),
                                             testing::HasSubstr(R"("granted":true)"),
                                             testing::HasSubstr(R"("_roleId":"sample-player")"),
                                             testing::HasSubstr("client_app_voice")));
  // The script got the token, but the log must not show it.
  for (auto& line : log.take()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("sample-token")));
}

}  // namespace
}  // namespace kvrn
