/*
 * Checks the loader that opens bundles with all they need, hands out their assets and closes them
 * with the last reference. Every request leaves a reference on its bundle and on the ones behind
 * it, and a release has to take back the same ones. LoadGate holds single files, so the tests
 * decide when they open or fail, while step() lets frames pass. Large parts try all orders of
 * events instead of a few chosen ones. In the small texts the first letter names the bundle and
 * the others the bundles it needs.
 */
#include <gmock/gmock.h>

#include "bundles_fixture.h"
#include "dlc/dlc_mgr.h"
#include "engine/content/load_gate.h"
#include "engine/scene/scene_object.h"
#include "resources/resource_exceptions.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// What became of a request: "a" or why it failed.
struct Outcome {
  std::string text;
  void follow(const Ref<PromiseOf<TextAsset>>& promise, const std::function<void()>& settled = {}) {
    promise->OnPromiseEvent(
        [=, this](const Ref<TextAsset>& asset) {
          // Appends rather than assigns, so a promise that was settled twice would show as "aa".
          text += asset->text().substr(0, 1);
          if (settled) settled();
        },
        [=, this](const Failure& failure) {
          text += failure.as<ResourceCancelException>() ? "cancelled" : failure.message();
          if (settled) settled();
        });
  }
};

// Two owners ask for the first two texts of a graph. The files are opened one by one in any order,
// one of them may fail, and at any moment one of the owners gives up.
struct Graph {
  // The name appears in the test's title. The texts spell out the needs, direct and indirect:
  // "abcd" is the bundle a, which needs b, c and d.
  const char* name;
  std::vector<std::string> texts;
};
// Without this a failing test would print the bytes of the struct.
void PrintTo(const Graph& graph, std::ostream* out) { *out << graph.name; }

struct OpeningOrders : Bundles, testing::WithParamInterface<Graph> {};

TEST_P(OpeningOrders, DontMatter) {
  const auto& texts = GetParam().texts;
  packTexts(texts);
  std::string all;
  for (auto& text : texts) all += text[0];
  std::string order = all;
  // next_permutation reaches every order only when it starts from the smallest one.
  std::sort(order.begin(), order.end());

  const int count = static_cast<int>(order.size());
  int runs = 0;
  do {
    // -1 means that no file fails; other values are places in the opening order, not letters.
    for (int broken = -1; broken < count; ++broken) {
      // The moment holds two things: its last bit says who gives up, its half before which file. 5
      // means that owner 1 releases before the third file opens. The last value, 2 * count, lets
      // owner 0 release after all files.
      for (int moment = 0; moment <= 2 * count; ++moment) {
        SCOPED_TRACE(order + ", " + std::to_string(broken) + " fails, released at " +
                     std::to_string(moment));
        // All files are held before the first request, otherwise some could open ahead of their
        // turn.
        for (char text : order) LoadGate::hold(bundle(text));
        Outcome outcomes[2];
        std::set<char> done;
        for (int i : {0, 1}) {
          outcomes[i].follow(get(all[i], i), [&, i] {
            // Whoever needs a text needs those behind it, too.
            for (char text : texts[i]) EXPECT_TRUE(done.count(text)) << text;
          });
        }
        int early = moment % 2;
        for (int i = 0; i < count; ++i) {
          if (moment / 2 == i) release(all[early], early);
          // Noted before the file is let go, because the handlers that look it up run while the
          // file is opened or in the frames after. A file that failed counts as done, too.
          done.insert(order[i]);
          i == broken ? LoadGate::fail(bundle(order[i])) : LoadGate::release(bundle(order[i]));
          step(2);
        }
        if (moment / 2 == count) release(all[early], early);
        step(4);
        for (int i : {0, 1}) {
          // Only the failure of the owner's own bundle reaches it. If a needed one fails, the text
          // still arrives.
          bool failed = broken >= 0 && order[broken] == all[i];
          // The one who gives up may be cancelled, but may also have had its answer before. The
          // other must never hear of a cancellation.
          if (outcomes[i].text == "cancelled")
            EXPECT_EQ(i, early);
          else
            EXPECT_EQ(outcomes[i].text.substr(0, 14),
                      failed ? "Failed to load" : std::string(1, all[i]));
        }
        release(all[1 - early], 1 - early);
        // After both releases nothing may stay behind, whatever failed or was given up on the way.
        EXPECT_TRUE(loader.GetReferenceDict().empty());
        for (char text : all) EXPECT_FALSE(isOpen(text)) << text;
        // One failing combination is enough to look at; hundreds more would bury it.
        if (HasFailure()) return;
        ++runs;
      }
    }
  } while (std::next_permutation(order.begin(), order.end()));
  // Guards against loops that do nothing. Four files give 24 orders * 5 failures * 9 moments =
  // 1080 runs, three files give 6 * 4 * 7 = 168.
  EXPECT_GT(runs, 20);
}

