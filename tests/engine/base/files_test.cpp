/*
 * Exercises the file helpers on a real file system, mostly below temporaryFolder(): whole texts
 * and lines, appending, exclusive opening, replacing, copying, listing and deleting. It also pins
 * down which paths ownPath accepts, which depends on the shared variable folders. Failures are
 * expected as FileError, while making or deleting something twice is no failure.
 */
#include "engine/base/files.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/base/folders.h"
#include "support/test_data.h"

using namespace engine;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

TEST(Files, TextsAndLines) {
  std::string path = temporaryFolder() + "/text";
  replaceFile(path, utf8Mark + std::string("é"));
  // The mark is dropped from the text but kept in the bytes: three for the mark and two for the
  // letter make 5.
  EXPECT_EQ(readText(path), "é");
  EXPECT_EQ(readBytes(path).size(), 5u);

  // A line ends at \n, \r or \r\n. An ending at the very end of the file does not open another
  // line, so "a\n" is one line and "\n" a single empty one.
  const std::pair<const char*, std::vector<std::string>> cases[] = {
      {"", {}},
      {"a", {"a"}},
      {"a\n", {"a"}},
      {"a\r\nb\rc\n\nd", {"a", "b", "c", "", "d"}},
      {"\n", {""}}};
  for (auto& [text, lines] : cases) {
    replaceFile(path, text);
    EXPECT_EQ(readLines(path), lines) << text;
  }
}

TEST(Files, AppendingWhileOthersRead) {
  std::string path = temporaryFolder() + "/log";
  appendToFile(path, "one");
  // The reader is opened between the two writes and still sees both, so appending has to extend
  // the file in place and not put a new one at its path.
  File reader(path, FileMode::Read);
  appendToFile(path, "two");
  char text[10];
  EXPECT_EQ(std::string(text, reader.read(text, sizeof text)), "onetwo");
}

TEST(Files, OpenWithoutSharing) {
  std::string path = temporaryFolder() + "/patch";
  File first(path, FileMode::Exclusive);
  // The second opening is refused even within one process. A classic fcntl lock would not do that,
  // since it belongs to the process as a whole.
  EXPECT_THROW(File(path, FileMode::Exclusive), FileError);
  first.close();
  EXPECT_TRUE(File(path, FileMode::Exclusive));
}

TEST(Files, ReplacingKeepsTheOldFileWhenItFails) {
  std::string folder = temporaryFolder(), path = folder + "/secret";
  replaceFile(path, "old", 0600);
  struct stat info;
  stat(path.c_str(), &info);
  EXPECT_EQ(info.st_mode & 0777, 0600u);

  // Opened before the replacement and read after it: the old text shows that a new file takes over
  // the path while the old one lives on for those who hold it open.
  File before(path, FileMode::Read);
  copyFile(folder + "/secret", folder + "/copy");
  replaceFile(path, "new");
  char text[10];
  EXPECT_EQ(std::string(text, before.read(text, sizeof text)), "old") << "a reader keeps its file";
  // A missing source and a folder as source must both fail before the target is touched, which the
  // next check of its text confirms.
  EXPECT_THROW(copyFile(folder + "/none", path), FileError);
  EXPECT_THROW(copyFile(folder, path), FileError);
  EXPECT_EQ(readText(path), "new");
  EXPECT_EQ(readText(folder + "/copy"), "old");
  // Half-written files left behind by the failed copies would show up in this list.
  EXPECT_THAT(listFiles(folder), UnorderedElementsAre(path, folder + "/copy"));
}

