// What scripts reach of the client's own main object, as it ships.
#include "cards/card_table.h"
#include "core/script/lua_host_manager.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "engine/render/textures/capture.h"
#include "engine/render/textures/sprite.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"
#include "fx/parts/material_parts.h"
#include "launch/shipped_client_fixture.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// Compares whole pictures, byte by byte. That works because a test takes them without letting time
// pass, so that a difference comes from what was switched in between.
struct ShippedClient : ShippedClientTest {
  // The flag is static and would reach the tests that follow. The destructor also runs when a test
  // has failed halfway.
  ~ShippedClient() override { OutlineLight::mIsOpen = false; }

  Bytes picture() {
    // A step of no length draws what has changed, but moves no animation on.
    clock.step(0);
    return screenPicture().pixels;
  }
};

TEST_F(ShippedClient, HasTheEffectsOfItsCameras) {
  const Bytes plain = picture();
  struct {
    const char *on, *off;
  } switches[] = {
      {"Kvrn.Engine.CMainCamera.Inst:SetEnableFastBloom(true)",
       "Kvrn.Engine.CMainCamera.Inst:SetEnableFastBloom(false)"},
      {"RegCoreClient.Motor_SetPostProcessState(2, true)",
       "RegCoreClient.Motor_SetPostProcessState(2, false)"},
      {"RegCoreClient.Motor_SetPostProcessState(4, true)",
       "RegCoreClient.Motor_SetPostProcessState(4, false)"},
  };
  // The "off" half matters as much as the "on" half: the picture has to be the plain one again, or
  // the next switch would be compared with a wrong one.
  for (auto& [on, off] : switches) {
    LuaHostManager::DoLuaScript(on);
    EXPECT_FALSE(picture() == plain) << on;
    LuaHostManager::DoLuaScript(off);
    EXPECT_TRUE(picture() == plain) << off;
  }

  // Light around a card, and around a figure between the widgets.
  OutlineLight::mIsOpen = true;
  auto light = [&](SceneObject& shape, const char* layer) {
    shape.setLayer(layerNumber(layer));
    // Taken after the change of layer, since that alone may alter what is drawn.
    const Bytes without = picture();
    auto* shines = shape.add<CObjectOutlineLight>();
    EXPECT_FALSE(picture() == without) << layer;
    // The next picture follows at once, so the component has to be gone by then and not at the end
    // of a frame.
    destroyNow(shines);
    EXPECT_TRUE(picture() == without) << layer;
  };
  Transform& card = *findComponent<CardTable>()->transform().find("Seat/Hand")->child(3);
  light(card.object().getBelow<Renderer>()->object(), "OutlineLight");
  auto* figure = SceneObject::create("Figure", &UIManager::instance->CommonUIRoot->transform())
                     ->add<SpriteRenderer>();
  figure->sprite = make<Sprite>(whiteTexture(), Rect{0, 0, 1, 1}, Vec2(0.5f), 0.005f);
  light(figure->object(), "UIFX");
  EXPECT_THAT(log.take(), testing::IsEmpty());
}

// When its asset is there already, an effect arrives before its window shows.
TEST_F(ShippedClient, PlaysTheEffectsOfAWindowThatIsStillHidden) {
  // The first call is there to bring the asset into memory, under a parent that is shown, and to
  // define addSparks for the second script.
  LuaHostManager::DoLuaScript(R"(
    function addSparks(parent)
      Kvrn.Engine.CEffectMgr.Inst:AddUIFXByPath("fx/landed.prefab", parent, true, 0, 0, 1, -1,
                                                1, 1, 1, false, true)
    end
    addSparks(Kvrn.UI.UIManager.instance.CommonUIRoot.object))");
  // Gives the asset time to arrive. If it were still loading, the effect would reach the window
  // after it is shown, and the test would miss its case.
  clock.step(0.05, 8);
  // The effect is added between the two setActive calls, so it gets its parent while that is
  // hidden and has to begin playing once the window shows.
  LuaHostManager::DoLuaScript(R"(
    require "Windows".open("Settings", function(window)
      window:setActive(false)
      addSparks(window)
      window:setActive(true)
    end))");
  clock.step(0.05, 8);
  // 3 is the number under which the Settings window is loaded.
  auto* sparks = UIManager::instance->m_dicLoaded.at(3)->getBelow<ParticleSystem>();
  ASSERT_TRUE(sparks);
  EXPECT_TRUE(sparks->isPlaying());
  EXPECT_THAT(log.take(), testing::IsEmpty());
}

TEST_F(ShippedClient, HasARootForObjectsWithoutAParent) {
  // The parent is nil here. The object must still land in the scene's tree, below TempObj, and not
  // at the top of the scene.
  LuaHostManager::DoLuaScript(
      "local Engine = Kvrn.Engine "
      "Engine.CRenderObject.CreateRenderObject(Engine.EnumROType.eLuckWheel, nil, 'Wheel', 1)");
  EXPECT_TRUE(findObject("Main/ClientObjectRoot/TempObj/Wheel"));
  EXPECT_THAT(log.take(), testing::IsEmpty());
}

}  // namespace
}  // namespace kvrn
