/*
 * Tests bundles from packing to closing. Most tests write their assets as JSON, pack them in
 * memory, open the result and compare what loads with what was written. The later ones load over
 * frames: a load is begun, FrameLoop::step() moves it on, and its object is there once isDone()
 * holds. Open bundles, the LoadGate and the thread switch are shared by the whole process, so a
 * test that turns threads on turns them off at its end, and assets are found by name across open
 * bundles.
 */
#include "engine/content/bundle.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/content/asset_kind.h"
#include "engine/content/load_gate.h"
#include "engine/content/loads.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/scene/scene.h"
#include "support/captured_log.h"
#include "support/test_data.h"

namespace engine {
namespace {

using testing::ElementsAre;

// A data asset of a game, and a component that refers to assets.
struct Prize {
  static void describe(Class<Prize>& c) {
    c.name("Prize");
    c.field<&Prize::name>();
    c.field<&Prize::note>();
  }
  std::string name;
  Ref<TextAsset> note;
};

class PrizeTable : public Asset {
 public:
  static void describe(Class<PrizeTable>& c) {
    // The JSON below names this kind both as "Shop.PrizeTable" and as "PrizeTable"; the part
    // before the dot can be left out.
    c.name("Shop.PrizeTable").base<Asset>();
    c.field<&PrizeTable::prizes>();
  }
  // Remembers how many prizes were there at the time of the call. A count of 2 in a test thus
  // shows that the fields are filled before onLoaded() runs.
  void onLoaded() override { loadedPrizes = prizes.size(); }

  std::vector<Prize> prizes;
  size_t loadedPrizes = 0;
};

// Refers to assets in two ways: favourite has a definite kind, while tables takes any, so that a
// reference there may have to name its kind.
class Shop : public Asset {
 public:
  static void describe(Class<Shop>& c) {
    c.name("Shop.Shop").base<Asset>();
    c.field<&Shop::favourite>();
    c.field<&Shop::tables>();
  }
  Ref<PrizeTable> favourite;
  std::vector<Ref<Asset>> tables;
};

// Covers the references a component can hold: to an asset, to a part of an object in the same
// template, to a list of objects, and to an asset whose kind the field doesn't tell.
class Shelf : public Component {
 public:
  static void describe(Class<Shelf>& c) {
    c.name("Shop.Shelf").base<Component>();
    c.field<&Shelf::table>();
    c.field<&Shelf::lamp>();
    c.field<&Shelf::others>();
    c.field<&Shelf::film>();
  }
  Ref<PrizeTable> table;
  Ref<Transform> lamp;
  std::vector<Ref<SceneObject>> others;
  Ref<Asset> film;
};

// Packs and opens; the bundles stay open.
std::map<std::string, Bundle*> open(const char* list) {
  // Holds plain pointers, so the map may go away, as in open(list)["a"], without closing the
  // bundles.
  std::map<std::string, Bundle*> opened;
  for (auto& [name, content] : packBundles(parseJson(list))) opened[name] = Bundle::open(content);
  return opened;
}

TEST(Bundle, LoadsByNameAndKind) {
  Bundle* bundle = open(R"({"a": {"assets": [
      {"name": "Assets/Notes/Hello.txt", "content": "hello"},
      {"name": "Assets/Prizes.asset", "content": {"type": "Shop.PrizeTable", "prizes": [
          {"name": "cup", "note": {"asset": "assets/notes/hello.txt"}},
          {"name": "hat", "colour": "red"}]}}]}})")["a"];
  ASSERT_TRUE(bundle);
  EXPECT_THAT(bundle->assetNames(), ElementsAre("Assets/Notes/Hello.txt", "Assets/Prizes.asset"));

  // Letter case doesn't matter in names, neither here nor in the reference of the "cup" above.
  auto* hello = bundle->load<TextAsset>("assets/NOTES/hello.txt");
  ASSERT_TRUE(hello);
  EXPECT_EQ(hello->text(), "hello");
  // An asset's own name goes without folder and extension.
  EXPECT_EQ(hello->name(), "Hello");
  // Loading again gives the same object, not a second one.
  EXPECT_EQ(bundle->load<TextAsset>("Assets/Notes/Hello.txt"), hello);

  CapturedLog log;
  auto* table = bundle->load<PrizeTable>("Assets/Prizes.asset");
  // A field that isn't known is reported and skipped; the "hat" it belongs to is still read, as
  // the checks below show.
  log.expect("Assets/Prizes.asset: Prize has no field \"colour\"");
  ASSERT_TRUE(table);
  EXPECT_EQ(table->loadedPrizes, 2);
  EXPECT_EQ(table->prizes[0].note, hello);
  EXPECT_EQ(table->prizes[1].name, "hat");

  // The kind has to be the one it was packed as; a general one is another.
  EXPECT_FALSE(bundle->load<Asset>("Assets/Notes/Hello.txt"));
  // The name exists but belongs to a text, so the wrong kind gives null, just as a missing name
  // does.
  EXPECT_FALSE(bundle->load<PrizeTable>("Assets/Notes/Hello.txt"));
  EXPECT_FALSE(bundle->load<TextAsset>("Assets/Notes/Missing.txt"));
}

