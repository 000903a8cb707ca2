/*
 * Packs small projects, given as JSON or as files in a temporary folder, and looks at what comes
 * out. packBundles returns packed data by bundle name, with the manifest under "assetbundles";
 * Bundle::open turns one entry back into a bundle, from which assets are loaded by name.
 * References between assets decide which bundles depend on which, and input that can't be packed
 * has to throw.
 */
#include "engine/content/packer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/files.h"
#include "engine/content/bundle.h"
#include "engine/content/plain_assets.h"
#include "support/test_data.h"

namespace engine {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST(Packer, WritesTheManifestFromReferences) {
  // The reference to B.prefab has to find b.prefab in box, so case doesn't count. s.prefab also
  // refers to itself, which must not make scene depend on scene.
  const char* list = R"({
      "scene": {"assets": [{"name": "s.prefab", "content": {"components": [
          {"type": "X", "a": [{"asset": "B.prefab"}], "b": {"asset": "s.prefab"}}]}}]},
      "box": {"assets": [{"name": "b.prefab", "content": {"components": [
          {"type": "X", "a": {"asset": "n.txt", "kind": "TextAsset"}}]}}]},
      "notes": {"assets": [{"name": "n.txt", "content": ""}]},
      "stated": {"assets": [], "dependencies": ["notes", "box"]}})";
  auto packed = packBundles(parseJson(list));
  // Equal input has to give equal output, for the manifest and the bundles alike.
  EXPECT_EQ(packed, packBundles(parseJson(list)));

  auto* manifest =
      Bundle::open(packed["assetbundles"])->load<BundleManifest>("assetbundlemanifest");
  ASSERT_TRUE(manifest);
  // scene refers only to box. notes is there because b.prefab in box refers to n.txt, so
  // dependencies are followed through other bundles.
  EXPECT_THAT(manifest->allDependencies("scene"), ElementsAre("box", "notes"));
  EXPECT_THAT(manifest->allDependencies("notes"), IsEmpty());
  // Stated dependencies keep the order of the list, even for a bundle without assets.
  EXPECT_THAT(manifest->allDependencies("stated"), ElementsAre("notes", "box"));
  EXPECT_THAT(manifest->allDependencies("unknown"), IsEmpty());
}

TEST(Packer, ChangesTheManifestWithAnyContent) {
  auto manifest = [](const char* text) {
    return packBundles({{"a", {{"assets", {{{"name", "n.txt"}, {"content", text}}}}}}})
        .at("assetbundles");
  };
  EXPECT_EQ(manifest("one"), manifest("one"));
  // Only the text differs here, not the names, so the manifest has to depend on the content of
  // assets too.
  EXPECT_NE(manifest("one"), manifest("two"));
}

TEST(Packer, RefusesReferencesThatLeadNowhere) {
  // The first reference names an asset that is in no bundle; the second finds n.txt, but a text is
  // no Mesh.
  for (const char* reference : {R"({"asset": "m.txt"})", R"({"asset": "n.txt", "kind": "Mesh"})"}) {
    std::string list = R"({"a": {"assets": [{"name": "n.txt", "content": ""},
        {"name": "b.prefab", "content": {"components": [{"type": "X", "a": )" +
                       std::string(reference) + "}]}}]}}";
    EXPECT_THROW(packBundles(parseJson(list)), std::runtime_error) << reference;
  }
}

TEST(Packer, TakesFilesBelowItsFolder) {
  std::string folder = temporaryFolder();
  replaceFile(folder + "/n.txt", "one");
  replaceFile(folder + "/other", "two");
  // The file begins with a byte order mark, which must not keep the JSON behind it from being
  // read.
  replaceFile(folder + "/list.asset", "\uFEFF{\"type\": \"BundleManifest\"}");
  makeFolder(folder + "/more");
  replaceFile(folder + "/more/c.bin", "four");
  replaceFile(folder + "/more/.DS_Store", "five");
  replaceFile(folder + "/more/b", "three");
  // The name in the bundle and the file on disk may differ: m.txt gets the content of other.
  Json list = {{"name", "m.txt"}, {"file", "other"}};
  Json more = {{"name", "more"}, {"kinds", {{"TextAsset", Json::object()}}}};
  auto packed = packBundles({{"a", {{"assets", {"n.txt", list, more, "list.asset"}}}}}, folder);
  Bundle* bundle = Bundle::open(packed["a"]);
  // Entries keep the order of the list. Files of a folder take its name in front and are sorted,
  // so more/b precedes more/c.bin though it was written later; .DS_Store is left out.
  EXPECT_THAT(bundle->assetNames(),
              ElementsAre("n.txt", "m.txt", "more/b", "more/c.bin", "list.asset"));
  EXPECT_EQ(bundle->load<TextAsset>("n.txt")->text(), "one");
  EXPECT_EQ(bundle->load<TextAsset>("m.txt")->text(), "two");
  EXPECT_EQ(bundle->load<TextAsset>("more/b")->text(), "three");
  EXPECT_THROW(packBundles(parseJson(R"({"a": {"assets": ["q.txt"]}})"), folder), FileError);
}

TEST(Packer, NamesTheFileThatItCantPack) {
  const std::string folder = temporaryFolder();
  // Each row holds a file name, its content and a part of the expected message. note.prefab is
  // valid JSON of the wrong shape, so for it only the name is looked for.
  for (auto& [name, content, fault] : std::initializer_list<std::array<const char*, 3>>{
           {"hall.prefab", "{\"components\": [}", "parse error"},
           {"note.prefab", "[]", "note.prefab"},
           {"smile.gif", "GIF89a", "can't be packed"}}) {
    replaceFile(folder + "/" + name, content);
    try {
      packBundles({{"a", {{"assets", {name}}}}}, folder);
      // Unlike FAIL, this doesn't leave the test, so the remaining files are still tried.
      ADD_FAILURE() << name << " was packed";
    } catch (const std::exception& error) {
      EXPECT_THAT(error.what(), AllOf(HasSubstr(name), HasSubstr(fault)));
    }
  }
  // Tex is no known kind, and it has to be refused rather than passed over.
  const char* misspelt =
      R"({"a": {"assets": [{"name": "n", "content": {}, "kinds": {"Tex": {}}}]}})";
  EXPECT_THROW(packBundles(parseJson(misspelt), folder), std::runtime_error);
}

// What exporters of models write beside them.
TEST(Packer, LeavesTheDataOfModelsToTheModels) {
  const std::string folder = temporaryFolder();
  makeFolder(folder + "/models");
  replaceFile(folder + "/models/card.gltf", R"({"asset": {"version": "2.0"}})");
  replaceFile(folder + "/models/card.bin", "data");
  const auto packed = packBundles(parseJson(R"({"a": {"assets": ["models"]}})"), folder);
  // card.bin belongs to the model beside it and doesn't become an asset, unlike more/c.bin above,
  // which has no model next to it.
  EXPECT_THAT(Bundle::open(packed.at("a"))->assetNames(), ElementsAre("models/card.gltf"));
}

}  // namespace
}  // namespace engine
