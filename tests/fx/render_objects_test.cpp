// Render objects, their models, clips and materials.
#include "cards/card_render_object.h"
#include "core/defines.h"
#include "effects_fixture.h"
#include "engine/animation/clip_player.h"
#include "engine/animation/state_machine.h"
#include "engine/render/renderer.h"
#include "engine/render/textures/texture.h"
#include "fx/client_objects.h"
#include "fx/render_object_tag.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// The tests work on ro, which the stage supplies. LoadMain asks for a model and bring delivers
// one; load does both, and tests about late or repeated deliveries call the two separately.
struct RenderObjects : EffectStage {
  // With a body and, when it is asked for, clips of one second.
  static Ref<SceneObject> model(const char* bone = "Bip01",
                                const std::vector<const char*>& clips = {}) {
    Ref<SceneObject> source = SceneObject::createTemplate("Model");
    // The position differs from the origin, so a test can tell the bone from the object itself and
    // can see whether a pose was put back.
    SceneObject::create(bone, &source->transform())->transform().setLocalPosition({1, 2, 3});
    for (const char* part : {"body01", "hair"}) {
      SceneObject::create(part, &source->transform())->add<SkinnedMeshRenderer>();
    }
    if (clips.empty()) return source;
    auto* player = source->add<ClipPlayer>();
    // A clip must not move before a test starts it.
    player->playsAutomatically = false;
    for (const char* name : clips) {
      auto clip = make<Clip>();
      clip->setLength(1);
      player->add(clip, name);
    }
    return source;
  }
  void load(const Ref<SceneObject>& source) {
    ro->LoadMain("model", nullptr);
    bring(source);
  }
  Renderer& skin(const char* part = "body01") {
    return *ro->m_MainObject->transform().find(part)->object().get<Renderer>();
  }
};

TEST_F(RenderObjects, WaitWhereTheirKindBelongs) {
  SceneObject* root = SceneObject::create("Root");
  SceneObject* temporary = SceneObject::create("TempObj", &root->transform());
  SceneObject* canvas = SceneObject::create("Canvas", &root->transform());
  SceneObject* hall = SceneObject::create("HallCardRoot", &canvas->transform());
  root->add<CClientObjectRoot>();
  // The root gets a step before the first object is created, since objects without a parent are
  // placed below its nodes.
  clock.step(0.1);
  auto create = [](EnumROType type, SceneObject* parent) {
    return CRenderObject::CreateRenderObject(type, parent, "It", 1);
  };
  // Without a parent the kind decides: the hall kind goes to HallCardRoot, the wheel to TempObj. A
  // given parent wins over that, as the third row shows.
  const std::pair<CRenderObject*, SceneObject*> places[] = {
      {create(EnumROType::eGameHallMode, nullptr), hall},
      {create(EnumROType::eLuckWheel, nullptr), temporary},
      {create(EnumROType::eLuckWheel, main), main},
  };
  for (auto& [object, place] : places) {
    EXPECT_EQ(object->transform().parent(), &place->transform());
    EXPECT_EQ(object->name(), "It");
    EXPECT_EQ(object->m_LocalTransform->transform().parent(), &object->transform());
  }
}

TEST_F(RenderObjects, OfANewKindAreOneRow) {
  const RenderObjectKind whirl{EnumROType(99), &classOf<CVIPCardEffectRenderObject>,
                               "whirl.prefab"};
  // The registered row and whirl point to the same source, so a prefab assigned through whirl
  // after this call still reaches the row.
  RenderObjectKind::add({whirl});
  EXPECT_FALSE(CRenderObject::IsROTypeValid(whirl.type));
  *whirl.source = SceneObject::createTemplate("Whirl");
  (*whirl.source)->add<CVIPCardEffectRenderObject>();
  // A kind becomes valid with its prefab, not with its registration: the same question was
  // answered with false before the template was assigned.
  EXPECT_TRUE(CRenderObject::IsROTypeValid(whirl.type));
  const Ref<Object> made =
      LuaHostManager::GetLuaEnv()
          ->run("return Kvrn.Engine.CRenderObject.CreateRenderObject(99, nil, '', 1)", "test")[0]
          .object();
  EXPECT_TRUE(made.as<CVIPCardEffectRenderObject>());
}

