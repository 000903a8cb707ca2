/*
 * Leads the player from the packaged content to the running game. StartLaunchCoroutine prepares
 * the content, may stop at the review gate, and otherwise goes to CheckPatch. There the patch
 * manager does the update in one routine while SyncPatchProgress shows its status in another, and
 * answer turns the result into the next step or a message box. LaunchGame then follows the
 * launcher in the same way and finally destroys the window's root. The steps share their state
 * through PatchMgr and Launcher, and the buttons of the message boxes lead back into earlier
 * steps.
 */
#include "launch/launch_patch_wnd.h"

#include "app/app_client.h"
#include "app/custom_application.h"
#include "app/launcher.h"
#include "core/app_global_define.h"
#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/logger.h"
#include "core/remote_config_manager.h"
#include "core/service_keys.h"
#include "core/time/time_tracker.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/object/described_json.h"
#include "engine/text/font.h"
#include "engine/web/web_request.h"
#include "launch/launch_controls.h"
#include "launch/patch/patch_mgr.h"
#include "net/ip_country_service_mgr.h"
#include "platform/event_post_manager.h"
#include "platform/native_utility.h"
#include "resources/resource_manager.h"
#include "ui/controls/event_system_drag_threshold.h"

namespace kvrn {

using Module = CLaunchPatchWnd::EnumLaunchModule;

// Adds the patch manager's data as it is at the moment of the call. It needs no window, so message
// box actions can use it without capturing one.
void CLaunchPatchWnd::postWithBody(const char* event) {
  EventPostManager::post(event, PatchMgr::Inst()->GetEventPostData());
}

// --- The window ---

void CLaunchPatchWnd::onStarted() {
  Inst = this;
  Input::gyroscope = true;
  Input::gyroscopeInterval = 0.05f;
}

void CLaunchPatchWnd::onDestroyed() {
  if (m_PatchMessageText) m_PatchMessageText->setFont(nullptr);
  m_MessageBox = nullptr;
}

Routine CLaunchPatchWnd::WarmUpBackground() {
  // The window must stay active across the frame in between, or it would be hidden again before
  // that frame could include it. m_NewLoading is left switched on for the later, real showing.
  object().setActive(true);
  if (m_NewLoading) m_NewLoading->setActive(true);
  co_await nextFrame();
  object().setActive(false);
}

void CLaunchPatchWnd::Quit() { Device::quit(); }

// Returns an action for the button of a message box, whereas Quit, which differs only in its
// capital letter, ends the application at once.
CLaunchPatchWnd::Action CLaunchPatchWnd::quit() {
  return [] { Device::quit(); };
}

bool CLaunchPatchWnd::IsDevelopmentBuild() { return CClientVersion::isForDevelopment(); }

// --- Preparing the content that came with the package ---

void CLaunchPatchWnd::StartLaunch() {
  trace("StartLaunch begin");
  // With an empty path there is no folder to put content in, so the launch stops here and both
  // buttons quit.
  if (folders.persistentData.empty()) {
    ShowMessageBox(text("LAUNCH_PATCH_REBOOT_DEVICE"), quit(), quit());
    return;
  }
  startRoutine(*this, StartLaunchCoroutine());
  trace("StartLaunch end");
}

Routine CLaunchPatchWnd::StartLaunchCoroutine() {
  PatchMgr& patches = *PatchMgr::Inst();
  trace("StartLaunchCoroutine begin");
  EventPostManager::post("client_app_startlaunch_step_1",
                         {{"uuid", CAppClient::LoadUUIDFromLocal()},
                          {"device_model", Device::model},
                          {"networkinfo", std::to_string(CAppClient::GetNetworkState())},
                          {"identifier", Device::applicationIdentifier},
                          {"graphicsDeviceName", Device::graphicsName},
                          {"systemMemorySize", std::to_string(Device::systemMemory)},
                          {"graphicsMemorySize", std::to_string(Device::graphicsMemory)},
                          {"graphicsDeviceVersion", Device::graphicsVersion}});

  if (patches.NeedExtractABBResources()) {
    EventPostManager::post("client_app_startlaunch_abb_enter");
    SetPatchMessage(text("LAUNCH_PATCH_PREPARING_DATA"));
    D::Log("!!! Begin copy extract abb file....");
    SetProgress(Module::ExtractABB, 0);
    // The extraction runs beside this routine, which only watches it. The loop looks at the status
    // right away, so the extraction must have set CopyFile by the time startRoutine returns;
    // otherwise the result would be read too early.
    startRoutine(*this, patches.ExtractABBResources());
    while (patches.ExtractABBFileStatus() == EnumExtractABBFileStatus::CopyFile) {
      SetProgress(Module::ExtractABB, patches.ExtractaABBFileProgress);
      co_await nextFrame();
    }
    // On failure isPrepared has already put up the message box, and its buttons decide what
    // happens next. This routine must not go on to the later steps.
    if (!isPrepared(static_cast<int32_t>(patches.ExtractABBFileResult()),
                    "client_app_startlaunch_abb")) {
      co_return;
    }
    EventPostManager::post("client_app_startlaunch_abb_end");
  }
  // Set outside the condition, so the bar also moves past this stage when there was nothing to
  // extract.
  SetProgress(Module::ExtractABB, 1);

  // DoLaunchAni has awaited the same load, but StartLaunch can also be called through its
  // description, possibly with no handle set. The remote configuration and the country lookup
  // start only after this point.
  if (m_LoadBuildConfigCo) co_await m_LoadBuildConfigCo;
  trace("StartLaunchCoroutine Load Build Config finish");
  RemoteConfigManager::Instance().Initialize();
  IPCountryServiceMgr::Instance().StartLoadIPInfo();
  EventPostManager::post("client_app_startlaunch_step_2");

  trace("StartLaunchCoroutine Copy Sync Resource begin");
  if (patches.NeedCopySyncLoadResource()) {
    SetPatchMessage(text("LAUNCH_PATCH_PREPARING_DATA"));
    D::Log("Begin copy syncload file....");
    SetProgress(Module::CopyResource, 0);
    startRoutine(*this, patches.CopySyncLoadResource_New(this));
    // Watched in the same way as the extraction: the loop ends as soon as the status is no longer
    // CopyFile, and the result is judged after that.
    while (patches.CopySyncLoadFileStatus == EnumCopySyncLoadFileStatus::CopyFile) {
      SetProgress(Module::CopyResource, patches.CopySyncLoadFileProgress);
      co_await nextFrame();
    }
    if (!isPrepared(static_cast<int32_t>(patches.CopySyncLoadFileResult),
                    "client_app_startlaunch_synccopy")) {
      co_return;
    }
  }
  SetProgress(Module::CopyResource, 1);
  trace("StartLaunchCoroutine Copy Sync Resource end");
  EventPostManager::post("client_app_CopySyncLoadRes_end");

  // Has to be finished before m_PreventLogin is read, because CheckAudit is what sets it.
  if (AppGlobalDefine::APP_CHINESE_VER()) co_await CheckAudit();
  // A blocked version ends here with the notice: the update and the game are not started.
  if (m_PreventLogin)
    PreventPlayerLogin();
  else
    CheckPatch();
  trace("StartLaunchCoroutine end");
}

// The results of both ways to prepare content have the same numbers.
bool CLaunchPatchWnd::isPrepared(int32_t result, const std::string& event) {
  // The result comes as a number so that one switch serves both enums. The assertion ties only one
  // pair of values together; the others have to be kept equal by hand when either enum changes.
  static_assert(static_cast<int>(EnumExtractABBFileResult::NoMoreDiskSpace) ==
                static_cast<int>(EnumCopySyncLoadFileResult::NoMoreDiskSpace));
  switch (static_cast<EnumCopySyncLoadFileResult>(result)) {
    case EnumCopySyncLoadFileResult::Succeeded:
      return true;
    case EnumCopySyncLoadFileResult::NoMoreDiskSpace:
      // The caller's event is a prefix: "client_app_startlaunch_abb" is posted as
      // "client_app_startlaunch_abb_nospace".
      EventPostManager::post(event + "_nospace");
      ShowMessageBox(text("LAUNCH_NOT_ENOUGH_SPACE"), nullptr, quit());
      return false;
    case EnumCopySyncLoadFileResult::Failed:
      EventPostManager::post(event + "_failed");
      // Confirming does not repeat the preparation; it looks for a newer package and opens its
      // page.
      ShowMessageBox(
          text("LAUNCH_PATCH_SETUP_GAME_AGAIN"), [this] { TryDownLoadNewVersion(); }, quit());
      return false;
  }
  // A number that none of the cases names counts as not prepared.
  return false;
}

// --- The review gate ---
// A store may still examine this version.

Routine CLaunchPatchWnd::CheckAudit() {
  trace("CheckAudit begin");
  PatchMgr& patches = *PatchMgr::Inst();
  // The local version is read from this config, so it has to be loaded first.
  co_await patches.LoadLocalIPConfig();
  const int32_t localVersion = Utilities::TryParseInt(patches.GetLocalIPConfigData("version"));

  Ref<WebRequest> request;
  for (const char* key : {"ipconfig_url", "ipconfig_url_backup"}) {
    const std::string address = patches.GetBuildConfigWithDefaultValue(key, "");
    // An empty address ends the search. The backup is therefore tried only when the main address
    // is set and its request failed.
    if (address.empty()) break;
    request = WebRequest::getSecure(Extensions::MakeTimestampURL(address), 10);
    co_await request;
    co_await nextFrame();
    if (request->errorText().empty()) break;
  }
  // request is still null if the first address was empty. Without a usable answer m_PreventLogin
  // keeps its value.
  if (request && request->succeeded()) {
    const std::string body = request->text();
    try {
      auto config = fromJson<PatchMgr::Texts>(parseJson(body));
      const auto status = static_cast<EAuditStats>(Utilities::TryParseInt(config["audit_status"]));
      const int32_t version = Utilities::TryParseInt(config["version"]);
      // Blocks this version and older ones. With a local version of 12, a refused 12 or 13 stops
      // the player, while a refused 11 does not concern this package.
      if (status == EAuditStats::eNotPass && version >= localVersion) m_PreventLogin = true;
    } catch (const std::exception& error) {
      // A body that cannot be parsed is logged, and the launch goes on as if nothing had been
      // refused.
      D::LogErrorFormat("CheckAudit Error text: {0}, e.Message: {1}", body, error.what());
    }
  }
  trace("CheckAudit end");
}

// Returns false if the window or its label is missing. In the second case the window is already
// visible, just without the text.
bool CLaunchPatchWnd::PreventPlayerLogin() {
  if (!m_NoticeWnd) return false;
  m_NoticeWnd->setActive(true);
  Transform* place = m_NoticeWnd->transform().find("ContentText");
  Label* notice = place ? place->object().get<Label>() : nullptr;
  if (!notice) return false;
  notice->setText(text("NOT_PASSAUDIT"));
  return true;
}

// --- The update of the content ---

void CLaunchPatchWnd::CheckPatch() {
  PatchMgr& patches = *PatchMgr::Inst();
  SetProgress(Module::PatchStartUp, 0);
  trace("CheckPatchCoroutine begin");
  EventPostManager::post("client_app_checkpatch_step_1");

  const bool isBoosted = patches.HasStartupBoostFlag();
  const bool isDevelopment = IsDevelopmentBuild();
  Launcher& launcher = Launcher::Inst();
  // Stored before LaunchGame is called, because LaunchGameCoroutine reads it to choose its checks.
  launcher.DevelopmentBuild = isDevelopment;
  if (isBoosted || isDevelopment) {
    // The condition also lets boosted starts in, so this is true for development builds and false
    // for a boosted release.
    launcher.SkipCodePath = isDevelopment;
    SetProgress(Module::PatchStartUp, 1);
    if (isBoosted) {
      // A boosted start skips the patch manager's StartUp, so with bundles in use this step has to
      // be done here, before the game is launched.
      if (ResourceManager::Instance()->IsUseBundle()) patches.StartUpPreProcessPatch();
      EventPostManager::post("client_app_boost_launch_game");
    }
    LaunchGame();
    return;
  }
  // The second one relies on the status that the first one sets.
  startRoutine(*this, patches.StartUp(this));
  startRoutine(*this, SyncPatchProgress());
  trace("CheckPatchCoroutine end");
}

Routine CLaunchPatchWnd::SyncPatchProgress() {
  PatchMgr& patches = *PatchMgr::Inst();
  const std::string language = m_LocalData ? m_LocalData->m_Language : "";
  // Belongs to one run of this routine: the question comes once per attempt, and a retry through
  // CheckPatch may ask again.
  bool hasAsked = false;
  // The wait for the next frame is the loop's step, so a break out of the switch still gives the
  // patch manager a frame to move on.
  for (; patches.Status != EnumPatchStatus::Done; co_await nextFrame()) {
    switch (patches.Status) {
      case EnumPatchStatus::CheckVersion:
        SetPatchMessage(text("LAUNCH_PATCH_CHECKING_UPDATE"));
        SetProgress(Module::PatchStartUp, 0);
        break;
      case EnumPatchStatus::CheckPatchList:
        SetPatchMessage(text("LAUNCH_PATCH_DOWNLOADING_UPDATE_LIST"));
        SetProgress(Module::PatchStartUp, 0);
        break;
      case EnumPatchStatus::ConfirmDownloadPatch:
        // The status can stay the same for many frames while the player decides. exchange returns
        // the old value, false the first time and true afterwards, so there is only one message
        // box.
        if (std::exchange(hasAsked, true)) break;
        // With a result of 1 the download starts without a question; otherwise the player is shown
        // the size and has to agree.
        if (NativeUtility::GetNetworkInfo() == 1) {
          co_await nextFrame();
          patches.ConfirmDownloadPatch();
          postWithBody("client_app_patch_wifi_download");
        } else {
          ShowMessageBox(
              Utilities::GetDownloadMessage(patches.NeedDownloadSize()),
              [] {
                PatchMgr::Inst()->ConfirmDownloadPatch();
                postWithBody("client_app_patch_none_wifi_ok");
              },
              [] {
                postWithBody("client_app_patch_none_wifi_exit");
                Device::quit();
              },
              "MSG_HOTFIX_PATCH_TITLE_UPDATE");
          postWithBody("client_app_patch_none_wifi_dailog");
        }
        SetProgress(Module::PatchStartUp, 0.1f);
        break;
      case EnumPatchStatus::DownloadPatch: {
        const auto done = static_cast<float>(patches.DownloadedSize());
        const auto needed = static_cast<float>(patches.NeedDownloadSize());
        // The download fills the bar from 0.1 to 0.6. With 30 of 120 done it stands at 0.25 * 0.5
        // + 0.1 = 0.225. If nothing is needed, it goes straight to 0.6 instead of dividing by
        // zero.
        SetProgress(Module::PatchStartUp, needed > 0 ? done / needed * 0.5f + 0.1f : 0.6f);
        SetPatchMessage(downloadText(language, done, needed));
        break;
      }
      case EnumPatchStatus::Done:
        break;
    }
  }
  // The result is read only now, after the status has become Done.
  answer(patches.Result);
}

void CLaunchPatchWnd::answer(EnumPatchResult result) {
  // For failures that need not keep the player out: one button starts the game without the update,
  // the other quits.
  auto goOn = [this](const char* key) {
    ShowMessageBox(
        text(key), [this] { LaunchGame(); }, quit(), "", TextAnchor::MiddleCenter,
        "MSG_HOTFIX_PATCH_BUTTON_CONTINUE");
  };
  switch (result) {
    case EnumPatchResult::Succeeded:
    // The patch manager has already decided that the game may go on without the remote version, so
    // this is treated like a success.
    case EnumPatchResult::FailedDownloadRemoteVersionContinue:
      CheckEnginePatch();
      break;
    case EnumPatchResult::FailedDownloadRemoteVersion:
      // Retrying starts CheckPatch from the beginning, with a new run of both routines.
      ShowMessageBox(
          text("MSG_HOTFIX_PATCH_CHECKUPDATE_FALSE"), [this] { CheckPatch(); }, quit(), "",
          TextAnchor::MiddleCenter, "MSG_HOTFIX_PATCH_BUTTON_RETRY",
          "MSG_HOTFIX_PATCH_BUTTON_CANCEL");
      break;
    case EnumPatchResult::FailedNeedReinstall:
      ShowMessageBox(
          text("LAUNCH_PATCH_NEW_VERSION_AVAILABLE"), [this] { TryJump2AppStore(); }, quit());
      break;
    case EnumPatchResult::FailedDownloadPatchList:
    case EnumPatchResult::FailedParsePatchList:
      goOn("LAUNCH_PATCH_GET_VERSION_DATA_FAIL");
      break;
    case EnumPatchResult::FailedDownloadPatch:
      ShowMessageBoxFailDownloadPatch();
      break;
    case EnumPatchResult::FailedUnknown:
      goOn("LAUNCH_PATCH_UNKNOWN_ERROR");
      break;
    case EnumPatchResult::FailedNewPatch:  // these two only come up in a running game
    case EnumPatchResult::FailedNeedTransfer:
      break;
  }
}

void CLaunchPatchWnd::ShowMessageBoxFailDownloadPatch() {
  // No better connection makes room for what was fetched last, and for the lists.
  const double megabytes = 1 + PatchMgr::Inst()->m_CurrentDownloadSize / double{1 << 20};
  // The size is in bytes and is turned into megabytes, with one more for the lists: 5242880 bytes
  // give 1 + 5 = 6. Retrying is offered in both cases, so the player can free some space and try
  // again.
  const char* reason = PatchMgr::lacksSpace(megabytes) ? "LAUNCH_NOT_ENOUGH_SPACE"
                                                       : "MSG_HOTFIX_PATCH_DOWNLOAD_FALSE";
  ShowMessageBox(
      text(reason), [this] { CheckPatch(); }, quit(), "", TextAnchor::MiddleCenter,
      "MSG_HOTFIX_PATCH_BUTTON_RETRY", "MSG_HOTFIX_PATCH_BUTTON_CANCEL");
}

void CLaunchPatchWnd::ShowMessageBoxFailDownloadPathOverSea() {
  auto openStore = [this] {
    NativeUtility::TryJump2AppStore("");
    // Shows the same message box again, so a player who comes back from the store can still choose
    // to continue.
    ShowMessageBoxFailDownloadPathOverSea();
  };
  ShowMessageBox(
      text("MSG_HOTFIX_PATCH_DOWNLOAD_FALSE_OVERSEA"), [this] { CheckPatch(); }, openStore, "",
      TextAnchor::MiddleCenter, "MSG_HOTFIX_PATCH_BUTTON_CONTINUE",
      "MSG_HOTFIX_PATCH_BUTTON_JUMP_STORE");
}

// --- The game ---

void CLaunchPatchWnd::LaunchGame() {
  trace("LaunchGame begin");
  // Done before the launcher's routine is started, so the launcher does not run on a cache that is
  // about to be removed.
  PatchMgr::Inst()->RemoveGameCacheIfNeeded();
  SetProgress(Module::LaunchGame, 0);
  startRoutine(*this, LaunchGameCoroutine());
  trace("LaunchGame end");
}

Routine CLaunchPatchWnd::LaunchGameCoroutine() {
  Launcher& launcher = Launcher::Inst();
  // A boosted start takes the login list that is stored locally and skips both checks. A
  // development build does neither, and any other start waits for the two checks in turn.
  if (PatchMgr::Inst()->HasStartupBoostFlag()) {
    co_await LoadLocalLoginList();
  } else if (!launcher.DevelopmentBuild) {
    trace("LaunchGameCoroutine check ipconfig begin");
    co_await CheckIPConfigVersion();
    trace("LaunchGameCoroutine check ipconfig end");
    trace("LaunchGameCoroutine check server group begin");
    co_await CheckServerGroupIP();
    trace("LaunchGameCoroutine check server group end");
  }

  trace("LaunchGameCoroutine DO LaunchGameCoroutine begin");
  startRoutine(*this, launcher.LaunchGameCoroutine());
  for (; launcher.Status != EnumLauncherStatus::Done; co_await nextFrame()) {
    const bool isLoadingData = launcher.Status == EnumLauncherStatus::PreloadResource;
    SetPatchMessage(text(isLoadingData ? "LAUNCH_PATCH_LOADING_GAME_DATA"
                                       : "LAUNCH_PATCH_LOADING_BASIC_RESOURCES"));
    // The early stages have fixed marks and preloading covers the rest: half of it gives 0.5 *
    // 0.85 + 0.15 = 0.575. It begins at the 0.15 of LoadMain, so the bar does not jump back.
    const float progress = launcher.Status == EnumLauncherStatus::LoadGameLauncher ? 0.02f
                           : launcher.Status == EnumLauncherStatus::LoadCommon     ? 0.12f
                           : launcher.Status == EnumLauncherStatus::LoadMain
                               ? 0.15f
                               : launcher.PreloadResourceProgress * 0.85f + 0.15f;
    SetProgress(Module::LaunchGame, progress);
  }
  trace("LaunchGameCoroutine DO LaunchGameCoroutine end");

  // There is no retry here: the window stays open with the message, and its action is to quit.
  if (launcher.Result != EnumLauncherResult::Succeeded) {
    co_return ShowMessageBox(text("LAUNCH_PATCH_LOAD_GAME_FAIL"), nullptr, quit());
  }
  SetPatchMessage(text("LAUNCH_PATCH_ERTERING_GAME"));
  SetProgress(Module::LaunchGame, 1);
  // The code after this uses the launcher reference and CreateEventSystem, neither of which needs
  // the window's fields. Keep it so, as the window's objects are being destroyed.
  destroy(m_Root);
  launcher.OnLaunchSucceeded();
  CreateEventSystem();
}

void CLaunchPatchWnd::CreateEventSystem() {
  SceneObject* events = SceneObject::create("EventSystem");
  events->add<PointerEvents>();
  events->add<TouchInput>();
  events->add<EventSystemDragThreshold>();
  // Without this the object would go away with the scene it was created in, and the input handling
  // with it.
  events->surviveSceneChanges();
}

// --- A newer package ---

void CLaunchPatchWnd::TryDownLoadNewVersion() {
  // Ends an earlier attempt first, so that pressing the button twice does not open the page twice.
  stopRoutine(m_TryDownLoadCoroutine);
  m_TryDownLoadCoroutine = startRoutine(*this, TryDownloadNewVersionCoroutine());
}

Routine CLaunchPatchWnd::TryDownloadNewVersionCoroutine() {
  for (const char* key : {"CLaunchPatchWnd.PUBLIC_NEW_VERSION_URL_TEMPLATE",
                          "CLaunchPatchWnd.BACKUP_PUBLIC_NEW_VERSION_URL_TEMPLATE"}) {
    const std::string address = replaceAll(serviceKey(key), "{0}", "");  // the channel has no name
    const auto request = WebRequest::getSecure(Extensions::MakeTimestampURL(address), 10);
    co_await request;
    const std::string text = request->text();
    // The answer is expected to be a bare address; trimming removes a line break or spaces around
    // it that would spoil the test of its beginning.
    const std::string page(trim(text));
    const bool isPage = page.starts_with("https://") || page.starts_with("http://");
    // An error page can arrive as a successful answer, so the text must also begin like an
    // address. Otherwise the next key is tried.
    if (!request->succeeded() || !isPage) continue;
    CustomApplication::OpenURL(page);
    // Leaves one frame between opening the page and quitting.
    co_await nextFrame();
    co_return Quit();
  }
}

void CLaunchPatchWnd::TryJump2AppStore() {
  // If the store could be opened, the message box comes up again, so a player who returns without
  // updating gets no further. Otherwise the text asks the player to go to the store by hand, and
  // the action left is to quit.
  if (PatchMgr::Inst()->TryJump2AppStore()) {
    ShowMessageBox(
        text("LAUNCH_PATCH_NEW_VERSION_AVAILABLE"), [this] { TryJump2AppStore(); }, quit());
  } else {
    ShowMessageBox("版本更新，请前往之前下载游戏的商店安装最新版本，以免账号丢失", nullptr, quit());
  }
}

void CLaunchPatchWnd::describe(Class<CLaunchPatchWnd>& c) {
  using W = CLaunchPatchWnd;
  c.name("CLaunchPatchWnd").base<Component>();
  c.fields<&W::Inst, &W::m_NewLoading, &W::m_PatchMessageText, &W::m_MessageBox, &W::m_ProgressBar,
           &W::m_Root, &W::m_NoticeWnd>();
  // Left out of the stored data because CLaunchCtrl assigns it at run time, once the local data
  // has been loaded.
  c.field<&W::m_LocalData>("LocalData").stored(false);
  c.methods<&W::StartLaunch, &W::CheckPatch, &W::CheckEnginePatch, &W::ReDownLoadEngineVersion,
            &W::ReDownLoadEngine, &W::ConfirmEngineDownload, &W::LaunchGame,
            &W::TryDownLoadNewVersion, &W::TryJump2AppStore, &W::Quit, &W::IsDevelopmentBuild,
            &W::CanSkipCodePath, &W::IsMiniClientPatched, &W::SetMiniClientPatched,
            &W::ShowMessageBoxFailDownloadPatch, &W::ShowMessageBoxFailDownloadPathOverSea>();
  describeDisplay(c);
  describeServers(c);
}

}  // namespace kvrn
