// Effects of the 3-D scene and their handles.
#include "core/defines.h"
#include "core/engine_setting.h"
#include "effects_fixture.h"
#include "fx/client_objects.h"
#include "fx/particle_effect.h"
#include "fx/parts/effect_events.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// Without keep() the object of an effect is destroyed at its end. With it, the object is switched
// off and given to the next play of the same path.
struct ObjectEffects : EffectStage {
  // Effects of that path are used again.
  void keep(const char* path = "fx/glow.prefab") {
    EffectPoolManager::Instance()->AddPoolSet(path);
  }
};

TEST_F(ObjectEffects, AreKnownByPathAndNumber) {
  auto table = make<CGlobalFxInfo>();
  table->m_FxInfos = {{.Path = "a", .Speed = 0.2f}, {.Path = "b", .Speed = 0.1f}, {.Path = "a"}};
  effects->StartUpNew();
  bring(table);
  // Numbers follow the table from 1 on, and 0 means unknown. Case doesn't matter, and of two
  // entries with the same path the later one wins, so "a" is 3.
  EXPECT_EQ(effects->GetEffectInfoId("B"), 2u);
  EXPECT_EQ(effects->GetEffectInfoId("a"), 3u);
  EXPECT_EQ(effects->GetEffectInfoId("c"), 0u);
  EXPECT_FLOAT_EQ(effects->GetEffectInfo(1)->Speed, 0.2f);
  // A speed of 0.2 is kept, but 0.1 is read as 30.
  EXPECT_EQ(effects->GetEffectInfoByPath("b")->Speed, 30);
  EXPECT_THAT(loads.released, ElementsAre("Assets/Res/Fx/GlobalFxData.asset of  (CEffectMgr)"));

  auto failed = effects->StartUpNew();
  fail();
  EXPECT_EQ(failed->state(), PromiseState::Rejected);
  log.expect("End load Global fx info data failed!");
  // A failed start leaves no entries behind, not even those of the table before.
  EXPECT_FALSE(effects->GetEffectInfo(1));
}

TEST_F(ObjectEffects, PlayOnTheirObjectUntilTheirTimeIsOver) {
  const Ref<IFX> fx = add();
  // The effect counts as present from the call on, before its template has come. That is why the
  // second request for the path is refused, in spite of its different case.
  EXPECT_TRUE(ro->IsFXExists(1));
  EXPECT_FALSE(fx->gameObject());
  EXPECT_FALSE(effects->AddObjectFXByPathIfNotExist("FX/glow.prefab", ro, 0, 1, 1, -1));
  bring(effect(1.2f));
  EXPECT_EQ(arrived, 1);
  const Ref<SceneObject> object = fx->gameObject();
  EXPECT_EQ(object->transform().parent(), &ro->transform());
  EXPECT_EQ(object->layer(), LayerDefine::Effect_3D);
  EXPECT_EQ(object->get<Glow>()->applied, 1);
  // 12 steps make just the length of 1.2 s, and the effect is still there; the step after that
  // ends it.
  clock.step(0.1, 12);
  EXPECT_EQ(ended, 0);
  clock.step(0.1);
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(ro->IsFXExists(1));
  EXPECT_FALSE(object);
  EXPECT_THAT(loads.released, ElementsAre("fx/glow.prefab of CEffectMgr"));
  // The end has given the asset back already, so destroying the handle afterwards must not do it a
  // second time.
  fx->Destroy();
  EXPECT_EQ(loads.released.size(), 1u);
}

TEST_F(ObjectEffects, AskTheTemplateForTheirLength) {
  const Ref<SceneObject> told = effect(0.1f), loop = effect(-1);
  // The component's 2 s count, not the 0.1 s of the element: there is no end at 1.9 s, but there
  // is one at 2.1 s.
  told->add<EffectFxEvent>()->duration = 2;
  const Ref<IFX> first = add();
  bring(told);
  const Ref<IFX> second = add("fx/other.prefab");
  bring(loop);
  clock.step(0.1, 19);
  EXPECT_EQ(ended, 0);
  clock.step(0.1, 2);
  EXPECT_EQ(ended, 1);
  clock.step(10, 10);
  EXPECT_TRUE(second->gameObject()) << "it goes on without end";
}

