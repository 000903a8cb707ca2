/*
 * Exercises the views that draw a model, an effect or a script's camera into a texture shown by a
 * UI image. The views are looked up by their identifier below the manager, and the targets they
 * hold are counted in TargetPool. A script function counts the callbacks, while HeldLoads decides
 * when materials and prefabs arrive. Destroying a view has to undo all of this, whether or not its
 * loads have come.
 */
#include <gmock/gmock.h>

#include "app/game_main.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "fx/render_object.h"
#include "held_loads.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

constexpr const char* kMaterial = "Assets/Res/UI/Texture/Material/ModelMatAlpha.mat";

// Scripts that note what they are handed.
struct ModelViewsTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  GameMain* main = SceneObject::create("Main")->add<GameMain>();
  HeldLoads loads;
  // Members are initialised in the order they are declared, so the environment is read after
  // GameMain has been added and before `hear` runs its chunk in it.
  ScriptEnv* env = LuaHostManager::m_LuaEnv;
  UIManager* manager = SceneObject::create("UIManager")->add<UIManager>();
  Image* image = SceneObject::create("Portrait")->add<Image>();
  RawImage* rawImage = SceneObject::create("Globe")->add<RawImage>();
  // The chunk sets the counter to 0 and returns the function that raises it; [0] is that first
  // result.
  ScriptFunction hear{
      env->run("heard = 0 return function() heard = heard + 1 end", "test")[0].callable()};
  ScriptTable self = ScriptTable::create();

  // The body of a destructor runs before the members go, so `hear` and `self` still exist when the
  // environment is disposed of.
  ~ModelViewsTest() override { LuaHostManager::DisposeLuaEnv(); }

  int64_t heard() { return env->global("heard").integer(); }
  // Gives null when no view of that name hangs below the manager.
  Camera* view(const std::string& name) {
    Transform* found = manager->transform().find(name);
    return found ? found->object().get<Camera>() : nullptr;
  }
};

TEST_F(ModelViewsTest, ShowAHeadInAMaterialOfTheImagesOwn) {
  Ref<Material> shared = make<Material>();
  UIManager::Motor_QGUICreate3DHeadImageTexture("me", image, 30, "hall", hear, self);
  EXPECT_EQ(heard(), 0);
  loads.of(kMaterial).Resolve(shared);
  EXPECT_EQ(heard(), 1);
  ASSERT_TRUE(view("me")->targetTexture());
  EXPECT_EQ(image->material()->mainTexture(), view("me")->targetTexture());
  // The loaded material may serve other images, so the view's texture must not appear in it.
  EXPECT_FALSE(shared->texture("_MainTex"));

  UIManager::Motor_QGUIDestroy3DHeadImageTexture("me", image);
  EXPECT_EQ(image->material(), Graphic::defaultMaterial());
  EXPECT_EQ(TargetPool::takenCount(), 0);
  EXPECT_EQ(manager->renderObjectOrthographicCamsCount, 0);
  // The view is already gone, so a second destroy only logs.
  UIManager::Motor_QGUIDestroy3DHeadImageTexture("me", image);
  log.expect("Specified identifier GameObject Cannot Found!!3");
}

TEST_F(ModelViewsTest, LeaveNothingWhenTheyGoBeforeTheyAreLoaded) {
  UIManager::Motor_QGUICreate3DHeadImageTexture("me", image, 0, "hall", hear, self);
  UIManager::Motor_QGUIDestroy3DHeadImageTexture("me", image);
  // The material comes after the view was destroyed and must not reach the image.
  loads.of(kMaterial).Resolve(make<Material>());
  EXPECT_EQ(image->material(), Graphic::defaultMaterial());

  UIManager::Motor_QGUICreatePlayModeUnLockFxTexture("unlock", rawImage, "Dice", "hall", hear,
                                                     self);
  // Here the image itself goes before the prefab comes: the load logs, leaves no clone in the
  // scene and does not call back.
  destroy(&rawImage->object());
  clock.step(0.1);
  loads.of("Assets/Res/UI/Prefab/Component/Dice.prefab")
      .Resolve(SceneObject::createTemplate("Effect"));
  log.expect("LoadUIPrefabAsync:targetRawImage is Destroy!!");
  EXPECT_FALSE(findObject("Effect(Clone)"));
  EXPECT_EQ(heard(), 0);
}

TEST_F(ModelViewsTest, ShowEffectsUpright) {
  UIManager::Motor_QGUICreatePlayModeUnLockFxTexture("unlock", rawImage, "Dice", "hall", hear,
                                                     self);
  Ref<SceneObject> effect = SceneObject::createTemplate("Effect");
  // The prefab is turned by 90 degrees so that the test can see the turn being reset on the clone.
  effect->transform().setLocalEuler({0, 90, 0});
  loads.of("Assets/Res/UI/Prefab/Component/Dice.prefab").Resolve(effect);
  EXPECT_EQ(heard(), 1);
  SceneObject* shown = findObject("Effect(Clone)");
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->transform().localEuler(), Vec3(0));
  EXPECT_EQ(shown->transform().localScale(), Vec3(1));
}

