/*
 * Reads, writes, replaces and lists files through POSIX calls and std::filesystem, and turns
 * failed operations into a FileError that names the action, the path and the system's reason.
 * Whole-file functions work through `File`, which holds one open handle. Replacing goes through
 * `replaceWith`, which fills a neighbouring file and renames it, under one of a fixed set of
 * locks. `ownPath` touches nothing itself: it hands a path back or throws, so it has to be called
 * before the operation it guards.
 */
#include "engine/base/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "engine/base/folders.h"
#include "engine/base/text.h"

namespace engine {
namespace fs = std::filesystem;
namespace {

// The default reads errno at the call, before building the message can change it.
[[noreturn]] void fail(const char* action, const std::string& path, int reason = errno) {
  throw FileError(std::string("cannot ") + action + " " + path + ": " +
                  std::generic_category().message(reason));
}

void check(const std::error_code& error, const char* action, const std::string& path) {
  if (error) fail(action, path, error.value());
}

int openFlags(FileMode mode) {
  switch (mode) {
    case FileMode::Read:
      return O_RDONLY;
    case FileMode::Write:
      return O_WRONLY | O_CREAT | O_TRUNC;
    case FileMode::Append:
      return O_WRONLY | O_CREAT | O_APPEND;
    case FileMode::Exclusive:
      // Doesn't truncate, because the lock is taken only after opening and the content may still
      // be in use by its holder.
      return O_WRONLY | O_CREAT;
  }
  return O_RDONLY;
}

// Fills a file beside `path` and puts it in its place.
template <class Fill>
void replaceWith(const std::string& path, int access, Fill fill, bool waits = true) {
  // The neighbour's name is the same every time, so that a killed process leaves one at most; two
  // threads that replace the same file take turns.
  static std::mutex turns[16];
  // The hash picks the lock, so different paths may share one and wait for each other. It is held
  // while `fill` runs, which therefore must not replace a file in the same way.
  std::lock_guard turn(turns[std::hash<std::string>()(path) % std::size(turns)]);

  std::string neighbour = path + ".new";
  // Removes what a killed process left. The new file is then really created, which is the only
  // case in which open applies the access bits.
  unlink(neighbour.c_str());
  try {
    File file(neighbour, FileMode::Write, access);
    fill(file);
    // The content must reach the disk before the rename does, or a power loss could leave the name
    // on an incomplete file.
    if (waits) file.flush();
    file.close();
    // Within one folder the rename is a single step: others see the old file or the whole new one.
    if (rename(neighbour.c_str(), path.c_str()) != 0) fail("replace", path);
  } catch (...) {
    unlink(neighbour.c_str());
    throw;
  }
}

template <class Iterator, class Wanted>
std::vector<std::string> list(const std::string& folder, Wanted wanted) {
  std::vector<std::string> paths;
  std::error_code error;
  // Stepping with `increment` reports through the error code, where ++ would throw. An error ends
  // the loop and is raised after it.
  for (Iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
    std::error_code gone;
    // An entry that vanishes meanwhile sets only its own code, so it drops out without ending the
    // listing.
    if (wanted(*entry, gone)) paths.push_back(entry->path().string());
  }
  check(error, "list", folder);
  return paths;
}

template <class Wanted>
std::vector<std::string> list(const std::string& folder, bool recursive, Wanted wanted) {
  // The recursive iterator lists symbolic links to folders but doesn't go into them.
  return recursive ? list<fs::recursive_directory_iterator>(folder, wanted)
                   : list<fs::directory_iterator>(folder, wanted);
}

// What doesn't exist yet has a real path, too.
fs::path realPath(const std::string& path) {
  std::error_code error;
  const fs::path real = fs::weakly_canonical(fs::absolute(path), error);
  check(error, "find", path);
  // A trailing slash leaves an empty last part, which would spoil the comparison in `holds`;
  // "/data/" becomes "/data".
  return real.has_filename() ? real : real.parent_path();
}

// Also for the folder itself.
bool holds(const fs::path& folder, const fs::path& path) {
  // Compares part by part, not by letters: "/data/app" doesn't hold "/data/application".
  return std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first ==
         folder.end();
}

}  // namespace

// --- Whole files ---

Bytes readBytes(const std::string& path, int64_t most) {
  File file(path, FileMode::Read);
  auto check = [&](size_t size) {
    if (std::cmp_greater(size, most)) fail("read", path, EFBIG);
  };
  // Checked before the buffer is made, and again while reading, as the file may turn out longer
  // than it said.
  check(file.size());
  // One byte more than the file has, to see its end; some special files say 0 and have more.
  Bytes content(file.size() + 1);
  size_t count = 0;
  while (size_t part = file.read(content.data() + count, content.size() - count)) {
    count += part;
    check(count);
    // A full buffer means that more may follow. A file of 10 bytes gets 11, so the first read
    // leaves room and the second answers 0; the buffer is never full at a read, which would look
    // like the end.
    if (count == content.size()) content.resize(count * 2);
  }
  content.resize(count);
  return content;
}

std::string_view withoutMark(std::string_view text) {
  return text.starts_with(utf8Mark) ? text.substr(sizeof utf8Mark - 1) : text;
}

std::string readText(const std::string& path) {
  // The bytes live until the end of this statement, long enough for the string to copy them.
  return std::string(withoutMark(ByteView(readBytes(path)).text()));
}

// Lines end with CR, LF or both together, and a final line end adds no empty line: "a\r\n\nb"
// gives "a", "" and "b".
std::vector<std::string> readLines(const std::string& path) {
  std::string text = readText(path);
  std::vector<std::string> lines;
  for (size_t start = 0; start < text.size();) {
    size_t end = std::min(text.find_first_of("\r\n", start), text.size());
    lines.push_back(text.substr(start, end - start));
    start = end + (text.compare(end, 2, "\r\n") == 0 ? 2 : 1);
  }
  return lines;
}

void replaceFile(const std::string& path, ByteView content, int access) {
  replaceWith(path, access, [&](File& file) { file.write(content); });
}

// Doesn't wait for the disk: after a power loss the content may be missing, while running programs
// still see only whole files.
void cacheFile(const std::string& path, ByteView content) {
  replaceWith(
      path, 0666, [&](File& file) { file.write(content); }, false);
}

// Writes in place, so a failure midway can leave a part of the content behind.
void appendToFile(const std::string& path, ByteView content) {
  File(path, FileMode::Append).write(content);
}

// --- Open files ---

File::File(const std::string& path, FileMode mode, int access) : path_(path) {
  // The handle is closed in programs that this process starts. The access bits count only for a
  // file made here.
  handle_ = open(path.c_str(), openFlags(mode) | O_CLOEXEC, access);
  if (handle_ < 0) fail("open", path);
  if (mode == FileMode::Exclusive && flock(handle_, LOCK_EX | LOCK_NB) != 0 &&
      errno == EWOULDBLOCK) {
    // Closed by hand, since no destructor runs for an object whose constructor throws.
    close();
    fail("open", path, EBUSY);
  }
}

// The old handle passes to `other` and isn't closed here.
File& File::operator=(File&& other) noexcept {
  std::swap(path_, other.path_);
  std::swap(handle_, other.handle_);
  return *this;
}

// Answers less than `count` only at the end of the file; short and interrupted reads are
// continued.
size_t File::read(void* to, size_t count) {
  size_t done = 0;
  while (done < count) {
    ssize_t part = ::read(handle_, static_cast<char*>(to) + done, count - done);
    if (part < 0 && errno == EINTR) continue;
    if (part < 0) fail("read", path_);
    if (part == 0) break;
    done += part;
  }
  return done;
}

void File::write(ByteView content) {
  for (size_t done = 0; done < content.size();) {
    // The system may take only a part, so the next turn goes on behind it.
    ssize_t part = ::write(handle_, content.data() + done, content.size() - done);
    if (part < 0 && errno == EINTR) continue;
    if (part < 0) fail("write", path_);
    done += part;
  }
}

void File::flush() {
  if (fsync(handle_) != 0) fail("write", path_);
}

uint64_t File::size() const {
  struct stat info;
  if (fstat(handle_, &info) != 0) fail("read", path_);
  return info.st_size;
}

void File::close() {
  // The handle is set to -1 first, which makes a second close do nothing.
  if (handle_ >= 0) ::close(std::exchange(handle_, -1));
}

// --- Files and folders by name ---

bool fileExists(const std::string& path) {
  std::error_code none;
  auto status = fs::status(path, none);
  // Links are followed, so a broken one doesn't exist; whatever else isn't a folder counts as a
  // file.
  return fs::exists(status) && !fs::is_directory(status);
}

bool folderExists(const std::string& path) {
  std::error_code none;
  return fs::is_directory(path, none);
}

uint64_t fileSize(const std::string& path) {
  std::error_code error;
  uint64_t size = fs::file_size(path, error);
  check(error, "read", path);
  return size;
}

FileTimes fileTimes(const std::string& path) {
  struct statx info;
  if (statx(AT_FDCWD, path.c_str(), 0, STATX_BTIME | STATX_MTIME, &info) != 0) fail("read", path);
  std::time_t written = info.stx_mtime.tv_sec;
  // Not every file system records when a file was made; the mask tells, and the time of writing
  // stands in.
  return {info.stx_mask & STATX_BTIME ? info.stx_btime.tv_sec : written, written};
}

void copyFile(const std::string& from, const std::string& to) {
  // Opened before the target is touched, so a missing source leaves the target as it was.
  File source(from, FileMode::Read);
  replaceWith(to, 0666, [&](File& target) {
    Bytes part(1 << 16);
    while (size_t count = source.read(part.data(), part.size())) {
      target.write({part.data(), count});
    }
  });
}

void moveFile(const std::string& from, const std::string& to) {
  // Replaces an existing target, but fails between two file systems.
  if (rename(from.c_str(), to.c_str()) != 0) fail("move", from + " to " + to);
}

void flushFiles(const std::vector<std::string>& paths) {
  for (auto& path : paths) File(path, FileMode::Read).flush();
}

void makeFolder(const std::string& path) {
  std::error_code error;
  fs::create_directories(path, error);
  check(error, "make", path);
}

void deleteFile(const std::string& path) {
  // A file that is already gone counts as deleted.
  if (unlink(path.c_str()) != 0 && errno != ENOENT) fail("delete", path);
}

void deleteFolder(const std::string& path) {
  std::error_code error;
  fs::remove_all(path, error);
  check(error, "delete", path);
}

void makeWritable(const std::string& path) {
  std::error_code error;
  fs::permissions(path, fs::perms::owner_write, fs::perm_options::add, error);
  check(error, "change", path);
}

std::vector<std::string> listFiles(const std::string& folder, bool recursive) {
  return list(folder, recursive, [](auto& entry, auto& gone) {
    return entry.exists(gone) && !entry.is_directory(gone);
  });
}

std::vector<std::string> listFolders(const std::string& folder, bool recursive) {
  return list(folder, recursive, [](auto& entry, auto& gone) { return entry.is_directory(gone); });
}

bool isInnerName(std::string_view name) {
  // The length is given because a view made from the literal alone would end at its zero byte.
  if (name.find_first_of(std::string_view("\\\0", 2)) != name.npos) return false;
  for (auto& part : split(name, "/")) {
    // Empty parts come from a leading, trailing or double slash, as in "a//b".
    if (part.empty() || part == "." || part == "..") return false;
  }
  return true;
}

const std::string& ownPath(const std::string& path) {
  const fs::path real = realPath(path);
  bool isOwn = false, isNeeded = false;
  for (auto* folder :
       {&folders.persistentData, &folders.temporaryCache, &folders.streamingAssets}) {
    if (folder->empty()) continue;
    const fs::path given = realPath(*folder);
    // Refuses the folders themselves and whatever lies above them. With persistent data in
    // "/data/files", the path "/data/files/a" passes, while "/data/files" and "/data" don't.
    isNeeded |= holds(real, given);
    // Streaming assets are only protected: lying below them makes no path the application's own.
    isOwn |= folder != &folders.streamingAssets && holds(given, real);
  }
  if (isOwn && !isNeeded) return path;
  throw FileError("refused to touch " + path + ": it is not below the application's own folders");
}

}  // namespace engine
