// Fetches what has been planned, and makes it the content that counts.
#include "core/client_version.h"
#include "core/logger.h"
#include "core/time/time_tracker.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/web/web_request.h"
#include "launch/patch/checksum_file.h"
#include "launch/patch/patch_mgr.h"
#include "platform/event_post_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {

PatchFile::PatchFile(std::unique_ptr<File> opened) : file(std::move(opened)) {}
PatchFile::~PatchFile() = default;
void PatchFile::describe(Class<PatchFile>& c) {
  c.name("Kvrn.Engine.PatchMgr.PatchFile").base<Object>();
}

// --- Packages ---

Routine PatchMgr::DownloadPatchCoroutine(Component* host) {
  if (auto& fix = hotfix<&PatchMgr::DownloadPatchCoroutine>) return fix(this, host);
  return [](Ref<PatchMgr> self) -> Routine {
    trace("DownloadPatchCoroutine begin");
    self->m_DownloadedSize = 0;
    auto refuse = [&](const std::string& line) {
      D::Log(line);
      self->m_Error = true;
    };
    const auto packages = self->m_NeedDownloadPackage2FileInfo;
    for (auto& [name, files] : packages) {
      const bool isPatch = name.starts_with("patch-");
      if (!isPatch && !name.starts_with("release-")) {
        co_return refuse("download key illegal:" + name);
      }
      Routine fetching =
          self->fetch({name, isPatch, false, self->m_NeedDownloadPackageSize[name], files});
      co_await fetching;
      if (self->m_Error) co_return;
    }

    if (self->m_NeedDownloadCode) {
      D::Log("need to download code bytes");
      const std::string& path = self->CODE_BUNDLE_PATH;
      const bool isPatch = self->m_RemotePatchedChecksumInfo.count(path);
      if (!isPatch && !self->m_RemoteChecksumInfo.count(path)) {
        co_return refuse("remote client check sum not contain code bytes");
      }
      const CheckSumData& file = self->m_RemoteFinalChecksumInfo[path];
      Routine fetching = self->fetch(
          {path.substr(path.rfind('/') + 1), isPatch, true, file.filesize, {{file, 0}}});
      co_await fetching;
      if (self->m_Error) co_return;
    }
    trace("DownloadPatchCoroutine end");
  }(this);
}

Routine PatchMgr::fetch(Package package) {
  return [](Ref<PatchMgr> self, Package package) -> Routine {
    const std::string what = package.isCode ? "code" : "resource";
    self->m_CurrentDownloadSize = package.size;
    const bool isPatch = package.isPatch;
    const std::string url = isPatch ? self->GetRemotePatchBaseURL() : self->GetRemoteGameBaseURL();
    const std::string backupUrl =
        isPatch ? self->GetBackupRemotePatchBaseURL() : self->GetBackupRemoteGameBaseURL();
    co_await self->DownloadFile(url + package.name, backupUrl + package.name, package.size);
    if (self->m_Error) co_return;
    const Ref<WebRequest> request = std::exchange(self->m_WWW, nullptr);
    const Bytes& bytes = request->bytes();
    self->m_Error = true;  // until all is there
    if (bytes.size() != static_cast<size_t>(package.size)) {
      co_return D::Log("download " + what + " file size not equal to expect size");
    }

    for (auto& [file, offset] : package.files) {
      CheckSumData found;
      self->CalculateChecksum(bytes, offset, file.filesize, found.checksum1, found.checksum2);
      if (!found.hasSameContent(file)) {
        co_return D::Log("download " + what + " file check sum not equal to expect value");
      }
      const std::string path = self->LOCAL_PATCH_DIR + file.filename;
      for (int attempt = 1; !self->writeUnfinished(path, bytes, offset, file.filesize); ++attempt) {
        D::LogErrorFormat("write file fail, wait 0.5 second: {0}", path);
        co_await seconds(0.5f);
        if (attempt < 4) continue;
        D::LogError(package.isCode ? "write code patch file failed!"
                                   : "write res patch file failed!");
        if (!package.isCode) EventPostManager::post("client_app_write_patchfile_fail_finally");
        co_return;
      }
    }
    self->m_Error = false;
    self->m_DownloadedSize += self->m_CurrentDownloadSize;
  }(this, std::move(package));
}

