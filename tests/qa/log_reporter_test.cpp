// What the developers get of the log, by a server on this machine.
#include "qa/log_reporter.h"

#include "engine/frame/routine.h"
#include "net/http/http_fixture.h"
#include "qa/log_handler.h"

namespace kvrn {
namespace {

struct LogUploads : HttpTest {
  LogUploads() {
    D::SetLogLevel(D::INFO);
    SceneObject::create("DebugHandler")->add<LogHandler>();
    engine::log::info("dealt");
    setKeys({{"LogReporter.LogServer", server.address()}});
  }
  // What the log tells of the upload.
  std::string upload() {
    log.take();
    run("LogReporter.UploadLogFile(123456, 'Ann')");
    std::string told;
    EXPECT_TRUE(clock.stepUntil([&] {
      for (auto& line : log.take()) {
        const size_t at = line.find(" upload ");
        if (at != line.npos) told = line.substr(line.rfind(' ', at - 1) + 1);
      }
      return !told.empty();
    }));
    return told;
  }
};

TEST_F(LogUploads, SendTheFileOfToday) {
  const std::string file = std::string(ByteView(readBytes(LogHandler::fileOfToday())).text());
  server.answer("POST", "/openapi/uploadgamelog", "stored");
  EXPECT_EQ(upload(),
            "SUCCESS upload Ann log finished:  " + server.address("/openapi/gamelog/123456.txt"));
  auto requests = server.take();
  ASSERT_EQ(requests.size(), 1u);
  ASSERT_EQ(requests[0].parts.size(), 1u);
  const auto& part = requests[0].parts[0];
  EXPECT_EQ(part.name + " " + part.fileName + " " + part.type,
            "file 123456.txt application/octet-stream");
  EXPECT_EQ(part.bytes.substr(0, file.size()), file);

  // Scripts may name another service.
  run("LogReporter.LogFileServerURL = '" + server.address("/own") +
      "' LogReporter.LogFileServerFilePos = 'https://logs/'");
  server.answer("POST", "/own", "stored");
  EXPECT_EQ(upload(), "SUCCESS upload Ann log finished:  https://logs/123456.txt");
  server.take();

  // The run goes on after midnight, and so does its file.
  clock.setWallClock(DateTime({2024, 3, 2}));
  run("LogReporter.UploadLogFile(123456, 'Ann')");
  clock.step(0.1, 5);
  EXPECT_TRUE(server.take().empty());
}

TEST_F(LogUploads, TellWhyTheyFail) {
  server.answer("POST", "/openapi/uploadgamelog", Answer{500, "broken", {}, false});
  EXPECT_TRUE(upload().starts_with("FAIL upload Ann 123456log: ")) << "an error of the server";
  setKeys(Json::object());
  EXPECT_TRUE(upload().starts_with("FAIL upload Ann 123456log: ")) << "a build without a service";
}

TEST_F(LogUploads, SendTexts) {
  server.answer("POST", "/report", "");
  const RoutineHandle report =
      runRoutine(LogReporter::DoReport(server.address("/report"), "a=b&c é"));
  EXPECT_TRUE(clock.stepUntil([&] { return report->ended(); }));
  EXPECT_EQ(server.take().at(0).body, "logdata=a%3Db%26c%20%C3%A9");
}

TEST_F(LogUploads, WriteTexts) {
  const std::string folder = folders.temporaryCache + "/new";
  run("function write(...) LogReporter.WriteTxtToFile('" + folder + "', 'a.txt', ...) end");
  run("write('', true) write(nil, true)");
  EXPECT_FALSE(folderExists(folder));
  run("write('one', false) write('two', false)");
  EXPECT_EQ(readText(folder + "/a.txt"), "onetwo");
  run("write('é', true) write('', true)");
  EXPECT_EQ(readText(folder + "/a.txt"), "é");
}

}  // namespace
}  // namespace kvrn
