/*
 * Runs the life of the UI manager component and its basic services: taking over as the one
 * instance, binding script functions, showing windows, switching camera layers and canvases. A new
 * manager replaces the old one. RegLuaGlobalFunctions must then fill its callback slots before
 * ShowUI, SendVoiceMsg and the like can reach the scripts. Windows are found by id in m_dicLoaded,
 * and teardown closes them before it empties the maps and slots. Where a method starts with a
 * hotfix lookup, a replacement that is set runs instead of the body. The end of the file describes
 * all this to the scripts.
 */
#include "ui/manager/ui_manager.h"

#include "app/app_client.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/clip_rect.h"
#include "engine/render/camera.h"
#include "fx/scene/main_camera.h"
#include "net/http/http_helper.h"
#include "screens/row_dispatcher.h"
#include "ui/controls/count_down_timer.h"
#include "ui/manager/motor_actions.h"

namespace kvrn {

UIManager::UIManager() {
  // Unlike the hotfixes of the methods, this one doesn't return in place of a body: the members
  // are already initialised when it runs, and there is nothing after it to skip.
  if (auto& fix = constructorHotfix<UIManager>) fix(this);
}

// --- Life ---

void UIManager::onCreated() {
  // The newest manager wins. The older one goes with its whole object, and the pointer moves on at
  // once, so that its onDestroyed finds a different instance and leaves the pointer alone.
  if (instance && instance != this) destroy(&instance->object());
  instance = this;
  // The provider outlives a single manager, so one that is already set is kept.
  if (!LoopList::defaultProvider()) LoopList::defaultProvider() = make<RowDispatcher>();
}

void UIManager::onStarted() { UIBinding::InitBindingRegTable(); }

void UIManager::onDestroyed() {
  // The scripts hear of the end first, while the windows and their callbacks are still there. The
  // guard is for the steps below, which have to run even if script code fails here.
  D::guarded([] { LuaHostManager::OnDestroyGameMainWindow(); });
  // A newer manager may have taken over.
  if (instance == this) instance = nullptr;
  // Has to come before the maps are cleared: afterwards no window could be found by its id any
  // more.
  CloseAllViews();
  m_dicLoaded.clear();
  m_dicLoading.clear();
  m_loadWidgetOk = nullptr;
  m_loadWidgetFail = nullptr;
  m_ShowWndById = nullptr;
  m_ShowSimpleMessage = nullptr;
  m_SendVoiceMsg = {};
  m_UpdateRecordPermission = {};
  m_Traceback = nullptr;
  m_loadCompOk = nullptr;
  m_loadCompFail = nullptr;
  ClearAllLuaUIEventRefrence();
}

void UIManager::ClearAllLuaUIEventRefrence() {
  if (auto& fix = hotfix<&UIManager::ClearAllLuaUIEventRefrence>) return fix(this);
  // The member is emptied before the first action is taken off, so whatever unregistering sets off
  // can change m_dicFuns without disturbing this loop. The exchanged map lives until the loop
  // ends.
  for (auto& [handle, action] : std::exchange(m_dicFuns, {})) {
    // Each action has a guard of its own, so a failure in one doesn't leave the others registered.
    // The capture names action anew because capturing a structured binding directly isn't allowed
    // in every language standard.
    D::guarded([&, &action = action] { action->UnregistAction(); });
  }
}

// --- The scripts' functions ---

void UIManager::RegLuaGlobalFunctions(ScriptEnv* luaEnv) {
  if (auto& fix = hotfix<&UIManager::RegLuaGlobalFunctions>) return fix(luaEnv);
  if (!luaEnv) return;
  // Converts what was taken to the slot's own type, so that one lambda serves callbacks of
  // different signatures as well as plain ScriptFunction slots. The type of slot is a reference
  // here, which has to be stripped first.
  auto takeScript = [&](auto& slot, const char* name) {
    slot = std::remove_reference_t<decltype(slot)>(LuaHostManager::Take(*luaEnv, name));
  };
  // These two slots are static, so they are bound even while there is no manager.
  takeScript(HTTPHelper::m_ServerListDownloadOk, "ServerListDownloadOk");
  takeScript(HTTPHelper::m_ServerListDownloadFailed, "ServerListDownloadFailed");
  // The slots below belong to the instance. Without a manager they stay unbound, and a manager
  // that comes later starts with empty ones, so this function has to be called again for it.
  UIManager* self = instance;
  if (!self) return;
  takeScript(self->m_loadWidgetOk, "LoadWidgetOkCallback");
  takeScript(self->m_loadWidgetFail, "LoadWidgetFailCallback");
  takeScript(self->m_ShowWndById, "ShowWndCallFromHostside");
  takeScript(self->m_ShowSimpleMessage, "ShowSimpleMessageFromHostside");
  takeScript(self->m_SendVoiceMsg, "SendVoiceMessageFromHostside");
  takeScript(self->m_UpdateRecordPermission, "UpdateRecordPermissionState");
  takeScript(self->m_Traceback, "traceback");
  takeScript(self->m_loadCompOk, "LoadCompOkCallback");
  takeScript(self->m_loadCompFail, "LoadCompFailCallback");
}

void UIManager::ShowUI(int32_t wndId) {
  if (auto& fix = hotfix<&UIManager::ShowUI>) return fix(this, wndId);
  // One script function both shows and closes: true here, false in CloseUI. Nothing is loaded at
  // this point; that is left to the scripts.
  m_ShowWndById(wndId, true);
}

void UIManager::CloseUI(int32_t wndId) {
  if (auto& fix = hotfix<&UIManager::CloseUI>) return fix(this, wndId);
  m_ShowWndById(wndId, false);
}

void UIManager::ShowSimpleMessage(const std::string& msgName) {
  if (auto& fix = hotfix<&UIManager::ShowSimpleMessage>) return fix(this, msgName);
  m_ShowSimpleMessage(msgName);
}

void UIManager::SendVoiceMsg(int32_t channelId, const std::string& msg) {
  if (auto& fix = hotfix<&UIManager::SendVoiceMsg>) return fix(this, channelId, msg);
  // The braces make an argument list. The slot is a ScriptFunction without a fixed signature,
  // since two values go through it here and three from SendIMVoiceMsg.
  m_SendVoiceMsg({channelId, msg});
}

void UIManager::SendIMVoiceMsg(EnumRecordContext context, uint64_t receiveId,
                               const std::string& msg) {
  if (auto& fix = hotfix<&UIManager::SendIMVoiceMsg>) return fix(this, context, receiveId, msg);
  // The context takes the first place, where SendVoiceMsg has the channel; IM, for example,
  // arrives as 2. The receiver's id becomes signed with its bits unchanged, so ids from 2^63 on
  // reach the scripts as negative numbers: the largest one arrives as -1.
  m_SendVoiceMsg({static_cast<int32_t>(context), static_cast<int64_t>(receiveId), msg});
}

void UIManager::SetDebugInfoStr(const std::string& debugInfoStr) {
  if (auto& fix = hotfix<&UIManager::SetDebugInfoStr>) return fix(this, debugInfoStr);
  mDebugInfoStr = debugInfoStr;
}

// --- Visibility and order ---

void UIManager::SetVisible(int32_t id, bool bVisible) {
  if (auto& fix = hotfix<&UIManager::SetVisible>) return fix(this, id, bVisible);
  // Looked up with find, since the index operator would add an empty entry for an unknown id. An
  // entry whose window is gone is passed over as well.
  auto found = m_dicLoaded.find(id);
  if (found == m_dicLoaded.end() || !found->second) return;
  if (found->second->activeSelf() != bVisible) found->second->setActive(bVisible);
}

// For callers that don't hold the manager; without one it does nothing.
static void SetVisible_s(int32_t nWidgetId, bool nVisible) {
  if (UIManager::instance) UIManager::instance->SetVisible(nWidgetId, nVisible);
}

void UIManager::BringToLayerTop(int32_t id, int32_t type) {
  if (auto& fix = hotfix<&UIManager::BringToLayerTop>) return fix(this, id, type);
  auto found = m_dicLoaded.find(id);
  if (found == m_dicLoaded.end() || !found->second) return;
  // Only a canvas on the window's own object is moved, and only to another layer: its order within
  // the layer stays as it was. A window without a canvas there isn't changed.
  if (auto* canvas = found->second->get<Canvas>()) {
    canvas->setSortingLayerName(EnumSortingLayer::eTop);
  }
}

static void BringWndToTop(int32_t nWidgetId, int32_t nWidgetType) {
  if (UIManager::instance) UIManager::instance->BringToLayerTop(nWidgetId, nWidgetType);
}

bool UIManager::Visible() {
  if (auto& fix = hotfix<&UIManager::Visible>) return fix();
  return instance && instance->object().activeSelf();
}

// Switches the manager's whole object, whereas SetVisible, which differs only in its first letter,
// switches one window.
void UIManager::setVisible(bool visible) {
  if (auto& fix = hotfix<&UIManager::setVisible>) return fix(visible);
  if (instance && instance->object().activeSelf() != visible) {
    instance->object().setActive(visible);
  }
}

// --- Cameras ---

static void ShowUICameraLayer(int32_t layer, bool bShow) {
  if (UIManager::instance) UIManager::instance->DoShowUICameraLayer(layer, bShow);
}

void UIManager::DoShowUICameraLayer(int32_t layer, bool bShow) {
  if (auto& fix = hotfix<&UIManager::DoShowUICameraLayer>) return fix(this, layer, bShow);
  if (!MainCamera) return;
  // Masking keeps the shift within 0 to 31, as a shift by 32 or more is undefined. Layer 5 gives
  // 32; layer 32 wraps round to layer 0, and -1 to 31.
  const uint32_t bit = 1u << (layer & 31);
  // Only the one bit changes. With a mask of 33, hiding layer 5 leaves 1, and showing it again
  // gives 33.
  MainCamera->cullingMask = bShow ? MainCamera->cullingMask | bit : MainCamera->cullingMask & ~bit;
}

static bool IsCameraShowLayer_s(int32_t layer) {
  return UIManager::instance && UIManager::instance->IsCameraShowLayer(layer);
}

bool UIManager::IsCameraShowLayer(int32_t layer) {
  if (auto& fix = hotfix<&UIManager::IsCameraShowLayer>) return fix(this, layer);
  // The shift binds tighter than the &, so the bit is made first. It wraps just as in
  // DoShowUICameraLayer, so both mean the same layer for any number.
  return MainCamera && (MainCamera->cullingMask & 1u << (layer & 31));
}

Camera* UIManager::Motor_GetMainCamera() {
  if (auto& fix = hotfix<&UIManager::Motor_GetMainCamera>) return fix();
  return CMainCamera::Main();
}

// --- Small services ---

bool UIManager::Motor_CheckGameObjectHasBeenDestoryed(const Value& o) {
  if (auto& fix = hotfix<&UIManager::Motor_CheckGameObjectHasBeenDestoryed>) return fix(o);
  // Relies on a value reading as none once its object has been destroyed, so both cases need just
  // one test.
  return o.isNone();
}

static void UpdateCountDown(SceneObject* go, float leftTime, const Callback<void()>& endCb) {
  if (!go) return D::LogErrorFormat("UpdateCountDown:go == null");
  // The timer on the object is reused, so a second call goes to the same one instead of adding
  // another beside it.
  go->getOrAdd<CountDownTimer>()->StartCountDown(leftTime, endCb);
}

void UIManager::Motor_SetCanvasEnable(SceneObject* go, bool enabled) {
  if (auto& fix = hotfix<&UIManager::Motor_SetCanvasEnable>) return fix(go, enabled);
  if (!go) return;
  // Hooks of what is switched may end the rest.
  std::vector<Ref<Canvas>> canvases;
  for (Canvas* canvas : go->getAllBelow<Canvas>(Search::InactiveToo)) canvases.push_back(canvas);
  // Switching on runs in the opposite order to switching off: canvases found as A, B, C go off as
  // A, B, C and come on as C, B, A.
  if (enabled) std::reverse(canvases.begin(), canvases.end());
  for (auto& canvas : canvases) {
    if (canvas) canvas->setEnabled(enabled);
  }
}

void UIManager::Motor_SetRectMask2DEnable(SceneObject* go, bool enabled) {
  if (auto& fix = hotfix<&UIManager::Motor_SetRectMask2DEnable>) return fix(go, enabled);
  if (!go) return;
  std::vector<Ref<ClipRect>> masks;
  // Collected into references first, for the same reason as the canvases, but switched in the
  // order found both ways.
  for (ClipRect* mask : go->getAllBelow<ClipRect>(Search::InactiveToo)) masks.push_back(mask);
  for (auto& mask : masks) {
    if (mask) mask->setEnabled(enabled);
  }
}

bool UIManager::FirstEnterTumult() {
  if (auto& fix = hotfix<&UIManager::FirstEnterTumult>) return fix(this);
  // Needs the client and its local data to exist already; neither is checked here or in the
  // setter.
  return CAppClient::Inst->m_LocalData->m_FirstEnterTumult;
}

void UIManager::setFirstEnterTumult(bool first) {
  if (auto& fix = hotfix<&UIManager::setFirstEnterTumult>) return fix(this, first);
  // Goes through LocalData::set and not a plain assignment, so that whatever it does beyond
  // storing the value isn't bypassed.
  CAppClient::Inst->m_LocalData->set(&LocalData::m_FirstEnterTumult, first);
}

bool UIManager::InInUIClickedRecording() {
  if (auto& fix = hotfix<&UIManager::InInUIClickedRecording>) return fix();
  return _InInUIClickedRecording;
}

void UIManager::setInInUIClickedRecording(bool recording) {
  if (auto& fix = hotfix<&UIManager::setInInUIClickedRecording>) return fix(recording);
  _InInUIClickedRecording = recording;
  // Sent after the flag is stored, so a handler that reads the property back sees the new value.
  notify<&LuaNotifyHandler::GameMainWindow_OnButtonFunctioning>(recording);
}

// --- UIBinding ---

void UIBinding::InitBindingRegTable() {
  constexpr const char* kTable = "__g_QGUIBindingRegTable__";
  if (!LuaHostManager::m_LuaEnv) return;
  // Mode 'v' makes the values weak: an entry disappears once nothing else holds its binding.
  // Running this again puts an empty table in place of the old one, so earlier entries can't be
  // found there any more.
  LuaHostManager::m_LuaEnv->run(std::string(kTable) + " = setmetatable({}, {__mode = 'v'})",
                                kTable);
}

// Answers the number and then counts on: 1 first, then 2. The argument plays no part, and since
// UnRef does nothing, numbers aren't handed out again.
int32_t UIBinding::GenRef(int32_t) { return g_nRef++; }

// --- Descriptions ---

void EnumSortingLayer::describe(Class<EnumSortingLayer>& c) {
  c.name("Kvrn.UI.EnumSortingLayer");
  c.fields<&EnumSortingLayer::eBG, &EnumSortingLayer::eMainUI, &EnumSortingLayer::eDialog,
           &EnumSortingLayer::eMessage, &EnumSortingLayer::eTop>();
}

// An enum can't have a describe method, so a static object gives its description while the program
// starts.
static const Enumeration contexts(
    "EnumRecordContext",
    constants<EnumRecordContext::Undefined, EnumRecordContext::Chat, EnumRecordContext::IM,
              EnumRecordContext::LaBa, EnumRecordContext::JingLing>);

void UIBinding::describe(Class<UIBinding>& c) {
  c.name("Kvrn.UI.UIBinding");
  c.field<&UIBinding::g_nRef>();
  c.methods<&UIBinding::InitBindingRegTable, &UIBinding::GenRef, &UIBinding::UnRef,
            &UIBinding::GetValueByRef>();
}

void UICurvePath::describe(Class<UICurvePath>& c) {
  c.name("Kvrn.UI.UICurvePath").base<Component>();
  c.fields<&UICurvePath::pathCurve, &UICurvePath::sampleNum, &UICurvePath::duration,
           &UICurvePath::ease, &UICurvePath::scaleCurve>();
}

void UIManager::describe(Class<UIManager>& c) {
  c.name("Kvrn.UI.UIManager").base<Component>();
  // The callback slots are private; they can be named here because describe is itself a member.
  c.fields<&UIManager::instance, &UIManager::ORDER_IN_LAYER_GAP, &UIManager::referenceWidth,
           &UIManager::referenceHeight, &UIManager::s_FixRatio, &UIManager::s_FixRatioUseSafeArea,
           &UIManager::isDoneFixOverlap, &UIManager::s_TimeScale, &UIManager::UI_MANAGER_OWNER_NAME,
           &UIManager::MainCamera, &UIManager::WorldCamera, &UIManager::CommonUIRoot,
           &UIManager::ResourceLoadRoot, &UIManager::DragUIRoot, &UIManager::CoinFlyManagerRoot,
           &UIManager::renderObjectOrthographicCamsCount, &UIManager::m_dicFuns,
           &UIManager::m_loadWidgetOk, &UIManager::m_loadWidgetFail, &UIManager::m_ShowWndById,
           &UIManager::m_ShowSimpleMessage, &UIManager::m_SendVoiceMsg,
           &UIManager::m_UpdateRecordPermission, &UIManager::m_Traceback,
           &UIManager::m_GetResolutionType, &UIManager::m_loadCompOk, &UIManager::m_loadCompFail>();
  // SetVisible_s and BringWndToTop are free functions of this file, listed among the members so
  // that the scripts find them on the class too.
  c.methods<&UIManager::ClearAllLuaUIEventRefrence, &UIManager::RegLuaGlobalFunctions,
            &UIManager::ShowUI, &UIManager::CloseUI, &UIManager::ShowSimpleMessage,
            &UIManager::SendVoiceMsg, &UIManager::SendIMVoiceMsg, &UIManager::SetDebugInfoStr,
            &UIManager::SetVisible, &SetVisible_s, &UIManager::BringToLayerTop, &BringWndToTop>();
  c.property<&UIManager::Visible, &UIManager::setVisible>();
  c.methods<&ShowUICameraLayer, &UIManager::DoShowUICameraLayer, &IsCameraShowLayer_s,
            &UIManager::IsCameraShowLayer, &UIManager::Motor_GetMainCamera,
            &UIManager::Motor_CheckGameObjectHasBeenDestoryed, &UpdateCountDown,
            &UIManager::Motor_SetCanvasEnable, &UIManager::Motor_SetRectMask2DEnable>();
  c.property<&UIManager::FirstEnterTumult, &UIManager::setFirstEnterTumult>();
  c.property<&UIManager::InInUIClickedRecording, &UIManager::setInInUIClickedRecording>();
  // Each topic adds its part to the same class description. A new topic needs its call here, or
  // the scripts won't see what it describes.
  describeWindows(c);
  describeAdaptation(c);
  describeLayers(c);
  describeGroups(c);
  describeCounters(c);
  describeTexts(c);
  describeImages(c);
  describeLoads(c);
  describeSmallFiles(c);
  describeWebTextures(c);
  describeMaterials(c);
  describeHeads(c);
  describeFinders(c);
  describeCallbacks(c);
  describeSetters(c);
  describeWidgets(c);
  describeColors(c);
  describeObjects(c);
  describeTweens(c);
  describePaths(c);
  describeModelViews(c);
  describeCustomViews(c);
  describeTargets(c);
  describeEffects(c);
  c.state<&UIManager::mDebugInfoStr, &UIManager::_InInUIClickedRecording>();
}

}  // namespace kvrn
