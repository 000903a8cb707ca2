/*
 * Runs the resource manager on small bundles packed for the purpose, and checks how assets and
 * scenes are found, lent to owners and given back. A successful request adds a reference under its
 * owner, and a release with the same path and owner takes one away. An empty reference dictionary
 * therefore proves that nothing is held any more. Loads that were started asynchronously arrive
 * when the test steps a frame, which leaves room to cancel, destroy or ask again in between.
 */
#include "resources/resource_manager.h"

#include <gmock/gmock.h>

#include "bundles_fixture.h"
#include "core/event_manager.h"
#include "dlc/dlc_mgr.h"
#include "engine/base/files.h"
#include "engine/content/load_gate.h"
#include "engine/frame/frame.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene.h"
#include "resources/resource_exceptions.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::FloatEq;

struct ResourceManagerTest : Bundles {
  ResourceManager* resources = ResourceManager::Instance();
  // With true, assets come from bundles. MissingThingsAreTold switches to false later to see
  // requests refused.
  ResourceManagerTest() { resources->Initialize(true); }

  // A missing asset reads "none", so that failed loads can be compared like texts.
  static std::string textOf(const Ref<TextAsset>& asset) { return asset ? asset->text() : "none"; }
};

TEST_F(ResourceManagerTest, PathsHaveManyForms) {
  pack(parseJson(R"({
      "assets/res/ui/a.txt.assetbundle": {"assets": [{"name": "Assets/Res/Ui/A.txt",
                                                      "content": "a"}]},
      "assets/b.txt.assetbundle": {"assets": [{"name": "Assets/B.txt", "content": "b"}]}})"));
  // Letter case doesn't matter, and a path that doesn't begin with "assets/" is taken to lie in
  // assets/res/: "ui/A.txt" becomes "assets/res/ui/a.txt".
  for (const char* path : {"ui/A.txt", "Assets/Res/UI/a.txt", "assets/res/ui/a.txt"}) {
    EXPECT_EQ(textOf(resources->GetAssetSync<TextAsset>(path, "me")), "a") << path;
  }
  EXPECT_EQ(textOf(resources->GetAssetSync<TextAsset>("Assets/B.txt", "me")), "b");
  // From here on the first path leads to b, for requests and releases alike. The bundle of b is
  // then held by "me" and "you", and the release below leaves one.
  resources->RegisterSABRoutePath("assets/res/ui/a.txt", "assets/b.txt");
  EXPECT_EQ(textOf(resources->GetAssetSync<TextAsset>("ui/A.txt", "you")), "b");
  resources->DestroyOrCancelAsset("UI/a.txt", "you");
  EXPECT_EQ(resources->GetReferenceDict()["assets/b.txt.assetbundle"].size(), 1);
  resources->DestroyOrCancelAllAsset("me");
  EXPECT_TRUE(resources->GetReferenceDict().empty());
  // With nothing left to give back, the call must still pass.
  resources->DestroyOrCancelAllAsset("me");
}

TEST_F(ResourceManagerTest, CallsBackOnceUnlessCancelled) {
  packTexts({"a"});
  std::vector<std::string> heard;
  auto hear = [&](const Ref<TextAsset>& asset) { heard.push_back(textOf(asset)); };
  resources->GetAsset<TextAsset>(asset('a'), "gone", hear);
  resources->GetAsset<TextAsset>(asset('a'), "me", hear);
  // Cancelled before the frame in which assets arrive, so "gone" never hears of it, while "me"
  // still gets the same asset.
  resources->DestroyOrCancelAsset(asset('a'), "gone");
  resources->GetAsset<TextAsset>("assets/none.txt", "me", hear);
  step();
  log.expect("Failed to load AssetBundle, assetBundleName: assets/none.txt.assetbundle");
  // The order in which the two answers arrive is left open.
  EXPECT_THAT(heard, testing::UnorderedElementsAre("a", "none"));

  heard.clear();
  resources->GetAsset<TextAsset>(asset('a'), "me", [&](const Ref<TextAsset>& asset) {
    hear(asset);
    // The exception is logged and the callback is called again with null, hence "a" and then
    // "none". Without the test for null it would throw a second time.
    if (asset) throw std::runtime_error("mistake");
  });
  log.expect("mistake");
  EXPECT_THAT(heard, ElementsAre("a", "none"));
}

