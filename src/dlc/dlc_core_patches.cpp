/*
 * Works out what a package needs: it builds the addresses, fetches and caches the list of patches,
 * and picks the chain of files from the local version to the newest one allowed. A size request
 * checks the local version, takes the cached list or fetches one, then adds up the chain. Requests
 * for the same package share one fetch through a lock and a common list of callers. The download
 * uses the same path without asking for the size, then takes the list from cacheDLCJson, so a list
 * has to be cached before its callback is called.
 */
#include "app/game_main.h"
#include "dlc/dlc_adapter.h"
#include "dlc/dlc_core.h"
#include "dlc/dlc_download.h"
#include "launch/patch/patch_mgr.h"

namespace kvrn {

namespace {

constexpr float kLongestSilence = 8;  // seconds, for a list

// Nothing is put between the configured base and the platform, so the base has to end with its own
// slash. Base "b/", platform "P", directory "d", package "x" and file "f" give "b/P/d/x/f".
std::string addressOf(const char* key, const std::string& dlcName, const std::string& file) {
  return formatText("{0}{1}/{2}/{3}/{4}",
                    {PatchMgr::Inst()->GetBuildConfig(key), DLCCore::PlatformStr(),
                     DLCCore::dlcPackagesDirName, dlcName, file});
}

std::string_view nameOf(DLC_DownLoadJson_Result result) {
  return typeOf<DLC_DownLoadJson_Result>().names->name(static_cast<int64_t>(result));
}

DLC_GetSize_Result sizeResultOf(DLC_DownLoadJson_Result result) {
  // Converted by number: a constant added to or moved in one of the two types needs the same
  // change in the other.
  return static_cast<DLC_GetSize_Result>(result);  // they have the same constants
}

}  // namespace

uint64_t downloadSize(const DLCListItem& item) {
  // Passing this check is what lets others use ls[0] and size[0] directly. A size of 0 is
  // accepted, a negative one is not, as it would turn into a huge unsigned number.
  if (item.ls.empty() || item.size.empty() || item.size[0] < 0) {
    throw std::runtime_error("a patch without a file or a size, for version " +
                             std::to_string(item.v));
  }
  return static_cast<uint64_t>(item.size[0]);
}

uint64_t downloadSize(const std::vector<DLCListItem>& items) {
  uint64_t size = 0;
  // One bad item throws for the whole list; an empty list gives 0.
  for (auto& item : items) size += downloadSize(item);
  return size;
}

std::string DLCCore::GetDLCPlatformUrl(const std::string& dlcName, const std::string& dlcFilePath) {
  // isReverseUrl swaps the two servers here and in GetBackupDLCPlatformUrl alike, so the backup
  // remains the other one. A change to one needs the same in the other.
  return addressOf(isReverseUrl ? "backup_dlc_url" : "dlc_url", dlcName, dlcFilePath);
}

std::string DLCCore::GetBackupDLCPlatformUrl(const std::string& dlcName,
                                             const std::string& dlcFilePath) {
  return addressOf(isReverseUrl ? "dlc_url" : "backup_dlc_url", dlcName, dlcFilePath);
}

// --- The list of a package ---

void DLCCore::_DownloadDLCJsonFile(const std::string& dlcName, const OnListFetched& cb) {
  if (!isPackageName(dlcName)) return cb(DLC_DownLoadJson_Result::Error);
  D::Log("dlc===_DownloadDLCJsonFile start download..." + dlcName);
  if (!CheckNetwork()) {
    D::Log("dlc===_DownloadDLCJsonFile no network!!! " + dlcName);
    return cb(DLC_DownLoadJson_Result::NetworkNotReachable);
  }
  DLCAdapter::OnList loaded =
      [dlcName, cb](bool succeeded, const std::optional<DLCListConfig>& list, const std::string&) {
        if (!succeeded) {
          D::Log("dlc===_DownloadDLCJsonFile download failed!!! " + dlcName);
          return cb(DLC_DownLoadJson_Result::DownloadFail);
        }
        // A list without patch_list is refused here, because choosing the chain reads it with
        // value(), which throws when it is absent.
        if (!list || !list->patch_list) {
          D::LogError("dlc===_DownloadDLCJsonFile decode error!!! " + dlcName);
          return cb(DLC_DownLoadJson_Result::Error);
        }
        // Stored before the callback, which reads the list from the cache and isn't handed it.
        cacheDLCJson[dlcName] = *list;
        D::Log("dlc===_DownloadDLCJsonFile succeed!!! " + dlcName);
        cb(DLC_DownLoadJson_Result::Succeed);
      };
  StopDoingTask_getSize(dlcName);
  auto routine =
      DLCAdapter::Project_DownloadCfgFile(GetDLCPlatformUrl(dlcName, dlcPatchJsonName),
                                          GetBackupDLCPlatformUrl(dlcName, dlcPatchJsonName),
                                          GameMain::Inst.get(), loaded, kLongestSilence);
  // The fetch may be over before this line. A routine that has ended isn't kept as one to be
  // stopped.
  if (routine && !routine->ended()) doingRoutines_getSize[dlcName] = routine;
}

std::optional<DLCListConfig> DLCCore::_CheckDLCJsonValid(const std::string& dlcName,
                                                         const Callback<void()>& errorCallback) {
  const int32_t required = _GetRequireDLCVer(dlcName);
  // Below 0 the local record is unusable, which the callback reports before the return. An empty
  // result without the callback only means that a list must be fetched.
  if (required < 0) {
    D::LogError("dlc===CheckDLCJsonValid 本地DLC版本信息异常 " + dlcName);
    errorCallback();
    return {};
  }
  auto cached = cacheDLCJson.find(dlcName);
  // With 5 required, a cached list at 5 or above will do and one at 4 won't. With 0 required there
  // is nothing to measure the cache by, so it isn't used.
  if (cached == cacheDLCJson.end() || required < 1 || cached->second.ver < required) return {};
  return cached->second;
}

// --- The way from one version to another ---

std::vector<DLCListItem> DLCCore::_GetNeedPatchListByLocalDLCVer(
    const std::string& dlcName, const DLCListConfig& dlcPatchJson) {
  const int32_t current = GetCurVer(dlcName);
  D::LogFormat("dlc==={0} 当前版本={1}，CDN最新版本={2}", dlcName, current, dlcPatchJson.ver);

  // The first one of each version counts.
  std::map<int32_t, const DLCListItem*> patches, fullPatches;
  for (auto& item : dlcPatchJson.patch_list.value()) {
    // Versions already here and those beyond the list's own version are left out. The map then
    // sorts the rest, whatever their order in the list.
    if (item.v > current && item.v <= dlcPatchJson.ver) patches.emplace(item.v, &item);
  }
  if (dlcPatchJson.full_patch_list) {
    for (auto& item : *dlcPatchJson.full_patch_list) fullPatches.emplace(item.v, &item);
  }

  std::vector<DLCListItem> chain;
  uint64_t sum = 0;
  int32_t last = current;
  std::string path;
  // Goes up by version and swaps the chain for a full package where that is no larger. From
  // version 1 with patches 2 (40), 3 (50) and 4 (10) and a full package 3 (80): after 3 the sum is
  // 90, so the full one replaces both and the sum becomes 80. Patch 4 follows, for 90 in all.
  for (auto& [version, patch] : patches) {
    const bool isAllowed = curSvnVersion() >= patch->min_svn_ver;
    D::LogFormat(
        "dlc==={0} 下载版本{1}************ pch_SvnVersion={2}  cur_SvnVersion={3}  "
        "needDownload={4}",
        dlcName, version, patch->min_svn_ver, curSvnVersion(), isAllowed);
    // Stops rather than skips: a later patch can't be taken without the one before it, even if its
    // own requirement is met.
    if (!isAllowed) break;

    last = version;
    sum += downloadSize(*patch);
    auto full = fullPatches.find(version);
    if (full != fullPatches.end() && sum >= downloadSize(*full->second)) {
      const uint64_t fullSize = downloadSize(*full->second);
      D::LogFormat("dlc===版本{0} 选择下载全量包：旧路径下载大小({1}KB) => 新路径下载大小={2}KB",
                   version, sum / 1000, fullSize / 1000);
      chain = {*full->second};
      // The requirement tested above was that of the patch. The full package carries it on, and it
      // is what gets recorded after applying.
      chain[0].min_svn_ver = patch->min_svn_ver;
      sum = fullSize;
      path = formatText("{0}(size={1}KB 全量包)", {version, fullSize / 1000});
      continue;
    }
    chain.push_back(*patch);
    D::LogFormat("dlc==={0} 版本{1} 选择下载增量包：当前版本大小={2}KB 累计下载大小={3}KB", dlcName,
                 version, downloadSize(*patch) / 1000, sum / 1000);
    path += formatText(" => {0}(size={1}KB 增量包)", {version, downloadSize(*patch) / 1000});
  }
  D::LogFormat("dlc===版本{0} 更新到 版本{1} 的最优下载路径为：{2}", current, last, path);
  return chain;
}

std::vector<DLCListItem> DLCCore::_GetNeedPatchList(const std::string& dlcName,
                                                    const DLCListConfig& dlcPatchJson) {
  auto chain = _GetNeedPatchListByLocalDLCVer(dlcName, dlcPatchJson);
  const int32_t required = _GetRequireDLCVer(dlcName);
  // The checks here only write to the log. The chain is returned unchanged, and the caller decides
  // what an empty or short one means.
  if (required < 0) D::LogErrorFormat("dlc===_GetNeedPatchList DLC版本信息错乱：{0}!!!", dlcName);
  if (required > 0 && dlcPatchJson.ver < required) {
    D::LogError("dlc===_GetNeedPatchList 本地DLC要求版本高于DLCListConfig最新DLC版本!!!");
  }
  if (required > 0 && !chain.empty() && chain.back().v != required) {
    D::LogErrorFormat(
        "dlc===_GetNeedPatchList 本地DLC要求版本与needPatchList不一致：{0} {1}!!! "
        "有可能是使用了低版本App进行覆盖安装",
        required, chain.back().v);
  }
  return chain;
}

// --- How much a download would bring ---

void DLCCore::GetDownloadSize(const std::string& dlcName, const OnDLCSize& cb) {
  _GetDownloadSize_Internal(dlcName, cb, false);
}

void DLCCore::_GetDownloadSize_Internal(const std::string& dlcName, const OnDLCSize& cb,
                                        bool noCalSize) {
  if (!dlcSwitch()) return D::LogError("dlc===[DLCCore.GetDownloadSize] 未开启DLC！！！");
  D::LogFormat(
      "dlc===*************************调用获取下载大小的接口： "
      "{0}**********************************isReverseUrl:{1}",
      dlcName, isReverseUrl);
  if (!isPackageName(dlcName)) return cb(0, DLC_GetSize_Result::Error);
  if (CheckValid(dlcName) == DLC_CheckValid_Result::Valid) {
    D::Log("dlc===GetDownloadSize " + dlcName + "===已经是最新版本了");
    return cb(0, DLC_GetSize_Result::Succeed);
  }

  auto& callers = GetCommonDelegate(dlcName).getSizeCb;
  const bool joins = _IsLocking(DLC_Request_Type::Get_Size, dlcName);
  if (joins)
    D::Log("dlc===GetDownloadSize " + dlcName + "===重复下载");
  else
    callers = std::make_shared<DLCSizeCallers>();
  callers->add(cb);
  // Once one caller wants the size it is worked out for all who share the request. A download
  // alone doesn't want it, and its answer then carries 0.
  callers->sizeWanted |= !noCalSize;
  if (joins) return;
  _GetDownloadSize(dlcName, _LockRequest(DLC_Request_Type::Get_Size, dlcName), callers);
}

// By value: who asked may forget the name while he is answered.
void DLCCore::_GetDownloadSize(std::string dlcName, uint64_t request,
                               std::shared_ptr<DLCSizeCallers> callers) {
  auto answer = [dlcName, request, callers](DLC_GetSize_Result result) {
    float size = 0;
    if (result == DLC_GetSize_Result::Succeed && callers->sizeWanted) {
      try {
        // A float holds each whole number of bytes up to 16,777,216; larger sizes may be rounded.
        size =
            static_cast<float>(downloadSize(_GetNeedPatchList(dlcName, cacheDLCJson.at(dlcName))));
        D::LogFormat("dlc===GetDownloadSize {0} succeed. {1}", dlcName, size);
      } catch (...) {
        D::LogException(Failure::current());
        // A list that can't be added up turns the success into an Error, so no caller takes the 0
        // for a real size.
        result = DLC_GetSize_Result::Error;
      }
    }
    // Freed before the callers are told, so a callback may ask for the same package again and
    // start a new request.
    unlockRequest(DLC_Request_Type::Get_Size, dlcName, request);
    callers->tell(size, result);
  };
  bool isBroken = false;
  const bool isCached = _CheckDLCJsonValid(dlcName, [&] { isBroken = true; }).has_value();
  if (isBroken) return answer(DLC_GetSize_Result::Error);
  if (isCached) return answer(DLC_GetSize_Result::Succeed);
  try {
    _DownloadDLCJsonFile(dlcName, [dlcName, answer](DLC_DownLoadJson_Result result) {
      if (result != DLC_DownLoadJson_Result::Succeed) {
        D::LogFormat("dlc===GetDownloadSize {0} failed: {1}.", dlcName, nameOf(result));
      }
      answer(sizeResultOf(result));
    });
  } catch (...) {
    D::LogException(Failure::current());
    // Without an answer here the lock would stay taken, and later requests would join one that has
    // no end.
    answer(DLC_GetSize_Result::Error);
  }
}

void DLCCore::describePatches(Class<DLCCore>& c) {
  c.methods<&DLCCore::GetDLCPlatformUrl, &DLCCore::GetBackupDLCPlatformUrl,
            &DLCCore::GetDownloadSize, &DLCCore::_GetDownloadSize_Internal,
            &DLCCore::_DownloadDLCJsonFile, &DLCCore::_CheckDLCJsonValid,
            &DLCCore::_GetNeedPatchListByLocalDLCVer, &DLCCore::_GetNeedPatchList>();
  c.field<&DLCCore::cacheDLCJson>();
}

}  // namespace kvrn
