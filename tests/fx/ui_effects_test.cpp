// Effects inside the UI.
#include "core/defines.h"
#include "effects_fixture.h"
#include "engine/animation/state_machine.h"
#include "engine/render/renderer.h"
#include "fx/parts/effect_events.h"
#include "fx/ui_fx.h"
#include "resources/resource_exceptions.h"

namespace kvrn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Adds effects to a widget through the manager and follows them by the counts of their callbacks
// and the list of released loads. A load stays open until a test calls bring() or fail(), so the
// test decides how late an effect comes.
struct UiEffects : EffectStage {
  Ref<SceneObject> widget = SceneObject::create("Widget");

  // Without a duration there is no EffectFxEvent, so the effect has no length of its own.
  static Ref<SceneObject> effect(float duration = 0) {
    Ref<SceneObject> source = SceneObject::createTemplate("Effect");
    source->add<Glow>();
    if (duration > 0) source->add<EffectFxEvent>()->duration = duration;
    return source;
  }
  // With an end callback.
  Ref<IFX> add(uint32_t delay = 0, uint32_t duration = 0, bool inactive = false) {
    // The end callback is passed each time, so ended also reveals an end that should have been
    // silent.
    return effects->AddUIFXByPathWithCallBack_EndPlayCb(
        "fx/glow.prefab", widget, true, delay, duration, 1, -1, 1, 1, 1, inactive, arrive, end);
  }
  // Can be used as soon as add() has returned, even before the effect's object is there.
  CUIFx& ui(const Ref<IFX>& fx) { return *cast<CUIFx>(cast<CFX>(fx.get())->m_FX.get()); }
  // Effects hang directly below the widget; null means that there is none at this index.
  SceneObject* shown(int index = 0) {
    Transform& place = widget->transform();
    return index < place.childCount() ? &place.child(index)->object() : nullptr;
  }
};

TEST_F(UiEffects, CountTheirTimeOnceTheyAreThere) {
  const Ref<IFX> fx = add(0, 1000);
  EXPECT_EQ(fx->gameObject(), widget);
  // The wait for the load counts towards the duration: 0.5 + 0.4 = 0.9 seconds are short of the
  // 1000 milliseconds, and 0.2 more are past them.
  clock.step(0.1, 5);
  bring(effect());
  EXPECT_EQ(arrived, 1);
  EXPECT_EQ(shown()->layer(), LayerDefine::UIFX);
  EXPECT_EQ(shown()->transform().localPosition(), Vec3(0, 0, 1));
  EXPECT_EQ(shown()->get<Glow>()->applied, 1);
  clock.step(0.1, 4);
  EXPECT_EQ(ended, 0);
  clock.step(0.1, 2);
  EXPECT_EQ(ended, 1);
  // The object and the component on the widget both go at the end, and the load is released once.
  EXPECT_FALSE(shown());
  EXPECT_FALSE(widget->get<CUIFx>());
  EXPECT_THAT(loads.released, ElementsAre("fx/glow.prefab of Widget (CUIFx)"));

  // Too late for its time to come: it ends at once, and tells.
  add(0, 100);
  clock.step(0.1, 5);
  bring(effect());
  EXPECT_EQ(ended, 2);
}

TEST_F(UiEffects, KnowTheirOwnLength) {
  // This one belongs to the widget and must not be taken for the effect's: 0.5 seconds count, not
  // 9.
  auto other = widget->add<EffectFxEvent>();
  other->duration = 9;
  add();
  bring(effect(0.5f));
  clock.step(0.1, 6);
  EXPECT_EQ(ended, 1);
  other->duration = 0;
  add();
  bring(effect());
  clock.step(10, 5);
  EXPECT_TRUE(shown()) << "nobody says how long";
  effects->ClearUIFX(widget);
  // Clearing again changes nothing: there is one release for each effect, and clearing doesn't
  // call the end callback.
  effects->ClearUIFX(widget);
  clock.step(0.1);
  EXPECT_FALSE(shown());
  EXPECT_EQ(loads.released.size(), 2u);
  EXPECT_EQ(ended, 1);
}