// In the diamond two bundles share a need, in the second graph the two requested ones lie on one
// path, and in the third each bundle needs all the others.
const Graph graphs[] = {{"Diamond", {"abcd", "bd", "cd", "d"}},
                        {"TwoLevels", {"ade", "de", "e"}},
                        {"Cycle", {"abc", "bca", "cab"}}};
INSTANTIATE_TEST_SUITE_P(Graphs, OpeningOrders, testing::ValuesIn(graphs),
                         [](auto& graph) { return graph.param.name; });

using BundleLoader = Bundles;

TEST_F(BundleLoader, EachRequestTakesAnIdOnEveryBundle) {
  packTexts({"abc", "b", "c"});
  get('a', "one");
  get('a', "two");
  get('b', "one");
  auto ids = [&](char text) {
    std::vector<std::string> ids;
    ReferenceDict all = loader.GetReferenceDict();
    for (auto& reference : all[bundle(text)]) {
      ids.push_back(reference.owner.text() + " " + std::to_string(reference.id));
    }
    return ids;
  };
  // Numbers go to the bundle first, then to its needs: the first request takes 1 for a, 2 for b
  // and 3 for c, the second 4 to 6. The request for b alone takes 7.
  EXPECT_THAT(ids('a'), ElementsAre("one 1", "two 4"));
  EXPECT_THAT(ids('b'), ElementsAre("one 2", "two 5", "one 7"));
  EXPECT_THAT(ids('c'), ElementsAre("one 3", "two 6"));
}

// "a" and "b" are in one bundle, which needs that of "c".
struct TwoInOneBundle : Bundles {
  // Neither text has a bundle of its own name, so the route has to lead both to the shared one; c
  // is found by its name.
  TwoInOneBundle() {
    pack(parseJson(R"({
        "assets/both": {"assets": [{"name": "assets/a.txt", "content": "a"},
                                   {"name": "assets/b.txt", "content": "b"}],
                        "dependencies": ["assets/c.txt.assetbundle"]},
        "assets/c.txt.assetbundle": {"assets": [{"name": "assets/c.txt", "content": "c"}]}})"),
         {{{"assets/a.txt", "assets/b.txt"}, "assets/both"}});
  }
};

// One owner asks for both and gives both back in every order, while nothing, the bundle or all has
// arrived.
TEST_F(TwoInOneBundle, AReleaseEndsWhatItNames) {
  std::string order = "ABab";  // asks for a, for b; gives back a, b
  // Capitals come first in the sorted text, "ABab", which is also the smallest order to start
  // from.
  std::sort(order.begin(), order.end());
  int runs = 0;
  do {
    // Skips orders that give something back before asking for it. Of the 24 orders 6 remain.
    if (order.find('A') > order.find('a') || order.find('B') > order.find('b')) continue;
    for (int frames = 0; frames < 64; ++frames) {  // two bits for each pause between the steps
      SCOPED_TRACE(order + ", " + std::to_string(frames));
      // The nodes of a map don't move, which the pointers in the handlers rely on.
      std::map<char, Outcome> outcomes;
      std::map<char, std::string> expected;
      std::set<char> held;
      for (int i = 0; i < 4; ++i) {
        const char text = "ab"[order[i] == 'B' || order[i] == 'b'];
        // The first time a letter comes up it is asked for, the second time given back.
        if (held.insert(text).second) {
          outcomes[text].follow(get(text, "me"));
        } else {
          // Must be noted before the release: if nothing has arrived by now, the release cancels
          // the request, otherwise the text was delivered and stays.
          expected[text] = outcomes[text].text.empty() ? "cancelled" : std::string(1, text);
          held.erase(text);
          release(text, "me");
        }
        // For example 27 is 01 10 11 in pairs of bits, read from the right: pauses of 3, 2 and 1
        // frames.
        if (i < 3) step((frames >> 2 * i) % 4);
        // Whoever has got its text must still find the bundle open, even after the other text was
        // given back.
        for (char shown : held) EXPECT_TRUE(outcomes[shown].text.empty() || isOpen(shown));
        // Each open request holds one reference on the needed bundle, no matter how far the
        // loading has come.
        EXPECT_EQ(loader.GetReferenceDict()[bundle('c')].size(), held.size());
      }
      step();
      for (auto& [text, outcome] : expected) EXPECT_EQ(outcomes[text].text, outcome);
      EXPECT_TRUE(loader.GetReferenceDict().empty());
      if (HasFailure()) return;
      ++runs;
    }
  } while (std::next_permutation(order.begin(), order.end()));
  EXPECT_EQ(runs, 6 * 64);
}

