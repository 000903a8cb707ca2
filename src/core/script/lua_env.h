// The client's interpreter, and the archive that its scripts come from.
#pragma once

#include <set>

#include "engine/base/text.h"
#include "engine/base/zip.h"
#include "engine/object/description.h"
#include "engine/script/script_env.h"

namespace kvrn {

using namespace engine;

class LuaEnv : public ScriptEnv {
 public:
  static void describe(Class<LuaEnv>& c);

  // Gives the scripts their way to the archive (`require`, `loadfile`) and to the log (`print`,
  // `printwarning`, `printerror`).
  LuaEnv();

  // A script's text out of the archive, in plain form. None when it is missing or holds more than
  // 4 MiB; that is logged.
  std::optional<Bytes> Loader(const std::string& path);

  // Runs a script file, once: a name that was ever asked for, also in vain, gives none.
  std::optional<std::vector<Value>> DoFile(const std::string& fileName,
                                           const std::string& chunkName = "chunk",
                                           const ScriptTable& environment = {});

 private:
  std::optional<Bytes> load(const std::string& name, const char* failure);

  std::set<std::string> loadedFiles_;
};

class StaticLuaCallbacks {
 public:
  static void describe(Class<StaticLuaCallbacks>& c);

  // Installing an archive, or none, indexes its entries at once. Throws when two have one name.
  static ZipArchive* LuaZipArchive() { return archive_.get(); }
  static void SetLuaZipArchive(std::unique_ptr<ZipArchive> archive);

  // The number of an entry, -1 when there is none. The folders "DesignData/Client/" and "share/"
  // may be left out. A name that fits none exactly is an error line, and finds the first entry that
  // contains it in any letter case.
  static int GetEntry(const std::string& path);

 private:
  struct IndexEntry {
    std::string name;
    int entry;
    std::string lowered = lowerInvariant(name);
  };

  static inline std::unique_ptr<ZipArchive> archive_;
  static inline std::vector<IndexEntry> index_;                      // in the order of the archive
  static inline std::unordered_map<std::string_view, int> entries_;  // their names are in index_
};

}  // namespace kvrn
