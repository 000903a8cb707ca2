/*
 * Stands between the scripts and a component that shows adverts. Requests go from AdCacheManager
 * through AdShowManager to the component, and its events come back through AdCacheManager to the
 * scripts' notify handler. Without a component, loading and showing log an error and no advert
 * counts as cached. Many AdShowManager methods do nothing by themselves and serve as places for a
 * hotfix. AdvertisingUtils sends reports on adverts, each with the player's number, through
 * EventPostManager.
 */
#include "platform/pages/advertising.h"

#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "core/script/lua_notify_handler.h"
#include "platform/event_post_manager.h"

namespace kvrn {

// --- AdShowManager ---

AdShowManager::AdShowManager() {
  // Runs after the members have been set up, in addition to the normal construction and not in its
  // place.
  if (auto& fix = constructorHotfix<AdShowManager>) fix(this);
}

void AdShowManager::onCreated() {
  // The check has to see the Inst of before, so it comes ahead of the assignment.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
}

// AdCacheManager gets the component through this method, so a hotfix here can supply one without
// setting the static field.
Ref<AdShowInterface> AdShowManager::GetAdmobAdComponent() {
  if (auto& fix = hotfix<&AdShowManager::GetAdmobAdComponent>) return fix(this);
  return component;
}

void AdShowManager::InitializeAd(const std::string& maxAdContentRating,
                                 const std::string& lawRegion, bool isAppLovin) {
  if (auto& fix = hotfix<&AdShowManager::InitializeAd>) {
    return fix(this, maxAdContentRating, lawRegion, isAppLovin);
  }
  // One of the two rewarded steps runs, then the interstitial one. They share a guard: when the
  // rewarded step throws, the interstitial step is skipped and the caller doesn't notice.
  D::guarded([&] {
    if (isAppLovin)
      InitializeAppLovingRewarded(maxAdContentRating, lawRegion);
    else
      InitializeAdmobRewarded(maxAdContentRating, lawRegion);
    InitializeAdmobInterstitial();
  });
}

void AdShowManager::InitializeAppLovingRewarded(const std::string& maxAdContentRating,
                                                const std::string& lawRegion) {
  if (auto& fix = hotfix<&AdShowManager::InitializeAppLovingRewarded>) {
    return fix(this, maxAdContentRating, lawRegion);
  }
  // Says that this step has run, not that an advert is ready. A hotfix returns before this line,
  // so it has to set the flag itself if others are to see it.
  Initialized = true;
}

void AdShowManager::InitializeAdmobRewarded(const std::string& maxAdContentRating,
                                            const std::string& lawRegion) {
  if (auto& fix = hotfix<&AdShowManager::InitializeAdmobRewarded>) {
    return fix(this, maxAdContentRating, lawRegion);
  }
  // The same flag as in the AppLovin step, so it doesn't tell which of the two was taken.
  Initialized = true;
}

void AdShowManager::InitializeAdmobInterstitial() {
  if (auto& fix = hotfix<&AdShowManager::InitializeAdmobInterstitial>) return fix(this);
}

void AdShowManager::SetAdvertiserTrackingEnabled(bool enabled) {
  if (auto& fix = hotfix<&AdShowManager::SetAdvertiserTrackingEnabled>) return fix(this, enabled);
}

void AdShowManager::StartAdPreloading(const ScriptTable& interstitialTable,
                                      const ScriptTable& rewardedTable) {
  if (auto& fix = hotfix<&AdShowManager::StartAdPreloading>) {
    return fix(this, interstitialTable, rewardedTable);
  }
}

void AdShowManager::RequestUmpConsentForm(bool isChild) {
  if (auto& fix = hotfix<&AdShowManager::RequestUmpConsentForm>) return fix(this, isChild);
}

void AdShowManager::RepresentUmpConsentForm() {
  if (auto& fix = hotfix<&AdShowManager::RepresentUmpConsentForm>) return fix(this);
}

int32_t AdShowManager::GetPrivacyOptionsRequirementStatus() {
  if (auto& fix = hotfix<&AdShowManager::GetPrivacyOptionsRequirementStatus>) return fix(this);
  // Stands for unknown, as do the -1 and "" of the methods below. Callers mustn't read it as a
  // refusal or a consent.
  return -1;
}

int32_t AdShowManager::GetUmpPurposeConsentState() {
  if (auto& fix = hotfix<&AdShowManager::GetUmpPurposeConsentState>) return fix(this);
  return -1;
}

std::string AdShowManager::GetUmpPurposeConsentsString() {
  if (auto& fix = hotfix<&AdShowManager::GetUmpPurposeConsentsString>) return fix(this);
  return "";
}

std::string AdShowManager::GetUmpIABValueForString(const std::string& key) {
  // Only a hotfix looks at the key; otherwise each key gets the same unknown answer.
  if (auto& fix = hotfix<&AdShowManager::GetUmpIABValueForString>) return fix(this, key);
  return "";
}

int32_t AdShowManager::GetUmpIABValueForInt(const std::string& key) {
  if (auto& fix = hotfix<&AdShowManager::GetUmpIABValueForInt>) return fix(this, key);
  return -1;
}

// --- AdCacheManager ---

static Ref<AdShowInterface> adComponent() {
  // Null both before the manager has been created and while it has no component. Asked anew for
  // each request, so a component that arrives late is used from the next call on.
  return AdShowManager::Inst ? AdShowManager::Inst->GetAdmobAdComponent() : nullptr;
}

void AdCacheManager::TryCacheAd(const std::string& placementId) {
  const Ref<AdShowInterface> adverts = adComponent();
  if (!adverts) return D::LogError("!!! TryCacheAdOverSea admobInterface == null");
  adverts->TryLoadAd(placementId);
}

void AdCacheManager::TryShowAd(const std::string& placementId) {
  const Ref<AdShowInterface> adverts = adComponent();
  if (!adverts) return D::LogError("!!! TryShowAd admobInterface == null");
  // Doesn't ask first whether the advert is loaded; a caller that cares asks IsAdCached before.
  adverts->ShowAd(placementId);
}

bool AdCacheManager::IsAdCached(const std::string& placementId) {
  const Ref<AdShowInterface> adverts = adComponent();
  // A missing component is simply a no here, without the error that the two methods above log.
  return adverts && adverts->IsAdLoaded(placementId);
}

using Hub = LuaNotifyHandler;
// The handler's names differ from those on this side: a loaded advert arrives as OnAdDidLoad, a
// reward as OnAdWillLogImpressio and a closed advert as OnAdDidClose. Look for the handler's name
// when tracing an event into the scripts.
void AdCacheManager::PreOnAdOpen(Text adUnitId, Text adapterName) {
  notify<&Hub::OnAdMediationAdapterName>(adUnitId, adapterName);
}
void AdCacheManager::OnAdLoaded(Text adUnitId) { notify<&Hub::OnAdDidLoad>(adUnitId); }
void AdCacheManager::OnAdFailedToLoad(Text adUnitId, Text message) {
  notify<&Hub::OnAdDidFailWithError>(adUnitId, message);
}
void AdCacheManager::OnAdOpening(Text adUnitId) { notify<&Hub::OnAdOpening>(adUnitId); }
void AdCacheManager::OnAdStarted(Text adUnitId) { notify<&Hub::OnAdStarted>(adUnitId); }
void AdCacheManager::OnAdRewarded(Text adUnitId) { notify<&Hub::OnAdWillLogImpressio>(adUnitId); }
void AdCacheManager::OnAdClosed(Text adUnitId) { notify<&Hub::OnAdDidClose>(adUnitId); }
void AdCacheManager::OnAdFailToPresent(Text adUnitId, Text errorMessage) {
  notify<&Hub::OnAdFailToPresent>(adUnitId, errorMessage);
}

// --- Reports ---

std::string AdvertisingUtils::GetRoleId() { return notify<&Hub::GameMain_GetMainPlayerId>(); }

// What `fill` adds comes after the player's number; a failure drops the report.
static void report(const std::string& name, const Dict& extra,
                   const std::function<void(Dict&)>& fill) {
  D::guarded([&] {
    const std::string role = AdvertisingUtils::GetRoleId();  // the scripts may post a report, too
    EventPostManager& events = *EventPostManager::Inst();
    // A reference to the manager's dictionary, not a copy. Nothing that posts another report may
    // run between here and the request below, or the two would mix their entries; that is why the
    // role is fetched earlier.
    Dict& body = events.GetCacheDict();
    body.set("roleId", role);
    fill(body);
    // Set last, so for a key that `fill` has also set, the caller's value comes after it.
    for (auto& [key, value] : extra) body.set(key, value);
    events.RequestWriteClientPlayerEventForHostside(name, body);
  });
}

void AdvertisingUtils::WritePlayfabEvent(Text adEventName, Text adEventContent, Text adSource,
                                         Text errorMessage, const Dict& extraDict) {
  report(adEventName, extraDict, [&](Dict& body) {
    body.set("ad_event", adEventContent);
    // Empty texts are left out instead of being sent: with the source "video" and no error, the
    // report holds roleId, ad_event and channel, but no errorMessage.
    if (!errorMessage.empty()) body.set("errorMessage", errorMessage);
    if (!adSource.empty()) body.set("channel", adSource);
  });
}

void AdvertisingUtils::WritePlayfabEventExtra(Text adEventKey, Text adEventContent, Text adSource,
                                              Text fromId, Text channelId, Text placementId,
                                              const Dict& extraDict) {
  // The log line has a guard of its own, so a failure while asking for the role or formatting
  // costs only the line and the report below is still tried.
  D::guarded([&] {
    D::LogFormat(
        "!!! WritePlayfabEventExtra adEventName: {0}, adEentContent: {1}, roleId: {2}, fromId: "
        "{3}, "
        "channelId: {4}, placementId: {5}",
        adEventKey, adEventContent, GetRoleId(), fromId, channelId, placementId);
  });
  // Here the keys are set even when their texts are empty. Also, "channel" holds channelId and the
  // source goes under "adSource", while WritePlayfabEvent puts the source under "channel".
  report(adEventKey, extraDict, [&](Dict& body) {
    body.set("ad_event", adEventContent);
    body.set("adSource", adSource);
    body.set("fromId", fromId);
    body.set("channel", channelId);
    body.set("placementId", placementId);
    body.set("appsflyerid", "");
  });
}

void AdvertisingUtils::WritePlayfabInitialize(Text adEEventKeyName) {
  // Adds nothing of its own, so the report carries only the role.
  report(adEEventKeyName, {}, [](Dict&) {});
}

void AdvertisingUtils::SetupAdmobAdInfo(bool isReward, std::optional<std::string>& fromId,
                                        std::optional<std::string>& channelId,
                                        std::optional<std::string>& placementId) {
  std::optional<std::string>* places[] = {&fromId, &channelId, &placementId};
  // Done ahead of the guard, so that a missing function or one that throws leaves three empty
  // texts and not whatever the caller had in them.
  for (auto* place : places) *place = "";
  D::guarded([&] {
    const Value function = LuaHostManager::Find("AdShowMgr_GetAdmobAdInfo");
    if (function.isNone()) return D::LogError("the scripts have no AdShowMgr_GetAdmobAdInfo");
    const auto answers = ScriptFunction(function.callable())({isReward});
    for (size_t i = 0; i < 3; ++i) {
      // An answer that is absent or no text becomes an empty optional, which differs from "". If
      // the scripts return "a" and nil, fromId is "a" and the other two hold nothing.
      const bool isText = i < answers.size() && answers[i].kind() == ValueKind::Text;
      *places[i] = isText ? std::optional(answers[i].text()) : std::nullopt;
    }
  });
}

// --- Descriptions ---

void AdShowInterface::describe(Class<AdShowInterface>& c) {
  using I = AdShowInterface;
  c.name("AdShowInterface").base<Object>();
  c.methods<&I::OnInitialize, &I::TryLoadAd, &I::IsAdLoaded, &I::ShowAd>();
}

void AdShowManager::describe(Class<AdShowManager>& c) {
  using M = AdShowManager;
  c.name("AdShowManager").base<Component>();
  // The static component isn't listed; GetAdmobAdComponent is the listed way to it.
  c.fields<&M::Inst, &M::Initialized>();
  c.methods<&M::GetAdmobAdComponent, &M::InitializeAd, &M::InitializeAppLovingRewarded,
            &M::InitializeAdmobRewarded, &M::InitializeAdmobInterstitial,
            &M::SetAdvertiserTrackingEnabled, &M::StartAdPreloading, &M::RequestUmpConsentForm,
            &M::RepresentUmpConsentForm, &M::GetPrivacyOptionsRequirementStatus,
            &M::GetUmpPurposeConsentState, &M::GetUmpPurposeConsentsString,
            &M::GetUmpIABValueForString, &M::GetUmpIABValueForInt>();
}

void AdCacheManager::describe(Class<AdCacheManager>& c) {
  using M = AdCacheManager;
  c.name("AdCacheManager").base<Object>();
  c.property<&M::Instance>();
  c.methods<&M::TryCacheAd, &M::TryShowAd, &M::IsAdCached, &M::PreOnAdOpen, &M::OnAdLoaded,
            &M::OnAdFailedToLoad, &M::OnAdOpening, &M::OnAdStarted, &M::OnAdRewarded,
            &M::OnAdClosed, &M::OnAdFailToPresent>();
}

void AdvertisingUtils::describe(Class<AdvertisingUtils>& c) {
  using A = AdvertisingUtils;
  c.name("AdvertisingUtils");
  c.method<&A::GetRoleId>();
  // The default lets a caller by name leave out extraDict, which then is an empty dictionary. C++
  // callers have to pass it.
  c.method<&A::WritePlayfabEvent>().defaults({Dict()});
  c.method<&A::WritePlayfabEventExtra>().defaults({Dict()});
  c.methods<&A::WritePlayfabInitialize, &A::SetupAdmobAdInfo, &A::IsMTAdloaded>();
}

}  // namespace kvrn