// The timer of a play that was broken off would end the next one of the same object.
TEST_F(ObjectEffects, BeginAnewWhenTheirObjectIsUsedAgain) {
  keep();
  const Ref<SceneObject> source = effect(1);
  Ref<IFX> fx = add();
  bring(source);
  const Ref<SceneObject> object = fx->gameObject();
  clock.step(0.1, 5);
  // Broken off at 0.5 s of 1 s. Destroying a handle puts the object away and unloads its elements,
  // but doesn't call the end callback.
  fx->Destroy();
  EXPECT_FALSE(object->isActive());
  EXPECT_EQ(object->get<Glow>()->unloaded, 1);

  fx = add();
  bring(source);
  ASSERT_EQ(fx->gameObject(), object);
  // The old timer would run out 0.5 s into this play. At 0.9 s nothing has ended, so it is gone,
  // and the new one ends after its full second.
  clock.step(0.1, 9);
  EXPECT_EQ(ended, 0);
  EXPECT_TRUE(object->isActive());
  clock.step(0.1, 2);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(object->get<Glow>()->unloaded, 2);
}

// Scripts may choose the other pool at any time.
TEST_F(ObjectEffects, ComeFromTheObjectPoolAsWell) {
  GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER = true;
  const Ref<SceneObject> source = effect();
  // The request of this destroyed handle stays open. The first answer below goes to it and the
  // second one to fx.
  add()->Destroy();
  Ref<IFX> fx = add();
  bring(source);
  EXPECT_FALSE(fx->gameObject());
  bring(source);
  const Ref<SceneObject> object = fx->gameObject();
  ASSERT_TRUE(object);
  // The switch changes while the effect plays. Its object still has to return to the pool it came
  // from, which shows when the next play there needs no load.
  GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER = false;
  fx->Destroy();
  EXPECT_FALSE(object->isActive());

  GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER = true;
  fx = add();
  const Ref<SceneObject> again = fx->gameObject();
  EXPECT_TRUE(again) << "it needs no load any more";
  // The effect hangs under the render object and dies with it instead of going back. The pool must
  // cope with that and serve the next play all the same.
  destroyNow(&ro->object());
  EXPECT_FALSE(again);
  EXPECT_FALSE(fx->gameObject());
  ro = CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", true);
  EXPECT_TRUE(add()->gameObject());

  add("fx/other.prefab");
  loads.released.clear();
  fail();
  log.expect("no such effect");
  // A failed load is given back as well, and just once.
  EXPECT_THAT(loads.released, ElementsAre("fx/other.prefab of CEffectMgr"));
  // The switch is static and would change the pool for the tests that follow.
  GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER = false;
}

TEST_F(ObjectEffects, GiveBackWhatComesForAHandleThatIsNoMore) {
  keep();
  const Ref<IFX> gone = add(), other = add();
  // Both requests have the same path and owner. The release therefore has to wait until the answer
  // for this handle is there.
  gone->Destroy();
  EXPECT_TRUE(loads.released.empty()) << "it would take the other one's request";
  const Ref<SceneObject> source = effect();
  bring(source);
  // What arrives for a destroyed handle isn't attached, and its callback isn't called. The next
  // answer belongs to the other one.
  EXPECT_FALSE(gone->gameObject());
  EXPECT_EQ(arrived, 0);
  bring(source);
  EXPECT_EQ(arrived, 1);
  EXPECT_TRUE(other->gameObject());
}

