/*
 * Takes the application from its creation to the start of the launch window. onCreated sets up the
 * services and the patch manager's start times, then hands over to the routine DoLaunchAni. That
 * routine starts three loads, plays the logos while two of them may still be running, and starts
 * the window when the loads have ended. The stored handles link these steps, so a load has to be
 * started before the line that awaits it.
 */
#include "launch/launch_ctrl.h"

#include "app/app_client.h"
#include "app/loading/loading_special_warm_manager.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "core/time/coroutine_starter.h"
#include "core/time/time_tracker.h"
#include "engine/base/settings.h"
#include "engine/canvas/image.h"
#include "engine/scene/scene_object.h"
#include "launch/launch_controls.h"
#include "launch/launch_patch_wnd.h"
#include "launch/patch/patch_mgr.h"
#include "launch/uni_loading_wnd.h"
#include "net/ip_country_service_mgr.h"
#include "platform/event_post_manager.h"
#include "ui/text/localize.h"

namespace kvrn {

namespace {

constexpr const char* kActivated = "activated";

void show(Component* component, bool visible) {
  if (component) component->object().setActive(visible);
}

RoutineHandle start(Routine routine) {
  return startRoutine(*Ref(CoroutineStarter::Instance()), std::move(routine));
}

}  // namespace

void CLaunchCtrl::onCreated() {
  IPCountryServiceMgr::Instance().SetupNativeCountryCode();
  CAppClient::SetupStartupPlayerPrefs();
  D::Init();
  EventPostManager::post("client_app_all_start_point");
  // Has to come before the assignment, since it is given the instance that was registered until
  // now.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;

  for (Component* part :
       std::initializer_list<Component*>{m_FirstLogo, m_LaunchWnd, m_LaunchProgressBar}) {
    show(part, false);
  }
  if (UniLoadingWnd::Inst) UniLoadingWnd::Inst->HideView();  // for updates during the game
  PatchMgr::Inst()->StartGameTime = DateTime::localNow();
  PatchMgr::Inst()->StartActivateTime = 0;
  StartActivatGame();
  StartSplash();
}

void CLaunchCtrl::onDestroyed() { Inst = nullptr; }

// Notes when the game was started for the first time.
void CLaunchCtrl::StartActivatGame() {
  PatchMgr& patches = *PatchMgr::Inst();
  // The saved flag lets the first start through and stops the later ones, where StartActivateTime
  // keeps the 0 that onCreated gave it.
  if (patches.StartGameTime.unset() || settings().getInt(kActivated) == 1) return;
  patches.StartActivateTime = patches.ConvertToTimestamp(patches.StartGameTime);
  settings().set(kActivated, 1);
}

void CLaunchCtrl::StartSplash() {
  trace("StartSplash begin");
  if (m_FirstLogo) m_FirstLogo->setAlpha(1);
  if (m_LaunchWnd) m_LaunchWnd->Init();
  startRoutine(*this, DoLaunchAni());
  trace("StartSplash end");
}

// --- What the launch window needs ---

void CLaunchCtrl::_TryLoadLanguageData() {
  trace("TryLoadLanguageData begin");
  m_LoadLanguageDataCo =
      start(m_LaunchWnd->LoadLanguagesData([] { trace("TryLoadLanguageData end"); }));
}

void CLaunchCtrl::_TryLoadLocalData() {
  trace("TryLoadLocalData begin");
  m_LoadLocalDataCo = start(PatchMgr::Inst()->LoadLocalData([window = m_LaunchWnd] {
    const Ref<LocalData> data = PatchMgr::Inst()->GetLocalData();
    if (data) data->LoadDefaultValue();
    useLetterShapesOfLanguage();
    if (window) window->m_LocalData = data;
    trace("TryLoadLocalData end");
  }));
}

void CLaunchCtrl::_TryLoadBuildConfig() {
  trace("LoadBuildConfig begin");
  // The handle is kept in the window because its StartLaunchCoroutine awaits it too.
  m_LaunchWnd->m_LoadBuildConfigCo =
      start(PatchMgr::Inst()->LoadBuildConfig([](bool) { trace("LoadBuildConfig end"); }));
}

// --- The logo ---

Routine CLaunchCtrl::DoLaunchAni() {
  trace("DoLaunchAni begin");
  co_await m_LaunchWnd->WarmUpBackground();
  _TryLoadLanguageData();
  _TryLoadLocalData();
  _TryLoadBuildConfig();
  // The patch manager is initialised only after the build config; the language and the local data
  // may go on loading behind the logo.
  co_await m_LaunchWnd->m_LoadBuildConfigCo;

  co_await PatchMgr::Inst()->initializeOverFrames();
  trace("ShowSplash begin");
  auto* background = CLoadingSpecialWarmManager::Instance();
  // Warms up while the logo plays, so the loop further down waits only for what is left.
  if (background) background->WarmLoading(nullptr, false);
  co_await ShowSplashEnumerator();
  while (background && background->IsLoading()) co_await nextFrame();
  trace("ShowSplash end");

  // The window shows texts and reads m_LocalData once it starts, so both loads must be over first.
  co_await m_LoadLanguageDataCo;
  co_await m_LoadLocalDataCo;
  show(m_LaunchWnd, true);
  show(m_LaunchProgressBar, true);
  m_LaunchWnd->StartLaunch();
  trace("DoLaunchAni end");
}

Routine CLaunchCtrl::ShowSplashEnumerator() {
  for (const Ref<Image>& logo : {m_FirstLogo, m_SecLogo}) {
    // Without a first logo the second is skipped as well.
    if (!logo) co_return;
    show(logo, true);
    float alpha = 0;
    // Takes ten frames from 0 to about 0.9, so its length depends on the frame rate. Adding 0.1f
    // repeatedly does not hit 1 exactly, which is why 1 is set afterwards.
    for (; alpha < 1; alpha += 0.1f) {
      logo->setAlpha(alpha);
      co_await nextFrame();
    }
    alpha = 1;
    logo->setAlpha(alpha);
    co_await seconds(1.5f);
    // Comes down to about 0 in ten steps. Rounding may leave a trace above 0, and the limit of
    // 0.03 keeps that from costing an eleventh step.
    while (alpha > 0.03f) {
      alpha -= 0.1f;
      logo->setAlpha(alpha);
      co_await nextFrame();
    }
    show(logo, false);
  }
}

void CLaunchCtrl::describe(Class<CLaunchCtrl>& c) {
  c.name("CLaunchCtrl").base<Component>();
  c.fields<&CLaunchCtrl::m_FirstLogo, &CLaunchCtrl::m_SecLogo, &CLaunchCtrl::m_LaunchWnd,
           &CLaunchCtrl::m_LaunchProgressBar>();
}

}  // namespace kvrn
