/*
 * Brings the installed content up to date at the start and checks for newer versions while the
 * game runs. StartUp goes from the versions to the lists, the player's consent, the download and
 * the new version; a step that fails sets m_Error, which CheckError turns into a result. finish
 * records the outcome, sets the status to Done and drops the working lists. An installed patch
 * counts only while its version file exists, so deleting that file is how damage found here leads
 * to a new download.
 */
#include "launch/patch/patch_mgr.h"

#include "app/app_client.h"
#include "app/game_main.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/service_keys.h"
#include "core/singleton.h"
#include "core/time/time_tracker.h"
#include "dlc/dlc_core.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/main_thread.h"
#include "engine/base/zip.h"
#include "engine/content/bundle.h"
#include "engine/frame/dispatcher.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "launch/patch/checksum_file.h"
#include "launch/patch/version_check_manager.h"
#include "platform/event_post_manager.h"
#include "platform/native_utility.h"
#include "platform/sdk_m3d.h"

namespace kvrn {

namespace {

// "" as long as the server has no address.
std::string address(const std::string& server, const std::string& path = "") {
  const std::string& host = serviceKey("PatchMgr." + server);
  return host.empty() ? "" : host + path;
}

}  // namespace

PatchMgr* PatchMgr::Inst() {
  // Many methods begin like this: a hotfix that is set takes the place of the whole method, and
  // nothing below it runs.
  if (auto& fix = hotfix<&PatchMgr::Inst>) return fix();
  return Singleton<PatchMgr>::Instance();
}

PatchMgr::PatchMgr()
    : LOCAL_PATCH_DIR(folders.persistentData + "/patch/"),
      REMOTE_VERSION_URL(address("VersionServer", "/aws_publish/{0}_version.txt")),
      BACKUP_REMOTE_VERSION_URL(
          address("BackupVersionServer", "/zolo-patch/aws_publish/{0}_version.txt")),
      REMOTE_GAME_BASE_URL(address("REMOTE_GAME_BASE_URL")),
      BACKUP_REMOTE_GAME_BASE_URL(address("BACKUP_REMOTE_GAME_BASE_URL")),
      REMOTE_PATCH_BASE_URL(address("REMOTE_PATCH_BASE_URL")),
      BACKUP_REMOTE_PATCH_BASE_URL(address("BACKUP_REMOTE_PATCH_BASE_URL")),
      m_Random(static_cast<uint64_t>(DateTime::localNow().ticks().count())),
      RUNTIME_PATCH_DIR(folders.persistentData + "/patch_engine/") {
  // Here the hotfix comes on top: the members are already initialised when it runs.
  if (auto& fix = constructorHotfix<PatchMgr>) fix(this);
}

PatchMgr::~PatchMgr() = default;

// --- The update at the start ---

Routine PatchMgr::StartUp(Component* host) {
  if (auto& fix = hotfix<&PatchMgr::StartUp>) return fix(this, host);
  // The lambda captures nothing and gets its objects as parameters. A coroutine keeps its
  // parameters in its own frame, while captures would be gone with the temporary lambda at the
  // first suspension.
  return [](Ref<PatchMgr> self, Ref<Component> host) -> Routine {
    trace("StartUp begin");
    for (const std::string& key :
         {std::string("IsTesting"), ENGINE_VERSION_KEY, GAME_VERSION_KEY, PATCH_VERSION_KEY}) {
      self->m_BuildConfig.erase(key);
    }
    // A negative engine version ends the start as a success before any server is asked.
    if (self->EngineVersion() < 0) co_return self->finish(EnumPatchResult::Succeeded);

    // What is there, and what there is.
    self->m_Error = false;
    self->Status = EnumPatchStatus::CheckVersion;
    // Has to come before the comparison: it sets the local versions and takes back a patch that
    // isn't whole, so that its content is fetched again.
    self->loadWholeVersion();
    trace("StartUp download remote version begin");
    co_await self->DownloadRemoteVersionCoroutine(EnumDownloadRemoteVersionReason::StartUp);
    trace("StartUp download remote version end");
    EventPostManager::post("client_app_checkpatch_step_2",
                           {{"LocalEngineVersion", self->m_LocalEngineVersion},
                            {"RemoteMinEngineVersion", self->m_RemoteMinEngineVersion}});
    // The game begins as soon as the status says that this is done.
    if (self->m_Error && self->HasVersionFailSkipFlag()) {
      co_await self->useLocalContentOverFrames();
    }
    // When this answers true, finish has already run by way of CheckError, and m_Error is cleared.
    // Without the skip flag the error stays set for the check that follows.
    if (self->goesOnWithoutVersion("client_app_checkpatch_version_error_")) co_return self->Reset();
    if (self->CheckError(EnumPatchResult::FailedDownloadRemoteVersion)) {
      EventPostManager::post("client_app_checkpatch_error_1",
                             {{"LocalVersion", self->m_LocalEngineVersion}});
      co_return;
    }
    self->SafePrintAppChanelCN();
    // Content can't make up for an application that is too old. Engine version 3 with a minimum of
    // 4 ends here, 4 with 4 goes on. The store's information is fetched before finishTooOld sets
    // the status to Done.
    if (self->m_LocalEngineVersion < self->m_RemoteMinEngineVersion) {
      EventPostManager::post("client_app_checkpatch_error_2",
                             {{"LocalVersion", self->m_LocalEngineVersion},
                              {"RemoteVersion", self->m_RemoteMinEngineVersion}});
      co_await self->DownloadJump2AppstoreInfoIfNeeded();
      co_return self->finishTooOld();
    }
    if (!self->NeedDownLoadResource()) {
      trace("StartUp version valid begin");
      // The folder of a whole patch stays, as the game reads its files from there.
      if (!self->isPatched()) self->RemoveDir("patch");  // nothing will go on with it
      co_await self->useLocalContentOverFrames();
      self->finish(EnumPatchResult::Succeeded);
      D::LogFormat("quit for LocalGameVersion:{0} > RemoteGameVersion:{1}",
                   self->m_LocalGameVersion, self->m_RemoteGameVersion);
      trace("StartUp version valid end");
      co_return;
    }

    // What has to be downloaded.
    self->Status = EnumPatchStatus::CheckPatchList;
    trace("StartUp load local checksum begin");
    co_await self->LoadLocalChecksumFile(host);
    trace("StartUp load local checksum end");
    trace("StartUp load remote checksum begin");
    co_await self->DownloadRemoteChecksumFileCoroutine(host);
    trace("StartUp load remote checksum end");
    EventPostManager::post("client_app_checkpatch_step_3");
    // Remembered now because GenPatchList may set m_Error as well; the log below tells the two
    // failures apart.
    const bool hasLists = !self->m_Error;
    if (hasLists) self->GenPatchList();
    // The player may start all the same.
    if (self->m_Error) co_await self->useLocalContentOverFrames();
    if (self->CheckError(EnumPatchResult::FailedDownloadPatchList)) {
      co_return D::Log(hasLists ? "quit for gen patch file list!"
                                : "quit for loading local or remote check sum file!");
    }

    // With neither packages nor code to fetch, the player isn't asked, and the new version is
    // recorded straight away.
    if (!self->m_NeedDownloadPackage2FileInfo.empty() || self->m_NeedDownloadCode) {
      // Cleared before the status invites an answer. A consent left over from earlier would
      // otherwise end the wait at once.
      self->m_DownloadConfirmed = false;
      self->Status = EnumPatchStatus::ConfirmDownloadPatch;
      while (!self->m_DownloadConfirmed) co_await nextFrame();

      self->Status = EnumPatchStatus::DownloadPatch;
      self->setStartUpdateTime(DateTime::localNow());
      const uint32_t start = self->GetStartUpdateTime();
      // The status is 0 at the beginning, 1 after a success and -1 after a failure; the times are
      // in seconds.
      auto report = [](int32_t status, uint32_t time, Value used) {
        CAppClient::PostPlexaSDKEVTQ(
            "Update", {{"update_status", status}, {"update_time", time}, {"use_time", used}});
      };
      report(0, start, 0);
      co_await self->DownloadPatchCoroutine(host);
      if (self->CheckError(EnumPatchResult::FailedDownloadPatch)) {
        D::Log("quit for failed download patch files!");
        // Takes the time by itself, since setEndUpdateTime would mark the update as succeeded.
        const uint32_t now = self->ConvertToTimestamp(DateTime::localNow());
        report(-1, now, now - start);
        co_return EventPostManager::post("client_app_downloadpatch_fail", self->GetEventPostData());
      }
      self->setEndUpdateTime(DateTime::localNow());
      report(1, self->GetEndUpdateTime(), self->GetUpdateUseTime());
    }

    // From here on the new content counts.
    self->UpdateVersion();
    if (self->CheckError(EnumPatchResult::FailedDownloadPatch)) {
      co_return D::Log("quit for failed update of the version!");
    }
    // The new files have to be in use before finish lets the game begin.
    co_await self->useLocalContentOverFrames();
    EventPostManager::post("client_app_checkpatch_finish",
                           {{"StartupTime", TimeTracker::GetStartupSecondsString()}});
    self->finish(EnumPatchResult::Succeeded);
    trace("StartUp end");
  }(this, host);
}

// The short way without a server: it checks the patch on the device and puts it in use, all in one
// call. It sets neither Status nor Result itself.
void PatchMgr::StartUpPreProcessPatch() {
  if (auto& fix = hotfix<&PatchMgr::StartUpPreProcessPatch>) return fix(this);
  loadWholeVersion();
  useLocalContent();
}

// A patch that has lost its list, a file or the end of one counts as an unfinished one.
void PatchMgr::loadWholeVersion() {
  // The version file has to go before LoadLocalVersion, or the versions of a patch that doesn't
  // fit this application would be loaded.
  if (!completesThisApplication()) forgetVersion();
  LoadLocalVersion();
  if (!isPatched()) return;
  const std::string scripts = GameMain::GetSyncLuaPath();
  // A list that can't be read throws too, so a missing or broken list is treated like a missing
  // file.
  try {
    for (auto& file : readChecksumFile(readBytes(LOCAL_PATCH_DIR + CHECKSUM_FILENAME))) {
      const std::string path = LOCAL_PATCH_DIR + file.filename;
      // Only sizes are compared here; damage inside a file of the right length is reported later
      // through noteDamaged. cmp_not_equal compares the values themselves, even if one type is
      // signed and the other isn't.
      if (!file.IsDeleted() && std::cmp_not_equal(fileSize(path), file.filesize)) {
        throw FileError(path + " has another size");
      }
      // Without its scripts no game starts. What else is damaged shows later, and less.
      if (!file.IsDeleted() && scripts.ends_with(file.filename)) ZipArchive::openFile(path);
    }
  } catch (const std::exception& error) {
    D::LogErrorFormat("The last update has to be mended: {0}", error.what());
    forgetVersion();
    // Loaded a second time because the versions in memory still belong to the patch that was just
    // given up.
    LoadLocalVersion();
  }
}

// Deletes the version file alone; the patch's other files stay where they are. The answer is false
// when the deletion failed, in which case the patch still counts as installed.
bool PatchMgr::forgetVersion() {
  try {
    deleteFile(versionFile_);
    return true;
  } catch (...) {
    D::LogException(Failure::current());
    return false;
  }
}

// The value itself means nothing. Its initialiser runs with the other static ones and so sets the
// handler without any call from outside.
const bool PatchMgr::hearsOfDamage_ = [] {
  ZipArchive::onDamaged = [](const std::string& path) {
    if (onMainThread()) return Inst()->noteDamaged(path);
    // An archive may be opened on another thread, while the version file and the manager are dealt
    // with on the main one. The path is captured by value because the reference may be gone when
    // the posted call runs.
    post([path] { Inst()->noteDamaged(path); });
  };
  return true;
}();

// The place of the file decides who deals with it: the copy of the scripts, the DLC folder or the
// patch itself. Paths outside these are ignored.
void PatchMgr::noteDamaged(const std::string& path) {
  if (path.starts_with(SyncLoadPath())) return forgetCopy();
  if (path.starts_with(DLCCore::tinkerDLCFullDir() + "/")) return DLCCore::noteDamaged(path);
  // Without a version file the patch is already given up, so further reports of damage have
  // nothing left to do.
  if (!path.starts_with(LOCAL_PATCH_DIR) || !fileExists(versionFile_)) return;
  const ChecksumMap list = ParseChecksumFile(LOCAL_PATCH_DIR + CHECKSUM_FILENAME);
  // The list has names relative to the patch folder: of "<folder>/patch/a/b" only "a/b" is looked
  // up.
  const auto file = list.find(path.substr(LOCAL_PATCH_DIR.size()));
  // Fetching it again wouldn't help when the server's own is like that.
  if (file == list.end() || isInPatchFolder(file->second)) return;
  D::LogError("A file of the last update is damaged, the next start fetches it again: " + path);
  // The versions in memory stay as they are, unlike in loadWholeVersion, so the running game goes
  // on and the change shows at the next start.
  forgetVersion();
}

void PatchMgr::useLocalContent() {
  RemoveDir(kReplaced);
  // The patch folder is put in order before the dictionary and the routes are built. A whole patch
  // loses only its surplus files; without one, the list goes, as it describes content that doesn't
  // count.
  if (isPatched()) {
    deleteUselessFiles();
  } else {
    D::guarded([&] { deleteFile(LOCAL_PATCH_DIR + CHECKSUM_FILENAME); });
  }
  GenPatchedDict();
  GenerateNewRouteMap();
}

// Nobody reads what the list doesn't name.
void PatchMgr::deleteUselessFiles() {
  D::guarded([&] {
    // These three aren't looked for in the list, so they are put in by hand; otherwise the loop
    // below would delete them.
    std::set<std::string> used{LOCAL_PATCH_DIR + CHECKSUM_FILENAME, versionFile_, applicationFile_};
    // The whole list is read before the first deletion. If it can't be read, the exception leaves
    // the block with all files still there.
    for (auto& file : readChecksumFile(readBytes(LOCAL_PATCH_DIR + CHECKSUM_FILENAME))) {
      // The name of a deleted file isn't kept, so a copy left from an earlier patch goes as well.
      if (!file.IsDeleted()) used.insert(LOCAL_PATCH_DIR + file.filename);
    }
    for (auto& path : listFiles(LOCAL_PATCH_DIR, true)) {
      // Compares whole paths as text, so listFiles must give them with the same LOCAL_PATCH_DIR in
      // front.
      if (!used.count(path)) deleteFile(path);
    }
  });
}

// --- In a running game ---

Routine PatchMgr::CheckMinEngineVersion(VersionCheckManager* manager) {
  if (auto& fix = hotfix<&PatchMgr::CheckMinEngineVersion>) return fix(this, manager);
  return [](Ref<PatchMgr> self, Ref<VersionCheckManager> manager) -> Routine {
    // With a manager of its own: an update or another check may run meanwhile.
    const auto check = make<PatchMgr>();
    // The check compares with the versions that the running game has loaded, without reading them
    // from the files again.
    check->m_BuildConfig = self->m_BuildConfig;
    check->m_LocalEngineVersion = self->m_LocalEngineVersion;
    check->m_LocalGameVersion = self->m_LocalGameVersion;
    check->m_LocalPatchVersion = self->m_LocalPatchVersion;
    co_await check->compareVersions();
    if (check->Result == EnumPatchResult::FailedNeedReinstall) {
      self->m_JumpToAppstoreInfo = check->m_JumpToAppstoreInfo;
    }
    // An update that is still running owns Status and Result. Writing the check's outcome over
    // them would disturb whoever follows that update.
    const bool isUpdating = self->hotfixUpdate_ && !self->hotfixUpdate_->ended();
    if (!isUpdating) {
      self->Status = check->Status;
      self->Result = check->Result;
      self->m_RemoteMinEngineVersion = check->m_RemoteMinEngineVersion;
    }
    // The scripts ask for these next.
    if (!isUpdating || self->Status == EnumPatchStatus::ConfirmDownloadPatch) {
      self->m_RemoteGameVersion = check->m_RemoteGameVersion;
      self->m_RemotePatchVersion = check->m_RemotePatchVersion;
    }
    // Passes on the check's own result, because the one in self may belong to the update.
    manager->OnVersionCheckFinish(check->Result);
  }(this, manager);
}

Routine PatchMgr::compareVersions() {
  // Starts like StartUp but ends with the comparison: it loads no lists and downloads no content.
  // The outcome stays in the object's fields, which is why CheckMinEngineVersion runs it on a
  // separate manager.
  return [](Ref<PatchMgr> self) -> Routine {
    if (self->EngineVersion() < 0) co_return self->finish(EnumPatchResult::Succeeded);
    self->m_Error = false;
    self->Status = EnumPatchStatus::CheckVersion;
    co_await self->DownloadRemoteVersionCoroutine(
        EnumDownloadRemoteVersionReason::CheckMinEngineVersion);
    EventPostManager::post("client_app_checkminengineversion_step_1",
                           {{"LocalEngineVersion", self->m_LocalEngineVersion},
                            {"RemoteMinEngineVersion", self->m_RemoteMinEngineVersion}});
    if (self->goesOnWithoutVersion("client_app_checkminengineversion_error_")) co_return;
    if (self->CheckError(EnumPatchResult::FailedDownloadRemoteVersion)) {
      EventPostManager::post("client_app_checkminengineversion_error_1",
                             {{"LocalVersion", self->m_LocalEngineVersion}});
      co_return;
    }
    if (self->m_LocalEngineVersion >= self->m_RemoteMinEngineVersion) {
      const bool isNewer = self->NeedDownLoadResource();
      // FailedNewPatch is no breakdown here: the engine is new enough, but there is content to
      // fetch.
      self->finish(isNewer ? EnumPatchResult::FailedNewPatch : EnumPatchResult::Succeeded);
      D::LogFormat(std::string(isNewer ? "Need" : "No Need") +
                       " update resources localGameVersion: {0} localPatchVersion: {1}, "
                       "remoteGameVersion: {2}, remotePatchVersion: {3}",
                   self->m_LocalGameVersion, self->m_LocalPatchVersion, self->m_RemoteGameVersion,
                   self->m_RemotePatchVersion);
      co_return;
    }
    EventPostManager::post("client_app_checkminengineversion_error_2",
                           {{"LocalVersion", self->m_LocalEngineVersion},
                            {"RemoteVersion", self->m_RemoteMinEngineVersion}});
    co_await self->DownloadJump2AppstoreInfoIfNeeded();
    self->finishTooOld();
  }(this);
}

// --- How it stands ---

// On most devices a missing version server doesn't end the start.
bool PatchMgr::goesOnWithoutVersion(const std::string& event) {
  // True means that the matter is closed: the result is set, and the caller has only to leave.
  // False means that there was no error or that the flag is missing, and the caller goes on with
  // its own check.
  if (!HasVersionFailSkipFlag()) return false;
  const Dict versions{{"LocalEngineVersion", m_LocalEngineVersion},
                      {"LocalGameVersion", m_LocalGameVersion},
                      {"LocalPatchVersion", m_LocalPatchVersion}};
  // Sent whenever the flag is set, even if the version arrived; only the event with "continue"
  // tells of an error.
  EventPostManager::post(event + "start", versions);
  if (!CheckError(EnumPatchResult::FailedDownloadRemoteVersionContinue)) return false;
  // The error is dealt with and must not count against a later step. Result still tells that the
  // version was missing.
  m_Error = false;
  EventPostManager::post(event + "continue", versions);
  return true;
}

// Without an error it changes nothing, so it can stand after any step. With one it finishes, but
// leaves m_Error set.
bool PatchMgr::CheckError(EnumPatchResult result) {
  if (auto& fix = hotfix<&PatchMgr::CheckError>) return fix(this, result);
  if (!m_Error) return false;
  finish(result);
  return true;
}

void PatchMgr::finish(EnumPatchResult result) {
  // Set before Status, so that whoever sees Done finds the result that belongs to it.
  Result = result;
  Status = EnumPatchStatus::Done;
  Reset();
}

void PatchMgr::finishTooOld() {
  finish(EnumPatchResult::FailedNeedReinstall);
  D::LogFormat("quit for LocalEngineVersion:{0} < RemoteMinEngineVersion:{1}", m_LocalEngineVersion,
               m_RemoteMinEngineVersion);
}

void PatchMgr::Reset() {
  if (auto& fix = hotfix<&PatchMgr::Reset>) return fix(this);
  // DownloadedSize tests this pointer and from now on counts only what is complete. The totals
  // aren't reset, so both sizes can still be asked for afterwards.
  m_WWW = nullptr;
  for (auto* list : {&m_LocalChecksumInfo, &m_LocalPatchedChecksumInfo, &m_RemoteChecksumInfo,
                     &m_RemotePatchedChecksumInfo, &m_RemoteFinalChecksumInfo}) {
    list->clear();
  }
  m_NeedDownloadPackageSize.clear();
  m_NeedDownloadPackage2FileInfo.clear();
}

void PatchMgr::ConfirmDownloadPatch() {
  if (auto& fix = hotfix<&PatchMgr::ConfirmDownloadPatch>) return fix(this);
  // StartUp looks at this flag once in each frame while it waits. Set before that, it has no
  // effect, since StartUp clears it first.
  m_DownloadConfirmed = true;
}

int32_t PatchMgr::NeedDownloadSize() {
  if (auto& fix = hotfix<&PatchMgr::NeedDownloadSize>) return fix(this);
  return m_NeedDownloadTotalSize;
}

int32_t PatchMgr::DownloadedSize() {
  if (auto& fix = hotfix<&PatchMgr::DownloadedSize>) return fix(this);
  // Summed in 64 bits and cut to the total, so the result fits and doesn't pass 100 percent. With
  // 4000 bytes complete and a quarter of the current 1000 loaded, it gives 4250.
  int64_t size = m_DownloadedSize;
  if (m_WWW) size += static_cast<int64_t>(double{m_WWW->progress()} * m_CurrentDownloadSize);
  return static_cast<int32_t>(std::min<int64_t>(size, m_NeedDownloadTotalSize));
}

// --- How long the last download took ---

DateTime PatchMgr::StartUpdateTime() {
  if (auto& fix = hotfix<&PatchMgr::StartUpdateTime>) return fix(this);
  return m_StartUpdateTime;
}

void PatchMgr::setStartUpdateTime(const DateTime& time) {
  if (auto& fix = hotfix<&PatchMgr::setStartUpdateTime>) return fix(this, time);
  m_StartUpdateTime = time;
  // A new start takes back the success of an earlier update, so GetUpdateUseTime gives 0 until
  // this one has ended.
  IsUpdateSucceeded = false;
}

DateTime PatchMgr::EndUpdateTime() {
  if (auto& fix = hotfix<&PatchMgr::EndUpdateTime>) return fix(this);
  return m_EndUpdateTime;
}

void PatchMgr::setEndUpdateTime(const DateTime& time) {
  if (auto& fix = hotfix<&PatchMgr::setEndUpdateTime>) return fix(this, time);
  m_EndUpdateTime = time;
  // Setting the end is what marks a success; a failed download must not call this.
  IsUpdateSucceeded = true;
}

int32_t PatchMgr::GetUpdateState() {
  if (auto& fix = hotfix<&PatchMgr::GetUpdateState>) return fix(this);
  // Also -1 before the first update and while one is running.
  return IsUpdateSucceeded ? 1 : -1;
}

uint32_t PatchMgr::GetStartUpdateTime() {
  if (auto& fix = hotfix<&PatchMgr::GetStartUpdateTime>) return fix(this);
  // An unset time becomes 0 instead of the timestamp of an empty date.
  return m_StartUpdateTime.unset() ? 0 : ConvertToTimestamp(m_StartUpdateTime);
}

uint32_t PatchMgr::GetEndUpdateTime() {
  if (auto& fix = hotfix<&PatchMgr::GetEndUpdateTime>) return fix(this);
  return m_EndUpdateTime.unset() ? 0 : ConvertToTimestamp(m_EndUpdateTime);
}

uint32_t PatchMgr::GetUpdateUseTime() {
  if (auto& fix = hotfix<&PatchMgr::GetUpdateUseTime>) return fix(this);
  // Both are unsigned: if the end were still unset or older than the start, the difference would
  // wrap to a huge number. After a success, 1000 and 1090 give 90 seconds.
  return IsUpdateSucceeded ? GetEndUpdateTime() - GetStartUpdateTime() : 0;
}

uint32_t PatchMgr::ConvertToTimestamp(const DateTime& time) {
  if (auto& fix = hotfix<&PatchMgr::ConvertToTimestamp>) return fix(this, time);
  // Goes through int64_t because a negative floating-point value, for a time before 1970, has no
  // defined conversion to an unsigned type.
  return static_cast<uint32_t>(static_cast<int64_t>(time.unixSeconds()));
}

// --- What events tell ---

Dict PatchMgr::GetEventPostData() {
  if (auto& fix = hotfix<&PatchMgr::GetEventPostData>) return fix(this);
  const std::string device = CAppClient::LoadUUIDFromLocal();
  const uint64_t now = Utilities::GetClientUTCTimeSecond();
  const int32_t network = NativeUtility::GetNetworkInfo();
  const std::string channel = GetClientChannel(), version = GameVersion();
  D::LogFormat(
      "!!! deviceId: {0}, utc0Time: {1}, network: {2}, clientChannel: {3}, clientVersion: {4}",
      device, now, network, channel, version);
  // Only a network value of 1 is told as wifi; every other value becomes "none_wifi".
  return {{"deviceId", device},
          {"utc0Time", now},
          {"network", network == 1 ? "wifi" : "none_wifi"},
          {"clientChannel", channel},
          {"clientVersion", version}};
}

std::string PatchMgr::GetClientChannel() {
  if (auto& fix = hotfix<&PatchMgr::GetClientChannel>) return fix(this);
  return SafeGetClientChannelCN();
}

std::string PatchMgr::SafeGetClientChannelCN() {
  if (auto& fix = hotfix<&PatchMgr::SafeGetClientChannelCN>) return fix(this);
  // Left standing only if the assignment isn't reached. A channel that is merely absent gives an
  // empty name.
  std::string channel = "Unknown";
  D::guarded([&] { channel = SdkM3d::getAppChannel().value_or(""); });
  return channel;
}

void PatchMgr::SafePrintAppChanelCN() {
  if (auto& fix = hotfix<&PatchMgr::SafePrintAppChanelCN>) return fix(this);
  D::guarded([&] { D::LogFormat("!!! appChannel: {0}", SdkM3d::getAppChannel().value_or("")); });
}

// The constants of this and the next two enumerations are listed by hand, so a new one is known
// here only once it is added.
static const Enumeration statuses(
    "Kvrn.Engine.EnumPatchStatus",
    constants<EnumPatchStatus::CheckVersion, EnumPatchStatus::CheckPatchList,
              EnumPatchStatus::ConfirmDownloadPatch, EnumPatchStatus::DownloadPatch,
              EnumPatchStatus::Done>);
static const Enumeration results(
    "Kvrn.Engine.EnumPatchResult",
    constants<EnumPatchResult::Succeeded, EnumPatchResult::FailedDownloadRemoteVersion,
              EnumPatchResult::FailedNeedReinstall, EnumPatchResult::FailedDownloadPatchList,
              EnumPatchResult::FailedParsePatchList, EnumPatchResult::FailedDownloadPatch,
              EnumPatchResult::FailedUnknown, EnumPatchResult::FailedNewPatch,
              EnumPatchResult::FailedNeedTransfer,
              EnumPatchResult::FailedDownloadRemoteVersionContinue>);
static const Enumeration reasons("Kvrn.Engine.EnumDownloadRemoteVersionReason",
                                 constants<EnumDownloadRemoteVersionReason::StartUp,
                                           EnumDownloadRemoteVersionReason::CheckMinEngineVersion>);

void PatchMgr::describe(Class<PatchMgr>& c) {
  c.name("Kvrn.Engine.PatchMgr").base<Object>();
  c.property<&PatchMgr::Inst>();
  c.fields<&PatchMgr::Status, &PatchMgr::Result, &PatchMgr::m_Error, &PatchMgr::m_DownloadConfirmed,
           &PatchMgr::IsUpdateSucceeded, &PatchMgr::StartGameTime, &PatchMgr::StartActivateTime,
           &PatchMgr::m_StartUpdateTime, &PatchMgr::m_EndUpdateTime>();
  c.fields<&PatchMgr::ENGINE_VERSION_KEY, &PatchMgr::GAME_VERSION_KEY,
           &PatchMgr::PATCH_VERSION_KEY>();
  c.methods<&PatchMgr::StartUp, &PatchMgr::StartUpPreProcessPatch, &PatchMgr::CheckMinEngineVersion,
            &PatchMgr::ConfirmDownloadPatch>();
  c.property<&PatchMgr::NeedDownloadSize>();
  c.property<&PatchMgr::DownloadedSize>();
  c.methods<&PatchMgr::CheckError, &PatchMgr::Reset>();
  // The scripts' way to set the times goes through the setters too, so IsUpdateSucceeded changes
  // along with them.
  c.property<&PatchMgr::StartUpdateTime, &PatchMgr::setStartUpdateTime>();
  c.property<&PatchMgr::EndUpdateTime, &PatchMgr::setEndUpdateTime>();
  c.methods<&PatchMgr::GetUpdateState, &PatchMgr::GetStartUpdateTime, &PatchMgr::GetEndUpdateTime,
            &PatchMgr::GetUpdateUseTime, &PatchMgr::ConvertToTimestamp, &PatchMgr::GetEventPostData,
            &PatchMgr::GetClientChannel, &PatchMgr::SafeGetClientChannelCN,
            &PatchMgr::SafePrintAppChanelCN>();
  // Each of these adds its own part of the members to the same description.
  describeVersions(c);
  describeChecksums(c);
  describePackages(c);
  describeDownload(c);
  describeRoutes(c);
  describeConfiguration(c);
  describeExtraction(c);
  describeEngine(c);
  describeStore(c);
  describeHotfix(c);
  c.state<&PatchMgr::Pack_Head_Size, &PatchMgr::VERSION_FILENAME, &PatchMgr::CHECKSUM_FILENAME,
          &PatchMgr::CHECKSUM_BUNDLE_NAME, &PatchMgr::CODE_BUNDLE_PATH, &PatchMgr::LOCAL_PATCH_DIR,
          &PatchMgr::REMOTE_VERSION_URL, &PatchMgr::BACKUP_REMOTE_VERSION_URL,
          &PatchMgr::REMOTE_GAME_BASE_URL, &PatchMgr::BACKUP_REMOTE_GAME_BASE_URL,
          &PatchMgr::REMOTE_PATCH_BASE_URL, &PatchMgr::BACKUP_REMOTE_PATCH_BASE_URL,
          &PatchMgr::_manifestBundle, &PatchMgr::_routeAssetBundle, &PatchMgr::BuildConfigPath,
          &PatchMgr::m_LanguageDictionary, &PatchMgr::_versionFailSkipFlagPrinted,
          &PatchMgr::RUNTIME_PATCH_DIR>();
}

}  // namespace kvrn