// The ways to add one differ in whether they ask the switch, and in what they say of unknown paths.
TEST_F(UiEffects, CanBeAddedInManyWays) {
  CEffectMgr& m = *effects;
  const std::function<Ref<IFX>(const char*)> byPath[] = {
      [&](auto p) { return m.AddUIFXByPath(p, widget, 1, 0, 0, 1, -1, 1, 1, 1, 0, 1); },
      [&](auto p) { return m.AddUIFXByPath2(p, widget, 0, 0, -1); },
      [&](auto p) { return m.AddUIFXByPath_EndPlayCb(p, widget, 1, 0, 1, -1, 1, 1, 1, 0, 1, end); },
      [&](auto p) {
        return m.AddUIFXByPathWithCallBack(p, widget, 1, 0, 0, 1, -1, 1, 1, 1, 0, arrive);
      },
      [&](auto p) {
        return m.AddUIFXByPathWithCallBack_EndPlayCb(p, widget, 1, 0, 0, 1, -1, 1, 1, 1, 0, arrive,
                                                     end);
      },
  };
  for (int way = 0; way < 5; ++way) {
    SCOPED_TRACE(way);
    EXPECT_FALSE(byPath[way]("fx/none.prefab"));
    // The two ways with an arrival callback report an unknown path, while the first three just
    // return null.
    if (way >= 3) log.expect("can't find fx prefab:fx/none.prefab");
    GlobalSwitchManager::TURN_ON_MODULE_FX_LOAD_SWITCHER = false;
    // With the switch off, AddUIFXByPath2 is the one way that still adds.
    EXPECT_EQ(byPath[way]("fx/glow.prefab") != nullptr, way == 1);
    GlobalSwitchManager::TURN_ON_MODULE_FX_LOAD_SWITCHER = true;
    effects->ClearUIFX(widget);
    EXPECT_TRUE(byPath[way]("fx/glow.prefab"));
  }
  // Goes further than the switch: it stops even the way that passes the switch by.
  effects->DisableAllFX = true;
  EXPECT_FALSE(byPath[1]("fx/glow.prefab"));
  effects->DisableAllFX = false;
}

TEST_F(UiEffects, TakeRequestsBeforeTheyAreThere) {
  const Ref<IFX> fx = add();
  // No object exists yet, so these calls must be kept and applied on arrival. Of two requests for
  // the same thing the later counts: _A becomes 2, and the effect is visible.
  ui(fx).SetShaderFloatParam("_A", 1, false);
  ui(fx).SetShaderFloatParam("_A", 2, true);
  ui(fx).SetPositionParam(NAN, 5, NAN);
  ui(fx).SetRectPosParam({30, 40}, {7, 8});
  ui(fx).PauseAnimator(true);
  ui(fx).SetVisible(false);
  ui(fx).SetVisible(true);
  Ref<SceneObject> source = effect();
  source->add<StateMachine>();
  source->add<MeshRenderer>()->setMaterial(make<Material>());
  SceneObject::create("Part", &source->transform())
      ->add<MeshRenderer>()
      ->setMaterial(make<Material>());
  bring(source);
  EXPECT_TRUE(shown()->isActive());
  EXPECT_FALSE(shown()->get<StateMachine>()->enabled());
  EXPECT_EQ(shown()->transform().rect()->sizeDelta(), Vec2(30, 40));
  EXPECT_EQ(shown()->transform().rect()->anchoredPosition(), Vec2(7, 8));
  for (auto* renderer : shown()->getAllBelow<MeshRenderer>()) {
    EXPECT_EQ(renderer->sharedMaterial()->number("_A"), 2);
  }
  ui(fx).SetVisible(false);
  EXPECT_FALSE(ui(fx).IsVisible());
}

