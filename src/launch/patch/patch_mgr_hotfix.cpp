// The update of a running game. What it brings is used from the next start on.
#include "core/local_data.h"
#include "core/logger.h"
#include "core/time/coroutine_starter.h"
#include "engine/base/text.h"
#include "engine/canvas/label.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "launch/launch_patch_wnd.h"
#include "launch/loading_process_mgr.h"
#include "launch/patch/patch_mgr.h"
#include "launch/uni_loading_wnd.h"
#include "platform/event_post_manager.h"
#include "platform/native_utility.h"

namespace kvrn {

namespace {

// Updates the content while the game runs. UpdateHotfix puts requests in a queue and starts two
// routines side by side for each that needs a download: UpdateHotfixInternal compares the checksum
// lists, asks for consent without Wi-Fi and downloads, while SyncHotfixProgress shows how far it
// has come. The second follows the first through the members of PatchMgr, above all Status, and
// runs until that is Done. Only when both have ended does the caller hear the outcome.
constexpr float kTimeToRead = 5;  // seconds

// On the launch window, or, once that is gone, on the loading window.
void showText(const std::string& text) {
  if (CLaunchPatchWnd::Inst)
    CLaunchPatchWnd::Inst->SetPatchMessage(text);
  else
    EventManager::Broadcast(EnumEventType::OnLoadingTextChange, text);
}

// Unless the scripts show something else there by then.
Routine hideLater(Ref<UniLoadingWnd> window) {
  auto text = [&] { return window && window->tipsLabel ? window->tipsLabel->text() : ""; };
  const std::string shown = text();
  co_await seconds(kTimeToRead);
  // A changed text or a bar that no longer stands at 1 means that the window has a new use, so it
  // stays open.
  if (window && text() == shown && window->m_StartProgress == 1) window->HideView();
}

}  // namespace

void PatchMgr::UpdateHotfix(int32_t remoteGameVersion, int32_t remotePatchVersion,
                            const OnConfirm& confirmAction, const OnFinal& finalAction) {
  if (auto& fix = hotfix<&PatchMgr::UpdateHotfix>) {
    return fix(this, remoteGameVersion, remotePatchVersion, confirmAction, finalAction);
  }
  // One after the other.
  auto inTurn = [](Ref<PatchMgr> self, RoutineHandle before, int32_t turn, int32_t game,
                   int32_t patch, OnConfirm confirmAction, OnFinal finalAction) -> Routine {
    while (before && !before->ended()) co_await nextFrame();
    // Each request has a number. While turn 1 is running and a second request comes in,
    // hotfixTurn_ is 1 and hotfixRequests_ is 2, by which updateHotfix sees that it is no longer
    // the last.
    self->hotfixTurn_ = turn;
    // Must be set before SyncHotfixProgress starts: a Done left from the turn before would end its
    // loop at once.
    self->Status = EnumPatchStatus::CheckPatchList;
    self->Result = EnumPatchResult::Succeeded;
    self->m_RemoteGameVersion = game;
    self->m_RemotePatchVersion = patch;
    const bool need = self->NeedDownLoadResource();
    EventPostManager::post("client_app_hotfix_update_start",
                           {{"remote_game_version", game},
                            {"remote_patch_version", patch},
                            {"local_game_version", self->m_LocalGameVersion},
                            {"local_patch_version", self->m_LocalPatchVersion},
                            {"need_download", need}});
    // With nothing to fetch, neither routine is started and the caller is told of success straight
    // away.
    if (!need) co_return finalAction(true);
    // The scripts hear of the end when nothing more is shown, so that they may hide the window.
    CoroutineStarter& runner = *Ref(CoroutineStarter::Instance());
    // Empty until the callback has been called, which tells an update that was broken off from one
    // that reported false.
    auto succeeded = std::make_shared<std::optional<bool>>();
    const RoutineHandle update = startRoutine(
        runner,
        self->UpdateHotfixInternal(confirmAction, [=](bool result) { *succeeded = result; }));
    const RoutineHandle progress = startRoutine(runner, self->SyncHotfixProgress());
    co_await update;
    // A mistake in the scripts may have ended it. The next one waits for the status.
    if (!*succeeded) self->finish(EnumPatchResult::FailedUnknown);
    co_await progress;
    finalAction(succeeded->value_or(false));
  };
  // The lambda captures nothing and gets all as parameters: those are copied into the coroutine,
  // whereas captures would vanish with the lambda when this method returns.
  const RoutineHandle update =
      startRoutine(*Ref(CoroutineStarter::Instance()),
                   inTurn(this, hotfixUpdate_, ++hotfixRequests_, remoteGameVersion,
                          remotePatchVersion, confirmAction, finalAction));
  // One that has ended may have been followed by the next already.
  if (update && !update->ended()) hotfixUpdate_ = update;
}

Routine PatchMgr::updateHotfix(Ref<PatchMgr> self, OnConfirm confirmAction, OnFinal finalAction) {
  Component* const host = CoroutineStarter::Instance();
  // Without a failure text it is a success. Status and Result are written after Reset, so that it
  // cannot undo them.
  auto finish = [self, finalAction](const char* event, const char* failure) {
    EventPostManager::post(event);
    self->Reset();
    if (failure) {
      D::LogError(failure);
    } else {
      self->Status = EnumPatchStatus::Done;
      self->Result = EnumPatchResult::Succeeded;
    }
    finalAction(!failure);
  };

  // An error left from an earlier turn would skip GenPatchList and the change of version.
  self->m_Error = false;
  co_await self->LoadLocalChecksumFile(host);
  co_await self->DownloadRemoteChecksumFileCoroutine(host);
  if (!self->m_Error) self->GenPatchList();
  if (self->CheckError(EnumPatchResult::FailedDownloadPatchList)) {
    co_return finish("client_app_hotfix_update_download_patchlist_fail",
                     "quit for loading local or remote check sum file!");
  }

  if (!self->m_NeedDownloadPackageSize.empty() || self->m_NeedDownloadCode) {
    const bool onWifi = NativeUtility::GetNetworkInfo() == 1;
    // Set before the question is put, so that a consent given within confirmAction is not
    // overwritten. On Wi-Fi it is true from the start and the wait below falls away.
    self->m_DownloadConfirmed = onWifi;
    // Who asks for another one has no use for this one's question.
    auto isLast = [self] { return self->hotfixTurn_ == self->hotfixRequests_; };
    if (!onWifi && isLast()) {
      self->Status = EnumPatchStatus::ConfirmDownloadPatch;
      confirmAction(self->NeedDownloadSize());
      EventPostManager::post("client_app_hotfix_update_none_wifi_confirm");
    }
    // Meanwhile, a version check may find a newer one for the next update.
    const int32_t game = self->m_RemoteGameVersion, patch = self->m_RemotePatchVersion;
    while (!self->m_DownloadConfirmed && isLast()) co_await nextFrame();
    // Puts back the pair this turn began with, for the steps that follow the wait.
    self->m_RemoteGameVersion = game;
    self->m_RemotePatchVersion = patch;
    // The wait ends with a consent or with a newer request, so this is the case of being
    // overtaken. The caller gets false, and the next turn can begin.
    if (!self->m_DownloadConfirmed) {
      self->finish(EnumPatchResult::FailedDownloadPatch);
      co_return finalAction(false);
    }

    EventPostManager::post("client_app_hotfix_update_download_patch_start", {{"iswifi", onWifi}});
    // The progress routine shows nothing until it sees this status.
    self->Status = EnumPatchStatus::DownloadPatch;
    co_await self->DownloadPatchCoroutine(host);
  }
  // The version moves on only if no download has set m_Error; otherwise the content would pass for
  // newer than it is.
  if (!self->m_Error) self->UpdateVersion();
  if (self->CheckError(EnumPatchResult::FailedDownloadPatch)) {
    finish("client_app_hotfix_update_download_patch_fail", "quit for failed download patch files!");
  } else {
    finish("client_app_hotfix_update_success", nullptr);
  }
}

Routine PatchMgr::UpdateHotfixInternal(const OnConfirm& confirmAction, const OnFinal& finalAction) {
  if (auto& fix = hotfix<&PatchMgr::UpdateHotfixInternal>) {
    return fix(this, confirmAction, finalAction);
  }
  return updateHotfix(this, confirmAction, finalAction);
}

static Routine syncHotfixProgress(Ref<PatchMgr> self) {
  const std::string language = self->GetLocalData() ? self->GetLocalData()->m_Language : "";
  bool isShown = false;
  // The wait for the next frame stands in the loop header, so continue passes through it too.
  for (; self->Status != EnumPatchStatus::Done; co_await nextFrame()) {
    if (self->Status != EnumPatchStatus::DownloadPatch) continue;
    // True only at the first pass, so the bar is switched on once.
    if (!std::exchange(isShown, true)) {
      if (UniLoadingWnd::Inst) UniLoadingWnd::Inst->ActiveProgressGo(true);
      CLoadingProcessMgr::SetState(2);
    }
    const int32_t needed = self->NeedDownloadSize(), downloaded = self->DownloadedSize();
    // 30 of 120 give 0.25. A needed size of 0 counts as full, which avoids a division by zero.
    CLoadingProcessMgr::StartLoading(
        needed > 0 ? static_cast<float>(downloaded) / static_cast<float>(needed) : 1);
    showText(CLaunchPatchWnd::downloadText(language, downloaded, needed));
  }
  const Ref<UniLoadingWnd> window = UniLoadingWnd::Inst;
  if (self->Result != EnumPatchResult::Succeeded) {
    // A window on which this routine has shown nothing is left alone.
    if (isShown && window) window->HideView();
    co_return;
  }
  CLoadingProcessMgr::StartLoading(1);
  showText(self->GetLanguage_String(language, "LAUNCH_PATCH_REBOOT_DEVICE"));
  // Started but not awaited: this routine ends now, and the final callback does not wait for the
  // seconds of reading.
  if (window) startRoutine(*window, hideLater(window));
}

Routine PatchMgr::SyncHotfixProgress() {
  if (auto& fix = hotfix<&PatchMgr::SyncHotfixProgress>) return fix(this);
  return syncHotfixProgress(this);
}

void PatchMgr::describeHotfix(Class<PatchMgr>& c) {
  c.methods<&PatchMgr::UpdateHotfix, &PatchMgr::UpdateHotfixInternal,
            &PatchMgr::SyncHotfixProgress>();
}

}  // namespace kvrn