TEST_F(ResourceManagerTest, MissingThingsAreTold) {
  packTexts({"a"});
  // Starts as 1, so that finding none afterwards proves the callback ran with a null asset.
  Value value = 1;
  resources->GetAsset<TextAsset>("", "me")->OnPromiseEvent(
      [&](const Ref<TextAsset>& asset) { value = asset; });
  log.expect("Assert str IsNull failed");
  EXPECT_TRUE(value.isNone());
  // An empty owner is refused before a reference is made, as the empty dictionary below confirms.
  EXPECT_FALSE(resources->GetAssetSync<TextAsset>(asset('a'), {}));
  log.expect("Assert obj IsNull failed");
  resources->GetAsset<TextAsset>(asset('a'), "me", {});
  log.expect("Assert obj IsNull failed");
  // A missing kind throws, unlike the empty path and owner above, which are logged.
  EXPECT_THROW(resources->GetAssetOfKind(nullptr, asset('a'), "me"), WrongValue);
  EXPECT_THROW(resources->GetAssetSyncOfKind(nullptr, asset('a'), "me"), WrongValue);
  EXPECT_TRUE(resources->GetReferenceDict().empty());

  EXPECT_FALSE(resources->GetAssetSync<TextAsset>("assets/none.txt", "me"));
  log.expect("Error: GetAssetSync asset == null, path: assets/none.txt, owner: me");
  // Giving back what was never loaded writes two errors. The variant that ignores errors writes a
  // message of its own instead.
  resources->DestroyOrCancelAsset("assets/other.txt", "me");
  log.expect(
      "Error: RemoveReference can NOT find load path, please check path: assets/other.txt, "
      "owner: me");
  log.expect("Error: Destroy Not Loaded AssetBundle");
  resources->DestroyOrCancelAssetIgnoreError("assets/other.txt", "you");
  log.expect("RemoveReference unloaded asset, please check path: assets/other.txt, owner: you");

  // Without bundles the three calls fail differently: the asynchronous request logs, the
  // synchronous one throws a logic_error, and the release throws a runtime_error.
  resources->Initialize(false);
  resources->GetAsset<TextAsset>(asset('a'), "me")->Done();
  log.expect("None Editor can't load Asset");
  EXPECT_THROW(resources->GetAssetSync<TextAsset>(asset('a'), "me"), std::logic_error);
  EXPECT_THROW(resources->DestroyOrCancelAsset(asset('a'), "me"), std::runtime_error);
}

TEST_F(ResourceManagerTest, AtOnceAndBackAgain) {
  packTexts({"ab", "b"});
  // Two requests by one owner count twice, so the first release leaves both bundles open. The
  // second closes a together with b, which was opened along with it.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(textOf(resources->GetAssetSync<TextAsset>(asset('a'), "me")), "ab");
  }
  resources->DestroyOrCancelAsset(asset('a'), "me");
  EXPECT_TRUE(isOpen('a') && isOpen('b'));
  resources->DestroyOrCancelAsset(asset('a'), "me");
  EXPECT_FALSE(isOpen('a') || isOpen('b'));

  resources->GetAsset<TextAsset>(asset('a'), "you");
  // While a is still on its way it can't be had synchronously, not even by another owner. The
  // failed attempt must leave no reference for "me", or the dictionary wouldn't be empty at the
  // end.
  EXPECT_THROW(resources->GetAssetSync<TextAsset>(asset('a'), "me"), std::runtime_error);
  step();
  EXPECT_EQ(textOf(resources->GetAssetSync<TextAsset>(asset('a'), "you")), "ab");
  // Gives back both references of "you", the asynchronous and the synchronous one.
  resources->DestroyOrCancelAllAsset("you");
  EXPECT_TRUE(resources->GetReferenceDict().empty());
}

// It gives back in its last moment, and again what arrives after that.
struct Holder : Component {
  static void describe(Class<Holder>& c) { c.name("Holder").base<Component>(); }
  // Runs while the component is being destroyed. The pointer must still match the owner under
  // which the reference was made, or a would stay held for good.
  void onDestroyed() override {
    ResourceManager::Instance()->DestroyOrCancelAsset("assets/a.txt", this);
  }
};

TEST_F(ResourceManagerTest, ADestroyedOwnerIsStillItself) {
  packTexts({"a", "b"});
  Ref<SceneObject> object = SceneObject::create("owner");
  const Value owner = object->add<Holder>();
  resources->GetAsset<TextAsset>(asset('a'), owner);
  // This callback comes after the owner has been destroyed. It gives b back under the same owner
  // value, which must still be found.
  resources->GetAsset<TextAsset>(asset('b'), owner, [&, owner](const Ref<TextAsset>& asset) {
    EXPECT_TRUE(asset);
    resources->DestroyOrCancelAsset(this->asset('b'), owner);
  });
  // Cancels a through onDestroyed before it has arrived, whereas b arrives in the following step.
  destroyNow(object);
  step();
  EXPECT_TRUE(resources->GetReferenceDict().empty());
}

