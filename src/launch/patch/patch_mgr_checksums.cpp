// The lists of what the content consists of, and what has to be downloaded.
#include "core/helpers/extensions.h"
#include "core/helpers/utilities.h"
#include "core/logger.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/hash.h"
#include "engine/content/bundle.h"
#include "engine/device/device.h"
#include "engine/frame/routine.h"
#include "engine/frame/workers.h"
#include "engine/web/web_request.h"
#include "launch/patch/checksum_file.h"
#include "launch/patch/patch_mgr.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

// The names become paths, the sizes lengths of buffers. Throws for what can't be meant so.
ChecksumMap checkedMap(const std::vector<CheckSumData>& records) {
  // A name that occurs twice keeps its last record. One bad record throws away the whole list, so
  // callers get either a full map or an exception. A negative size passes only in a record that
  // marks a deleted file.
  ChecksumMap map;
  for (auto& record : records) {
    if (!isInnerName(record.filename) || (record.filesize < 0 && !record.IsDeleted())) {
      throw std::runtime_error("a list of checksums has the record \"" + record.filename +
                               "\" of " + std::to_string(record.filesize) + " bytes");
    }
    map[record.filename] = record;
  }
  return map;
}

// Equal names aren't enough: a file that is listed with other content counts as missing and is
// planned for download.
bool has(const ChecksumMap& list, const CheckSumData& file) {
  auto found = list.find(file.filename);
  return found != list.end() && found->second.hasSameContent(file);
}

// Of all files there, by their names below the folder. One that can't be read is like no other.
ChecksumMap digestFolder(const std::string& folder) {
  // Runs on a worker, so it uses nothing but its argument.
  ChecksumMap found;
  for (const std::string& path : listFiles(folder, true)) {
    // The folder has to end with "/", as LOCAL_PATCH_DIR does. Without it the names would start
    // with "/" and match no name in the lists.
    const std::string name = path.substr(folder.size());
    // The entry is made before the file is read, so a file whose reading fails still has a record,
    // with its name alone.
    found[name].filename = name;
    D::guarded([&] { found[name] = CheckSumData::of(name, readBytes(path)); });
  }
  return found;
}

}  // namespace

// --- Checksums ---

void PatchMgr::CalculateChecksum(const Bytes& bytes, uint64_t& checksum1, uint64_t& checksum2) {
  // A replacement that is set for this method takes the call in its place. The public methods
  // below start the same way. Here overload picks which of the two methods with this name is
  // meant.
  if (auto& fix = hotfix<overload<void(const Bytes&, uint64_t&, uint64_t&)>(
          &PatchMgr::CalculateChecksum)>) {
    return fix(this, bytes, checksum1, checksum2);
  }
  CalculateChecksum(bytes, 0, static_cast<int32_t>(bytes.size()), checksum1, checksum2);
}

void PatchMgr::CalculateChecksum(const Bytes& bytes, int32_t start, int32_t count,
                                 uint64_t& checksum1, uint64_t& checksum2) {
  if (auto& fix = hotfix<overload<void(const Bytes&, int32_t, int32_t, uint64_t&, uint64_t&)>(
          &PatchMgr::CalculateChecksum)>) {
    return fix(this, bytes, start, count, checksum1, checksum2);
  }
  // The name stays empty because only the two sums are used. partOf throws before either output is
  // written, so on a bad range both keep their old values.
  const CheckSumData sums = CheckSumData::of("", partOf(bytes, start, count));
  checksum1 = sums.checksum1;
  checksum2 = sums.checksum2;
}

ByteView PatchMgr::partOf(const Bytes& bytes, int32_t start, int32_t count) {
  const int64_t size = static_cast<int64_t>(bytes.size());
  // The sum is made in 64 bits: a start of 2147483647 with a count of 1 gives 2147483648 and is
  // refused, where 32 bits would overflow. A start at the very end with a count of 0 is allowed
  // and gives an empty view.
  if (start < 0 || count < 0 || int64_t{start} + count > size) {
    throw std::out_of_range("a file reaches beyond its package");
  }
  // The view owns nothing; the bytes have to outlive it.
  return {bytes.data() + start, static_cast<size_t>(count)};
}

// --- Reading lists ---

