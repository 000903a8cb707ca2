/*
 * Brings the game from the launch window to the login as a chain of routines. The first one makes
 * the main object and starts PreloadResource, which in turn starts the loading of the client and
 * watches it frame by frame. The two share the launcher's progress and its mark that the scripts'
 * start has returned, while a failure shows in the status of Launcher. The watcher moves the bar
 * and reports success once the login is there.
 */
#include "app/game_launcher.h"

#include "app/game_main.h"
#include "app/launcher.h"
#include "app/loading/loading_mgr.h"
#include "cards/card_table.h"
#include "core/app_global_define.h"
#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "core/time/time_tracker.h"
#include "engine/frame/clock.h"
#include "fx/effect_mgr.h"
#include "fx/render_object.h"
#include "fx/scene/main_camera.h"
#include "launch/uni_loading_wnd.h"
#include "net/ip_country_service_mgr.h"
#include "platform/event_post_manager.h"
#include "qa/auto_qa_test_info.h"
#include "resources/atlas_cache_manager.h"
#include "resources/pools/resource_mgr.h"
#include "resources/resource_manager.h"
#include "ui/controls/finger_gesture_handler.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

constexpr const char* kOwner = "GameLauncher";
constexpr int32_t QGUI_WIDGET_TYPE_LOGIN_BG = 1, QGUI_WIDGET_TYPE_LOGIN_INPUT = 2;

Ref<PromiseOf<SceneObject>> load(const char* asset) {
  return ResourceManager::Instance()->GetAsset<SceneObject>(asset, kOwner);
}

}  // namespace

void GameLauncher::UpdateProgress(float progress) {
  Launcher::Inst().PreloadResourceProgress = progress;
}
void GameLauncher::SetSucceeded() { Launcher::Inst().finish(EnumLauncherResult::Succeeded); }
void GameLauncher::SetFailed() { Launcher::Inst().finish(EnumLauncherResult::Failed); }

void GameLauncher::onStarted() { startRoutine(*this, start(this)); }

// The reference held as a parameter keeps the launcher alive while the routine waits; the other
// routines do the same.
Routine GameLauncher::start(Ref<GameLauncher> self) {
  trace("GameLauncher Start begin");
  EventPostManager::post("client_app_launchgame_step_2");
  D::Log("GameLauncher start!");
  UpdateProgress(0);
  Launcher::Inst().Status = EnumLauncherStatus::LoadMain;

  trace("LoadAndInstantiateMainGo begin");
  Ref<SceneObject> asset;
  try {
    asset = co_await load(MAIN_ASSET_NAME);
  } catch (...) {
    // The asset stays empty after a failure, so a load that throws and one that brings nothing end
    // at the same check below.
    D::LogException(Failure::current());
  }
  trace("LoadAndInstantiateMainGo end");
  if (!asset) co_return SetFailed();

  D::Log("GameLauncher begin Instantiate main prefab!");
  SceneObject* main = copy(asset);
  main->setName(asset->name());
  main->add<AutoQATestInfo>();
  if (AppGlobalDefine::APP_OVERSEA_VER() && UniLoadingWnd::Inst && UIMainCamera::Main()) {
    UniLoadingWnd::Inst->moveTo(*UIMainCamera::Main());
  }
  D::Log("GameLauncher end Instantiate main prefab!");
  startRoutine(*self, PreloadResource(self));
  trace("GameLauncher Start end");
}

Routine GameLauncher::PreloadResource(Ref<GameLauncher> self) {
  trace("PreloadResource begin");
  D::Log("GameLauncher begin preload resource!");
  Launcher::Inst().Status = EnumLauncherStatus::PreloadResource;
  // Started and not awaited: it has to run beside the loop below, which shows its progress.
  startRoutine(*self, StartClientNew(self));
  D::Log("GameLauncher begin wait loading ui!");

  // Nobody can say how long the loads take: time moves the bar as well.
  const double begin = engine::clock().realTime();
  while (!self->isLoginShown()) {
    if (Launcher::Inst().Status == EnumLauncherStatus::Done) co_return;  // failed
    const double passed = engine::clock().realTime() - begin;
    // Time gives 0.025 a second and stops at 0.4 after 16 seconds; the loads give up to 0.6, so
    // the sum stays within 1. After 8 seconds with the loads at 0.22, the bar shows 0.42.
    UpdateProgress(static_cast<float>(std::min(0.025 * passed, 0.4)) + self->StartClientProcess);
    co_await nextFrame();
  }
  D::Log("GameLauncher end wait login ui!");
  UpdateProgress(1);
  SetSucceeded();
  trace("PreloadResource end");
}

