/*
 * Brings one DLC package up to date: a request becomes a shared run, the run gets a list, the list
 * gives a chain of patch files, and a routine fetches, checks and applies them in order. Whoever
 * asks while a run is going joins its caller lists, and end() answers them once and frees the
 * lock. Routines advance frame by frame, while hashing, unpacking, saving and deleting go to
 * workers whose Job is polled. The counter moment_ orders asking, cancelling and starting, so that
 * numbers tell which came later. A version is recorded after its file has been applied and before
 * the next file is begun.
 */
#include <algorithm>

#include "app/game_main.h"
#include "dlc/core_lib.h"
#include "dlc/dlc_adapter.h"
#include "dlc/dlc_download.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/frame/clock.h"
#include "engine/web/web_request.h"

namespace kvrn {

namespace {

using Result = OneFile_Download_Result;

constexpr uint64_t kMissingAllowed = 99;  // bytes; the MD5 decides
constexpr int kHeadTimeout = 8;           // seconds

static const Enumeration results(
    "OneFile_Download_Result",
    constants<Result::Error, Result::NetworkNotReachable, Result::Timeout, Result::DownloadError,
              Result::DownloadSucceed, Result::WrongMD5, Result::ApplyFail,
              Result::SaveApplyFileFail, Result::ApplySucceed, Result::UpdateVersionFail,
              Result::ForceCancel>);

std::string nameOf(Result result) {
  return std::string(results.name(static_cast<int64_t>(result)));
}

// How a file can fail.
struct Failing {
  // Each row joins a result to what follows from it: whether the file gets another try, what the
  // callers are told, and how it is logged.
  Result result;
  bool triesAgain;
  DLC_Download_Detail detail;
  LogKind kind;
  const char* line;
};
using Detail = DLC_Download_Detail;
// The last row is also the answer for a result without a row, so Error has to stay at the end.
constexpr Failing kFailings[] = {
    {Result::NetworkNotReachable, true, Detail::NetworkNotReachable, LogKind::Warning, "没有网络"},
    {Result::Timeout, true, Detail::DownloadFail, LogKind::Warning, "下载失败"},
    {Result::DownloadError, true, Detail::DownloadFail, LogKind::Warning, "下载失败"},
    {Result::WrongMD5, true, Detail::MD5Fail, LogKind::Warning, "校验失败"},
    {Result::ApplyFail, true, Detail::ApplyFail, LogKind::Error, "解压失败"},
    {Result::SaveApplyFileFail, true, Detail::ApplyFail, LogKind::Error, "解压失败"},
    {Result::ForceCancel, false, Detail::ForceCancel, LogKind::Log, "主动取消"},
    {Result::UpdateVersionFail, false, Detail::Error, LogKind::Error, "其他错误 UpdateVersionFail"},
    {Result::Error, false, Detail::Error, LogKind::Error, "其他错误 Error"},
};

const Failing& failingOf(Result result) {
  // The search leaves out the last row. Without a match it gives the end of that shorter range,
  // which is the Error row, so the dereference is valid for any result.
  return *std::find_if(std::begin(kFailings), std::end(kFailings) - 1,
                       [&](const Failing& failing) { return failing.result == result; });
}

void logLine(LogKind kind, const std::string& line) {
  if (kind == LogKind::Error) return D::LogError(line);
  if (kind == LogKind::Warning) return D::LogWarning(line);
  D::Log(line);
}

std::string prefixOf(const DLCDownload& run) { return "dlc===_InternalDownloadDLC " + run.dlcName; }

// Work aside of the frames. It belongs to the worker as well: the routine that waits may be
// stopped.
struct Job {
  // Set after result. A reader that has seen true may read result without a lock.
  std::atomic<bool> isDone = false;
  // Stays Error when the work leaves without returning a result, for example by throwing.
  Result result = Result::Error;
};
// The last one of each package.
std::map<std::string, std::shared_ptr<Job>> jobs;

std::shared_ptr<Job> startJob(const std::string& dlcName, void (*start)(std::function<bool()>),
                              std::function<Result()> work) {
  auto job = std::make_shared<Job>();
  // The key is in lower case, so spellings that differ only in case share one entry. A new job
  // replaces the old one here; the old one lives on in its worker.
  jobs[lowerInvariant(dlcName)] = job;
  start([job, work = std::move(work)] {
    D::guarded([&] { job->result = work(); });
    // The release pairs with the acquire in isRunning: the result written above is visible to
    // whoever sees isDone as true.
    job->isDone.store(true, std::memory_order_release);
    return true;
  });
  return job;
}

bool isRunning(const std::shared_ptr<Job>& job) {
  // No job counts as not running. That matters for the first download of a package, where looking
  // into the map creates an empty pointer.
  return job && !job->isDone.load(std::memory_order_acquire);
}

// Aside, too: a few large files take longer than a frame may.
Routine deleteAside(std::string dlcName, std::string folder) {
  const auto job = startJob(dlcName, &DLCAdapter::AsyncRunTask, [folder] {
    deleteFolder(folder);
    return Result::ApplySucceed;
  });
  while (isRunning(job)) co_await nextFrame();
}

// Whether the file is the one that the list names.
Result verify(const std::string& dlcName, const std::string& path, const std::string& expected) {
  const std::string md5 = DLCAdapter::GetFileMD5(path, true);
  D::LogFormat("dlc===_InternalDownloadDLC {0} {1} 源文件的md5:{2} 下载后的md5:{3}", dlcName,
               md5 == expected, expected, md5);
  // The comparison is exact, upper and lower case included, so the list has to write the sum the
  // way GetFileMD5 does.
  return md5 == expected ? Result::DownloadSucceed : Result::WrongMD5;
}

Result apply(const std::string& dlcName, const std::string& path) {
  const std::string prefix = "dlc===_InternalDownloadDLC " + dlcName;
  D::LogFormat("dlc===_InternalDownloadDLC {0} 开始解压.{1} {2}", dlcName, path, fileExists(path));
  // Two steps, in this order: the patch is applied, then the file pack is saved. Either failure
  // allows another try and is told to the callers as ApplyFail; the separate results serve the
  // log.
  if (!CoreLib::core_ApplyPatch(path, nullptr)) {
    D::LogError(prefix + " 解压失败");
    return Result::ApplyFail;
  }
  if (!CoreLib::core_SaveFilePackPatch()) {
    D::LogError(prefix + " 保存解压文件失败");
    return Result::SaveApplyFileFail;
  }
  D::Log(prefix + " 解压成功");
  return Result::ApplySucceed;
}

}  // namespace

// --- Requests ---

void DLCCore::Download(const std::string& dlcName, const OnDLCBegin& downloadBegin,
                       const OnDLCProgress& downloading, const OnDLCEnd& downloadEnd) {
  // With the switch off nothing but the log line happens: none of the three callbacks is called.
  if (!dlcSwitch()) return D::LogError("dlc===[DLCCore.Download] 未开启DLC！！！");
  D::LogFormat(
      "dlc===*************************调用下载接口： "
      "{0}**********************************isReverseUrl:{1}",
      dlcName, isReverseUrl);
  if (!isPackageName(dlcName)) return downloadEnd(false, DLC_Download_Detail::Error);
  if (CheckValid(dlcName) == DLC_CheckValid_Result::Valid) {
    D::Log("dlc===Download " + dlcName + "===已经是最新版本了");
    return downloadEnd(true, DLC_Download_Detail::Newest);
  }

  // One whose package has been cleared meanwhile is of no use to those who ask now.
  const Run running = downloadState[dlcName].download.lock();
  // Three things must hold: the run still owns the lock, it has got as far as its files (since is
  // above 0), and the package was cleared after that. Then its callers get Error and the lock is
  // freed, so the request below starts afresh instead of joining.
  if (running && running->request == runningRequest(DLC_Request_Type::Download, dlcName) &&
      running->since > 0 && wasCleared(dlcName, running->since)) {
    StopDoingTask_download(dlcName);
    end(running, DLC_Download_Detail::Error);
  }
  auto& callers = GetCommonDelegate(dlcName);
  const bool joins = _IsLocking(DLC_Request_Type::Download, dlcName);
  if (joins) {
    D::Log("dlc===Download " + dlcName + "===重复下载");
  } else {
    // New lists rather than emptied ones: an earlier run keeps its own and can't answer the
    // callers of this one.
    callers.downloadBeginCb = std::make_shared<DLCCallers<>>();
    callers.downloadingCb = std::make_shared<DLCCallers<const DLC_Downloading_Info&>>();
    callers.downloadEndCb = std::make_shared<DLCCallers<bool, DLC_Download_Detail>>();
  }
  callers.downloadBeginCb->add(downloadBegin);
  callers.downloadingCb->add(downloading);
  callers.downloadEndCb->add(downloadEnd);
  // A joining request moves this too, which lifts an earlier cancel for the package. Asked at 5
  // and cancelled at 6, the run stops, as 6 > 5; if someone asks again at 7 before it has noticed,
  // it goes on.
  downloadState[dlcName].askedAt = ++moment_;
  if (joins) return;

  auto run = std::make_shared<DLCDownload>();
  run->dlcName = dlcName;
  // The lock comes before _Download, because the answer to the list request compares its number
  // with the one held in the run.
  run->request = _LockRequest(DLC_Request_Type::Download, dlcName);
  // This copies pointers to the lists, so callers who join later are in the run's lists as well.
  run->callers = callers;
  // Only a weak reference. The routine and the pending callbacks keep the run alive.
  downloadState[dlcName].download = run;
  try {
    _Download(run);
  } catch (...) {
    D::LogException(Failure::current());
    end(run, DLC_Download_Detail::Error);
  }
}

void DLCCore::end(const Run& run, DLC_Download_Detail detail) {
  // Several paths may end the same run, such as a catch after an answer was already given. The
  // first one counts.
  if (std::exchange(run->hasEnded, true)) return;
  // Unlocked before the callers are told, so a callback that asks for the same package again
  // starts a new run and doesn't join this finished one.
  unlockRequest(DLC_Request_Type::Download, run->dlcName, run->request);
  const bool succeeded =
      detail == DLC_Download_Detail::Succeed || detail == DLC_Download_Detail::Newest;
  run->callers.downloadEndCb->tell(succeeded, detail);
}

bool DLCCore::ForceCancelDownload() { return USE_FORCE_CANCEL_DOWNLOAD && cancelledAt_ > 0; }

// Cancelling stores a moment, not a flag: it reaches the packages asked for before it and leaves
// later requests alone. Setting false stores 0, which is later than no request.
void DLCCore::setForceCancelDownload(bool cancel) { cancelledAt_ = cancel ? ++moment_ : 0; }

bool DLCCore::isCancelled(const DLCDownload& run) {
  return USE_FORCE_CANCEL_DOWNLOAD && cancelledAt_ > downloadState[run.dlcName].askedAt;
}

void DLCCore::_Download(const Run& run) {
  const std::string& name = run->dlcName;
  bool isBroken = false;
  const auto cached = _CheckDLCJsonValid(name, [&] { isBroken = true; });
  // The callback has run by the time _CheckDLCJsonValid returns, so the flag tells a broken local
  // version apart from a list that merely has to be fetched.
  if (isBroken) return end(run, DLC_Download_Detail::Error);
  if (cached) return _DownloadDLCFiles(run, *cached);

  _GetDownloadSize_Internal(
      name,
      [run](float, DLC_GetSize_Result result) {
        // Read from the captured run, since the reference of the same name outside is gone when
        // the answer comes later.
        const std::string& name = run->dlcName;
        if (runningRequest(DLC_Request_Type::Download, name) != run->request) return;  // abandoned
        auto list = cacheDLCJson.find(name);
        if (result == DLC_GetSize_Result::Succeed && list != cacheDLCJson.end()) {
          D::Log("dlc===下载Json成功 " + name);
          // A copy, as the next fetched list overwrites the entry in the cache.
          const DLCListConfig copy = list->second;
          return _DownloadDLCFiles(run, copy);
        }
        if (result == DLC_GetSize_Result::NetworkNotReachable) {
          D::Log("dlc===下载Json没有网络 " + name);
          return end(run, DLC_Download_Detail::NetworkNotReachable);
        }
        if (result == DLC_GetSize_Result::DownloadFail) {
          D::Log("dlc===配置文件下载失败 " + name);
          return end(run, DLC_Download_Detail::DownloadFail);
        }
        D::LogError("dlc===下载Json出现异常 " + name);
        end(run, DLC_Download_Detail::Error);
      },
      true);
}

void DLCCore::_DownloadDLCFiles(const Run& run, const DLCListConfig& dlcPatchJson) {
  const std::string& name = run->dlcName;
  RoutineHandle routine;
  try {
    // From here on, clearing the package makes this run useless. wasCleared is asked with this
    // moment at each later stage.
    run->since = ++moment_;
    run->chain = _GetNeedPatchList(name, dlcPatchJson);
    if (run->chain.empty()) {
      // Newer versions may be there, but not for this resource version; or the server has yet to
      // get what the application needs.
      const int32_t current = std::max(GetCurVer(name), startVer);
      // Two ways in which an empty chain is no success. With nothing beyond startVer here and a
      // higher version in the list, the package is still missing. With version 5 here and 7
      // required, it is too old. Version 5 with 5 required gives Newest.
      const bool lacksAll = current == startVer && dlcPatchJson.ver > startVer;
      const bool isTooOld = current < _GetRequireDLCVer(name);
      D::Log("dlc===当前版本已经是最新");
      return end(run,
                 lacksAll || isTooOld ? DLC_Download_Detail::Error : DLC_Download_Detail::Newest);
    }
    D::Log("dlc===真正下载");
    // An earlier routine of this package has to stop first, since both would write into the same
    // download folder.
    StopDoingTask_download(name);
    routine = startRoutine(*GameMain::Inst, _InternalDownloadDLC(run));
  } catch (...) {
    D::LogException(Failure::current());
  }
  // Covers a start that threw as well as one that gave no routine.
  if (!routine) return end(run, DLC_Download_Detail::Error);
  // One that has ended may have been followed by the next already.
  if (!routine->ended()) doingRoutines_download[name] = routine;
}

// --- The files of one download ---

Routine DLCCore::_InternalDownloadDLC(Run run) {
  const std::string prefix = prefixOf(*run), folder = downloadFolder(run->dlcName);
  DLC_Download_Detail detail = DLC_Download_Detail::Succeed;
  try {
    D::Log(prefix + "===");
    // What a download that was stopped has given to a worker comes to its end first.
    while (isRunning(jobs[lowerInvariant(run->dlcName)])) co_await nextFrame();
    // Without continued transfers, old parts are of no use. With them the folder stays, and
    // transfer goes on from what it finds there.
    if (!DLCMgr::USING_BREAK_POINT_TRANSFER) deleteFolder(folder);
    makeFolder(folder);

    auto& info = run->info;
    info.totalCount = static_cast<int32_t>(run->chain.size());
    // Also a check: it throws for an item without a file or a size, so ls[0] below is there for
    // each item of the chain.
    info.totalDownloadSize = downloadSize(run->chain);
    // Bytes to units of 2^20: 52,428,800 bytes are 50.
    const float megabytes = static_cast<float>(info.totalDownloadSize) / (1 << 20);
    if (DLCAdapter::Project_CheckDiskFreeEnough(megabytes)) {
      // The callers hear of a beginning only when there is room. Otherwise they get the end alone,
      // with DiskFreeNotEnough.
      run->callers.downloadBeginCb->tell();
    } else {
      D::LogFormat("dlc===_InternalDownloadDLC 磁盘空间不够 {0} require {1}MB", run->dlcName,
                   megabytes);
      detail = DLC_Download_Detail::DiskFreeNotEnough;
    }

    for (size_t i = 0; i < run->chain.size() && detail == DLC_Download_Detail::Succeed; ++i) {
      const DLCListItem& item = run->chain[i];
      // The name comes from the list and becomes part of a path, so it is tested before any path
      // is built from it.
      if (!isInnerName(item.ls[0])) {
        D::LogError(prefix + " 发生异常");
        detail = DLC_Download_Detail::Error;
        break;
      }
      auto& file = run->file;
      file = {Result::Error, item.ls[0], folder + "/" + item.ls[0], downloadSize(item)};
      // This is also the index by which downloadAndApply finds its item in the chain. It has to be
      // set before the first try.
      info.succeedCount = static_cast<int32_t>(i);
      info.oneTotalDownloadSize = file.fileSize;
      run->report(0);

      for (int32_t tries = 1; tries <= MAX_TRY_TIMES; ++tries) {
        D::LogFormat(
            "dlc===_InternalDownloadDLC {0} 第{1}个pch 的 第{2}次 开始下载和应用...\n{3} \n{4} "
            "\n{5}",
            run->dlcName, i + 1, tries, GetDLCPlatformUrl(run->dlcName, "patches/" + file.name),
            GetBackupDLCPlatformUrl(run->dlcName, "patches/" + file.name), file.filePath);
        co_await downloadAndApply(run);
        // Leaves the loop on success and on failures that another try wouldn't mend, such as a
        // cancel.
        if (file.result == Result::ApplySucceed || !failingOf(file.result).triesAgain) break;
      }
      if (file.result == Result::ApplySucceed) {
        // Counted by the size in the list, and only once the file is applied, so failed tries add
        // nothing.
        run->done += file.fileSize;
        continue;
      }
      const Failing& failing = failingOf(file.result);
      logLine(failing.kind, prefix + "*** 失败：" + failing.line);
      detail = failing.detail;
    }
    if (detail == DLC_Download_Detail::Succeed) {
      D::Log("dlc===_InternalDownloadFile " + run->dlcName + "***最终结果：成功.");
      // Only success removes the folder here. After a failed transfer the part stays for a later
      // download to continue. The callers are told once the deletion is over.
      co_await deleteAside(run->dlcName, folder);
    }
  } catch (...) {
    D::LogException(Failure::current());
    detail = DLC_Download_Detail::Error;
  }
  end(run, detail);
}

// One try of one file.
Routine DLCCore::downloadAndApply(Run run) {
  const std::string prefix = prefixOf(*run), name = run->dlcName;
  auto& file = run->file;
  const DLCListItem item = run->chain[run->info.succeedCount];
  auto report = [](Result result, const std::string& url) {
    // Guarded, so that a failing statistics callback doesn't end the download.
    D::guarded([&] { downLoadStatisticsCb(result == Result::DownloadSucceed, url); });
  };

  std::string url = GetDLCPlatformUrl(name, "patches/" + file.name);
  co_await transfer(run, url);
  report(file.result, url);
  // One try may thus use both servers. A cancel isn't followed by the backup. When transfers are
  // continued, the backup goes on from the part the first server has left.
  if (file.result != Result::DownloadSucceed && file.result != Result::ForceCancel) {
    D::LogWarning(prefix + " 下载失败，尝试备用服务器... ");
    url = GetBackupDLCPlatformUrl(name, "patches/" + file.name);
    co_await transfer(run, url);
    report(file.result, url);
  }
  if (file.result != Result::DownloadSucceed) co_return D::LogWarning(prefix + " 下载失败！");
  D::Log(prefix + " 下载成功.");

  auto job =
      startJob(name, &DLCAdapter::AsyncRunTask,
               [name, path = file.filePath, md5 = item.md5] { return verify(name, path, md5); });
  while (isRunning(job)) co_await nextFrame();
  file.result = job->result;
  if (file.result != Result::DownloadSucceed) {
    D::LogWarning(prefix + " md5文件不匹配");
    // The file has to go before the next try: one that already has its full size would be taken as
    // complete by transfer, and the same wrong bytes would be checked again.
    co_await deleteAside(name, downloadFolder(name));
    co_return;
  }

  D::Log(prefix + " 准备解压...");
  job = startJob(name, &DLCAdapter::AsyncRun,
                 [name, path = file.filePath] { return apply(name, path); });
  while (isRunning(job)) co_await nextFrame();
  // What went wrong unseen, such as a full device, is worth another try.
  file.result = job->result == Result::Error ? Result::ApplyFail : job->result;
  D::LogFormat("dlc===_InternalDownloadDLC {0} state: {1}.", name, nameOf(file.result));
  if (file.result != Result::ApplySucceed) {
    // The files may have been cleared away under its feet. Then another try would be for nothing.
    if (wasCleared(name, run->since)) file.result = Result::Error;
    co_return;
  }

  // Asked again after the unpacking, which took several frames, and before anything is recorded.
  if (wasCleared(name, run->since)) {
    D::LogWarning("dlc===_UpdateLocalDLCVerByNewDLC " + name + "资源已被清理过!!!");
    // Of the files before, none is left: these alone would pass for the package.
    file.result = Result::UpdateVersionFail;
    co_await deleteAside(name, contentFolder(name));
    co_return;
  }
  // The entry gets the version of this file but requires that of the last one. In a chain of 4, 5,
  // 6 it says 4 with at least 6 required after the first file, so a run that stops there isn't
  // taken for complete.
  _UpdateLocalDLCVerByNewDLC(name, item, run->chain.back().v);
  job = startJob(name, &DLCAdapter::AsyncRunTask, [name] {
    D::Log("dlc===SaveLocalDLCVer by " + name);
    // The version state is written first; if that fails, the file list isn't saved.
    const bool isSaved = writeState(tinkerDLCFullDir()) && SaveABFileList(name);
    return isSaved ? Result::ApplySucceed : Result::UpdateVersionFail;
  });
  while (isRunning(job)) co_await nextFrame();
  if (job->result == Result::ApplySucceed) {
    D::Log(prefix + " 更新版本文件成功");
  } else {
    D::LogError(prefix + " 更新localDLCVer失败");
    // The result is ApplySucceed up to here, so only the failure has to be noted. It isn't tried
    // again: the file itself has already been applied.
    file.result = Result::UpdateVersionFail;
  }
}

// Fetches the file. A part that is there already is continued, when the settings want that.
Routine DLCCore::transfer(Run run, std::string url) {
  const bool continues = DLCMgr::USING_BREAK_POINT_TRANSFER;
  const std::string prefix =
      continues ? "dlc===_DownloadOneFileBreakPointTransfer " : "dlc===_DownloadOneFile ";
  auto& file = run->file;
  const std::string path = file.filePath;
  const int64_t size = static_cast<int64_t>(file.fileSize);
  auto fail = [&file](Result result, const std::string& line) {
    file.result = result;
    if (result == Result::ForceCancel)
      D::Log(line);
    else
      D::LogWarning(line);
  };
  auto isCleared = [&run] { return wasCleared(run->dlcName, run->since); };

  // The result of each way out that doesn't set another, such as a cleared package. Its row allows
  // no further try.
  file.result = Result::Error;
  if (isCleared()) co_return;
  if (!continues) deleteFile(path);
  if (!CheckNetwork()) co_return fail(Result::NetworkNotReachable, prefix + "没网 \n " + url);
  // The headers are asked for first. An address that fails here costs no more than kHeadTimeout,
  // and the part on the device isn't touched.
  if (continues) {
    auto head = make<WebRequest>("HEAD", url);
    head->secureOnly = true;
    head->timeout = kHeadTimeout;
    head->send();
    while (!head->isDone() && !isCancelled(*run) && !isCleared()) co_await nextFrame();
    if (head->networkError() || head->httpError()) {
      co_return fail(Result::DownloadError,
                     prefix + "网络异常：" + head->errorText() + " \n " + url);
    }
  }
  if (isCancelled(*run))
    co_return fail(Result::ForceCancel, prefix + "主动取消下载，直接返回 \n " + url);
  if (isCleared()) co_return;

  // Needed in each transfer, because a wrong MD5 deletes the whole folder between two tries.
  makeFolder(path.substr(0, path.rfind('/')));
  // held is what was on the device before this request, received what this request brings. Their
  // sum is compared with the size in the list.
  int64_t held = fileExists(path) ? static_cast<int64_t>(fileSize(path)) : 0;
  D::LogFormat("{0}start... \n 已下载大小：{1}Byte 总下载大小：{2}Byte \n {3} \n {4}", prefix, held,
               size, url, path);
  run->report(held);
  // A file that already has its size is not requested again and goes straight to the MD5 check.
  if (held < size) {
    auto request = make<WebRequest>("GET", url);
    request->secureOnly = true;
    // With 300 bytes held this asks for "bytes=300-", the 301st byte and all after it. With none
    // held it asks for the whole file.
    if (continues) request->setHeader("Range", "bytes=" + std::to_string(held) + "-");
    request->saveTo({path, continues, continues});
    request->send();

    int64_t received = 0, lastReceived = 0;
    double lastCheck = engine::clock().realTime();
    for (bool isDone = false; !isDone;) {
      if (isCancelled(*run)) {
        request->abort();
        co_return fail(Result::ForceCancel, prefix + "主动取消下载 \n " + url);
      }
      co_await nextFrame();
      if (isCleared()) {
        request->abort();
        co_return;
      }
      isDone = request->isDone();
      if (request->status() == 200) held = 0;  // the server gives the file from its beginning
      // The body of an error answer isn't progress, so only a status below 300 counts.
      if (request->received() != received && request->status() < 300) {
        received = request->received();
        run->report(held + received);
      }
      // The list says how much it is to be. A server that goes on and on fills the device.
      if (held + received > 2 * size) {
        request->abort();
        // Deleted, or the next try would find more than enough bytes and request nothing. Sizes
        // between once and twice the listed one pass here and are left to the MD5.
        deleteFile(path);
        co_return fail(Result::DownloadError, prefix + "下载异常 \n " + url);
      }
      const double now = engine::clock().realTime();
      // Speed is judged by intervals, not over the whole transfer. With a timeout of 10 seconds
      // and a minimum of 1000 bytes, going from 5000 to 5900 in one interval is a Timeout, and
      // going to 6001 starts the next interval.
      if (isDone || now - lastCheck <= downloadFileTimeout) continue;
      lastCheck = now;
      if (static_cast<float>(received - lastReceived) <= minTimeoutDownloadBytes) {
        request->abort();
        co_return fail(Result::Timeout, prefix + "超时 \n " + url);
      }
      lastReceived = received;
    }
    if (request->networkError() || request->httpError()) {
      // What is here can't be continued.
      const std::string here = "bytes " + std::to_string(held) + "-";
      // With 300 held the answer has to begin with "bytes 300-". One that begins with "bytes 0-"
      // would put its bytes in the wrong place.
      const bool isElsewhere =
          request->status() == 206 && !request->header("Content-Range").starts_with(here);
      if (request->status() == 416 || isElsewhere) deleteFile(path);
      co_return fail(Result::DownloadError, prefix + "下载异常 \n " + url);
    }
    // For a size of 1000 with 300 held, 601 received pass, as 1000 < 1000 is false, and 600 fail.
    // A short 206 answer keeps its part for the next try.
    if (held + received + static_cast<int64_t>(kMissingAllowed) < size) {
      // A whole answer that is too short is something else, such as the login page of a network.
      if (request->status() == 200) deleteFile(path);
      fail(Result::DownloadError, prefix + formatText("只下载了一部分 \n {0} + {1} < {2} {3}",
                                                      {received, held, size, url}));
      co_return;
    }
  }
  if (fileExists(path)) {
    D::Log(prefix + "下载成功 " + url + " -> " + path);
    file.result = Result::DownloadSucceed;
  } else {
    D::LogError(prefix + "找不到下载文件 \n " + url + " -> " + path);
  }
}

// In the record, and in what a worker writes next.
void DLCCore::_UpdateLocalDLCVerByNewDLC(const std::string& dlcName, const DLCListItem& patchItem,
                                         int32_t target_require_v) {
  // The record is missing after everything was cleared. Applying a patch then starts a new one.
  if (!state()) {
    D::Log("dlc===_UpdateLocalDLCVerByNewDLC 所有资源已被清理过!!!");
    mLocalDLCVer = make<DLCVerInfo>();
  } else if (state()->lacksMap) {
    D::LogError("dlc===_UpdateLocalDLCVerByNewDLC localDLCVer error：不可能出现的情况!!!");
    mLocalDLCVer = make<DLCVerInfo>();
  }
  // The server may have less by now.
  if (!entryOf(dlcName)) target_require_v = std::max(target_require_v, neededVersion(dlcName));
  DLCVerItem& entry = entryFor(dlcName);
  entry.v = patchItem.v;
  entry.min_svn_ver = patchItem.min_svn_ver;
  // Only ever raised here. An entry that requires 8 keeps it when the chain ends at 6, and so
  // remains out of date.
  if (entry.require_v < target_require_v) {
    D::LogFormat("dlc===_UpdateLocalDLCVerByNewDLC {0}资源已被清理过!!!，当前require_v纠正为{1}",
                 dlcName, target_require_v);
    entry.require_v = target_require_v;
  }
  // The text is made here and stored under the lock, so a worker can write it without reading the
  // record while it changes.
  std::lock_guard lock(DLCVerInfoLockObj);
  stateText_ = mLocalDLCVer->text();
}

void DLCCore::describeDownload(Class<DLCCore>& c) {
  c.method<&DLCCore::Download>();
  c.property<&DLCCore::ForceCancelDownload, &DLCCore::setForceCancelDownload>();
  // The same property under a second name; both share one value.
  c.property<&DLCCore::ForceCancelDownload, &DLCCore::setForceCancelDownload>(
      "mForceCancelDownload");
  c.fields<&DLCCore::downloadFileTimeout, &DLCCore::minTimeoutDownloadBytes>();
}

}  // namespace kvrn
