// Windows, effects and pictures lie in few bundles, and share their owners.
#include <gmock/gmock.h>

#include "app/game_main.h"
#include "bundles_fixture.h"
#include "core/script/lua_host_manager.h"
#include "engine/canvas/image.h"
#include "engine/content/load_gate.h"
#include "engine/render/textures/sprite.h"
#include "engine/scene/scene_object.h"
#include "fx/effect_mgr.h"
#include "fx/render_object.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// "light" and "heavy" are in one bundle; the second is long in coming.
struct SharedBundles : Bundles {
  SharedBundles() {
    ResourceManager::Instance()->Initialize(true);
    LuaHostManager::CreateLuaEnv();
    // The gate must be closed before heavy is first requested, so that the tests choose the moment
    // of its arrival.
    LoadGate::hold("heavy.prefab");
  }
  ~SharedBundles() override { LuaHostManager::DisposeLuaEnv(); }

  // Both prefabs are routed to the one bundle "assets/both", whose name doesn't follow from
  // theirs. Further bundles can be passed in more.
  void packTwo(const Json& light, const Json& heavy, const Json& more = Json::object()) {
    Json list = more;
    list["assets/both"]["assets"] = {{{"name", "assets/light.prefab"}, {"content", light}},
                                     {{"name", "assets/heavy.prefab"}, {"content", heavy}}};
    pack(list, {{{"assets/light.prefab", "assets/heavy.prefab"}, "assets/both"}});
  }
  size_t references() { return loader.GetReferenceDict()["assets/both"].size(); }
};

TEST_F(SharedBundles, AWindowComesWhateverIsClosedMeanwhile) {
  packTwo({{"name", "Light"}}, {{"name", "Heavy"}});
  auto* manager = SceneObject::create("UIManager")->add<UIManager>();
  manager->CommonUIRoot = &SceneObject::create("Root")->transform();
  UIDefine::GenerateUIData(1, "assets/light.prefab", "", true, 0, 0, 0, false);
  UIDefine::GenerateUIData(2, "assets/heavy.prefab", "", true, 0, 0, 0, false);
  // Heavy is asked for first but waits at the gate, so window 1 opens and closes while 2 is still
  // on its way. Closing it must not take the shared bundle from the pending load.
  UIManager::LoadWidget(2, 2, "heavy", 0, false, false, false);
  UIManager::LoadWidget(1, 1, "light", 0, false, false, false);
  step();
  ASSERT_TRUE(UIManager::IsLoaded(1));
  UIManager::UnloadWidget(1, "light");
  LoadGate::release("heavy.prefab");
  step();
  EXPECT_TRUE(UIManager::IsLoaded(2));
  UIManager::UnloadWidget(2, "heavy");
  // Once both windows are closed, nothing may still be held.
  EXPECT_TRUE(loader.GetReferenceDict().empty());
}

// Three views of one template and owner: the first is there already, or has yet to come; one of the
// others is taken back on its way.
TEST_F(SharedBundles, SubViewsComeWhateverOfTheirKindIsTakenBack) {
  packTwo({{"name", "Light"}}, {{"name", "Heavy"}});
  auto* manager = SceneObject::create("UIManager")->add<UIManager>();
  // Four rounds: view 2 or 3 is unwanted, and the first view is there or still to come.
  for (int unwanted : {2, 3}) {
    for (bool isFirstThere : {false, true}) {
      // The round before has left the gate open, so it is closed anew.
      LoadGate::hold("heavy.prefab");
      SceneObject* parent = SceneObject::create("Parent");
      for (int id : {1, 2, 3}) {
        UIManager::LoadComponent(id, 0, parent, "assets/heavy.prefab", "hall");
        if (id == 1 && isFirstThere) {
          // Lets view 1 through alone; the gate closes again before views 2 and 3 are requested.
          LoadGate::release("heavy.prefab");
          step();
          LoadGate::hold("heavy.prefab");
        }
      }
      // Taken back while it is still loading. The three requests share path and owner, so the
      // manager must drop this view and no other.
      manager->UnLoadComp(unwanted, "own", "hall");
      LoadGate::release("heavy.prefab");
      step();
      for (int id : {1, 2, 3}) EXPECT_EQ(manager->m_CompLoaded.contains(id), id != unwanted) << id;
      EXPECT_EQ(parent->transform().childCount(), 2);
      // 5 - unwanted is the other late view: 3 if 2 was taken back, and 2 if it was 3.
      for (int id : {1, 5 - unwanted}) manager->UnLoadComp(id, "own", "hall");
      EXPECT_TRUE(loader.GetReferenceDict().empty());
      // The ids are used again in the next round, so the parent goes now, and the step lets the
      // destruction happen.
      destroy(parent);
      step();
    }
  }
}

