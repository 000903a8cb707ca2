// Reminders, location, text review, orders, and what else the phone and its SDKs do for the
// scripts.
#include "platform/const_prop.h"
#include "platform/env_sdk_manager.h"
#include "platform/local_notifications.h"
#include "platform/location_service_mgr.h"
#include "platform/order_apply.h"
#include "platform/phone_fixture.h"
#include "platform/push_services.h"
#include "platform/sdk_records.h"
#include "platform/vintro_sdk.h"

#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/settings.h"
#include "engine/device/device.h"
#include "engine/device/location.h"
#include "engine/device/notifications.h"
#include "support/scripted_server.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Services : PhoneTest {
  // Writes the keys to a file and reads them as the service keys. Code that looks up a key has to
  // run after this.
  void setKeys(const Json& keys) {
    const std::string file = temporaryFolder() + "/keys.json";
    replaceFile(file, jsonText(keys));
    readServiceKeys(file);
  }
};

// --- Reminders ---

TEST_F(Services, RemindersAreNumberedForEver) {
  auto* reminders = SceneObject::create("Reminders")->add<LocalNotificationMgr>();
  // Fixes what the test doesn't vary: template 17, the text and a delay of 60. The result is the
  // number given to the reminder.
  auto schedule = [&](NotificationRepeatType repeat, bool inForeground, const char* title) {
    return reminders->NotificationMessage(17, "Your cards wait", 60, repeat, inForeground, title,
                                          "", "", 0);
  };
  reminders->Init();
  EXPECT_EQ(schedule(NotificationRepeatType::eNone, false, ""), 0);
  const std::string call = calls().at(0);
  // The first number is 0. The delay of 60 s goes out as 60000 ms, an empty title becomes "ZOLO!",
  // and the 17 travels along as a templateId, written as a text.
  EXPECT_THAT(call, HasSubstr("SetNotification(0, \"\", "));
  EXPECT_THAT(call, HasSubstr("60000L, 0, 0L, \"ZOLO!\", \"Your cards wait\""));
  EXPECT_THAT(call, HasSubstr(R"(3, "{"templateId":"17"}")"));
  EXPECT_EQ(schedule(NotificationRepeatType::eMonth, true, "Hi"), 1);
  // A month counts as 30 days: 30 * 24 * 3600 * 1000 = 2592000000 ms. That is beyond a signed
  // 32-bit number, so it has to be passed as a long.
  EXPECT_THAT(calls().at(0), HasSubstr("\"RuntimePush\", \"RuntimePush\", 60000L, 1, 2592000000L"));

  // A second component goes on with 2 instead of starting at 0 again, so the counter isn't kept in
  // the component alone. Equal numbers would let one reminder replace another.
  auto* later = SceneObject::create("Later")->add<LocalNotificationMgr>();
  later->Init();
  EXPECT_EQ(
      later->NotificationMessage(1, "", 1, NotificationRepeatType::eNone, false, "", "", "", 0), 2);
  calls();
  // -1 is no reminder's number, so nothing is sent to Java.
  later->CancelNotification(-1);
  EXPECT_TRUE(calls().empty());
  // The name must not lead out of the icons' folder. It is refused with a line in the log.
  later->ReleaseIcon("../../evil.png", true);
  log.expect("is no icon's name");
}

TEST_F(Services, TheReminderThatOpenedTheGameIsToldOnce) {
  auto* reminders = SceneObject::create("Reminders")->add<LocalNotificationMgr>();
  Notifications::openedWith = R"({"templateId":"17"})";
  // Without a handler the data must be kept, not dropped, or the scripts would never hear of it.
  reminders->onFocus(true);  // there are no scripts yet
  // The handler appends, so telling it twice would show as a doubled text.
  run("heard = '' hub.OnFocusByNotificationCallback = function(data) heard = heard .. data end");
  reminders->onFocus(false);
  reminders->onFocus(true);
  reminders->onFocus(true);
  EXPECT_EQ(run("return heard"), R"({"templateId":"17"})");
}

// --- Location ---

