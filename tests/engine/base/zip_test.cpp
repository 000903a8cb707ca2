/*
 * Checks reading, extracting and writing of ZIP archives. Most tests build an archive in memory
 * with ZipWriter, sometimes change its bytes, and open it again with ZipArchive, which reads
 * entries by index or extracts them all into a folder. Extraction is held to strict rules: no file
 * outside the target, no half-written file under its final name, and nothing written when the
 * announced sizes exceed the storage. Trouble with an archive is reported as ZipError.
 */
#include "engine/base/zip.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>
#include <zip.h>

#include "engine/base/files.h"
#include "engine/base/threads.h"
#include "support/test_data.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;
using testing::UnorderedElementsAre;

namespace {

Bytes archiveOf(const std::vector<std::pair<std::string, std::string>>& entries) {
  ZipWriter writer;
  for (auto& [name, content] : entries) writer.add(name, content);
  return writer.finish();
}

std::string textOf(ZipArchive& archive, size_t index, size_t limit = SIZE_MAX) {
  return std::string(ByteView(archive.read(index, limit)).text());
}

// Changes a 32-bit field of every record of the index.
void patchIndex(Bytes& archive, size_t field, uint32_t value) {
  // The four marker bytes begin each record of the central directory at the archive's end. Only
  // these records are changed; the headers in front of the contents keep their values. The bound
  // keeps the four written bytes inside the archive.
  for (size_t i = 0; i + field + 4 < archive.size(); ++i) {
    if (memcmp(&archive[i], "PK\1\2", 4) == 0) memcpy(&archive[i + field], &value, 4);
  }
}

// Offset of the uncompressed size within such a record.
constexpr size_t sizeField = 24;

TEST(ZipArchive, ListsAndReadsInArchiveOrder) {
  std::string large(300000, 'x');
  ZipWriter writer;
  writer.add("z/second.lua", "return 2");
  writer.add("a é", large, 0);
  writer.add("empty", "");
  Bytes bytes = writer.finish();
  EXPECT_GT(bytes.size(), large.size()) << "level 0 stores";

  std::string path = temporaryFolder() + "/archive";
  // The archive starts behind a thousand foreign bytes, and openFile gets that offset, so both
  // archives must read alike.
  replaceFile(path, std::string(1000, '?') + std::string(ByteView(bytes).text()));
  std::unique_ptr<ZipArchive> archives[] = {ZipArchive::openBytes(bytes),
                                            ZipArchive::openFile(path, "", 1000)};
  for (auto& archive : archives) {
    ASSERT_EQ(archive->entries().size(), 3u);
    EXPECT_EQ(archive->entries()[0].name, "z/second.lua");
    EXPECT_EQ(archive->entries()[1].name, "a é");
    EXPECT_EQ(archive->entries()[1].size, large.size());
    EXPECT_EQ(textOf(*archive, 0), "return 2");
    EXPECT_EQ(textOf(*archive, 0, 3), "ret");
    EXPECT_EQ(textOf(*archive, 1), large);
    EXPECT_EQ(textOf(*archive, 2), "");
  }
}

TEST(ZipArchive, DoubleNamesAreListed) {
  // The writer refuses a name given twice, so the second name is changed in the finished bytes, in
  // its header as well as in the index.
  Bytes bytes = archiveOf({{"aa", "1"}, {"ab", "2"}});
  for (size_t i = 0; i + 2 < bytes.size(); ++i) {
    if (memcmp(&bytes[i], "ab", 2) == 0) bytes[i + 1] = 'a';
  }
  auto archive = ZipArchive::openBytes(bytes);
  EXPECT_EQ(archive->entries()[1].name, "aa");
  // Reading goes by index and so reaches the second entry, where a lookup by name could find the
  // first.
  EXPECT_EQ(textOf(*archive, 1), "2");
}

TEST(ZipArchive, RefusesWhatIsDamaged) {
  std::string folder = temporaryFolder();
  replaceFile(folder + "/empty", "");
  EXPECT_THROW(ZipArchive::openFile(folder + "/none"), ZipError);
  EXPECT_THROW(ZipArchive::openFile(folder + "/empty"), ZipError);
  EXPECT_THROW(ZipArchive::openBytes(Bytes(1000)), ZipError);

  Bytes whole = archiveOf({{"good", "1"}, {"bad", std::string(100, 'y')}});
  // The record that closes an archive has at least 22 bytes, so the cut takes it away.
  Bytes cut(whole.begin(), whole.end() - 30);
  EXPECT_THROW(ZipArchive::openBytes(cut), ZipError);

  Bytes longer = whole;
  // The index now announces 50 bytes for an entry that unpacks to 100.
  patchIndex(longer, sizeField, 50);
  EXPECT_THROW(ZipArchive::openBytes(longer)->read(1), ZipError);

  Bytes wrong = whole;
  patchIndex(wrong, 16, 0);  // the check sum
  EXPECT_THROW(ZipArchive::openBytes(wrong)->read(1), ZipError);
  // Every record got the wrong check sum, so the first entry fails already and must leave no file
  // behind.
  EXPECT_THROW(ZipArchive::openBytes(wrong)->extract(folder + "/out", ZipExisting::Replace),
               ZipError);
  EXPECT_TRUE(listFiles(folder + "/out").empty());
}

TEST(ZipArchive, Password) {
  std::string path = temporaryFolder() + "/protected.zip";
  zip_t* made = zip_open(path.c_str(), ZIP_CREATE, nullptr);
  // libzip reads these buffers only when the archive is closed. The last argument of 0 keeps it
  // from freeing them, as literals must not be freed.
  zip_file_add(made, "secret", zip_source_buffer(made, "content", 7, 0), 0);
  zip_file_add(made, "plain", zip_source_buffer(made, "content", 7, 0), 0);
  // Only entry 0 is encrypted, so entry 1 has to be readable with and without a password.
  ASSERT_EQ(zip_file_set_encryption(made, 0, ZIP_EM_TRAD_PKWARE, "opened"), 0);
  ASSERT_EQ(zip_close(made), 0);

  EXPECT_EQ(textOf(*ZipArchive::openFile(path, "opened"), 0), "content");
  EXPECT_EQ(textOf(*ZipArchive::openFile(path, "opened"), 1), "content");
  EXPECT_EQ(textOf(*ZipArchive::openFile(path), 1), "content");
  // Opening succeeds without the right password; only reading the encrypted entry fails.
  EXPECT_THROW(ZipArchive::openFile(path)->read(0), ZipError);
  EXPECT_THROW(ZipArchive::openFile(path, "guessed")->read(0), ZipError);
}

TEST(ZipExtraction, StaysInsideTheFolder) {
  struct Case {
    const char* entry;
    const char* file;  // where it goes, none when it is refused
  } cases[] = {
      {"a/b/c.txt", "a/b/c.txt"},
      {"c.txt", "c.txt"},
      {"/c.txt", "c.txt"},
      {"a/../x.txt", "x.txt"},
      {"./x.txt", "x.txt"},
      {"../x.txt", nullptr},
      {"a/../../x.txt", nullptr},
      {"/../x.txt", nullptr},
      {"../target2/x.txt", nullptr},
      {"..", nullptr},
      {"a/..", nullptr},
      {"../", nullptr},
  };
  for (auto& [entry, file] : cases) {
    // The target lies one level below the listed folder, so a file that escaped would show up. A
    // sibling such as target2 would pass a plain comparison of the path's beginning.
    std::string parent = temporaryFolder(), target = parent + "/target";
    auto archive = ZipArchive::openBytes(archiveOf({{"first", "1"}, {entry, "2"}}));
    if (file) {
      archive->extract(target, ZipExisting::Replace);
      EXPECT_THAT(listFiles(parent, true),
                  UnorderedElementsAre(target + "/first", target + "/" + file));
    } else {
      EXPECT_THAT([&] { archive->extract(target + "/", ZipExisting::Replace); },
                  ThrowsMessage<ZipError>(HasSubstr(entry)));
      // Entries before the refused one are already extracted and stay.
      EXPECT_THAT(listFiles(parent, true), ElementsAre(target + "/first"));
    }
  }
}

TEST(ZipExtraction, ExistingFilesAndProgress) {
  std::string target = temporaryFolder();
  Bytes bytes = archiveOf({{"old", "new"}, {"folder/", ""}, {"more", "text"}});
  auto extract = [&](ZipExisting existing) {
    // The old content is longer than the new, so a replacement that didn't shorten the file would
    // leave a tail.
    replaceFile(target + "/old", "a longer one");
    ZipProgress progress;
    auto archive = ZipArchive::openBytes(bytes);
    // Extraction runs on another thread while the counters belong to this one, and they are read
    // after it has ended.
    Thread([&] { archive->extract(target, existing, &progress); });
    EXPECT_EQ(progress.entries, 3);
    return progress.bytes.load();
  };
  // A kept file counts as an entry but adds no bytes: only "text" gives 4. Replacing adds the 3 of
  // "new" and makes 7.
  EXPECT_EQ(extract(ZipExisting::Keep), 4);
  EXPECT_EQ(readText(target + "/old"), "a longer one");
  EXPECT_TRUE(folderExists(target + "/folder"));
  EXPECT_EQ(extract(ZipExisting::Replace), 7);
  EXPECT_EQ(readText(target + "/old"), "new");
  EXPECT_THROW(ZipArchive::openBytes(bytes)->extract(target, ZipExisting::Fail), ZipError);
}

TEST(ZipExtraction, KilledHalfWayLeavesNoHalfFile) {
  std::string target = temporaryFolder(), content(1 << 20, 'x');
  Bytes bytes = archiveOf({{"file", content}});
  pid_t child = fork();
  if (child == 0) {
    // The system kills who writes more than this.
    rlimit limit{1 << 18, 1 << 18};
    setrlimit(RLIMIT_FSIZE, &limit);
    // The default action ends the process, where an ignored signal would only make the write fail.
    signal(SIGXFSZ, SIG_DFL);
    ZipArchive::openBytes(bytes)->extract(target, ZipExisting::Keep);
    // Leaves without the clean-up of the test program, which belongs to the parent.
    _exit(0);
  }
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_TRUE(WIFSIGNALED(status));
  EXPECT_FALSE(fileExists(target + "/file"));

  // Keep would leave a half file in place if one stood under this name, so the full content shows
  // that none did. The single file in the folder shows that no temporary one is left either.
  ZipArchive::openBytes(bytes)->extract(target, ZipExisting::Keep);
  EXPECT_EQ(readText(target + "/file"), content);
  EXPECT_EQ(listFiles(target).size(), 1u);
}

TEST(ZipExtraction, EmptyArchiveMakesNothing) {
  std::string folder = temporaryFolder() + "/none";
  ZipArchive::openBytes(archiveOf({}))->extract(folder, ZipExisting::Fail);
  EXPECT_FALSE(folderExists(folder));
}

TEST(ZipExtraction, StopsBeforeTheStorageIsFull) {
  ZipWriter writer;
  for (int i = 0; i < 4000; ++i) writer.add(std::to_string(i), "");
  Bytes bytes = writer.finish();
  // Only the announced sizes are huge, the contents are empty. The refusal must therefore come
  // from adding up the index before the first file is made.
  patchIndex(bytes, sizeField, 0xFFFFFFF0);  // 17 TB in all
  std::string target = temporaryFolder();
  EXPECT_THAT([&] { ZipArchive::openBytes(bytes)->extract(target, ZipExisting::Replace); },
              ThrowsMessage<ZipError>(HasSubstr("room")));
  EXPECT_TRUE(listFiles(target).empty());
}

TEST(ZipWriter, SameInputGivesSameBytes) {
  auto write = [](const char* zone) {
    // ZIP entries hold a local time without a zone, so a converted time stamp would make the bytes
    // differ between these zones.
    setenv("TZ", zone, 1);
    tzset();
    return archiveOf({{"b", "1"}, {"a", std::string(1000, 'z')}});
  };
  Bytes first = write("Asia/Shanghai");
  EXPECT_EQ(write("America/New_York"), first);
  EXPECT_EQ(write("UTC"), first);
  EXPECT_THROW(archiveOf({{"a", ""}, {"a", ""}}), ZipError);
}

}  // namespace