TEST(Bundle, ReadsTemplatesWithTheirReferences) {
  // Has three mistakes on purpose: "sizeDelt", "childs" and the component "Unheard.Of". They must
  // cost no more than a log message each. The second entry of others refers to the template
  // itself, so reading it mustn't go round in circles.
  Bundle* bundle = open(R"({"a": {"assets": [
      {"name": "Prizes.asset", "content": {"type": "PrizeTable"}},
      {"name": "Shelf.prefab", "content": {
          "transform": {"position": [1, 2, 3], "rotation": [0, 90, 0], "sizeDelt": [1, 1]},
          "childs": [],
          "components": [
              {"type": "Shelf", "table": {"asset": "Prizes.asset"}, "lamp": {"object": "Top/Lamp"},
               "others": [{"object": "x"}, {"asset": "Shelf.prefab"}]},
              {"type": "Unheard.Of"}],
          "children": [
              {"name": "Top", "active": false, "layer": "UI", "children": [{"name": "Lamp"}]},
              {"id": "x", "transform": {"anchorMax": [1, 1], "sizeDelta": [4, 2]}}]}}]}})")["a"];
  CapturedLog log;
  auto* stored = bundle->load<SceneObject>("Shelf.prefab");
  log.expect("Shelf.prefab: there is no component \"Unheard.Of\"");
  log.expect("Shelf.prefab: SceneObject has no field \"childs\"");
  log.expect("Shelf.prefab: Transform has no field \"sizeDelt\"");
  ASSERT_TRUE(stored);
  EXPECT_TRUE(stored->isTemplate());
  EXPECT_EQ(stored->name(), "Shelf");

  // What loads is the stored template; the references are checked on a copy, where they have to
  // point into the copy and not back into the template.
  SceneObject* shelf = copy(stored);
  EXPECT_EQ(shelf->transform().localPosition(), Vec3(1, 2, 3));
  auto* component = shelf->get<Shelf>();
  ASSERT_TRUE(component);
  EXPECT_EQ(component->table, bundle->load<PrizeTable>("Prizes.asset"));
  Transform* top = shelf->transform().find("Top");
  // "Top/Lamp" is a path from the root of the template.
  EXPECT_EQ(component->lamp, top->find("Lamp"));
  EXPECT_FALSE(top->object().activeSelf());
  EXPECT_EQ(layerName(top->object().layer()), "UI");
  // The first entry of others was given by the id "x", which works for a child that has no name.
  Transform& plate = component->others.at(0)->transform();
  EXPECT_EQ(&plate, shelf->transform().child(1));
  // Nobody asked for a rect: the child has one because its transform gives anchors and a size.
  ASSERT_TRUE(plate.rect());
  EXPECT_EQ(plate.rect()->sizeDelta(), Vec2(4, 2));
}