// One that was never asked for ends the oldest, on all bundles the same.
TEST_F(TwoInOneBundle, AReleaseOfSomethingElseEndsTheOldest) {
  Outcome a, c;
  c.follow(get('c', "me"));
  a.follow(get('a', "me"));
  // "b" shares its bundle with "a", so the request for "a" is the one that ends. On the bundle of
  // c the request for c is older, but it must survive: the release has to take the same request
  // everywhere.
  release('b', "me");
  step();
  EXPECT_EQ(a.text, "cancelled");
  EXPECT_EQ(c.text, "c");
}

// The last file of an abandoned request arrives: all go at once, while each of them hears of it.
TEST_F(BundleLoader, AbandonedBundlesGoTogether) {
  packTexts({"abcde", "bde", "cde", "d", "e"});
  // The other files may open; the request hangs on this one alone until it is released.
  LoadGate::hold(bundle('e'));
  get('a', "me");
  step();
  release('a', "me");
  LoadGate::release(bundle('e'));
  step();
  EXPECT_TRUE(loader.GetReferenceDict().empty());
}

// A handler may do anything with what it has just got or missed.
TEST_F(BundleLoader, HandlersMayAskAndRelease) {
  packTexts({"ab", "b"});
  // The handler releases itself, asks again, releases both owners, asks for a needed bundle while
  // ending the other, or loads at once in the middle of the loader's work.
  const std::function<void()> actions[] = {
      [&] { release('a', "me"); }, [&] { release('a', "me"), get('a', "me"); },
      [&] { release('a', "me"), release('a', "you"); },
      [&] { get('b', "me"), release('a', "you"); },
      [&] { loader.GetAssetBundleAssetSync(classOf<TextAsset>(), asset('b'), asset('b'), "me"); }};
  for (auto& action : actions) {
    for (bool isAsset : {false, true}) {
      Outcome mine, yours;
      auto act = [&] { guarded({}, action); };
      // The action runs once from the asset's promise and once from that of the bundle, which is
      // settled earlier in the loading.
      if (isAsset)
        mine.follow(get('a', "me"), act);
      else
        loader.GetAssetBundle(bundle('a'), "me")->OnPromiseEvent(act, [](const Failure&) {});
      yours.follow(get('a', "you"));
      step(10);
      // Some actions release the other owner, who may then be cancelled. What mustn't happen is
      // that it hears nothing, or both.
      EXPECT_THAT(yours.text, testing::AnyOf("a", "cancelled"));
      // The actions leave different references behind, so whatever is left is cleared before the
      // next round.
      releaseAll();
      EXPECT_TRUE(loader.GetReferenceDict().empty());
    }
  }
}