TEST_F(ObjectEffects, EndWhenTheyCantBeLoaded) {
  const char* lines[] = {"no such effect", "特效：fx/glow.prefab 上的特效类型与预期的不匹配"};
  // First the load itself fails, then a template comes whose root holds another kind of effect.
  // Either way the effect leaves the render object, and the asset is given back once, even though
  // Destroy() is called afterwards.
  for (int i : {0, 1}) {
    const Ref<IFX> fx = effects->AddObjectFXByPathIfNotExist("fx/glow.prefab", ro, 0, 1, 1, -1);
    ASSERT_TRUE(fx) << "the one before is over";
    i == 0 ? fail() : bring(effect<CWorldPositionFX>());
    log.expect(lines[i]);
    fx->Destroy();
    EXPECT_EQ(loads.released.size(), i + 1u);
  }
  EXPECT_FALSE(ro->IsFXExists(1));
}

TEST_F(ObjectEffects, StayHiddenUntilTheirDelayIsOver) {
  const Ref<IFX> fx = add("fx/glow.prefab", 500);
  bring(effect());
  // Hiding and showing the render object must not bring the effect out before its 500 ms are over.
  ro->setVisible(false);
  ro->setVisible(true);
  clock.step(0.1, 4);
  EXPECT_FALSE(fx->gameObject()->isActive());
  // Now the delay ends while the render object is hidden. The elements are applied, but the object
  // appears only when the render object does.
  ro->setVisible(false);
  clock.step(0.1, 2);
  EXPECT_FALSE(fx->gameObject()->isActive());
  EXPECT_EQ(fx->gameObject()->get<Glow>()->applied, 1);
  ro->setVisible(true);
  EXPECT_TRUE(fx->gameObject()->isActive());

  const Ref<IFX> late = add("fx/other.prefab", 500);
  bring(effect());
  // Destroyed before the delay is over: the effect goes with it, and neither of the two calls its
  // end callback.
  ro->Destroy();
  clock.step(0.1, 6);
  EXPECT_FALSE(late->gameObject());
  EXPECT_EQ(ended, 0);
}

TEST_F(ObjectEffects, AreLeftOutForObjectsThatAreNotShown) {
  struct Chair : CCoreObjectClient {
    static void describe(Class<Chair>& c) { c.name("Chair").base<CCoreObjectClient>(); }
    Chair() : CCoreObjectClient(7, CPos(), 0, 0, 0) {}
  };
  const Ref<Chair> chair = make<Chair>();
  // The number 7 is taken, and a second object with it is refused.
  EXPECT_ANY_THROW(make<Chair>());
  chair->RenderObject = ro;
  // With this mask the model isn't shown. An effect of limited length would be over unseen and
  // gets no object, while one without end does.
  chair->m_nCullModelMask = 2;
  ro->EngineObjectId = 7;
  Ref<IFX> fx = add();
  bring(effect());
  EXPECT_FALSE(fx->gameObject());
  fx = add();
  bring(effect(-1));
  EXPECT_TRUE(fx->gameObject()) << "it may be seen later";
  // Takes the render object along with the client object, and the number 7 is unknown afterwards.
  CEngineObjectMgr::Inst()->DestroyAllObjects();
  clock.step(0.1);
  EXPECT_FALSE(ro);
  EXPECT_FALSE(CEngineObjectMgr::Inst()->GetObject(7));
}

TEST_F(ObjectEffects, LeaveOutWhatMattersLittleWhenThereIsTooMuch) {
  EngineSetting::s_MaxUnimportantEffectCount = 1;
  const Ref<SceneObject> source = effect();
  source->get<Glow>()->isImportant = false;
  std::vector<Ref<IFX>> all;
  for (int i = 0; i < 3; ++i) {
    // The delay leaves time to mark the effect before its elements are applied, which is when it
    // is decided whether it may play.
    all.push_back(add("fx/glow.prefab", 100));
    bring(source);
    all.back()->gameObject()->get<CObjectFX>()->SetFxImportant(i == 2);
  }
  clock.step(0.2);
  auto applied = [&](int i) { return all[i]->gameObject()->get<Glow>()->applied; };
  // The first takes the only place, the second finds none, and the third plays because it was
  // marked as important.
  EXPECT_EQ(applied(0), 1);
  EXPECT_EQ(applied(1), 0);
  EXPECT_EQ(applied(2), 1);
  EXPECT_EQ(CObjectFX::s_UnimportantEffectCount, 2);
  for (auto& fx : all) fx->Destroy();
  // Each destroyed effect has to leave the count, or later ones would be turned away for no
  // reason.
  EXPECT_EQ(CObjectFX::s_UnimportantEffectCount, 0);
}