// The window of a widget may be hidden when its effect arrives, and so may the effect itself.
TEST_F(UiEffects, BeginOnceTheyAreSeen) {
  const Ref<SceneObject> source = effect();
  source->add<StateMachine>();
  // The first way begins with a hidden widget, the others with a hidden effect in a visible one.
  // The last turns the effect's object on directly, without a call to the CUIFx.
  const std::function<void(CUIFx&)> ways[] = {
      [&](CUIFx&) { widget->setActive(true); },
      [](CUIFx& fx) { fx.SetVisible(true); },
      [&](CUIFx&) { shown()->setActive(true); },
  };
  for (size_t way = 0; way < std::size(ways); ++way) {
    SCOPED_TRACE(way);
    widget = SceneObject::create("Widget");
    widget->setActive(way > 0);
    const Ref<IFX> fx = add(0, 0, way > 0);
    ui(fx).PauseAnimator(true);
    bring(source);
    // The effect has arrived, but isn't applied while it can't be seen.
    EXPECT_EQ(shown()->get<Glow>()->applied, 0);
    ways[way](ui(fx));
    EXPECT_EQ(shown()->get<Glow>()->applied, 1);
    EXPECT_FALSE(shown()->get<StateMachine>()->enabled());

    widget->setActive(false);
    // Resumed while hidden; this has to take hold once the widget is back, without applying the
    // effect a second time.
    ui(fx).PauseAnimator(false);
    widget->setActive(true);
    EXPECT_EQ(shown()->get<Glow>()->applied, 1) << "the same play goes on";
    EXPECT_TRUE(shown()->get<StateMachine>()->enabled());
  }
}

TEST_F(UiEffects, GoWithWidgetsThatWereNeverShown) {
  // Once with the load still open and once after it has come. Either way it is released exactly
  // once.
  for (bool isThere : {false, true}) {
    widget = SceneObject::create("Window");
    widget->setActive(false);
    const Ref<IFX> fx = add();
    if (isThere) bring(effect());
    destroy(widget);
    clock.step(0.1);
    // The exchange empties the list, so the second pass counts from nothing.
    EXPECT_THAT(std::exchange(loads.released, {}), ElementsAre("fx/glow.prefab of Window (CUIFx)"));
    loads.all.clear();
  }
}

TEST_F(UiEffects, LeaveNothingForTheNextPlay) {
  EffectPoolManager::Instance()->AddPoolSet("fx/glow.prefab");
  const Ref<Material> material = make<Material>();
  Ref<SceneObject> source = effect();
  source->add<StateMachine>();
  source->add<MeshRenderer>()->setMaterial(material);
  Ref<IFX> fx = add();
  bring(source);
  const Ref<SceneObject> object = shown();
  ui(fx).SetShaderFloatParam("_A", 1, false);
  ui(fx).OnRenderQueueChanged(3000, 5);
  ui(fx).SetRectPosParam({30, 40}, {7, 8});
  ui(fx).PauseAnimator(true);
  ui(fx).SetVisible(false);
  fx->Destroy();
  fx = add();
  bring(source);
  // The checks below have a meaning only if the pool gave back the same object.
  ASSERT_EQ(shown(), object);
  EXPECT_TRUE(object->isActive());
  EXPECT_TRUE(object->get<StateMachine>()->enabled());
  // Must be the material of the source itself, not one that carries _A or the changed render
  // queue.
  EXPECT_EQ(object->get<MeshRenderer>()->sharedMaterial(), material);
  // The source has no rect; it came with SetRectPosParam and has to go again.
  EXPECT_FALSE(object->transform().rect());
  EXPECT_EQ(object->transform().localPosition(), Vec3(0, 0, 1));
}

TEST_F(UiEffects, StayHiddenAndEndSilentlyWhenTheyWereAskedTo) {
  add(0, 1000, true);
  bring(effect());
  EXPECT_FALSE(shown()->isActive());
  // At 1.1 seconds its time of one second is over, so it is removed, but without a call to the end
  // callback.
  clock.step(0.1, 11);
  EXPECT_FALSE(shown());
  EXPECT_EQ(ended, 0);
}

TEST_F(UiEffects, GiveUpWhatIsStillToCome) {
  const Ref<IFX> fx = add(0, 1000);
  fx->Destroy();
  fx->Destroy();
  EXPECT_THAT(loads.released, ElementsAre("fx/glow.prefab of Widget (CUIFx)"));
  // The load can still be refused after the effect was given up. That is logged, but it is no end
  // to tell of.
  loads.all.front().promise->Reject(ResourceCancelException("cancelled"));
  log.expect("cancelled");
  clock.step(0.1, 20);
  EXPECT_EQ(ended, 0);
}

TEST_F(UiEffects, TellTheirEndWhenTheyCantBeLoaded) {
  add();
  fail();
  log.expect("no such effect");
  // A failed load counts as an end and is told at once, while the component leaves the widget by
  // the next step.
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(loads.released.size(), 1u);
  clock.step(0.1);
  EXPECT_FALSE(widget->get<CUIFx>());
}