// Closes the bundle. Answers what is missing, "" for nothing.
std::string PatchMgr::takeList(Bundle* bundle, Ref<CResourceCheckSumData>& asset,
                               ChecksumMap& list) {
  if (!bundle) return "bundle";
  asset = bundle->load<CResourceCheckSumData>("Assets/checksum.asset");
  // The asset has to be loaded before this, and it is still used afterwards: here for its records,
  // by the callers for its package limits.
  bundle->close(false);
  if (!asset) return "asset";
  try {
    list = ParseChecksumAsset(asset);
    return "";
  } catch (...) {
    // A list with a bad record is reported like a missing asset. The asset is set even so, and the
    // list is unchanged, so callers have to go by the answer and not by the asset.
    D::LogException(Failure::current());
    return "asset";
  }
}

ChecksumMap PatchMgr::ParseChecksumAsset(CResourceCheckSumData* asset) {
  if (auto& fix = hotfix<&PatchMgr::ParseChecksumAsset>) return fix(this, asset);
  // No asset gives an empty map, but a bad record throws; takeList turns that into a failure.
  return asset ? checkedMap(asset->GlobalData) : ChecksumMap();
}

ChecksumMap PatchMgr::ParseChecksumFile(const std::string& path) {
  if (auto& fix = hotfix<&PatchMgr::ParseChecksumFile>) return fix(this, path);
  // Unlike ParseChecksumAsset this doesn't throw for a bad list but answers an empty one.
  // LoadLocalChecksumFile then goes on without an error, and GenPatchList still finds good files
  // in the patch folder by reading them.
  try {
    return checkedMap(readChecksumFile(readBytes(path)));
  } catch (const std::exception& error) {
    D::LogErrorFormat("{0} can't be read: {1}", path, error.what());
    return {};
  }
}

Routine PatchMgr::LoadChecksumAssetFromPath(const std::string& path, const OnList& onSuccess,
                                            const Callback<void()>& onFailed) {
  if (auto& fix = hotfix<&PatchMgr::LoadChecksumAssetFromPath>) {
    return fix(this, path, onSuccess, onFailed);
  }
  // The routine outlives this call, so path and callbacks are handed over as copies, and the Ref
  // keeps the manager alive. The lambda captures nothing, since its captures would be gone when
  // the routine resumes.
  return [](Ref<PatchMgr> self, std::string path, OnList onSuccess,
            Callback<void()> onFailed) -> Routine {
    Ref<Loading> loading = Bundle::openOverFrames(path);
    Utilities::DisableCompatibilityChecks(loading);
    co_await loading;
    Ref<CResourceCheckSumData> asset;
    ChecksumMap list;
    const std::string missing = self->takeList(cast<Bundle>(loading->object()), asset, list);
    if (!missing.empty()) {
      onFailed();
      co_return D::Log("LoadChecksumAssetFromPath:" + path + " failed, " + missing + " is empty!");
    }
    D::LogFormat("LoadChecksumAssetFromPath:{0} successfully, check sum count:{1}!", path,
                 list.size());
    // Both arguments belong to this routine and end with it. A callback has to copy what it wants
    // to keep.
    onSuccess(list, asset->packageMetaInfo);
  }(this, path, onSuccess, onFailed);
}

Routine PatchMgr::LoadChecksumAssetFromURL(
    const std::string& url, const OnRemoteList& onSuccess,
    const Callback<void(const std::string& error)>& onFailed) {
  if (auto& fix = hotfix<&PatchMgr::LoadChecksumAssetFromURL>) {
    return fix(this, url, onSuccess, onFailed);
  }
  return [](Ref<PatchMgr> self, std::string url, OnRemoteList onSuccess,
            Callback<void(const std::string&)> onFailed) -> Routine {
    auto request = make<WebRequest>("GET", Extensions::MakeTimestampURL(url));
    request->secureOnly = true;
    // The member shows the running request to others until it has ended. The routine goes on with
    // its own Ref, so clearing the member doesn't end the request's life.
    self->m_WWW = request;
    request->send();
    co_await request;
    co_await nextFrame();
    self->m_WWW = nullptr;
    Ref<CResourceCheckSumData> asset;
    ChecksumMap list;
    // These values stand for a failed request. After a successful one takeList decides: a bundle
    // that can't be opened gives "bundle == null" to onFailed and "bundle is empty!" in the log.
    std::string missing = "www", error = request->errorText();
    if (request->succeeded()) {
      missing = self->takeList(self->AssetBundleFromWWW(request), asset, list);
      error = missing + " == null";
    }
    if (!missing.empty()) {
      onFailed(error);
      co_return D::Log("LoadChecksumAssetFromURL:" + url + " failed, " + missing + " is empty!");
    }
    D::LogFormat("LoadChecksumAssetFromURL:{0} successfully, check sum count:{1}!", url,
                 list.size());
    onSuccess(list, asset->packageMetaInfo, asset->codeVersionInfo, asset->packageDLCInfo);
  }(this, url, onSuccess, onFailed);
}