TEST(Bundle, ReadsThePartsOfAnAsset) {
  // Parts are assets written inside another one. favourite names part "B", which is defined only
  // in tables, after it, so the reference has to be settled when the parts are known. The third
  // part is a component and not an asset, and is refused with a message while the others stay.
  Bundle* bundle = open(R"({"a": {"assets": [
      {"name": "Corner.txt", "content": "hello"},
      {"name": "Corner.asset", "content": {"type": "Shop", "favourite": {"part": "B"}, "tables": [
          {"type": "PrizeTable", "name": "A"},
          {"type": "PrizeTable", "name": "B", "prizes": [{"note": {"asset": "Corner.txt"}}]},
          {"type": "Shelf"}]}}]}})")["a"];
  CapturedLog log;
  auto* shop = bundle->load<Shop>("Corner.asset");
  log.expect("there is no Asset \"Shelf\"");
  ASSERT_TRUE(shop);
  ASSERT_TRUE(shop->favourite);
  EXPECT_EQ(shop->favourite, shop->tables.at(1).as<PrizeTable>());
  // onLoaded() runs for a part as well, after its prizes are read.
  EXPECT_EQ(shop->favourite->loadedPrizes, 1);
  EXPECT_EQ(shop->favourite->prizes[0].note, bundle->load<TextAsset>("Corner.txt"));
}

TEST(Bundle, ClosingTakesTheAssetsAlongOrLeavesThem) {
  const char* list = R"({"a": {"assets": [
      {"name": "n.txt", "content": "a"}, {"name": "Box.prefab", "content": {}}]}})";
  // A Ref turns false when its object is destroyed, which is how the checks below see what closing
  // took along.
  Ref<Bundle> bundle = open(list)["a"];
  Ref<TextAsset> note = bundle->load<TextAsset>("n.txt");
  // A copy belongs to the scene and not to the bundle, so it outlives close(true), unlike the
  // note.
  Ref<SceneObject> box = copy(bundle->load<SceneObject>("Box.prefab"));
  bundle->close(true);
  EXPECT_FALSE(bundle);
  EXPECT_FALSE(note);
  EXPECT_TRUE(box);

  bundle = open(list)["a"];
  note = bundle->load<TextAsset>("n.txt");
  EXPECT_TRUE(note);
  // With false, the loaded note lives on for those who hold it, but findAsset() no longer knows
  // its name.
  bundle->close(false);
  EXPECT_FALSE(bundle);
  EXPECT_EQ(note->text(), "a");
  EXPECT_FALSE(findAsset<TextAsset>("n.txt"));
}

TEST(Bundle, FindsReferencedAssetsOnceTheirBundleIsOpen) {
  auto packed = packBundles(parseJson(R"({
      "notes": {"assets": [{"name": "n.txt", "content": "a"}]},
      "table": {"assets": [{"name": "t.asset", "content": {
          "type": "PrizeTable", "prizes": [{"name": "cup", "note": {"asset": "N.txt"}}]}}]}})"));
  // The table is loaded while the bundle with its note isn't open. The load succeeds all the same
  // and the reference stays empty.
  auto* table = Bundle::open(packed["table"])->load<PrizeTable>("t.asset");
  ASSERT_TRUE(table);
  // Taken by reference, so the loop looks at the field in the table itself, which is never loaded
  // again.
  Ref<TextAsset>& note = table->prizes.at(0).note;
  EXPECT_FALSE(note);
  // The second round shows that a reference that lost its asset recovers when the bundle is opened
  // anew. Both times, "N.txt" finds "n.txt".
  for (int i = 0; i < 2; ++i) {
    Bundle* notes = Bundle::open(packed["notes"]);
    EXPECT_TRUE(note);
    notes->close(true);
    EXPECT_FALSE(note);
  }
}

