// The developer's platform SDK, which lives on the Java side: accounts, orders, sharing, ranks,
// notices.
//
//   if (SdkM3d::hasLogin()) name = SdkM3d::getPropStr("USR_NAME").value_or("");
//
// Each call is made at once, and what Java throws reaches the caller. What takes longer is answered
// later, with a message to SdkM3dCallbackMessage. Main thread only.
#pragma once

#include "engine/device/java.h"
#include "engine/scene/component.h"
#include "platform/sdk_records.h"

namespace kvrn {

using namespace engine;

namespace sdk {

// A Java method and how it is called. Java looks it up by the kinds of its arguments, too.
template <size_t size>
struct Name {
  // Includes the closing zero, so "hasLogin" needs a size of 9 and the array can be passed on as a
  // C string. A template argument of class type lives as long as the program, so the pointer that
  // `run` passes on doesn't dangle. The member has to stay public: C++ accepts only such types as
  // template arguments.
  char text[size];
  // Not explicit, so that a plain literal can stand as a template argument, as in Call<"hasLogin",
  // bool()>; the size is deduced from the literal. A string literal can't be a template argument
  // by itself, which is why its characters are copied here while compiling.
  constexpr Name(const char (&name)[size]) { std::copy_n(name, size, text); }
};

// The one way from the templates below into Java. It is no template itself, so its body can stay
// in the source file, however many signatures there are. `result` must fit the type that the
// caller then reads from the returned value; `run` takes both from the same R.
JavaValue call(const char* method, const JavaArguments& arguments, JavaKind result);

// Declared without a body: a second argument that isn't a function type matches no specialization
// and stops the build.
template <Name method, class Signature>
struct Call;
// Splits a signature into its result and its arguments. For getPropInt, int32_t(Text prop, int32_t
// defaultVal) gives R = int32_t and A = Text, int32_t. The parameter names are dropped; they serve
// readers of the list.
template <Name method, class R, class... A>
struct Call<method, R(A...)> {
  // An ordinary static function with exactly the listed signature, so its address can be kept in a
  // constant and given to the script description. Text is a reference type, so strings arrive here
  // without a copy.
  static R run(A... arguments) {
    // The declared types decide what Java sees: defaultVal goes out as an int because the list
    // says int32_t, whatever number type the caller wrote. Changing a type in the list can
    // therefore make Java look for another method. R is used twice, to say what kind of result is
    // wanted and to turn the answer into it. Without arguments the braces give an empty list.
    return java::typed<R>(call(method.text, {arguments...}, java::kindOf<R>()));
  }
};

}  // namespace sdk

// Methods of the SDK's one object.
#define SDK_METHODS(F)                                                                           \
  /* Login and account */                                                                        \
  F(hxLogin, void())  /* answers "OnLoginDone" */                                                \
  F(hxLogout, void()) /* answers "onLogoutDone" */                                               \
  F(hxSwitchAccount, void())                                                                     \
  F(hasLogin, bool())                                                                            \
  F(hxGameLoginSuccess, void())                                                                  \
  F(hxGuestBind, void())                                                                         \
  F(isBinded, bool(Text authName))                                                               \
  F(hxDoSdkRealNameRegister, void())                                                             \
  F(hxAntiAddiction, void(Text accessToken))                                                     \
  F(hxVerifyMobile, void(int32_t requestCode))                                                   \
  F(getAuthType, int32_t())                                                                      \
  F(getAuthTypeName, String())                                                                   \
  F(hxUpLoadUserInfo, void())                                                                    \
  F(setUserInfo, void(Text prop, Text val))                                                      \
  F(getUserInfo, String(Text prop))                                                              \
  F(hxSetUserIdentifier, void(Text userIdentifier))                                              \
  /* Properties, features and channels */                                                        \
  F(getPropStr, String(Text prop))                                                               \
  F(setPropStr, void(Text prop, Text val))                                                       \
  F(getPropInt, int32_t(Text prop, int32_t defaultVal))                                          \
  F(setPropInt, void(Text prop, int32_t val))                                                    \
  F(resetCommonProp, void())                                                                     \
  F(hasFeature, bool(Text feature))                                                              \
  F(hxHasPlatform, bool(Text platform))                                                          \
  F(setDebugMode, void(bool v))                                                                  \
  F(getChannel, String())                                                                        \
  F(getPlatform, String())                                                                       \
  F(getAppChannel, String())                                                                     \
  F(getUdid, String())                                                                           \
  F(getSDKVersion, String(Text channel))                                                         \
  F(getFFChannel, String())                                                                      \
  F(getFFChannelByPid, String(Text pid))                                                         \
  F(getChannelByImsi, String())                                                                  \
  F(getChannelByImsiEx, String())                                                                \
  F(getCCTypeByImsi, String())                                                                   \
  F(hxGetChannelID, String())                                                                    \
  F(hxUpdateApi, void(Text key, Text platform))                                                  \
  F(handleOnPause, void())                                                                       \
  F(handleOnResume, void())                                                                      \
  F(exit, void())                                                                                \
  /* Orders; see also below */                                                                   \
  F(hxPrePay, void())                                                                            \
  F(hxVerifyOrder, void())                                                                       \
  /* Friends, ranks and achievements */                                                          \
  F(hxApplyFriend, void(Text accountId))                                                         \
  F(hxQueryFriendList, void())                                                                   \
  F(hxQueryFriendListInGame, void())                                                             \
  F(hxQueryAvailablesInvitees, void())                                                           \
  F(hxQueryMyAccount, void())                                                                    \
  F(hxUpdateRank, void(Text rankType, double score))                                             \
  F(hxUpdateEvent, void(Text eventId, int32_t incrementAmount))                                  \
  F(hxUpdateAchievement, void(Text achievenmentId, int32_t step))                                \
  F(hxDisplayLeaderboard, void(Text leaderboardId))                                              \
  F(hxDisplayAchievement, void())                                                                \
  F(hxOpenNearby, void())                                                                        \
  F(hxShowDaren, void())                                                                         \
  F(hxIsDarenUpdated, void()) /* answers "OnIsDarenUpdated" */                                   \
  F(hxSendProfile, void(Text json, bool isUpdate))                                               \
  F(hxMoreGame, void())                                                                          \
  /* Views, notices, web and customer service */                                                 \
  F(hxOpenManager, void())                                                                       \
  F(hxOpenPauseView, void())                                                                     \
  F(hxOpenExitView, void()) /* answers "OnExitView" */                                           \
  F(hxSetFloatBtnVisible, void(bool v))                                                          \
  F(hxShowWeb, void(Text url))                                                                   \
  F(hxOpenWebView, void(Text url))                                                               \
  F(hxShowCompactView, void(bool isRead))                                                        \
  F(hxShowFAQs, void())                                                                          \
  F(hxShowConversation, void())                                                                  \
  F(hxShowBoard, void(Text category, Text termId, Text title))                                   \
  F(hxOpenMurmur, void())                                                                        \
  F(hxCloseFlash, void())                                                                        \
  F(hxGetNotice, void(bool isforce))                                                             \
  F(hxGetAnnouncementInfo, void())                                                               \
  F(hxHasNotification, bool())                                                                   \
  /* Reports, further requests and callbacks */                                                  \
  F(hxCollectEvent, void(Text eventId))                                                          \
  F(hxTrackCustomEvent, void(Text eventName, Text json))                                         \
  F(hxFlushCustomEvents, void())                                                                 \
  F(hxExtendFunc, void(Text jsonStr)) /* answers "OnExtendFuncCall" */                           \
  F(hxvGenericFunctionCall, void(Text specs))                                                    \
  F(hxCallbackSuccess, void(Text method))                                                        \
  F(hxCallbackFail, void(Text method))                                                           \
  /* QR codes */                                                                                 \
  F(hxPresentQRCodeScanner, void(Text extra, int32_t requestCode))                               \
  F(hxScannerQRCode, void(Text qrCodeFile))                                                      \
  F(hxCreateQRCode, void(Text content, int32_t width, int32_t height, Text fileName, Text logo)) \
  /* Live streaming */                                                                           \
  F(hxVintroStartService, void())                                                                \
  F(hxVintroStopService, void())                                                                 \
  F(isVintroRecording, bool())                                                                   \
  F(isVintroRecordMic, bool())                                                                   \
  F(getVintroWindowState, int32_t())                                                             \
  F(getVintroPerformance, int32_t())

// Has only static members, and none of them changes at run time, so callers need no instance. The
// listed methods are called on the object that getInst returns, the written ones on a Java class.
// To add a method of the first sort, one line in SDK_METHODS is enough: it makes both the C++
// member and the script entry. The compiler can't compare that line with Java, so a wrong name or
// type shows up only when the method is called.
class SdkM3d : public Component {
 public:
  // Goes through SDK_METHODS a second time and adds what the list can't express, such as shorter
  // forms under a name that is already taken.
  static void describe(Class<SdkM3d>& c);