Ref<Bundle> PatchMgr::AssetBundleFromWWW(WebRequest* request) {
  if (auto& fix = hotfix<&PatchMgr::AssetBundleFromWWW>) return fix(this, request);
  return request ? Bundle::open(request->bytes()) : nullptr;
}

// --- The four lists ---

Routine PatchMgr::LoadLocalChecksumFile(Component* host) {
  if (auto& fix = hotfix<&PatchMgr::LoadLocalChecksumFile>) return fix(this, host);
  return [](Ref<PatchMgr> self) -> Routine {
    trace("LoadLocalChecksumFile begin");
    // Cleared first, so a failed load leaves an empty list and not that of an earlier run. Such a
    // failure doesn't set m_Error here: the files then have to be found in the patch folder or be
    // downloaded.
    self->m_LocalChecksumInfo.clear();
    const std::string installed = folders.streamingAssets + "/" + self->CHECKSUM_BUNDLE_NAME;
    const OnList onSuccess = [=](const ChecksumMap& list, const PackageMetaInfo&) {
      self->m_LocalChecksumInfo = list;
    };
    co_await self->LoadChecksumAssetFromPath(installed, onSuccess, {});
    if (self->m_Error) co_return;
    self->m_LocalPatchedChecksumInfo.clear();
    // Without a version file the saved list can't be relied on, so the files themselves are
    // digested. With one, the saved list counts if the update is newer than the installed content.
    // Otherwise the patched list stays empty.
    if (!fileExists(self->versionFile_) && folderExists(self->LOCAL_PATCH_DIR)) {
      // What an unfinished update has left is neither the old content nor the new one.
      auto found = std::make_shared<ChecksumMap>();
      auto isDone = std::make_shared<bool>(false);
      // Reading and digesting a whole folder would hold up the frames. The worker gets a copy of
      // the path and shares only the result, which this routine doesn't touch until isDone is
      // true.
      slowWorkers().runThen(
          [found, folder = self->LOCAL_PATCH_DIR] {
            *found = digestFolder(folder);
            return true;
          },
          [isDone](bool) { *isDone = true; });
      while (!*isDone) co_await nextFrame();
      self->m_LocalPatchedChecksumInfo = std::move(*found);
    } else if (self->isPatched()) {
      // The version says that an update is in place, but without its list nobody knows what it
      // changed. That is an error, not an empty list.
      const std::string path = self->LOCAL_PATCH_DIR + self->CHECKSUM_FILENAME;
      if (fileExists(path))
        self->m_LocalPatchedChecksumInfo = self->ParseChecksumFile(path);
      else
        self->m_Error = true;
    }
    trace("LoadLocalChecksumFile end");
  }(this);
}

Routine PatchMgr::DownloadRemoteChecksumFileCoroutine(Component* host) {
  if (auto& fix = hotfix<&PatchMgr::DownloadRemoteChecksumFileCoroutine>) return fix(this, host);
  return [](Ref<PatchMgr> self) -> Routine {
    trace("DownloadRemoteChecksumFileCoroutine begin");
    // The loop may end before the patch list is loaded. An old one left here would then be merged
    // into the new content. The base list needs no clearing: it is replaced, or the routine ends
    // with m_Error.
    self->m_RemotePatchedChecksumInfo.clear();
    // Shared because the callback holds copies of what it captures; a plain string would never
    // bring the reason back to this routine.
    auto error = std::make_shared<std::string>();
    for (bool isPatch : {false, true}) {
      // A patch version of 0 means there is only the base list; for "245p17" both are loaded, the
      // base first.
      if (isPatch && self->m_RemotePatchVersion <= 0) break;
      const std::string url =
          (isPatch ? self->GetRemotePatchBaseURL() : self->GetRemoteGameBaseURL()) +
          self->CHECKSUM_BUNDLE_NAME;
      const std::string event =
          std::string("client_app_checkpatch_load_remotechecksum_") + (isPatch ? "patch" : "base");
      Dict body{{"StartupTime", TimeTracker::GetStartupSecondsString()}, {"url", url}};
      EventPostManager::post(event, body);

      const OnRemoteList onSuccess = [=](const ChecksumMap& list, const PackageMetaInfo& limits,
                                         const std::string&, const std::string&) {
        (isPatch ? self->m_RemotePatchedChecksumInfo : self->m_RemoteChecksumInfo) = list;
        (isPatch ? self->m_RemotePatchedPackageMetaInfo : self->m_RemotePackageMetaInfo) = limits;
      };
      const Callback<void(const std::string&)> onFailed = [=](const std::string& reason) {
        self->m_Error = true;
        *error = reason;
      };
      co_await self->LoadChecksumAssetFromURL(url, onSuccess, onFailed);
      // The time is taken again, so the second event tells when the download ended.
      body.set("StartupTime", TimeTracker::GetStartupSecondsString());
      if (self->m_Error) {
        body.set("error", *error);
        EventPostManager::post(event + "_error", body);
        // Without the base list a patch list is of no use. When the patch list fails, the loop is
        // over anyway, and m_Error tells the caller.
        if (!isPatch) co_return;
      } else {
        EventPostManager::post(event + "_success", body);
      }
    }
    trace("DownloadRemoteChecksumFileCoroutine end");
  }(this);
}

