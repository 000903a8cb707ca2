#include "platform/sdk_m3d_callback_message.h"

#include "core/script/lua_host_manager.h"
#include "engine/base/json.h"
#include "engine/base/numbers.h"
#include "engine/base/secrets.h"
#include "engine/device/device.h"
#include "platform/sdk_m3d.h"

namespace kvrn {

namespace {

using Hub = LuaNotifyHandler;

struct Answer {
  int32_t code;
  const Json& data;
  const std::string& message;  // the whole of it

  std::string text() const {
    if (!data.is_string()) throw JsonError("\"data\" is no text");
    return data.get<std::string>();
  }
};

void log(std::string_view text) { log::info("CallbackMessage - " + std::string(text)); }

// "OnShare: code=0, msg=..."
void log(const char* type, int32_t code, const std::string& text, const char* name = "msg") {
  log(formatText("{0}: code={1}, {2}={3}", {type, code, name, withoutSecrets(text)}));
}

// Answers whose payload is a text.
template <auto field>
void tell(const char* type, const Answer& answer) {
  std::string text = answer.text();
  log(type, answer.code, text);
  notify<field>(answer.code, text, answer.message);
}

void hearLogin(const Answer& answer) {
  log(formatText("OnLoginDone: code={0}, msg={1}, jsonStr={2}",
                 {answer.code, withoutSecrets(answer.text()), withoutSecrets(answer.message)}));
  Ref<Hub> hub = LuaNotifyHandler::m_notifyCallback;
  if (!hub || !hub->onLoginDone) return;
  std::string server = SdkM3d::getPropStr("VAUTH_JSON").value_or("");
  notify<&Hub::onLoginDone>(answer.code, server, answer.message);
}

void hearOrder(const Answer& answer) {
  auto order = HxOrderInfo::FromJsonData(answer.data);
  log(formatText("OnOrderCheck: code={0} order={1} status={2}",
                 {answer.code, order->orderId, nameOf(order->orderStatus)}));
  bool isPaid = order->orderStatus == OrderStatus::OS_SDK_CHECKING ||
                order->orderStatus == OrderStatus::OS_SDK_CHECK_OK;
  log::info(isPaid ? "pay successfully" : "pay fail");
  notify<&Hub::OnOrderCheck>(answer.code, order->orderId, static_cast<int32_t>(order->orderStatus),
                             answer.message);
}

// The code that counts is the one inside the payload.
void logInner(const char* type, const Answer& answer, const char* name) {
  log(type, jsonGet<int32_t>(answer.data, "code"), jsonGet<std::string>(answer.data, name), name);
}

// All others are ignored.
const std::map<std::string, void (*)(const Answer&), std::less<>> answers{
    {"OnFinishInit", [](auto& a) { tell<&Hub::onFinishInit>("OnFinishInit", a); }},
    {"OnLoginDone", &hearLogin},
    {"onLogoutDone", [](auto& a) { tell<&Hub::onLogOutDone>("OnLogoutDone", a); }},
    {"OnLeaveSdk", [](auto& a) { log("OnLeaveSdk", a.code, a.text()); }},
    {"OnOrderCheck", &hearOrder},
    {"OnContinue", [](auto& a) { log("OnContinue", a.code, a.text()); }},
    {"OnExitView",
     [](auto& a) {
       log("OnExitView", a.code, a.text());
       SdkM3d::exit();
       Device::quit();
     }},
    {"OnIsDarenUpdated",
     [](auto& a) {
       if (!a.data.is_boolean()) throw JsonError("\"data\" is neither true nor false");
       log("OnIsDarenUpdated", a.code, jsonPlainText(a.data));
     }},
    {"OnShare",
     [](auto& a) {
       log("OnShare", a.code, a.message);
       notify<&Hub::onShareCall>(a.code, a.message);
     }},
    {"OnWebViewNativeCall",
     [](auto& a) { tell<&Hub::onWebViewNativeCall>("OnWebViewNativeCall", a); }},
    {"OnExtendFuncCall", [](auto& a) { tell<&Hub::onExtendFuncCall>("OnExtendFuncCall", a); }},
    {"OnSuccess", [](auto& a) { logInner("OnSuccess", a, "message"); }},
    {"OnFailure", [](auto& a) { logInner("OnFailure", a, "message"); }},
    {"OnCodeScannerFinish", [](auto& a) { logInner("OnCodeScannerFinish", a, "extra"); }},
    {"OnProtocolFinish",
     [](auto& a) {
       std::string text = jsonPlainText(a.data);
       log("OnProtocolFinish", a.code, text);
       notify<&Hub::onProtocolFinish>(a.code, text, a.message);
     }},
};

}  // namespace

void SdkM3dCallbackMessage::OnPlexasdkCallback(const std::string& jsonstr) {
  log("OnPlexasdkCallback message: jsonstr=" + withoutSecrets(jsonstr));
  notify<&Hub::plexasdkCallback>(jsonstr);
}

void SdkM3dCallbackMessage::OnSdkMsgCallback(const std::string& jsonstr) {
  log("OnGameSdkCallback message: jsonstr=" + withoutSecrets(jsonstr));
  Json message = parseJson(jsonstr);
  auto type = jsonGet<std::string>(message, "callbackType");
  Answer answer{jsonGet<int32_t>(message, "code"), jsonMember(message, "data"), jsonstr};
  if (auto found = answers.find(type); found != answers.end()) found->second(answer);
}

// --- Notices that only show in the log ---

static void note(const std::string& name, const std::string& more = "") {
  log::info(name);
  log::info(name + "\n" + more);
}

void SdkM3dCallbackMessage::HX_NOTIFICATION_LOGIN() {
  auto property = [](const char* name) { return SdkM3d::getPropStr(name).value_or(""); };
  note("HX_NOTIFICATION_LOGIN",
       "UID:" + property("UIN") + "\nUserName:" + property("USR_NAME") + "\n");
}

void SdkM3dCallbackMessage::describe(Class<SdkM3dCallbackMessage>& c) {
  using Self = SdkM3dCallbackMessage;
  c.name("SdkM3dCallbackMessage").base<Component>();
  c.methods<&Self::OnPlexasdkCallback, &Self::OnSdkMsgCallback, &Self::HX_NOTIFICATION_LOGIN>();
  c.method<[](Self&) { note("HX_NOTIFICATION_REGISTER"); }>("HX_NOTIFICATION_REGISTER");
  c.method<[](Self&) { note("HX_NOTIFICATION_LOGOUT"); }>("HX_NOTIFICATION_LOGOUT");
  c.method<[](Self&) { note("HX_NOTIFICATION_CLOSE_MANAGERVIEW"); }>(
      "HX_NOTIFICATION_CLOSE_MANAGERVIEW");
  c.method<[](Self&) { note("HX_NOTIFICATION_CLOSE_FFVIEW"); }>("HX_NOTIFICATION_CLOSE_FFVIEW");
  c.method<[](Self&) { note("HX_NOTIFICATION_CLOSE_PAUSEVIEWR"); }>(
      "HX_NOTIFICATION_CLOSE_PAUSEVIEW");
  c.method<[](Self&) { note("HX_NOTIFICATION_FINSIH_SHARE"); }>("HX_NOTIFICATION_FINSIH_SHARE");
}

}  // namespace kvrn
