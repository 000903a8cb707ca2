/*
 * Packs and unpacks archives in temporary folders, then compares what is on the disk or in the
 * archive. The two helpers turn a folder and an archive into sorted texts, so that the order in
 * which files are listed doesn't matter.
 */
#include "launch/patch/zip_helper.h"

#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "support/test_data.h"

namespace kvrn {
namespace {

// The folder must come without a slash at its end, because one character after it is cut off.
// Empty folders leave no trace in the result.
std::vector<std::string> filesIn(const std::string& folder) {
  std::vector<std::string> files;
  for (auto& path : listFiles(folder, true)) {
    files.push_back(path.substr(folder.size() + 1) + "=" + readText(path));
  }
  std::sort(files.begin(), files.end());
  return files;
}

std::vector<std::string> entriesOf(const std::string& archive) {
  std::vector<std::string> names;
  auto opened = ZipArchive::openFile(archive);
  for (auto& entry : opened->entries()) names.push_back(entry.name);
  std::sort(names.begin(), names.end());
  return names;
}

using Texts = std::vector<std::string>;

TEST(ZipHelper, UnpacksBelowTheFolder) {
  std::string folder = temporaryFolder();
  ZipWriter writer;
  for (const char* name : {"a/b/c.txt", "/d.txt", "a/../e.txt", "f/g/"}) writer.add(name, "new");
  Bytes archive = writer.finish();
  replaceFile(folder + "/e.txt", "old");

  // With false a file that exists is kept, so e.txt stays old; with true, below, it is replaced.
  ZipHelper::UnZipBytes(archive, folder, "", false);
  EXPECT_EQ(filesIn(folder), (Texts{"a/b/c.txt=new", "d.txt=new", "e.txt=old"}));
  EXPECT_TRUE(folderExists(folder + "/f/g"));
  ZipHelper::UnZipBytes(archive, folder + "/", "", true);
  EXPECT_EQ(readText(folder + "/e.txt"), "new");

  writer.add("kept.txt", "");
  // Seen from folder/a this leads to folder/x.txt, outside the target. Unpacking throws there, but
  // kept.txt, which comes earlier, has been written by then.
  writer.add("a/../../x.txt", "");
  EXPECT_THROW(ZipHelper::UnZipBytes(writer.finish(), folder + "/a", "", true), ZipError);
  EXPECT_TRUE(fileExists(folder + "/a/kept.txt"));
  EXPECT_FALSE(fileExists(folder + "/x.txt"));
  EXPECT_THROW(ZipHelper::UnZip(folder + "/none.zip", folder, "", true), ZipError);
}

TEST(ZipHelper, Packs) {
  std::string folder = temporaryFolder(), archive = temporaryFolder() + "/x.zip";
  makeFolder(folder + "/a/empty");
  replaceFile(folder + "/a/b.txt", "B");
  replaceFile(folder + "/c.txt", "C");

  ZipHelper::ZipFileDirectory(folder, archive);
  // The empty folder gets no entry.
  EXPECT_EQ(entriesOf(archive), (Texts{"a/b.txt", "c.txt"}));
  std::string copy = temporaryFolder();
  ZipHelper::UnZip(archive, copy, "", true);
  EXPECT_EQ(filesIn(copy), filesIn(folder));

  // Files of a list lose their folders; a missing file and a folder are skipped. The archive is
  // written anew each time.
  ZipHelper::ZipFileList({folder + "/a/b.txt", folder + "/none", folder + "/a", folder + "/c.txt"},
                         archive, 9, 0);
  EXPECT_EQ(entriesOf(archive), (Texts{"b.txt", "c.txt"}));
  ZipHelper::ZipFile(folder + "/c.txt", archive);
  EXPECT_EQ(entriesOf(archive), Texts{"c.txt"});
  ZipHelper::ZipFile(folder + "/c.txt", "d/e", archive, 0);
  EXPECT_EQ(entriesOf(archive), Texts{"d/e"});
  try {
    ZipHelper::ZipFile(folder + "/none", archive);
    ADD_FAILURE();
  } catch (const std::exception& error) {
    EXPECT_EQ(error.what(), "file not exist: " + folder + "/none");
  }
}

}  // namespace
}  // namespace kvrn