TEST_F(RenderObjects, ThatAreCardsComeFromAPool) {
  // Without a prefab for cards the result is null, not an empty object.
  EXPECT_FALSE(CRenderObject::CreateRenderObject(EnumROType::eCard, nullptr, "", 1));
  EXPECT_FALSE(CRenderObject::IsROTypeValid(EnumROType::eTornado));
  Ref<SceneObject> source = SceneObject::createTemplate("Card");
  source->add<CCardRenderObject>();
  source->setLayer(6);
  CRenderObject::CCardROResourceNew = source;
  const Ref<CRenderObject> card =
      CRenderObject::CreateRenderObject(EnumROType::eCard, main, "It", 1);
  // A card does not take the name "It" that was passed in.
  EXPECT_EQ(card->name(), "Card1");
  EXPECT_EQ(card->Layer(), 6);
  // The card goes back hidden and on layer 9. The next one dealt must be the same object, yet
  // visible and on the prefab's layer 6, or one user's changes would show up with the next.
  card->setVisible(false);
  card->setLayer(9);
  card->Destroy();
  EXPECT_FALSE(card->object().isActive());
  EXPECT_EQ(CRenderObject::CreateRenderObject(EnumROType::eCard, main, "It", 1), card);
  EXPECT_TRUE(card->Visible());
  EXPECT_EQ(card->object().layer(), 6);
}

TEST_F(RenderObjects, ComeFromTheirPoolAtRest) {
  const Ref<SceneObject> source = model("Face", {"turn"});
  source->add<CCardRenderObject>();
  ClipCurve turn{.path = "Face", .component = "Transform", .field = "localPosition.x"};
  turn.curve = Curve::straight(0, 1, 1, 5);
  source->get<ClipPlayer>()->state("turn")->clip()->add(turn);
  const auto graph = make<StateGraph>();
  // The card carries both a clip player and a state machine, because the pool has to put both
  // back.
  graph->parameters = {{.name = "isRaised"}};
  source->add<StateMachine>()->setGraph(graph);
  CRenderObject::CCardROResourceNew = source;
  auto deal = [] { return CRenderObject::CreateRenderObject(EnumROType::eCard, nullptr, "", 1); };
  const Ref<CRenderObject> card = deal();
  const Transform& face = *card->transform().find("Face");
  card->InitAnimation(&card->object(), "");
  card->DoAni("turn", false, 0, 0, 1, false, 0);
  auto& machine = *card->object().get<StateMachine>();
  machine.setBool("isRaised", true);
  clock.step(0.1, 4);
  // The clip takes x from 1 to 5 in a second, so 0.4 seconds bring it to about 2.6. This makes
  // sure that there is a changed pose to undo.
  ASSERT_GT(face.localPosition().x, 2);
  card->Destroy();
  ASSERT_EQ(deal(), card);
  // If the clip were still running, these steps would move the face away from its pose again.
  clock.step(0.1, 2);
  EXPECT_EQ(face.localPosition(), Vec3(1, 2, 3));
  EXPECT_EQ(machine.getInt("isRaised"), 0);
}

TEST_F(RenderObjects, LeaveTheirEffectsBehindInThePool) {
  CRenderObject::AssetTornado = SceneObject::createTemplate("Tornado");
  CRenderObject::AssetTornado->add<CVIPCardEffectRenderObject>();
  auto whirl = [] {
    return CRenderObject::CreateRenderObject(EnumROType::eTornado, nullptr, "", 1);
  };
  const Ref<CVIPCardEffectRenderObject> first = cast<CVIPCardEffectRenderObject>(whirl());
  const auto effect = make<CFX>();
  // The object takes the effect along, so its cleanup must destroy it; otherwise the next user of
  // the pooled object would get a stranger's effect.
  first->RefFX(effect);
  first->setVisible(false);
  first->Cleanup();
  EXPECT_TRUE(effect->isDestroyed());
  // Getting the same object back proves that Cleanup returned it to the pool, and it must be
  // visible again although it went in hidden.
  ASSERT_EQ(whirl(), first);
  EXPECT_TRUE(first->Visible());
}

