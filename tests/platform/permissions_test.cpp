#include "platform/permissions.h"

#include "engine/base/settings.h"
#include "engine/scene/scene_object.h"
#include "phone_fixture.h"
#include "platform/permission_consent_mgr.h"
#include "platform/platform_start.h"

namespace kvrn {
namespace {

struct PermissionsTest : PhoneTest {
  PermissionsTest() {
    run(R"(
      heard = ""
      local function note(text) heard = heard .. text .. " " end
      hub.Android_FuncGetPermissionLanguage = function(code) return "why " .. code end
      hub.CClientCardTableMgr_OnClosePermissionServiceWnd = function() note("close") end
      hub.PermissionRequestFinished = function() note("finished") end
      P = PermissionProvider.PermissionRequestCodeEnum
      function ask(code, name)
        PermissionServiceMgr.Instance:RequestPermission(code, function(yes)
          note(name .. "=" .. tostring(yes))
          if again then ask(code, table.remove(again, 1)) again = nil end
        end)
      end)");
    startPhone();
    clock.step(0.1);
    calls();
  }
  std::string heard() { return run("local all = heard heard = '' return all"); }
  void answer(const char* method, const char* code) {
    message("PermissionProvider", method, code);
    clock.step(0.1);
  }
};

TEST_F(PermissionsTest, AreAskedForWithTheGamesWords) {
  run("ask(P.Camera, 'a')");
  EXPECT_EQ(heard(), "a=true close finished ");
  EXPECT_EQ(calls(), Texts{"PermissionProvider.HasPermission(5)"});

  openPermissions = {{5, false}, {1, true}};
  run("ask(P.Camera, 'b') ask(1, 'c')");
  EXPECT_EQ(heard(), "");
  clock.step(0.1);
  EXPECT_EQ(heard(), "b=false close finished c=true close finished ");
  EXPECT_THAT(calls(), testing::IsSupersetOf(
                           {R"(PermissionProvider.SetupPermissionInfo(5, "why 5"))",
                            R"(PermissionProvider.RequestPermission(5, "PermissionProvider"))"}));

  run("hub.Android_FuncGetPermissionLanguage = nil ask(P.Camera, 'd')");
  log.expect("RequestPermission Camera content == null");
  EXPECT_EQ(heard(), "d=false close finished ");
}

TEST_F(PermissionsTest, AreAnsweredOnce) {
  openPermissions = {{8, false}};
  javaStandIn().answer("com.halcyra.tools.PermissionProvider", "RequestPermission", JavaValue());
  run("ask(8, 'a') ask(8, 'b')");
  answer("OnDenied", "WriteExternalStorage");
  EXPECT_EQ(heard(), "b=false close finished ");
  answer("OnDenied", "8");
  EXPECT_EQ(heard(), "");

  run("again = {'d'} ask(8, 'c')");
  answer("OnDenied", "8");
  answer("OnGranted", "8");
  EXPECT_EQ(heard(), "c=false close finished d=true close finished ");

  answer("OnGranted", "nonsense");
  log.expect("OnGranted Unknown nonsense");
  run("PermissionServiceMgr.Instance:RequestPermission(8, function() error('broken') end)");
  answer("OnGranted", "8");
  log.expect("!!! OnPermissionResult e.Message: ");
  EXPECT_EQ(heard(), "close finished ");
}

TEST_F(PermissionsTest, SurviveWhatTheirCallbacksDo) {
  const std::function<void()> deeds[] = {
      [] { destroy(&PermissionProvider::Inst()->object()); },
      [] { LuaHostManager::DisposeLuaEnv(); },
  };
  for (bool isHeld : {true, false}) {
    for (auto& deed : deeds) {
      openPermissions.clear();
      if (!isHeld) openPermissions = {{8, true}};
      startPhone();
      if (!LuaHostManager::GetLuaEnv()) LuaHostManager::CreateLuaEnv();
      run("LuaHostManager.notifyCallback.Android_FuncGetPermissionLanguage = function() return 'x' "
          "end");
      bool answered = false;
      PermissionServiceMgr::Instance()->RequestPermission(
          PermissionRequestCodeEnum::WriteExternalStorage, [&](bool) {
            answered = true;
            deed();
          });
      clock.step(0.1);
      EXPECT_TRUE(answered);
    }
  }
}

TEST_F(PermissionsTest, ConsentIsKeptForEachPlayer) {
  run("C = PermissionConsentMgr.Inst C:SetConsentStatus('r1', P.WriteExternalStorage, true)");
  EXPECT_EQ(settings().getInt("PermissionConsentMgr_STATUS_r1"), 256);
  EXPECT_EQ(run("return C:IsConsentOpen('r1', 8)"), "True");
  EXPECT_EQ(run("return C:IsConsentOpen('r2', 8)"), "False");
  EXPECT_EQ(run("return C:GetConsentVersion('r1')"), "1.0.0");
  run("C:SetConsentVersion('r1', '2.0.0')");
  EXPECT_EQ(run("return C:GetConsentVersion('r1') .. C:GetConsentVersion('r2')"), "2.0.01.0.0");
  run("C:SetConsentStatus('r1', 999, true) C:SetConsentStatus('r1', 8, false)");
  EXPECT_EQ(settings().getInt("PermissionConsentMgr_STATUS_r1"), 128);
  EXPECT_EQ(run("return C:SetBit(0, 33)"), "2");
}

}  // namespace
}  // namespace kvrn