TEST(Files, FoldersAndLists) {
  std::string folder = temporaryFolder();
  makeFolder(folder + "/a/b");
  makeFolder(folder + "/a/b");
  replaceFile(folder + "/1", "1");
  replaceFile(folder + "/a/b/2", "22");
  // The link leads back to a folder above itself, so a recursive listing that followed it would go
  // round in circles. The link is not listed as a file either.
  symlink((folder + "/a").c_str(), (folder + "/a/b/link").c_str());
  EXPECT_THAT(listFiles(folder), ElementsAre(folder + "/1"));
  EXPECT_THAT(listFiles(folder, true), UnorderedElementsAre(folder + "/1", folder + "/a/b/2"));
  EXPECT_THAT(listFolders(folder), ElementsAre(folder + "/a"));
  EXPECT_THROW(listFiles(folder + "/none"), FileError);

  EXPECT_TRUE(fileExists(folder + "/1"));
  EXPECT_FALSE(fileExists(folder + "/a"));
  EXPECT_TRUE(folderExists(folder + "/a"));
  EXPECT_FALSE(folderExists(folder + "/1"));
  EXPECT_EQ(fileSize(folder + "/a/b/2"), 2u);
  EXPECT_NEAR(fileTimes(folder + "/1").written, time(nullptr), 60);
  EXPECT_LE(fileTimes(folder + "/1").created, fileTimes(folder + "/1").written);

  // Moving onto an existing file replaces it.
  moveFile(folder + "/a/b/2", folder + "/1");
  EXPECT_EQ(readText(folder + "/1"), "22");
  deleteFile(folder + "/1");
  deleteFile(folder + "/1");
  deleteFolder(folder + "/a");
  deleteFolder(folder + "/a");
  EXPECT_TRUE(listFiles(folder, true).empty());
}

// Every path here stays in a folder that was made for this test.
TEST(Files, OnlyWhatLiesBelowTheClientsFoldersIsItsOwn) {
  const std::string all = temporaryFolder(), own = all + "/data";
  folders.persistentData = own;
  folders.temporaryCache = own + "/caches/cache";
  folders.streamingAssets = all + "/shipped";
  // The folders come before the links, because the first link is placed inside own, which this
  // loop brings into being. The name data2 begins like data, so comparing the paths as plain text
  // would wrongly let it in.
  for (const char* folder : {"/data/caches/cache/a", "/data/inner", "/shipped", "/data2", "/other"})
    makeFolder(all + folder);
  symlink((all + "/other").c_str(), (own + "/link").c_str());
  symlink(own.c_str(), (all + "/way in").c_str());

  // A path is judged by where it leads, after dots and links are worked out: "way in/inner" ends
  // up inside and passes, "link/file" ends up outside and fails. It need not exist yet. The
  // configured folders themselves are refused, as are relative paths.
  const std::pair<std::string, bool> cases[] = {{own + "/inner", true},
                                                {own + "/inner/", true},
                                                {own + "/new/file", true},
                                                {own + "/inner/../inner/./file", true},
                                                {own + "/caches/cache/a", true},
                                                {all + "/way in/inner", true},
                                                {own, false},
                                                {own + "/", false},
                                                {own + "/inner/..", false},
                                                {own + "/caches", false},  // holds the other folder
                                                {own + "/caches/cache", false},
                                                {own + "/../other", false},
                                                {own + "/new/../../other", false},
                                                {own + "/link", false},
                                                {own + "/link/file", false},
                                                {all + "/way in", false},
                                                {all + "/data2", false},
                                                {all + "/shipped/file", false},
                                                {"inner", false}};
  for (auto& [path, isOwn] : cases) {
    SCOPED_TRACE(path);
    if (isOwn) {
      // The path comes back as it was given, not in its resolved form.
      EXPECT_EQ(ownPath(path), path);
    } else {
      EXPECT_THROW(ownPath(path), FileError);
    }
  }
  // Restores the shared variable for other tests, and shows that with no folders set even a path
  // accepted above is refused.
  folders = {};
  EXPECT_THROW(ownPath(own + "/inner"), FileError) << "a device without folders";
}

TEST(Files, AFailureNamesPathAndReason) {
  try {
    readText("/none/here");
    // Reached only if readText does not throw.
    FAIL();
  } catch (const FileError& error) {
    EXPECT_STREQ(error.what(), "cannot open /none/here: No such file or directory");
  }
}

}  // namespace
