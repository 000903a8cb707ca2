// Files and folders. Whatever fails throws FileError.
#pragma once

#include <cstdint>
#include <ctime>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/bytes.h"

namespace engine {

// Its message names the path and the reason.
class FileError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Written before a text, it marks the file as UTF-8.
inline constexpr char utf8Mark[] = "\xEF\xBB\xBF";
std::string_view withoutMark(std::string_view text);

// --- Whole files ---

// More than `most` bytes are an error.
Bytes readBytes(const std::string& path, int64_t most = INT64_MAX);
// Without the UTF-8 mark.
std::string readText(const std::string& path);
// Lines end with "\n", "\r\n" or "\r"; there is none after the last line end.
std::vector<std::string> readLines(const std::string& path);

// Makes the file or replaces it. Whatever happens meanwhile, the path holds the old content or the
// new one, whole: it is written beside the old file, flushed and renamed. `access` is that of a new
// file, before the process's mask.
void replaceFile(const std::string& path, ByteView content, int access = 0666);
// The same without waiting for the device's storage, for what can be fetched again: when the power
// fails, the file may be left empty.
void cacheFile(const std::string& path, ByteView content);
// Opens, writes at the end and closes, so that others can read meanwhile. Makes a missing file.
void appendToFile(const std::string& path, ByteView content);

// --- Open files ---

enum class FileMode {
  Read,
  Write,      // made or emptied
  Append,     // made when missing
  Exclusive,  // made when missing, written from its start; fails while it is open elsewhere this
              // way
};

// Closed at the end of its life.
class File {
 public:
  File() = default;
  // `access` is that of a new file, before the process's mask.
  File(const std::string& path, FileMode mode, int access = 0666);
  File(File&& other) noexcept
      : path_(std::move(other.path_)), handle_(std::exchange(other.handle_, -1)) {}
  File& operator=(File&& other) noexcept;
  ~File() { close(); }

  explicit operator bool() const { return handle_ >= 0; }
  // Fewer than `count` only at the end of the file.
  size_t read(void* to, size_t count);
  void write(ByteView content);
  // Waits until the device has stored what was written.
  void flush();
  uint64_t size() const;
  void close();

 private:
  std::string path_;
  int handle_ = -1;
};

// --- Files and folders by name ---

bool fileExists(const std::string& path);
bool folderExists(const std::string& path);
uint64_t fileSize(const std::string& path);

struct FileTimes {
  std::time_t created;  // that of the last write where the file system keeps none
  std::time_t written;
};
FileTimes fileTimes(const std::string& path);

// Replaces a file that is there.
void copyFile(const std::string& from, const std::string& to);
// Moves a file or a folder within the device's storage. Replaces a file that is there.
void moveFile(const std::string& from, const std::string& to);
// Waits until the device has stored these files, and for folders the names of what is in them.
void flushFiles(const std::vector<std::string>& paths);
// With all parents; fine when it exists.
void makeFolder(const std::string& path);
// Fine when there is none.
void deleteFile(const std::string& path);
// With everything in it; fine when there is none. Links are removed, not followed.
void deleteFolder(const std::string& path);
// Clears the read-only attribute.
void makeWritable(const std::string& path);

// Full paths (the folder's as given, then the name), in the order of the file system.
std::vector<std::string> listFiles(const std::string& folder, bool recursive = false);
std::vector<std::string> listFolders(const std::string& folder, bool recursive = false);

// Whether the name, put behind a folder, leads to something below that folder: "a/b.txt", but
// neither "../b.txt" nor "/b.txt" nor "".
bool isInnerName(std::string_view name);

// The path as given, when it lies below a folder that the device gives to the application, with
// ".." and links resolved; throws for every other one, and for those folders themselves. What
// scripts, lists or servers name is deleted, moved or replaced only there:
//
//   deleteFolder(ownPath(path));
const std::string& ownPath(const std::string& path);

}  // namespace engine