TEST(Bundle, TheLastOneOpenedGivesAnAssetThatSeveralHave) {
  const char* old = R"({"a": {"assets": [{"name": "n.txt", "content": "old"}]}})";
  const char* patched = R"({"a": {"assets": [{"name": "N.txt", "content": "new"}]}})";
  Bundle* first = open(old)["a"];
  Bundle* second = open(patched)["a"];
  // The names differ in case and still count as the same asset, so the patch hides the old text.
  EXPECT_EQ(findAsset<TextAsset>("n.txt")->text(), "new");
  // A bundle asked directly looks at its own content, whatever was opened later.
  EXPECT_EQ(first->load<TextAsset>("n.txt")->text(), "old");
  second->close(true);
  EXPECT_EQ(findAsset<TextAsset>("n.txt")->text(), "old");
  first->close(true);
}

TEST(Bundle, ReferencesTurnToTheOlderOneWhenTheNewerCloses) {
  Bundle* first = open(R"({"a": {"assets": [
      {"name": "n.txt", "content": "old"},
      {"name": "t.asset", "content": {
          "type": "PrizeTable", "prizes": [{"name": "cup", "note": {"asset": "n.txt"}}]}}]}})")
      ["a"];
  Bundle* patch = open(R"({"a": {"assets": [{"name": "n.txt", "content": "new"}]}})")["a"];
  // The patch is open already when the table is loaded, so its reference goes to the newer text,
  // although the table's own bundle has one of that name.
  Ref<TextAsset>& note = first->load<PrizeTable>("t.asset")->prizes.at(0).note;
  EXPECT_EQ(note->text(), "new");
  patch->close(true);
  // Nothing is loaded anew by the test here; the same reference has to find the next older asset
  // by itself.
  EXPECT_EQ(note->text(), "old");
}

TEST(Bundle, OpensFromTheMiddleOfAFile) {
  std::string path = temporaryFolder() + "/content";
  Bytes bundle =
      packBundles(parseJson(R"({"a": {"assets": [{"name": "n.txt", "content": "x"}]}})")).at("a");
  Bytes file = ByteView("some other bytes").copy();
  // The bundle begins behind the 16 bytes of other content.
  size_t offset = file.size();
  file.insert(file.end(), bundle.begin(), bundle.end());
  replaceFile(path, file);
  EXPECT_TRUE(Bundle::open(path, offset)->load<TextAsset>("n.txt"));

  // Missing, damaged and foreign files are told by the caller.
  CapturedLog log;
  EXPECT_FALSE(Bundle::open(path + "2"));
  // Offset 3 is amid the other bytes, where no bundle begins.
  EXPECT_FALSE(Bundle::open(path, 3));
  // Cuts off the last 30 bytes, as in a download that broke off.
  EXPECT_FALSE(Bundle::open(Bytes(bundle.begin(), bundle.end() - 30)));
  // This is a zip archive without entries: four bytes of signature and 18 zeros make up the 22
  // bytes of its end record. Being a proper archive doesn't make it a bundle.
  EXPECT_FALSE(Bundle::open(ByteView("PK\5\6" + std::string(18, '\0')).copy()));
}

TEST(Bundle, FindsWhatCameWithTheApplication) {
  folders.streamingAssets = temporaryFolder();
  // With nothing in the folder yet the answer is null. It mustn't be remembered, as the bundle
  // packed next has to be found.
  EXPECT_FALSE(Bundle::builtIn());
  packBundles(parseJson(R"({"builtin": {"assets": [
                  {"name": "IndexHashList", "content": {"type": "PrizeTable"}}]}})"),
              "", folders.streamingAssets);
  Ref<PrizeTable> table = Bundle::builtIn()->load<PrizeTable>("indexHashList");
  ASSERT_TRUE(table);
  // Destroys the asset while its bundle stays open. The next load then has to make a new one and
  // not return what is gone.
  destroyNow(table);
  EXPECT_FALSE(table);
  EXPECT_TRUE(Bundle::builtIn()->load<PrizeTable>("IndexHashList"));
}

