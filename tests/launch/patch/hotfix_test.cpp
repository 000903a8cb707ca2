// The update of a running game.
#include "core/event_manager.h"
#include "core/script/lua_notify_handler.h"
#include "engine/canvas/label.h"
#include "engine/content/bundle.h"
#include "engine/device/java_stand_in.h"
#include "engine/scene/scene.h"
#include "launch/patch/version_check_manager.h"
#include "launch/uni_loading_wnd.h"
#include "patch_fixture.h"

namespace kvrn {
namespace {

struct HotfixTest : PatchTest {
  const Content installed = contentOf({{"hall", "old"}});
  const Content newer = contentOf({{"hall", "new"}});
  PatchMgr& manager = *PatchMgr::Inst();
  int32_t asked = 0;
  std::optional<bool> succeeded;
  std::optional<EnumPatchResult> found;

  HotfixTest() {
    install(installed);
    server.offer(1, installed, newer);
    manager.m_BuildConfig = server.configuration();
    manager.SetLanguageDictionary({{"EN",
                                    {{"LAUNCH_PATCH_DOWNLOADING_KB", "{0} of {1} KB"},
                                     {"LAUNCH_PATCH_REBOOT_DEVICE", "restart"}}}});
    manager.LoadLocalVersion();
  }
  void update(int32_t patch) {
    manager.UpdateHotfix(
        10000, patch, [this](int32_t bytes) { asked = bytes; },
        [this](bool result) { succeeded = result; });
  }
  // What the newest version is, for which games ask whenever they have connected again.
  void check() {
    found.reset();
    LuaNotifyHandler::m_notifyCallback = make<LuaNotifyHandler>();
    LuaNotifyHandler::m_notifyCallback->VersionCheckManager_OnVersionCheckCallback =
        [this](int32_t result) { found = static_cast<EnumPatchResult>(result); };
    SceneObject::create("checks")->add<VersionCheckManager>()->CheckMinEngineVersion();
  }
  void setNetwork(int32_t kind) {
    javaStandIn().answer("com.halcyra.tools.Utility", "GetNetworkInfo", kind);
  }
};

TEST_F(HotfixTest, IsUsedFromTheNextStartOn) {
  const std::string name = "assets/hall.txt.assetbundle";
  std::vector<std::string> texts;
  const Callback<void(std::string)> hear = [&](const std::string& text) { texts.push_back(text); };
  EventManager::AddListener<std::string>(EnumEventType::OnLoadingTextChange, hear);
  setNetwork(2);
  update(1);
  ASSERT_TRUE(clock.stepUntil([&] { return asked != 0; }));
  clock.step(1, 5);
  EXPECT_FALSE(succeeded);
  EXPECT_EQ(asked, manager.NeedDownloadSize());

  manager.ConfirmDownloadPatch();
  ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
  clock.step(0.1, 2);
  EXPECT_TRUE(*succeeded);
  EXPECT_EQ(texts.back(), "restart");
  EXPECT_EQ(manager.GetFilePatchStatus(name), EnumFilePatchStatus::NotPatched);
  server.serve("/version", "", 404);  // nobody has to confirm it
  EXPECT_EQ(start()->GetFilePatchStatus(name), EnumFilePatchStatus::Patched);
  log.take();
}

// The content of the last update is in use while the next one comes.
TEST_F(HotfixTest, LeavesTheRunningGameItsContent) {
  const std::string name = "assets/hall.txt.assetbundle";
  const Content newest = contentOf({{"hall", "newest"}});
  auto current = [&] {
    uint64_t offset = 0;
    auto& routes = ResourceManagerAssetBundle::Instance().RouteData();
    return readBytes(routes.LookupAssetBundlePath(name, offset));
  };
  const Ref<PatchMgr> running = start();
  EXPECT_EQ(current(), newer.at(name));
  for (int32_t patch : {2, 3}) {
    server.offer(patch, installed, patch == 2 ? contentOf({{"hall", "between"}}) : newest);
    succeeded.reset();
    running->UpdateHotfix(10000, patch, {}, [this](bool result) { succeeded = result; });
    ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
    EXPECT_TRUE(*succeeded);
    EXPECT_EQ(current(), newer.at(name));
  }
  start();
  EXPECT_EQ(current(), newest.at(name));
  EXPECT_EQ(listFiles(running->PatchPath(), true).size(), 3 + newest.size());
  EXPECT_FALSE(folderExists(folders.persistentData + "/patch_replaced"));
  log.take();
}

// On a mobile network the last one asks the player, until he agrees.
TEST_F(HotfixTest, ComesAfterTheOneBefore) {
  std::vector<std::string> heard;
  auto update = [&](const std::string& name) {
    manager.UpdateHotfix(
        10000, 1, [&heard, name](int32_t) { heard.push_back(name + " asks"); },
        [&heard, name](bool result) { heard.push_back(name + (result ? " succeeds" : " fails")); });
  };
  auto hear = [&](size_t count) {
    EXPECT_TRUE(clock.stepUntil([&] { return heard.size() >= count; }));
    clock.step(0.1, 5);
    EXPECT_EQ(heard.size(), count);
  };
  setNetwork(2);
  update("first");
  update("second");
  hear(2);
  update("third");  // he has refused
  hear(4);
  manager.ConfirmDownloadPatch();
  ASSERT_TRUE(clock.stepUntil([&] { return manager.Status == EnumPatchStatus::DownloadPatch; }));
  update("fourth");
  hear(6);
  EXPECT_THAT(heard, testing::ElementsAre("first fails", "second asks", "second fails",
                                          "third asks", "third succeeds", "fourth succeeds"));
  EXPECT_EQ(contentNow(start(), {newer}), newer);
  log.take();
}

TEST_F(HotfixTest, MistakesOfScriptsHoldUpNoLaterOne) {
  setNetwork(2);
  manager.UpdateHotfix(
      10000, 1, [](int32_t) { throw std::runtime_error("a mistake"); },
      [this](bool result) { succeeded = result; });
  ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
  EXPECT_FALSE(*succeeded);
  update(1);
  EXPECT_TRUE(clock.stepUntil([&] { return asked != 0; }));
  log.take();
}

// While the question is open, the server gets a newer one.
TEST_F(HotfixTest, BringsTheVersionThatWasAskedFor) {
  setNetwork(2);
  update(1);
  ASSERT_TRUE(clock.stepUntil([&] { return asked != 0; }));
  server.offer(2, installed, contentOf({{"hall", "newest"}}));
  check();
  ASSERT_TRUE(clock.stepUntil([&] { return found.has_value(); }));
  EXPECT_EQ(manager.m_RemotePatchVersion, 2);  // for the update that the scripts ask for next
  manager.ConfirmDownloadPatch();
  ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
  EXPECT_TRUE(*succeeded);
  EXPECT_EQ(manager.GameVersion(), "10000p1");
  log.take();
}

TEST_F(HotfixTest, GoesOnBesideVersionChecks) {
  setNetwork(2);
  for (int32_t patch : {1, 2}) {
    const Content content = contentOf({{"hall", "new " + std::to_string(patch)}});
    server.offer(patch, installed, content);
    succeeded.reset();
    asked = 0;
    const bool beginsFirst = patch == 1;  // and ends late
    if (beginsFirst) {
      server.answerOnly("GET", "/version", {200, R"({"PatchVersion": 1})", {}, true});
      check();
    }
    update(patch);
    ASSERT_TRUE(clock.stepUntil([&] { return asked != 0; }));
    beginsFirst ? server.release() : check();
    ASSERT_TRUE(clock.stepUntil([&] { return found.has_value(); }));
    EXPECT_EQ(*found, EnumPatchResult::FailedNewPatch);
    manager.ConfirmDownloadPatch();
    ASSERT_TRUE(clock.stepUntil([&] { return succeeded.has_value(); }));
    EXPECT_TRUE(*succeeded);
    server.offerVersion(patch);
    EXPECT_EQ(contentNow(start(), {content}), content);
  }
  log.take();
}

TEST_F(HotfixTest, TellsOfAFailureAndKeepsTheVersion) {
  server.serve(server.patchFolder(1) + "patch-10000p1.package0", "", 404);
  update(1);
  ASSERT_TRUE(clock.stepUntil([&] {
    clock.step(0.1);  // it tries again after a while
    return succeeded.has_value();
  }));
  EXPECT_FALSE(*succeeded);
  EXPECT_EQ(asked, 0);  // on Wi-Fi nobody is asked
  EXPECT_EQ(manager.GameVersion(), "10000p0");
  log.expect("quit for failed download patch files!");
  log.take();
}

// The strip of the client's own launch scene, over a game that has begun.
TEST_F(HotfixTest, LeavesNothingOnTheScreen) {
  const std::string own = std::exchange(folders.streamingAssets, buildFolder() + "/sample");
  Bundle::builtIn();
  folders.streamingAssets = own;
  Scene::load("Launch", true);
  ASSERT_TRUE(clock.stepUntil([] { return findObject("Launch") != nullptr; }));
  destroyNow(findObject("Launch"));
  clock.step(0.1);
  UniLoadingWnd& window = *UniLoadingWnd::Inst;
  window.HideView();

  struct Case {
    const char* what;
    bool fails, scriptHides, scriptShows;
    bool isShownAtOnce, isShownLater;
  };
  int32_t patch = 0;
  for (auto& test : {Case{"failure", true, false, false, false, false},
                     Case{"success", false, false, false, true, false},
                     Case{"scripts hide it", false, true, false, false, false},
                     Case{"scripts use it", false, false, true, true, true}}) {
    SCOPED_TRACE(test.what);
    server.offer(++patch, installed, contentOf({{"hall", test.what}}));
    if (test.fails) {
      server.serve(server.patchFolder(patch) + "patch-10000p" + std::to_string(patch) + ".package0",
                   "", 404);
    }
    bool wasShown = false;
    succeeded.reset();
    manager.UpdateHotfix(10000, patch, {}, [&](bool result) {
      succeeded = result;
      if (test.scriptHides) window.HideView();
      if (test.scriptShows) window.StartShowLoading({{EnumEventType::OnLoadingSceneProces, 1}}, 0);
    });
    ASSERT_TRUE(clock.stepUntil([&] {
      clock.step(0.1);
      wasShown |= window.object().isActive();
      return succeeded.has_value();
    }));
    EXPECT_EQ(*succeeded, !test.fails);
    EXPECT_TRUE(wasShown);
    clock.step(0.1, 3);
    EXPECT_EQ(window.object().isActive(), test.isShownAtOnce);
    EXPECT_EQ(window.object().isActive() && window.tipsLabel->text() == "restart",
              test.isShownAtOnce);
    clock.step(0.1, 60);
    EXPECT_EQ(window.object().isActive(), test.isShownLater);
  }
  log.take();
}

TEST_F(HotfixTest, HasNothingToDoForTheSameVersion) {
  update(0);
  EXPECT_EQ(succeeded, true);
  EXPECT_TRUE(server.take().empty());
}

}  // namespace
}  // namespace kvrn
