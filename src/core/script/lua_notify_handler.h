// What the client tells the scripts: one optional script function for each event.
#pragma once

#include "core/logger.h"
#include "engine/object/callback.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// Passed as the first argument of the five events whose names begin with "Interstitial". Its
// constants are listed one by one in lua_notify_handler.cpp, so a new enumerator has to be added
// there as well before scripts get it by name.
enum class InterstitialAdType { Admob };

// The name of an event's field, and how its function is called. Objects come as what they are: rows
// of lists, widgets, scenes.
#define LUA_NOTIFY_FIELDS(F)                                                                      \
  /* Application, display and data */                                                             \
  F(GameMain_m_lfOnApplicationFocus, void(bool focused))                                          \
  F(GameMain_m_lfOnApplicationQuit, void())                                                       \
  F(GameMain_m_lfOnApplicationPause, void(bool paused))                                           \
  F(GameMain_OnResolutionChange, void(int32_t width, int32_t height))                             \
  F(GameMain_GetMainPlayerId, std::string())                                                      \
  F(Android_FuncGetPermissionLanguage, std::string(int32_t))                                      \
  F(LocalizeText_GetLocalizeDesignData, std::optional<std::string>(Text, Text, Text))             \
  F(OnLuaInitPlayer, void(Text, Text, Text))                                                      \
  F(VersionCheckManager_OnVersionCheckCallback, void(int32_t result))                             \
  F(NetworkStateChange, void(int32_t last, int32_t current))                                      \
  F(OnDebugLog, void(int32_t kind, Text))                                                         \
  F(OnFocusByNotificationCallback, void(Text))                                                    \
  F(OnGetSpecialTextForAR, std::string(Text, double))                                             \
  F(RectTransformDimensionsChange, void(Object*))                                                 \
  F(ScreenShotCallback, void(Text))                                                               \
  F(SpecialBgChange, void())                                                                      \
  /* Scenes and loading */                                                                        \
  F(CCoreSceneMgrHandler_OnMainSceneCreated, void(Object * scene))                                \
  F(CCoreSceneMgrHandler_OnDestroyMainScene, void(Object * scene))                                \
  F(CMetaSceneHandler_OnLoading, void(Text, float))                                               \
  F(CMetaSceneHandler_OnFinishedLoadMotorScene, void(Text level))                                 \
  F(CMetaSceneHandler_OnTryHideLoading, void())                                                   \
  F(CMetaSceneHandler_BeforeFinishedLoadMotorScene, void(int32_t, Text level))                    \
  F(CMetaSceneHandler_BeforeDestoryMotorScene, void())                                            \
  F(CMetaSceneHandler_OnDestoryMotorScene, void())                                                \
  F(CMetaSceneHandler_IsMainPlayerReady, bool())                                                  \
  F(CMetaSceneHandler_IsExtraResReady, bool())                                                    \
  F(CMetaSceneHandler_OnLoadingHide, void())                                                      \
  F(CMetaSceneHandler_OnCardTextureLoadComplete, void(int32_t, int32_t, bool))                    \
  F(CMetaSceneHandler_OnStoryModeLoadingLoadComplete, void())                                     \
  F(CMetaSceneHandler_OnTopContestLoadingLoadComplete, void())                                    \
  /* Touch, pointer and UI input */                                                               \
  F(InputHandler_OnTapOnScreen, void(Text topCanvas, Vec2 position, Object * button))             \
  F(InputHandler_OnTapOnScreenAfterMove, void())                                                  \
  F(InputHandler_OnTapOnObject, void(Text object))                                                \
  F(InputHandler_OnTouchOnScreen, void(bool onUI, Vec2 position, Text topCanvas, Object* button)) \
  F(InputHandler_OnTouchMoveOnNonUI, void(float, float, float, float))                            \
  F(InputHandler_OnTouchOnObject, void(Text object))                                              \
  F(InputHandler_OnTapOnObjectAfterMove, void(Text object))                                       \
  F(InputHandler_OnClickNavigationBack, void())                                                   \
  F(InputHandler_OnPointerClickObject, void(Text object))                                         \
  F(InputHandler_OnPointerDownObject, void(Text object))                                          \
  F(InputHandler_OnRefreshLuaScripts, void())                                                     \
  F(RichText_OnRichTextHrefClick, void(Text link))                                                \
  F(QGUISoundEffectUnit_OnSoundEffectTriggerHandle, void(Object * control, Text sound))           \
  F(OnDragEndDetect_Action, void())                                                               \
  F(OnUISelect, void(Object*))                                                                    \
  F(GameMainWindow_OnButtonFunctioning, void(bool))                                               \
  F(OnCollisionEnter2D, void(Object*))                                                            \
  /* Card table */                                                                                \
  F(GameMainDeckWnd_OnZoloVolumeReachLimit, void())                                               \
  F(GameMainDeckWnd_OnPlayerHeadImageClick, void(int32_t))                                        \
  F(GameMainDeckWnd_OnCardPilePointerDown, void())                                                \
  F(GameMainDeckWnd_OnCardPilePointerClick, void())                                               \
  F(ChooseColorModelFinish, void())                                                               \
  F(CardTable_OnSetCardToParent, void(Object * card, int32_t space))                              \
  F(CardTable_OnGetPositionRotation, GetPositionRotationDelegate)                                 \
  /* List rows and screens */                                                                     \
  F(ChatRequestWnd_OnItemClick, void(int32_t))                                                    \
  F(ChatRequestWnd_OnBagItemUpdate, void(Object * row, int32_t, int32_t))                         \
  F(ProfileBagWnd_OnItemClick, void(int32_t))                                                     \
  F(ProfileWnd_OnBagItemUpdate, UpdateBagItem_t)                                                  \
  F(ProfileWnd_OnAchvItemUpdate, UpdateAchievItem_t)                                              \
  F(ProfileWnd_OnMailItemClick, void(int32_t))                                                    \
  F(PromoteAniWnd_OnUpdateItem, bool(int32_t index, Object * row))                                \
  F(UpdateSpectatorFBFriendIcon, void(Object * row, Text))                                        \
  F(RankWnd_OnUpdateRankItemRewardGroup, RankWnd_OnUpdateRankItemRewardGroup_t)                   \
  F(UpdateRankCoinsLeagueInfo, void(Object*, Object*, int32_t, int32_t))                          \
  F(OnRecycleLoopScrollRectItem, void(int32_t templateType, Object * row))                        \
  /* Player head widget */                                                                        \
  F(UpdateVip, UpdateVip_t)                                                                       \
  F(UpdateHeadMedal, UpdateHeadMedal_t)                                                           \
  F(UpdateHeadImage, UpdateHeadImage_t)                                                           \
  F(UpdateMainTexHeadImage, UpdateMainTexHeadImage_t)                                             \
  F(UpdateHeadFrame, UpdateHeadFrame_t)                                                           \
  F(UpdateHeadFrameEffect, UpdateHeadFrameEffect_t)                                               \
  F(UpdateTitleInfo, UpdateTitleInfo_t)                                                           \
  /* Animation, timelines, effects and sound */                                                   \
  F(TimelinePlayableEvent_OnTriggerEvent, void(Text event, bool playing, Object* owner))          \
  F(TimelineParticlePlay_OnLoadFinish, void(Object * effect, Text))                               \
  F(TimelineParticleUIPlay_OnLoadFinish, void(Object * effect, Text))                             \
  F(OnAnimationEvent, void(Text))                                                                 \
  F(OnGeneralAnimationEvent, void(Text function, Text parameter, Object * owner))                 \
  F(OnGeneralEffectFxEvent, void(Text function, Text parameter))                                  \
  F(OnGeneralVibrateEvent, void(Text vibration, Object * owner))                                  \
  F(NewSoundManager_PlaySound, int32_t(Text sound))                                               \
  F(NewSoundManager_StopSound, void(int32_t))                                                     \
  /* Web pages */                                                                                 \
  F(WebPaneManager_OnNotifyWebViewLoadComplete, void(Text))                                       \
  F(WebPaneManager_OnNotifyCloseWebPaneWnd, void())                                               \
  F(WebPaneManager_OnNotifyShowWaitingState, void(bool))                                          \
  F(WebPaneManager_OnNotifyRequestSwitchAccount, void())                                          \
  F(WebPaneManager_OnNotifyRequestGetLike, void())                                                \
  F(WebPaneManager_OnNotifySurverySubmitSucc, void())                                             \
  F(WebPaneManager_OnNotify1005SurverySubmitSucc, void())                                         \
  F(WebPaneManager_OnNotifyMarketSurveySucc, void(Text))                                          \
  F(WebPaneManager_OnRequestGetOpTgActivitesData, void())                                         \
  F(WebPaneManager_OnGetOpActivitesTgReward, void(Text, Text, Text))                              \
  F(WebPaneManager_OnRequestTgActivitesPageFinish, void())                                        \
  F(WebPaneManager_OnRequstTgForwardToMatch, void(Text))                                          \
  F(WebPaneManager_OnFestivalH5ShareUpdated, void(Text, bool))                                    \
  F(WebPaneManager_OnCloseTgWebPage, void())                                                      \
  F(WebPaneManager_GetLanguageData, void(Text, Text))                                             \
  F(WebPaneManager_OnRequestTableData, void(Text, Text))                                          \
  F(WebPaneManager_OnRequestCallRPC, void(Text, Text))                                            \
  F(WebPaneManager_OnRequestPlayData, void(Text, Text))                                           \
  F(WebPaneManager_OnRequestMoneyData, void(Text))                                                \
  F(WebPaneManager_OnBatchProcessCommand, void(Text))                                             \
  F(WebPaneManager_ToLuaHostCallback, void(Text, Text))                                           \
  F(WebPaneManager_FuncGetConsenboxType, std::string())                                           \
  F(WebPaneManager_FuncIsUrlInWeb, bool(Text url))                                                \
  F(WebPaneManager_FuncShouldCloseWeb, bool(Text))                                                \
  F(WebPaneManager_ShowWebView, void())                                                           \
  /* Platform SDK, sharing and links */                                                           \
  F(plexasdkCallback, void(Text json))                                                            \
  F(onFinishInit, void(int32_t, Text, Text))                                                      \
  F(onLoginDone, void(int32_t, Text, Text))                                                       \
  F(onLogOutDone, void(int32_t, Text, Text))                                                      \
  F(OnOrderCheck, void(int32_t, Text, int32_t, Text))                                             \
  F(onProtocolFinish, void(int32_t, Text, Text))                                                  \
  F(onExtendFuncCall, void(int32_t, Text, Text))                                                  \
  F(onWebViewNativeCall, void(int32_t, Text, Text))                                               \
  F(onShareCall, void(int32_t, Text))                                                             \
  F(onControlCallback, void(Text))                                                                \
  F(onGetJsonDataCallback, void(Text))                                                            \
  F(onNatvieShareCallback, void(bool, Text))                                                      \
  F(onDeepLinkCallback, void(Text))                                                               \
  F(Facebook_FetchDeferredAppLinkDataCallback, void(Text))                                        \
  F(AurexSDK_OnAurexSDKEvent, void(Text))                                                         \
  F(AurexSDK_OnAurexSDKEventNewWay, void(bool, Text, Text))                                       \
  F(AurexPromotion_OnPromotionEvent, void(Text))                                                  \
  F(AurexVoice_OnVoiceEvent, void(Text))                                                          \
  F(AurexPush_OnAurexPushEvent, void(Text))                                                       \
  /* Advertising */                                                                               \
  F(OnAdInitialize, void(bool))                                                                   \
  F(OnAdDidFailWithError, void(Text, Text))                                                       \
  F(OnAdDidLoad, void(Text))                                                                      \
  F(OnAdWillLogImpressio, void(Text))                                                             \
  F(OnAdDidClose, void(Text))                                                                     \
  F(OnAdFailToPresent, void(Text, Text))                                                          \
  F(OnAdMediationAdapterName, void(Text, Text))                                                   \
  F(OnAdOpening, void(Text))                                                                      \
  F(OnAdStarted, void(Text))                                                                      \
  F(InterstitialLoaded, void(InterstitialAdType))                                                 \
  F(InterstitialFailedToLoad, void(InterstitialAdType, Text))                                     \
  F(InterstitialOpened, void(InterstitialAdType, Text))                                           \
  F(InterstitialClosed, void(InterstitialAdType))                                                 \
  F(InterstitialLeftApplication, void(InterstitialAdType))                                        \
  F(OnRewardAdEvent, void(Text, Text))                                                            \
  F(OnInterstitialAdEvent, void(Text, Text))                                                      \
  F(OnUmpEvent, void(Text, Text))                                                                 \
  /* Location and permissions */                                                                  \
  F(LocationCallbackHandler_OnUpdateLocationInfo, void(float, float, double))                     \
  F(LocationCallbackHandler_OnUpdateLocationResult, void(bool success))                           \
  F(CClientCardTableMgr_OnClosePermissionServiceWnd, void())                                      \
  F(PermissionRequestFinished, void())

