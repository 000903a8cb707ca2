/*
 * Reads files from one open zip pack, and puts downloaded patches into the folder of their
 * package. Reading shares a single archive: opening a pack replaces it, and lookups without one
 * find nothing. Patching takes two calls on the same thread, first core_ApplyPatch, which unpacks
 * and checks, then core_SaveFilePackPatch, which moves the files. The folder and the package's
 * name pass between them in a variable of that thread.
 */
#include "dlc/core_lib.h"

#include "core/logger.h"
#include "dlc/dlc_core.h"
#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"

namespace kvrn {

namespace {

// None stands for the device's own folders.
std::string installedFolder, laterFolder;
std::unique_ptr<ZipArchive> openPack;

// What a thread has unpacked, until it is saved.
struct Unpacked {
  std::string folder, dlcName;
};
// One for each thread, so patches on different threads don't mix. It also means that a save on
// another thread than the unpacking finds nothing.
thread_local Unpacked unpacked;

bool open(const std::string& folder) {
  // The old pack goes first, so after a failed opening no pack is open, not the previous one.
  openPack.reset();
  const std::string path =
      folder + "/" + CoreFilePack::GetPackFileName(CoreFilePack::PackNameList.at(0));
  if (fileExists(path)) D::guarded([&] { openPack = ZipArchive::openFile(path); });
  return openPack != nullptr;
}

// Compares whole names exactly, capitals included. The index is what the archive's read takes.
std::optional<size_t> find(const std::string& name) {
  if (!openPack) return {};
  const auto& entries = openPack->entries();
  for (size_t i = 0; i < entries.size(); ++i) {
    if (entries[i].name == name) return i;
  }
  return {};
}

}  // namespace

void CoreLib::core_Init() { core_CloseFilePack(); }

void CoreLib::core_Destroy() { core_CloseFilePack(); }

void CoreLib::core_SetAppPath(const std::string& appDataPath,
                              const std::string& appPersistentPath) {
  installedFolder = appDataPath;
  laterFolder = appPersistentPath;
}

bool CoreLib::core_OpenFilePack2Patch(const std::string& packDir) {
  return open((laterFolder.empty() ? folders.persistentData : laterFolder) + "/" + packDir);
}

bool CoreLib::core_OpenFilePack2Game(const std::string& packDir) {
  return open((installedFolder.empty() ? folders.streamingAssets : installedFolder) + "/" +
              packDir);
}

void CoreLib::core_CloseFilePack() { openPack.reset(); }

bool CoreLib::core_ExistFileInPack(const std::string& relPath) { return find(relPath).has_value(); }

Bytes CoreLib::core_ReadFileContentInPack(const std::string& path) {
  const auto entry = find(path);
  // A missing file and an empty one both give empty bytes; core_ExistFileInPack tells them apart.
  return entry ? openPack->read(*entry) : Bytes();
}

Bytes CoreLib::ReadFileContentInPack(const std::string& path, int32_t& dataLen) {
  Bytes content = core_ReadFileContentInPack(path);
  dataLen = static_cast<int32_t>(content.size());
  return content;
}

bool CoreLib::core_ApplyPatch(const std::string& patchFile, void (*progress)(float)) {
  // Forgets an earlier unpacking at once, so that a save after a refused or failed patch can't
  // move old files.
  unpacked = {};
  const std::string downloads = DLCCore::tinkerDLCTempFullDir() + "/";
  if (!patchFile.starts_with(downloads)) return false;
  const std::string inner = patchFile.substr(downloads.size());
  const std::string name = inner.substr(0, inner.find('/'));
  // With downloads in "/t/", "/t/a/p.zip" gives the inner path "a/p.zip" and the name "a". For
  // "/t/p.zip" there is no slash left, name equals inner, and the patch is refused.
  if (name == inner || !DLCCore::isPackageName(name)) return false;

  const std::string folder = patchFile + ".unpacked";
  bool succeeded = false;
  D::guarded([&] {
    // Leftovers of an earlier try would otherwise be moved along with the new files.
    deleteFolder(folder);
    makeFolder(folder);
    ZipArchive::openFile(patchFile)->extract(folder, ZipExisting::Replace);
    for (auto& file : listFiles(folder, true)) {
      if (!DLCCore::isWholeFile(file)) throw FileError(file + " can't be opened");
    }
    // Set only after every file has passed the check; a throw above leaves it empty.
    unpacked = {folder, name};
    succeeded = true;
  });
  if (succeeded && progress) progress(1);
  return succeeded;
}

bool CoreLib::core_SaveFilePackPatch() {
  // Takes the note and empties it, so each unpacking can be saved once. After a failure, the patch
  // has to be applied again first.
  const auto [from, name] = std::exchange(unpacked, {});
  if (from.empty()) return false;
  const std::string to = DLCCore::contentFolder(name);
  bool succeeded = false;
  D::guarded([&] {
    // After a loss of power, an old bundle would have been replaced by an empty one.
    flushFiles(listFiles(from, true));
    std::vector<std::string> folders = listFolders(from, true);
    // Turns each unpacked subfolder into its place in the content folder: from + "/x" becomes to +
    // "/x".
    for (auto& folder : folders) folder.replace(0, from.size(), to);
    // Files at the top of the patch land in this folder itself, so it has to be made and flushed
    // too.
    folders.push_back(to);
    {
      // Renaming is quick. Bundles that are open go on reading the old file, and a patch whose
      // files have been moved in part can be applied again.
      std::lock_guard lock(DLCCore::DLCVerInfoLockObj);
      for (auto& folder : folders) makeFolder(folder);
      for (auto& file : listFiles(from, true)) moveFile(file, to + file.substr(from.size()));
    }
    flushFiles(folders);  // the state says next that they are there
    succeeded = true;
  });
  // Runs after a failed move as well, and guarded on its own, so that trouble with deleting
  // doesn't change the answer.
  D::guarded([&] { deleteFolder(from); });
  return succeeded;
}

std::string CoreFilePack::GetPackFileName(const std::string& packName) {
  return packName + "." + packFileExt;
}

bool CoreFilePack::CheckPackageValid(const std::string& path) {
  return std::all_of(PackNameList.begin(), PackNameList.end(), [&](const std::string& name) {
    return fileExists(path + "/" + GetPackFileName(name));
  });
}

std::optional<Bytes> CoreFilePack::ReadFileBytes(const std::string& path, int32_t& dataLen) {
  dataLen = 0;
  // The lookup is exact, so only entries whose names are in lower case can be found this way.
  const std::string name = lowerInvariant(path);
  if (!CoreLib::core_ExistFileInPack(name)) return {};
  return CoreLib::ReadFileContentInPack(name, dataLen);
}

void CoreLib::describe(Class<CoreLib>& c) {
  c.name("Pellux.Engine.CoreLib");
  c.methods<&CoreLib::InitCore, &CoreLib::DestroyCore, &CoreLib::core_SetAppPath,
            &CoreLib::core_OpenFilePack2Patch, &CoreLib::core_OpenFilePack2Game,
            &CoreLib::core_CloseFilePack, &CoreLib::core_ExistFileInPack,
            &CoreLib::ReadFileContentInPack>();
}

void CoreFilePack::describe(Class<CoreFilePack>& c) {
  c.name("Pellux.Engine.CoreFilePack");
  c.fields<&CoreFilePack::packFileExt, &CoreFilePack::PackNameList>();
  c.methods<&CoreFilePack::GetPackFileName, &CoreFilePack::CheckPackageValid,
            &CoreFilePack::ReadFileBytes>();
}

}  // namespace kvrn
