/*
 * Changes levels one at a time: LoadLevel queues a request, start announces it, and a routine does
 * the work. load replaces the scene behind a window, while loadAgain serves a request for the
 * level that is already there. Both wait in finishParts for what the scene itself brings, tell the
 * scripts and end in complete, which starts the next request or has the windows hidden. The front
 * of m_LoadingQueue is the level in work and has to stay there until complete. The story and top
 * contest windows are loaded and cleared apart from this.
 */
#include "app/loading/loading_mgr.h"

#include "app/app_client.h"
#include "app/core_scene.h"
#include "app/loading/loading_wnds.h"
#include "core/app_global_define.h"
#include "core/event_manager.h"
#include "core/script/lua_host_manager.h"
#include "core/time/coroutine_starter.h"
#include "core/time/time_tracker.h"
#include "engine/scene/scene.h"
#include "fx/parts/display_variants.h"
#include "fx/scene/scene_launcher.h"
#include "resources/pools/resource_mgr.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Listeners don't keep a level from being loaded.
template <class... A>
void broadcast(EnumEventType type, const A&... arguments) {
  D::guarded([&] { EventManager::Broadcast(type, arguments...); });
}
void tellProgress(float progress) { broadcast(EnumEventType::OnLoadingSceneProces, progress); }

// A window of special levels.
struct SpecialWindow {
  const char* asset;
  const char* name;  // in the log
  // Refers to the handle in CLoadingMgr, so a routine that clears it here makes room for the next
  // request.
  RoutineHandle& loading;
  void (*tellLoaded)();
};

const SpecialWindow storyMode{
    CLoadingMgr::STORYMODE_LOADINGWND_ASSET_NAME, "storymodeloading",
    CLoadingMgr::mStoryLoadingCoroutine,
    [] { notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnStoryModeLoadingLoadComplete>(); }};
const SpecialWindow topContest{
    CLoadingMgr::TOPCONTEST_LOADINGWND_ASSET_NAME, "topcontestloading",
    CLoadingMgr::mTopcontestLoadingCoroutine,
    [] { notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnTopContestLoadingLoadComplete>(); }};

// The pointer has to stay valid across the wait, which holds for the two constants above. A failed
// load is logged and leaves the asset null; the scripts are still told and the handle is still
// cleared, so neither they nor a later request are held up.
Routine loadWindow(const SpecialWindow* window) {
  const std::string file = std::string(window->name) + ".prefab";
  D::Log("GameLauncher begin load " + file + "!");
  trace(file + " begin");
  Ref<SceneObject> asset;
  try {
    asset = co_await ResourceManager::Instance()->GetAsset<SceneObject>(window->asset,
                                                                        CLoadingMgr::Identifier);
  } catch (...) {
    D::Log("Load " + std::string(window->name) + " wnd prefab failed!");
    D::LogException(Failure::current());
  }
  trace(file + " load done");
  if (asset) D::guarded([&] { CLoadingMgr::placeWindow(*asset); });
  trace(file + " end");
  window->tellLoaded();
  window->loading = nullptr;
}

// A second request is ignored while the first one runs.
void startLoading(const SpecialWindow& window) {
  if (window.loading) return;
  Ref<CoroutineStarter> host = CoroutineStarter::Instance();
  RoutineHandle loading = startRoutine(*host, loadWindow(&window));
  // The routine may have ended inside startRoutine, after it cleared the handle itself. Storing an
  // ended routine would make each later request return early.
  if (loading && !loading->ended()) window.loading = loading;
}

// Does nothing when no window is there. Otherwise Inst is emptied before the object is destroyed,
// and the asset goes back under the owner that loadWindow used.
template <class Window>
void clearWindow(const SpecialWindow& window) {
  Ref<Window> shown = std::exchange(Window::Inst, nullptr);
  if (!shown) return;
  destroy(&shown->object());
  ResourceManager::Instance()->DestroyOrCancelAsset(window.asset, CLoadingMgr::Identifier);
}

// The scripts may want to have the player's things in place first.
bool isMainPlayerReady() {
  // Without a main scene, a hub or a handler there is nobody to ask, and the answer is yes, so
  // that loadAgain doesn't wait forever.
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback;
  if (!CoreScene::MainCoreScene || !hub || !hub->CMetaSceneHandler_IsMainPlayerReady) return true;
  bool isReady = true;  // also when the question fails: the level goes on
  D::guarded([&] { isReady = hub->CMetaSceneHandler_IsMainPlayerReady(); });
  return isReady;
}

}  // namespace

Ref<LoadingProgress> CLoadingMgr::mLoading = make<LoadingProgress>();