TEST_F(SharedBundles, AnEffectComesWhateverEndsMeanwhile) {
  const Json effect = {
      {"components", {{{"type", "CObjectFX"}}, {{"type", "EffectFxEvent"}, {"duration", 9}}}}};
  // The effect table names both paths and lies in a bundle of its own, apart from the shared one.
  packTwo(effect, effect, parseJson(R"({"assets/res/fx/globalfxdata.asset.assetbundle": {"assets": [
              {"name": "Assets/Res/Fx/GlobalFxData.asset", "content": {"type": "CGlobalFxInfo",
               "m_FxInfos": [{"Path": "assets/light.prefab"}, {"Path": "assets/heavy.prefab"}]}}]}})"));
  SceneObject::create("Main", nullptr, {&classOf<GameMain>()});
  CEffectMgr* effects = CEffectMgr::Inst();
  effects->StartUpNew();
  step();
  Ref<CRenderObject> target =
      CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", 1);
  auto add = [&](const char* path) {
    return effects->AddObjectFXByPath(path, target, 0, 1, 1, -1, {}, {});
  };
  // Both effects hang on one target. After the step light is there, while heavy still waits at the
  // gate.
  const Ref<IFX> heavy = add("assets/heavy.prefab"), light = add("assets/light.prefab");
  step();
  ASSERT_TRUE(light->gameObject());
  // Ending light gives back its share of the bundle, and the load of heavy must not suffer from
  // it.
  light->Destroy();
  LoadGate::release("heavy.prefab");
  step();
  EXPECT_TRUE(heavy->gameObject());
  heavy->Destroy();
  // Counts the shared bundle alone, since the bundle of the effect table may still be held.
  EXPECT_EQ(references(), 0u);
}

TEST_F(SharedBundles, APictureStaysWhateverIsGivenBack) {
  auto picture = [](const char* name) {
    return Json{{"name", name}, {"file", testData("gallery/Assets/Panel.png")}};
  };
  // Two sprites of one bundle, later held by the same owner, so that path and not owner decides
  // what is given back.
  pack({{"assets/both", {{"assets", {picture("assets/a.png"), picture("assets/b.png")}}}}},
       {{{"assets/a.png", "assets/b.png"}, "assets/both"}});
  SceneObject::create("UIManager")->add<UIManager>();
  Ref<SceneObject> object = SceneObject::create("Picture");
  auto* image = object->add<Image>();
  UIManager::Motor_QGUIImageLoadSpriteNewFullPath(object, "assets/a.png", "hall", {});
  step();
  ASSERT_TRUE(image->sprite());
  // Requested and given back within one frame, before the step. The picture that already shows a
  // must not lose its sprite.
  ResourceManager::Instance()->GetAsset<Sprite>("assets/b.png", "hall");
  UIManager::Motor_UnLoadResource("assets/b.png", "hall");
  step();
  EXPECT_TRUE(image->sprite());
  // Giving back the sprite in use clears the image at once, without a step.
  UIManager::Motor_UnLoadResource("assets/a.png", "hall");
  EXPECT_FALSE(image->sprite());
}

}  // namespace
}  // namespace kvrn