TEST_F(ResourceManagerTest, KnowsContentPacks) {
  packTexts({"a"});
  // What stands before "assets/" is the pack, in lower case: "Hats/assets/a.txt" belongs to
  // "hats", and a path that starts with "Assets/" to none.
  EXPECT_EQ(resources->GetDLCIdentifier("Assets/a.txt"), std::nullopt);
  EXPECT_EQ(resources->GetDLCIdentifier("Hats/assets/a.txt"), "hats");

  std::vector<std::string> heard;
  auto ask = [&] {
    resources->GetDLCGroupMap([&](const std::optional<std::string>& groups) {
      heard.push_back(groups ? "\"" + *groups + "\"" : "none");
    });
  };
  // With the switch off the answer is none, given at once. With it on, a missing file gives an
  // empty text, and the file is read anew for the next question.
  DLCCore::setDlcSwitch(false);
  ask();
  EXPECT_THAT(heard, ElementsAre("none"));
  DLCCore::setDlcSwitch(true);
  ask();
  step();
  replaceFile(folders.streamingAssets + "/dlc.txt", "hats");
  ask();
  step();
  EXPECT_THAT(heard, ElementsAre("none", "\"\"", "\"hats\""));
}

struct Scenes : ResourceManagerTest {
  std::vector<float> told;
  Ref<LoadingProgress> progress = make<LoadingProgress>();

  Scenes() {
    pack(parseJson(R"({
        "assets/res/levels/hall.motor.assetbundle": {"assets": [
            {"name": "Assets/Res/Levels/Hall.motor", "content": {"objects": [{"name": "Floor"}]}}]},
        "assets/res/levels/emptyscene.motor.assetbundle": {"assets": [
            {"name": "Assets/Res/Levels/EmptyScene.motor", "content": {"objects": []}}]}})"));
    // Collects the progress values that are broadcast during loading, for comparison with the
    // progress object.
    EventManager::AddListener<float>(EnumEventType::OnLoadingSceneProces,
                                     [this](float value) { told.push_back(value); });
  }
  void run(const Routine& routine) {
    auto running = runRoutine(routine);
    // Twenty steps at most, so that a routine that hangs fails the check below instead of blocking
    // the test.
    for (int i = 0; i < 20 && !running->ended(); ++i) step(1);
    EXPECT_TRUE(running->ended());
  }
};

TEST_F(Scenes, AreHeldFromLoadToUnload) {
  run(resources->LoadScene("Hall", progress));
  EXPECT_TRUE(findObject("Floor"));
  EXPECT_EQ(&Scene::active(), Scene::find("Hall"));
  // Loading reports from 0.4 up to 0.6 and leaves the rest of the scale unused.
  EXPECT_FLOAT_EQ(told.front(), 0.4f);
  EXPECT_EQ(told.back(), 0.6f);
  EXPECT_EQ(progress->Progress(), 0.6f);
  run(resources->UnLoadScene("Hall"));
  EXPECT_FALSE(findObject("Floor"));
  EXPECT_TRUE(resources->GetReferenceDict().empty());
}

TEST_F(Scenes, WithoutTheirBundleDontCome) {
  // Without its bundle the scene reports no progress. Unloading it then logs an error, but the
  // failed load must leave no reference behind.
  LoadGate::fail("hall.motor.assetbundle");
  run(resources->LoadScene("Hall", progress));
  log.expect("Failed to load AssetBundle");
  EXPECT_TRUE(told.empty());
  run(resources->UnLoadScene("Hall"));
  log.expect("isn't loaded");
  EXPECT_TRUE(resources->GetReferenceDict().empty());
}

// The parameter tells whether the bundle of the empty scene fails to load.
struct WayOut : Scenes, testing::WithParamInterface<bool> {};

TEST_P(WayOut, LeadsThroughAnEmptyScene) {
  run(resources->LoadScene("Hall", progress));
  // Both objects outlast a change of scene, so the loss of Main must come from quitting itself,
  // while Guest remains.
  SceneObject::create("Main")->surviveSceneChanges();
  SceneObject::create("Guest")->surviveSceneChanges();
  if (GetParam()) LoadGate::fail("emptyscene.motor.assetbundle");
  resources->SafeQuitApplication();
  // Asking again while the first request is under way must do no harm.
  resources->SafeQuitApplication();
  for (int i = 0; i < 20 && !FrameLoop::quitting(); ++i) step(1);
  EXPECT_TRUE(FrameLoop::quitting());
  EXPECT_FALSE(findObject("Main"));
  EXPECT_TRUE(findObject("Guest"));
  // Quitting goes on even if the empty scene can't be loaded. Otherwise that scene has replaced
  // Hall, and Floor is gone.
  if (GetParam())
    log.expect("Failed to load AssetBundle");
  else
    EXPECT_FALSE(findObject("Floor"));
}
INSTANTIATE_TEST_SUITE_P(EmptyScene, WayOut, testing::Bool());

}  // namespace
}  // namespace kvrn