// A request runs at once when the queue was empty; otherwise it waits for complete to reach it.
void CLoadingMgr::LoadLevel(int32_t nSceneId, const std::string& levelName, int32_t sceneType,
                            bool waitUI, bool) {
  auto level = make<LoadingContext>();
  level->m_sceneId = nSceneId;
  level->m_levelName = levelName;
  level->m_bWaitUI = waitUI;
  // Has to be worked out before the push, while the queue can still be empty. With "A" loaded and
  // nothing queued, asking for "A" takes the short way; with "B" queued it is a full load, since
  // "A" will be gone by then.
  level->m_bNeedNotLoading = m_LoadingQueue.empty() && levelName == CAppClient::CurrentLevelName;
  m_LoadingQueue.push_back(level);
  if (m_LoadingQueue.size() == 1) start(level, sceneType);
}

// The flags and the window are set before the routine starts, because it may run up to its first
// wait, or further, within startRoutine. A level that needs no loading leaves both flags and the
// windows alone.
void CLoadingMgr::start(const Ref<LoadingContext>& level, int32_t sceneType) {
  m_CurrentLevelName = level->m_levelName;
  broadcast(EnumEventType::StartLoadScene, m_CurrentLevelName);
  tellProgress(0);
  if (!level->m_bNeedNotLoading) {
    isLoadingUI = level->m_bWaitUI;
    isLoadingScene = true;
    auto show = [&](auto& window) {
      if (window) D::guarded([&] { window->UpdateComponent(sceneType); });
    };
    if (IsStoryModeLevel(sceneType))
      show(CStoryModeLoadingWnd::Inst);
    else if (IsTopContestLevel(sceneType))
      show(CTopcontestLoadingWnd::Inst);
    else
      show(CLoadingWnd::Inst);
  }
  Ref<CoroutineStarter> host = CoroutineStarter::Instance();
  startRoutine(*host,
               level->m_bNeedNotLoading ? loadAgain(level, sceneType) : load(level, sceneType));
}

// Errors in unloading or loading are logged and the routine goes on, because the queue would stand
// still if complete were not reached. An empty level name unloads the old scene and skips the rest
// of the loading.
Routine CLoadingMgr::load(Ref<LoadingContext> level, int32_t sceneType) {
  Ref<ResourceManager> resources = ResourceManager::Instance();
  // A copy that is emptied on failure. It ends up in CurrentLevelName, while the scripts are still
  // told the name that was asked for.
  std::string name = level->m_levelName;
  notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnDestoryMotorScene>();
  try {
    const std::string last = CAppClient::CurrentLevelName;
    // "Launch" is left out, so that scene is not unloaded here.
    if (!last.empty() && last != "Launch") co_await resources->UnLoadScene(last);
  } catch (...) {
    D::LogException(Failure::current());
  }
  if (!name.empty()) {
    try {
      co_await resources->LoadScene(name, mLoading);
      if (!Scene::find(name)) {
        name.clear();  // asking for it again loads it again
        co_await resources->UnLoadScene(level->m_levelName);
      }
    } catch (...) {
      D::LogException(Failure::current());
      name.clear();
    }
    co_await finishParts(level, true);
    // Comes after the new scene's parts are in, so that what they share with the old scene is in
    // use by now.
    D::guarded([] { CResourceMgr::Inst().UnloadUnusedResource(true); });
    if (LuaHostManager::m_LuaEnv) D::guarded([] { LuaHostManager::GC(); });
  }
  // Set before the events below, so that listeners already find the new name.
  CAppClient::CurrentLevelName = name;
  tellProgress(1);
  co_await nextFrame();
  broadcast(EnumEventType::LoadingSceneFinished);
  LoadSceneFinished(level->m_levelName);
  complete(level, sceneType);
}

// The scene stays loaded, so there is no progress to tell; just the scene's own parts are waited
// for, once the player is ready.
Routine CLoadingMgr::loadAgain(Ref<LoadingContext> level, int32_t sceneType) {
  notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnDestoryMotorScene>();
  while (!isMainPlayerReady()) co_await nextFrame();
  co_await finishParts(level, false);
  LoadSceneFinished(level->m_levelName);
  CAppClient::CurrentLevelName = level->m_levelName;
  broadcast(EnumEventType::LoadingSceneFinished);
  complete(level, sceneType);
}

// What the scene itself loads.
Routine CLoadingMgr::finishParts(Ref<LoadingContext> level, bool tellsProgress) {
  BeforeLoadSceneFinished(level->m_sceneId, level->m_levelName);
  // Inst is looked up anew in each round, as the launcher may vanish during the wait. Its progress
  // is mapped to start at 0.6: 0.5 is told as 0.7, and 1 as 0.8.
  while (SceneLauncher::Inst && !SceneLauncher::Inst->IsLoadReady()) {
    if (tellsProgress) tellProgress(0.6f + 0.2f * SceneLauncher::Inst->LoadingProgress());
    co_await nextFrame();
  }
  while (!DisplayVariantManager::Instance()->IsAllFinish()) co_await nextFrame();
}

