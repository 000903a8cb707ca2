// Adverts: what the scripts ask for, and what a component that shows them would tell. This build
// has no such component.
#pragma once

#include "core/singleton.h"
#include "engine/script/script_value.h"

namespace kvrn {

// What a component has to offer to show adverts. AdCacheManager calls it with placement ids, and
// the component reports what happens through the event methods of AdCacheManager.
class AdShowInterface : public Object {
 public:
  static void describe(Class<AdShowInterface>& c);
  virtual void OnInitialize(bool succeeded) = 0;
  virtual void TryLoadAd(const std::string& placementId) = 0;
  virtual bool IsAdLoaded(const std::string& placementId) = 0;
  virtual void ShowAd(const std::string& placementId) = 0;
};

// Holds the component and the steps that set adverts up. Its state is static, so it can be read
// without an instance, but the methods need one: check Inst first.
class AdShowManager final : public Component {
 public:
  // Goes with the hotfix lookup at the head of the methods. A new method needs the same lookup
  // before it can be replaced.
  static constexpr bool replaceable = true;
  static void describe(Class<AdShowManager>& c);
  AdShowManager();

  // Null until onCreated has run; a later instance takes the place of an earlier one.
  static inline Ref<AdShowManager> Inst;
  // Set by either rewarded step and not by the interstitial one. Being static, it outlives the
  // instance, and nothing here sets it back.
  static inline bool Initialized = false;
  // Whoever brings a component puts it here.
  static inline Ref<AdShowInterface> component;

  // May be null, so test the answer before using it.
  Ref<AdShowInterface> GetAdmobAdComponent();
  void InitializeAd(const std::string& maxAdContentRating, const std::string& lawRegion,
                    bool isAppLovin);
  void InitializeAppLovingRewarded(const std::string& maxAdContentRating,
                                   const std::string& lawRegion);
  void InitializeAdmobRewarded(const std::string& maxAdContentRating, const std::string& lawRegion);
  void InitializeAdmobInterstitial();
  void SetAdvertiserTrackingEnabled(bool enabled);
  void StartAdPreloading(const ScriptTable& interstitialTable, const ScriptTable& rewardedTable);
  // What the player has agreed to: unknown.
  void RequestUmpConsentForm(bool isChild);
  void RepresentUmpConsentForm();
  int32_t GetPrivacyOptionsRequirementStatus();
  int32_t GetUmpPurposeConsentState();
  std::string GetUmpPurposeConsentsString();
  std::string GetUmpIABValueForString(const std::string& key);
  int32_t GetUmpIABValueForInt(const std::string& key);

  void onCreated() override;
};

// Carries requests from the scripts to the component and events from the component to the scripts.
// It keeps no list of adverts itself: whether one is cached is the component's answer at that
// moment.
class AdCacheManager final : public Object, public Singleton<AdCacheManager> {
 public:
  static void describe(Class<AdCacheManager>& c);

  void TryCacheAd(const std::string& placementId);
  // Nothing is returned: failures come back as events, or as a log line when there is no
  // component.
  void TryShowAd(const std::string& placementId);
  // False also when there is no component to ask.
  bool IsAdCached(const std::string& placementId);

  // --- For the component ---
  // The scripts hear of each.
  using Text = const std::string&;
  void PreOnAdOpen(Text adUnitId, Text adapterName);
  void OnAdLoaded(Text adUnitId);
  void OnAdFailedToLoad(Text adUnitId, Text message);
  void OnAdOpening(Text adUnitId);
  void OnAdStarted(Text adUnitId);
  void OnAdRewarded(Text adUnitId);
  void OnAdClosed(Text adUnitId);
  void OnAdFailToPresent(Text adUnitId, Text errorMessage);
};

// Reports of what became of adverts.
class AdvertisingUtils {
 public:
  static void describe(Class<AdvertisingUtils>& c);
  using Text = const std::string&;

  // Runs script code, so don't call it while a report is half filled.
  static std::string GetRoleId();
  // Leaves out an empty adSource or errorMessage; WritePlayfabEventExtra sends its texts even when
  // they are empty.
  static void WritePlayfabEvent(Text adEventName, Text adEventContent, Text adSource,
                                Text errorMessage, const Dict& extraDict);
  static void WritePlayfabEventExtra(Text adEventKey, Text adEventContent, Text adSource,
                                     Text fromId, Text channelId, Text placementId,
                                     const Dict& extraDict);
  static void WritePlayfabInitialize(Text adEEventKeyName);
  // As the scripts tell them; "" each when they fail, or don't.
  static void SetupAdmobAdInfo(bool isReward, std::optional<std::string>& fromId,
                               std::optional<std::string>& channelId,
                               std::optional<std::string>& placementId);
  // 1 alone counts as loaded; 0, 2 and negative states answer false.
  static bool IsMTAdloaded(int32_t state) { return state == 1; }
};

}  // namespace kvrn
