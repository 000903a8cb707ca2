// The log's way into its files, past the filter that keeps players' devices silent.
#include <filesystem>
#include <thread>

#include "core/helpers/utilities.h"
#include "engine/base/files.h"
#include "engine/script/script_error.h"
#include "platform/phone_fixture.h"
#include "qa/log_handler.h"
#include "qa/message_log_handler.h"

namespace kvrn {
namespace {

struct LogFiles : PhoneTest {
  const std::string folder = folders.persistentData + "/Log";

  static LogHandler* writer() { return SceneObject::create("DebugHandler")->add<LogHandler>(); }
  std::vector<std::string> names() const {
    std::vector<std::string> names;
    for (auto& path : listFiles(folder)) names.push_back(path.substr(folder.size() + 1));
    std::sort(names.begin(), names.end());
    return names;
  }
};

TEST_F(LogFiles, HoldEveryLineOfARun) {
  LogHandler* handler = writer();
  log::info("first");
  log::exception(ScriptError("no card", "at deal"));
  for (auto kind : {LogKind::Error, LogKind::Assert, LogKind::Warning}) {
    log::handler()->line({kind, "text", "stack"});
  }
  log::error("none");
  clock.setWallClock(DateTime({2024, 3, 2}));
  log::info("after midnight");
  handler->setEnabled(false);
  log::info("unheard");
  handler->setEnabled(true);
  log::info("é");
  const std::string expected =
      "\xEF\xBB\xBF"
      "Log\tfirst\n"
      "Exception\tScriptError: no card\nat deal\n"
      "Error\ttext\nstack\n"
      "Assert\ttext\n"
      "Warning\ttext\nstack\n"
      "Error\tnone\n\n"
      "Log\tafter midnight\n"
      "Log\té\n";
  EXPECT_EQ(ByteView(readBytes(folder + "/log20240301.txt")).text(), expected);
  EXPECT_EQ(names(), Texts{"log20240301.txt"});
  log.take();
}

TEST_F(LogFiles, KeepLinesOfManyThreadsApart) {
  writer();
  std::vector<std::thread> threads;
  for (char letter : {'a', 'b', 'c', 'd'}) {
    threads.emplace_back([letter] {
      for (int i = 0; i < 100; ++i) log::info(std::string(500, letter));
    });
  }
  for (auto& thread : threads) thread.join();
  std::map<std::string, int> lines;
  for (auto& line : readLines(folder + "/log20240301.txt")) ++lines[line];
  ASSERT_EQ(lines.size(), 4u);
  for (auto& [line, count] : lines) EXPECT_EQ(count, 100) << line.substr(0, 10);
  log.take();
}

TEST_F(LogFiles, MakeRoomForNewOnes) {
  const Texts all{"log20240101.txt", "log20240102.txt", "log20240103.txt",
                  "log20240104.txt", "log20240105.txt", "notes"};
  makeFolder(folder);
  for (auto& name : all) replaceFile(folder + "/" + name, "x");
  std::filesystem::resize_file(folder + "/notes", LogHandler::DIR_SIZE_LIMITED - 6);
  writer();
  EXPECT_EQ(names(), all);
  std::filesystem::resize_file(folder + "/notes", LogHandler::DIR_SIZE_LIMITED - 5);
  writer();
  EXPECT_EQ(names(), Texts(all.begin() + 2, all.end()));
}

TEST_F(LogFiles, TellOfAFullDiskOnce) {
  writer();
  deleteFolder(folder);
  replaceFile(folder, "in the way");
  for (int i = 0; i < 3; ++i) log::info("lost");
  log.expect("FileError");
  EXPECT_EQ(log.take().size(), 3u);

  EXPECT_EQ(writer()->logFilePath(), "");
  log.expect("FileError");
  log::info("lost, too");
  EXPECT_EQ(log.take().size(), 1u);
}

// --- The filter ---

struct LogFilter : LogFiles {
  // What one line of each kind leaves behind the filter.
  Texts passed() {
    make<MessageLogHandler>();
    log::info("a");
    log::error("b");
    log::exception(std::runtime_error("c"));
    return log.take();
  }
};

TEST_F(LogFilter, SilencesPlayersDevices) {
  const Texts all{"Log: a", "Error: b", "Exception: runtime_error: c"};
  writer();
  bool isPlayers = true;
  hotfix<& Utilities::IsEvtq> = [&] { return isPlayers; };
  EXPECT_EQ(passed(), Texts{});
  EXPECT_FALSE(fileExists(folder + "/log20240301.txt"));
  isPlayers = false;
  EXPECT_EQ(passed(), all);
  isPlayers = true;
  makeFolder(folders.persistentData + "/LOG_ENABLE");
  EXPECT_EQ(passed(), all);
  EXPECT_TRUE(fileExists(folder + "/log20240301.txt"));
}

// The question goes to a script, which may log and fail.
TEST_F(LogFilter, AsksNobodyTwice) {
  run(R"(
    asked = 0
    hotfix(Utilities, 'IsEvtq', function()
      asked = asked + 1
      D.LogError('asked')
      if asked > 1 then error('no answer') end
      return false
    end)
    M = MessageLogHandler.Instance)");
  log::info("a");
  EXPECT_EQ(log.take(), Texts{"Log: a"});  // before the first answer there is silence
  log::info("b");
  EXPECT_EQ(run("return asked"), "2");
  log.expect("Error: asked");
  log.expect("no answer");
  EXPECT_EQ(log.take(), Texts{"Log: b"});
  run("hotfix(Utilities, 'IsEvtq', nil)");
}

}  // namespace
}  // namespace kvrn