// Holds one callback for each row of LUA_NOTIFY_FIELDS. The list is expanded twice, below to
// declare the fields and in describe to show them to the scripts, so one new row is enough for
// both. A field is filled in one of two ways: RunLuaScript_DoFile copies five global functions of
// the main script, and scripts can assign the others themselves through the hub. Native code then
// calls the fields through notify or notifyGuarded. A field that nobody has filled is harmless to
// call, so an event needs no listener.
class LuaNotifyHandler : public Object {
 public:
  // The row's name is turned into the text that scripts use for the field. Renaming a row
  // therefore also changes what scripts have to assign, and scripts that keep the old name no
  // longer reach the event. The global names that RunLuaScript_DoFile looks for are separate texts
  // and don't follow such a change.
  static void describe(Class<LuaNotifyHandler>& c);

  // CreateLuaEnv makes the hub right after the interpreter, and DisposeLuaEnv empties this before
  // it closes the interpreter. The functions in the hub belong to that interpreter, so they are
  // gone with it and a later one starts with empty fields. Outside that span this is null: use it
  // directly only where the interpreter is known to exist, as RunLuaScript_DoFile does, and go
  // through notify elsewhere.
  static inline Ref<LuaNotifyHandler> m_notifyCallback;  // comes and goes with the interpreter