  using String = std::optional<std::string>;  // null on the Java side is none here
  using Text = const String&;

// Turns F(hasLogin, bool()) into a constant named hasLogin that points to Call<"hasLogin",
// bool()>::run, so SdkM3d::hasLogin() reads like a normal call. As these are pointers and not
// functions, they can have no default arguments, and a name can appear only once in the list. The
// signatures use String and Text, so both must be declared above this point.
#define SDK_METHOD(name, ...) static constexpr auto* name = &sdk::Call<#name, __VA_ARGS__>::run;
  SDK_METHODS(SDK_METHOD)
#undef SDK_METHOD

  // --- Static methods of the Java side ---
  static void init();
  // None when Java answers null. PlexaSdkManager::EVTQ then reports the imei as null, so callers
  // have to expect a missing value.
  static String getMobileIMEI();
  // Names the scene object that gets the answers.
  static void setCallbackModule(Text module);
  // The order is turned into JSON during the call, so changing the record afterwards doesn't alter
  // what was sent. Login isn't tested here; PlexaSdkManager::checkOrder does that before it calls.
  static void hxCheckOrder(const Ref<HxOrderInfo>& order);  // answers "OnOrderCheck"
  // Takes the same road as hxCheckOrder, as JSON and with a log line that has passed
  // withoutSecrets. What the SDK reads is decided by the record's ToJsonData.
  static void hxConsume(const Ref<HxOrderInfo>& order);
  // The record type differs from that of the orders, but the road is the same: any record with a
  // ToJsonData can be sent this way.
  static void hxQueryRank(const Ref<QueryRankInfo>& queryRank);
  // Unlike orders, the text is passed on as it is, and its content isn't logged.
  static void hxShare(Text shareInfo);  // answers "OnShare"
  // Sends one report; see PlexaSdkManager::EVTQ.
  static void hxEVTQ(Text strJson);

  // --- What this SDK doesn't do ---
  static void setJFVauthWithKey(Text, Text, bool) {}
  // Accepts a value and drops it. It stays because describe registers it for scripts.
  static void setSdk(Text) {}
  // The list is empty on each call. PlexaSdkManager::finishedOrders therefore logs its heading
  // alone, and clearOrdersList has nothing to go through.
  static std::vector<Ref<HxOrderInfo>> getCheckedOrders() { return {}; }
  // Matches the empty list above: no order is kept, so there is none to remove.
  static void removeCheckedOrders(Text) {}

  // The class that hands out the object for the listed methods through getInst. It also holds the
  // static methods setCallbackModule, hxCheckOrder, hxConsume, hxQueryRank and hxShare.
  static inline const std::string SDK_JAVA_CLASS = "com.halcyra.hxplexasdk.base.SdkM3d";
  // Holds the static methods init, getMobileIMEI and EVTQ. A static method called on the wrong one
  // of these two classes still compiles, so check which class has it before adding a call.
  static inline const std::string SDK_INIT_CLASS =
      "com.halcyra.hxplexasdk.plexasdk4MotorPlugin.AndroidPlugin";
};

}  // namespace kvrn