TEST(Bundle, LoadsOverFramesAsTheGateAllows) {
  std::string folder = temporaryFolder();
  packBundles(parseJson(R"({"res/a": {"assets": [{"name": "n.txt", "content": "x"}]},
                            "res/b": {"assets": []}})"),
              "", folder);
  // The gate holds what matches the name, whatever its case, so "A" stops res/a but lets res/b
  // through.
  LoadGate::hold("A");
  auto a = Bundle::openOverFrames(folder + "/res/a");
  auto b = Bundle::openOverFrames(folder + "/res/b");
  // Even what isn't held needs a frame before it is done.
  EXPECT_FALSE(b->isDone());
  FrameLoop::step(0.1);
  EXPECT_TRUE(b->isDone());
  EXPECT_FALSE(a->isDone());
  EXPECT_THAT(LoadGate::waiting(), ElementsAre(folder + "/res/a"));
  LoadGate::release("A");
  FrameLoop::step(0.1);
  Ref<Bundle> bundle = cast<Bundle>(a->object());
  ASSERT_TRUE(bundle);

  // Applies to one load. The first of the two requests for n.txt fails and the second succeeds.
  LoadGate::fail("n.txt");
  auto failed = bundle->loadOverFrames("n.txt", classOf<TextAsset>());
  auto note = bundle->loadOverFrames("n.txt", classOf<TextAsset>());
  auto unknown = bundle->loadOverFrames("m.txt", classOf<TextAsset>());
  FrameLoop::step(0.1);
  EXPECT_TRUE(failed->failed());
  EXPECT_FALSE(failed->object());
  EXPECT_EQ(note->object(), bundle->load<TextAsset>("n.txt"));
  EXPECT_TRUE(unknown->failed());

  // The bundle closes before the load gets its frame. The load has to end as failed, or whoever
  // waits for it would wait forever.
  auto late = bundle->loadOverFrames("n.txt", classOf<TextAsset>());
  bundle->close(true);
  FrameLoop::step(0.1);
  EXPECT_TRUE(late->failed());
}

TEST(Bundle, LoadsOnOtherThreads) {
  std::string folder = temporaryFolder();
  Json assets = Json::array();
  for (int i = 0; i < 50; ++i) {
    assets.push_back({{"name", std::to_string(i) + ".txt"}, {"content", std::to_string(i)}});
  }
  packBundles({{"a", {{"assets", assets}}}}, "", folder);
  Loads::useThreads();
  // Loads come to their end within frames, so waiting means stepping; without the steps isDone()
  // wouldn't change.
  auto end = [](const Ref<Loading>& loading) {
    while (!loading->isDone()) FrameLoop::step(0.001);
    return loading->object();
  };
  Ref<Bundle> bundle = cast<Bundle>(end(Bundle::openOverFrames(folder + "/a")));
  ASSERT_TRUE(bundle);
  std::vector<Ref<Loading>> loads;
  // Begins the 50 loads before waiting for the first, so that they overlap. Comparing texts below
  // shows that none got the content of another.
  for (auto& name : bundle->assetNames()) {
    loads.push_back(bundle->loadOverFrames(name, classOf<TextAsset>()));
  }
  for (int i = 0; i < 50; ++i) {
    auto* asset = cast<TextAsset>(end(loads[i]));
    ASSERT_TRUE(asset);
    EXPECT_EQ(asset->text(), std::to_string(i));
  }
  // The switch is global, and the tests that follow count on loads without threads.
  Loads::useThreads(false);
}

