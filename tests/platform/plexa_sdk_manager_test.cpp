/*
 * Checks when reports and a few SDK requests leave the game for Java. The fixture queues three
 * reports through a static method before the manager component exists, and the manager sends them
 * as frames pass. Tests step the clock and compare the calls recorded since the last look, so each
 * result depends on the seconds stepped before it.
 */
#include "platform/plexa_sdk_manager.h"

#include "engine/device/input.h"
#include "engine/scene/scene_object.h"
#include "phone_fixture.h"

namespace kvrn {
namespace {

struct Reports : PhoneTest {
  Reports() {
    PlexaSdkManager::EVTQJsonStr("1");
    PlexaSdkManager::EVTQJsonStr("2");
    PlexaSdkManager::EVTQJsonStr("3");
    SceneObject::create("PlexaSdkManager")->add<PlexaSdkManager>();
  }
  // What leaves in the next frame.
  std::string sent(double seconds) {
    // Step first, then read: calls() hands over what was recorded since it was last asked, so a
    // report counts in one result only.
    clock.step(seconds);
    std::string all;
    for (auto& text : reportTexts(calls())) all += text;
    return all;
  }
};

TEST_F(Reports, LeaveOneFirstAndTheOthersLater) {
  EXPECT_EQ(sent(1), "1");
  // 3 s after the first report the others still wait; at 3.1 s both leave in one frame.
  EXPECT_EQ(sent(3), "");
  EXPECT_EQ(sent(0.1), "23");
  PlexaSdkManager::EVTQJsonStr("4");
  EXPECT_EQ(sent(0), "4");
  EXPECT_EQ(sent(0.1), "");
}

TEST_F(Reports, AreNeitherLostNorSentTwiceWhenTheSdkFails) {
  int left = 0;  // calls that succeed
  javaStandIn().answer(kPlugin, "EVTQ", [&](const JavaArguments&) -> JavaValue {
    if (left-- <= 0) throw JavaError(kPlugin, "EVTQ", "offline");
    return nullptr;
  });
  EXPECT_EQ(sent(1), "1");
  log.expect("offline");
  EXPECT_EQ(sent(3), "");
  left = 1;
  EXPECT_EQ(sent(0.1), "1");
  left = 1;
  // One success is left: "2" passes and "3" fails, so "3" alone is tried again, after 1 + 2.1 s.
  EXPECT_EQ(sent(3.1), "23");
  log.expect("offline");
  left = 5;
  EXPECT_EQ(sent(1), "");
  EXPECT_EQ(sent(2.1), "3");
}

TEST_F(Reports, BeginWithTheSameFacts) {
  // Empties the queue of the constructor's reports, so that later ones leave in the next frame.
  sent(1);
  sent(4);
  auto report = [&](const Dict& body) {
    PlexaSdkManager::EVTQ("Update", body);
    return sent(0.1);
  };
  std::string head = R"({"project":"kt4","source":"sample","type":"Update","imei":"sample-imei",)"
                     R"("udid":"sample-device","app_ver":"0")";
  EXPECT_EQ(report({}), head + "}");
  run("PlexaSdkManager.EVTQ('Update') CAppClient.PostPlexaSDKEVTQ('Update', {a = 1})");
  EXPECT_EQ(sent(0.1), head + "}" + head + R"(,"a":1})");
  run("function f() end");
  Value function = LuaHostManager::GetLuaEnv()->global("f");
  // The body can't replace the head's "type", entries keep their order, and values without a JSON
  // form, such as functions and infinity, become texts.
  EXPECT_EQ(report({{"type", "other"},
                    {"b", 1},
                    {"a", 0.5f},
                    {"list", Value::List{true, function, INFINITY}},
                    {"none", nullptr}}),
            head + R"(,"b":1,"a":0.5,"list":[true,"function","Infinity"],"none":null})");
  PlexaSdkManager::EVTQJsonStr("");
  log.expect("!!! EVTQJsonStr jsonStr == null");
}

TEST_F(Reports, TheBackKeyOpensTheExitViewOfSdksThatHaveOne) {
  for (bool hasView : {false, true}) {
    javaStandIn().answer(kSdk, "hasFeature", hasView);
    Input::feedKey(Key::Escape, true);
    clock.step(0.1);
    Input::feedKey(Key::Escape, false);
    clock.step(0.1);
    auto made = calls();
    EXPECT_EQ(std::count(made.begin(), made.end(), "SdkM3d->hxOpenExitView()"), hasView);
  }
}

TEST_F(Reports, OrdersNeedALogin) {
  PlexaSdkManager::checkOrder("p1", "Coins", "x");
  log.expect("You hasn't login");
  // No frame has passed, so the queued reports are not in this list.
  EXPECT_EQ(calls(), Texts{"SdkM3d->hasLogin()"});
  javaStandIn().answer(kSdk, "hasLogin", true);
  PlexaSdkManager::checkOrder("p1", "Coins", "x");
  const std::string order = calls().back();
  for (const char* part : {R"("pid":"p1")", R"("orderDesc":"Coins")", R"("jfExtInfo":"x")"}) {
    EXPECT_THAT(order, testing::HasSubstr(part));
  }
}

}  // namespace
}  // namespace kvrn
