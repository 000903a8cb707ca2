// A new engine: its library is published apart from the content, and works from the next start on.
#include "core/app_global_define.h"
#include "core/client_version.h"
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/text.h"
#include "engine/base/threads.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "launch/bootstrap.h"
#include "launch/patch/patch_mgr.h"
#include "launch/patch/zip_helper.h"
#include "platform/event_post_manager.h"
#include "platform/native_utility.h"

namespace kvrn {

namespace {

constexpr const char* kEngineLibrary = "libkvrn.so";

using Status = EnumEnginePatchStatus;
using Result = EnumEnginePatchResult;

// The published text: the number of the engine, and in the next line the SHA-256 of its archive.
struct PublishedEngine {
  std::optional<int32_t> version;
  std::string digest;  // "" when nobody has published one

  explicit PublishedEngine(const std::string& text) {
    const std::vector<std::string> lines = split(text, "\n");
    version = parseInteger(lines[0]);
    if (lines.size() > 1) digest = lowerInvariant(trim(lines[1]));
  }
};

void end(PatchMgr& self, Result result) {
  self.EngineResult = result;
  self.EngineStatus = Status::Done;
}

Ref<WebRequest> request(const char* method, const std::string& address) {
  auto request = make<WebRequest>(method, address);
  request->secureOnly = true;
  return request;
}

std::string archiveAddress(PatchMgr& self) {
  std::string address = self.GetBuildConfig("engine_patch_url");
  const int32_t version = PublishedEngine(self.m_EnginPatchVersion).version.value_or(0);
  address = replaceAll(address, "{0}", Bootstrap::get_arch_abi());
  return replaceAll(address, "{1}", std::to_string(version));
}

// Of one engine at a time.
Thread& unpacking() {
  static Thread worker;
  return worker;
}

void unpackInner(PatchMgr& self, const std::string& name, const std::string& missing,
                 float progress) {
  const std::string archive = self.RUNTIME_PATCH_DIR + name;
  if (!fileExists(archive)) throw std::runtime_error(missing);
  self.setEngineUnZipProcess(progress);
  ZipHelper::UnZip(archive, self.RUNTIME_PATCH_DIR, "", true);
}

void unpack(PatchMgr& self, const Bytes& archive) {
  const std::string& folder = self.RUNTIME_PATCH_DIR;
  ZipHelper::UnZipBytes(archive, folder, "", true);

  const std::string library = std::string("_") + kEngineLibrary + ".zip";
  unpackInner(self, "lib_" + Bootstrap::get_arch_abi() + library, "no " + library, 0.2f);
  unpackInner(self, "global-metadata.zip", "no global-metadata.zip", 0.8f);

  // After a loss of power, the next start would find a new engine that is empty.
  flushFiles(listFiles(folder));
  const std::string error = Bootstrap::use_data_dir(folder, folder);
  if (!error.empty()) throw std::runtime_error("use data error " + error);
  self.setEngineUnZipProcess(0.9f);

  // The new engine is in use by now, whether the rest can be removed or not.
  D::guarded([&] {
    for (auto& file : listFiles(folder)) {
      const std::string name = file.substr(file.rfind('/') + 1);
      if (!contains(name, ".dat") && !contains(name, ".new")) deleteFile(file);
    }
  });
}

}  // namespace

// --- Is there a newer one? ---

Routine PatchMgr::StartProccessEnginePatch(Component* runner) {
  if (auto& fix = hotfix<&PatchMgr::StartProccessEnginePatch>) return fix(this, runner);
  if (AppGlobalDefine::APP_CHINESE_VER()) return DownloadRemoteEngineVersionCoroutine(runner);
  return [](Ref<PatchMgr> self) -> Routine { co_return self->CheckEngineEnd(); }(this);
}

static Routine downloadRemoteEngineVersion(Ref<PatchMgr> self, Ref<Component> runner) {
  self->EngineStatus = Status::CheckEngineVersion;
  const std::string url = self->GetBuildConfig("engine_patch_version_url");
  D::LogFormat("remote version url:{0}", url);
  EventPostManager::post("client_app_download_engineversion_start", {{"url", url}});
  const auto version = request("GET", Extensions::MakeTimestampURL(url));
  version->timeout = 30;
  version->send();
  co_await version;
  co_await nextFrame();

  const std::string text = version->succeeded() ? version->text() : "";
  const PublishedEngine published(text);
  if (!version->succeeded() || (!text.empty() && !published.version)) {
    Dict body = self->GetEventPostData();
    body["url"] = url;
    body["error"] = version->errorText();
    body["responseCode"] = std::to_string(version->status());
    EventPostManager::post("client_app_download_engineversion_fail", std::move(body));
    co_return end(*self, Result::FailedDownloadEngineVersion);
  }
  EventPostManager::post("client_app_download_engineversion_ok", {{"download_text", text}});
  if (text.empty()) {
    D::Log("remote version string empty!");
    EventPostManager::post("client_app_download_engineversion_no_need_update1");
    co_return self->CheckEngineEnd();
  }

  D::LogFormat("remote version string:{0}", text);
  self->m_EnginPatchVersion = text;
  const int32_t running = parseInteger(CClientVersion::g_CodeVersionInfo).value_or(0);
  D::LogFormat("codeVersion: {0}\t remoteCodeVersion: {1}", running, *published.version);
  if (running < *published.version) {
    co_await self->DownloadEnginePatch(runner);
  } else {
    EventPostManager::post("client_app_download_engineversion_no_need_update2");
    self->CheckEngineEnd();
  }
}

Routine PatchMgr::DownloadRemoteEngineVersionCoroutine(Component* runner) {
  if (auto& fix = hotfix<&PatchMgr::DownloadRemoteEngineVersionCoroutine>) {
    return fix(this, runner);
  }
  return downloadRemoteEngineVersion(this, runner);
}

void PatchMgr::CheckEngineEnd() {
  if (auto& fix = hotfix<&PatchMgr::CheckEngineEnd>) return fix(this);
  end(*this, Result::Succeeded);
}

// --- Its archive ---

static Routine downloadEnginePatch(Ref<PatchMgr> self) {
  self->EngineStatus = Status::DownloadEngine;
  if (self->GetBuildConfig("engine_patch_url").empty()) {
    D::LogError("engine patch download url not found!!!!!!!!!!");
    EventPostManager::post("client_app_enginepatch_url_getfail");
    co_return end(*self, Result::FailedDownloadEngine);
  }

  if (PublishedEngine(self->m_EnginPatchVersion).digest.empty()) {
    D::LogError("There is no digest of the engine's archive, so it can't be used");
    co_return end(*self, Result::FailedDownloadEngine);
  }

  const std::string url = archiveAddress(*self);
  const auto size = request("HEAD", url);
  size->timeout = 30;
  size->send();
  co_await size;
  const uint64_t length = parseInteger<uint64_t>(size->header("Content-Length")).value_or(0);
  std::string error = size->errorText();
  if (error.empty() && length == 0) error = "file lenght is 0";
  if (!error.empty()) {
    D::LogError("Error While Getting engine Length: " + error);
    EventPostManager::post("client_app_enginepatch_precheckfail",
                           {{"error", error}, {"engineurl", url}});
    co_return end(*self, Result::FailedDownloadEngine);
  }

  self->m_EngineTotalSize = length;
  if (PatchMgr::lacksSpace(static_cast<double>(length) / (1 << 20) + 200)) {
    co_return end(*self, Result::NoMoreDiskSpace);
  }
  if (NativeUtility::GetNetworkInfo() != 1 && !self->m_DownloadConfirmed) {
    co_return end(*self, Result::ConfirmDownload);
  }
  co_await nextFrame();
  EventPostManager::post("client_app_enginepatch_wifi_download", self->GetEventPostData());
  co_await self->ConfirmEngineDownLoad();
}

Routine PatchMgr::DownloadEnginePatch(Component* runner) {
  if (auto& fix = hotfix<&PatchMgr::DownloadEnginePatch>) return fix(this, runner);
  return downloadEnginePatch(this);
}

static Routine confirmEngineDownLoad(Ref<PatchMgr> self) {
  self->EngineStatus = Status::DownloadEngine;
  const std::string url = archiveAddress(*self);
  D::LogFormat("engine patch download url {0} {1} begin!!!!!!!!!!", url,
               self->GetCurrentTimestamp());
  EventPostManager::post("client_app_enginepatch_download_begin");

  for (int attempt = 1;; ++attempt) {
    self->m_CurEngineDownloadSize = 0;
    float elapsed = 0;
    const auto download = request("GET", url);
    download->largestBody = static_cast<int64_t>(self->m_EngineTotalSize);
    self->m_EngineDownloadRequest = download;
    download->send();
    while (!download->isDone()) {
      co_await nextFrame();
      elapsed += engine::clock().unscaledFrameTime();
      self->m_CurEngineDownloadSize = static_cast<uint64_t>(download->received());
    }
    if (download->succeeded()) {
      const double kilobytes = static_cast<double>(download->received()) / 1024;
      const double speed = elapsed > 0 ? kilobytes / elapsed : 0;
      EventPostManager::post("client_app_checkpatch_download_enginefile_success",
                             {{"StartupTime", TimeTracker::GetStartupSecondsString()},
                              {"url", url},
                              {"speed", formatText("{0:0.000} kb/s", {speed})}});
      break;
    }
    D::LogErrorFormat("engine patch download url {0} error!!!!!!!!!!", url);
    EventPostManager::post("client_app_enginepatch_download_error",
                           {{"retryCount", attempt},
                            {"error", download->errorText()},
                            {"responseCode", std::to_string(download->status())},
                            {"m_CurEngineDownloadSize", self->m_CurEngineDownloadSize},
                            {"EngineTotalSize", self->m_EngineTotalSize}});
    if (attempt < 3) continue;
    self->m_EngineDownloadRequest = nullptr;
    co_return end(*self, Result::FailedDownloadEngine);
  }
  D::LogFormat("engine patch download url {0} {1} success!!!!!!!!!!", url,
               self->GetCurrentTimestamp());
  EventPostManager::post("client_app_enginepatch_download_succ");

  const Bytes archive = std::exchange(self->m_EngineDownloadRequest, nullptr)->bytes();
  if (hex(digest(DigestKind::Sha256, archive)) !=
      PublishedEngine(self->m_EnginPatchVersion).digest) {
    D::LogError("The engine's archive isn't the one that was published: " + url);
    co_return end(*self, Result::FailedDownloadEngine);
  }

  self->CleanEnginePatch();
  co_await nextFrame();
  self->EngineStatus = Status::UnzipEngine;
  self->setEnginePatchErrorMsg("");
  self->setEngineUnZipProcess(0);
  self->UnZipPatch(archive);
  while (self->EngineUnZipProcess() < 1 && self->EnginePatchErrorMsg().empty()) {
    co_await nextFrame();
  }
  const std::string error = self->EnginePatchErrorMsg();
  if (error.empty()) {
    D::Log("UnZip Process End !!!");
    EventPostManager::post("client_app_enginepatch_unzip_succ");
  } else {
    D::LogError("UnZip Failed!!!!!!!!!!!" + error);
    EventPostManager::post("client_app_enginepatch_unzip_fail", {{"error", error}});
  }
  end(*self, error.empty() ? Result::SuccUnzipEngine : Result::FailedUnzipEngine);
}

Routine PatchMgr::ConfirmEngineDownLoad() {
  if (auto& fix = hotfix<&PatchMgr::ConfirmEngineDownLoad>) return fix(this);
  return confirmEngineDownLoad(this);
}

void PatchMgr::UnZipPatch(const Bytes& archive) {
  if (auto& fix = hotfix<&PatchMgr::UnZipPatch>) return fix(this, archive);
  unpacking() = Thread([self = Ref<PatchMgr>(this), archive] {
    try {
      makeFolder(self->RUNTIME_PATCH_DIR);
      unpack(*self, archive);
      self->setEngineUnZipProcess(1);
    } catch (const std::exception& error) {
      self->setEnginePatchErrorMsg(*error.what() ? error.what() : "unknown");
    }
  });
}

void PatchMgr::CleanEnginePatch() {
  if (auto& fix = hotfix<&PatchMgr::CleanEnginePatch>) return fix(this);
  unpacking().join();  // it would put half an engine into use
  if (folderExists(RUNTIME_PATCH_DIR)) DeleteFileContent(RUNTIME_PATCH_DIR);
  Bootstrap::use_data_dir("", "");
}

// --- How far it is ---

uint32_t PatchMgr::GetCurrentTimestamp() {
  if (auto& fix = hotfix<&PatchMgr::GetCurrentTimestamp>) return fix(this);
  return ConvertToTimestamp(DateTime::localNow());
}

uint64_t PatchMgr::EngineTotalSize() {
  if (auto& fix = hotfix<&PatchMgr::EngineTotalSize>) return fix(this);
  return m_EngineTotalSize;
}

uint64_t PatchMgr::CurEngineDownloadSize() {
  if (auto& fix = hotfix<&PatchMgr::CurEngineDownloadSize>) return fix(this);
  return std::min(m_CurEngineDownloadSize, m_EngineTotalSize);
}

float PatchMgr::EngineDownloadProgress() {
  if (auto& fix = hotfix<&PatchMgr::EngineDownloadProgress>) return fix(this);
  const uint64_t total = EngineTotalSize();
  return total ? static_cast<float>(CurEngineDownloadSize()) / static_cast<float>(total) : 0;
}

float PatchMgr::EngineUnZipProcess() {
  if (auto& fix = hotfix<&PatchMgr::EngineUnZipProcess>) return fix(this);
  std::lock_guard lock(processLock);
  return __EngineUnZipProcess;
}
void PatchMgr::setEngineUnZipProcess(float progress) {
  if (auto& fix = hotfix<&PatchMgr::setEngineUnZipProcess>) return fix(this, progress);
  std::lock_guard lock(processLock);
  __EngineUnZipProcess = progress;
}

std::string PatchMgr::EnginePatchErrorMsg() {
  if (auto& fix = hotfix<&PatchMgr::EnginePatchErrorMsg>) return fix(this);
  std::lock_guard lock(unzipErrorLock);
  return m_enginePatchErrorMsg;
}
void PatchMgr::setEnginePatchErrorMsg(const std::string& message) {
  if (auto& fix = hotfix<&PatchMgr::setEnginePatchErrorMsg>) return fix(this, message);
  std::lock_guard lock(unzipErrorLock);
  m_enginePatchErrorMsg = message;
}

static const Enumeration statuses(
    "Kvrn.Engine.EnumEnginePatchStatus",
    constants<Status::None, Status::CheckEngineVersion, Status::DownloadEngine, Status::UnzipEngine,
              Status::Done>);
static const Enumeration results(
    "Kvrn.Engine.EnumEnginePatchResult",
    constants<Result::None, Result::Succeeded, Result::ConfirmDownload,
              Result::FailedDownloadEngineVersion, Result::FailedDownloadEngine,
              Result::FailedUnzipEngine, Result::SuccUnzipEngine, Result::NoMoreDiskSpace>);

void PatchMgr::describeEngine(Class<PatchMgr>& c) {
  using P = PatchMgr;
  c.fields<&P::EngineStatus, &P::EngineResult, &P::m_EnginPatchVersion, &P::m_EngineTotalSize,
           &P::m_CurEngineDownloadSize, &P::m_EngineDownloadRequest>();
  c.methods<&P::StartProccessEnginePatch, &P::DownloadRemoteEngineVersionCoroutine,
            &P::DownloadEnginePatch, &P::ConfirmEngineDownLoad, &P::CheckEngineEnd,
            &P::CleanEnginePatch, &P::UnZipPatch, &P::GetCurrentTimestamp>();
  c.property<&P::EngineTotalSize>();
  c.property<&P::CurEngineDownloadSize>();
  c.property<&P::EngineDownloadProgress>();
  c.property<&P::EngineUnZipProcess, &P::setEngineUnZipProcess>();
  c.property<&P::EnginePatchErrorMsg, &P::setEnginePatchErrorMsg>();
}

}  // namespace kvrn