// A kind that is costly to read and to show.
class Film : public Asset {
 public:
  static void describe(Class<Film>& c) { c.name("Shop.Film").base<Asset>(); }
  void prepareToShow() override {
    // The frame's number lets a test see whether two films were shown in the same frame.
    framesOfShowing.push_back(clock().frame());
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  static inline std::vector<int64_t> framesOfShowing;
  // Atomic, because the reader below runs on the loading threads while the test looks at the
  // counts.
  static inline std::atomic<int> reads = 0, readsOnMainThread = 0;
};

// Runs before main(), so the kind is known when the first test packs a film. Loading has two
// steps: read does the costly part, on another thread if there are any, and returns a function
// that makes the object. Counting in the first step shows how often and where a file is read.
const bool knownFilm = AssetKind::add(
    {.kind = &classOf<Film>, .extensions = {"film"}, .read = [](AssetFile) -> AssetKind::Make {
       ++Film::reads;
       Film::readsOnMainThread += onMainThread();
       return [] { return make<Film>(); };
     }});

TEST(Bundle, ReadsWhatAnAssetRefersToOnOtherThreads) {
  // References in tables and film name their kind, since these fields take any asset. Outer leads
  // to Inner, to 2.film and to itself; Inner leads to both films.
  Bundle* films = open(R"({"films": {"assets": [
      {"name": "1.film", "content": ""}, {"name": "2.film", "content": ""},
      {"name": "3.film", "content": ""}, {"name": "unused.film", "content": ""},
      {"name": "Inner.asset", "content": {"type": "Shop", "tables": [
          {"asset": "1.FILM", "kind": "Film"}, {"asset": "2.film", "kind": "Film"}]}},
      {"name": "Outer.asset", "content": {"type": "Shop", "tables": [
          {"asset": "Inner.asset", "kind": "Shop"}, {"asset": "2.film", "kind": "Film"},
          {"asset": "Outer.asset", "kind": "Shop"}]}},
      {"name": "Hall.motor", "content": {"objects": [{"components": [{"type": "Shelf", "others": [
          {"asset": "Box.prefab"}]}]}]}},
      {"name": "Box.prefab", "content": {"components": [{"type": "Shelf", "film": {
          "asset": "3.film", "kind": "Film"}}]}}]}})")["films"];
  Loads::useThreads();
  // Both loads run at once and need the same assets, which tests that they share them.
  auto outer = films->loadOverFrames("Outer.asset", classOf<Shop>());
  auto inner = films->loadOverFrames("Inner.asset", classOf<Shop>());
  while (!outer->isDone() || !inner->isDone()) FrameLoop::step(0.001);
  auto* shop = cast<Shop>(outer->object());
  ASSERT_TRUE(shop);
  EXPECT_EQ(shop->tables.at(0), inner->object());
  EXPECT_EQ(shop->tables.at(1), films->load<Film>("2.film"));
  // An asset that refers to itself has to get itself and mustn't wait for its own end.
  EXPECT_EQ(shop->tables.at(2), shop);
  // 2.film is wanted by both shops and read once; together with 1.film that makes two. unused.film
  // isn't referred to and isn't read.
  EXPECT_EQ(Film::reads, 2);
  // No frame has to wait for both.
  ASSERT_EQ(Film::framesOfShowing.size(), 2);
  // Showing a film sleeps for 5 ms, so the second has to be put off to a later frame.
  EXPECT_LT(Film::framesOfShowing[0], Film::framesOfShowing[1]);

  // The scene refers to Box.prefab, and that to 3.film, so the film is found through two steps.
  auto hall = Scene::load("Hall");
  while (!hall->isDone()) FrameLoop::step(0.001);
  EXPECT_TRUE(films->load<SceneObject>("Box.prefab")->get<Shelf>()->film);
  // One more read, made before this load() of the box, which would otherwise have read it on the
  // main thread.
  EXPECT_EQ(Film::reads, 3);
  EXPECT_EQ(Film::readsOnMainThread, 0);

  // What is loaded isn't read again.
  auto again = films->loadOverFrames("1.film", classOf<Film>());
  FrameLoop::step(0.001);
  EXPECT_TRUE(again->isDone());
  EXPECT_EQ(again->object(), films->load<Film>("1.film"));
  EXPECT_EQ(Film::reads, 3);
  Loads::useThreads(false);
}