TEST_F(RenderObjects, ShowTheModelThatWasAskedForLast) {
  std::vector<std::string> told;
  CRenderObject::RenderObjectLoadAction tell = [&](CRenderObject* object) {
    told.push_back(object->m_MainObject->name());
  };
  ro->AddLoadAllFinishedListener(tell);
  // Adding the same action twice counts once: the load below leaves a single entry in told.
  ro->AddLoadAllFinishedListener(tell);
  ro->LoadMain("model", nullptr);
  // The same path with another second argument is a new request and replaces the pending one. The
  // first delivery is therefore skipped with a log entry, and the second becomes the model.
  ro->LoadMain("model", "hall");
  const Ref<SceneObject> source = model();
  bring(source);
  log.expect("CRenderObject::LoadMain skip m_Path: model, path: model");
  EXPECT_FALSE(ro->m_MainObject);
  // What is set while the model is on its way is kept and applied on arrival: the skin comes out
  // on layer 9 with its renderer switched off.
  ro->setVisible(false);
  ro->setLayer(9);
  bring(source);
  EXPECT_THAT(told, ElementsAre("Model(Clone)"));
  EXPECT_EQ(ro->m_MainObject->transform().parent(), &ro->m_LocalTransform->transform());
  EXPECT_EQ(skin().object().layer(), 9);
  EXPECT_FALSE(skin().enabled());
  ro->setVisible(true);
  EXPECT_TRUE(skin().enabled());

  // A listener that comes late is told at once; it may ask again.
  ro->AddLoadAllFinishedListener([&](CRenderObject*) { ro->AddLoadAllFinishedListener(tell); });
  // The model is already there, so the inner call runs the action immediately and told grows from
  // 1 to 2.
  EXPECT_EQ(told.size(), 2u);

  const Ref<SceneObject> first = ro->m_MainObject;
  load(model());
  // The step lets the old model's destruction take effect; a reference to a destroyed object then
  // tests false.
  clock.step(0.1);
  EXPECT_FALSE(first) << "the new one stands in its place";
  ro->LoadMain("model", nullptr);
  // Unloading also withdraws the pending request, so the delivery that follows must not bring a
  // model back.
  ro->UnloadMainAndChildren();
  bring(source);
  log.take();
  EXPECT_FALSE(ro->m_MainObject);
}

TEST_F(RenderObjects, FindTheBonesOfTheirModel) {
  // Before there is a model, a slot leads to the object itself.
  EXPECT_EQ(ro->GetSlotTransform("Center"), &ro->transform());
  load(model());
  Transform* bone = ro->m_MainObject->transform().child(0);
  // All three names lead to the model's first child, whatever they were meant to tell apart.
  for (const char* slot : {"Center", "__root__", "Bip01"}) {
    EXPECT_EQ(ro->GetSlotTransform(slot), bone) << slot;
  }
  // A name without a bone falls back to the object, so callers get a transform and not null.
  for (const char* slot : {"head", "", "none"}) {
    EXPECT_EQ(ro->GetSlotTransform(slot), &ro->transform()) << slot;
  }
  EXPECT_EQ(ro->GetAniRootPosition(), Vec3(1, 2, 3));

  Ref<SceneObject> source = effect(-1);
  source->get<CObjectFX>()->m_Slot = "Center";
  const Ref<IFX> fx = add();
  bring(source);
  EXPECT_EQ(fx->gameObject()->transform().position(), bone->position());
  // The effect has to follow its slot from step to step, not just start there.
  bone->setLocalPosition({9, 9, 9});
  clock.step(0.1);
  EXPECT_EQ(fx->gameObject()->transform().position(), bone->position());
}