// Whoever is called may do all of this at any moment.
TEST_F(ObjectEffects, SurviveWhatTheirListenersDo) {
  keep();
  const Ref<SceneObject> source = effect(0.1f);
  Ref<IFX> fx, next;
  // Each deed is done at three moments: while an element is applied (0), in the arrival callback
  // (1) and in the end callback (2).
  const std::function<void()> deeds[] = {
      [&] { fx->Destroy(); },
      [&] { ro->DestroyAllFX(); },
      [&] { ro->Destroy(); },
      [&] { destroyNow(fx->gameObject()); },
      [&] { destroyNow(&ro->object()); },
      [&] { throw std::runtime_error("a mistake"); },
      [&] {  // the same object plays again
        fx->Destroy();
        next = add();
        bring(source);
      },
  };
  for (size_t deed = 0; deed < std::size(deeds); ++deed) {
    for (int moment : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << "deed " << deed << " at " << moment);
      // Some deeds destroy the render object, so each round begins with a new one.
      ro = CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", 1);
      next = nullptr;
      // Does its deed once, however often it is called. Copies of a std::function would each have
      // their own isDone, so the callbacks share one through the pointer below.
      const auto act = [&, isDone = false]() mutable {
        if (!std::exchange(isDone, true)) deeds[deed]();
      };
      auto shared = std::make_shared<std::function<void()>>(act);
      if (moment == 0) Glow::onApply = act;
      fx = effects->AddObjectFXByPath(
          "fx/glow.prefab", ro, 100, 1, 1, -1,
          [=](SceneObject*) {
            if (moment == 1) (*shared)();
          },
          [=] {
            if (moment == 2) (*shared)();
          });
      bring(source);
      // 0.2 s cover the delay of 0.1 s and the length of 0.1 s, so the end callback comes within
      // these steps.
      clock.step(0.05, 4);
      if (next && moment == 2) {
        // The new play began inside the end callback of the old one, on the same object. What is
        // left to do for the old one must not take that object away.
        EXPECT_TRUE(next->gameObject());
      }
      clock.step(0.1, 10);
      EXPECT_FALSE(fx->gameObject());
      EXPECT_FALSE(next && next->gameObject());
      EXPECT_EQ(CObjectFX::s_UnimportantEffectCount, 0);
      // Takes out what the deed has logged, such as the mistake that is thrown, so the next round
      // starts with an empty log.
      log.take();
    }
  }
}

// Its object may not return into the pool, but the asset has to be given back.
TEST_F(ObjectEffects, DieWithWhatTheyAreOn) {
  keep();
  // The effect has no end of its own, so only the destroyed render object can finish it.
  const Ref<SceneObject> source = effect(-1);
  const Ref<IFX> fx = add();
  bring(source);
  const Ref<SceneObject> object = fx->gameObject();
  destroyNow(&ro->object());
  EXPECT_FALSE(object);
  EXPECT_EQ(loads.released.size(), 1u);
  ro = CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", 1);
  const Ref<IFX> next = add();
  bring(source);
  // The pool must not hand out the object that died; the new play gets a live one.
  EXPECT_TRUE(next->gameObject());
}

