// Web pages, pictures of the screen, and adverts.
#include "app/custom_application.h"
#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/device/device.h"
#include "platform/pages/advertising.h"
#include "platform/pages/capture_tool.h"
#include "platform/pages/web_pane_manager.h"
#include "platform/phone_fixture.h"
#include "support/screen.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Pages : PhoneTest {
  WebPaneManager* pages = SceneObject::create("Pages")->add<WebPaneManager>();

  Pages() {
    const std::string file = temporaryFolder() + "/keys.json";
    replaceFile(file, R"({"WebPaneManager.WEB_ROOT": "https://game.example"})");
    readServiceKeys(file);
    run("heard = ''");
  }
  WebView* view() {
    WebView* newest = nullptr;
    for (WebView* view : pages->object().getAll<WebView>()) newest = view;
    return newest;
  }
  WebView* open(const std::string& url) {
    pages->ShowWebPane(url, {1, 2, 3, 4}, true, true, false, std::nullopt);
    clock.step(0.1);
    return view();
  }
  // What the page's scripts are given in answer.
  Texts send(const std::string& message) {
    const Ref<WebView> page = view();
    page->scripts.clear();
    page->goTo("plexasdk-jsbridge://" + message);
    clock.step(0.1);
    return page ? page->scripts : Texts();
  }
};

TEST_F(Pages, SecretsAreForTheGamesOwnPages) {
  struct Case {
    std::string page;
    bool getsToken, callsServer;
  };
  for (auto& [page, getsToken, callsServer] :
       {Case{"https://game.example/event?x=1", true, true},
        Case{"https://game.example", true, true},
        Case{"file:///android_asset/online/a.html", true, true},
        Case{"file:///android_asset/../secret.html", false, false},
        Case{"https://game.example.evil.net/", false, true},  // the scripts have opened it
        Case{"https://survey.example/", false, true}}) {
    open(page);
    EXPECT_EQ(!send("RequestGetCenterToken").empty(), getsToken) << page;
    run("heard = '' hub.WebPaneManager_OnRequestCallRPC = function(name) heard = name end");
    send("RequestCallRPC?rpcName=buy&rpcArgs=1");
    EXPECT_EQ(run("return heard") == "buy", callsServer) << page;
    // Where the player gets to from there.
    view()->goTo("https://elsewhere.example/");
    clock.step(0.1);
    run("heard = ''");
    send("RequestCallRPC?rpcName=buy&rpcArgs=1");
    EXPECT_EQ(run("return heard"), "") << page;
    log.take();
    pages->DestroyWebPane();
    clock.step(0.1);
  }
}

