// Where the client learns of its game servers.
#include "core/client_version.h"
#include "core/helpers/utilities.h"
#include "core/records.h"
#include "core/script/lua_library.h"
#include "core/service_keys.h"
#include "launch/launch_fixture.h"
#include "launch/launch_info_mgr.h"
#include "launch/launch_patch_wnd.h"

namespace kvrn {
namespace {

using Window = CLaunchPatchWnd;

// Gives the servers as "ip:port" texts, sorted and joined by blanks, so that a comparison doesn't
// depend on the order in which the list holds them. An empty list gives "".
std::string textOf(const std::vector<Ref<IPPort>>& servers) {
  std::vector<std::string> texts;
  for (auto& server : servers) texts.push_back(server->ip + ":" + std::to_string(server->port));
  std::sort(texts.begin(), texts.end());
  return join(texts, " ");
}

// The tests reach the window by calling its routines directly. Every address that it can ask
// belongs to the scripted server, and the shipped configuration is written anew by those tests
// that need one.
struct ServersTest : LaunchTest {
  Window* window = SceneObject::create("Window")->add<Window>();

  ServersTest() {
    // The {0} in the address stands for the server group. With the group "7" that is set below,
    // the list is asked for at "/list_7". The file has to be written before readServiceKeys reads
    // it.
    replaceFile(data("keys"), R"({"CLaunchPatchWnd.SERVER_LIST_GROUP_S3_URL_CN": ")" +
                                  server.address("/list_{0}") + "\"}");
    readServiceKeys(data("keys"));
    patches().m_BuildConfig = {{"ipconfig_url", server.address("/servers")},
                               {"ipconfig_url_backup", server.address("/backup")}};
    Utilities::setServerGroupID("7");
  }
  // Puts a configuration where the installed package has its own. The file holds the text as
  // tolua_ddfile turns it, which works in place on the bytes, hence the copy of the constant text.
  static void ship(const std::string& config) {
    Bytes bytes = ByteView(config).copy();
    tolua_ddfile(bytes, bytes.size());
    replaceFile(shipped("IPConfig.txt"), bytes);
  }
};

TEST(LoginList, IsWholeOrNothing) {
  struct Case {
    const char *text, *servers;
  };
  for (auto& test : {
           // One bad entry costs the whole list, even after a good one: a name instead of a
           // number, a missing port, or a port of 0 or 65535. Empty entries between separators are
           // passed over, and so are a byte order mark and a line end. The last colon parts
           // address from port, so "::1:9001" gives "::1" and 9001.
           Case{"10.0.0.1:9001,9002;10.0.0.2:9001", "10.0.0.1:9001 10.0.0.1:9002 10.0.0.2:9001"},
           Case{";;10.0.0.1:9001,,;", "10.0.0.1:9001"},
           Case{"::1:9001\n", "::1:9001"},
           Case{"\uFEFF10.0.0.1:9001", "10.0.0.1:9001"},
           Case{"10.0.0.1:9001;example.com:9001", ""},
           Case{"10.0.0.1:9001;10.0.0.2", ""},
           Case{"10.0.0.1:65535", ""},
           Case{"10.0.0.1:0", ""},
           Case{"10.0.0.1:x", ""},
           Case{"<html>no: such page</html>", ""},
           Case{"", ""},
       }) {
    CapturedLog log;
    // The list starts with a server that no case expects, which shows that a parse replaces what
    // was there, and that a failed one leaves the list empty.
    std::vector<Ref<IPPort>> servers{make<IPPort>("9.9.9.9", 1)};
    // An expected text that isn't empty means that the parse has to return true.
    EXPECT_EQ(Window::ParseServerGroups(test.text, servers), *test.servers != 0) << test.text;
    EXPECT_EQ(textOf(servers), test.servers) << test.text;
    log.take();
  }
}

TEST_F(ServersTest, ANewerConfigurationCounts) {
  struct Case {
    const char *answer, *ip, *group;
    int32_t port;
  };
  for (auto& test : {
           Case{R"({"version": "4", "server_ip_official": "1.1.1.1"})", "9.9.9.9", "5", 80},
           Case{R"({"version": "5", "server_ip_official": "1.1.1.1", "server_port": "81",
                    "server_group_id": "6"})",
                "1.1.1.1", "6", 81},
           Case{R"({"version": "5", "server_ip_official": "1.1.1.1", "server_group_id": "../6"})",
                "1.1.1.1", "", 80},
           Case{R"({"version": "5", "server_group_id": "6"})", "9.9.9.9", "6", 80},
           Case{"<html>", "9.9.9.9", "5", 80},
       }) {
    // A configuration kept from the round before would compete with the shipped one, so each round
    // begins without it.
    deleteFile(data("IPConfig_v3.txt"));
    ship(R"({"version": "5", "server_ip_test": "9.9.9.9", "server_port": "80",
             "server_group_id": "5"})");
    server.answerOnly("GET", "/servers", {200, test.answer, {}, false});
    run(window->CheckIPConfigVersion());
    EXPECT_EQ(Utilities::ServerIP(), test.ip) << test.answer;
    EXPECT_EQ(Utilities::ServerPort(), test.port) << test.answer;
    EXPECT_EQ(Utilities::ServerGroupID(), test.group) << test.answer;
  }
  log.take();
}

