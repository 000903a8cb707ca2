/*
 * Checks that settings survive a round trip through their JSON file and that trouble with the file
 * loses nothing. Changes are held in memory until saveIfChanged or save writes them, and a second
 * Settings on the same path shows what reached the file. The failures covered are damaged content,
 * a file that can't be opened, a folder that doesn't exist yet and a process killed in the middle
 * of saving.
 */
#include "engine/base/settings.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/files.h"
#include "support/captured_log.h"
#include "support/no_file_handles.h"
#include "support/test_data.h"

using namespace engine;

namespace {

TEST(Settings, ValuesComeBack) {
  std::string path = temporaryFolder() + "/settings.json";
  Settings first(path);
  first.set("name", "Zoë \"Z\"\n");
  // Written as a difference because 2147483648 doesn't fit an int.
  first.set("count", -2147483647 - 1);
  first.set("empty", "");
  first.set("gone", 1);
  first.remove("gone");
  first.saveIfChanged();

  Settings second(path);
  EXPECT_EQ(second.getText("name"), "Zoë \"Z\"\n");
  EXPECT_EQ(second.getInt("count"), -2147483647 - 1);
  EXPECT_TRUE(second.has("empty"));
  EXPECT_EQ(second.getText("empty", "x"), "");
  EXPECT_FALSE(second.has("gone"));
  // The default stands for a missing value and for one of the other kind.
  EXPECT_EQ(second.getInt("name", 5), 5);
  EXPECT_EQ(second.getText("count"), "");
  EXPECT_EQ(second.getText("gone", "x"), "x");

  // With the file gone, its return tells whether a call has written.
  deleteFile(path);
  second.saveIfChanged();
  EXPECT_FALSE(fileExists(path)) << "nothing has changed";
  second.save();
  EXPECT_TRUE(fileExists(path));
}

TEST(Settings, DamagedFileIsPutAside) {
  // Empty, cut off, not an object, a fraction, and one above the largest int: each makes the whole
  // file count as damaged. Its content is kept beside it under another name.
  for (std::string damaged : {"", "{\"a\": 1", "[\"a\"]", "{\"a\": 1.5}", "{\"a\": 2147483648}"}) {
    CapturedLog log;
    std::string path = temporaryFolder() + "/settings.json";
    replaceFile(path, damaged);
    Settings store(path);
    log.expect("Error: the settings are damaged");
    EXPECT_FALSE(store.has("a"));
    EXPECT_EQ(readText(path + ".damaged"), damaged);
    store.set("a", 2);
    store.save();
    EXPECT_EQ(Settings(path).getInt("a"), 2);
  }
}

TEST(Settings, StaysWholeWhileItCantBeOpened) {
  CapturedLog log;
  std::string path = temporaryFolder() + "/settings.json";
  replaceFile(path, R"({"kept": 1, "changed": 1, "removed": 1})");
  std::optional<Settings> store;
  {
    // The file can't be read in this block, so the store doesn't know "kept". The later save has
    // to merge the two changes into the file's content instead of overwriting it with them.
    NoFileHandles none;
    store.emplace(path);
    store->set("changed", 2);
    store->remove("removed");
    store->saveIfChanged();
    EXPECT_FALSE(store->has("removed"));
  }
  // The failed opening and the failed save make one log entry together.
  EXPECT_EQ(log.take().size(), 1u);
  store->saveIfChanged();
  Settings again(path);
  EXPECT_EQ(again.getInt("kept"), 1);
  EXPECT_EQ(again.getInt("changed"), 2);
  EXPECT_FALSE(again.has("removed"));
}

TEST(Settings, FailedSaveIsLoggedOnceAndTriedAgain) {
  CapturedLog log;
  std::string folder = temporaryFolder() + "/later";
  Settings store(folder + "/settings.json");
  store.set("a", 1);
  store.saveIfChanged();
  store.saveIfChanged();
  EXPECT_EQ(log.take().size(), 1u);
  makeFolder(folder);
  store.save();
  EXPECT_EQ(Settings(folder + "/settings.json").getInt("a"), 1);
}

TEST(Settings, ProcessKilledWhileSaving) {
  std::string path = temporaryFolder() + "/settings.json";
  const std::string values[] = {std::string(300000, 'a'), std::string(300000, 'b')};
  Settings store(path);
  store.set("key", values[0]);
  store.save();
  for (int round = 0; round < 15; ++round) {
    pid_t child = fork();
    if (child == 0) {
      // Starts with the value that is not in the file yet, then alternates until the process is
      // killed.
      for (int i = 1;; ++i) {
        store.set("key", values[i % 2]);
        store.save();
      }
    }
    // The waits grow from 3 to 22.6 ms, so that the kill hits different moments of saving.
    usleep(3000 + 1400 * round);
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    std::string found = Settings(path).getText("key");
    // Either whole value is right; a mixture or a part is not. The length is printed because the
    // values are far too long.
    ASSERT_TRUE(found == values[0] || found == values[1]) << found.size();
  }
}

}  // namespace
