/*
 * Dresses a scene in a style: the launcher loads a configuration that lists nodes, then gives each
 * node the materials or the effect of that style. The loads are held, so a test answers or rejects
 * them one at a time and reads readiness and progress in between. Further tests cover how
 * configurations are written and how floor materials are recoloured by name.
 */
#include "fx/scene/scene_launcher.h"

#include <gmock/gmock.h>

#include "core/logger.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene.h"
#include "fx/effect_mgr.h"
#include "fx/scene/scene_coloring_info.h"
#include "fx/scene/style_scene_effect_manager.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct TestEffect final : IFX {
  static void describe(Class<TestEffect>& c) { c.name("TestEffect").base<IFX>(); }
  // Shared by all instances, since the launcher owns the effects and the test keeps no pointer to
  // them.
  static inline int ended = 0;
  uint32_t GetFxId() override { return 1; }
  uint32_t GetEndFxId() override { return 0; }
  bool Visible() override { return true; }
  void setVisible(bool) override {}
  SceneObject* gameObject() override { return nullptr; }
  void SetChildActiveCmd(const std::string&, bool) override {}
  void ApplyChildActiveCmd() override {}
  void Destroy() override { ++ended; }
};

struct SceneStyles : testing::Test {
  CapturedLog log;
  TestClock clock;
  HeldLoads loads;
  std::vector<std::string> effects;  // by path
  SceneObject* root = SceneObject::create("Root");
  SceneLauncher* launcher = SceneObject::create("Launcher")->add<SceneLauncher>();

  SceneStyles() {
    D::SetLogLevel(D::ERROR);
    launcher->root = root;
    // No real effect is made: the path is noted and the launcher gets a TestEffect to own and
    // later destroy.
    hotfix<& CEffectMgr::AddUIFXByPath> =
        [this](CEffectMgr*, const std::string& path, SceneObject* place, bool, uint32_t, uint32_t,
               float, int32_t, float, float, float, bool, bool) -> Ref<IFX> {
      // Whatever stood at the place, such as the node Old, must be gone before the new effect is
      // added.
      EXPECT_EQ(place->transform().childCount(), 0);
      effects.push_back(path);
      return make<TestEffect>();
    };
  }
  SceneObject* node(const std::string& name, SceneObject* parent) {
    return SceneObject::create(name, &parent->transform());
  }
  MeshRenderer* model(const std::string& name, SceneObject* parent, int slots) {
    auto* renderer = node(name, parent)->add<MeshRenderer>();
    std::vector<Ref<Material>> materials;
    for (int i = 0; i < slots; ++i) materials.push_back(material("Plain"));
    renderer->setMaterials(materials);
    return renderer;
  }
  static Ref<Material> material(const std::string& name) {
    auto material = make<Material>();
    material->setName(name);
    return material;
  }
  static std::vector<std::string> names(const Renderer& renderer) {
    std::vector<std::string> names;
    for (auto& material : renderer.sharedMaterials()) names.push_back(material->name());
    return names;
  }
  void dress(const std::string& style, const Ref<CSceneColoringInfo>& info) {
    // Dropping earlier requests first makes the lookup below find the one that StartLoadStyle is
    // about to make. The step then lets the launcher act on the configuration.
    loads.all.clear();
    launcher->StartLoadStyle(style);
    loads.of("Assets/Res/Scenes/Models/Quell/Quell.asset").Resolve(info);
    clock.step(0.1);
  }
  static std::string path(const std::string& material) {
    return "Assets/Res/Scenes/Models/" + Scene::active().name() + "/Materials/" + material + ".mat";
  }
};

