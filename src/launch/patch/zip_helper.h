// Packs files into zip archives and unpacks archives into folders. Any thread may use it; whatever
// fails throws.
#pragma once

#include "engine/base/zip.h"

namespace kvrn {

using namespace engine;

struct ZipHelper {
  // Files that exist are kept unless `overwrite` is set. Those written before a failure stay.
  static void UnZip(const std::string& archive, const std::string& folder,
                    const std::string& password, bool overwrite);
  static void UnZipBytes(Bytes archive, const std::string& folder, const std::string& password,
                         bool overwrite);

  static void ZipFile(const std::string& file, const std::string& entry, const std::string& archive,
                      int level);
  // The entry is named after the file.
  static void ZipFile(const std::string& file, const std::string& archive);
  // Leaves out files that can't be opened to read and write. The calling thread rests that many
  // milliseconds after each file.
  static void ZipFileList(const std::vector<std::string>& files, const std::string& archive,
                          int level, int pause);
  static void ZipFileDirectory(const std::string& folder, const std::string& archive);
  // Adds every file below the folder, its name behind the prefix.
  static void ZipSetp(const std::string& folder, ZipWriter& archive, const std::string& prefix);
};

}  // namespace kvrn
