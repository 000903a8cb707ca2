/*
 * Gives the package code its file digests, disk checks, delayed calls, worker threads and JSON
 * downloads. The downloads are layered: Project_DownloadCfgFile fixes the type and logs,
 * DownloadJsonFileCoroutineInner chooses the address and repeats, DownloadJsonFromURL parses one
 * answer, and DownloadFileFromURLImpl runs one transfer and watches for a standstill. Results come
 * back through callbacks, except that the retry loop polls a shared JsonFile once a frame.
 */
#include "dlc/dlc_adapter.h"

#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "core/time/tick_mgr.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/frame/clock.h"
#include "engine/frame/workers.h"
#include "engine/object/described_json.h"
#include "engine/web/web_request.h"
#include "platform/native_utility.h"

namespace kvrn {

namespace {

// The outcome of one try, shared by the callbacks that fill it and the retry loop that waits for
// `ended`. After a timeout `succeeded` stays false.
template <class T>
struct JsonFile {
  bool ended = false, timedOut = false, succeeded = false;
  std::optional<T> value;
  std::string text;
};

// Turns the callbacks of one try into a record that a routine can poll. Both lambdas share
// ownership, so the record outlives a waiter that stops early.
template <class T>
std::shared_ptr<JsonFile<T>> startJsonFile(const std::string& url, Component* holder,
                                           float timeOut) {
  auto file = std::make_shared<JsonFile<T>>();
  DLCAdapter::OnJson<T> loaded = [file](const std::optional<T>& value, const std::string& text,
                                        bool succeeded, int64_t, const std::string&) {
    file->value = value;
    file->text = text;
    file->succeeded = succeeded;
    file->ended = true;
  };
  DLCAdapter::DownloadJsonFromURL<T>(url, loaded, holder, timeOut,
                                     [file] { file->ended = file->timedOut = true; });
  return file;
}

}  // namespace

// --- Files and time ---

std::string DLCAdapter::Project_GetMD5WithFilePath(const std::string& downloadFile) {
  return GetFileMD5(downloadFile, true);
}

std::string DLCAdapter::GetFileMD5(const std::string& filePath, bool isLowerCase) {
  const Bytes md5 = fileDigest(DigestKind::Md5, filePath);
  return isLowerCase ? hex(md5) : hexUpper(md5);
}

int32_t DLCAdapter::GetFileSize(const std::string& filePath) {
  return static_cast<int32_t>(fileSize(filePath));
}

// Asks for twice the download but at least PATCH_MIN_FREEDISK: 300 MB need 600, or the minimum if
// that is larger. A negative free size means unknown and counts as enough.
bool DLCAdapter::Project_CheckDiskFreeEnough(float requiredDownloadMB) {
  const auto need = static_cast<int64_t>(
      std::max(static_cast<float>(DLCMgr::PATCH_MIN_FREEDISK), requiredDownloadMB * 2));
  const int64_t free = NativeUtility::knownFreeDiskSpace();
  D::LogFormat("dlc===Project_CheckDiskFreeEnough. requiredDownloadMB:{0} freeSize:{1}", need,
               free);
  return free < 0 || need <= free;
}

Callback<void()> DLCAdapter::RegisterTick(uint32_t delaySeconds,
                                          const Callback<void()>& delayCall) {
  // Seconds become milliseconds, 5 to 5000. The 32-bit product holds delays up to 4294967 seconds.
  return CTickMgr::Register(delayCall, delaySeconds * 1000, ETickType::Once);
}

void DLCAdapter::UnRegisterTick(const Callback<void()>& cancel) { cancel(); }

// The task may still run after this has returned, so it must keep alive whatever it uses.
void DLCAdapter::AsyncRun(std::function<bool()> taskFunc) {
  slowWorkers().run([taskFunc = std::move(taskFunc)] { taskFunc(); });
}

// With USING_ASYNC_OPTI off the task has finished when this returns; with it on it may not have
// begun. Callers can't rely on either order.
void DLCAdapter::AsyncRunTask(std::function<bool()> taskFunc) {
  if (DLCMgr::USING_ASYNC_OPTI)
    AsyncRun(std::move(taskFunc));
  else
    taskFunc();
}

// --- Files of configuration ---

Routine DLCAdapter::DownloadFileFromURLImpl(std::string url, OnFile action, float timeOut,
                                            Callback<void()> onTimeout) {
  auto request = make<WebRequest>("GET", Extensions::MakeTimestampURL(url));
  request->secureOnly = true;
  request->send();
  // Progress is measured in windows of `timeOut` seconds. With a limit of 5 bytes, a window that
  // brings 5 ends the transfer, and one that brings 6 starts the next window.
  int64_t lastBytes = 0;
  double lastTime = engine::clock().realTime();
  while (!request->isDone()) {
    co_await nextFrame();
    const double now = engine::clock().realTime();
    // A request that finished during the wait goes to the normal end, even if its window has run
    // out. A `timeOut` of 0 or less turns the check off.
    if (request->isDone() || timeOut <= 0 || now - lastTime < timeOut) continue;
    lastTime = now;
    if (static_cast<float>(request->received() - lastBytes) <= DLCCore::minTimeoutDownloadBytes) {
      request->abort();
      if (onTimeout)
        onTimeout();
      else
        action(nullptr, false, 0, "Custom time out");
      co_return;
    }
    lastBytes = request->received();
  }
  const std::string error = request->errorText();
  D::LogFormat("\nDownload bytes: {0} error: {1} code: {2}\n", request->received(),
               error.empty() ? "NoError" : error, request->status());
  // Any status but 200 is a failure, even when the error text is empty, so `error` alone doesn't
  // tell how it went.
  const bool succeeded = error.empty() && request->status() == 200;
  action(succeeded ? request.get() : nullptr, succeeded, request->status(), error);
}

// The body isn't in the header, so a new T has to be instantiated in this file.
template <class T>
void DLCAdapter::DownloadJsonFromURL(const std::string& url, const OnJson<T>& action,
                                     Component* holder, float timeOut,
                                     const Callback<void()>& onTimeout) {
  D::Log("Start Download Json from url:" + url);
  OnFile loaded = [url, action](WebRequest* request, bool succeeded, int64_t status,
                                const std::string& reason) {
    D::Log("Downloaded Json from url:" + url + " isSuccessful:" + boolText(succeeded));
    std::string text = succeeded ? request->text() : "", error = reason;
    std::optional<T> value;
    if (succeeded && text.empty()) {
      succeeded = false;
      error = "json text is null or empty";
    }
    if (succeeded) {
      try {
        // If this throws, `value` stays empty, but `text` still reaches the callback along with
        // the failure.
        value = fromJson<T>(parseJson(text));
      } catch (const std::exception& failure) {
        succeeded = false;
        error = failure.what();
        D::LogException(failure);
      }
    }
    action(value, text, succeeded, status, error);
  };
  startRoutine(*Ref(holder), DownloadFileFromURLImpl(url, loaded, timeOut, onTimeout));
}

template <class T>
Routine DLCAdapter::DownloadJsonFileCoroutineInner(std::string url, std::string backupUrl,
                                                   Ref<Component> holder, OnJsonFile<T> action,
                                                   float timeOut, Callback<void()> onTimeout) {
  constexpr int kTries = 2;  // before the other address
  std::shared_ptr<JsonFile<T>> file;
  bool timedOut = false;
  // Without a backup address i takes 0 and 1; with one also 2, which equals kTries and selects the
  // backup.
  for (int i = 0; i < kTries + (backupUrl.empty() ? 0 : 1); ++i) {
    const bool isBackup = i == kTries;
    const std::string& address = isBackup ? backupUrl : url;
    file = startJsonFile<T>(address, holder.get(), timeOut);
    while (!file->ended) co_await nextFrame();
    // A timeout of either try for the first address sticks: a timeout followed by a 404 still
    // counts as timed out. The backup's outcome replaces it, so a 404 there makes this false and
    // `action` hears of the failure.
    timedOut = file->timedOut || (timedOut && !isBackup);

    // Guarded, so that an exception from the receiver can't keep the statistics from hearing of
    // the try.
    if (file->succeeded) D::guarded([&] { action(true, file->value, file->text); });
    // A standstill of the backup address isn't reported to the statistics.
    if (!isBackup || !file->timedOut) {
      D::guarded([&] { DLCCore::downLoadStatisticsCb(file->succeeded, address); });
    }
    if (file->succeeded) co_return;
  }
  if (timedOut)
    onTimeout();
  else
    action(false, file->value, file->text);
}

template <class T>
RoutineHandle DLCAdapter::DownloadJsonFileCoroutine(const std::string& url,
                                                    const std::string& backupUrl, Component* holder,
                                                    const OnJsonFile<T>& action, float timeOut,
                                                    const Callback<void()>& onTimeout) {
  return startRoutine(*Ref(holder), DownloadJsonFileCoroutineInner<T>(url, backupUrl, holder,
                                                                      action, timeOut, onTimeout));
}

RoutineHandle DLCAdapter::Project_DownloadCfgFile(const std::string& url,
                                                  const std::string& backUpUrl, Component* holder,
                                                  const OnList& cb, float timeout) {
  const std::string addresses = " \n " + url + " \n " + backUpUrl;
  OnList loaded = [addresses, cb](bool succeeded, const std::optional<DLCListConfig>& list,
                                  const std::string& text) {
    D::Log(succeeded && list ? "dlc===Project_DownloadCfgFile succeed. " + text + addresses
                             : "dlc===Project_DownloadCfgFile fail!!!" + addresses);
    cb(succeeded, list, text);
  };
  // A timeout reaches `cb` as a plain failure with neither list nor text, so the caller needs no
  // second handler.
  return DownloadJsonFileCoroutine<DLCListConfig>(
      url, backUpUrl, holder, loaded, timeout, [addresses, cb] {
        D::Log("dlc===Project_DownloadCfgFile Timeout!!!" + addresses);
        cb(false, std::nullopt, "");
      });
}

void DLCAdapter::describe(Class<DLCAdapter>& c) {
  c.name("DLCAdapter");
  c.methods<&DLCAdapter::Project_GetMD5WithFilePath, &DLCAdapter::GetFileMD5,
            &DLCAdapter::GetFileSize, &DLCAdapter::Project_CheckDiskFreeEnough,
            &DLCAdapter::RegisterTick, &DLCAdapter::UnRegisterTick,
            &DLCAdapter::Project_DownloadCfgFile>();
}

}  // namespace kvrn