  using Text = const std::string&;
  using UpdateBagItem_t = void(Object* row, int32_t oldIndex, int32_t index);
  using UpdateAchievItem_t = void(Object* row, int32_t oldIndex, int32_t index);
  using UpdateVip_t = void(Object* head);
  using UpdateHeadMedal_t = void(Object* head);
  using UpdateHeadImage_t = void(Object* head);
  using UpdateMainTexHeadImage_t = void(Object* head);
  using UpdateHeadFrame_t = void(Object* head);
  using UpdateHeadFrameEffect_t = void(Object* head);
  using UpdateTitleInfo_t = void(Object* head);
  using RankWnd_OnUpdateRankItemRewardGroup_t = void(Object* row, int32_t index);
  using GetPositionRotationDelegate = void(Text algorithm, int32_t index, int32_t count,
                                           InOut<Vec3> position, InOut<Vec3> rotation);
  // Not of fields here.
  using OnNotifyGetAdsInfo_t = void(InOut<int32_t> leftCount, InOut<int32_t> remainingSeconds);
  using CircleScrollCallBack_t = void(Object* row, int32_t index);

// Makes a row into a public field: F(OnAdInitialize, void(bool)) becomes Callback<void(bool)>
// OnAdInitialize. The signature is taken as variable arguments so that a comma outside parentheses
// does no harm. Those between parameters are protected already, but a return type such as
// std::map<int, int> would otherwise be split in two.
#define LUA_NOTIFY_FIELD(name, ...) Callback<__VA_ARGS__> name;
  // The rows are resolved here and not where the list is written, so Text and the aliases above,
  // such as UpdateVip_t, have to be declared before this line. An alias is only another name for a
  // signature: UpdateBagItem_t and UpdateAchievItem_t give fields of the same type. The macro is
  // undefined right afterwards, which lets lua_notify_handler.cpp give the same name another body
  // for its own expansion.
  LUA_NOTIFY_FIELDS(LUA_NOTIFY_FIELD)
#undef LUA_NOTIFY_FIELD
};