// The scripts load the windows of the login. Without a manager for them, the start is over when the
// scripts have taken over.
bool GameLauncher::isLoginShown() const {
  if (!UIManager::instance) return startUpReturned_;
  // Both windows have to be there; one alone keeps the bar waiting.
  return UIManager::IsLoaded(QGUI_WIDGET_TYPE_LOGIN_BG) &&
         UIManager::IsLoaded(QGUI_WIDGET_TYPE_LOGIN_INPUT);
}

Routine GameLauncher::StartClientNew(Ref<GameLauncher> self) {
  try {
    // The loads are a routine of their own, so that one handler here covers a failure at any of
    // their steps.
    co_await loadClient(self);
  } catch (...) {
    ResourceManager::Instance()->LogException()(Failure::current());
    // After a mistake of the scripts, their windows may still come.
    if (!GameMain::Inst || !GameMain::Inst->startUpCalled) SetFailed();
  }
}

Routine GameLauncher::loadClient(Ref<GameLauncher> self) {
  // Writes straight into the launcher's field. The steps below only ever raise it, so the bar does
  // not run backwards.
  float& progress = self->StartClientProcess;
  trace("StartClientNew load loading begin");
  co_await LoadLoading();
  trace("StartClientNew load loading finish");
  CardResManager::CardTablePrefabNew = co_await load(CARDTABLE_ASSET_NAME);
  trace("StartClientNew load cardtable finish");
  progress = 0.1f;
  CRenderObject::CCardROResourceNew = co_await load(CARDTEMPLATE_ASSET_NAME);
  trace("StartClientNew load CardTemplateAsset finish");
  progress = 0.22f;
  CRenderObject::CCardActionROResourceNew = co_await load(CARDACTIONTEMPLATE_ASSET_NAME);
  trace("StartClientNew load CardActionTemplate finish");
  progress = 0.24f;

  trace("Init MainCamera begin");
  if (CMainCamera::Inst) CMainCamera::Inst->Init();
  // Comes after the camera's Init, so that the gestures get a camera that has been set up.
  if (FingerGestureHandler::Inst) FingerGestureHandler::Inst->m_Camera = CMainCamera::Main();
  progress = 0.3f;
  trace("Init MainCamera end");
  trace("Init CEffectMgr begin");
  D::Log("GameLauncher begin load client global data!");
  co_await CEffectMgr::Inst()->StartUpNew();
  trace("StartClientNew load EffectMgr finish");
  co_await AtlasCacheManager::Instance()->LoadSpritePathMapNew();
  trace("StartClientNew load AtalasManager finish");
  progress = 0.4f;
  D::Log("GameLauncher end load client global data!");
  CResourceMgr::Inst().UnloadUnusedResource(true);
  // Awaited before any script runs, because the scripts can ask GameMain for the country from
  // their first line on.
  co_await IPCountryServiceMgr::Instance().WaitForFinishNew();
  trace("StartClientNew load IPCountryService finish");

  D::Log("GameLauncher begin run lua script!");
  trace("LoadLuaAsset begin");
  // Needs the main object's GameMain. The order of the three script steps is fixed: the archive is
  // opened, the main script runs from it, and then its StartUp is looked up and called.
  GameMain::Inst->LoadLuaAsset();
  progress = 0.5f;
  trace("LoadLuaAsset end");
  trace("RunLuaScript_DoFile begin");
  LuaHostManager::RunLuaScript_DoFile();
  progress = 0.55f;
  trace("RunLuaScript_DoFile end");
  trace("RunLuaScript_LuaStartup begin");
  GameMain::Inst->RunLuaScript_LuaStartup();
  // Reached only if StartUp did not throw. Without a UI manager, isLoginShown has nothing else to
  // go by.
  self->startUpReturned_ = true;
  progress = 0.6f;
  trace("RunLuaScript_LuaStartup end");
  EventPostManager::post("client_app_startclient_step_2");
  D::Log("GameLauncher end run lua script!");
  trace("GameLauncher::StartClient LoadClientGlobalData end");
}

// The window for the game's levels waits hidden.
Routine GameLauncher::LoadLoading() {
  // Overseas there is no such window to place, and the loads go on at once.
  if (AppGlobalDefine::APP_OVERSEA_VER()) co_return;
  Ref<SceneObject> asset = co_await load(LOADINGWND_ASSET_NAME);
  CLoadingMgr::placeWindow(*asset);
}

void GameLauncher::describe(Class<GameLauncher>& c) {
  c.name("GameLauncher").base<Component>();
  c.field<&GameLauncher::StartClientProcess>().stored(false);
  c.methods<&GameLauncher::UpdateProgress, &GameLauncher::SetSucceeded, &GameLauncher::SetFailed>();
}

}  // namespace kvrn