// --- Where the content lies on the servers ---

std::string PatchMgr::GetRemoteGameBaseURL() {
  if (auto& fix = hotfix<&PatchMgr::GetRemoteGameBaseURL>) return fix(this);
  return baseUrl("game_url", REMOTE_GAME_BASE_URL, false);
}

std::string PatchMgr::GetBackupRemoteGameBaseURL() {
  if (auto& fix = hotfix<&PatchMgr::GetBackupRemoteGameBaseURL>) return fix(this);
  return baseUrl("backup_game_url", BACKUP_REMOTE_GAME_BASE_URL, false);
}

std::string PatchMgr::GetRemotePatchBaseURL() {
  if (auto& fix = hotfix<&PatchMgr::GetRemotePatchBaseURL>) return fix(this);
  return baseUrl("patch_url", REMOTE_PATCH_BASE_URL, true);
}

std::string PatchMgr::GetBackupRemotePatchBaseURL() {
  if (auto& fix = hotfix<&PatchMgr::GetBackupRemotePatchBaseURL>) return fix(this);
  return baseUrl("backup_patch_url", BACKUP_REMOTE_PATCH_BASE_URL, true);
}

std::string PatchMgr::baseUrl(const std::string& key, const std::string& builtIn, bool isPatch) {
  // Needs the remote versions. With game version 245 and patch version 17 the base content lies
  // under "245/" and the patch under "245p17/", each followed by the platform. Nothing is put
  // between the address and the version, so a configured address has to bring its own "/" at the
  // end.
  std::string version = std::to_string(m_RemoteGameVersion);
  if (isPatch) version += "p" + std::to_string(m_RemotePatchVersion);
  return GetBuildConfigWithDefaultValue(key, builtIn) + version + "/" + Device::platform + "/";
}

// --- The plan ---

ChecksumMap PatchMgr::MergeChecksumInfo(const ChecksumMap& base, const ChecksumMap& patch) {
  if (auto& fix = hotfix<&PatchMgr::MergeChecksumInfo>) return fix(this, base, patch);
  // With a and b in the base, and a patch that deletes b and adds c, the result is a and c. For a
  // name in both lists the patch wins; deleting a name the base doesn't have changes nothing.
  ChecksumMap merged = base;
  for (auto& [name, file] : patch) {
    if (file.IsDeleted())
      merged.erase(name);
    else
      merged[name] = file;
  }
  return merged;
}

// An update that was interrupted may have brought the file already.
bool PatchMgr::isInPatchFolder(const CheckSumData& file) {
  try {
    const std::string path = LOCAL_PATCH_DIR + file.filename;
    // The size is compared first, so that only a file of the right length is read whole. A
    // negative size turns into a huge number here and matches no file.
    if (!fileExists(path) || fileSize(path) != static_cast<uint64_t>(file.filesize)) return false;
    CheckSumData found;
    CalculateChecksum(readBytes(path), found.checksum1, found.checksum2);
    return found.hasSameContent(file);
  } catch (const FileError&) {
    // A file that can't be read counts as missing, so it is downloaded again and doesn't stop the
    // plan.
    return false;
  }
}

