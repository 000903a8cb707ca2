/*
 * Tilts a hand-built set of cards with made-up sensor values, taps it with made-up touches, and
 * then lets the settings and the scripts choose a special background material. The card tests feed
 * Input first and then step the clock, as the window reacts when a frame runs. The material tests
 * go through choose, which stores a name, lets the manager warm the material and hands the outcome
 * to UpdateBg. They need a packed bundle and a Lua environment, which their fixture sets up and
 * disposes of.
 */
#include <gmock/gmock.h>

#include "app/loading/loading_special_bg.h"
#include "app/loading/loading_special_warm_manager.h"
#include "app/loading/new_loading_wnd.h"
#include "core/defines.h"
#include "core/script/lua_host_manager.h"
#include "engine/base/settings.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer_events.h"
#include "engine/device/input.h"
#include "engine/render/material.h"
#include "fx/scene/main_camera.h"
#include "resources/bundles_fixture.h"
#include "resources/resource_manager.h"

namespace kvrn {
namespace {

struct TiltingCards : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* window = SceneObject::create("Window");
  Transform& cards = SceneObject::create("Cards", &window->transform())->transform();
  RectTransform& card = SceneObject::create("Card", &cards)->transform().makeRect();
  Transform& surprises = SceneObject::create("Surprises", &window->transform())->transform();

  TiltingCards() {
    auto* background = window->add<CNewLoadingWnd>();
    background->m_CardsRT = &cards;
    background->m_CaiDanRoot = &surprises;
    background->m_CaiDanTemplateList = SceneObject::create("List");
    SceneObject::create("jiazai_kapai_caidan3", &background->m_CaiDanTemplateList->transform());
    // The list holds templates to copy from; switched off, they don't show themselves.
    background->m_CaiDanTemplateList->setActive(false);
    background->m_MainCamera = SceneObject::create("Camera")->add<Camera>();
    card.setAnchoredPosition({100, 100});
    Input::acceleration = {0, -0.4f, 0};  // held as usual
    clock.step(0.03);
  }
  // Press and release fall into separate frames and carry the same finger number, so that they are
  // seen as one tap.
  void tap(Vec2 place) {
    Input::feedTouch(5, TouchPhase::Began, place);
    clock.step(0.03);
    Input::feedTouch(5, TouchPhase::Ended, place);
    clock.step(0.03);
  }
};

TEST_F(TiltingCards, FollowTheDevice) {
  clock.step(0.03, 5);
  EXPECT_EQ(card.anchoredPosition(), Vec2(100, 100));
  Input::acceleration = {1, -0.4f, 0};
  // The cards don't move in every frame: 0.02 s is too short for an update, but the next 0.015 s
  // brings the sum to 0.035 s and turns them by the first degree.
  clock.step(0.02);
  EXPECT_EQ(cards.localEuler().z, 0);
  clock.step(0.015);
  EXPECT_NEAR(cards.localEuler().z, 1, 1e-3);
  EXPECT_GT(card.anchoredPosition().x, 100);
  EXPECT_EQ(card.anchoredPosition().y, 100);
  // Long enough to run into the limits, which differ by direction. One way they are 10 degrees and
  // 70 units (100 + 70 = 170), the other way 5 degrees (360 - 5 = 355) and 30 units (100 - 30 =
  // 70).
  clock.step(0.03, 200);
  EXPECT_NEAR(cards.localEuler().z, 10, 1e-3);
  EXPECT_EQ(card.anchoredPosition().x, 170);
  // The tilt is measured from the usual pose, so y goes from -0.4 to -1.4 to lean by a whole unit.
  Input::acceleration = {-1, -1.4f, 0};
  clock.step(0.03, 200);
  EXPECT_NEAR(cards.localEuler().z, 355, 1e-3);
  EXPECT_EQ(card.anchoredPosition(), Vec2(70, 70));
}

TEST_F(TiltingCards, ATapBringsASurprise) {
  tap({50, 50});
  ASSERT_EQ(surprises.childCount(), 1);
  EXPECT_EQ(surprises.child(0)->localPosition().z, -100);
  // One surprise at a time: a tap while the first is still there adds none. It is gone after 27
  // steps of 0.1 s, and the place is free again.
  tap({60, 60});
  EXPECT_EQ(surprises.childCount(), 1);
  clock.step(0.1, 27);
  EXPECT_EQ(surprises.childCount(), 0);

  // None on a control.
  SceneObject::create("Events", nullptr, {&classOf<PointerEvents>(), &classOf<TouchInput>()});
  SceneObject* canvas = SceneObject::create("Canvas", nullptr, {&classOf<Canvas>()});
  canvas->add<PointerCaster>();
  SceneObject* button = SceneObject::create("Button", &canvas->transform());
  button->setLayer(LayerDefine::UI);
  button->transform().makeRect();
  button->add<Image>();
  clock.step(0.03);
  const Vec3 middle = button->transform().position();
  // The middle of the button belongs to the control, so the tap is no surprise; the one at (5, 5)
  // misses the button and works although the same canvas is there.
  tap(Vec2(middle));
  EXPECT_EQ(surprises.childCount(), 0);
  tap({5, 5});
  EXPECT_EQ(surprises.childCount(), 1);
}

struct SpecialBackground : Bundles {
  CLoadingSpecialWarmManager* manager =
      SceneObject::create("Manager")->add<CLoadingSpecialWarmManager>();
  CLoadingSpecailBg* background = SceneObject::create("Background")->add<CLoadingSpecailBg>();
  Ref<Material> usual = make<Material>();
  // Counts how often the scripts are told of a change through SpecialBgChange.
  int changes = 0;