TEST_F(SceneStyles, GiveEachNodeItsMaterialsAndEffects) {
  SceneObject* models = node("Model", root);
  // Stays hidden until the style is complete, which is checked at the end of the load.
  models->setActive(false);
  model("Table", node("Model", root), 1);  // a second root of that name
  auto* table = model("Table", node("Hall", models), 3);
  auto* chair = model("Chair", models, 1);
  SceneObject* fire = node("Fire.top", node("Lamps", node("FX", root)));
  node("Old", fire);

  auto info = make<CSceneColoringInfo>();
  info->m_SceneInfos = {
      {"Hall/Table", EnumSceneResType::Model, {{0, "Wood"}, {2, "Gold"}, {9, "Wood"}}},
      {"Lamps/Fire.top", EnumSceneResType::FX, {}},
      {"Gone", EnumSceneResType::Animation, {{0, "Wood"}}},
      {"Chair", EnumSceneResType::Model, {{0, "Wood"}}}};
  dress("Night", info);
  log.expect("the scene has no node Animation/Gone");
  // The effect's name is the node's up to the dot, Fire, followed by the style.
  EXPECT_THAT(effects, ElementsAre("Fx/UI/Prefab/Fire_Night.prefab"));
  EXPECT_FALSE(launcher->IsLoadReady());
  EXPECT_EQ(launcher->LoadingProgress(), 0.25f);
  // The loop walks a copy, because answering a load may change the list. Every request for the
  // wood is answered, however many there are.
  for (auto& load : std::vector(loads.all)) {
    if (load.path == path("Night/Wood")) load.promise->Resolve(material("Dark wood"));
  }
  clock.step(0.1);
  // The chair is complete now, but the table still waits for its gold.
  EXPECT_EQ(launcher->LoadingProgress(), 0.5f);
  // A material that fails must not hold up the scene: it is logged, the slot keeps what it had and
  // the launcher still becomes ready.
  loads.of(path("Night/Gold")).Reject(std::runtime_error("there is no gold"));
  clock.step(0.1, 2);
  log.expect("there is no gold");
  log.expect(path("Night/Gold") + " for the node Hall/Table");
  log.expect("the node Hall/Table has no slot 9");
  EXPECT_TRUE(launcher->IsLoadReady());
  EXPECT_EQ(launcher->LoadingProgress(), 1);
  EXPECT_TRUE(models->activeSelf());
  // Slot 0 gets the wood, slot 1 is not listed, slot 2 keeps its own because the gold failed, and
  // slot 9 does not exist.
  EXPECT_THAT(names(*table), ElementsAre("Dark wood", "Plain", "Plain"));
  EXPECT_THAT(names(*chair), ElementsAre("Dark wood"));

  // Another style has its own materials of the same names; the first one comes back at once.
  info->m_SceneInfos.erase(info->m_SceneInfos.begin(), info->m_SceneInfos.begin() + 3);
  dress("Day", info);
  // Changing the style destroys the old style's effect, although the new configuration has none to
  // replace it.
  EXPECT_EQ(TestEffect::ended, 1);
  loads.of(path("Day/Wood")).Resolve(material("Light wood"));
  clock.step(0.1, 2);
  EXPECT_THAT(names(*chair), ElementsAre("Light wood"));
  // Nobody answers a material load this time, so the dark wood must come from what was loaded
  // before.
  dress("Night", info);
  EXPECT_THAT(names(*chair), ElementsAre("Dark wood"));
}

TEST_F(SceneStyles, KeepTheLookOfASceneWithoutAny) {
  SceneObject* models = node("Model", root);
  models->setActive(false);
  loads.all.clear();
  launcher->StartLoadStyle("Night");
  EXPECT_FALSE(launcher->IsLoadReady());
  // The first request is the one for the configuration. Its failure ends the loading, so that
  // nobody waits forever, but leaves the hidden models alone.
  loads.all[0].promise->Reject(std::runtime_error("there is no such file"));
  clock.step(0.1);
  log.expect("there is no such file");
  log.expect("no scene config assets");
  EXPECT_TRUE(launcher->IsLoadReady());
  EXPECT_FALSE(models->activeSelf());

  // An empty configuration is not a missing one: there is nothing to load, and the models are
  // shown.
  dress("Night", make<CSceneColoringInfo>());
  EXPECT_EQ(launcher->LoadingProgress(), 1);
  EXPECT_TRUE(models->activeSelf());
}

TEST_F(SceneStyles, AreAuthoredNodeByNode) {
  auto info = make<CSceneColoringInfo>();
  info->AddOrUpdateSubMeshInfo("Table", {{0, "Wood"}}, EnumSceneResType::Model);
  info->InitDict();
  // The node's name alone is the key: the same name with another kind replaces the entry and adds
  // no second one.
  info->AddOrUpdateSubMeshInfo("Table", {{1, "Gold"}}, EnumSceneResType::Animation);
  ASSERT_EQ(info->m_SceneInfos.size(), 1u);
  EXPECT_EQ(info->m_SceneInfos[0].SubMeshInfos[0].MatName, "Gold");
}

TEST_F(SceneStyles, RecolourMaterialsByTheirNames) {
  auto* styles = root->add<StyleSceneEffectManager>();
  auto* renderer = model("Floor", root, 1);
  auto floor = material("Floor_Classic03_d_2685"), other = material("Other");
  renderer->setMaterials({floor, other});
  // This style has no colours for the floor, so the renderer keeps the very same material.
  styles->SetSceneStyleA(3);
  EXPECT_EQ(renderer->sharedMaterial(), floor);
  styles->SetSceneStyleA(1);
  EXPECT_EQ(renderer->sharedMaterial()->vector("_ColorA"), Vec4(1, 0.13f, 0, 1));
  EXPECT_EQ(renderer->sharedMaterial()->vector("_ColorB"), Vec4(0.96f, 0.76f, 0.2f, 1));
  // The colours go onto a copy. Other users of the loaded material must not change with this
  // floor.
  EXPECT_FALSE(floor->isSet("_ColorA"));
  EXPECT_FALSE(renderer->sharedMaterials()[1]->isSet("_ColorA"));
}

}  // namespace
}  // namespace kvrn