TEST_F(ServersTest, TheBackupIsAskedWhenTheFirstFails) {
  // The shipped configuration has no version here, so that the "1" of the backup is enough to
  // count.
  ship("{}");
  server.answer("GET", "/backup", R"({"version": "1", "server_ip_official": "1.1.1.1"})");
  run(window->CheckIPConfigVersion());
  EXPECT_EQ(Utilities::ServerIP(), "1.1.1.1");
  // One request went to "/servers", which has no answer in this test, and one to "/backup".
  EXPECT_EQ(server.take().size(), 2u);
}

TEST_F(ServersTest, TheLastGoodLoginListIsKept) {
  server.answer("GET", "/list_7", "10.0.0.1:9001");
  run(window->CheckServerGroupIP());
  EXPECT_EQ(textOf(Utilities::ServerList), "10.0.0.1:9001");
  for (const ScriptedServer::Answer& answer :
       {ScriptedServer::Answer{200, "<html>", {}, false}, {404, "", {}, false}}) {
    // Without this the list in memory would still be the one of the first round, and the check
    // below would pass even if nothing had been kept.
    Utilities::ClearLoginList();
    server.answerOnly("GET", "/list_7", answer);
    run(window->CheckServerGroupIP());
    EXPECT_EQ(textOf(Utilities::ServerList), "10.0.0.1:9001") << answer.status;
  }
  log.take();
}

// For starts that ask nobody.
TEST_F(ServersTest, TheScriptsSaveAListForTheNextStart) {
  // The name of the saved file holds the group, as in loginlist_7_v3.txt, so the group has to be
  // set before the download.
  CClientVersion::g_ServerGroupId = "7";
  auto& info = *CLaunchInfoMgr::Instance();
  const std::string saved = data("loginlist_7_v3.txt");
  server.answer("GET", "/list_7", "10.0.0.1:9001");
  info.DownloadAndSaveLoginList("test");
  ASSERT_TRUE(clock.stepUntil([&] { return fileExists(saved); }));
  run(window->LoadLocalLoginList());
  EXPECT_EQ(textOf(Utilities::ServerList), "10.0.0.1:9001");

  const Bytes good = readBytes(saved);
  server.answerOnly("GET", "/list_7", {200, "<html>", {}, false});
  info.DownloadAndSaveLoginList("test");
  // That nothing is written can't be waited for. The request is awaited instead, and a few more
  // steps give its answer time to be handled before the file is compared.
  ASSERT_TRUE(clock.stepUntil([&] { return server.take().size() >= 1; }));
  clock.step(0.1, 5);
  EXPECT_EQ(readBytes(saved), good);
  log.take();
}

TEST_F(ServersTest, ANoticeTellsTheHoursOfMaintenance) {
  auto& info = *CLaunchInfoMgr::Instance();
  const std::string notice = "REPLACE_SERVER_STOP_TIME_OFFSET h (REPLACE_SERVER_STOP_TIME)";
  struct Case {
    const char *times, *text;
  };
  // From 2:00 to 6:30 makes 4.5 hours, and over midnight the date counts too, which makes 24. A
  // text without hours leaves the placeholders as they are, although good hours were set in the
  // round before.
  for (auto& test : {Case{"2024.3.1-2:00~2024.3.1-6:30", "4.5 h (2024.3.1-2:00~2024.3.1-6:30)"},
                     Case{"2024.3.1-2:00~2024.3.2-2:00", "24 h (2024.3.1-2:00~2024.3.2-2:00)"},
                     Case{"soon", notice.c_str()}}) {
    info.SetServerStopTimeInfo(test.times);
    // An empty text must not wipe out the hours that were set just before.
    info.SetServerStopTimeInfo("");
    EXPECT_EQ(info.GenerateStopNoticeContent(notice), test.text);
  }
  log.expect("regex match fail");
}

}  // namespace
}  // namespace kvrn