  SpecialBackground() {
    D::SetLogLevel(D::ERROR);
    ResourceManager::Instance()->Initialize(true);
    pack(parseJson(R"({
        "assets/res/ui/texture/zolo/loadingbg/material/gold.mat.assetbundle": {"assets": [
            {"name": "Assets/Res/UI/Texture/Zolo/LoadingBg/Material/Gold.mat", "content": {}}]}})"));
    manager->m_defaultLoadingBgMat = usual;
    background->mBgImage = SceneObject::create("Image")->add<Image>();
    LuaHostManager::CreateLuaEnv();
    LuaNotifyHandler::m_notifyCallback->SpecialBgChange = [this] { ++changes; };
  }
  ~SpecialBackground() override { LuaHostManager::DisposeLuaEnv(); }

  Material* shown() const { return background->mBgImage->material(); }
  void choose(const char* name) {
    settings().set(CLoadingSpecailBg::kLoadingLocalKey, name);
    Ref<CLoadingSpecailBg> self = background;
    manager->WarmLoading([=](bool loaded) { self->UpdateBg(loaded); }, true);
    step();
  }
};

TEST_F(SpecialBackground, IsTheOneThatTheScriptsChoose) {
  choose("");
  EXPECT_EQ(shown(), usual);
  EXPECT_EQ(changes, 1);
  // Just the file name counts. The folder "some" exists nowhere, and Gold.mat comes from the
  // LoadingBg/Material folder of the packed bundle.
  choose("some/Gold.mat");
  Material* gold = manager->GetSpecialBgMat();
  ASSERT_TRUE(gold);
  EXPECT_EQ(shown(), gold);
  EXPECT_TRUE(CLoadingSpecailBg::IsUseSpecialBg);
  // No bundle has this name. The image goes back to the usual material, while the manager keeps
  // the gold one loaded and remembers the name that failed.
  choose("silver");
  EXPECT_EQ(shown(), usual);
  EXPECT_EQ(manager->GetSpecialBgMat(), gold);
  EXPECT_EQ(CLoadingSpecialWarmManager::LoadFailedFileName, "silver");
  // One call for each choose, the failed one included.
  EXPECT_EQ(changes, 3);

  // These two functions take precedence over the setting, which still holds "silver".
  LuaHostManager::m_LuaEnv->run(R"(
      function IsLoadingTopContestInGameScene() return true end
      function GetLoadingTopContestInGameSceneBg() return "contest.mat" end)",
                                "test");
  EXPECT_EQ(CLoadingSpecailBg::GetSpecialBgPath(), "contest.mat");
}

TEST_F(SpecialBackground, RaisesTheCameraOfTheUi) {
  auto* camera = SceneObject::create("Camera")->add<Camera>();
  camera->object().add<UIMainCamera>();
  step(1);
  EXPECT_EQ(camera->depth, 10);
  // Disabling the background must lower the camera again, here from 10 to 3.
  background->setEnabled(false);
  EXPECT_EQ(camera->depth, 3);
}

}  // namespace
}  // namespace kvrn
