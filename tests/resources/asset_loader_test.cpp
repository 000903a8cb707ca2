/*
 * Checks the book-keeping between those who want an asset and the loader that brings it: one load
 * per path, a numbered reference for each request, and the asset destroyed with the last
 * reference. The loader here never finishes by itself. A test requests, perhaps releases, and then
 * calls OnResourceLoadFinish in the loader's place, which settles the promises. What the owners
 * hear goes to "outcomes", what the loader is asked goes to its notes.
 */
#include "resources/resource_manager_asset.h"

#include <gmock/gmock.h>

#include "engine/content/plain_assets.h"
#include "resources/resource_exceptions.h"
#include "support/captured_log.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// Notes what it is asked for. The test reports in its place.
struct NotingLoader : IResourceLoader {
  std::vector<std::string> notes;
  // The last argument, through which a loader would report, is left unused; so a load stays open
  // until the test ends it.
  void BrandNewLoadAsset(const ClassInfo&, const std::string& path, const Value& param,
                         IResourceLoadFinish&) override {
    notes.push_back("load " + path + " " + param.text());
  }
  Ref<Object> BrandNewLoadAssetSync(const ClassInfo&, const std::string& path,
                                    const Value&) override {
    notes.push_back("now " + path);
    return make<TextAsset>();
  }
  void DestroyAsset(const Ref<Object>& asset) override {
    notes.push_back(asset ? "destroy" : "destroy none");
  }
};

struct AssetLoader : testing::Test {
  CapturedLog log;
  // A second loader shows which one is asked when a path is already under way.
  NotingLoader loader, other;
  ResourceManagerAsset& assets = ResourceManagerAsset::Instance();
  std::vector<std::string> outcomes;

  // Requests through the first loader and notes the owner's name on success, or the name and the
  // message on failure. The name is copied, because the handlers may run long after the call.
  Ref<PromiseOf<TextAsset>> get(const char* path, const char* owner) {
    auto promise = assets.GetAsset<TextAsset>(loader, path, owner, "event");
    std::string who = owner;
    promise->OnPromiseEvent(
        [=, this](const Ref<TextAsset>&) { outcomes.push_back(who); },
        [=, this](const Failure& failure) { outcomes.push_back(who + ": " + failure.message()); });
    return promise;
  }
};

TEST_F(AssetLoader, OneLoadServesAllWhoStillWait) {
  get("a", "me");
  get("a", "me");
  assets.GetAsset<TextAsset>(other, "a", "you");
  // Ends the older of the two requests of "me", number 1. Its promise fails only when the load
  // finishes, while the second one succeeds.
  assets.DestroyAsset("a", "me");
  // Nothing can be handed out at once while the load is open, so the call throws and leaves no
  // reference.
  EXPECT_THROW(assets.GetAssetSync<TextAsset>(loader, "a", "me"), std::runtime_error);
  assets.OnResourceLoadFinish("a", make<TextAsset>(), {});
  EXPECT_THAT(outcomes, ElementsAre("me: Load Assets done but ALL refs destroyed path: a, owner: "
                                    "me, id: 1",
                                    "me"));
  // The failed call has taken id 4.
  auto later = get("a", "late");
  // Numbers 1 to 3 went to the requests and 4 to the call that threw, which leaves 5 for this one.
  EXPECT_EQ(assets.GetReferenceDict()["a"].back().id, 5);
  EXPECT_EQ(get("a", "late"), later);
  EXPECT_TRUE(assets.GetAssetSync<TextAsset>(loader, "a", "late"));
  // Five references are left: one each for "me" and "you", and three for "late", the last by the
  // synchronous call. The loader destroys the asset once, after the fifth release, and no "now" is
  // noted, since the loaded asset served that call.
  for (const char* owner : {"me", "you", "late", "late", "late"}) assets.DestroyAsset("a", owner);
  EXPECT_THAT(loader.notes, ElementsAre("load a event", "destroy"));
  EXPECT_TRUE(other.notes.empty());
  EXPECT_TRUE(assets.GetReferenceDict().empty());
}

TEST_F(AssetLoader, FailuresReachThoseWhoWait) {
  get("a", "me");
  get("b", "me");
  // Nobody waits for "b" any more when it arrives, so it is destroyed right away and forgotten.
  assets.DestroyAsset("b", "me");
  assets.OnResourceLoadFinish("a", nullptr, WWWAssetException("no answer"));
  assets.OnResourceLoadFinish("b", make<TextAsset>(), {});
  get("a", "you");
  // The failed "a" stays known. Someone who asks later hears of it at once, without another load.
  EXPECT_THAT(outcomes, ElementsAre("me: no answer", testing::HasSubstr("ALL refs destroyed"),
                                    "you: asset == null"));
  EXPECT_EQ(loader.notes.back(), "destroy");

  // "b" is unknown by now. That is an error that throws, unless the third argument turns it into a
  // warning.
  EXPECT_THROW(assets.DestroyAsset("b", "me"), std::runtime_error);
  assets.DestroyAsset("b", "me", true);
  log.expect("Warning: ");
  // "a" is still known, but this owner holds no reference to it: that is logged instead of thrown.
  assets.DestroyAsset("a", "nobody");
  log.expect("Error: Destroy NO refs assetBundle: a, owner: nobody");
  assets.OnResourceLoadFinish("b", nullptr, {});
  log.expect("Error: OnBrandNewLoadAsset not found: b");
  EXPECT_THROW(assets.GetAsset<TextAsset>(AssetEditorLoader::Instance(), "c", "me"),
               std::logic_error);
  // Just "a" is left; the refused request for "c" has left no entry.
  EXPECT_EQ(assets.GetReferenceDict().size(), 1);
}

}  // namespace
}  // namespace kvrn
