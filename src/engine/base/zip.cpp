/*
 * Reads and writes zip archives through libzip and turns its refusals into ZipError. Content is
 * read through readParts(), piece by piece: read() gathers the pieces in memory, extract() writes
 * them to files. Threads that share an archive take turns, one entry at a time. ZipWriter::add()
 * just collects copies; finish() has the library build the archive in a memory buffer and then
 * reads that buffer back.
 */
#include "engine/base/zip.h"

#include <zip.h>

#include <filesystem>

#include "engine/base/files.h"

namespace engine {
namespace fs = std::filesystem;
namespace {

// Why the library refused; handed to its calls.
struct Reason {
  Reason() { zip_error_init(&error); }
  ~Reason() { zip_error_fini(&error); }
  operator zip_error_t*() { return &error; }

  zip_error_t error;
};

[[noreturn]] void fail(const std::string& what, zip_error_t* reason) {
  throw ZipError(what + ": " + zip_error_strerror(reason));
}

// Takes the source over.
zip_t* openArchive(zip_source_t* source, int flags, Reason& reason, const std::string& name) {
  if (!source) fail(name, reason);
  zip_stat_t info;
  // The library takes a file without content for an archive without entries.
  bool empty = flags == ZIP_RDONLY && zip_source_stat(source, &info) == 0 && info.size == 0;
  zip_t* archive = empty ? nullptr : zip_open_from_source(source, flags, reason);
  if (archive) return archive;
  // The library takes the source over only when opening succeeds, so after a refusal it is still
  // ours to free.
  zip_source_free(source);
  // The library was not asked to open an empty file, so the reason that fail() prints is set by
  // hand.
  if (empty) zip_error_set(reason, ZIP_ER_NOZIP, 0);
  fail(name, reason);
}

// Where an entry goes. `root` is a full path with a final "/".
std::string destinationOf(const std::string& name, const std::string& root) {
  // Leading slashes are dropped, so "/a/b" lands below the root. For a name of nothing but slashes
  // the search finds no position, and the minimum turns that into an empty rest.
  size_t start = std::min(name.find_first_not_of('/'), name.size());
  std::string path = fs::path(root + name.substr(start)).lexically_normal().string();
  bool isFolder = start == name.size() || name.ends_with('/');
  // A file named "a/.." normalizes to the root with its final "/". Without that slash it fails the
  // check below instead of passing for a folder.
  if (!isFolder && path.ends_with('/')) path.pop_back();
  // ".." is resolved by now: with the root "/out/", "../x" has become "/x" and is refused. The
  // root's final "/" keeps "/outer/x" from matching.
  if (path.starts_with(root)) return path;
  throw ZipError("Trying to extract file outside of destination directory. Entry: " + name);
}

// What the storage of a folder, there or not yet, has left. The largest number when it can't tell.
uint64_t roomFor(fs::path folder) {
  std::error_code error;
  while (!fs::exists(folder, error) && folder.has_relative_path()) folder = folder.parent_path();
  // On an error space() reports -1 in its unsigned fields, which is the largest number.
  return fs::space(folder, error).available;
}

}  // namespace

// --- Reading ---

ZipArchive::ZipArchive(zip_t* archive, Bytes content, const std::string& password)
    : content_(std::move(content)), zip_(archive) {
  if (!password.empty()) zip_set_default_password(zip_, password.c_str());
  entries_.resize(zip_get_num_entries(zip_, 0));
  for (size_t i = 0; i < entries_.size(); ++i) {
    zip_stat_t info;
    // An entry that can't be queried keeps an empty name and size 0, so that positions here still
    // match the library's indices.
    if (zip_stat_index(zip_, i, 0, &info) == 0) entries_[i] = {info.name, info.size};
  }
}

// Members are destroyed after this body, so content_ outlives the library's use of its bytes.
ZipArchive::~ZipArchive() { zip_discard(zip_); }

std::unique_ptr<ZipArchive> ZipArchive::openFile(const std::string& path,
                                                 const std::string& password, uint64_t offset) {
  try {
    Reason reason;
    auto* source = zip_source_file_create(path.c_str(), offset, -1, reason);
    auto* opened = openArchive(source, ZIP_RDONLY, reason, path);
    std::unique_ptr<ZipArchive> archive(new ZipArchive(opened, {}, password));
    // Set for files alone; readParts() reports damage just when there is a path.
    archive->path_ = path;
    return archive;
  } catch (const ZipError&) {
    if (onDamaged) onDamaged(path);
    throw;
  }
}

std::unique_ptr<ZipArchive> ZipArchive::openBytes(Bytes content, const std::string& password) {
  Reason reason;
  // The 0 before `reason` leaves the buffer with us. The library goes on reading from it, so the
  // bytes move into the archive object, and the move has to keep their address.
  auto* source = zip_source_buffer_create(content.data(), content.size(), 0, reason);
  auto* archive = openArchive(source, ZIP_RDONLY, reason, "archive in memory");
  return std::unique_ptr<ZipArchive>(new ZipArchive(archive, std::move(content), password));
}

// The handler belongs to the whole function: lock and file are gone before onDamaged is called.
// Exceptions other than ZipError pass by it.
void ZipArchive::readParts(size_t index, const std::function<bool(ByteView)>& take) try {
  const ZipEntry& entry = entries_.at(index);
  // Held while `take` runs, so `take` must not read from the same archive. The file, declared
  // later, is closed before the mutex is released.
  std::lock_guard lock(mutex_);
  std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(zip_, index, 0),
                                                         zip_fclose);
  if (!file) fail(entry.name, zip_get_error(zip_));
  Bytes part(1 << 16);
  uint64_t done = 0;
  // The check sum is compared when the end is read.
  while (zip_int64_t count = zip_fread(file.get(), part.data(), part.size())) {
    if (count < 0) fail(entry.name, zip_file_get_error(file.get()));
    done += count;
    if (done > entry.size) throw ZipError(entry.name + ": longer than the archive says");
    // Stopping early also skips the comparison of the check sum.
    if (!take({part.data(), static_cast<size_t>(count)})) return;
  }
} catch (const ZipError&) {
  if (onDamaged && !path_.empty()) onDamaged(path_);
  throw;
}