Routine PatchMgr::DownloadFile(const std::string& url, const std::string& backupUrl, int32_t size) {
  if (auto& fix = hotfix<&PatchMgr::DownloadFile>) return fix(this, url, backupUrl, size);
  return [](Ref<PatchMgr> self, std::string url, std::string backupUrl, int32_t size) -> Routine {
    for (int attempt = 1; attempt <= 4; ++attempt) {
      const bool isLast = attempt == 4;
      const std::string& address = isLast ? backupUrl : url;
      auto request = make<WebRequest>("GET", address);
      request->secureOnly = true;
      if (size > 0) request->largestBody = size;
      self->m_WWW = request;
      request->send();

      float elapsed = 0, untold = 0;
      auto post = [&](const std::string& event, const char* key, const std::string& value) {
        EventPostManager::post("client_app_checkpatch_download_file_" + event,
                               {{"StartupTime", TimeTracker::GetStartupSecondsString()},
                                {"url", address},
                                {key, value}});
      };
      auto speed = [&] {
        const float kilobytes = static_cast<float>(request->received()) / 1024;
        return formatText("{0:0.000} kb/s", {elapsed > 0 ? kilobytes / elapsed : 0.f});
      };
      while (!request->isDone()) {
        co_await nextFrame();
        elapsed += engine::clock().frameTime();
        untold += engine::clock().frameTime();
        if (untold < 0.5f) continue;
        untold -= 0.5f;
        post("detail", "speed", speed());
      }

      if (request->succeeded()) {
        D::Log((isLast ? "download file url2:" : "success download file url:") + address);
        co_return post("success", "speed", speed());
      }
      if (isLast) D::Log("failed download file:" + address);
      post("failed", "error", request->errorText());
      if (!isLast) co_await seconds(0.5f);
    }
    self->m_WWW = nullptr;
    self->m_Error = true;
  }(this, url, backupUrl, size);
}

// --- Files ---

bool PatchMgr::writeUnfinished(const std::string& path, const Bytes& bytes, int32_t start,
                               int32_t count) {
  return forgetVersion() && WriteAllBytes(path, bytes, start, count);
}

// A game that runs goes on with the content that it knows.
void PatchMgr::putAside(const std::string& path) {
  if (!path.starts_with(LOCAL_PATCH_DIR)) return;
  const std::string name = path.substr(LOCAL_PATCH_DIR.size());
  if (GetFilePatchStatus(name) != EnumFilePatchStatus::Patched) return;
  auto& routes =
      dynamic_cast<AssetBundleRoute&>(ResourceManagerAssetBundle::Instance().RouteData());
  uint64_t offset = 0;
  if (routes.LookupAssetBundlePath(name, offset) != path) return;  // an earlier update did it
  const std::string aside = folders.persistentData + "/" + kReplaced + "/" + name;
  CreateDirIfNotExist(aside.substr(0, aside.rfind('/')));
  moveFile(path, aside);
  routes.SetPatchRoute(name, aside);
}

bool PatchMgr::WriteAllBytes(const std::string& path, const Bytes& bytes) {
  if (auto& fix =
          hotfix<overload<bool(const std::string&, const Bytes&)>(&PatchMgr::WriteAllBytes)>) {
    return fix(this, path, bytes);
  }
  D::Log("begin write file to path:" + path);
  return WriteAllBytes(path, bytes, 0, static_cast<int32_t>(bytes.size()));
}

// The old file stays until the new one is whole.
bool PatchMgr::WriteAllBytes(const std::string& path, const Bytes& bytes, int32_t start,
                             int32_t count) {
  if (auto& fix = hotfix<overload<bool(const std::string&, const Bytes&, int32_t, int32_t)>(
          &PatchMgr::WriteAllBytes)>) {
    return fix(this, path, bytes, start, count);
  }
  const std::string fresh = path + ".new";
  try {
    const ByteView content = partOf(bytes, start, count);
    ownPath(path);
    CreateDirIfNotExist(path.substr(0, path.rfind('/')));
    deleteFile(fresh);
    Ref<PatchFile> opened = CreateOrOpenFile(fresh);
    if (!opened) return false;
    opened->file->write(content);
    opened->file->flush();
    opened->file->close();
    if (fileExists(path)) {
      D::LogFormat("Delete exists file: {0}", path);
      putAside(path);
    }
    moveFile(fresh, path);
    SetFileNoBackup(path);
    return true;
  } catch (...) {
    D::LogException(Failure::current());
    D::guarded([&] { deleteFile(fresh); });
    return false;
  }
}

