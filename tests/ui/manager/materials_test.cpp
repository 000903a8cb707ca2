/*
 * Checks how UIManager hands loaded materials, textures and animator graphs to scene objects.
 * HeldLoads keeps the requests open, so a test picks the moment and the order in which they are
 * resolved or rejected by name. The outcome is then read from the renderer, the state machine or
 * the log.
 */
#include <gmock/gmock.h>

#include "engine/animation/state_machine.h"
#include "engine/render/renderer.h"
#include "engine/render/textures/texture.h"
#include "held_loads.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

constexpr const char* kDecalShader = R"(/* {"name": "Test/Decal", "properties": {
  "_MainTex": "white", "_DecalTex": "white", "_DecalColor": [1, 1, 1, 1], "_LightPower": 0}} */)";

struct MaterialsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  Ref<SceneObject> root = SceneObject::create("Model");
  Ref<SceneObject> body = SceneObject::create("Body", &root->transform());
  MeshRenderer* renderer = body->add<MeshRenderer>();
  Ref<Shader> shader = make<Shader>(kDecalShader);
  Ref<Material> material = make<Material>(shader.get());
  Ref<Texture> texture = make<Texture2D>();

  // Hides the model, tags it with 2 for its two textures and resolves the material at once, so
  // that only the textures are still awaited.
  void dress(const std::string& mainTexture, const std::string& decal) {
    root->setActive(false);
    UIManager::AddAsyncLoadTag(root, 2);
    UIManager::Motor_LoadMaterialOnMeshRender(root, body, "skin", mainTexture, decal, "#ff0000", 3,
                                              {2, 2, 0.5f, 0.5f}, "hall");
    loads.of("skin").Resolve(material);
  }
};

TEST_F(MaterialsTest, KeepAModelHiddenUntilItsTexturesHaveCome) {
  dress("main", "decal");
  // A failed texture counts as come: the model still waits for the decal, then shows without the
  // main texture.
  loads.of("main").Reject(Failure(std::runtime_error("no texture")));
  log.expect("no texture");
  EXPECT_FALSE(root->activeSelf());
  loads.of("decal").Resolve(texture);
  EXPECT_TRUE(root->activeSelf());

  Material* own = renderer->sharedMaterial();
  EXPECT_NE(own, material);  // others show that one
  EXPECT_EQ(own->texture("_DecalTex"), texture);
  // The first two of {2, 2, 0.5, 0.5} are the scale.
  EXPECT_EQ(own->textureScale("_DecalTex"), Vec2(2));
  EXPECT_EQ(own->color("_DecalColor"), Color(1, 0, 0, 1));
  EXPECT_EQ(own->number("_LightPower"), 3);
}

TEST_F(MaterialsTest, ShowAModelAtOnceWithoutTextures) {
  dress("", "");
  EXPECT_TRUE(root->activeSelf());
}

TEST_F(MaterialsTest, GoToTheRendererThatAskedLast) {
  UIManager::LoadMaterialOnMeshRender(body, "old", {});
  UIManager::LoadMaterialOnMeshRender(body, "new", "hall");
  EXPECT_EQ(loads.all[0].owner.text(), "LoadMaterialOnMeshRender");
  Ref<Material> newer = make<Material>();
  loads.of("new").Resolve(newer);
  // The older request is answered last and must not replace the newer material.
  loads.of("old").Resolve(material);
  EXPECT_EQ(renderer->sharedMaterial(), newer);
}

TEST_F(MaterialsTest, AnimatorsTakeTheControllerOfATemplate) {
  std::vector<bool> reports;
  auto report = [&](bool done) { reports.push_back(done); };
  Ref<SceneObject> asset = SceneObject::createTemplate("Dance");
  UIManager::Motor_LoadAnimator(root, "still", "hall", report);
  // A template without a StateMachine is logged and reported as false; the callback still runs.
  loads.of("still").Resolve(asset);
  log.expect("Can't find Animator Component in AssetPrefab,Path: still");

  Ref<StateGraph> graph = make<StateGraph>();
  asset->add<StateMachine>()->setGraph(graph);
  UIManager::Motor_LoadAnimator(root, "dance", "hall", report);
  loads.of("dance").Resolve(asset);
  EXPECT_EQ(root->get<StateMachine>()->graph(), graph);
  EXPECT_THAT(reports, testing::ElementsAre(false, true));
}

}  // namespace
}  // namespace kvrn
