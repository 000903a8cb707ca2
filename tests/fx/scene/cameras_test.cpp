/*
 * Exercises the main camera and the effects that sit beside it on the same object. The camera is
 * reached through statics, which the gesture handler and scripts depend on as well; after Init it
 * restores its own settings step by step, and its moves run on the clock. The bloom tests change
 * the effects through scripts and through the quality level.
 */
#include <gmock/gmock.h>

#include "core/global_switch_manager.h"
#include "core/quality_manager.h"
#include "engine/device/device.h"
#include "engine/render/camera_shaker.h"
#include "engine/render/glow.h"
#include "engine/render/supplied_effects.h"
#include "engine/script/script_env.h"
#include "fx/scene/fast_mobile_bloom.h"
#include "fx/scene/main_camera.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/controls/finger_gesture_handler.h"

namespace kvrn {
namespace {

struct CamerasTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  // The Camera comes with the object, so it exists before CMainCamera is added beside it; the
  // order of these members matters.
  SceneObject* object = SceneObject::create("Camera", nullptr, {&classOf<Camera>()});
  CMainCamera* camera = object->add<CMainCamera>();
  Camera* eye = object->get<Camera>();
};

TEST_F(CamerasTest, TheOneOfAugmentedRealityGoesFirst) {
  // The handler must exist before the camera changes, as setARMainCamera passes the new one on to
  // it.
  FingerGestureHandler::Inst = SceneObject::create()->add<FingerGestureHandler>();
  EXPECT_EQ(CMainCamera::Main(), eye);
  auto* real = SceneObject::create()->add<Camera>();
  CMainCamera::setARMainCamera(real);
  EXPECT_EQ(CMainCamera::Main(), real);
  EXPECT_EQ(FingerGestureHandler::Inst->m_Camera, real);
  CMainCamera::setARMainCamera(nullptr);
  EXPECT_EQ(FingerGestureHandler::Inst->m_Camera, eye);

  SceneObject::create()->add<CMainCamera>();
  log.expect("Multiple Instance Camera type: Kvrn.Engine.CMainCamera found, Please Check");
  // With two instances no camera is the main one, so callers have to expect null here.
  EXPECT_EQ(CMainCamera::Main(), nullptr);
  destroyNow(CMainCamera::CamGo());
  EXPECT_EQ(CMainCamera::CamGo(), nullptr);
}

TEST_F(CamerasTest, KeepsItsLayersAndWayToClear) {
  eye->cullingMask = 5;
  camera->m_Height = 9999;
  clock.step(0.1);
  EXPECT_EQ(camera->m_Height, 9999);  // nothing happens before Init
  // Init remembers the mask of 5 that is set by now, and later steps put it back in place of the
  // 7.
  camera->Init();
  // One height above and one below the screen's: both must lead to the full repair of height, mask
  // and clearing.
  for (int height : {9999, -1}) {
    camera->m_Height = height;
    eye->cullingMask = 7;
    eye->clearKind = ClearKind::Nothing;
    clock.step(0.1);
    EXPECT_EQ(camera->m_Height, Device::screenHeight);
    EXPECT_EQ(eye->cullingMask, 5u);
    EXPECT_EQ(eye->clearKind, ClearKind::Sky);
  }
  GlobalSwitchManager::TURN_ON_MODULE_RENDERSCENE_SWITCHER = false;
  clock.step(0.1);
  // A mask of 0 draws no layer at all.
  EXPECT_EQ(eye->cullingMask, 0u);
}

TEST_F(CamerasTest, GoesNearAndFarOnTheWayOfTheFirstCall) {
  auto x = [&] { return object->transform().position().x; };
  // There is no way to go back on yet, so neither call may move the camera.
  camera->DoCameraPlayCardAniMoveFar();
  camera->ImmediatelyDoCameraReset();
  camera->DoCameraPlayCardAniMoveNear({10, 0, 0}, {0, 350, 0}, 1, 1);
  clock.step(0.5);
  EXPECT_FLOAT_EQ(x(), 5);
  // Turning takes the shorter way: from 0 to 350 the middle is 355, not 175.
  EXPECT_NEAR(object->transform().euler().y, 355, 0.01f);
  clock.step(1);
  camera->DoCameraPlayCardAniMoveFar();
  clock.step(0.25);
  EXPECT_FLOAT_EQ(x(), 7.5f);
  // The new target of 99 is ignored. The camera turns round at 7.5 and goes back to the 10 of the
  // first call.
  camera->DoCameraPlayCardAniMoveNear({99, 0, 0}, {}, 9, 1);
  clock.step(1);
  EXPECT_FLOAT_EQ(x(), 10);
  camera->DoCameraAniReset(1, 2, 3, 4, 5, 6);
  EXPECT_FLOAT_EQ(x(), 0);
  camera->DoCameraPlayCardAniMoveNear({}, {}, 1, 1);
  clock.step(0.5);
  // A reset in the middle of a move has to end the move too, or the remaining time would carry the
  // camera off again.
  camera->ImmediatelyDoCameraReset();
  clock.step(0.5);
  EXPECT_FLOAT_EQ(x(), 0);
}

TEST_F(CamerasTest, ScriptsTuneWhatSitsBesideIt) {
  auto env = make<ScriptEnv>();
  const char* script = R"(
    local camera = Kvrn.Engine.CMainCamera.Inst
    camera:DoCameraShake(1, 2, 3, 4, 1, 0, 0, 0, 0, 1)
    camera:SetEnableFastBloom(false)
    camera:ModifyFastBloomParam(0.5, 2, 3, 4)
    camera:SetEnableMotorBloom(false)
    camera:ModifyMotorBloomParam(0.5, 2, 3, 4))";
  // Calls for components that are not there must pass without an error.
  env->run(script, "test");  // there is nothing yet
  auto check = [&](auto* bloom) {
    env->run(script, "test");
    EXPECT_FALSE(bloom->enabled());
    EXPECT_EQ(
        std::tuple(bloom->threshold, bloom->intensity, bloom->blurSize, bloom->blurIterations),
        std::tuple(0.5f, 2, 3, 4));
  };
  check(object->add<FastMobileBloom>());
  check(object->add<BloomEffect>());
}

TEST_F(CamerasTest, BloomFollowsTheQualityAndDrawsWithItsMaterial) {
  auto* bloom = object->add<FastMobileBloom>();
  auto* quality = QualityManager::Instance();
  EXPECT_TRUE(bloom->enabled());  // nobody has set a level
  quality->SetQualityLevel(eQualityLevelKey::Bloom, 0);
  EXPECT_FALSE(bloom->enabled());
  // Enabling asks for the level again, and at 0 the effect switches itself straight off.
  bloom->setEnabled(true);
  EXPECT_FALSE(bloom->enabled());
  quality->SetQualityLevel(eQualityLevelKey::Bloom, 1);  // it no longer listens
  EXPECT_FALSE(bloom->enabled());
  bloom->setEnabled(true);
  EXPECT_TRUE(bloom->enabled());

  std::vector<int> passes;
  auto listener = screenPasses.add([&](const ScreenPass& pass) { passes.push_back(pass.pass); });
  clock.step(0.1);
  EXPECT_TRUE(passes.empty());
  bloom->fastBloomMaterial = make<Material>(Shader::find("Glow"));
  clock.step(0.1);
  EXPECT_THAT(passes, testing::ElementsAre(0, 1, 2, 3));
  EXPECT_EQ(bloom->fastBloomMaterial->number("_lumiLimit"), 0.1f);
  // The listener refers to the local passes, so it must go before that vector does.
  screenPasses.remove(listener);
}

}  // namespace
}  // namespace kvrn
