// The update of the engine itself.
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "engine/device/device.h"
#include "launch/launch_patch_wnd.h"
#include "launch/patch/patch_mgr.h"
#include "platform/event_post_manager.h"

namespace kvrn {

using Module = CLaunchPatchWnd::EnumLaunchModule;

void CLaunchPatchWnd::CheckEnginePatch() {
  startRoutine(*this, PatchMgr::Inst()->StartProccessEnginePatch(this));
  startRoutine(*this, SyncEnginePatchProgress());
}

void CLaunchPatchWnd::ReDownLoadEngineVersion() {
  startRoutine(*this, PatchMgr::Inst()->DownloadRemoteEngineVersionCoroutine(this));
  startRoutine(*this, SyncEnginePatchProgress());
}

void CLaunchPatchWnd::ReDownLoadEngine() {
  startRoutine(*this, PatchMgr::Inst()->DownloadEnginePatch(this));
  startRoutine(*this, SyncEnginePatchProgress());
}

void CLaunchPatchWnd::ConfirmEngineDownload() {
  PatchMgr::Inst()->ConfirmDownloadPatch();
  postWithBody("client_app_enginepatch_none_wifi_ok");
  startRoutine(*this, PatchMgr::Inst()->ConfirmEngineDownLoad());
  startRoutine(*this, SyncEnginePatchProgress());
}

Routine CLaunchPatchWnd::SyncEnginePatchProgress() {
  PatchMgr& patches = *PatchMgr::Inst();
  const std::string language = m_LocalData ? m_LocalData->m_Language : "";
  for (; patches.EngineStatus != EnumEnginePatchStatus::Done; co_await nextFrame()) {
    switch (patches.EngineStatus) {
      case EnumEnginePatchStatus::CheckEngineVersion:
        SetPatchMessage(text("LAUNCH_PATCH_DOWNLOADING_UPDATE_LIST"));
        SetProgress(Module::PatchStartUp, 0.7f);
        break;
      case EnumEnginePatchStatus::DownloadEngine:
        SetProgress(Module::PatchStartUp, patches.EngineDownloadProgress() * 0.2f + 0.7f);
        SetPatchMessage(downloadText(language, static_cast<double>(patches.CurEngineDownloadSize()),
                                     static_cast<double>(patches.EngineTotalSize())));
        break;
      case EnumEnginePatchStatus::UnzipEngine:
        SetPatchMessage(text("LAUNCH_PATCH_DOWNLOADING_UNZIP"));
        SetProgress(Module::PatchStartUp, patches.EngineUnZipProcess() * 0.1f + 0.9f);
        break;
      case EnumEnginePatchStatus::None:
      case EnumEnginePatchStatus::Done:
        break;
    }
  }
  answer(patches.EngineResult);
}

void CLaunchPatchWnd::answer(EnumEnginePatchResult result) {
  auto retry = [this](const char* key, const Action& again) {
    ShowMessageBox(text(key), again, quit(), "", TextAnchor::MiddleCenter,
                   "MSG_HOTFIX_PATCH_BUTTON_RETRY", "MSG_HOTFIX_PATCH_BUTTON_CANCEL");
  };
  switch (result) {
    case EnumEnginePatchResult::Succeeded:
      SetPatchMessage(text("LAUNCH_PATCH_UPDATE_SUCCESS"));
      SetProgress(Module::PatchStartUp, 1);
      LaunchGame();
      break;
    case EnumEnginePatchResult::ConfirmDownload: {
      postWithBody("client_app_enginepatch_none_wifi_dailog");
      auto exit = [] {
        postWithBody("client_app_enginepatch_none_wifi_exit");
        Device::quit();
      };
      ShowMessageBox(
          Utilities::GetDownloadMessage(static_cast<int64_t>(PatchMgr::Inst()->EngineTotalSize())),
          [this] { ConfirmEngineDownload(); }, exit, "MSG_HOTFIX_PATCH_TITLE_UPDATE");
      break;
    }
    case EnumEnginePatchResult::FailedDownloadEngineVersion:
      retry("MSG_HOTFIX_PATCH_CHECKUPDATE_FALSE", [this] { ReDownLoadEngineVersion(); });
      break;
    case EnumEnginePatchResult::FailedDownloadEngine:
    case EnumEnginePatchResult::FailedUnzipEngine:
      retry("LAUNCH_PATCH_GET_VERSION_DATA_FAIL", [this] { ReDownLoadEngine(); });
      break;
    case EnumEnginePatchResult::SuccUnzipEngine:
      ShowMessageBox(text("LAUNCH_PATCH_DOWNLOADING_REBOOT"), nullptr, quit(), "",
                     TextAnchor::MiddleCenter, "", "OK");
      break;
    case EnumEnginePatchResult::NoMoreDiskSpace:
      SetPatchMessage(text("LAUNCH_NOT_ENOUGH_SPACE"));
      SetProgress(Module::PatchStartUp, 1);
      EventPostManager::post("client_app_enginepatch_nospace");
      ShowMessageBox(text("LAUNCH_NOT_ENOUGH_SPACE"), nullptr, quit());
      break;
    case EnumEnginePatchResult::None:
      break;
  }
}

}  // namespace kvrn