TEST_F(ObjectEffects, StandInTheWorld) {
  auto addAt = [&](float speed) {
    const Ref<IFX> fx = effects->AddWorldAbsPosistionFXByPath("fx/world.prefab", 1, 2, 3, 0, 90, 0,
                                                              2, 0, speed, 7, 0, 0, 0, arrive, end);
    bring(effect<CWorldPositionFX>(-1));
    return fx;
  };
  // Glow reports no length here, yet the effects end, after 10 s divided by their speed: at 1
  // after 10 s, at 2 after 5 s, and at 0 not at all.
  const Ref<IFX> slow = addAt(1), fast = addAt(2), still = addAt(0);
  const Transform& place = slow->gameObject()->transform();
  EXPECT_EQ(place.position(), Vec3(1, 2, 3));
  EXPECT_NEAR(place.localEuler().y, 90, 0.01);
  EXPECT_EQ(place.localScale(), Vec3(2));
  EXPECT_EQ(slow->gameObject()->layer(), 7);
  // 5.5 s, past the end of the fast one only. The steps after it lead to 10.5 s, past the slow
  // one's.
  clock.step(0.5, 11);
  EXPECT_FALSE(fast->gameObject());
  EXPECT_TRUE(slow->gameObject());
  clock.step(0.5, 10);
  EXPECT_FALSE(slow->gameObject());
  EXPECT_TRUE(still->gameObject());
  // Effects that stand in the world end without calling the end callback.
  EXPECT_EQ(ended, 0);
}

// Particles may sit on the root of the template as well as below it.
TEST_F(ObjectEffects, HaveTheSizeThatWasAskedFor) {
  // A particle element scales its own object by the scale of the effect. On the root it meets the
  // size set by the manager, and the two must not add up to 3 * 3 = 9.
  auto withParticles = [](const Ref<SceneObject>& source) {
    source->add<ParticleSystem>();
    source->add<CParticleEffect>();
    return source;
  };
  SceneObject* widget = SceneObject::create("Widget");
  // Tried with and without a delay, for each of the four ways to add an effect.
  for (uint32_t delay : {0, 200}) {
    SCOPED_TRACE(delay);
    const Ref<IFX> world = effects->AddWorldAbsPosistionFXByPath(
        "fx/world.prefab", 0, 0, 0, 0, 0, 0, 3, delay, 1, 0, 0, 0, 0, {}, {});
    bring(withParticles(effect<CWorldPositionFX>(5)));
    const Ref<IFX> onObject = effects->AddGameObjectFXByPath("fx/glow.prefab", &ro->object(), "me",
                                                             0, 0, 0, 0, 3, delay, 1);
    bring(withParticles(effect(5)));
    const Ref<IFX> onModel =
        effects->AddObjectFXByPath("fx/glow.prefab", ro, delay, 3, 1, 0, {}, {});
    bring(withParticles(effect(5)));
    effects->AddUIFXByPath("fx/glow.prefab", widget, true, delay, 0, 1, 0, 3, 3, 3, false, true);
    bring(withParticles(SceneObject::createTemplate("Effect")));
    clock.step(0.1, 4);
    for (const Ref<IFX>& fx : {world, onObject, onModel}) {
      EXPECT_EQ(fx->gameObject()->transform().localScale(), Vec3(3));
    }
    EXPECT_EQ(widget->transform().child(0)->localScale(), Vec3(3));
    // Clears the widget, so that child(0) is the new effect in the next round.
    effects->ClearUIFX(widget);
    clock.step(0.1);
  }
}

TEST_F(ObjectEffects, KeepTheirPlaceOnAnObjectAfterADelay) {
  auto addOn = [&](SceneObject* target) {
    return effects->AddGameObjectFXByPath("fx/glow.prefab", target, "hall", 1, 2, 3, 9, 2, 200, 1);
  };
  const Ref<IFX> fx = addOn(&ro->object());
  bring(effect());
  clock.step(0.1, 3);
  const Transform& place = fx->gameObject()->transform();
  EXPECT_EQ(place.parent(), &ro->transform());
  EXPECT_EQ(place.localPosition(), Vec3(1, 2, 3));
  EXPECT_EQ(place.localScale(), Vec3(2));
  // The size of 2 is on the transform alone. The effect's own scale stays 1, so elements aren't
  // enlarged a second time.
  EXPECT_EQ(fx->gameObject()->get<CObjectFX>()->m_Scale, 1);

  SceneObject* target = SceneObject::create();
  const Ref<IFX> late = addOn(target);
  // The target dies before the template comes. The handle stays empty and the asset is given back
  // under the owner named in the call, "hall".
  destroyNow(target);
  bring(effect());
  EXPECT_FALSE(late->gameObject());
  EXPECT_THAT(loads.released, ElementsAre("fx/glow.prefab of hall"));
}