// The caller's routine holds its own reference to the level, so erasing the queue's entry doesn't
// free it.
void CLoadingMgr::complete(const Ref<LoadingContext>& level, int32_t sceneType) {
  std::erase(m_LoadingQueue, level);
  // Takes a reference of its own, because the queue may change while start runs. isLoadingScene
  // isn't cleared between queued levels.
  if (!m_LoadingQueue.empty()) return start(Ref(m_LoadingQueue.front()), sceneType);
  isLoadingScene = false;
  // Here the scripts decide when the window goes; otherwise all three are hidden, whichever was
  // shown.
  if (AppGlobalDefine::APP_OVERSEA_VER()) return TryHideLoading();
  auto hide = [](auto& window) {
    if (window) window->HideLoadingView();
  };
  hide(CLoadingWnd::Inst);
  hide(CStoryModeLoadingWnd::Inst);
  hide(CTopcontestLoadingWnd::Inst);
}

void CLoadingMgr::LoadStoryModeLoadingRes() { startLoading(storyMode); }
void CLoadingMgr::LoadTopContestLoadingRes() { startLoading(topContest); }
void CLoadingMgr::ClearStoryModeLoadingRes() { clearWindow<CStoryModeLoadingWnd>(storyMode); }
void CLoadingMgr::ClearTopcontestLoadingRes() { clearWindow<CTopcontestLoadingWnd>(topContest); }

// Anchors from 0 to 1 span the parent, and zero offsets put the edges right on it. The copy
// survives scene changes because it has to cover the time between two scenes.
SceneObject* CLoadingMgr::placeWindow(const SceneObject& asset) {
  SceneObject* window = copy(&asset);
  window->surviveSceneChanges();
  if (UIManager::instance) {
    window->transform().setParent(UIManager::instance->ResourceLoadRoot, false);
  }
  RectTransform& place = window->transform().makeRect();
  place.setLocalScale(Vec3(1));
  place.setAnchorMin({0, 0});
  place.setAnchorMax({1, 1});
  place.setPivot({0.5f, 0.5f});
  place.setLocalPosition(Vec3(0));
  place.setOffsetMin({0, 0});
  place.setOffsetMax({0, 0});
  window->setActive(false);
  return window;
}

void CLoadingMgr::BeforeLoadSceneFinished(int32_t nSceneId, const std::string& levelName) {
  notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_BeforeFinishedLoadMotorScene>(nSceneId,
                                                                                   levelName);
}
void CLoadingMgr::LoadSceneFinished(const std::string& levelName) {
  notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnFinishedLoadMotorScene>(levelName);
}
void CLoadingMgr::TryHideLoading() {
  notifyGuarded<&LuaNotifyHandler::CMetaSceneHandler_OnTryHideLoading>();
}

// An answer that isn't exactly true, such as none at all, counts as false.
bool CLoadingMgr::IsLoadingTopContestInGameScene() {
  return LuaHostManager::Ask("IsLoadingTopContestInGameScene") == Value(true);
}

std::optional<std::string> CLoadingMgr::GetLoadingTopContestInGameSceneBg() {
  const Value answer = LuaHostManager::Ask("GetLoadingTopContestInGameSceneBg");
  return answer.kind() == ValueKind::Text ? std::optional(answer.text()) : std::nullopt;
}

void LoadingContext::describe(Class<LoadingContext>& c) {
  c.name("LoadingContext").base<Object>();
  c.fields<&LoadingContext::m_sceneId, &LoadingContext::m_levelName, &LoadingContext::m_bWaitUI,
           &LoadingContext::m_bNeedNotLoading>();
}

void CLoadingMgr::describe(Class<CLoadingMgr>& c) {
  c.name("Kvrn.UI.CLoadingMgr");
  c.fields<&CLoadingMgr::Identifier, &CLoadingMgr::STORYMODE_LOADINGWND_ASSET_NAME,
           &CLoadingMgr::TOPCONTEST_LOADINGWND_ASSET_NAME, &CLoadingMgr::m_LoadingQueue,
           &CLoadingMgr::m_CurrentLevelName, &CLoadingMgr::mLoading, &CLoadingMgr::isLoadingUI,
           &CLoadingMgr::isLoadingScene, &CLoadingMgr::mStoryLoadingCoroutine,
           &CLoadingMgr::mTopcontestLoadingCoroutine>();
  c.methods<&CLoadingMgr::LoadLevel, &CLoadingMgr::IsLoading, &CLoadingMgr::IsStoryModeLevel,
            &CLoadingMgr::IsTopContestLevel, &CLoadingMgr::LoadStoryModeLoadingRes,
            &CLoadingMgr::LoadTopContestLoadingRes, &CLoadingMgr::ClearStoryModeLoadingRes,
            &CLoadingMgr::ClearTopcontestLoadingRes, &CLoadingMgr::BeforeLoadSceneFinished,
            &CLoadingMgr::LoadSceneFinished, &CLoadingMgr::TryHideLoading,
            &CLoadingMgr::IsLoadingTopContestInGameScene,
            &CLoadingMgr::GetLoadingTopContestInGameSceneBg>();
}

}  // namespace kvrn