Bytes ZipArchive::read(size_t index, size_t limit) {
  Bytes content;
  // A damaged index could name any size.
  content.reserve(std::min<uint64_t>({entries_.at(index).size, limit, 64 << 20}));
  readParts(index, [&](ByteView part) {
    // A part that has to be cut ends the reading. With a limit of 100000 and parts of 65536 bytes,
    // the first is taken whole and the second gives 34464.
    size_t count = std::min(part.size(), limit - content.size());
    content.insert(content.end(), part.begin(), part.begin() + count);
    return count == part.size();
  });
  return content;
}

void ZipArchive::extract(const std::string& folder, ZipExisting existing, ZipProgress* progress) {
  std::string root = fs::absolute(folder.empty() ? "." : folder).lexically_normal().string();
  if (!root.ends_with('/')) root += '/';
  uint64_t needed = 0;
  for (auto& entry : entries_) needed += entry.size;
  if (needed > roomFor(root)) throw ZipError("not enough room in " + folder);

  ZipProgress unseen;
  if (!progress) progress = &unseen;
  // The count advances in the loop's header, so folders and files that are kept count as well.
  for (size_t i = 0; i < entries_.size(); ++i, ++progress->entries) {
    std::string path = destinationOf(entries_[i].name, root);
    // For a folder this is the path itself without its final "/", for a file the folder around it.
    makeFolder(path.substr(0, path.rfind('/')));
    if (path.ends_with('/')) continue;
    if (existing != ZipExisting::Replace && fileExists(path)) {
      if (existing == ZipExisting::Fail) throw ZipError(path + ": the file exists");
      continue;
    }
    // Half a file would pass for a whole one, even after the process was killed.
    std::string unfinished = path + ".extracting";
    File file(unfinished, FileMode::Write);
    try {
      readParts(i, [&](ByteView part) {
        file.write(part);
        progress->bytes += part.size();
        return true;
      });
      file.close();
      // The pieces were all accepted, so the entry was read to its end and its check sum compared
      // before the final name appears.
      moveFile(unfinished, path);
    } catch (...) {
      deleteFile(unfinished);
      throw;
    }
  }
}

// --- Writing ---

void ZipWriter::add(const std::string& name, ByteView content, int level, std::time_t written) {
  entries_.push_back({name, content.copy(), level, written});
}

Bytes ZipWriter::finish() {
  auto entries = std::exchange(entries_, {});
  // The library writes no archive without entries: this is the end record of one.
  if (entries.empty()) return ByteView(std::string("PK\5\6") + std::string(18, '\0')).copy();

  Reason reason;
  zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, reason);
  zip_t* archive = openArchive(target, ZIP_TRUNCATE, reason, "new archive");
  // The archive owns one reference to the target and gives it up when it closes. This second one
  // keeps the finished bytes readable.
  zip_source_keep(target);
  std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> keeping(target, zip_source_free);
  std::unique_ptr<zip_t, void (*)(zip_t*)> discarding(archive, zip_discard);

  for (auto& entry : entries) {
    // The library doesn't copy the content here but reads it in zip_close(), so `entries` has to
    // live until then.
    auto* source = zip_source_buffer(archive, entry.content.data(), entry.content.size(), 0);
    zip_int64_t index =
        source ? zip_file_add(archive, entry.name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
      // As with opening, a source that was not accepted remains ours.
      if (source) zip_source_free(source);
      fail(entry.name, zip_get_error(archive));
    }
    zip_set_file_compression(archive, index, entry.level ? ZIP_CM_DEFLATE : ZIP_CM_STORE,
                             entry.level);
    if (entry.written) {
      zip_file_set_mtime(archive, index, entry.written, 0);
    } else {
      // A DOS date has the day in the lowest bits, the month from bit 5 and the years since 1980
      // from bit 9. Without a set date the library would use the current time, and equal entries
      // would give different bytes.
      constexpr int firstOfJanuary1980 = 1 << 5 | 1;
      zip_file_set_dostime(archive, index, 0, firstOfJanuary1980, 0);
    }
  }
  if (zip_close(archive) != 0) fail("new archive", zip_get_error(archive));
  // A successful close has freed the archive. After a failed one it still exists, and `discarding`
  // frees it.
  discarding.release();

  zip_stat_t info;
  if (zip_source_open(target) != 0 || zip_source_stat(target, &info) != 0) {
    fail("new archive", zip_source_error(target));
  }
  Bytes content(info.size);
  zip_source_read(target, content.data(), content.size());
  zip_source_close(target);
  return content;
}

}  // namespace engine
