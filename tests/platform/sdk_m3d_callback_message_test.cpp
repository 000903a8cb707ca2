/*
 * Checks the way of SDK messages from Java into the script handlers in the hub. The fixture starts
 * the phone part and fills the hub with handlers that write down their name and arguments; send()
 * then delivers a message, lets a frame pass and returns what they wrote. The tests cover messages
 * that arrive, wrong ones that must reach no handler, secrets in the log, and the end of the
 * application.
 */
#include "platform/sdk_m3d_callback_message.h"

#include "engine/frame/frame.h"
#include "engine/scene/scene_object.h"
#include "phone_fixture.h"
#include "platform/platform_start.h"

namespace kvrn {
namespace {

struct SdkMessages : PhoneTest {
  SdkMessages() {
    startPhone();
    clock.step(0.1);
    // A handler's last argument is the whole message. Where it equals the global "sent", the
    // record says "all", which keeps the expected texts short and still proves that the message
    // came unchanged.
    run(R"lua(
      heard = {}
      for _, name in ipairs{"plexasdkCallback", "onFinishInit", "onLoginDone", "onLogOutDone",
                            "OnOrderCheck", "onShareCall", "onWebViewNativeCall",
                            "onExtendFuncCall", "onProtocolFinish"} do
        hub[name] = function(...)
          local values = {...}
          values[#values] = values[#values] == sent and "all" or values[#values]
          heard[#heard + 1] = name .. "(" .. table.concat(values, ", ") .. ")"
        end
      end)lua");
    // Drops the log and the calls of the start, so that tests see just their own.
    forget();
  }
  void forget() {
    log.take();
    calls();
  }
  // As Java does it. Answers what the scripts heard.
  std::string send(const std::string& json, const char* method = "OnSdkMsgCallback") {
    // Must be set before the message goes out, because the handlers compare with it while they
    // run.
    LuaHostManager::GetLuaEnv()->setGlobal("sent", json);
    message("PlexaSdkManager", method, json);
    clock.step(0.1);
    return run("local all = table.concat(heard, ' ') heard = {} return all");
  }
};

TEST_F(SdkMessages, ReachTheScripts) {
  javaStandIn().answer(kSdk, "getPropStr", "server answer");
  // Types are matched by case: "onLogoutDone" is heard, "OnLogoutDone" is not. A login hands on
  // the answer of getPropStr instead of its data, and a share leaves its data out.
  const std::pair<const char*, const char*> cases[] = {
      {R"("OnFinishInit","code":1,"data":"x")", "onFinishInit(1, x, all)"},
      {R"("OnLoginDone","code":0,"data":"x")", "onLoginDone(0, server answer, all)"},
      {R"("onLogoutDone","code":2,"data":"x")", "onLogOutDone(2, x, all)"},
      {R"("OnLogoutDone","code":2,"data":"x")", ""},
      {R"("OnShare","code":-1,"data":{"a":1})", "onShareCall(-1, all)"},
      {R"("OnWebViewNativeCall","code":1,"data":"x")", "onWebViewNativeCall(1, x, all)"},
      {R"("OnExtendFuncCall","code":1,"data":"x")", "onExtendFuncCall(1, x, all)"},
      {R"("OnProtocolFinish","code":1,"data":true)", "onProtocolFinish(1, True, all)"},
      {R"("OnQueryRank","code":1,"data":[])", ""},
      {R"("OnOrderCheck","code":0,"data":{"orderId":"o1","sdkOrderId":"","pid":"p",)"
       R"("productCurrentPrice":1,"productCount":1,"orderDesc":"","orderStatus":2,)"
       R"("orderErrReason":""})",
       "OnOrderCheck(0, o1, 2, all)"},
  };
  for (auto& [json, heard] : cases) {
    EXPECT_EQ(send("{\"callbackType\":" + std::string(json) + "}"), heard) << json;
  }
  log.expect("OnOrderCheck: code=0 order=o1 status=OS_SDK_CHECK_OK");
  log.expect("pay successfully");
  // This entry point takes plain text: nothing is parsed before the script gets it.
  EXPECT_EQ(send("any text", "OnPlexasdkCallback"), "plexasdkCallback(all)");
}

TEST_F(SdkMessages, ThatAreWrongReachNobody) {
  // One fault each: a missing entry, a wrong type, or a number too large. 4294967296 is 2^32,
  // which would become 0 if it were cut to 32 bits instead of refused.
  for (auto json : {
           "no json",
           R"({"callbackType":"OnShare","data":1})",
           R"({"callbackType":"OnShare","code":1})",
           R"({"callbackType":"OnShare","code":"1","data":1})",
           R"({"callbackType":"OnShare","code":4294967296,"data":1})",
           R"({"callbackType":"Unknown","code":1})",
           R"({"callbackType":"OnFinishInit","code":1,"data":{}})",
           R"({"callbackType":"OnOrderCheck","code":1,"data":{"orderId":"o1"}})",
           R"({"callbackType":"OnSuccess","code":1,"data":{"code":2}})",
       }) {
    EXPECT_EQ(send(json), "") << json;
    log.expect("JsonError");
  }
  // A handler that throws is logged, and one that is absent must not make send() fail.
  run("hub.onShareCall = function() error('broken') end");
  send(R"({"callbackType":"OnShare","code":1,"data":1})");
  log.expect("broken");
  run("hub.onShareCall = nil");
  send(R"({"callbackType":"OnShare","code":1,"data":1})");
}

TEST_F(SdkMessages, ShowInTheLogWithoutTokens) {
  send(R"({"callbackType":"OnSuccess","code":1,"data":{"code":7,"message":"fine"}})");
  log.expect("Log: CallbackMessage - OnSuccess: code=7, message=fine");
  // The token sits in JSON inside a JSON text, so looking at the outer keys alone would let it
  // through.
  send(R"({"callbackType":"OnLoginDone","code":1,"data":"{\"token\":\"t-1\"}","Session":"s-1"})");
  send(R"({"token":"t-1"})", "OnPlexasdkCallback");
  javaStandIn().answer(kSdk, "getPropStr", "Anna");
  send("", "HX_NOTIFICATION_LOGIN");
  auto lines = log.take();
  EXPECT_EQ(lines.back(), "Log: HX_NOTIFICATION_LOGIN\nUID:Anna\nUserName:Anna\n");
  for (auto& line : lines) EXPECT_THAT(line, testing::Not(testing::ContainsRegex("t-1|s-1")));
}

TEST_F(SdkMessages, EndTheApplication) {
  send(R"({"callbackType":"OnExitView","code":1,"data":""})");
  // The order counts: the SDK is told to exit before the application quits.
  EXPECT_EQ(calls(), (Texts{"SdkM3d->exit()", "quit"}));
  EXPECT_TRUE(FrameLoop::quitting());
}

}  // namespace
}  // namespace kvrn
