/*
 * Calls HTTPHelper mostly from scripts and checks what the callbacks get, what the server
 * received, and what is logged or reported. The callbacks append their arguments to one text with
 * a blank behind each, and heard() waits for that text and empties it, so "true text " stands for
 * two arguments. The server's list of requests is emptied by take(), which is why tests call it
 * before a step whose requests they want to see alone.
 */
#include "net/http/http_helper.h"

#include "core/records.h"
#include "engine/base/hash.h"
#include "engine/frame/routine.h"
#include "http_fixture.h"

namespace kvrn {
namespace {

TEST_F(HttpTest, ScriptsGetTexts) {
  server.answer("GET", "/good", "text");
  server.answer("GET", "/bad", Answer{404, "no page", {}});
  server.answer("GET", "/empty", "");
  for (std::string get : {"SimpleHttpGet", "QASimpleHttpGet"}) {
    run("H." + get + "('" + server.address("/good") + "', note, 0)");
    // Both functions keep the same contract: a flag, then the body. On a failure the page of the
    // server is handed over, not the status.
    EXPECT_EQ(heard(), "true text ");
    run("H." + get + "('" + server.address("/bad") + "', note, 5)");
    EXPECT_EQ(heard(), "false no page ");
  }
  EXPECT_TRUE(server.take()[0].query.starts_with("timestamp="));
  run("H.SimpleHttpGet('" + server.address("/empty") + "', note, 5)");
  // An empty body is a success here, and its two blanks are those of the flag and of the empty
  // text.
  EXPECT_EQ(heard(), "true  ");
  // The second server is gone at the end of this line, so nobody listens at its address when the
  // request goes out.
  run("H.SimpleHttpGet('" + ScriptedServer().address() + "', note, 5)");
  EXPECT_EQ(heard(), "false  ");

  server.take();
  run("H.SimpleHttpGet('" + server.address("/good") + "', nil, 5)");
  // Without a callback the request must still be sent. The steps after it let the answer come in,
  // which has nobody to go to.
  EXPECT_TRUE(clock.stepUntil([&] { return !server.take().empty(); }));
  clock.step(0.1, 5);
}

TEST_F(HttpTest, ScriptsPost) {
  server.answer("POST", "/form", "done");
  server.answer("POST", "/refused", Answer{500, "why", {}});
  // The entry with a number as its key is left out of the form. Names and values are
  // percent-encoded as UTF-8, so the blank becomes %20 and ü becomes %C3%BC.
  run("H.SimpleHttpPost('" + server.address("/form") + "', {['a b'] = 'ü', [1] = 'x'}, note)");
  EXPECT_EQ(heard(), "true done ");
  EXPECT_EQ(server.take()[0].body, "a%20b=%C3%BC");
  run("H.SimpleHttpPost('" + server.address("/refused?token=SECRET") + "', {}, note)");
  EXPECT_EQ(heard(), "false why ");
  // The value of the token must not get into the log.
  log.expect("SimpleHttpPostImpl error, code: 500, url: " + server.address("/refused?token=***"));

  server.take();
  run("H.SimpleHttpPostHeaderRawBody('" + server.address("/form") +
      "', 5, '{}', {['X-Key'] = 7}, note)");
  EXPECT_EQ(heard(), "true done ");
  auto request = server.take().at(0);
  EXPECT_EQ(request.body, "{}");
  EXPECT_EQ(request.headers["x-key"], "7");
  // Unlike SimpleHttpPost, this one tells the status and not the body "why".
  run("H.SimpleHttpPostHeaderRawBody('" + server.address("/refused") + "', 5, '', nil, note)");
  EXPECT_EQ(heard(), "false HTTP status 500 ");
  server.take();
  // The script sees a real line break in the value, which would begin another header. The request
  // is refused before it is sent, so the list emptied just before stays empty.
  run("H.SimpleHttpPostHeaderRawBody('" + server.address("/form") +
      "', 5, '', {Key = 'a\\r\\nHost: b'}, note)");
  EXPECT_EQ(heard(), "false a header with characters that are not allowed ");
  EXPECT_TRUE(server.take().empty());
}

TEST_F(HttpTest, WhatAScriptSendsArrives) {
  // The script keeps none of the requests, so the collector may take them while they are under
  // way. It runs twice, since Lua frees an object with a finalizer in the cycle after the one that
  // finalized it.
  run("for i = 1, 20 do WebRequest('GET', '" + server.address("/a") +
      "'):send() end collectgarbage() collectgarbage()");
  size_t count = 0;
  // The requests come in over several steps and each take() empties the list, so they are added
  // up.
  EXPECT_TRUE(clock.stepUntil([&] { return (count += server.take().size()) == 20; }));
}

TEST_F(HttpTest, TheServerListHasOneResult) {
  server.answer("GET", "/list", "servers");
  server.answer("GET", "/empty", "");
  server.answer("GET", "/bad", Answer{503, "closed", {}});
  HTTPHelper::m_ServerListDownloadOk = [&](const std::string& text) {
    run("note('ok " + text + "')");
  };
  HTTPHelper::m_ServerListDownloadFailed = [&](const std::string& text) {
    run("note('failed " + text + "')");
  };
  // The second call comes before the first has its answer, and from then on the first must stay
  // silent. The further steps below show that its failure doesn't come late either.
  HTTPHelper::GetServerlist(server.address("/bad"));
  HTTPHelper::GetServerlist(server.address("/list"));
  EXPECT_EQ(heard(), "ok servers ");
  clock.step(0.1, 5);
  EXPECT_EQ(run("return heard"), "");

  // A list without text is a failure, although the status is 200.
  HTTPHelper::GetServerlist(server.address("/empty"));
  EXPECT_EQ(heard(), "failed  ");
  log.expect("Server List Download Failed!!");
  HTTPHelper::GetServerlist(server.address("/bad"));
  EXPECT_EQ(heard(), "failed closed ");
  log.expect("Code: 503; Error: HTTP status 503");
  HTTPHelper::GetServerlist("");
  log.expect("serverListUrl is null");

  // The callbacks are static and would outlive the test. Destroying a helper lets go of them.
  auto* helper = SceneObject::create("helper")->add<HTTPHelper>();
  destroyNow(&helper->object());
  EXPECT_FALSE(HTTPHelper::m_ServerListDownloadOk);
}

TEST_F(HttpTest, ScriptsDownloadFilesAndPictures) {
  // The length is given because the text has a zero byte inside, which must not end it on the way
  // to the script.
  server.answer("GET", "/file", std::string("a\0b", 3));
  run("H.DownloadFileFromURL('" + server.address("/file") +
      "', function(ok, data, code, error) note(ok, #data, code, error) end)");
  EXPECT_EQ(heard(), "true 3 200  ");
  EXPECT_EQ(events({}), "");
  // The script fails on purpose. Its error is logged, and the failed download is reported all the
  // same, with the token masked.
  run("H.DownloadFileFromURL('" + server.address("/none?token=SECRET") +
      "', function(ok, data, code, why) note(ok, data == nil, code, why) error('broken') end)");
  EXPECT_EQ(heard(), "false true 404 HTTP status 404 ");
  log.expect("broken");
  EXPECT_EQ(events({"url", "error"}),
            "client_app_download_url_failed url=" + server.address("/none?token=***") +
                " error=HTTP status 404\n");

  server.answer("GET", "/png", png(3));
  server.answer("GET", "/text", "no picture");
  for (auto& [path, size] : std::map<std::string, int>{{"/png", 3}, {"/text", 0}, {"/none", 0}}) {
    int width = -1;
    runRoutine(HTTPHelper::LoadTextureFromURL(
        server.address(path),
        [&](const Ref<Texture2D>& texture) { width = texture ? texture->width() : 0; }));
    EXPECT_TRUE(clock.stepUntil([&] { return width >= 0; }));
    EXPECT_EQ(width, size) << path;
  }
}

TEST_F(HttpTest, NoticesComeInThePlayersLanguage) {
  PatchMgr::Inst()->m_BuildConfig = {
      {"server_close_notice_url", server.address("/%BUILDTYPEFLAG%/close.txt")},
      {"server_stop_time_url", server.address("/time.txt")},
      {"other", server.address("/other")}};
  // Gives the text, whether it was new, and the paths in the order they were asked for, as in "for
  // all new /a /b". A failure without paths behind it never got to the server.
  auto load = [&](int type, const std::string& name = "") {
    server.take();
    std::string result;
    auto handler = make<LoadCompletedHandler>();
    handler->OnLoadCompleted = [&](const std::string& text, bool isNew) {
      result = text + (isNew ? " new" : " old");
    };
    handler->OnLoadFail = [&](const std::string& message) { result = "failed " + message; };
    runRoutine(HTTPHelper::LoadBulletinInfo(type, handler, name));
    EXPECT_TRUE(clock.stepUntil([&] { return !result.empty(); }));
    for (auto& request : server.take()) result += " " + request.path;
    return result;
  };

  // The file for the player's language is tried first, and the plain one when it is missing. Once
  // the first exists, one request is enough.
  server.answer("GET", "/android/close.txt", "for all");
  EXPECT_EQ(load(1), "for all new /android/close_new_AR.txt /android/close.txt");
  server.answer("GET", "/android/close_new_AR.txt", "für AR");
  EXPECT_EQ(load(1), "für AR new /android/close_new_AR.txt");
  // The hash of the last text is kept for each type, so the same text is old the second time.
  EXPECT_EQ(load(1), "für AR old /android/close_new_AR.txt");
  EXPECT_EQ(PatchMgr::Inst()->m_LocalData->GetBulletinMD5(1), md5Text("für AR"));

  server.answer("GET", "/time.txt", "12:00");
  // This type has no file for each language, so the plain address is asked at once.
  EXPECT_EQ(load(3), "12:00 new /time.txt");
  EXPECT_EQ(load(9, "other"), "failed AR-----" + server.address("/other") +
                                  "-----404:HTTP status 404 /other_AR.txt /other");
  // No address is known for this type, so it fails without a request.
  EXPECT_EQ(load(7), "failed 7---------url is empty");
  EXPECT_FALSE(HTTPHelper::GetLocalizeUrl(3, "x"));
  log.expect("!!! invalid eType: 3");
}

// The last four digits are the host and the rest is the number of the user: 1234567 gives 4567 and
// 123.
TEST_F(HttpTest, PlayersNumbersHaveTwoParts) {
  EXPECT_EQ(run("return H.GetHostByPlayerId(1234567) .. ' ' .. H.GetUserNumByPlayerId(1234567)"),
            "4567 123");
}

}  // namespace
}  // namespace kvrn
