/*
 * Builds archives in memory with ZipWriter and writes the file only at the end, so a failure while
 * reading leaves an archive of that name untouched. Unpacking goes through ZipArchive, from a file
 * or from bytes. The ways to pack differ mainly in how they choose the entries' names and times.
 */
#include "launch/patch/zip_helper.h"

#include <unistd.h>

#include <thread>

#include "engine/base/date_time.h"
#include "engine/base/files.h"

namespace kvrn {

namespace {

// Without a slash, rfind gives npos, and npos + 1 is 0, so the whole path is the name.
std::string nameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

ZipExisting existing(bool overwrite) {
  return overwrite ? ZipExisting::Replace : ZipExisting::Keep;
}

}  // namespace

void ZipHelper::UnZip(const std::string& archive, const std::string& folder,
                      const std::string& password, bool overwrite) {
  ZipArchive::openFile(archive, password)->extract(folder, existing(overwrite));
}

void ZipHelper::UnZipBytes(Bytes archive, const std::string& folder, const std::string& password,
                           bool overwrite) {
  ZipArchive::openBytes(std::move(archive), password)->extract(folder, existing(overwrite));
}

void ZipHelper::ZipFile(const std::string& file, const std::string& entry,
                        const std::string& archive, int level) {
  if (!fileExists(file)) throw FileError("file not exist: " + file);
  ZipWriter writer;
  writer.add(entry, readBytes(file), level);
  replaceFile(archive, writer.finish());
}

void ZipHelper::ZipFile(const std::string& file, const std::string& archive) {
  ZipFile(file, nameOf(file), archive, 5);
}

void ZipHelper::ZipFileList(const std::vector<std::string>& files, const std::string& archive, int,
                            int pause) {
  ZipWriter writer;
  for (auto& file : files) {
    // A file that is left out also skips the pause. The others go on, so the archive may hold
    // fewer files than the list.
    if (!fileExists(file) || access(file.c_str(), R_OK | W_OK) != 0) continue;
    FileTimes times = fileTimes(file);
    // The earlier of the two times is taken, since a copied file can have been created after its
    // content was written.
    writer.add(nameOf(file), readBytes(file), 6, std::min(times.created, times.written));
    std::this_thread::sleep_for(std::chrono::milliseconds(pause));
  }
  replaceFile(archive, writer.finish());
}

void ZipHelper::ZipFileDirectory(const std::string& folder, const std::string& archive) {
  ZipWriter writer;
  ZipSetp(folder, writer, "");
  replaceFile(archive, writer.finish());
}

void ZipHelper::ZipSetp(const std::string& folder, ZipWriter& archive, const std::string& prefix) {
  // The slash belongs to the part that is cut off below: with "/a/b", the file "/a/b/c/d.txt"
  // becomes the prefix plus "c/d.txt".
  std::string root = folder.ends_with('/') ? folder : folder + '/';
  // Read once, so all entries of a folder carry the same time.
  auto now = static_cast<std::time_t>(DateTime::utcNow().unixSeconds());
  for (auto& file : listFiles(root, true)) {
    archive.add(prefix + file.substr(root.size()), readBytes(file), 6, now);
  }
}

}  // namespace kvrn