// Takes longer than the loads of a frame may.
class Chandelier : public Component {
 public:
  static void describe(Class<Chandelier>& c) {
    c.name("Shop.Chandelier").base<Component>();
    c.field<&Chandelier::next>();
  }
  // Sleeping here makes the making of an object slow, as opposed to the reading of its file.
  Chandelier() { std::this_thread::sleep_for(std::chrono::milliseconds(5)); }
  Ref<Chandelier> next;
};

TEST(Bundle, MakesLargeTemplatesOverFrames) {
  Json children = Json::array();
  for (int i = 0; i < 6; ++i) {
    // Links the lamps into a ring: 0 refers to 1, and so on, and 5 to "0/Lamp". Whichever is made
    // first, some reference points to a lamp that doesn't exist yet.
    const Json next = {{"object", std::to_string((i + 1) % 6) + "/Lamp"}};
    const Json lamp = {{"name", "Lamp"},
                       {"components", {{{"type", "Shop.Chandelier"}, {"next", next}}}}};
    children.push_back({{"name", std::to_string(i)}, {"children", {lamp}}});
  }
  Json list;
  // Two equal templates, since one that has been loaded by the first round wouldn't be made again
  // in the second.
  for (const char* name : {"Calm", "Hasty"}) {
    list["a"]["assets"].push_back(
        {{"name", std::string(name) + ".prefab"}, {"content", {{"children", children}}}});
  }
  Bundle* bundle = Bundle::open(packBundles(list)["a"]);
  Loads::useThreads();
  for (bool isHasty : {false, true}) {
    const char* name = isHasty ? "Hasty.prefab" : "Calm.prefab";
    // Two requests for one template that isn't finished must lead to one object, as compared
    // below.
    auto first = bundle->loadOverFrames(name, classOf<SceneObject>());
    auto second = bundle->loadOverFrames(name, classOf<SceneObject>());
    int frames = 0;
    Ref<SceneObject> whole;
    for (; !first->isDone() || !second->isDone(); ++frames) {
      FrameLoop::step(0.001);
      // Halfway, somebody can't wait.
      if (isHasty && frames == 3) whole = bundle->load<SceneObject>(name);
    }
    if (!isHasty) whole = cast<SceneObject>(first->object());
    ASSERT_TRUE(whole);
    EXPECT_EQ(first->object(), whole);
    EXPECT_EQ(second->object(), whole);
    EXPECT_EQ(whole->name(), isHasty ? "Hasty" : "Calm");
    // Six lamps at one per frame need at least six frames. In the hasty round, load() is called
    // after the fourth step and finishes the rest at once, so four may be enough.
    EXPECT_GE(frames, isHasty ? 4 : 6);
    ASSERT_EQ(whole->transform().childCount(), 6);
    Chandelier* lamp = whole->transform().find("0/Lamp")->object().get<Chandelier>();
    for (int i = 1; i < 6; ++i) {
      // Follows the ring from lamp 0 through 1 to 5. This fails if the pieces made in different
      // frames weren't linked with each other.
      lamp = lamp->next;
      EXPECT_EQ(lamp->transform().parent()->name(), std::to_string(i));
    }
  }
  Loads::useThreads(false);
}

