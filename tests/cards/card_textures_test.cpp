/*
 * Checks how card textures are loaded by category and shown on cards. Asking for one name loads
 * its whole category, and the loads are held as promises until a test resolves or rejects them, so
 * the test decides what arrives and when. It then steps the clock before it looks at who was told.
 * Later tests build cards, action cards and effects on the same fixture and look at their
 * materials.
 */
#include <gmock/gmock.h>

#include "cards/card_render_object.h"
#include "cards/new_card_resource_manager.h"
#include "core/time/coroutine_starter.h"
#include "engine/render/renderer.h"
#include "engine/script/script_env.h"
#include "support/captured_log.h"
#include "support/test_clock.h"
#include "ui/manager/held_loads.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

struct CardTexturesTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  HeldLoads loads;
  NewCardResourceManager* textures = SceneObject::create("Textures")->add<NewCardResourceManager>();
  std::vector<std::string> heard;

  CardTexturesTest() {
    // Releases are swallowed here; the test that counts them sets a body of its own.
    hotfix<& ResourceManager::DestroyOrCancelAssetIgnoreError> =
        [](ResourceManager*, const std::string&, const Value&) {};
    SceneObject::create("Starter")->add<CoroutineStarter>();
    textures->_CardDataList = make<CardDataList>();
    add("Default", {"card_0", "card_front_Bg"});
    add("Front_1", {"Front_1/card_1"});
    add("Addtion", {"custom_card_pile_3", "custom_card_back_face_2", "1", "2", "7"});
    textures->RegisterAllTextures();
  }
  void add(const std::string& category, std::vector<std::string> names) {
    textures->_CardDataList->list.push_back({category, std::move(names)});
  }
  void ask(const std::string& name, const std::string& guid = "a") {
    textures->GetTextureAsync(name, guid, [this](const std::string& guid, const Ref<Texture>& t) {
      heard.push_back(guid + ":" + t->name());
    });
  }
  static std::string pathOf(const std::string& name) {
    return "Assets/Res/Character/NPC/ZoloCard/Model/Textures/" + name + ".png";
  }
  void bring(const std::string& name) {
    auto texture = make<Texture2D>(1, 1);
    // These textures bear the bare name, while those of bringAll bear the end of their path with
    // .png, which is why the expected names differ between tests.
    texture->setName(name);
    loads.of(pathOf(name)).Resolve(texture.get());
  }
  // All that were asked for and haven't come.
  void bringAll() {
    // Goes by index and reads the size anew, so loads added on the way are met too.
    for (size_t i = 0; i < loads.all.size(); ++i) {
      auto& [path, owner, promise] = loads.all[i];
      if (promise->state() != PromiseState::Pending) continue;
      auto texture = make<Texture2D>(1, 1);
      texture->setName(path.substr(path.find("Textures/") + 9));
      promise->Resolve(texture.get());
    }
    clock.step(0.1, 2);
  }
};

TEST_F(CardTexturesTest, NamesLeadToTheirCategory) {
  // Front_1 doesn't list card_0, so Front_1/card_0 leads to the one in Default; the endings _R and
  // _Y are dropped.
  for (const char* name : {"card_0", "custom_card_pile_3", "Front_1/card_1", "Front_1/card_0",
                           "card_front_Bg_R", "Front_1/card_front_Bg_Y"}) {
    ask(name);
    bringAll();
  }
  EXPECT_THAT(heard, ElementsAre("a:card_0.png", "a:custom_card_pile_3.png", "a:Front_1/card_1.png",
                                 "a:card_0.png", "a:card_front_Bg.png", "a:card_front_Bg.png"));
  // Whole categories were loaded: 2 + 1 + 5 = 8.
  EXPECT_EQ(loads.all.size(), 8u);  // each once
  ask("Back_2/card_0");
  log.expect("failed to get category: Back_2");
  log.expect("GetTextureAsync not found category: Back_2");
}

TEST_F(CardTexturesTest, AMissingOneIsLoggedAndAskedForAgain) {
  ask("card_0", "a");
  ask("card_0", "b");
  ask("card_front_Bg", "c");
  EXPECT_EQ(textures->GetLoadStatus("Default"), LoadStatus::Loading);
  EXPECT_FALSE(textures->IsAllResourceLoadDone());
  loads.of(pathOf("card_0")).Reject(Failure(std::runtime_error("no such file")));
  bring("card_front_Bg");
  clock.step(0.1, 2);
  // The callers a and b asked for the failed texture and are kept waiting without being told.
  EXPECT_THAT(heard, ElementsAre("c:card_front_Bg"));
  log.expect("no such file");
  log.expect("!!! Fail to load texture category: Default, textureName: card_0");
  // A category with a failed texture still counts as loaded.
  EXPECT_EQ(textures->GetLoadStatus("Default"), LoadStatus::Loaded);

  // Emptied so that only new requests are counted: one for card_0, none for the texture that has
  // come.
  loads.all.clear();
  ask("card_0", "d");
  EXPECT_EQ(loads.all.size(), 1u);
  bring("card_0");
  clock.step(0.1, 2);
  // The texture that comes at last serves the old callers too, in the order in which they asked.
  EXPECT_THAT(heard, ElementsAre("c:card_front_Bg", "a:card_0", "b:card_0", "d:card_0"));
}