TEST_F(Services, APlaceIsToldOrItsAbsence) {
  run(R"(
      hub.LocationCallbackHandler_OnUpdateLocationInfo = function(a, b) heard = heard .. a .. ',' .. b .. ' ' end
      hub.LocationCallbackHandler_OnUpdateLocationResult = function(ok) heard = heard .. tostring(ok) end)");
  auto* location = SceneObject::create("Location")->add<LocationServiceMgr>();
  // What the scripts hear, how the phone behaves, whether the player allows it, and the log line
  // to expect, or null for none.
  struct Case {
    const char* heard;
    LocationScript script;
    bool isAllowed = true;
    const char* line = nullptr;
  };
  // A place counts if its latitude is possible: 91 is beyond 90 degrees, so the scripts hear
  // "false" and no coordinates. The other cases fail because the player forbids it, the phone
  // finds no place, or the answer takes too long.
  for (auto& [heard, script, isAllowed, line] :
       {Case{"52.5,13.25 true", {3, false, 52.5f, 13.25f}}, Case{"false", {3, false, 91, 0}},
        Case{"false", {0, false, 1, 1}, false},
        Case{"false", {3, true, 0, 0}, true, "Unable to determine device location"},
        Case{"false", {60, false, 1, 1}, true, "Initializing Timeout!"}}) {
    run("heard = ''");
    Location::script = script;
    Location::enabledByUser = isAllowed;
    location->StartLocationService();
    // 120 * 0.25 s = 30 s, long enough for the timeout to strike in the last case.
    for (int i = 0; i < 120; ++i) clock.step(0.25);
    EXPECT_EQ(run("return heard"), heard);
    if (line) log.expect(line);
    location->StopLocationService();
  }
  // One degree along the equator is 6371000 m * pi / 180, about 111195 m. Equal places must give
  // exactly 0; a NaN from rounding would fail the comparison too.
  EXPECT_NEAR(LocationServiceMgr::CalcDistance(0, 0, 0, 1), 111195, 1);
  EXPECT_EQ(LocationServiceMgr::CalcDistance(52.5, 13.25, 52.5, 13.25), 0);
}

// --- Texts of players ---

TEST_F(Services, RefusedTextsAreReplaced) {
  struct Case {
    const char *answer, *shown, *line = nullptr;
  };
  // Of these answers only code 403 replaces the word. The code may be a number or a text, and an
  // answer without a code, or one that isn't JSON, lets the word pass.
  for (auto& [answer, shown, line] :
       {Case{R"({"code":200})", "word"}, Case{R"({"code":"200"})", "word"},
        Case{R"({"code":403})", "***"}, Case{"{}", "word"}, Case{"no", "word", "JSON"}}) {
    javaStandIn().answer("com.halcyra.tools.EnvSDKManager", "reviewWordsInMotor",
                         std::string(answer));
    EXPECT_EQ(EnvSDKManager::reviewAndReplaceWords("word", "1", "chat"), shown) << answer;
    // The word is the first argument in C++ but the last one in Java.
    EXPECT_THAT(calls(),
                ElementsAre("EnvSDKManager.reviewWordsInMotor(\"1\", \"chat\", \"word\")"));
    log.take();
  }
}

TEST_F(Services, TheReviewIsPreparedAside) {
  setKeys({{"EnvSDKManager.secretKey_CN", "abc"}, {"EnvSDKManager.host_CN", "review.example"}});
  auto* review = SceneObject::create("Review")->add<EnvSDKManager>();
  // InitFinishFrame stays 0 until the work is done. The wait ends on a negative value as well,
  // which the next check then refuses.
  EXPECT_TRUE(clock.stepUntil([&] { return review->InitFinishFrame != 0; }));
  EXPECT_GT(review->InitFinishFrame, 0);
  // A thread of its own has to attach to the Java VM before it calls Java and detach before it
  // ends, so both must frame the call.
  EXPECT_THAT(
      calls(),
      ElementsAre("attach", "EnvSDKManager.initSDKInMotor(\"kt4\", \"abc\", \"review.example\")",
                  "detach"));
}

// --- Orders and records ---

