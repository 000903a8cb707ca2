/*
 * Carries calls to the SDK's Java classes by two roads. sdk::call serves the methods listed in
 * SDK_METHODS: it fetches the SDK's object through getInst and calls the method on it. The methods
 * written out here call static Java methods through callRawSdkApi, except getMobileIMEI, which
 * needs a result and asks the class itself. Both roads write a log line before entering Java, so a
 * failing call still leaves its name in the log. Nothing is kept between calls.
 */
#include "platform/sdk_m3d.h"

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/object/hotfix.h"

namespace kvrn {

namespace {

// Shares its name with the namespace it calls. That works because C++ ignores functions when it
// looks up a name before `::`.
void log(const std::string& msg) { log::info(msg); }

void callRawSdkApi(const std::string& className, const std::string& apiName,
                   const JavaArguments& args) {
  // Names the class and the method only; the arguments stay out of the log.
  log("Motor3D callRawSdkApi " + className + " " + apiName + " calling...");
  JavaClass(className).callStatic(apiName, args);
}

// Orders and questions travel as JSON.
template <class Record>
void callWithRecord(const std::string& apiName, const Ref<Record>& record) {
  std::string json = jsonText(record->ToJsonData());
  // The log gets the text after withoutSecrets, while Java gets the full one. Keep the two apart
  // when changing this.
  log(withoutSecrets(json));
  callRawSdkApi(SdkM3d::SDK_JAVA_CLASS, apiName, {json});
}

}  // namespace

JavaValue sdk::call(const char* method, const JavaArguments& arguments, JavaKind result) {
  // Serves the log line only; the call below is steered by `result` itself. A kind without a name
  // of its own is logged as callSdkApi.
  const char* routine = result == JavaKind::Text   ? "callSdkApiReturnString"
                        : result == JavaKind::Int  ? "callSdkApiReturnInt"
                        : result == JavaKind::Bool ? "callSdkApiReturnBool"
                                                   : "callSdkApi";
  log(std::string(routine) + " Motor3D " + method + " calling...");
  // Fetched anew for each call, so no Java object has to be kept or renewed here.
  auto inst = JavaClass(SdkM3d::SDK_JAVA_CLASS).callStatic<JavaObject>("getInst");
  return java::call(JavaCall::Instance, inst.handle(), method, arguments, result);
}

void SdkM3d::init() { callRawSdkApi(SDK_INIT_CLASS, "init", {}); }

SdkM3d::String SdkM3d::getMobileIMEI() {
  log("callAndroidPluginApiReturnString Motor3D getMobileIMEI calling...");
  return JavaClass(SDK_INIT_CLASS).callStatic<String>("getMobileIMEI");
}

void SdkM3d::setCallbackModule(Text module) {
  callRawSdkApi(SDK_JAVA_CLASS, "setCallbackModule", {module});
}

void SdkM3d::hxCheckOrder(const Ref<HxOrderInfo>& order) { callWithRecord("hxCheckOrder", order); }
void SdkM3d::hxConsume(const Ref<HxOrderInfo>& order) { callWithRecord("hxConsume", order); }
void SdkM3d::hxQueryRank(const Ref<QueryRankInfo>& queryRank) {
  callWithRecord("hxQueryRank", queryRank);
}

void SdkM3d::hxShare(Text shareInfo) { callRawSdkApi(SDK_JAVA_CLASS, "hxShare", {shareInfo}); }
// The Java method is called EVTQ and sits in SDK_INIT_CLASS, unlike hxShare above.
void SdkM3d::hxEVTQ(Text strJson) { callRawSdkApi(SDK_INIT_CLASS, "EVTQ", {strJson}); }

void SdkM3d::describe(Class<SdkM3d>& c) {
  c.name("HxPlexaSdk.Motor3d.SdkM3d").base<Component>();
// The name is given as text because each entry is a pointer to some Call::run, which doesn't carry
// the name of the member.
#define SDK_METHOD(name, ...) c.method<SdkM3d::name>(#name);
  SDK_METHODS(SDK_METHOD)
#undef SDK_METHOD
  // Shorter forms.
  c.method<&sdk::Call<"hxPresentQRCodeScanner", void()>::run>("hxPresentQRCodeScanner");
  // Has the same script name as the list's entry but no logo. Java is then asked for a method with
  // four arguments instead of five.
  c.method<&sdk::Call<"hxCreateQRCode", void(Text, int32_t, int32_t, Text)>::run>("hxCreateQRCode");

  c.methods<&SdkM3d::init, &SdkM3d::getMobileIMEI, &SdkM3d::setCallbackModule,
            &SdkM3d::hxCheckOrder, &SdkM3d::hxConsume, &SdkM3d::hxQueryRank, &SdkM3d::hxShare,
            &SdkM3d::hxEVTQ>();
  using Orders = HxOrderInfo;
  // regProduct has several forms, so the cast to a signature picks the one to register. Both forms
  // belong to HxOrderInfo but are offered to scripts under SdkM3d.
  c.method<overload<void(Orders::Text, Text, float, int32_t)>(&Orders::regProduct)>();
  c.method<overload<void(Orders::Text, Text, float, int32_t, const Dict&)>(&Orders::regProduct)>();

  // The methods that do nothing are registered too, so scripts that call them find them.
  c.methods<&SdkM3d::setJFVauthWithKey, &SdkM3d::setSdk, &SdkM3d::getCheckedOrders,
            &SdkM3d::removeCheckedOrders>();
  c.fields<&SdkM3d::SDK_JAVA_CLASS, &HxOrderInfo::SDK_JAVA_CLASS_ORDERINFO,
           &SdkM3d::SDK_INIT_CLASS>();
}

}  // namespace kvrn
