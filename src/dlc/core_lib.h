// Packs of files. A pack is a plain zip archive; what the server offers for a package, and the
// archive of the scripts, are packs.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class CoreLib {
 public:
  static void describe(Class<CoreLib>& c);

  static void InitCore() { core_Init(); }
  static void DestroyCore() { core_Destroy(); }
  static void core_Init();
  static void core_Destroy();

  // --- Reading from the pack that is open ---
  // On the main thread only.

  // Where the folders of packs lie: of those that were installed, and of those that came later.
  static void core_SetAppPath(const std::string& appDataPath, const std::string& appPersistentPath);
  // Opens the pack of a folder in place of the one that is open.
  static bool core_OpenFilePack2Patch(const std::string& packDir);
  static bool core_OpenFilePack2Game(const std::string& packDir);
  static void core_CloseFilePack();
  static bool core_ExistFileInPack(const std::string& relPath);
  static Bytes core_ReadFileContentInPack(const std::string& path);
  static Bytes ReadFileContentInPack(const std::string& path, int32_t& dataLen);

  // --- Putting a package's patch into its place ---
  // On any thread.

  // Unpacks the patch beside itself. The folder below that of all downloads names the package.
  static bool core_ApplyPatch(const std::string& patchFile, void (*progress)(float));
  // Moves what this thread has unpacked last to where the package's bundles lie.
  static bool core_SaveFilePackPatch();
};

class CoreFilePack {
 public:
  static void describe(Class<CoreFilePack>& c);

  static inline std::string packFileExt = "fpk";
  static inline std::vector<std::string> PackNameList = {"scripts"};

  static std::string GetPackFileName(const std::string& packName);
  // The folder has all packs.
  static bool CheckPackageValid(const std::string& path);
  // From the pack that is open; none when it lacks the file.
  static std::optional<Bytes> ReadFileBytes(const std::string& path, int32_t& dataLen);
};

}  // namespace kvrn