TEST_F(ObjectEffects, HideTheirParts) {
  const Ref<SceneObject> source = effect();
  for (const char* part : {"A", "B", "C"}) SceneObject::create(part, &source->transform());
  const Ref<IFX> fx = add();
  // The template isn't there yet, so these wishes have to be kept until it comes. For "B" the last
  // one wins. The one for "C" has false as its last argument, isn't kept and has no effect.
  effects->ChangeIFxChildActive(fx, "A", false, true);
  effects->ChangeIFxChildActive(fx, "B", false, true);
  effects->ChangeIFxChildActive(fx, "B", true, true);
  effects->ChangeIFxChildActive(fx, "C", false, false);
  bring(source);
  auto shows = [&](int part) {
    return fx->gameObject()->transform().child(part)->object().activeSelf();
  };
  EXPECT_FALSE(shows(0));
  EXPECT_TRUE(shows(1));
  EXPECT_TRUE(shows(2));
}

TEST_F(ObjectEffects, LeaveNothingForTheNextPlay) {
  keep();
  const Ref<SceneObject> source = effect();
  SceneObject::create("A", &source->transform())->setLayer(5);
  const Ref<IFX> fx = effects->AddObjectFXByPath("fx/glow.prefab", ro, 0, 1, 1, 7, {}, {});
  bring(source);
  const Ref<SceneObject> object = fx->gameObject();
  SceneObject& part = object->transform().child(0)->object();
  // Two traces of this play: the part is switched off, and the layer 7 from the call has reached
  // it in place of its own 5. Both have to be undone before the object is used again.
  effects->ChangeIFxChildActive(fx, "A", false, true);
  EXPECT_EQ(part.layer(), 7);
  fx->Destroy();
  const Ref<IFX> next = effects->AddGameObjectFXByPath("fx/glow.prefab", &ro->object(),
                                                       "CEffectMgr", 0, 0, 0, 0, 1, 0, 1);
  bring(source);
  // Added in another way, but with the same path and owner, so it gets the same object from the
  // pool.
  ASSERT_EQ(next->gameObject(), object);
  EXPECT_TRUE(part.activeSelf());
  EXPECT_EQ(part.layer(), 5);
}

TEST_F(ObjectEffects, BelongToTheScripts) {
  LuaHostManager::m_LuaEnv->setGlobal("ro", ro);
  // Visible is set while the load is still open and has to be remembered until the object arrives.
  // The hotfix at the end puts a script function in place of a method, and calls from the script
  // must reach it.
  LuaHostManager::DoLuaScript(R"(
      effects = Kvrn.Engine.CEffectMgr.Inst
      fx = effects:AddObjectFXByPath("fx/glow.prefab", ro, 0, 1, 1, -1,
          function(object) arrived = object.name end, function() ended = true end)
      fx.Visible = false
      assert(fx:GetFxId() == 1 and ro:IsFXExists(1) and fx.gameObject == nil)
      hotfix(Kvrn.Engine.CFX, "GetEndFxId", function() return 5 end)
      assert(fx:GetEndFxId() == 5))");
  bring(effect());
  auto global = [](const char* name) { return LuaHostManager::m_LuaEnv->global(name); };
  EXPECT_EQ(global("arrived"), Value("Effect(Clone)"));
  LuaHostManager::DoLuaScript("assert(not fx.gameObject.activeSelf)");
  // 1.1 s pass the length of 1 s: an invisible effect runs out too and calls the script's end
  // function.
  clock.step(0.1, 11);
  EXPECT_EQ(global("ended"), Value(true));
  // With this flag set, no handle is returned. It belongs to the shared manager, so it is cleared
  // again.
  effects->DisableAllFX = true;
  EXPECT_FALSE(add());
  effects->DisableAllFX = false;
}

}  // namespace
}  // namespace kvrn