Ref<PatchFile> PatchMgr::CreateOrOpenFile(const std::string& path) {
  if (auto& fix = hotfix<&PatchMgr::CreateOrOpenFile>) return fix(this, path);
  try {
    return make<PatchFile>(std::make_unique<File>(path, FileMode::Exclusive));
  } catch (const FileError& error) {
    D::LogErrorFormat("WriteAllBytes: Create File Fail: {0}.{1}", "FileError", error.what());
    EventPostManager::post("client_app_write_patchfile_fail_on_create",
                           {{"ExceptionType", "FileError"}, {"Message", error.what()}});
    return nullptr;
  }
}

void PatchMgr::CreateDirIfNotExist(const std::string& path) {
  if (auto& fix = hotfix<&PatchMgr::CreateDirIfNotExist>) return fix(this, path);
  if (folderExists(path)) return;
  D::Log("CreateDirIfNotExist:" + path);
  makeFolder(path);
}

void PatchMgr::SetFileNoBackup(const std::string& path) {
  if (auto& fix = hotfix<&PatchMgr::SetFileNoBackup>) return fix(this, path);
}

// --- The end of an update ---

void PatchMgr::UpdateVersion() {
  if (auto& fix = hotfix<&PatchMgr::UpdateVersion>) return fix(this);
  trace("UpdateVersion begin");
  // All that the new content changes in the installed one.
  std::vector<CheckSumData> records;
  for (auto& [name, file] : m_RemoteFinalChecksumInfo) {
    auto installed = m_LocalChecksumInfo.find(name);
    if (installed == m_LocalChecksumInfo.end() || !installed->second.hasSameContent(file)) {
      records.push_back(file);
    }
  }
  for (auto& [name, file] : m_LocalChecksumInfo) {
    if (!m_RemoteFinalChecksumInfo.count(name)) records.push_back(CheckSumData::deleted(name));
  }

  const std::string version =
      std::to_string(m_RemoteGameVersion) + "p" + std::to_string(m_RemotePatchVersion);
  // The version comes last: it makes the rest count.
  const std::pair<std::string, Bytes> files[] = {
      {LOCAL_PATCH_DIR + CHECKSUM_FILENAME, writeChecksumFile(records)},
      {applicationFile_, ByteView(CClientVersion::VersionInfo()).copy()},
      {versionFile_, ByteView(version).copy()}};
  for (auto& [path, content] : files) {
    if (writeUnfinished(path, content, 0, static_cast<int32_t>(content.size()))) continue;
    m_Error = true;
    return;
  }
  D::Log("patch version file content:" + version);
  m_LocalGameVersion = m_RemoteGameVersion;
  m_LocalPatchVersion = m_RemotePatchVersion;
  trace("UpdateVersion end");
}

void PatchMgr::describeDownload(Class<PatchMgr>& c) {
  c.fields<&PatchMgr::m_CurrentDownloadSize, &PatchMgr::m_DownloadedSize>();
  c.methods<&PatchMgr::DownloadPatchCoroutine, &PatchMgr::DownloadFile>();
  c.method<overload<bool(const std::string&, const Bytes&)>(&PatchMgr::WriteAllBytes)>();
  c.method<overload<bool(const std::string&, const Bytes&, int32_t, int32_t)>(
      &PatchMgr::WriteAllBytes)>();
  c.methods<&PatchMgr::CreateOrOpenFile, &PatchMgr::CreateDirIfNotExist, &PatchMgr::SetFileNoBackup,
            &PatchMgr::UpdateVersion>();
}

}  // namespace kvrn