TEST_F(UiEffects, ShowTheLastOneThatWasLoaded) {
  auto* ui = widget->add<CUIFx>();
  // Both requests go to one component, where the later replaces the earlier: a isn't shown
  // although it arrives first.
  ui->LoadFx("a", 3, 1, 1, 1, false, false);
  ui->LoadFx("b", 3, 2, 2, 2, false, false);
  const Ref<SceneObject> a = effect(), b = effect(), c = effect();
  bring(a);
  EXPECT_FALSE(shown()) << "nobody wants it any more";
  bring(b);
  EXPECT_EQ(shown()->transform().localScale(), Vec3(2));
  // This path is the one already shown, so scale and layer change without another load.
  ui->LoadFxWithCallback("b", 4, 3, 3, 3, false, arrive);
  EXPECT_EQ(shown()->transform().localScale(), Vec3(3));
  EXPECT_EQ(shown()->layer(), 4);
  EXPECT_THAT(loads.all, IsEmpty());

  const Ref<SceneObject> old = shown();
  // Another path replaces the object. After the next step the old one is destroyed, and a and b
  // have both been released.
  ui->LoadFxWithRotate("c", {0, 0, 90}, arrive);
  bring(c);
  clock.step(0.1);
  EXPECT_FALSE(old);
  ASSERT_TRUE(shown());
  EXPECT_EQ(shown()->get<Glow>()->applied, 1);
  EXPECT_NEAR(shown()->transform().localEuler().z, 90, 0.01);
  EXPECT_EQ(loads.released.size(), 2u);
}

TEST_F(UiEffects, LeaveTheirNeighboursAlone) {
  add();
  bring(effect());
  const Ref<IFX> second = add();
  bring(effect());
  EXPECT_EQ(shown(0)->get<Glow>()->applied, 1);
  // Both effects hang on one widget, and ending the second must not unload the first.
  second->Destroy();
  EXPECT_EQ(shown(0)->get<Glow>()->unloaded, 0);
}

TEST_F(UiEffects, SurviveWhatTheirListenersDo) {
  EffectPoolManager::Instance()->AddPoolSet("fx/glow.prefab");
  // A length of 0.1 seconds lets the effect end within the ten steps below, so the last moment can
  // come too.
  const Ref<SceneObject> source = effect(0.1f);
  Ref<IFX> fx;
  // Deeds that a listener may do in the middle of a play, each tried as the effect is applied, as
  // it arrives and as it ends.
  const std::function<void()> deeds[] = {
      [&] { fx->Destroy(); },
      [&] { effects->ClearUIFX(widget); },
      [&] { destroyNow(shown()); },
      [&] { destroyNow(widget); },
      [&] { throw std::runtime_error("a mistake"); },
      [&] {
        // Replaces the effect from within its own callback, while the play that called it is still
        // on the stack.
        fx->Destroy();
        add();
        bring(source);
      },
  };
  for (size_t deed = 0; deed < std::size(deeds); ++deed) {
    for (int moment : {0, 1, 2}) {
      SCOPED_TRACE(testing::Message() << "deed " << deed << " at " << moment);
      widget = SceneObject::create("Widget");
      if (moment == 0) Glow::onApply = deeds[deed];
      fx = effects->AddUIFXByPathWithCallBack_EndPlayCb(
          "fx/glow.prefab", widget, true, 0, 0, 1, -1, 1, 1, 1, false,
          [&, moment](SceneObject*) {
            if (moment == 1) deeds[deed]();
          },
          [&, moment] {
            if (moment == 2) deeds[deed]();
          });
      bring(source);
      clock.step(0.1, 10);
      // Deed 2 destroys just the effect's object, so its component may stay on the widget; after
      // the others it has to be gone.
      EXPECT_FALSE(widget && widget->get<CUIFx>() && deed != 2);
      EXPECT_FALSE(widget && shown());
      log.take();
      // The widget may be destroyed by now, as after deed 3, and the manager has to bear that.
      effects->ClearUIFX(widget);
    }
  }
}

}  // namespace
}  // namespace kvrn
