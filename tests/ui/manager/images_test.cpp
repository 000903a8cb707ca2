/*
 * Checks how pictures take sprites, materials and textures that arrive late, in the wrong order or
 * not at all. HeldLoads keeps each request open until the test resolves or rejects it, and
 * report() notes how each one ended, so that the order of answers can be chosen and compared.
 */
#include <gmock/gmock.h>

#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "engine/render/textures/sprite.h"
#include "held_loads.h"
#include "resources/pools/asset_holders.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct ImagesTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();
  Ref<SceneObject> object = SceneObject::create("Picture");
  Image* image = object->add<Image>();
  Ref<Sprite> first = make<Sprite>(), second = make<Sprite>();
  Ref<Material> material = make<Material>();
  std::vector<std::string> reports;

  Callback<void(bool)> report(const std::string& name) {
    // The name is captured by copy because the callback runs long after the caller's string may be
    // gone.
    return [=, this](bool done) { reports.push_back(name + (done ? " is there" : " is not")); };
  }
  void loadSprite(const std::string& path) {
    UIManager::Motor_QGUIImageLoadSpriteNewFullPath(object, path, "hall", report(path));
  }
};

TEST_F(ImagesTest, ShowWhatWasAskedForLast) {
  loadSprite("a");
  loadSprite("b");
  loads.of("b").Resolve(second);
  // The older request is answered last. It must not replace the newer sprite, but its callback
  // still runs, with false.
  loads.of("a").Resolve(first);
  EXPECT_EQ(image->sprite(), second);
  EXPECT_EQ(second->name(), "b");
  EXPECT_THAT(reports, ElementsAre("b is there", "a is not"));
}

TEST_F(ImagesTest, TakeOneRequestOfAnyKind) {
  loadSprite("a");
  // Sprites and materials share one place for the request, so asking for a material makes the
  // pending sprite stale.
  UIManager::Motor_QGUIImageLoadUIMaterial(image, "glow", "hall", report("glow"));
  loads.of("glow").Resolve(material);
  loads.of("a").Resolve(first);
  EXPECT_EQ(image->material(), material);
  EXPECT_EQ(object->get<MaterialAsset>()->Asset, material);
  EXPECT_FALSE(image->sprite());
  EXPECT_THAT(reports, ElementsAre("glow is there", "a is not"));
}

TEST_F(ImagesTest, MayBeGoneOrKeepTheirLookWhenTheAssetFails) {
  image->setSprite(first);
  loadSprite("broken");
  loads.of("broken").Reject(Failure(std::runtime_error("no such sprite")));
  log.expect("no such sprite");
  EXPECT_EQ(image->sprite(), first);
  loadSprite("late");
  // The object goes before its sprite arrives, and the callback still hears of it.
  destroy(object);
  clock.step(0.1);
  loads.of("late").Resolve(second);
  EXPECT_THAT(reports, ElementsAre("broken is not", "late is not"));

  UIManager::Motor_QGUIRawImageLoadUITexture(nullptr, "map", "hall");
  log.expect("Motor_QGUIRawImageLoadUITexture Can't find Image: map, ");
  // Only "broken" and "late" were asked for: without an image no load starts.
  EXPECT_EQ(loads.all.size(), 2u);
}

TEST_F(ImagesTest, HaveATextureOfTheirMaterialReplaced) {
  Ref<Texture> texture = make<Texture2D>();
  material->setMainTexture(texture);
  // The default material belongs to everybody.
  UIManager::ReplaceMainTex(image, "source", "_Mask", "hall", report("source"));
  // The call ends before any load and without a report, as the single report at the end shows.
  EXPECT_TRUE(loads.all.empty());

  Ref<Material> own = make<Material>();
  image->setMaterial(own);
  UIManager::ReplaceMainTex(image, "source", "_Mask", "hall", report("source"));
  loads.of("source").Resolve(material);
  // The main texture of the loaded material goes into the named slot of the picture's own
  // material.
  EXPECT_EQ(own->texture("_Mask"), texture);
  EXPECT_THAT(reports, ElementsAre("source is there"));
}

}  // namespace
}  // namespace kvrn