TEST_F(ModelViewsTest, StandApartAndCanBeginAnewAtOnce) {
  auto create = [&](const char* name) {
    UIManager::Motor_QGUICreateEarthModelTexture(name, rawImage, 0, hear, self);
  };
  create("a");
  create("b");
  UIManager::Motor_QGUIDestroyEarthModelTexture("a", rawImage);
  // With "a" gone only one view is left. A place worked out from the number of live views would
  // give "c" the one that "b" already has.
  create("c");
  EXPECT_NE(view("b")->transform().position(), view("c")->transform().position());
  UIManager::Motor_QGUIDestroyEarthModelTexture("c", rawImage);
  // No frame passes between destroy and create, so the new view must not be mistaken for the old
  // one or cleared along with it. The calls so far are a, b, c and c, hence 4.
  create("c");
  EXPECT_EQ(heard(), 4);
  clock.step(0.1);
  EXPECT_EQ(rawImage->material()->mainTexture(), view("c")->targetTexture());

  // Again for a live one: its model goes.
  create("c");
  clock.step(0.1);
  // Creating a live view again does not call back, so the count stays at 4.
  EXPECT_EQ(heard(), 4);
  EXPECT_FALSE(view("c")->object().getBelow<CRenderObject>());
}

TEST_F(ModelViewsTest, ScriptsHaveTheirCamerasDrawIntoImages) {
  Camera* camera = SceneObject::create("Dice")->add<Camera>();
  UIManager::Motor_CreateRandomTouziRenderTexture(&camera->object(), rawImage, 64, 32);
  EXPECT_EQ(camera->targetTexture()->width(), 64);
  UIManager::Motor_QGUICreateDiceModelTexture(rawImage, &camera->object());
  // The camera and the image share the one target taken by the first call; the second call takes
  // no other.
  EXPECT_EQ(TargetPool::takenCount(), 1);
  EXPECT_EQ(rawImage->material()->mainTexture(), camera->targetTexture());
  UIManager::Motor_QGUIClearDiceModelTexture(rawImage, &camera->object());
  EXPECT_EQ(TargetPool::takenCount(), 0);
  // Both arguments are checked in the same call, so one missing object does not keep the other
  // from being logged.
  UIManager::Motor_QGUIClearDiceModelTexture(nullptr, nullptr);
  log.expect("Motor_QGUIClearDiceModelTexture: targetRawImage is null!");
  log.expect("Motor_QGUIClearDiceModelTexture: cameraGo has been destoryed!");
}

TEST_F(ModelViewsTest, CustomOnesGetANewModelAndKeepTheirPicture) {
  // Odd sizes, so that the target width of 150 asserted below also depends on the rounding.
  image->transform().rect()->setSizeDelta({301, 151});
  Image* background = SceneObject::create("Background")->add<Image>();
  UIManager::Motor_QGUICreateCustomModelTexture(5, "prize", background, image, hear, self, self);
  // The first argument, 5, comes back as x = -5.
  EXPECT_EQ(view("prize")->transform().localPosition(), Vec3(-5, 0, 10000));
  EXPECT_EQ(view("prize")->targetTexture()->width(), 150);
  // The same identifier again: after a step there is one model and one target, not two, though
  // both calls have called back.
  UIManager::Motor_QGUICreateUIFXCustomModelTexture(9, "prize", background, image, hear, self, self,
                                                    2);
  clock.step(0.1);
  EXPECT_EQ(heard(), 2);
  EXPECT_EQ(view("prize")->object().getAllBelow<CRenderObject>().size(), 1u);
  EXPECT_EQ(TargetPool::takenCount(), 1);

  // The image waits for its background.
  UIManager::Motor_QGUICreateUIFXCustomModelTexture2(0, "effect", "glow", image, "hall", hear, self,
                                                     self, 2);
  // The callback does not wait for the background material; only the image stays disabled until
  // "glow" has come.
  EXPECT_EQ(heard(), 3);
  EXPECT_FALSE(image->enabled());
  loads.of("glow").Resolve(make<Material>());
  EXPECT_TRUE(image->enabled());
  UIManager::Motor_QGUIDestroyCustomModelTexture("effect", image);
  UIManager::Motor_QGUIDestroyCustomModelTexture("prize", image);
  EXPECT_EQ(TargetPool::takenCount(), 0);
}

}  // namespace
}  // namespace kvrn