TEST_F(BundleLoader, AtOnceOnlyWhatIsNotBeingLoaded) {
  packTexts({"ab", "b"});
  auto now = [&](char text) {
    return loader.GetAssetBundleAssetSync(classOf<TextAsset>(), asset(text), asset(text), "me")
        .as<TextAsset>();
  };
  get('b', "you");
  // "b" is still on its way, so neither it nor "a", which needs it, can be had at once. The
  // refused calls leave no references: just b's entry exists.
  EXPECT_THROW(now('b'), std::runtime_error);
  EXPECT_THROW(now('a'), std::runtime_error);  // needs b
  EXPECT_EQ(loader.GetReferenceDict().size(), 1);
  step();
  Ref<TextAsset> a = now('a');
  ASSERT_TRUE(a);
  EXPECT_EQ(now('b')->text(), "b");
  // Later requests get the same, settled promise.
  auto later = get('a', "you");
  EXPECT_EQ(later->value(), a);
  EXPECT_EQ(get('a', "you"), later);
  // "a" has three references: one from the synchronous call and two from "you". It lives until the
  // third release.
  release('a', "me");
  release('a', "you");
  EXPECT_TRUE(a);
  release('a', "you");
  // The reference turns empty when the asset is destroyed, although this test still holds it.
  EXPECT_FALSE(a);
  release('b', "me");
  // The request for "b" from the beginning is still open, so b outlives everything that needed it.
  EXPECT_TRUE(isOpen('b'));
  release('b', "you");
  EXPECT_FALSE(isOpen('b'));
}

TEST_F(BundleLoader, FailuresStayUntilAllHaveReleased) {
  packTexts({"a"});
  Outcome first, later;
  LoadGate::fail(bundle('a'));
  first.follow(get('a', "me"));
  step();
  EXPECT_THAT(first.text, HasSubstr("Failed to load AssetBundle, assetBundleName: " + bundle('a')));
  // The failed bundle stays known as long as someone holds a reference, so later requests fail at
  // once with another message.
  later.follow(get('a', "me"));
  EXPECT_EQ(later.text, "assetBundle == null, assetBundleName: " + bundle('a'));
  // The synchronous call gives nothing, but takes a reference all the same; that is why three
  // releases follow.
  EXPECT_FALSE(loader.GetAssetBundleAssetSync(classOf<TextAsset>(), asset('a'), asset('a'), "you"));
  release('a', "you");
  release('a', "me");
  release('a', "me");

  Outcome again;
  // With the last reference the failure is forgotten, and the file is opened anew, this time with
  // success.
  again.follow(get('a', "me"));
  step();
  EXPECT_EQ(again.text, "a");
  // A promise that was rejected before its caller saw it is nobody else's.
  EXPECT_EQ(later.text.substr(0, 5), "asset");

  // The same pattern one level further in: the bundle opens but has no such asset. The first
  // request names it, the later one meets the failure already noted.
  Outcome missing, missingLater;
  auto ask = [&] {
    return loader.GetAssetBundleAsset(classOf<TextAsset>(), asset('a'), "assets/x.txt", "me")
        .as<PromiseOf<TextAsset>>();
  };
  missing.follow(ask());
  step();
  missingLater.follow(ask());
  EXPECT_THAT(missing.text, HasSubstr("assetName: assets/x.txt"));
  EXPECT_EQ(missingLater.text, "asset == null");
}

// An update brings another manifest, while bundles are open by the old one.
TEST_F(BundleLoader, BundlesKeepTheNeedsThatTheyWereOpenedWith) {
  packTexts({"ab", "b", "c"});
  get('a', "me");
  get('c', "me");
  step();
  // By the new manifest "a" needs c instead of b. The bundle is open already, so the second
  // request must count on b like the first.
  packTexts({"ac", "b", "c"});
  get('a', "me");
  step();
  release('a', "me");
  release('a', "me");
  // Releasing by the new needs would leave b open and take the reference that belongs to the
  // request for "c".
  EXPECT_FALSE(isOpen('a'));
  EXPECT_FALSE(isOpen('b'));
  EXPECT_TRUE(isOpen('c'));
}

TEST_F(BundleLoader, OneNameMayStandForSeveralKinds) {
  pack(parseJson(R"({"assets/a.txt.assetbundle": {"assets": [
      {"name": "assets/a.txt", "content": {}, "kinds": {"GuiSkin": {}, "ComputeShader": {}}}]}})"));
  auto ask = [&](const ClassInfo& kind) {
    return loader.GetAssetBundleAsset(kind, asset('a'), asset('a'), "me");
  };
  // The first round loads both kinds, the second asks again when both are there. If the name alone
  // were the key, the second kind would get the first one's asset.
  for (int i = 0; i < 2; ++i) {
    for (auto* kind : {&classOf<GuiSkin>(), &classOf<ComputeShader>()}) {
      Ref<Object> got;
      ask(*kind)->OnPromiseEvent([&](const Value& asset) { got = asset.object(); });
      step();
      ASSERT_TRUE(got);
      EXPECT_TRUE(got->isA(*kind));
    }
  }
}

