// All that testers and scripts send to the developers arrives as it was.
#include "app/game_main.h"
#include "core/service_keys.h"
#include "engine/base/files.h"
#include "platform/phone_fixture.h"
#include "qa/auto_qa_test_info.h"
#include "qa/log_handler.h"
#include "support/screen.h"
#include "support/scripted_server.h"

namespace kvrn {
namespace {

using Reports = PhoneTest;

// Runs the log file, a report with a picture and two posts from scripts through the real senders
// to one local server, then compares the received bytes with what was sent. The "é" shows that
// text beyond ASCII survives.
TEST_F(Reports, Arrive) {
  Screen screen(40, 30);
  ScriptedServer server;
  const std::string keys = temporaryFolder() + "/keys.json";
  // The address of the log server comes from the keys file, so that has to be written and read
  // before the scripts upload.
  replaceFile(keys, jsonText(Json{{"LogReporter.LogServer", server.address()}}));
  readServiceKeys(keys);
  // The handler must be there before the error is logged, or the line would be missing from the
  // file that is uploaded.
  SceneObject::create("DebugHandler")->add<LogHandler>();
  SceneObject* main = SceneObject::create("Main");
  main->add<GameMain>();
  auto* qa = main->add<AutoQATestInfo>();
  clock.step(0.02);
  qa->CHIRP_URL = server.address("/bug");
  // Four paths for four senders; the wait below counts on exactly these.
  for (auto path : {"/openapi/uploadgamelog", "/bug", "/form", "/json"}) {
    server.answer("POST", path, "");
  }

  run("address = '" + server.address() + "'");
  run(R"(
    D.LogError('the card is gone')
    LogReporter.UploadLogFile(7, 'Ann')
    local QA = Kvrn.Test.AutoQATestInfo.Inst
    QA:SendChirp('bug', 'screen.png', 'Ann', 'Where is my card?')
    QA:SendHttpPost('{"url": "' .. address .. '/form", "card": "é"}')
    QA:SendHttpWithMethodAndHeader('{"url": "' .. address .. '/json", "method": "POST", "card": 5}')
  )");
  std::map<std::string, ScriptedServer::Request> arrived;
  // The requests come over several frames and in no fixed order. The map sorts them by path and
  // keeps them, since take() hands each out once.
  ASSERT_TRUE(clock.stepUntil([&] {
    for (auto& request : server.take()) arrived[request.path] = request;
    return arrived.size() == 4;
  }));
  log.expect("the card is gone");

  const std::string written(ByteView(readBytes(LogHandler::fileOfToday())).text());
  const std::string sent = arrived["/openapi/uploadgamelog"].parts.at(0).bytes;
  EXPECT_TRUE(contains(sent, "Error\tthe card is gone\n"));
  // The file may grow after it was sent, so what arrived has to be its beginning, not the whole.
  EXPECT_EQ(sent, written.substr(0, sent.size()));
  const auto& report = arrived["/bug"].parts;
  // The message is the fourth part and the picture the fifth, compared with the file that
  // SendChirp left in the data folder.
  ASSERT_EQ(report.size(), 5u);
  EXPECT_EQ(report[3].bytes, "Where is my card?");
  EXPECT_EQ(report[4].bytes, readText(folders.persistentData + "/screen.png"));
  EXPECT_EQ(arrived["/form"].parts.at(0).bytes, "é");
  // "url" and "method" steer the sending and are taken out; the rest is the body, with the number
  // still a number.
  EXPECT_EQ(arrived["/json"].body, R"({"card":5})");
}

}  // namespace
}  // namespace kvrn