TEST_F(RenderObjects, PlayTheFirstClipThatExists) {
  load(model("Bip01", {"run", "jump"}));
  auto* player = ro->m_MainObject->get<ClipPlayer>();
  auto play = [&](const char* names, float start = 0, float speed = 1, bool ignoreSame = false) {
    ro->DoAni(names, true, 0, start, speed, ignoreSame, 0);
  };
  // Names are tried from left to right: there is no walk, so jump plays, though run exists as
  // well.
  play("walk;jump;run");
  EXPECT_EQ(ro->GetCurAniName(), "jump");
  play("RUN");
  EXPECT_EQ(ro->GetCurAniName(), "run");
  // A name that is not found leaves the current clip as it is.
  play("walk");
  EXPECT_EQ(ro->GetCurAniName(), "run");
  EXPECT_EQ(ro->GetAniFrameTime("walk;Run;jump"), 1) << "letter case counts in a list";
  // Start times wrap around the clip's one second: 2.5 leaves 0.5. Whole multiples such as 3, and
  // also -1, land on the end at 1 and not on 0. Infinity has no remainder and starts at 0.
  const std::pair<float, float> starts[] = {{-1, 1},      {0.5f, 0.5f}, {1, 1},
                                            {2.5f, 0.5f}, {3, 1},       {INFINITY, 0}};
  for (auto& [start, time] : starts) {
    play("run", start);
    EXPECT_FLOAT_EQ(ro->GetCurAniPlayedTime(), time) << start;
  }
  play("run", 0.25f);
  // The clip already plays and 1.005 is close enough to the speed of 1 to count as the same, so
  // the call is ignored and the time stays at 0.25, not 0.75.
  play("run", 0.75f, 1.005f, true);
  EXPECT_EQ(player->state("run")->time(), 0.25f);
  ro->SetCurAniName("none");
  log.expect("SetCurAniName Failed. not a legal name. name:none");
  ro->SetCurAniName("");
  EXPECT_EQ(ro->GetCurAniPlayedTime(), 0);
}

// "The same clip again" is only what plays by now, not what was said or what the last model did.
TEST_F(RenderObjects, PlayTheSameClipWithTheNextModel) {
  auto player = [&] { return ro->m_MainObject->get<ClipPlayer>(); };
  auto play = [&] { ro->DoAni("run", false, 0, 0, 1, true, 0); };
  load(model("Bip01", {"run"}));
  ro->SetCurAniName("run");
  EXPECT_EQ(ro->GetCurAniName(), "");
  play();
  EXPECT_TRUE(player()->state("run")->enabled());
  // The name outlives the change of model, but the new player has not started anything. Comparing
  // names alone would take the next call for a repetition and leave the new model standing still.
  load(model("Bip01", {"run"}));
  EXPECT_EQ(ro->GetCurAniName(), "run");
  play();
  EXPECT_TRUE(player()->state("run")->enabled());
  ro->UnloadMainAndChildren();
  EXPECT_EQ(ro->GetCurAniName(), "");
}

TEST_F(RenderObjects, CastAShadowAgainAndAgain) {
  const Ref<SceneObject> source = effect(-1);
  // The second round shows that switching the shadow off leaves nothing behind that would keep the
  // next one from loading.
  for (int i = 0; i < 2; ++i) {
    ro->SetShadowType(true, "fx/glow.prefab");
    // This comes while the first load is pending. One delivery has to settle both calls, so no
    // load may be left over.
    ro->SetShadowType(true, "fx/glow.prefab");
    bring(source);
    EXPECT_TRUE(ro->IsFXExists(1));
    EXPECT_TRUE(loads.all.empty());
    ro->SetShadowType(false, "");
    EXPECT_FALSE(ro->IsFXExists(1));
  }
}