TEST_F(CardTexturesTest, ARemovedCategoryStaysAway) {
  ask("card_0");
  textures->RemoveCategory("Default");
  // Default is registered anew and hasn't asked for anything; what its removed forerunner asked
  // for must reach neither it nor the old caller.
  textures->RegisterAllTextures();
  log.expect("Category already Added: Front_1");
  log.take();
  bringAll();
  EXPECT_EQ(textures->GetLoadStatus("Default"), LoadStatus::NotLoad);
  EXPECT_TRUE(heard.empty());
  EXPECT_FLOAT_EQ(textures->GetLoadingProcess(), 1);
}

TEST_F(CardTexturesTest, AMissingOneIsGivenBackThoughItsCategoryHasGone) {
  std::vector<std::string> released;
  hotfix<& ResourceManager::DestroyOrCancelAssetIgnoreError> =
      [&](ResourceManager*, const std::string& path, const Value&) { released.push_back(path); };
  ask("card_0");
  textures->RemoveCategory("Default");
  loads.of(pathOf("card_0")).Reject(Failure(std::runtime_error("no such file")));
  bring("card_front_Bg");
  clock.step(0.1, 2);
  // Just the failed load is given back by its path; the one that arrived isn't in the list.
  EXPECT_THAT(released, ElementsAre(pathOf("card_0")));
  log.take();
}

TEST_F(CardTexturesTest, BringTheTemplatesOfCardEffects) {
  textures->LoadExtraResource();
  log.expect("LoadExtraResource not found category");
  // Registering has to come before loading, which otherwise finds no category and only logs.
  textures->RegisterExtraResource();
  EXPECT_EQ(textures->GetLoadingProcess(), 0);
  textures->LoadExtraResource();
  const std::string folder = "Assets/Res/Character/NPC/InGameEffect/Prefab/";
  for (auto& [name, place] : {std::pair("Tornado", &CRenderObject::AssetTornado),
                              std::pair("BlackHole", &CRenderObject::AssetBlackHole)}) {
    EXPECT_FALSE(textures->IsAllResourceLoadDone());
    const Ref<SceneObject> effect = SceneObject::createTemplate(name);
    loads.of(folder + name + ".prefab").Resolve(effect);
    clock.step(0.1, 2);
    EXPECT_EQ(*place, effect);
  }
  EXPECT_EQ(textures->GetLoadingProcess(), 1);
  EXPECT_TRUE(textures->IsAllResourceLoadDone());
}

TEST_F(CardTexturesTest, WhoeverHearsOfOneMayRemoveTheCategory) {
  const std::function<void()> deeds[] = {
      [&] { textures->RemoveCategory("Default"); },
      [&] {
        textures->RemoveCategory("Default");
        textures->RegisterAllTextures();
        ask("card_0", "anew");
      },
      [&] { destroyNow(&textures->object()); },
  };
  for (auto& deed : deeds) {
    // Brings Default back after the deed before has removed it.
    textures->RegisterAllTextures();
    textures->GetTextureAsync("card_0", "",
                              [&](const std::string&, const Ref<Texture>&) { deed(); });
    // Waits on the category that the deed takes away, so it must not be heard; only the request
    // made within the second deed is answered.
    ask("card_front_Bg", "late");
    bringAll();
  }
  EXPECT_THAT(heard, ElementsAre("anew:card_0.png"));
  log.take();
}

// --- Cards ---

struct CardsTest : CardTexturesTest {
  Ref<SceneObject> object = SceneObject::createTemplate("Card");
  Ref<CCardRenderObject> card;
  SkinnedMeshRenderer* mesh;

  CardsTest() {
    auto* part = SceneObject::create("card_001", &object->transform());
    part->add<SkinnedMeshRenderer>();
    setField(*object->add<CCardRenderObject>(), "cardMesh", part->get<SkinnedMeshRenderer>());
    // The tests work on a copy of the template, and mesh is the renderer that this copy reports,
    // not the part set up above.
    card = copy(object)->get<CCardRenderObject>();
    mesh = card->GetCardMeshRenderer();
    mesh->setMaterials({make<Material>(), make<Material>(), make<Material>()});
    auto shape = make<Mesh>();
    shape->blendShapes.resize(7);
    mesh->setSharedMesh(shape);
  }
  std::string shown(int slot, const char* property) {
    Texture* texture = mesh->sharedMaterials()[slot]->texture(property);
    return texture ? texture->name() : "";
  }
};

