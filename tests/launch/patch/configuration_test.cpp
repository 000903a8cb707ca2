#include "app/app_client.h"
#include "core/local_data.h"
#include "core/script/lua_host_manager.h"
#include "core/script/lua_library.h"
#include "engine/base/settings.h"
#include "launch/launch_fixture.h"

namespace kvrn {
namespace {

struct ConfigurationTest : LaunchTest {
  static void scramble(const std::string& path, const std::string& text) {
    Bytes bytes = ByteView(text).copy();
    tolua_ddfile(bytes, bytes.size());
    replaceFile(path, bytes);
  }
  void setIdentity(const std::string& uuid) { answer("LoadUUIDFromLocal", uuid); }
};

TEST_F(ConfigurationTest, OnlyAWholeBuildConfigurationCounts) {
  struct Case {
    const char *file, *url;
    bool loaded;
  };
  patches().m_BuildConfig = {{"game_url", "old"}};
  for (auto& test : {Case{R"({"game_url": "new"})", "new", true}, Case{"", "new", false},
                     Case{"<html>", "new", false}, Case{R"({"game_url": 1})", "new", false}}) {
    replaceFile(shipped("build_config.json"), test.file);
    std::optional<bool> loaded;
    run(patches().LoadBuildConfig([&](bool answer) { loaded = answer; }));
    EXPECT_EQ(loaded, test.loaded) << test.file;
    EXPECT_EQ(patches().GetBuildConfig("game_url"), test.url) << test.file;
    if (!test.loaded) log.expect("~~~~LoadBuildConfig Fail!");
  }
  EXPECT_EQ(patches().GetBuildConfigWithDefaultValue("ipconfig_url", "usual"), "usual");
  log.expect("buildConfig has no this key:ipconfig_url");
}

TEST_F(ConfigurationTest, TheDevicesIdentityDecidesOnTheTolerantWay) {
  struct Case {
    const char* uuid;
    float ratio;
    bool isOn;
    int32_t number;
  };
  for (auto& test : {Case{"device-ff", 1, true, 255}, Case{"device-80", 0.5f, false, 128},
                     Case{"device-7f", 0.5f, true, 127}, Case{"device-zz", 1, false, 0},
                     Case{"7", 1, false, 0}}) {
    CAppClient::ClearLocalUUID();
    setIdentity(test.uuid);
    std::string lastTwo;
    int32_t number = -1;
    float pivot = 0;
    EXPECT_EQ(patches().HasVersionFailSkipFlagNewWay(test.ratio, lastTwo, number, pivot), test.isOn)
        << test.uuid;
    EXPECT_EQ(number, test.number) << test.uuid;
  }
  log.expect("identity ends with zz");
  log.expect("identity ends with 7");
}

TEST_F(ConfigurationTest, OfTheServersAddressesTheNewerOnesCount) {
  struct Case {
    const char *cache, *built, *ip;
  };
  const char* shippedOne = R"({"version": "5", "ip": "shipped"})";
  for (auto& test :
       {Case{"", shippedOne, "shipped"},
        Case{R"({"version": "3", "ip": "cache"})", shippedOne, "shipped"},
        Case{R"({"version": "5", "ip": "cache"})", shippedOne, "cache"},
        Case{R"({"ip": "cache"})", shippedOne, "shipped"}, Case{"broken", shippedOne, "shipped"},
        Case{R"({"version": "5", "ip": "cache"})", "broken", ""}}) {
    deleteFile(data("IPConfig_v3.txt"));
    if (*test.cache) scramble(data("IPConfig_v3.txt"), test.cache);
    scramble(shipped("IPConfig.txt"), test.built);
    run(patches().LoadLocalIPConfig());
    EXPECT_EQ(patches().GetLocalIPConfigData("ip"), test.ip) << test.cache << test.built;
  }
  log.expect("Exception");
  log.expect("Exception");

  // What a server has told is there at the next start.
  patches().SaveIPConfig({{"version", "9"}, {"ip", "saved"}});
  EXPECT_FALSE(contains(readText(data("IPConfig_v3.txt")), "saved"));
  scramble(shipped("IPConfig.txt"), "{}");
  run(patches().LoadLocalIPConfig());
  EXPECT_EQ(patches().GetLocalIPConfigData("ip"), "saved");
}

TEST_F(ConfigurationTest, ThePlayersRecordIsReadOrNew) {
  int calls = 0;
  run(patches().LoadLocalData([&] { ++calls; }));
  ASSERT_TRUE(patches().GetLocalData());
  EXPECT_EQ(patches().GetLocalData()->m_Language, "");
  for (auto& [stored, language] :
       std::map<std::string, std::string>{{R"({"m_Language": "FR"})", "FR"}, {"broken", ""}}) {
    settings().set("UserLocalData", stored);
    run(patches().LoadLocalData([&] { ++calls; }));
    EXPECT_EQ(patches().GetLocalData()->m_Language, language);
  }
  EXPECT_EQ(calls, 3);
}

TEST(HotFixes, ReachWhatTheManagerKeeps) {
  CapturedLog log;
  LuaHostManager::CreateLuaEnv();
  const std::vector<Value> seen = LuaHostManager::m_LuaEnv->run(R"(
      local patches = Kvrn.Engine.PatchMgr.Inst
      patches._versionFailSkipFlagPrinted = true
      local isWritten = pcall(function() patches.VERSION_FILENAME = "other" end)
      return patches.REMOTE_VERSION_URL, patches.VERSION_FILENAME, isWritten,
          patches._versionFailSkipFlagPrinted)",
                                                                "test");
  EXPECT_EQ(seen, (std::vector<Value>{"", "version.txt", false, true}));
  LuaHostManager::DisposeLuaEnv();
}

}  // namespace
}  // namespace kvrn