// An effect that is added to a hidden object shows when the object does, with or without a model.
TEST_F(RenderObjects, HideTheirEffects) {
  ro->setVisible(false);
  const Ref<IFX> fx = add();
  bring(effect(-1));
  EXPECT_FALSE(fx->gameObject()->isActive());
  ro->setVisible(true);
  EXPECT_TRUE(fx->gameObject()->isActive());
  ro->DestroyAllFX();
  // The reference keeps the effect itself, but its object is gone and reads as null.
  EXPECT_FALSE(fx->gameObject());
}

TEST_F(RenderObjects, WearTheMaterialThatWasChosenLast) {
  ro->SetMaterialTexture("a");
  log.expect("there is no main object");
  load(model());
  const Ref<Material> a = make<Material>(), b = make<Material>(), hair = make<Material>();
  ro->SetMaterialTexture("a");
  ro->SetMaterialTextureBySmrsName("hair", "hair");
  // This replaces the request for a on the body, while the hair keeps its own.
  ro->SetMaterialTexture("b");
  ro->SetMaterialTextureBySmrsName("a", "hat");
  log.expect("no child hat");
  // The answers come in another order than the requests: a arrives after b and must not take its
  // place.
  loads.of("b").Resolve(b);
  loads.of("a").Resolve(a);
  loads.of("hair").Resolve(hair);
  EXPECT_EQ(skin().sharedMaterial(), b);
  EXPECT_EQ(skin("hair").sharedMaterial(), hair);
}

TEST_F(RenderObjects, WearDecals) {
  load(model());
  ro->m_MainObject->setActive(false);  // until it is dressed
  const Ref<Texture2D> shirt = make<Texture2D>(), star = make<Texture2D>();
  const Ref<Material> base = make<Material>();
  ro->SetMaterialTextureWithDecal("base", "shirt", "star", "no colour", 2, {1, 2, 3, 4});
  // Before each of the three answers the skin must still be bare, so the model is never seen half
  // dressed.
  for (auto& [path, asset] :
       {std::pair<const char*, Ref<Object>>{"base", base}, {"shirt", shirt}, {"star", star}}) {
    EXPECT_FALSE(skin().sharedMaterial());
    loads.of(path).Resolve(asset);
  }
  Material* worn = skin().sharedMaterial();
  ASSERT_TRUE(worn);
  // The textures go onto a separate material, not onto the loaded one.
  EXPECT_NE(worn, base);
  EXPECT_EQ(worn->mainTexture(), shirt);
  EXPECT_EQ(worn->texture("_DecalTex"), star);
  EXPECT_FALSE(worn->isSet("_LightPower")) << "its shader has no such value";
  // The model was inactive before; putting on the finished material is what shows it.
  EXPECT_TRUE(ro->m_MainObject->isActive());
}

TEST_F(RenderObjects, TellWhichOfThemWasTouched) {
  std::vector<std::string> heard;
  LuaNotifyHandler& hub = *LuaNotifyHandler::m_notifyCallback;
  hub.InputHandler_OnPointerClickObject = [&](const std::string& name) { heard.push_back(name); };
  hub.InputHandler_OnPointerDownObject = hub.InputHandler_OnPointerClickObject;
  SceneObject* parent = SceneObject::create("Part", &ro->transform());
  SceneObject* part = SceneObject::create("Face", &parent->transform());
  auto* tag = part->add<CRenderObjectTag>();
  execute(part, PointerKind::Down, nullptr);
  tag->tag = RenderObjectTag::ColourChoice;
  execute(part, PointerKind::Click, nullptr);
  tag->tag = static_cast<RenderObjectTag>(2);
  execute(part, PointerKind::Click, nullptr);
  // Three events go out and two names arrive. Both are Holder, not Face, which carries the tag,
  // nor Part above it.
  EXPECT_THAT(heard, ElementsAre("Holder", "Holder"));
}

}  // namespace
}  // namespace kvrn
