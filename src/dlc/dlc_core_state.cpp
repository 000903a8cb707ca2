/*
 * Holds the record of the installed packages and decides from it whether a package may be used.
 * The record is read from the state file at first need, changed in memory and written back as
 * text. Its mutex is recursive because the methods here call each other while they hold it.
 * CheckValid first compares the files with the package's list, which may clear the package, and
 * only then reads the versions. Clearings are stamped from moment_, so that work begun earlier can
 * learn of them through wasCleared.
 */
#include <algorithm>

#include "dlc/dlc_core.h"
#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"

namespace kvrn {

namespace {

using Guard = std::lock_guard<std::recursive_mutex>;

// Packages whose files were looked for in this run.
std::map<std::string, bool> checkABMap;

std::string stateFile() { return DLCCore::tinkerDLCFullDir() + "/" + DLCCore::localDLCVerFileName; }

std::string listFile(const std::string& dlcName) {
  return DLCCore::tinkerDLCFullDir() + "/" +
         formatText(DLCCore::DLCFileListName, {FormatArgument(dlcName)});
}

void removeFolder(const std::string& path, const char* line) {
  if (!folderExists(path)) return;
  D::guarded([&] { deleteFolder(path); });
  D::Log(line + path);
}

}  // namespace

// --- The state file ---

const Ref<DLCVerInfo>& DLCCore::state() {
  // While there is no record, each call looks at the disk again. A missing, empty or unreadable
  // file leaves the result null, and callers have to expect that.
  if (mLocalDLCVer) return mLocalDLCVer;
  const std::string path = stateFile();
  const bool isThere = fileExists(path);
  D::LogFormat("dlc===localDLCVer: {0}  File.Exists：{1}", path, isThere);
  try {
    const std::string text = isThere ? readText(path) : "";
    if (!text.empty()) mLocalDLCVer = DLCVerInfo::read(text);
  } catch (const std::exception& error) {
    D::LogError("dlc===localDLCVer " + path + " error：" + error.what());
  }
  return mLocalDLCVer;
}

Ref<DLCVerInfo> DLCCore::localDLCVer() {
  Guard lock(DLCVerInfoLockObj);
  return state();
}

void DLCCore::setLocalDLCVer(const Ref<DLCVerInfo>& info) { mLocalDLCVer = info; }

bool DLCCore::SaveLocalDLCVer(const std::string& specifiedDir) {
  Guard lock(DLCVerInfoLockObj);
  if (!state()) return false;
  // The text is kept apart from the record, so writeState can write it without reading the record
  // again.
  stateText_ = state()->text();
  return writeState(specifiedDir.empty() ? tinkerDLCFullDir() : specifiedDir);
}

bool DLCCore::writeState(const std::string& folder) {
  Guard lock(DLCVerInfoLockObj);
  // clearAll empties the text, so a write that comes after it doesn't bring the deleted state file
  // back.
  if (stateText_.empty()) return false;
  try {
    const std::string path = folder + "/" + localDLCVerFileName;
    makeFolder(folder);
    replaceFile(path, stateText_);
    D::Log("dlc===SaveLocalDLCVer ok：" + path + " \n " + stateText_);
    return true;
  } catch (const std::exception& error) {
    D::LogError(std::string("dlc===SaveLocalDLCVer failed: ") + error.what());
    return false;
  }
}

// Null stands for no state, no map, an unknown name or an entry that is itself null. It takes no
// lock; the callers here hold DLCVerInfoLockObj.
DLCVerItem* DLCCore::entryOf(const std::string& dlcName) {
  const auto& info = state();
  if (!info || info->lacksMap) return nullptr;
  auto found = info->dlcMap.find(dlcName);
  return found == info->dlcMap.end() ? nullptr : found->second.get();
}

DLCVerItem& DLCCore::entryFor(const std::string& dlcName) {
  // With no usable state this deletes content and unfinished downloads as well. A caller who wants
  // to keep them has to make the state first, as _UpdateLocalDLCVer does.
  if (!state() || state()->lacksMap) {
    clearAll();
    mLocalDLCVer = make<DLCVerInfo>();
  }
  auto& entry = mLocalDLCVer->dlcMap[dlcName];
  if (!entry) entry = make<DLCVerItem>();
  return *entry;
}

// --- The files of a package ---

bool DLCCore::SaveABFileList(const std::string& dlcName) {
  if (!USE_CHECK_AB_FILE_LIST) return true;
  if (!isPackageName(dlcName)) return false;
  const std::string folder = contentFolder(dlcName);
  try {
    if (!folderExists(folder)) {
      D::LogError("dlc===SaveABFileList failed: " + folder + " 不存在！");
      return false;
    }
    std::string lines;
    // One path per line, as CheckDLCABFilelist reads them back. An empty folder gives an empty
    // list, which later passes as complete.
    for (auto& path : listFiles(folder, true)) lines += path + "\n";
    replaceFile(listFile(dlcName), lines);
    D::Log("dlc===SaveABFileList ok：" + folder);
    return true;
  } catch (const std::exception& error) {
    D::LogError(std::string("dlc===SaveABFileList exception: ") + error.what());
    return false;
  }
}

bool DLCCore::isWholeFile(const std::string& path) {
  // A bundle has to open as a zip archive, so a damaged one can count as lost although the file
  // exists. For other files it is enough to be there.
  if (!path.ends_with(".assetbundle")) return fileExists(path);
  try {
    ZipArchive::openFile(path);
    return true;
  } catch (const ZipError&) {
    return false;
  }
}

void DLCCore::noteDamaged(const std::string& path) {
  if (!fileExists(path) || !state()) return;
  for (auto& [name, item] : state()->dlcMap) {
    // The slash keeps a folder from matching another one whose path merely begins with the same
    // letters.
    if (!path.starts_with(contentFolder(name) + "/")) continue;
    D::LogWarning("dlc===a bundle is damaged, the next start clears its package: " + path);
    // Only the list goes now. CheckDLCABFilelist treats a package without a list as broken and
    // clears it, at the latest in the next run if it has already looked in this one.
    D::guarded([&] { deleteFile(listFile(name)); });
  }
}

void DLCCore::CheckDLCABFilelist(const std::string& dlcName) {
  if (!USE_CHECK_AB_FILE_LIST || !isPackageName(dlcName)) return;
  // emplace reports false for a name that is already there, so the costly opening of files happens
  // once per package and run.
  if (!checkABMap.emplace(dlcName, true).second) return;
  Guard lock(DLCVerInfoLockObj);
  try {
    if (fileExists(listFile(dlcName))) {
      const auto paths = readLines(listFile(dlcName));
      auto missing = std::find_if_not(paths.begin(), paths.end(), isWholeFile);
      // This is the only way past the clearing below: the list exists and its files are whole. A
      // missing list, a lost file or an exception all go on to clearOne.
      if (missing == paths.end()) return;
      D::LogWarning("dlc===CheckDLCABFilelist " + *missing + "文件丢失！");
    }
  } catch (const std::exception& error) {
    D::LogError("dlc===CheckDLCABFilelist " + dlcName + " Exception：" + error.what());
  }
  // A first download that was broken off goes on where it was.
  clearOne(dlcName, GetCurVer(dlcName) <= startVer);
}

void DLCCore::ClearOneDLC(const std::string& dlcName) {
  if (isPackageName(dlcName)) clearOne(dlcName, false);
}

// keepDownload spares only the folder of unfinished downloads; the record and the content go in
// either case. A state without a map can't be cleared by name, so everything goes.
void DLCCore::clearOne(const std::string& dlcName, bool keepDownload) {
  Guard lock(DLCVerInfoLockObj);
  D::Log("dlc=========调用清理接口：ClearOneDLC===========");
  const auto& info = state();
  if (info && info->lacksMap) return clearAll();

  // Before the first package is whole there is no record, but files that take room.
  clearedAt_[lowerInvariant(dlcName)] = lastClearedAt_ = ++moment_;
  // The required version goes with the entry, so CheckValid answers NoExist until the name is
  // recorded again.
  if (info && info->dlcMap.erase(dlcName) > 0) {
    D::Log("dlc===delete one form localDLCVerFile : " + dlcName);
    SaveLocalDLCVer("");
  }
  removeFolder(contentFolder(dlcName), "dlc===delete one res : ");
  if (!keepDownload) removeFolder(downloadFolder(dlcName), "dlc===delete one tmp: ");
}

void DLCCore::ClearAllDLC() { clearAll(); }

void DLCCore::clearAll() {
  Guard lock(DLCVerInfoLockObj);
  D::Log("dlc=========调用清理接口：ClearAllDLCRes===========");
  allClearedAt_ = lastClearedAt_ = ++moment_;
  removeFolder(tinkerDLCFullDir() + "/" + Zolo_commonDir, "dlc===delete: ");
  // The lock stays held until the state file is deleted, because with the record null the next
  // state() would read that file again.
  mLocalDLCVer = nullptr;
  stateText_.clear();
  if (fileExists(stateFile())) {
    D::guarded([] { deleteFile(stateFile()); });
    D::Log("dlc===delete: " + stateFile());
  }
  removeFolder(tinkerDLCTempFullDir(), "dlc===delete: ");
}

bool DLCCore::wasCleared(const std::string& dlcName, uint64_t since) {
  // Whoever asks in every frame doesn't wait while a worker puts files into their places.
  if (lastClearedAt_ <= since) return false;
  Guard lock(DLCVerInfoLockObj);
  // With since at 7, a clearing stamped 9 counts and one stamped 6 doesn't. Names are compared in
  // lower case, as clearOne stores them.
  auto found = clearedAt_.find(lowerInvariant(dlcName));
  return allClearedAt_ > since || (found != clearedAt_.end() && found->second > since);
}

// --- Whether it may be used ---

int32_t DLCCore::GetCurVer(const std::string& dlcName) {
  Guard lock(DLCVerInfoLockObj);
  if (const DLCVerItem* entry = entryOf(dlcName)) return entry->v;
  // entryOf gives null both for an unknown name and for a null entry. Only the latter is an error;
  // both end in startVer, which stands for nothing installed.
  if (state() && state()->dlcMap.contains(dlcName)) {
    D::LogError("dlc===GetCurVer dlcVerItem is null.");
  }
  return startVer;
}

// Answers 0 when no requirement is known and -1 when the record contradicts itself. CheckValid
// turns the first into NoExist, and the second into a clearing and Error.
int32_t DLCCore::_GetRequireDLCVer(const std::string& dlcName) {
  Guard lock(DLCVerInfoLockObj);
  const auto& info = state();
  if (!info) {
    D::Log("dlc===_GetRequireDLCVer: localDLCVer is null!!!");
    return 0;
  }
  if (info->lacksMap) {
    D::LogError("dlc===_GetRequireDLCVer: localDLCVer.dlcMap is null!!!");
    return -1;
  }
  if (!info->dlcMap.contains(dlcName)) {
    D::Log("dlc===_GetRequireDLCVer: localDLCVer.dlcMap has no " + dlcName + "!!!");
    return 0;
  }
  const DLCVerItem* entry = entryOf(dlcName);
  if (!entry) {
    D::LogError("dlc===_GetRequireDLCVer: localDLCVer.dlcMap[" + dlcName + "] is null!!!");
    return 0;
  }
  // An installed version above the required one, such as v 7 with require_v 5, can't be brought up
  // to date by a download, so the record counts as broken.
  if (entry->require_v < entry->v) {
    D::LogErrorFormat("dlc===_GetRequireDLCVer error: {0}版本错乱 {1} {2}!!!", dlcName, entry->v,
                      entry->require_v);
    return -1;
  }
  return entry->require_v;
}

DLC_CheckValid_Result DLCCore::CheckValid(const std::string& dlcName) {
  D::LogFormat("dlc=========调用检查有效性的接口： {0}===========isReverseUrl:{1}", dlcName,
               isReverseUrl);
  if (!dlcSwitch()) return DLC_CheckValid_Result::Valid;
  if (!isPackageName(dlcName)) return DLC_CheckValid_Result::NoExist;
  // Has to come before the versions are read, since it may erase the entry they are taken from.
  CheckDLCABFilelist(dlcName);

  const int32_t required = _GetRequireDLCVer(dlcName);
  if (required == 0) {
    D::Log("dlc===CheckValid===" + dlcName + "资源不存在，可能被清理掉了");
    return DLC_CheckValid_Result::NoExist;
  }
  if (required < 0) {
    D::LogError("dlc===CheckValid===出现错误，已自动清理相关文件，请重新下载");
    clearOne(dlcName, false);
    return DLC_CheckValid_Result::Error;
  }
  const int32_t current = GetCurVer(dlcName);
  if (current <= startVer) {
    D::Log("dlc===CheckValid===本地未下载" + dlcName);
    return DLC_CheckValid_Result::NoExist;
  }
  // For versions above startVer, v 5 with require_v 5 is Valid and v 5 with require_v 7 is TooOld.
  // A larger v was already answered with -1 above.
  return current == required ? DLC_CheckValid_Result::Valid : DLC_CheckValid_Result::TooOld;
}

void DLCCore::describeState(Class<DLCCore>& c) {
  c.property<&DLCCore::localDLCVer, &DLCCore::setLocalDLCVer>();
  c.methods<&DLCCore::SaveLocalDLCVer, &DLCCore::SaveABFileList, &DLCCore::CheckDLCABFilelist,
            &DLCCore::ClearOneDLC, &DLCCore::ClearAllDLC, &DLCCore::GetCurVer,
            &DLCCore::_GetRequireDLCVer, &DLCCore::CheckValid>();
}

}  // namespace kvrn