TEST_F(CardsTest, ShowTheNewestFaceAlone) {
  card->UpdateMat4Card("card_front_Bg", "1", "#00ff00");
  // Both faces are asked for before a load has arrived, and only the second may show. Its empty
  // colour gives white, not the green of the first.
  card->UpdateMat4Card("card_0", "2", "");
  card->SetCustomCardBack(2);
  bringAll();
  EXPECT_EQ(shown(1, "_BackGroundTex"), "card_0.png");
  EXPECT_EQ(shown(1, "_DecoTex1"), "2.png");
  EXPECT_EQ(mesh->sharedMaterials()[1]->color("_DecoColor"), kWhite);
  EXPECT_EQ(shown(0, "_BackGroundTex"), "custom_card_back_face_2.png");

  // The later call finds card_0 loaded already; Front_1/card_1 arrives after it and must not cover
  // it.
  card->UpdateMat4Card("Front_1/card_1", "2", "");  // has yet to be loaded
  card->UpdateMat4Card("card_0", "2", "");
  bringAll();
  EXPECT_EQ(shown(1, "_BackGroundTex"), "card_0.png");
}

TEST_F(CardsTest, BendWithinTheirRange) {
  card->SetInnerBend(40);
  card->SetBlendSharp(3, 150);
  card->SetBlendSharp(4, -5);
  // The mesh has shapes 0 to 6, so 7 names none and has to be passed over.
  card->SetBlendSharp(7, 50);
  EXPECT_EQ(card->GetBlendSharp(0), 40);
  EXPECT_EQ(card->GetBlendSharp(3), 100);
  EXPECT_EQ(card->GetBlendSharp(4), 0);
  card->ReSetBend();
  EXPECT_EQ(card->GetBlendSharp(3), 0);
  mesh->setSharedMesh(nullptr);
  card->SetOuterBend(10);
  log.expect("no mesh that bends");
}

TEST_F(CardsTest, PointsSpringBackWhenTheFingerIsUp) {
  Transform& point = SceneObject::create("Point", &card->transform())->transform();
  point.setLocalPosition({1, 0, 0});
  card->DragCtrlList = {&point};
  clock.step(0.1);
  // Saved before the drag: the offset is added to this place, and the point returns to it at the
  // next step without a finger down.
  card->SaveDragCtrlInitPos();
  card->SetDragOffset({0, 5, 0});
  EXPECT_EQ(point.localPosition(), Vec3(1, 5, 0));
  clock.step(0.1);
  EXPECT_EQ(point.localPosition(), Vec3(1, 0, 0));
}

TEST_F(CardTexturesTest, ActionCardsShowOneOrTwoDigits) {
  auto* object = SceneObject::create("Action");
  auto* back = SceneObject::create("Back", &object->transform())->add<MeshRenderer>();
  back->setMaterial(make<Material>());
  auto* card = object->add<CCardActionRenderObject>();
  setField(*card, "cardBack", back);
  CCardActionRenderObject::bgPath = "custom_card_pile_3";
  // 12 comes first, so that 7 has to clear the second digit: the y of _NumUV goes from 1 to 0 and
  // the offset from 0.2 to 0. _Num1Tex holds the last digit.
  for (int number : {12, 7}) {
    card->updateMat4Card(number);
    bringAll();
    const Material& shown = *back->sharedMaterial();
    EXPECT_EQ(shown.texture("_Num1Tex")->name(), number == 12 ? "2.png" : "7.png");
    EXPECT_EQ(shown.vector("_NumUV"), Vec4(1, number == 12, 0, 0));
    EXPECT_EQ(shown.textureOffset("_Num2Tex"), Vec2(number == 12 ? 0.2f : 0, 0));
  }
}

TEST_F(CardsTest, EffectsShowCopiesOfCards) {
  auto* effect = SceneObject::create("Tornado")->add<CVIPCardEffectRenderObject>();
  for (int i = 0; i < 3; ++i) {
    auto* shown = SceneObject::create("Copy", &effect->transform())->add<SkinnedMeshRenderer>();
    shown->setMaterials({nullptr, nullptr});  // fewer than the card has
    effect->_skinnedMeshRenderers.push_back(shown);
  }
  auto env = make<ScriptEnv>();
  env->setGlobal("card", card);
  // 5 is no card and is reported by its place in the script's table, 2. It leaves no gap: the two
  // cards take copies 0 and 1, copy 2 is switched off, and 3 names none.
  effect->Initialize(ScriptTable(env->run("return {card, 5, card}", "test")[0].callable()));
  log.expect("!!! Fail to get CCardRenderObject: 2");
  EXPECT_TRUE(effect->GetDisplayCardGameObject(1)->activeSelf());
  EXPECT_FALSE(effect->GetDisplayCardGameObject(2)->activeSelf());
  // The material is the card's own and not a copy of it, so a change to it shows on both.
  EXPECT_EQ(effect->_skinnedMeshRenderers[0]->sharedMaterials()[1], mesh->sharedMaterials()[1]);
  EXPECT_FALSE(effect->GetDisplayCardGameObject(3));
}

}  // namespace
}  // namespace kvrn