TEST_F(Services, OrdersAreSigned) {
  ScriptedServer server;
  setKeys({{"OrderApply.GameId", "g1"},
           {"OrderApply.ApiKey", "secret"},
           {"OrderApply.BaseUrl", server.address()}});
  const std::string path = "/quorpay/games/g1/orders";
  server.answer("POST", path, R"({"order": {"id": "o7"}})");
  Ref<Payment> payment = OrderApply::apply("u 1", "a&b", "6");
  EXPECT_TRUE(payment->success);
  EXPECT_EQ(payment->order_id, "o7");
  auto request = server.take().at(0);
  // The body is percent-encoded, so the "&" in the name "a&b" can't start a new field.
  EXPECT_EQ(request.body, "uid=u%201&goods_name=a%26b&price=6");
  // The signature covers the plain values, not the encoded body: method, time, fields and path,
  // each on its own line. The time is taken from the request because it differs from run to run.
  const std::string signedText = "POST\n" + request.headers["x-quorpay-timestamp"] +
                                 "\nuid=u 1&goods_name=a&b&price=6\n" + path;
  EXPECT_EQ(request.headers["authorization"],
            "QUORPAY :" + base64(hmac(DigestKind::Sha1, "secret", signedText)));

  // A refused order is reported in the payment. An answer with status 200 that lacks the order
  // throws instead, so callers have to deal with both.
  server.answerOnly("POST", path, {500, "", {}, false});
  EXPECT_FALSE(OrderApply::apply("u", "g", "6")->success);
  server.answerOnly("POST", path, {200, "{}", {}, false});
  EXPECT_THROW(OrderApply::apply("u", "g", "6"), std::exception);
  setKeys({{"OrderApply.BaseUrl", "http://shop.example"}});
  EXPECT_EQ(OrderApply::apply("u", "g", "6")->error_msg, "only https is allowed");
}

TEST_F(Services, RecordsOfTheSdkGoThereAndBack) {
  // Texts are accepted for truth values and numbers: "True" becomes true and "1.5" becomes 1.5.
  // The remark is read but not written back, so the script appends it to show that it arrived.
  EXPECT_EQ(
      run(R"(
      local info = HxPlexaSdk.Motor3d.AccountInfo.fromJsonData('{"accountId":"7","idType":"x","nickname":"n",' ..
        '"icon":"","remark":"r","inGame":"True","rankScore":"1.5","rank":9}')
      return info:toJsonData() .. info.remark)"),
      R"({"accountId":"7","idType":"x","nickname":"n","icon":"","inGame":true,"rankScore":1.5,"rank":9}r)");
  EXPECT_THROW(AccountInfo::fromJsonData(parseJson("{}")), JsonError);
  ShareInfo share;
  share.toUserList = {"a", "b"};
  // The list is packed as a JSON text inside the JSON, not as an array.
  EXPECT_EQ(share.ToJsonData()["toUserList"], R"(["a","b"])");
  EXPECT_EQ(run("local P = HxPlexaSdk.Motor3d.ConstProp return P.MODE_HAS_SHARE .. P.UID .. "
                "P.AUTH_KAKAO"),
            "FEATURE_HAS_SHAREUIN13");
}

// --- Streams and upright screens ---

TEST_F(Services, TheStreamingToolAnswersTheScripts) {
  auto* tool = SceneObject::create("VintroSdkManager")->add<VintroSdkManager>();
  // The tool registers its object's name for callbacks in its first frame, so the call can't be
  // checked earlier.
  clock.step(0.1);
  EXPECT_THAT(calls().at(0), HasSubstr("__vintroSetCallbackModule(\"VintroSdkManager\")"));
  run("hub.onControlCallback = function(text) heard = text end");
  tool->OnVintroCallback(R"({"callType":"GetJsonDataCallback"})");
  tool->OnVintroCallback(R"({"callType":"ControlCallback"})");
  EXPECT_EQ(run("return heard"), R"({"callType":"ControlCallback"})");
  // A message without a callType throws to whoever delivered it.
  EXPECT_THROW(tool->OnVintroCallback("{}"), JsonError);
}

TEST_F(Services, UprightScreensAreTurned) {
  auto* fix = SceneObject::create("Fix")->add<FixIOSScreenPortrait>();
  Device::heldOrientation = Orientation::Portrait;
  std::vector<Orientation> wanted;
  // Notes the wanted orientation after each frame. The six entries are one frame with the fix off,
  // four with it on, and one with the phone held in landscape.
  auto step = [&] {
    clock.step(0.1);
    wanted.push_back(Device::wantedOrientation);
  };
  step();
  FixIOSScreenPortrait::Enable_Screen_Orientation_Fix = fix->_canFixScreenOrientation = true;
  for (int i = 0; i < 4; ++i) step();
  Device::heldOrientation = Orientation::LandscapeLeft;
  step();
  using enum Orientation;
  // Once the fix is on, an upright phone is sent left, right, left and then Auto. It stays at Auto
  // after the phone is turned.
  EXPECT_THAT(wanted,
              ElementsAre(LandscapeLeft, LandscapeLeft, LandscapeRight, LandscapeLeft, Auto, Auto));
}

}  // namespace
}  // namespace kvrn
