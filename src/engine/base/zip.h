// Zip archives.
#pragma once

#include <atomic>
#include <cstdint>
#include <ctime>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/base/bytes.h"

struct zip;

namespace engine {

class ZipError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

struct ZipEntry {
  std::string name;  // with "/" between its parts; that of a folder ends with one
  uint64_t size = 0;
};

// Advances while an archive is extracted; any thread may look.
struct ZipProgress {
  std::atomic<int32_t> entries = 0;
  std::atomic<int64_t> bytes = 0;
};

// What happens to files that already exist.
enum class ZipExisting { Keep, Replace, Fail };

// An archive opened for reading. Opening reads its index only. Any thread may use it.
class ZipArchive {
 public:
  // These throw when the archive is missing or damaged. `password` opens protected entries. The
  // archive begins at `offset` and reaches to the end of the file.
  static std::unique_ptr<ZipArchive> openFile(const std::string& path,
                                              const std::string& password = "",
                                              uint64_t offset = 0);
  static std::unique_ptr<ZipArchive> openBytes(Bytes content, const std::string& password = "");
  ~ZipArchive();

  // Hears of each file that can't be opened or read, on the thread that tried. Set before there are
  // others.
  static inline std::function<void(const std::string& path)> onDamaged;

  // In the order of the archive; names may repeat.
  const std::vector<ZipEntry>& entries() const { return entries_; }

  // The entry to its end, or no more than its first `limit` bytes.
  Bytes read(size_t index, size_t limit = SIZE_MAX);

  // Extracts all entries in order. Throws at the first one that fails or whose destination lies
  // outside the folder: that one is not written, those before it stay. Throws at once, with nothing
  // written, when the storage has too little room.
  void extract(const std::string& folder, ZipExisting existing, ZipProgress* progress = nullptr);

 private:
  ZipArchive(struct zip* archive, Bytes content, const std::string& password);
  // Hands the entry over piece by piece, until `take` answers false.
  void readParts(size_t index, const std::function<bool(ByteView)>& take);

  std::string path_;  // "" in memory
  Bytes content_;
  std::vector<ZipEntry> entries_;
  std::mutex mutex_;
  struct zip* zip_;
};

// Builds an archive. The same entries in the same order give the same bytes, on every machine and
// at any time.
class ZipWriter {
 public:
  // `level` 0 stores, 9 packs best. Without `written`, the entry carries one fixed date.
  void add(const std::string& name, ByteView content, int level = 6, std::time_t written = 0);
  // The archive; the writer is empty afterwards.
  Bytes finish();

 private:
  struct Entry {
    std::string name;
    Bytes content;
    int level;
    std::time_t written;
  };
  std::vector<Entry> entries_;
};

}  // namespace engine
