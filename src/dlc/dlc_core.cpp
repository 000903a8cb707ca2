/*
 * Answers where packages lie, whether they are in use and which version the content has, and
 * offers file operations for the scripts. The folder methods build on one another, from
 * BasePersistentDataPath up to contentFolder and downloadFolder. The switch and the content
 * version are found out on first use and then kept in memory, until their setters replace them.
 * The file operations run inside D::guarded, so a caller isn't told whether the work was done.
 */
#include "dlc/dlc_core.h"

#include "core/client_version.h"
#include "core/logger.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/web/web_request.h"

namespace kvrn {

namespace {

constexpr float kLongestRead = 8;  // seconds
// With another key the stored version wouldn't be found, and storedVersion() would start from
// g_VersionInfo.
constexpr char kVersionKey[] = "__TINKER__GAMERESVER__";

// -1 as long as nobody has asked.
int32_t mDlcSwitch = -1;

// The text of a switch file when the application brings all of its content along.
constexpr std::string_view kWholePackage = "WholePackage";

// The stored version, unless the application's own is higher: stored 120 with code version 150
// gives 150, while stored 160 stays. If either text is no number, the stored one stands. Nothing
// is written back.
std::string storedVersion() {
  std::string stored = settings().getText(kVersionKey, CClientVersion::g_VersionInfo);
  const auto code = parseInteger(CClientVersion::g_CodeVersionInfo), version = parseInteger(stored);
  return code && version && *version < *code ? CClientVersion::g_CodeVersionInfo : stored;
}

// Whether moving or copying there would destroy the source.
bool holds(const std::string& folder, const std::string& path) {
  // Compares text only. The added slash keeps "data/dlc" from holding "data/dlc2".
  return path == folder || path.starts_with(folder + "/");
}

std::string folderOf(const std::string& path) { return path.substr(0, path.rfind('/')); }

}  // namespace

bool DLCCore::dlcSwitch() {
  // The file is read on the first call, and again after setDlcSwitch(-1).
  if (mDlcSwitch == -1) {
    const std::string assets = BaseStreamingAssetsPath(), base = BasePersistentDataPath();
    const std::string content = _LoadPersistOrStreamingAssetsFile(assets + "/" + dlcVerFileName);
    // Only the exact text turns packages off. A file that can't be read gives "" and so leaves
    // them on.
    mDlcSwitch = content != kWholePackage;
    if (assets.empty() || base.empty() || PlatformStr().empty()) {
      D::LogError("dlc===init error=== " + assets + "  " + base + "  " + PlatformStr());
    }
    D::LogFormat(
        "dlc===dlcSwitch=== content：{0}  mDlcSwitch:{1} USING_ASYNC_OPTI:{2} FORCE_CLOSE_DLC:{3}",
        content, mDlcSwitch, DLCMgr::USING_ASYNC_OPTI, FORCE_CLOSE_DLC);
  }
  // FORCE_CLOSE_DLC isn't part of the kept value, so a change to it counts from the next call.
  return mDlcSwitch != 0 && !FORCE_CLOSE_DLC;
}

void DLCCore::setDlcSwitch(int32_t value) { mDlcSwitch = value; }

std::string DLCCore::BasePersistentDataPath() {
  return PlatformStr() == "win32" ? folders.streamingAssets + "/LocalData" : folders.persistentData;
}

std::string DLCCore::BaseStreamingAssetsPath() { return folders.streamingAssets; }

std::string DLCCore::PlatformStr() { return Device::platform; }

std::string DLCCore::tinkerDLCFullDir() { return BasePersistentDataPath() + "/" + dlcRootDir; }

std::string DLCCore::tinkerDLCTempFullDir() { return BasePersistentDataPath() + "/DLCTemp"; }

// Names become parts of folder paths, and one with a slash could point into another package's
// folder.
bool DLCCore::isPackageName(const std::string& dlcName) {
  if (isInnerName(dlcName) && !contains(dlcName, "/")) return true;
  D::LogError("dlc===this is no name of a package: " + dlcName);
  return false;
}

// The resources look for bundles by lower-case names.
std::string DLCCore::contentFolder(const std::string& dlcName) {
  // "Hero" lies in assetbundles/hero, while downloadFolder() keeps the case and gives
  // DLCTemp/Hero. Names that differ only in case share the content folder.
  return tinkerDLCFullDir() + "/" + Zolo_commonDir + "/" + lowerInvariant(dlcName);
}

std::string DLCCore::downloadFolder(const std::string& dlcName) {
  return tinkerDLCTempFullDir() + "/" + dlcName;
}

std::string DLCCore::App_CodeVersionInfo() { return CClientVersion::g_CodeVersionInfo; }

bool DLCCore::IsPublic() {
  const std::string& channel = CClientVersion::g_ChannelInfo;
  return channel == "aws_publish" || channel == "aws_pre_publish";
}

bool DLCCore::CheckNetwork() { return Device::reachability != Reachability::None; }

// What isn't a plain file on disk is read through a web request, which blocks the caller for up to
// kLongestRead. A timeout, an error and an empty file all give "".
std::string DLCCore::_LoadPersistOrStreamingAssetsFile(const std::string& path) {
  if (fileExists(path)) return readText(path);
  auto request = WebRequest::get(path);
  if (!request->waitBlocking(kLongestRead)) {
    D::LogError("dlc===_LoadPersistOrStreamingAssetsFile 超时");
    return "";
  }
  if (request->networkError() || request->httpError()) {
    D::Log(request->errorText());
    return "";
  }
  return request->text();
}

std::string DLCCore::resSvnVersion() {
  if (!m_ResSvnVersion) m_ResSvnVersion = storedVersion();
  return *m_ResSvnVersion;
}

// Takes any text, even a version below the application's; storedVersion() raises such a one at the
// next start.
void DLCCore::setResSvnVersion(const std::string& version) {
  m_ResSvnVersion = version;
  settings().set(kVersionKey, version);
  settings().save();
}

int32_t DLCCore::curSvnVersion() {
  if (auto version = parseInteger(resSvnVersion())) return *version;
  throw FormatError("the resource version is no number: " + resSvnVersion());
}

void DLCCore::_MoveDirectory(const std::string& sourceDirPath, const std::string& destDirPath) {
  D::guarded([&] {
    // Has to come before the deletion, or a missing source would cost the destination its content.
    if (!folderExists(sourceDirPath)) return;
    // Deleting the destination would take a source inside it along.
    if (holds(destDirPath, sourceDirPath)) throw FileError(destDirPath + " holds the source");
    // The result isn't used; the call stands here so that an exception from it comes before
    // anything is deleted.
    ownPath(sourceDirPath);
    // The old destination is replaced, not merged.
    deleteFolder(ownPath(destDirPath));
    makeFolder(folderOf(destDirPath));
    moveFile(sourceDirPath, destDirPath);
  });
}

void DLCCore::_CopyDirectory(const std::string& sourceDirPath, const std::string& destDirPath) {
  D::guarded([&] {
    if (!folderExists(sourceDirPath)) return;
    // Listed before the destination is made, so that a destination inside the source isn't copied
    // into itself.
    const auto inner = listFolders(sourceDirPath, true), files = listFiles(sourceDirPath, true);
    auto target = [&](const std::string& path) {
      // Swaps the front of the path: from "a" to "b", "a/x/y.txt" becomes "b/x/y.txt".
      return destDirPath + path.substr(sourceDirPath.size());
    };
    makeFolder(ownPath(destDirPath));
    // Folders come first, so that files find theirs and empty ones are copied too. Other files
    // already in the destination stay.
    for (auto& folder : inner) makeFolder(target(folder));
    for (auto& file : files) copyFile(file, target(file));
  });
}

void DLCCore::_DeleteExistDirectory(const std::string& path) {
  D::guarded([&] { deleteFolder(ownPath(path)); });
}

void DLCCore::_CreateDirectoryIfNotExist(const std::string& path) {
  D::guarded([&] { makeFolder(path); });
}

void DLCCore::_MoveFile(const std::string& sourceFilePath, const std::string& destFilePath) {
  D::guarded([&] {
    if (!fileExists(sourceFilePath)) return;
    makeFolder(folderOf(ownPath(destFilePath)));
    moveFile(ownPath(sourceFilePath), destFilePath);
  });
}

void DLCCore::_CopyFile(const std::string& sourceFilePath, const std::string& destFilePath) {
  D::guarded([&] {
    if (!fileExists(sourceFilePath)) return;
    // Only the destination passes through ownPath, as the source is just read.
    makeFolder(folderOf(ownPath(destFilePath)));
    copyFile(sourceFilePath, destFilePath);
  });
}

void DLCCore::_DeleteExistFile(const std::string& path) {
  D::guarded([&] { deleteFile(ownPath(path)); });
}

void DLCCore::describe(Class<DLCCore>& c) {
  c.name("DLCCore");
  c.fields<&DLCCore::FORCE_CLOSE_DLC, &DLCCore::MAX_TRY_TIMES, &DLCCore::startVer,
           &DLCCore::USE_FORCE_CANCEL_DOWNLOAD, &DLCCore::USE_CHECK_AB_FILE_LIST,
           &DLCCore::isReverseUrl, &DLCCore::downLoadStatisticsCb, &DLCCore::isDevelopMode,
           &DLCCore::DLC_LIST_FILE_NAME, &DLCCore::Zolo_commonDir, &DLCCore::dlcPatchJsonName,
           &DLCCore::dlcRootDir, &DLCCore::dlcVerFileName, &DLCCore::dlcPackagesDirName,
           &DLCCore::localDLCVerFileName, &DLCCore::DLCFileListName>();
  c.property<&DLCCore::dlcSwitch, &DLCCore::setDlcSwitch>();
  c.property<&DLCCore::BasePersistentDataPath>();
  c.property<&DLCCore::BaseStreamingAssetsPath>();
  c.property<&DLCCore::PlatformStr>();
  c.property<&DLCCore::tinkerDLCFullDir>();
  c.property<&DLCCore::tinkerDLCTempFullDir>();
  c.property<&DLCCore::App_CodeVersionInfo>();
  c.property<&DLCCore::resSvnVersion, &DLCCore::setResSvnVersion>();
  c.property<&DLCCore::curSvnVersion>();
  c.methods<&DLCCore::IsPublic, &DLCCore::CheckNetwork, &DLCCore::_LoadPersistOrStreamingAssetsFile,
            &DLCCore::_MoveDirectory, &DLCCore::_CopyDirectory, &DLCCore::_DeleteExistDirectory,
            &DLCCore::_CreateDirectoryIfNotExist, &DLCCore::_MoveFile, &DLCCore::_CopyFile,
            &DLCCore::_DeleteExistFile>();
  // The other topics of the class add their own members through these calls.
  describeState(c);
  describeVersions(c);
  describePatches(c);
  describeDownload(c);
  describeRequests(c);
}

}  // namespace kvrn
