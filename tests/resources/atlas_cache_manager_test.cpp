/*
 * Checks the table that leads from a sprite's name to its atlas. It is read from an asset in a
 * bundle, and the bundle has to be given back when the load ends, whether it succeeded or not.
 * Until a load has succeeded, look-ups find nothing.
 */
#include "resources/atlas_cache_manager.h"

#include "bundles_fixture.h"
#include "resources/resource_manager.h"

namespace kvrn {
namespace {

struct AtlasCacheTest : Bundles {
  AtlasCacheManager* atlases = AtlasCacheManager::Instance();
  AtlasCacheTest() { ResourceManager::Instance()->Initialize(true); }

  PromiseState load() {
    // Loads, lets frames pass and returns how it ended. The loader must hold no references
    // afterwards, because the table lives on without its bundle.
    auto loaded = atlases->LoadSpritePathMapNew();
    step();
    EXPECT_TRUE(loader.GetReferenceDict().empty());
    return loaded->state();
  }
};

TEST_F(AtlasCacheTest, KnowsTheAtlasesAfterTheLoad) {
  pack(Json::object());
  EXPECT_EQ(atlases->GetSpritePath("coin", false), "");
  // No bundle holds the table yet. The failure mustn't stand in the way of the next try.
  EXPECT_EQ(load(), PromiseState::Rejected);
  pack(parseJson(R"({"assets/res/ui/uiatlas_cn/spriteatlasmapasset.asset.assetbundle": {"assets": [
      {"name": "Assets/Res/UI/UIAtlas_CN/SpriteAtlasMapAsset.asset",
       "content": {"type": "SpriteAtlasMapAsset", "map": [{"name": "coin", "path": "a"},
                                                          {"name": "card", "path": "b"},
                                                          {"name": "coin", "path": "c"}]}}]}})"));
  EXPECT_EQ(load(), PromiseState::Resolved);
  log.expect("!!! SpriteAtlasMapAsset duplicate key: coin");
  // Of two entries with the same name the first counts: "a", not "c".
  EXPECT_EQ(atlases->GetSpritePath("coin", true), "a");
  EXPECT_EQ(atlases->GetSpritePath("card", true), "b");
  // Case matters in names. The second argument decides whether a miss is logged; the answer is
  // empty either way.
  EXPECT_EQ(atlases->GetSpritePath("Card", false), "");
  EXPECT_EQ(atlases->GetSpritePath("Card", true), "");
  log.expect("!!! Failed to locate spriteName: Card, please check");
}

}  // namespace
}  // namespace kvrn