// The scripts play the page: they send each message, and see what it is told and what they are.
TEST_F(Pages, HaveAllTheirMessagesAnswered) {
  run(R"lua(
    pages, told, wrong = WebPaneManager.Inst, {}, ""
    for _, name in ipairs{
      "NotifyRequestGetLike", "NotifyRequestSwitchAccount", "RequestGetOpTgActivitesData",
      "RequestTgActivitesPageFinish", "GetOpActivitesTgReward", "RequstTgForwardToMatch",
      "FestivalH5ShareUpdated", "RequestTableData", "RequestCallRPC", "RequestPlayData",
      "RequestMoneyData", "BatchProcessCommand", "CloseTgWebPage", "Notify1005SurverySubmitSucc"} do
      hub["WebPaneManager_On" .. name] = function(...)
        told[#told + 1] = name .. "(" .. table.concat({...}, ",") .. ")"
      end
    end
    hub.WebPaneManager_GetLanguageData = function(...) told[1] = table.concat({...}, ",") end
    hub.WebPaneManager_ShowWebView = function() told[1] = "shows" end
    hub.WebPaneManager_FuncGetConsenboxType = function() return "eu" end
    NativeUtility.SaveOrvoTokenToLocal("t0")

    cases = {
      {"NotifySendAppOrvoToken?orvotoken=t1", ""},
      {"GPGSAuthRequest", ""},
      {"RequestLoginFB", "LoginFB(\"t1\")"},
      {"NotifyGetLike", "NotifyRequestGetLike()"},
      {"RequestGetConsentBoxType", "SendConsentBoxType(\"eu\")"},
      {"RequestGetCenterToken", "GetCenterToken(\"t1\")"},
      {"RequestSwitchAccount", "NotifyRequestSwitchAccount()"},
      {"RequestGetOpTgActivitesData", "RequestGetOpTgActivitesData()"},
      {"RequestShowWebView", "shows"},
      {"RequestTgActivitesPageFinish", "RequestTgActivitesPageFinish()"},
      {"NotifyGetTgReward?Type=a&Index=b&GroupId=c", "GetOpActivitesTgReward(c,a,b)"},
      {"RequstTgForwardToMatch?mode=3", "RequstTgForwardToMatch(3)"},
      {"RequstIsNotchDevice", "SetNotchDevice(\"false\")"},
      {"RequestLanguageData?tableName=Text&countryCode=de", "Text,de"},
      {"RequestTableData?tableName=Card&tableKey=7", "RequestTableData(Card,7)"},
      {"RequestCallRPC?rpcName=buy&rpcArgs=1", "RequestCallRPC(buy,1)"},
      {"RequestPlayData?dataKey=a&fieldId=2", "RequestPlayData(a,2)"},
      {"RequestMoneyData?costId=5", "RequestMoneyData(5)"},
      {"BatchProcessCommand?command=x", "BatchProcessCommand(x)"},
      {"closeTgWebPage", "CloseTgWebPage()"},
      {"submitSuccmarketversion", "Notify1005SurverySubmitSucc()"},
    }
    function send(case)
      pages:ShowWebPane("https://game.example/a", Vector4(0, 0, 0, 0), true, true, false)
      local views = pages.object:getAll(WebView)
      view = views[#views - 1]
      view:goTo("plexasdk-jsbridge://" .. case[1])
    end
    function compare(case)
      local isOpen = pages.IsWebviewShowing  -- some messages close it
      local said = isOpen and #view.scripts > 0 and view.scripts[0]:gsub("_MotorInvoke_Platform_", "") or ""
      local answer = said .. table.concat(told, " ")
      if answer ~= case[2] then wrong = wrong .. case[1] .. ": " .. answer .. "\n" end
      told = {}
      pages:DestroyWebPane()
    end)lua");
  for (int i = 1; run("return cases[" + std::to_string(i) + "]") != ""; ++i) {
    const std::string message = "(cases[" + std::to_string(i) + "])";
    run("send" + message);
    clock.step(0.1);
    run("compare" + message);
    clock.step(0.1);
  }
  EXPECT_EQ(run("return wrong"), "");
}

TEST_F(Pages, TextsCantLeaveTheirQuotes) {
  run(R"(hub.WebPaneManager_FuncGetConsenboxType = function() return '"); evil("' end)");
  open("https://game.example/");
  EXPECT_THAT(send("RequestGetConsentBoxType"),
              ElementsAre(R"x(_MotorInvoke_Platform_SendConsentBoxType("\"); evil(\"")x"
                          ")"));
}

TEST_F(Pages, TheNextPageMayBeOpenedWhileOneCloses) {
  run(R"(hub.WebPaneManager_OnNotifySurverySubmitSucc = function()
           WebPaneManager.Inst:ShowWebPane('https://game.example/thanks', Vector4(0, 0, 0, 0), true, true, false)
         end)");
  open("https://game.example/survey");
  send("submitSucc");
  clock.step(0.1, 2);
  ASSERT_EQ(pages->object().getAll<WebView>().size(), 1u);
  EXPECT_EQ(view()->currentUrl(), "https://game.example/thanks");
  EXPECT_TRUE(pages->IsWebviewShowing);

  // The player may close it, if the scripts agree. When they fail, they have nothing against it.
  run("hub.WebPaneManager_FuncShouldCloseWeb = function(url) return closes end");
  view()->pressClose();
  clock.step(0.1, 2);
  EXPECT_TRUE(view());
  run("closes = true");
  view()->pressClose();
  clock.step(0.1, 2);
  EXPECT_FALSE(view());
  run("hub.WebPaneManager_FuncShouldCloseWeb = function() error('broken') end");
  open("https://game.example/")->pressClose();
  clock.step(0.1, 2);
  log.expect("broken");
  EXPECT_FALSE(view());
  EXPECT_FALSE(pages->IsWebviewShowing);
}

TEST_F(Pages, OnlyWhatThePauseHasHiddenComesBack) {
  open("https://game.example/");
  pages->onPause(true);
  EXPECT_FALSE(view()->isShown());
  pages->onPause(false);
  EXPECT_TRUE(view()->isShown());
  pages->HideWebPane();
  pages->onPause(true);
  pages->onPause(false);
  EXPECT_FALSE(view()->isShown());
}

TEST_F(Pages, OtherMessagesGoToTheScripts) {
  run(R"(
      hub.WebPaneManager_ToLuaHostCallback = function(path, data) heard = path .. data end
      hub.WebPaneManager_OnNotifyMarketSurveySucc = function(path) heard = path end)");
  open("https://game.example/");
  send("Anything?a=1&b=x%20y");
  EXPECT_EQ(run("return heard"), R"(Anything{"a":"1","b":"x y"})");
  send("NotifyGetTgReward?Type=1");  // lacks the others
  send("xMarketSurveySucc_3");
  EXPECT_EQ(run("return heard"), "xMarketSurveySucc_3");
  EXPECT_FALSE(pages->IsWebviewShowing);
}

TEST_F(Pages, LocalPagesStandForTheWebSites) {
  EXPECT_EQ(WebPaneManager::UrlToLocalPage("https://game.example/a.html"),
            "file:///android_asset/online/a.html");
  EXPECT_EQ(WebPaneManager::UrlToLocalPage("https://other.example/a"), "https://other.example/a");
}

TEST_F(Pages, ThePictureOfTheScreenIsAFile) {
  Screen screen{64, 32};
  CaptureTool* tool = CaptureTool::Instance();
  std::string heard;
  auto take = [&](float width, float x = 0) {
    heard.clear();
    tool->GenerateSharePhoto(
        [&](const std::string& folder, const std::string& name) { heard += folder + "/" + name; },
        [&](bool ok) { heard += ok ? "yes " : "no "; }, x, 0, width, 0);
    clock.step(0.1, 2);
  };
  take(16);
  const std::string file = folders.persistentData + "/screenshot.jpg";
  EXPECT_EQ(heard, "yes " + file);
  EXPECT_EQ(decodePicture(readBytes(file))->width, 16);
  EXPECT_EQ(decodePicture(readBytes(file))->height, 32);
  // Outside of the screen there is nothing to see.
  for (float x : {-0x1p31f, 0x1p31f, NAN}) {
    take(16, x);
    EXPECT_EQ(heard, "yes " + file) << x;
  }
  tool->DeleteTempSharePhoto();
  EXPECT_FALSE(fileExists(file));
  take(NAN);
  EXPECT_EQ(heard, "no ");
  log.expect("too large a picture");

  folders.persistentData = "/proc/none";
  take(0);
  EXPECT_EQ(heard, "no ");
  log.take();
}

struct Adverts : AdShowInterface {
  static void describe(Class<Adverts>& c) { c.name("Adverts").base<AdShowInterface>(); }
  std::string asked;
  void OnInitialize(bool) override {}
  void TryLoadAd(const std::string& id) override { asked += "load " + id; }
  bool IsAdLoaded(const std::string& id) override { return id == "a"; }
  void ShowAd(const std::string& id) override { asked += " show " + id; }
};

TEST_F(Pages, AdvertsComeFromAComponentOrNot) {
  auto* manager = SceneObject::create("Adverts")->add<AdShowManager>();
  manager->InitializeAd("", "", false);
  EXPECT_TRUE(AdShowManager::Initialized);
  AdCacheManager& cache = *AdCacheManager::Instance();
  cache.TryShowAd("a");
  log.expect("!!! TryShowAd admobInterface == null");
  run("AdvertisingUtils.SetupAdmobAdInfo(true)");
  log.expect("the scripts have no AdShowMgr_GetAdmobAdInfo");
  EXPECT_EQ(run("return AdShowManager.Inst:GetAdmobAdComponent()"), "");
  const auto adverts = make<Adverts>();
  AdShowManager::component = adverts;
  cache.TryCacheAd("a");
  cache.TryShowAd("a");
  EXPECT_EQ(adverts->asked, "load a show a");
  EXPECT_TRUE(cache.IsAdCached("a"));
  AdShowManager::component = nullptr;

  startReports();
  run("hub.GameMain_GetMainPlayerId = function() return '7' end");
  AdvertisingUtils::WritePlayfabEvent("ad", "shown", "", "", {{"roleId", "8"}});
  const Json report = clientReports().at(0);
  EXPECT_THAT(jsonText(report), HasSubstr(R"("roleId":"8","ad_event":"shown")"));
}

}  // namespace
}  // namespace kvrn