TEST_F(BundleLoader, WrongReleasesAreTold) {
  packTexts({"ab", "b"});
  // Nothing is loaded yet, so there is nothing to end; it is logged.
  release('a', "me");
  log.expect(
      "Error: Destroy Not Loaded AssetBundle assetBundleName: assets/a.txt.assetbundle "
      "owner: me");
  get('a', "me");
  step();
  // The bundle is open, but this owner has no reference to it. The release is told and changes
  // nothing for "me".
  loader.DestroyAssetBundle(asset('a'), "you", true);
  log.expect("Destroy NO refs assetBundle: assets/a.txt.assetbundle, owner: you");
  log.expect(
      "Destroy self AssetBundle Failed, assetBundleName: assets/a.txt.assetbundle owner: "
      "you");
  // "me" never asked for "b" itself. The reference that its request for "a" left there is taken
  // instead.
  release('b', "me");
  EXPECT_TRUE(isOpen('b'));  // a needs it
  // Now that reference is missing, which is logged as a failed release of a need. Still b closes,
  // as nothing needs it any longer.
  release('a', "me");
  log.expect("Destroy NO refs assetBundle: assets/b.txt.assetbundle, owner: me");
  log.expect(
      "Destroy dep AssetBundle Failed, assetBundleName: assets/a.txt.assetbundle depName: "
      "assets/b.txt.assetbundle owner: me");
  EXPECT_FALSE(isOpen('b'));
}

TEST_F(BundleLoader, RoutesLeadToFiles) {
  auto data = make<AssetBundleRouteData>();
  data->list = {{{"assets/a.png", "assets/b.png"}, "assets/pictures.assetbundle"},
                {{"assets/c.png"}, "assets/c.png.assetbundle"},
                {{"assets/a.png"}, "assets/late.assetbundle"}};
  // A bundle is simple if it holds a single asset and is named after it with ".assetbundle"
  // behind. Such a name can be worked out without a route.
  EXPECT_FALSE(data->list[0].IsSimpleAppendSuffix());
  EXPECT_TRUE(data->list[1].IsSimpleAppendSuffix());
  AssetBundleRoute route(*data);
  log.expect("Error: assets/a.png is in several bundles");
  // Two bundles claim this asset: the first in the list wins, the clash is logged.
  EXPECT_EQ(route.LookupAssetBundleName("assets/a.png"), "assets/pictures.assetbundle");
  // An asset without a route is expected in the bundle that carries its name.
  EXPECT_EQ(route.LookupAssetBundleName("assets/z.png"), "assets/z.png.assetbundle");
  EXPECT_EQ(route.AssetBundleNameDict().size(), 4);
  EXPECT_EQ(route.AssetBundleNameDict()[1].first, "assets/b.png");

  // Starts at 9 so that one sees the look-up write the 0.
  uint64_t offset = 9;
  folders.streamingAssets = "/app";
  EXPECT_EQ(route.LookupAssetBundlePath("assets/c", offset), "/app/assetbundles/assets/c");
  EXPECT_EQ(offset, 0);
  DLCCore::setDlcSwitch(false);
  // With the switch off even the "pack" paths lead into the app's own folder.
  EXPECT_EQ(route.LookupAssetBundlePath("pack/c", offset), "/app/assetbundles/pack/c");
  route.SetPatchRouteMap({{"assets/c", "/patch/assets/c"}, {"pack/d", "/patch/pack/d"}});
  folders.persistentData = "/data";
  DLCCore::setDlcSwitch(true);
  // The patch map comes before everything else, for both sorts of path.
  EXPECT_EQ(route.LookupAssetBundlePath("assets/c", offset), "/patch/assets/c");
  EXPECT_EQ(route.LookupAssetBundlePath("pack/d", offset), "/patch/pack/d");
  // Not in the map: with the switch on, "pack" leads to the downloaded files, while "assets" below
  // still leads into the app.
  EXPECT_EQ(route.LookupAssetBundlePath("pack/c", offset), "/data/dlc/assetbundles/pack/c");
  EXPECT_EQ(route.LookupAssetBundlePath("assets/d", offset), "/app/assetbundles/assets/d");
}

}  // namespace
}  // namespace kvrn
