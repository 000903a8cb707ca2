/*
 * Follows a player's way to the store: the patch manager first downloads a table from channel to
 * address, then TryJump2AppStore chooses what to open from that table and the phone's channel. The
 * fixture points both download addresses at the scripted server and lets each case name the
 * channel.
 */
#include "launch/launch_fixture.h"

namespace kvrn {
namespace {

struct StoreTest : LaunchTest {
  StoreTest() {
    patches().m_BuildConfig = {{"android_reinstall_url", server.address("/stores")},
                               {"backup_android_reinstall_url", server.address("/backup")}};
  }
  void setChannel(const char* channel) {
    javaStandIn().answer("com.halcyra.hxplexasdk.base.SdkM3d", "getAppChannel", channel);
  }
};

TEST_F(StoreTest, TheTableComesFromEitherServer) {
  server.answer("GET", "/backup", R"({"huawei": "market://details?id=zolo"})");
  std::optional<bool> loaded;
  patches().DownloadJump2AppstoreInfoCN([&](bool answer) { loaded = answer; });
  ASSERT_TRUE(clock.stepUntil([&] { return loaded.has_value(); }));
  EXPECT_TRUE(*loaded);
  // Nothing answers /stores, so the first try fails before /backup is asked. A success adds no
  // event.
  EXPECT_THAT(events(), ElementsAre("download_androidreinstall_start", "androidreinstall_fail",
                                    "download_androidreinstall_start"));
}

TEST_F(StoreTest, EveryChannelHasItsWay) {
  struct Case {
    const char *channel, *table;
    bool jumps;
    const char* call;
  };
  const char* table = R"({"huawei": " https://store.example/zolo\n", "empty": ""})";
  // my-taptap jumps without a table, while TapTap doesn't: the case of the letters counts.
  for (auto& test :
       {Case{"huawei", table, true, "open https://store.example/zolo"},
        Case{"other", table, false, ""}, Case{"empty", table, false, ""},
        Case{"huawei", "", false, ""}, Case{"huawei", "<html>", false, ""},
        Case{"my-taptap", "", true, "toTapTapUpdate"}, Case{"TapTap", "", false, ""}}) {
    patches().m_JumpToAppstoreInfo = test.table;
    setChannel(test.channel);
    // Drops earlier calls, so that the check below sees this case's own.
    record.take();
    EXPECT_EQ(patches().TryJump2AppStore(), test.jumps) << test.channel << test.table;
    EXPECT_THAT(join(record.take(), "\n"), HasSubstr(test.call)) << test.channel;
  }
  log.take();
}

}  // namespace
}  // namespace kvrn