void PatchMgr::GenPatchList() {
  if (auto& fix = hotfix<&PatchMgr::GenPatchList>) return fix(this);
  trace("GenPatchList begin");
  // Needs the two local lists and the two remote ones to be loaded. All results are collected in
  // local variables and reach the members only at the end, so a failure halfway can't mix two
  // plans.
  const ChecksumMap target = MergeChecksumInfo(m_RemoteChecksumInfo, m_RemotePatchedChecksumInfo);
  std::map<std::string, int32_t> packageSizes, neededSizes;
  std::map<std::string, FilePackageInfo> places;
  std::map<std::string, std::vector<DownloadFileInfo>> needed;
  bool needsCode = false;
  int64_t total = 0;
  try {
    BuildPackageInfo(m_RemoteChecksumInfo, m_RemotePackageMetaInfo, false, packageSizes, places);
    BuildPackageInfo(m_RemotePatchedChecksumInfo, m_RemotePatchedPackageMetaInfo, true,
                     packageSizes, places);
    for (auto& [name, file] : target) {
      // The lookups in the lists come first because the last test may read and digest the whole
      // file.
      if (has(m_LocalChecksumInfo, file) || has(m_LocalPatchedChecksumInfo, file) ||
          isInPatchFolder(file)) {
        continue;
      }
      // The code is fetched on its own and not cut out of a package, so its own size counts and no
      // place is looked up.
      if (name == CODE_BUNDLE_PATH) {
        needsCode = true;
        total += file.filesize;
        continue;
      }
      // A file that neither list gives a place, or a package without a size, throws here and ends
      // the plan with m_Error.
      const FilePackageInfo& place = places.at(name);
      const int32_t size = packageSizes.at(place.package);
      // A file of 200 bytes at offset 900 doesn't fit a package of 1000 and is refused; at offset
      // 800 it just fits. The sum is made in 64 bits so that it can't overflow.
      if (int64_t{place.offset} + file.filesize > size) throw std::out_of_range(name);
      // A package is counted whole, and once. Two files of 10 and 20 bytes from a package of 1000
      // add 1000 to the total, not 30 and not 2000.
      if (neededSizes.emplace(place.package, size).second) total += size;
      needed[place.package].push_back({file, place.offset});
    }
    // The total is kept in 64 bits up to here, because the member holds only 32. This check makes
    // the cast below exact.
    if (total > INT32_MAX)
      throw std::out_of_range("an update of " + std::to_string(total) + " bytes");
  } catch (const std::exception& error) {
    D::LogErrorFormat("GenPatchList: {0}", error.what());
    m_Error = true;
    return;
  }

  // Nothing from here on refuses the plan, so the members change together and describe the same
  // update.
  m_RemoteFinalChecksumInfo = target;
  m_NeedDownloadPackageSize = neededSizes;
  m_NeedDownloadPackage2FileInfo = needed;
  m_NeedDownloadCode = needsCode;
  m_NeedDownloadTotalSize = static_cast<int32_t>(total);
  trace("GenPatchList end");
}

void PatchMgr::DownloadFileInfo::describe(Class<DownloadFileInfo>& c) {
  c.name("Kvrn.Engine.PatchMgr.DownloadFileInfo");
  c.fields<&DownloadFileInfo::fileinfo, &DownloadFileInfo::offset>();
}

// Lists exactly the methods of this source file that look for a replacement. The private helpers
// takeList, partOf, baseUrl and isInPatchFolder do neither; a new replaceable method needs both.
void PatchMgr::describeChecksums(Class<PatchMgr>& c) {
  c.fields<&PatchMgr::m_LocalChecksumInfo, &PatchMgr::m_LocalPatchedChecksumInfo,
           &PatchMgr::m_RemoteChecksumInfo, &PatchMgr::m_RemotePatchedChecksumInfo,
           &PatchMgr::m_RemoteFinalChecksumInfo, &PatchMgr::m_RemotePackageMetaInfo,
           &PatchMgr::m_RemotePatchedPackageMetaInfo, &PatchMgr::m_NeedDownloadPackageSize,
           &PatchMgr::m_NeedDownloadPackage2FileInfo, &PatchMgr::m_NeedDownloadCode,
           &PatchMgr::m_NeedDownloadTotalSize, &PatchMgr::m_WWW>();
  c.method<overload<void(const Bytes&, uint64_t&, uint64_t&)>(&PatchMgr::CalculateChecksum)>();
  c.method<overload<void(const Bytes&, int32_t, int32_t, uint64_t&, uint64_t&)>(
      &PatchMgr::CalculateChecksum)>();
  c.methods<&PatchMgr::ParseChecksumAsset, &PatchMgr::ParseChecksumFile,
            &PatchMgr::LoadChecksumAssetFromPath, &PatchMgr::LoadChecksumAssetFromURL,
            &PatchMgr::AssetBundleFromWWW, &PatchMgr::LoadLocalChecksumFile,
            &PatchMgr::DownloadRemoteChecksumFileCoroutine, &PatchMgr::GetRemoteGameBaseURL,
            &PatchMgr::GetBackupRemoteGameBaseURL, &PatchMgr::GetRemotePatchBaseURL,
            &PatchMgr::GetBackupRemotePatchBaseURL, &PatchMgr::MergeChecksumInfo,
            &PatchMgr::GenPatchList>();
}

}  // namespace kvrn
