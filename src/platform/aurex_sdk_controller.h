// The SDK of the overseas stores. Nothing here calls it: scripts know its events by these names,
// and requests to its services are signed with these keys.
#pragma once

#include "core/singleton.h"

namespace engine {
// A declaration is enough here, because the header names the type just inside a Ref. It has to
// stand in engine, where the using directive below finds it for kvrn.
class Texture2D;
}

namespace kvrn {

using namespace engine;

// clang-format off
#define AUREX_SDK_EVENTS(F)                                                                        \
  F(KEY_EVENT) F(KEY_SUCCESS) F(KEY_EXTRA) F(Init) F(Login) F(Logout) F(Charge) F(QueryProduct)    \
  F(Bind) F(SwitchAccount) F(GetUserInfo) F(FetchLastOrderInfo) F(CheckAgeGate) F(GetLawRegion)    \
  F(DeepLinkCall) F(BitmojiSelect) F(AndroidYoutubeClose) F(GetWebStoreAuthToken)                  \
  F(GetWebAppAuthToken) F(AIHelpPushMessage) F(TransferAccount) F(CreateTransferCode)              \
  F(LoginWithTransferCode) F(OpenApp) F(OnOtherAppOpen) F(WebViewClose) F(WebViewCache)            \
  F(WebViewJSCall) F(WebViewCallJSFun) F(PaySubscribe) F(GetSubscribeGoodsList)                    \
  F(ShouldAppStorePayment) F(WebPay) F(QueryWebPayGoodsList)
// The lists may share names such as Init, because each is expanded inside its own ConstantEvent.
// Within one list a repeated name wouldn't compile. Every line of a list but the last must end
// with a backslash.
#define AUREX_VOICE_EVENTS(F)                                                                      \
  F(KEY_EVENT) F(KEY_SUCCESS) F(KEY_EXTRA) F(Init) F(JoinChannel) F(LeaveChannel) F(UserJoined)    \
  F(UserOffline) F(RemoteAudioVolumeIndic) F(ConnectionStateChanged) F(ConnectionLost)
// Has no KEY_SUCCESS, unlike the two lists above, so code written for those events can't be reused
// here without a change.
#define AUREX_PROMOTION_EVENTS(F)                                                                  \
  F(KEY_EVENT) F(KEY_EXTRA) F(Init) F(InterstitialLoad) F(InterstitialFail)                        \
  F(InterstitialPresent) F(InterstitialPresentFail) F(InterstitialClose) F(InterstitialClick)      \
  F(RewardLoad) F(RewardFail) F(RewardClick) F(WebAdLoad) F(WebAdLoadFail) F(WebAdPresent)         \
  F(WebAdPresentFail) F(WebAdClose) F(WebAdClick)
// Has neither KEY_SUCCESS nor Init.
#define AUREX_PUSH_EVENTS(F)                                                                       \
  F(KEY_EVENT) F(KEY_EXTRA) F(ReceivePush) F(RegisterPushAccount) F(AddTagsWithAccount)            \
  F(RemoveTagsWithAccount) F(ResetTagsWithAccount) F(UnregisterPushAccount)
// clang-format on

#define EVENT(name) static constexpr const char* name = #name;

// Holds values for the scripts and has no state of its own making: the methods that give the keys
// are static and need no instance.
class AUREXSDKController final : public Object, public Singleton<AUREXSDKController> {
 public:
  static void describe(Class<AUREXSDKController>& c);

  // Static, so it is a single switch for the whole program, and inline, so that several sources
  // can include this definition.
  static inline bool EnableMainThreadCheck = true;

  // The number of the game, and what its requests are signed with: "" when it isn't set.
  static void GetGameIdKey(std::string& gameId, std::string& gameKey);
  // Gives the same pair as GetGameIdKey, so a change there changes this one too.
  static void GetGameIdKeyCN(std::string& gameId, std::string& gameKey) {
    GetGameIdKey(gameId, gameKey);
  }
  // Differs from the other two in both values: the number is "1000000" and the key is looked up
  // under its own name.
  static void GetGameIdKeyOverSea(std::string& gameId, std::string& gameKey);

  // For the scripts.
  Dict _authTokenDic;
  // Look entries up with find, since operator[] adds an entry for a key that is missing.
  std::map<std::string, std::pair<Bytes, Ref<Texture2D>>> _bitmojiTextureDict;

  struct ConstantEvent {
    static void describe(Class<ConstantEvent>& c);
    // F(Login) becomes a constant Login with the text "Login". Name and text can't drift apart,
    // but renaming an entry also changes the text that scripts see.
    AUREX_SDK_EVENTS(EVENT)
  };
};

// Has events and hotfix hooks but no data. The constructor and Instance are declared here because
// their bodies in the source file ask for a fix.
class AUREXVoiceController final : public Object, public Singleton<AUREXVoiceController> {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<AUREXVoiceController>& c);
  AUREXVoiceController();
  // Hides the Instance of the base. A call through Singleton<AUREXVoiceController> would go past
  // the hotfix.
  static AUREXVoiceController* Instance();

  struct ConstantEvent {
    static void describe(Class<ConstantEvent>& c);
    AUREX_VOICE_EVENTS(EVENT)
  };
};

// Keeps the constructor and Instance it gets by default, so it has no hooks to replace, unlike the
// voice and push controllers.
class AurexPromotionManager final : public Object, public Singleton<AurexPromotionManager> {
 public:
  static void describe(Class<AurexPromotionManager>& c);

  struct ConstantEvent {
    static void describe(Class<ConstantEvent>& c);
    AUREX_PROMOTION_EVENTS(EVENT)
  };
};

class AurexPushController final : public Object, public Singleton<AurexPushController> {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<AurexPushController>& c);
  AurexPushController();
  // Hides the inherited method for the same reason as in the voice controller.
  static AurexPushController* Instance();

  struct ConstantEvent {
    static void describe(Class<ConstantEvent>& c);
    AUREX_PUSH_EVENTS(EVENT)
  };
};

#undef EVENT

}  // namespace kvrn