// Tells the scripts of an event. Without a function for it nothing happens, and the answer is a
// neutral one; what the function throws reaches the caller.
//   notify<&LuaNotifyHandler::OnAdOpening>(name);
template <auto field, class... A>
auto notify(A&&... arguments) {
  // A reference of its own, because the script function may lead to DisposeLuaEnv, which empties
  // the static. The hub then lives on until this call has returned. It also means that the check
  // and the use below see the same hub.
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback;
  using Function = std::remove_cvref_t<decltype((*hub).*field)>;
  // Without a hub an empty callback of the same type is called instead, so a missing interpreter
  // and a missing function end alike, with the neutral answer. As one branch is a temporary, the
  // other is copied: the call runs on a copy of the field, and a script may replace or clear that
  // field from within its own handler without disturbing the call in progress. The answer comes
  // back by value in the type that the event's row names.
  return (hub ? (*hub).*field : Function())(std::forward<A>(arguments)...);
}

// The same for callers who must go on: what the function throws is logged.
template <auto field, class... A>
auto notifyGuarded(A&&... arguments) {
  using Answer = decltype(notify<field>(std::forward<A>(arguments)...));
  // Events without an answer need a branch of their own, because a variable of type void can't be
  // declared. The choice is made at compile time for each field, so the branch that doesn't fit is
  // never instantiated.
  if constexpr (std::is_void_v<Answer>) {
    // Here the arguments are really forwarded, and just once: the decltype above only asks for the
    // type and evaluates nothing, so a temporary isn't moved from twice. They are captured by
    // reference, which suits a guard that calls the function before it returns.
    D::guarded([&] { notify<field>(std::forward<A>(arguments)...); });
  } else {
    // This is what the caller gets when the function throws: false for
    // CMetaSceneHandler_IsMainPlayerReady, 0 for NewSoundManager_PlaySound, an empty text for
    // GameMain_GetMainPlayerId and no value for LocalizeText_GetLocalizeDesignData. The caller
    // can't tell such an answer from the same one given by a script, only the log shows the
    // difference. An event's return type has to be default constructible and assignable to be used
    // here.
    Answer answer{};
    // The assignment takes place only after notify has returned. If the function throws, the
    // answer keeps its initial value and is never half written.
    D::guarded([&] { answer = notify<field>(std::forward<A>(arguments)...); });
    // Read right after the guard, so this relies on the guard having finished the call by then.
    return answer;
  }
}

}  // namespace kvrn
