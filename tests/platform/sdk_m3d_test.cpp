/*
 * Checks the bridge between scripts, C++ and the SDK's Java classes. Script calls are run one at a
 * time and the Java calls they cause are compared as text, with class, method and arguments.
 * Further tests follow null and failures back to the caller, turn orders into JSON and back, and
 * make sure that secrets reach Java but not the log.
 */
#include "platform/sdk_m3d.h"

#include "engine/base/json.h"
#include "engine/base/secrets.h"
#include "phone_fixture.h"

namespace kvrn {
namespace {

using SdkM3dTest = PhoneTest;

TEST_F(SdkM3dTest, CallsTheMethodsThatJavaHas) {
  run("S = HxPlexaSdk.Motor3d.SdkM3d  M = HxPlexaSdk.Motor3d");
  // Each script stands beside the exact Java calls it must cause. Optional arguments change the
  // call: hxPresentQRCodeScanner goes out with none or with two, and regProduct sends four plain
  // values, or one JSON text when a table of SDK ids is given. The last script must cause no call
  // at all.
  const std::pair<const char*, Texts> cases[] = {
      {"S.hxLogin()", {"SdkM3d->hxLogin()"}},
      {"S.isBinded('qq')", {R"(SdkM3d->isBinded("qq"))"}},
      {"S.setPropStr('a', nil)", {R"(SdkM3d->setPropStr("a", null))"}},
      {"S.getPropInt('a', 7)", {R"(SdkM3d->getPropInt("a", 7))"}},
      {"S.hxUpdateRank('r', 0.5)", {R"(SdkM3d->hxUpdateRank("r", 0.5))"}},
      {"S.hxSendProfile('{}', true)", {R"(SdkM3d->hxSendProfile("{}", true))"}},
      {"S.hxPresentQRCodeScanner()", {"SdkM3d->hxPresentQRCodeScanner()"}},
      {"S.hxPresentQRCodeScanner('e', 3)", {R"(SdkM3d->hxPresentQRCodeScanner("e", 3))"}},
      {"S.hxCreateQRCode('c', 1, 2, 'f')", {R"(SdkM3d->hxCreateQRCode("c", 1, 2, "f"))"}},
      {"S.init()", {"AndroidPlugin.init()"}},
      {"S.getMobileIMEI()", {"AndroidPlugin.getMobileIMEI()"}},
      {"S.hxEVTQ('{}')", {R"(AndroidPlugin.EVTQ("{}"))"}},
      {"S.hxShare('{}')", {R"(SdkM3d.hxShare("{}"))"}},
      {"S.setCallbackModule('x')", {R"(SdkM3d.setCallbackModule("x"))"}},
      {"S.regProduct('p1', 'Coins', 0.99, 10)",
       {R"(OrderInfo.regProduct("p1", "Coins", 0.99f, 10))"}},
      {"S.regProduct('p2', 'Coins', 0.99, 10, {qq = '7'})",
       {R"(OrderInfo.regProduct("{"pid":"p2","productName":"Coins","productPrice":0.99,)"
        R"("eRatio":10,"sdkPids":{"qq":"7"}}"))"}},
      {"q = M.QueryRankInfo() q.queryRankType = M.QueryRankInfo.QUERY_RANK_TYPE_SCORE "
       "S.hxQueryRank(q)",
       {R"(SdkM3d.hxQueryRank("{"queryRankType":"QUERY_RANK_TYPE_SCORE","queryRankScope":""}"))"}},
      {"S.setSdk('x') S.removeCheckedOrders('1') S.setJFVauthWithKey('a', 'b', true)", {}},
  };
  for (auto& [text, expected] : cases) {
    run(text);
    EXPECT_EQ(calls(), expected) << text;
  }
  EXPECT_EQ(run("return S.getCheckedOrders().Count"), "0");
  EXPECT_EQ(run("return M.HxOrderInfo.getProduct('p2').name"), "Coins");
  // A product id can be registered once. The second try throws before Java is called, and the
  // first name, "Coins", stays. A nil order is refused just as early.
  EXPECT_THROW(run("S.regProduct('p1', 'Other', 1, 1)"), ScriptError);
  EXPECT_THROW(run("S.hxCheckOrder(nil)"), ScriptError);
  EXPECT_EQ(calls(), Texts{});
  EXPECT_EQ(run("return M.HxOrderInfo.getProduct('p1').name"), "Coins");
  log.take();
}

TEST_F(SdkM3dTest, GivesNullBackAndFailuresToTheCaller) {
  javaStandIn().answer(kSdk, "getPropStr", JavaValue());
  // Null and the empty text are different answers: null becomes nullopt, "" stays "".
  EXPECT_EQ(SdkM3d::getPropStr("USR_NAME"), std::nullopt);
  javaStandIn().answer(kSdk, "getPropStr", "");
  EXPECT_EQ(SdkM3d::getPropStr("USR_NAME"), "");

  // The count is compared after two failed calls: an exception on the way must not leave a Java
  // handle open.
  int open = JavaHandle::open;
  javaStandIn().fail(kSdk, "hasLogin", "no service");
  javaStandIn().fail(kPlugin, "EVTQ", "no service");
  EXPECT_THROW(SdkM3d::hasLogin(), JavaError);
  EXPECT_THROW(SdkM3d::hxEVTQ("{}"), JavaError);
  EXPECT_EQ(JavaHandle::open, open);
  // The last line is still the one written before the call, so the failure itself reaches the
  // caller as an exception and is not logged here.
  EXPECT_EQ(log.take().back(), "Log: Motor3D callRawSdkApi " + kPlugin + " EVTQ calling...");
}

TEST_F(SdkM3dTest, ReadsAndWritesOrders) {
  // A new order writes each entry, with a price of -1 and a count of 1 as its defaults.
  auto written = make<HxOrderInfo>()->ToJsonData();
  EXPECT_EQ(jsonText(written),
            R"({"orderId":"","sdkOrderId":"","pid":"","productCurrentPrice":-1,"productCount":1,)"
            R"("orderDesc":"","orderStatus":0,"orderErrReason":"","orderEtc":"","jfExtInfo":"",)"
            R"("signature":"","orderChannel":"","transactionReceipt":"","userData":""})");
  // Reading is more lenient than writing: the price may be a text, here "0.99", and userData may
  // be absent.
  written["productCurrentPrice"] = "0.99";
  written["orderStatus"] = 2;
  written.erase("userData");
  auto order = HxOrderInfo::FromJsonData(written);
  EXPECT_EQ(order->productCurrentPrice, 0.99f);
  EXPECT_EQ(order->orderStatus, OrderStatus::OS_SDK_CHECK_OK);
  // Each entry has a field of its own.
  for (auto& [key, value] : written.items()) {
    // Gives each text a value made from its own key, so two fields mixed up in FromJsonData would
    // show. The price is left out because it must stay readable as a number.
    if (value.is_string() && key != "productCurrentPrice") value = "the " + key;
  }
  order = HxOrderInfo::FromJsonData(written);
  EXPECT_EQ(order->productId + ", " + order->sdkOrderId + ", " + order->transactionReceipt,
            "the pid, the sdkOrderId, the transactionReceipt");
  for (auto [key, value] : {std::pair<const char*, Json>{"orderId", 5},
                            {"productCount", "many"},
                            {"userData", 5},
                            {"pid", nullptr}}) {
    // Works on a copy, so each round has a single fault. userData may be missing, but if it is
    // there it must be a text.
    Json wrong = written;
    wrong[key] = value;
    EXPECT_THROW(HxOrderInfo::FromJsonData(wrong), JsonError) << key;
  }
  written.erase("orderId");
  EXPECT_THROW(HxOrderInfo::FromJsonData(written), JsonError);
  EXPECT_THROW(HxOrderInfo::FromJsonData(Json("text")), JsonError);
}

TEST_F(SdkM3dTest, KeepsSecretsOutOfTheLog) {
  auto order = make<HxOrderInfo>();
  order->orderId = "o1";
  order->transactionReceipt = "receipt-1";
  SdkM3d::hxConsume(order);
  // Java needs the real receipt, so hiding it may touch the logged text only, not the argument.
  EXPECT_THAT(calls(), testing::ElementsAre(testing::HasSubstr("receipt-1")));
  auto lines = log.take();
  EXPECT_THAT(lines.at(0), testing::HasSubstr("\"orderId\":\"o1\""));
  EXPECT_THAT(lines.at(0), testing::HasSubstr("\"transactionReceipt\":\"***\""));

  // A text with nothing to hide comes back unchanged, even its space and "1.0". Keys match in
  // upper or lower case, the whole value is replaced, even an object, and JSON inside texts is
  // searched too, here two levels deep. "signatures" isn't "signature" and stays. Where something
  // is hidden the text is written anew, which turns "\/" into "/". Broken JSON that names a token
  // is hidden entirely.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"a": 1.0})", R"({"a": 1.0})"},
      {R"({"Access_TOKEN":"x","b":[{"Pwd":{"c":1}}]})",
       R"({"Access_TOKEN":"***","b":[{"Pwd":"***"}]})"},
      {R"({"data":"{\"sessionId\":\"x\",\"n\":\"[{\\\"vauth\\\":1}]\"}"})",
       R"({"data":"{\"sessionId\":\"***\",\"n\":\"[{\\\"vauth\\\":\\\"***\\\"}]\"}"})"},
      {R"({"signature":"x","signatures":"y"})", R"({"signature":"***","signatures":"y"})"},
      {R"({"page":"https:\/\/a.com\/?token=x"})", R"({"page":"https://a.com/?token=***"})"},
      {"token: x", "token: x"},
      {"{broken", "{broken"},
      {R"({"token":"x)", "***"},
      {"", ""},
  };
  for (auto& [text, shown] : cases) EXPECT_EQ(withoutSecrets(text), shown);
}

}  // namespace
}  // namespace kvrn