TEST(Bundle, LoadsEndInTheOrderInWhichTheyWereBegun) {
  Loads::useThreads();
  // Stands for a load of so many pieces of 5 ms. The lambda is mutable to keep the count of what
  // is left between frames, and it returns false when the frame's time is used up, to be asked
  // again in the next.
  auto load = [](int pieces) {
    auto isReady = [pieces]() mutable {
      for (; pieces > 0; --pieces) {
        if (!Loads::hasTime()) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
      }
      return true;
    };
    return Loads::add("", isReady, [] { return nullptr; });
  };
  // Counts from the moment of the call. Frames that passed while another load was awaited aren't
  // included, which the limits below rely on.
  auto framesOf = [](const Ref<Loading>& loading) {
    int frames = 0;
    for (; !loading->isDone(); ++frames) FrameLoop::step(0.001);
    return frames;
  };
  auto first = load(10), second = load(10), small = load(1);
  EXPECT_LE(framesOf(small), 3);  // it doesn't wait for all of a large one
  EXPECT_LE(framesOf(first), 10);
  // At about one piece per frame, 8 further frames mean that second had hardly begun when first
  // ended. Had the two taken turns, little would be left of it.
  EXPECT_GE(framesOf(second), 8);

  // The files, too, though those of the first may be known later. One thread has time for them.
  std::promise<void> end;
  auto ended = end.get_future().share();
  // These three jobs occupy three threads until end is set.
  for (int i = 0; i < 3; ++i) Loads::inBackground([ended] { ended.wait(); });
  std::promise<void> begin;
  // Holds up the remaining thread until begin is set, so that no file is read before both loads
  // have asked for theirs.
  Loads::inBackground([begun = begin.get_future().share()] { begun.wait(); });
  std::vector<int> read;
  std::shared_future<void> file;
  first = Loads::add(
      "",
      [&] {
        // Asks for the file at the first call and not when the load is added; later calls just
        // look whether it has come. So the file of first becomes known after that of second.
        if (!file.valid()) file = Loads::inBackground([&] { read.push_back(1); });
        return Loads::isReady(file);
      },
      [] { return nullptr; });
  // This form hands over the reading itself, so its file is known right away. The function it
  // returns makes the object.
  second = Loads::add("", [&]() -> Loads::MakeObject {
    read.push_back(2);
    return [] { return nullptr; };
  });
  // Lets first ask for its file while the thread is still held up.
  FrameLoop::step(0.001);
  begin.set_value();
  framesOf(first);
  framesOf(second);
  // Releases the three waiting jobs before the threads are switched off.
  end.set_value();
  // The order of the loads counts and not the order in which their files became known.
  EXPECT_THAT(read, ElementsAre(1, 2));
  Loads::useThreads(false);
}

TEST(Bundle, BringsScenesWhileItIsOpen) {
  // Floor refers to Sun, which comes after it in the list, so references are settled once the
  // objects exist.
  const char* list = R"({"a": {"assets": [{"name": "Assets/Levels/Hall.motor", "content": {
      "objects": [{"name": "Floor", "components": [{"type": "Shelf", "lamp": {"object": "Sun"}}]},
                  {"name": "Sun"}]}}]}})";
  Bundle* bundle = open(list)["a"];
  LoadGate::hold("Hall");
  // The scene is found by its bare name, without folder and extension.
  auto hall = Scene::load("Hall");
  // However many frames pass, a load that is held doesn't end.
  for (int i = 0; i < 3; ++i) FrameLoop::step(0.1);
  EXPECT_FALSE(hall->isDone());
  LoadGate::release("Hall");
  FrameLoop::step(0.1);
  ASSERT_TRUE(hall->isDone());
  EXPECT_FALSE(hall->failed());
  // The objects belong to the scene by now, so closing the bundle with its assets doesn't take
  // them along.
  bundle->close(true);
  ASSERT_TRUE(findObject("Floor"));
  EXPECT_EQ(findObject("Floor")->get<Shelf>()->lamp, &findObject("Sun")->transform());

  CapturedLog log;
  // With the bundle closed the name is unknown again, although the objects of the first load are
  // still there.
  auto again = Scene::load("Hall");
  log.expect("there is no scene \"Hall\"");
}

}  // namespace
}  // namespace engine
