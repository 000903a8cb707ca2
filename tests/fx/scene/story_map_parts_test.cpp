/*
 * Tests three parts that depend on the story camera: one shifts a drum until the path on it passes
 * under the view, one lowers colliders, and one loads and fades effects by the camera's progress.
 * The fixture provides a camera and a control with its values for sinking. The tests place the
 * camera or jump the control, step the clock and read the result from the scene.
 */
#include "fx/scene/story_map_parts.h"

#include <gmock/gmock.h>

#include "core/defines.h"
#include "engine/render/renderer.h"
#include "fx/effect_mgr.h"
#include "fx/render_object.h"
#include "fx/scene/story_camera_control.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct StoryMap : testing::Test {
  CapturedLog log;
  TestClock clock;
  Camera* camera = SceneObject::create("Camera")->add<Camera>();
  StoryCameraControl* control;

  StoryMap() {
    SceneObject* pivot = SceneObject::create("Pivot");
    // Set up while inactive, so the control starts with its camera and the values for sinking in
    // place.
    pivot->setActive(false);
    control = pivot->add<StoryCameraControl>();
    control->m_MainCamera = camera;
    control->ZDownHeightPercent = 1;
    control->XDownHeightPercent = 2;
    control->StartDownOffset = 5;
    pivot->setActive(true);
  }
};

TEST_F(StoryMap, TheDrumKeepsThePathInView) {
  SceneObject* drum = SceneObject::create("Drum");
  drum->transform().setPosition({1, 0, 0});
  drum->setLayer(LayerDefine::Terrain);
  drum->add<BoxCollider>()->size = {100, 2, 100};
  auto* swing = SceneObject::create()->add<AutoSwing>();
  swing->m_CylinderCenter = drum;
  camera->transform().setPosition({0, 10, 0});
  camera->transform().setEuler({90, 0, 0});
  auto point = [&](Vec3 place) {
    // The points hang on the drum, so the path moves along when the drum is shifted.
    swing->m_KeyPoints.push_back(SceneObject::create("", &drum->transform()));
    swing->m_KeyPoints.back()->transform().setPosition(place);
  };
  // An update must get by with neither a camera nor points.
  swing->ForceUpdate();
  swing->m_MainCamera = camera;
  point({4, 1, 50});
  point({2, 1, -2});
  // An empty entry must not count as a point of the path.
  swing->m_KeyPoints.push_back(nullptr);
  clock.step(0.1);
  // Between both points the path passes 2.08 beside the middle of the picture.
  const float passed = 2 + 2 * 2.f / 52;
  EXPECT_NEAR(drum->transform().position().x, 1 - passed, 0.001f);
  // The path is in view already, so another update may not shift the drum again.
  swing->ForceUpdate();
  EXPECT_NEAR(drum->transform().position().x, 1 - passed, 0.001f);
}

TEST_F(StoryMap, CollidersSinkWithTheGround) {
  SceneObject* object = SceneObject::create("Stone");
  auto* collider = object->add<BoxCollider>();
  collider->center = {1, 2, 3};
  object->add<BoxColliderDownY>();
  // The camera is 5 away in z, no more than StartDownOffset, so nothing sinks yet.
  camera->transform().setPosition({-4, 0, 5});
  clock.step(0.1);
  EXPECT_EQ(collider->center, Vec3(1, 2, 3));
  camera->transform().setPosition({5, 0, 15});
  clock.step(0.1);
  // 0.4 for the depth and 0.2 for the side, with a soft start.
  EXPECT_NEAR(collider->center.y, 2 - 0.4f * 0.4f * (3 - 0.8f) * 0.6f, 0.0001f);
}

TEST_F(StoryMap, EffectsPlayAndFadeBetweenTheirMarks) {
  std::vector<std::string> started;
  // Takes the place of the real call and just notes the path. The loader has to get by with the
  // null it returns.
  hotfix<& CEffectMgr::AddObjectFXByPath> =
      [&](CEffectMgr*, const std::string& path, CRenderObject*, uint32_t, float, float, int32_t,
          const CEffectMgr::LoadCallback&, const CEffectMgr::EndCallback&) -> Ref<IFX> {
    started.push_back(path);
    return nullptr;
  };
  const Ref<Shader> shader =
      make<Shader>("/* {\"name\": \"Fading\", \"properties\": {\"_CustomAlphaFactor\": 1}} */ ");
  auto* birds = SceneObject::create("Birds")->add<MeshRenderer>();
  birds->setMaterial(make<Material>(shader));
  // The list is filled while the object is off, so the loader finds it when it starts.
  control->object().setActive(false);
  auto* loader = control->object().add<AutoLoadFx>();
  loader->m_FxInfoLst = {{.FxRoot = SceneObject::create("Place"),
                          .FxPath = "birds",
                          .ShowFrom = 0.25f,
                          .ShowFadeIn = 0.5f,
                          .ShowFadeOut = 0.5f,
                          .ShowEnd = 0.75f,
                          .FxObj = &birds->object()}};
  control->object().setActive(true);
  auto& info = loader->m_FxInfoLst[0];

  // -50 to 38 degrees are the whole way.
  auto at = [&](float progress) {
    // A progress of 0.3, for example, is -50 + 26.4 = -23.6 degrees.
    control->JumpToTarget(-50 + 88 * progress, {});
    clock.step(0.1);
    return birds->sharedMaterial()->number("_CustomAlphaFactor");
  };
  camera->transform().setPosition({0, 10, 0});
  at(0.1f);
  EXPECT_FALSE(info.FxRO);
  // Fading in runs from 0.25 to 0.5: (0.3 - 0.25) / 0.25 = 0.2. Fading out mirrors it below: (0.75
  // - 0.7) / 0.25 = 0.2.
  EXPECT_NEAR(at(0.3f), 0.2f, 0.01f);
  ASSERT_TRUE(info.FxRO);
  EXPECT_EQ(info.FxRO->transform().parent()->name(), "Place");
  EXPECT_NEAR(at(0.7f), 0.2f, 0.01f);
  // Started once for both places, as the effect is kept between its marks.
  EXPECT_THAT(started, testing::ElementsAre("fx/ui/prefab/birds.prefab"));
  // Past ShowEnd the object is dropped and Loaded is reset, so it isn't merely faded to nothing.
  at(0.8f);
  EXPECT_FALSE(info.FxRO);
  EXPECT_FALSE(info.Loaded);
}

}  // namespace
}  // namespace kvrn
