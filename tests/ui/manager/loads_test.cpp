/*
 * Checks the loads that scripts start through UIManager and what their callbacks get. The fixture
 * creates the script environment first and then defines hear(), which notes the name of what
 * arrives in a table that heard() joins to a text. HeldLoads keeps the requests open, so a test
 * can end the scripts or destroy a parent before the answer comes. The last tests need no scripts:
 * they cover the asset kept for an object and waiting for frames.
 */
#include <gmock/gmock.h>

#include "core/script/lua_host_manager.h"
#include "engine/render/textures/sprite.h"
#include "held_loads.h"
#include "resources/resource_exceptions.h"
#include "support/captured_log.h"
#include "support/scripts.h"
#include "support/test_clock.h"
#include "ui/controls/theme_view_auto_builder.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// Scripts that note what they get.
struct LoadsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();
  Ref<SceneObject> asset = SceneObject::createTemplate("Row");

  LoadsTest() {
    LuaHostManager::CreateLuaEnv();
    // These names are global on purpose: later snippets and heard() use them. Nil is noted as
    // "none", so a failed load can be told from a callback that never ran.
    run(R"(
      M, heard, sprites, materials = Kvrn.UI.UIManager, {}, {}, {}
      function hear(thing) table.insert(heard, thing and thing.name or 'none') end
    )");
  }
  // EndWithTheScripts has disposed of the environment already, so a second call must do no harm.
  ~LoadsTest() override { LuaHostManager::DisposeLuaEnv(); }
  static Value run(const std::string& text) { return runScript(text); }
  static std::string heard() { return run("return table.concat(heard, ' ')").text(); }
};

TEST_F(LoadsTest, TellOfFailuresButNotOfCancelledOnes) {
  run(R"(
    M.Motor_LoadSprite('there', 'hall', hear)
    M.Motor_LoadSprite('broken', 'hall', hear)
    M.Motor_LoadTexture('given back', 'hall', hear)
  )");
  Ref<Sprite> sprite = make<Sprite>();
  sprite->setName("Star");
  loads.of("there").Resolve(sprite);
  loads.of("broken").Reject(Failure(std::runtime_error("broken file")));
  // A cancelled load neither logs nor calls back: the one "none" below belongs to the broken file.
  loads.of("given back").Reject(Failure(ResourceCancelException("cancelled")));
  log.expect("broken file");
  EXPECT_EQ(heard(), "Star none");
}

TEST_F(LoadsTest, EndWithTheScripts) {
  run("M.LoadAssetPrefab('row', 'hall', true, hear) M.Motor_LoadPrefab('row 2', 'hall', hear)");
  // The answers come after the scripts have ended, so no copy of the prefab may be made.
  LuaHostManager::DisposeLuaEnv();
  loads.of("row").Resolve(asset);
  loads.of("row 2").Resolve(asset);
  EXPECT_FALSE(findObject("Row(Clone)"));
}

TEST_F(LoadsTest, PrepareWhatThemesShow) {
  // The sprite appears twice but is asked for once, as the single path in the table shows.
  for (auto [type, postfix] : {std::pair{ThemeViewType::FullPathImageSprite, "bg.png"},
                               std::pair{ThemeViewType::FullPathImageSprite, "bg.png"},
                               std::pair{ThemeViewType::ImageMaterial, "glow"}}) {
    // The views go onto the template, so the loaded prefab brings them along.
    auto* view = SceneObject::create("View", &asset->transform())->add<ThemeViewAutoBuilder>();
    view->ViewType = type;
    view->Postfix = postfix;
    view->ResParentPath = "Hall";
  }
  run("M.LoadAssetPrefabWithViewBuilderResource('row', 'hall', hear, 'winter', 'window', "
      "materials, sprites)");
  loads.of("row").Resolve(asset);
  // Folder, theme and postfix are joined: "Hall", "winter" and "bg.png" give Hall/winter_bg.png.
  // Materials get a folder of their own and the ending .mat.
  EXPECT_EQ(run("return table.concat(sprites, ' ')").text(), "Assets/Res/UI/Hall/winter_bg.png");
  EXPECT_EQ(run("return table.concat(materials, ' ')").text(),
            "Assets/Res/UI/Hall/Material/winter_glow.mat");
  loads.of("Assets/Res/UI/Hall/winter_bg.png").Resolve();
  // The callback waits for both. An empty result or a failure also counts as finished, so a
  // missing material does not hold back the window.
  EXPECT_EQ(heard(), "");
  loads.of("Assets/Res/UI/Hall/Material/winter_glow.mat")
      .Reject(Failure(std::runtime_error("no material")));
  log.expect("no material");
  EXPECT_EQ(heard(), "Row(Clone)");
}

TEST_F(LoadsTest, PutPartsOfAPlayModeBelowTheirParent) {
  Ref<SceneObject> parent = SceneObject::create("Parent");
  parent->transform().setPosition(Vec3(5));
  LuaHostManager::m_LuaEnv->setGlobal("parent", parent);
  // The table at the end comes back as the first argument of the callback, which is why "me" is
  // heard before the copy.
  const std::string load =
      "M.Motor_LoadPlayModeUIPrefabAsync(parent, 'Dice', 'hall', "
      "function(self, view) hear(self) hear(view) end, {name = 'me'})";
  run(load);
  // Both loads have the same path, so they are picked by index; of() would find the first one
  // twice.
  loads.all[0].promise->Resolve(asset);
  EXPECT_EQ(loads.all[0].path, "Assets/Res/UI/Prefab/Component/Dice.prefab");
  EXPECT_EQ(heard(), "me Row(Clone)");
  // The copy sits exactly at its parent, without an offset of its own.
  EXPECT_EQ(parent->transform().child(0)->position(), Vec3(5));

  run(load);
  // No clock step is needed: a parent marked for destruction is enough to drop the answer.
  destroy(parent);
  loads.all[1].promise->Resolve(asset);
  EXPECT_EQ(heard(), "me Row(Clone)");
}

TEST_F(LoadsTest, RememberOneAssetOfAnObject) {
  Ref<SceneObject> object = SceneObject::create("Model");
  UIManager::AddGameObjectAsset(object, "first", "hall");
  UIManager::AddGameObjectAsset(object, "second", "hall");
  UIManager::RemoveGameObjectAsset(object);
  UIManager::RemoveGameObjectAsset(object);
  // The second asset took the place of the first, and the second removal finds nothing left to
  // release.
  EXPECT_THAT(loads.released, ElementsAre("second of hall"));
}

TEST_F(LoadsTest, WaitForFrames) {
  int ended = 0;
  // Zero frames end within the start itself, before the clock moves.
  startRoutine(*manager, manager->WaitForSomeFrame(0, [&] { ++ended; }));
  EXPECT_EQ(ended, 1);
  // Three frames need three steps: after two the count is still 1.
  startRoutine(*manager, manager->WaitForSomeFrame(3, [&] { ++ended; }));
  clock.step(0.1);
  clock.step(0.1);
  EXPECT_EQ(ended, 1);
  clock.step(0.1);
  EXPECT_EQ(ended, 2);
}

}  // namespace
}  // namespace kvrn
