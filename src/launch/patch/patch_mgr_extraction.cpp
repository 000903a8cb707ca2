// What has to lie in folders of its own, copied out of the installed package.
#include <filesystem>

#include "app/game_main.h"
#include "core/app_global_define.h"
#include "core/client_version.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/base/threads.h"
#include "engine/base/zip.h"
#include "engine/frame/routine.h"
#include "launch/patch/patch_mgr.h"
#include "platform/android_utility.h"
#include "platform/native_utility.h"
#include "resources/asset_bundle_route.h"

namespace kvrn {

namespace {

// Brings the shipped scripts and media, and the content pack delivered beside the package, into
// folders of their own, and clears a cache whose version has changed. NeedCopySyncLoadResource
// compares a marker file with the build; CopySyncLoadResource_New copies and writes that marker as
// its last step, so that a copy cut short is made again. ExtractABBResources unpacks in a worker
// thread, which shares status and result with the waiting routine under a lock. Both long jobs are
// routines that report through status, result and progress members, to be polled from frame to
// frame.
const std::string kSyncLoad = "assets/res/syncload/";
const std::string kMediaList = "Image_list.txt";
constexpr double kRoomForCopy = 300;  // megabytes

// What every launch compares itself with. A build for development copies every time.
std::string copyMarker() { return folders.persistentData + "/GameData/Version.txt"; }

void makeFolderOf(const std::string& path) {
  makeFolder(std::filesystem::path(path).parent_path());
}

}  // namespace

// --- Folders ---

std::string PatchMgr::SyncLoadPath() {
  // A replacement set for this method runs in its stead, and nothing below is reached. Static
  // methods like this one call it without an object, the others pass this first.
  if (auto& fix = hotfix<&PatchMgr::SyncLoadPath>) return fix();
  return folders.persistentData + "/GameData/SyncLoad/";
}

std::string PatchMgr::MediaPath() {
  if (auto& fix = hotfix<&PatchMgr::MediaPath>) return fix();
  return folders.persistentData + "/GameData/Media/";
}

std::string PatchMgr::GameCachePath() {
  if (auto& fix = hotfix<&PatchMgr::GameCachePath>) return fix();
  return folders.persistentData + "/GameCache/";
}

// --- The copy of a first start ---

bool PatchMgr::lacksSpace(double megabytes) {
  // A negative figure means that the free space is unknown and counts as enough. For 300 wanted,
  // 299 is a lack, while 300 and -1 are not.
  const int64_t free = NativeUtility::knownFreeDiskSpace();
  return free >= 0 && static_cast<double>(free) < megabytes;
}

void PatchMgr::forgetCopy() {
  // With the marker gone, NeedCopySyncLoadResource answers true at the next start, whatever lies
  // in the folders.
  D::guarded([] { deleteFile(copyMarker()); });
}

// The cheap test of the marker comes first, then whether the script archive can be opened, and
// last the media, which count only for the Chinese version. Missing media alone ask for a copy
// only if there is room for it; a wrong marker or a broken archive asks in any case, and the copy
// itself then reports the lack of space.
bool PatchMgr::NeedCopySyncLoadResource() {
  if (auto& fix = hotfix<&PatchMgr::NeedCopySyncLoadResource>) return fix(this);
  const std::string build = CClientVersion::VersionInfo();
  if (build == CClientVersion::kDevelopmentBuild) return true;
  try {
    if (!fileExists(copyMarker()) || readText(copyMarker()) != build) return true;
    // Opened only to see whether it throws; the archive itself is dropped at once.
    ZipArchive::openFile(GameMain::GetSyncLuaPath());
  } catch (const std::exception&) {  // a cleaning program has been there
    return true;
  }
  if (!AppGlobalDefine::APP_CHINESE_VER()) return false;
  const auto media = ReadFileLines(MediaPath() + kMediaList);
  auto isThere = [](const std::string& name) { return fileExists(MediaPath() + name); };
  // A list that cannot be read counts like a missing file and leads on to the question of space.
  if (media && std::ranges::all_of(*media, isThere)) return false;
  return !lacksSpace(kRoomForCopy);  // better without a film than not at all
}

// Copies files out of the package and waits for the end. False when it has failed.
static Routine copyFiles(std::vector<std::string> sources, std::vector<std::string> targets,
                         std::string what, Callback<void(float)> onProgress,
                         std::shared_ptr<bool> succeeded) {
  // Sources and targets belong together by index. Progress is asked for without naming a copy, so
  // one copy has to end before the next begins, as the awaited calls below see to.
  NativeUtility::StartCopyFileProcess(sources, targets);
  float progress = NativeUtility::GetCopyFilesProgress();
  // Below 0 is a failure, from 0 up to 1 the copy is running, and 1 is the end. With readings of
  // 0, 0.4 and 1 the callback gets 0 and 0.4 but not the 1, since the loop is left before that.
  while (progress >= 0 && progress < 1) {
    onProgress(progress);
    co_await nextFrame();
    progress = NativeUtility::GetCopyFilesProgress();
  }
  *succeeded = progress >= 1;
  if (!*succeeded) {
    D::LogError("CopySyncLoadResource write file " + what +
                ", Error Info: " + NativeUtility::GetCopyFilesErrorInfo());
  }
}

static Routine copySyncLoadResource(Ref<PatchMgr> self, Ref<Component> runner) {
  using Result = EnumCopySyncLoadFileResult;
  // Each early co_return below passes through this, so that whoever polls the status finds Done
  // after a failure too.
  auto end = [self](Result result) {
    self->CopySyncLoadFileStatus = EnumCopySyncLoadFileStatus::Done;
    self->CopySyncLoadFileResult = result;
  };
  trace("CopySyncLoadResource_New begin");
  self->CopySyncLoadFileStatus = EnumCopySyncLoadFileStatus::CopyFile;
  self->CopySyncLoadFileProgress = 0;
  // Has to come before the first deletion. The marker lies beside the two folders, not in them, so
  // emptying them would leave it in place and a half-made copy would pass for a whole one.
  PatchMgr::forgetCopy();  // one that breaks off may spoil the last one
  const std::string syncLoad = PatchMgr::SyncLoadPath(), media = PatchMgr::MediaPath();
  try {
    for (const std::string& folder : {media, syncLoad}) {
      makeFolder(folder);
      // The copy brings all anew. What an older application had would stay for good.
      for (const std::string& file : listFiles(ownPath(folder), true)) deleteFile(file);
    }
  } catch (...) {
    D::LogException(Failure::current());
    co_return end(Result::Failed);
  }

  // What the package consists of. Without this list no script would be copied.
  auto list = std::make_shared<std::optional<ChecksumMap>>();
  Routine load = self->LoadChecksumAssetFromPath(
      folders.streamingAssets + "/" + self->CHECKSUM_BUNDLE_NAME,
      [list](const ChecksumMap& files, const PackageMetaInfo&) { *list = files; }, nullptr);
  // Without a runner the load is not started here, and a list that is still empty ends in Failed
  // just below. The optional tells a list that never came from one without entries.
  if (runner) co_await startRoutine(*runner, load);
  if (!*list) {
    D::LogError("CopySyncLoadResource there is no list of the shipped files");
    co_return end(Result::Failed);
  }
  if (PatchMgr::lacksSpace(kRoomForCopy)) co_return end(Result::NoMoreDiskSpace);

  // The list of the media comes first: it says what else there is to copy.
  auto succeeded = std::make_shared<bool>(false);
  std::vector<std::string> sources(1, kMediaList), targets(1, media + kMediaList);
  co_await copyFiles(sources, targets, "failed: " + kMediaList, nullptr, succeeded);
  std::optional<std::vector<std::string>> mediaFiles;
  if (*succeeded) {
    D::Log("CopySyncLoadResource copy file success: " + kMediaList);
    mediaFiles = self->ReadFileLines(media + kMediaList);
  }
  // A list that was copied but cannot be read back fails like one that was not copied.
  if (!mediaFiles) co_return end(Result::Failed);

  sources.clear();
  targets.clear();
  for (auto& [name, file] : **list) {
    if (!name.starts_with(kSyncLoad)) continue;
    // The whole name is kept below the target folder: assets/res/syncload/a is read from
    // assetbundles/assets/res/syncload/a and written to SyncLoadPath() followed by
    // assets/res/syncload/a.
    sources.push_back("assetbundles/" + name);
    targets.push_back(syncLoad + name);
  }
  D::Log("CopySyncLoadResource write syncload file count:" + std::to_string(sources.size()));
  // Other versions get the list but none of the files it names, which fits
  // NeedCopySyncLoadResource, where they do not look at the media.
  if (AppGlobalDefine::APP_CHINESE_VER()) {
    for (auto& name : *mediaFiles) {
      sources.push_back(name);
      targets.push_back(media + name);
    }
    D::Log("CopySyncLoadResource write img file count:" + std::to_string(mediaFiles->size()));
  }
  try {
    // Names may hold subfolders, so the parent of each target is made before the copy starts.
    for (auto& target : targets) makeFolderOf(ownPath(target));
  } catch (...) {
    D::LogException(Failure::current());
    co_return end(Result::Failed);
  }
  // Asked a second time, as frames have passed during the copy of the list and the bulk of the
  // data is still to come.
  if (PatchMgr::lacksSpace(kRoomForCopy)) co_return end(Result::NoMoreDiskSpace);

  const Callback<void(float)> show = [self](float progress) {
    self->CopySyncLoadFileProgress = progress;
  };
  co_await copyFiles(sources, targets, "Failed", show, succeeded);
  if (!*succeeded) co_return end(Result::Failed);
  D::Log("CopySyncLoadResource copy media files done!");
  D::Log("WriteAllText version file to gamedata fold...");
  try {
    // Written only after everything has been copied. If this fails, the result is still Succeeded,
    // because the files are there; the missing marker merely costs another copy.
    replaceFile(copyMarker(), CClientVersion::VersionInfo());
  } catch (...) {  // the next start copies again
    D::LogException(Failure::current());
  }
  end(Result::Succeeded);
  trace("CopySyncLoadResource_New end");
}

Routine PatchMgr::CopySyncLoadResource_New(Component* runner) {
  if (auto& fix = hotfix<&PatchMgr::CopySyncLoadResource_New>) return fix(this, runner);
  // The coroutine is a function of its own, so the choice of a replacement is made at the call and
  // not inside the routine.
  return copySyncLoadResource(this, runner);
}

// --- Content that the store delivers beside the package ---

bool PatchMgr::NeedExtractABBResources() {
  if (auto& fix = hotfix<&PatchMgr::NeedExtractABBResources>) return fix(this);
  return false;
}

static Routine extractABBResources(Ref<PatchMgr> self) {
  using Status = EnumExtractABBFileStatus;
  using Result = EnumExtractABBFileResult;
  // The result is set before the status. The waiting loop runs in another thread and reads the
  // result as soon as it sees Done; the other way round it could meet an old result.
  auto end = [self](Result result) {
    self->setExtractABBFileResult(result);
    self->setExtractABBFileStatus(Status::Done);
  };
  self->setExtractABBFileStatus(Status::CopyFile);
  co_await nextFrame();

  const int64_t free = AndroidUtility::GetFreeDiskSpace_Internal();
  D::LogFormat("!!! internal free size: {0}", free);
  // An unknown, negative size lets the extraction go on; 399 stops it and 400 does not.
  if (free >= 0 && free < 400) co_return end(Result::NoMoreDiskSpace);

  const std::string pack = AssetBundleRoute::GetAABInstallTimeAssetBundleApkPath().value_or("");
  D::Log("!!! ExtractABBResources abbPath: " + pack);
  std::shared_ptr<ZipArchive> archive;
  if (!pack.empty()) D::guarded([&] { archive = ZipArchive::openFile(pack); });
  // No path, an archive that does not open and one without entries all end here. This also keeps
  // the division for the progress below from having 0 as its divisor.
  if (!archive || archive->entries().empty()) co_return end(Result::Failed);

  const std::string target = AndroidUtility::call<std::string>("GetInternalPath");
  // Takes the old Version.txt along, so an extraction that breaks off leaves no marker of a
  // finished one.
  D::guarded([&] { deleteFolder(target + "/assets"); });
  D::Log("!!! ExtractABBResources decompresss file: " + pack + " --> " + target);
  auto progress = std::make_shared<ZipProgress>();
  // Captures by value, so the thread holds its own shares of the archive and of the progress.
  Thread worker([=] {
    Result result = Result::Failed;
    D::guarded([&] {
      archive->extract(target, ZipExisting::Replace, progress.get());
      result = Result::Succeeded;
    });
    // Stands outside the guarded block: when extract throws, the result stays Failed and Done is
    // still set. Otherwise the loop below would wait for ever.
    end(result);
  });
  while (self->ExtractABBFileStatus() != Status::Done) {
    // Counted in entries, not in bytes: 50 of 200 give 0.25, however large the remaining ones are.
    self->ExtractaABBFileProgress =
        static_cast<float>(progress->entries) / static_cast<float>(archive->entries().size());
    co_await nextFrame();
  }
  if (self->ExtractABBFileResult() != Result::Succeeded) co_return;
  D::guarded([&] {
    // The archive need not have brought this folder, and the marker needs it.
    makeFolder(target + "/assets");
    replaceFile(target + "/assets/Version.txt", CClientVersion::VersionInfo());
  });
  self->ExtractaABBFileProgress = 1;
}

Routine PatchMgr::ExtractABBResources() {
  if (auto& fix = hotfix<&PatchMgr::ExtractABBResources>) return fix(this);
  return extractABBResources(this);
}

EnumExtractABBFileStatus PatchMgr::ExtractABBFileStatus() {
  if (auto& fix = hotfix<&PatchMgr::ExtractABBFileStatus>) return fix(this);
  std::lock_guard lock(_lockObject);
  return _extractABBFileStatus;
}
void PatchMgr::setExtractABBFileStatus(EnumExtractABBFileStatus status) {
  if (auto& fix = hotfix<&PatchMgr::setExtractABBFileStatus>) return fix(this, status);
  // The worker thread writes while the routine reads, hence the lock. It covers one value at a
  // time; that status and result fit together rests on the order in which they are set.
  std::lock_guard lock(_lockObject);
  _extractABBFileStatus = status;
}

EnumExtractABBFileResult PatchMgr::ExtractABBFileResult() {
  if (auto& fix = hotfix<&PatchMgr::ExtractABBFileResult>) return fix(this);
  std::lock_guard lock(_lockObject);
  return _extractABBFileResult;
}
void PatchMgr::setExtractABBFileResult(EnumExtractABBFileResult result) {
  if (auto& fix = hotfix<&PatchMgr::setExtractABBFileResult>) return fix(this, result);
  std::lock_guard lock(_lockObject);
  _extractABBFileResult = result;
}

// --- The scripts' cache, which is of one content version ---

void PatchMgr::RemoveGameCacheIfNeeded() {
  if (auto& fix = hotfix<&PatchMgr::RemoveGameCacheIfNeeded>) return fix(this);
  const std::string marker = GameCachePath() + "version.txt";
  const std::string version = GameVersion();
  try {
    // A development build never returns here and so clears the cache at each call. A marker that
    // cannot be read leads to the same clearing as one of another version.
    if (version != CClientVersion::kDevelopmentBuild && readText(marker) == version) return;
  } catch (const FileError&) {  // none yet
  }
  D::guarded([&] {
    // The marker lies in the folder and goes with it. It is written again last, so if a step
    // before that fails, the next call clears once more.
    deleteFolder(GameCachePath());
    makeFolder(GameCachePath());
    replaceFile(marker, version);
  });
}

// --- Files ---

std::optional<std::vector<std::string>> PatchMgr::ReadFileLines(const std::string& path) {
  if (auto& fix = hotfix<&PatchMgr::ReadFileLines>) return fix(this, path);
  // Stays empty if reading fails, which callers can tell from a file without lines.
  std::optional<std::vector<std::string>> lines;
  D::guarded([&] { lines = readLines(path); });
  return lines;
}

void PatchMgr::DeleteDirectory(const std::string& targetDir) {
  if (auto& fix = hotfix<&PatchMgr::DeleteDirectory>) return fix(this, targetDir);
  D::guarded([&] {
    // Write protection is lifted first, lest a protected file stop the deletion.
    for (auto& file : listFiles(ownPath(targetDir), true)) makeWritable(file);
    deleteFolder(targetDir);
  });
}

void PatchMgr::DeleteFileContent(const std::string& targetDir) {
  if (auto& fix = hotfix<&PatchMgr::DeleteFileContent>) return fix(this, targetDir);
  D::guarded([&] {
    // Unlike DeleteDirectory, this removes files only and leaves the folder itself standing.
    for (auto& file : listFiles(ownPath(targetDir))) {
      makeWritable(file);
      deleteFile(file);
    }
  });
}

static const Enumeration copyStatuses(
    "Kvrn.Engine.EnumCopySyncLoadFileStatus",
    constants<EnumCopySyncLoadFileStatus::CopyFile, EnumCopySyncLoadFileStatus::Done>);
static const Enumeration copyResults(
    "Kvrn.Engine.EnumCopySyncLoadFileResult",
    constants<EnumCopySyncLoadFileResult::Succeeded, EnumCopySyncLoadFileResult::NoMoreDiskSpace,
              EnumCopySyncLoadFileResult::Failed>);
static const Enumeration extractionStatuses(
    "Kvrn.Engine.EnumExtractABBFileStatus",
    constants<EnumExtractABBFileStatus::CopyFile, EnumExtractABBFileStatus::Done>);
static const Enumeration extractionResults(
    "Kvrn.Engine.EnumExtractABBFileResult",
    constants<EnumExtractABBFileResult::Succeeded, EnumExtractABBFileResult::NoMoreDiskSpace,
              EnumExtractABBFileResult::Failed>);

void PatchMgr::describeExtraction(Class<PatchMgr>& c) {
  using P = PatchMgr;
  c.property<&P::SyncLoadPath>();
  c.property<&P::MediaPath>();
  c.property<&P::GameCachePath>();
  c.methods<&P::NeedCopySyncLoadResource, &P::CopySyncLoadResource_New>();
  c.fields<&P::CopySyncLoadFileStatus, &P::CopySyncLoadFileResult, &P::CopySyncLoadFileProgress>();
  c.methods<&P::NeedExtractABBResources, &P::ExtractABBResources>();
  // Status and result of the extraction are exposed through their locking accessors, not as fields
  // like those of the copy, because a second thread writes them.
  c.property<&P::ExtractABBFileStatus, &P::setExtractABBFileStatus>();
  c.property<&P::ExtractABBFileResult, &P::setExtractABBFileResult>();
  c.field<&P::ExtractaABBFileProgress>();
  c.methods<&P::RemoveGameCacheIfNeeded, &P::ReadFileLines, &P::DeleteDirectory,
            &P::DeleteFileContent>();
}

}  // namespace kvrn
