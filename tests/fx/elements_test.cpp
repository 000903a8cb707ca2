// What effects are made of.
#include "core/engine_setting.h"
#include "core/performance_mgr.h"
#include "effects_fixture.h"
#include "engine/animation/state_machine.h"
#include "engine/render/effect_renderers.h"
#include "fx/particle_effect.h"
#include "fx/parts/effect_events.h"
#include "fx/scene/main_camera.h"
#include "fx/ui_fx.h"
#include "media/sound/new_sound_manager.h"

namespace kvrn {
namespace {

using enum EParticleQuality;

// An element on an object of its own, and the effect that it belongs to.
struct Elements : EffectStage {
  SceneObject* part = SceneObject::create("Part");
  CObjectFX* fx = SceneObject::create("Effect")->add<CObjectFX>();
  // The quality is static, so it is set back for the tests that follow.
  ~Elements() override { CParticleEffect::setParticleQuality(Good); }
};

TEST_F(Elements, ThinParticlesOutByTheirQuality) {
  // Each pair holds a rate and what is left of it. The higher the rate, the smaller the share: at
  // Normal 10 leaves 6, but 100 leaves 14 and 200 only 18.
  const struct {
    EParticleQuality quality;
    std::vector<std::pair<float, float>> rates;
  } rows[] = {
      {Good, {{1, 1}, {100, 100}, {200, 200}}},
      {Normal, {{2, 2}, {5, 3.5f}, {10, 6}, {20, 9}, {50, 12}, {100, 14}, {200, 18}}},
      {Bad, {{1, 1}, {2, 1.15f}, {10, 2.35f}, {20, 3.05f}, {50, 4.04f}, {100, 4.54f}}},
  };
  for (auto& [quality, rates] : rows) {
    CParticleEffect::setParticleQuality(quality);
    for (auto& [rate, left] : rates) {
      EXPECT_NEAR(CParticleEffect::GetEmissionRate(rate), left, 1e-4) << rate;
    }
  }
}

TEST_F(Elements, GetFewerParticlesOnSlowDevices) {
  using enum EnumFPSLevel;
  EnumFPSLevel& level = CPerformanceMgr::Inst().FPSLevel;
  // With a threshold of 150 even the lowest level changes nothing here. With 0, LOW takes the
  // quality down by one step and VERY_LOW takes Good down by two.
  const struct {
    int threshold;
    EnumFPSLevel level;
    EParticleQuality wanted, gets;
  } rows[] = {
      {150, VERY_LOW, Good, Good}, {0, NORMAL, Good, Good},     {0, LOW, Good, Normal},
      {0, VERY_LOW, Good, Bad},    {0, NORMAL, Normal, Normal}, {0, LOW, Normal, Bad},
  };
  for (auto& row : rows) {
    level = row.level;
    CParticleEffect::setParticleEffectShrinkThreshold(row.threshold);
    CParticleEffect::setParticleQuality(row.wanted);
    EXPECT_EQ(CParticleEffect::ParticleQuality(), row.gets);
  }
  // The last row asked for Normal and got Bad. Once the level is back, Normal returns without
  // being set again, so the wish is kept apart from what is in force.
  level = NORMAL;
  CParticleEffect::OnFPSLevelChanged();
  EXPECT_EQ(CParticleEffect::ParticleQuality(), Normal) << "what was wanted last";
  CParticleEffect::setParticleEffectShrinkThreshold(150);
}

TEST_F(Elements, SetParticleSystemsUpAndBack) {
  auto* system = part->add<ParticleSystem>();
  system->rateOverTime = 100;
  system->simulationSpeed = 2;
  system->bursts = std::vector<ParticleBurst>(5, {0, 10, 50});
  auto* element = part->add<CParticleEffect>();
  element->ChangeStartRotaion = true;
  fx->m_PlaySpeed = 3;
  fx->m_Scale = 2;
  fx->transform().setLocalEuler({0, 90, 0});
  CParticleEffect::setParticleQuality(Normal);
  element->Apply(fx);
  // Applying twice must not multiply twice: the speed is 2 * 3 = 6 and not 18, and the element
  // counts as one active effect.
  element->Apply(fx);
  EXPECT_EQ(CParticleEffect::s_ActiveParticleEffectCount, 1);
  EXPECT_EQ(part->transform().localScale(), Vec3(2));
  EXPECT_EQ(system->simulationSpeed, 6);
  EXPECT_NEAR(system->rotation.multiplier(), 90, 0.01);
  EXPECT_NEAR(system->rateOverTime.multiplier(), 14, 1e-4);
  ASSERT_EQ(system->bursts.size(), 5u);
  // Bursts are thinned out like rates: at Normal 10 becomes 6 and 50 becomes 12.
  EXPECT_EQ(system->bursts[4].minCount, 6);
  EXPECT_EQ(system->bursts[4].maxCount, 12);
  element->Unload();
  EXPECT_EQ(system->simulationSpeed, 2);
  EXPECT_EQ(CParticleEffect::s_ActiveParticleEffectCount, 0);
  // Destroyed while applied, without Unload(): the static count still has to go down, or it would
  // stay too high for good.
  element->Apply(fx);
  destroyNow(part);
  EXPECT_EQ(CParticleEffect::s_ActiveParticleEffectCount, 0);

  // The same for an element whose object has not been active at any time, because its parent was
  // off when it was made.
  fx->object().setActive(false);
  SceneObject* hidden = SceneObject::create("Hidden", &fx->transform());
  hidden->add<CParticleEffect>()->Apply(fx);
  destroyNow(hidden);
  EXPECT_EQ(CParticleEffect::s_ActiveParticleEffectCount, 0);
}

TEST_F(Elements, LeaveNoTrailFromTheirLastPlace) {
  auto* trail = part->add<TrailRenderer>();
  trail->setTime(3);
  auto* element = part->add<CTrailEffect>();
  fx->m_Scale = 2;
  element->Apply(fx);
  EXPECT_EQ(trail->startWidth, 2);
  // With a time of 0 the trail can't draw a line from where the object was last. Its own 3 s come
  // back with the next frame.
  EXPECT_EQ(trail->time(), 0);
  clock.step(0.1);
  EXPECT_EQ(trail->time(), 3);
  // Unloaded before that frame comes. The time must still end at 3 and not at the 0 it had in
  // between.
  element->Apply(fx);
  element->Unload();
  EXPECT_EQ(trail->startWidth, 1);
  EXPECT_FALSE(trail->enabled());
  EXPECT_EQ(trail->time(), 3);
}

TEST_F(Elements, RunModelsAtTheSpeedOfTheEffect) {
  auto graph = make<StateGraph>();
  auto clip = make<Clip>();
  clip->setLength(4);
  graph->layers = {{.states = {{.name = "Born", .clip = clip}}}};
  auto* machine = part->add<StateMachine>();
  machine->setGraph(graph);
  machine->speed = 2;
  auto* element = part->add<CModelEffect>();
  EXPECT_EQ(element->Duration(), 4);
  fx->m_PlaySpeed = 2;
  // Moves the model on, so that the 0 below shows that Apply() starts it from the beginning.
  machine->update(1);
  element->Apply(fx);
  EXPECT_EQ(machine->state().normalizedTime, 0);
  EXPECT_EQ(machine->speed, 4);
  // The clip's 4 s divided by the effect's speed of 2. The machine's own speed isn't taken into
  // account: before Apply() it was 2 already, and the answer was 4.
  EXPECT_EQ(element->Duration(), 2);
  element->Unload();
  EXPECT_EQ(machine->speed, 2);
  clip->wrapMode = WrapMode::Loop;
  EXPECT_EQ(element->Duration(), -1);
}

TEST_F(Elements, SoundOnlyNearTheCamera) {
  std::vector<int32_t> stopped;
  int32_t sounds = 0;
  if (!NewSoundManager::Inst) main->add<NewSoundManager>();
  LuaNotifyHandler& hub = *LuaNotifyHandler::m_notifyCallback;
  hub.NewSoundManager_PlaySound = [&](const std::string&) { return ++sounds; };
  hub.NewSoundManager_StopSound = [&](int32_t sound) { stopped.push_back(sound); };
  auto* element = part->add<CSoundEffect>();
  element->m_Sound = "bang";
  auto* world = SceneObject::create()->add<CWorldPositionFX>();
  auto* ui = SceneObject::create()->add<CUIFx>();
  // Tells by the counter whether Apply() asked for a sound. Sounds are numbered from 1 in the
  // order in which they start.
  auto plays = [&](CBaseFX* effect) {
    effect->transform().setPosition({5, 100, 3});
    const int32_t before = sounds;
    element->Apply(effect);
    return sounds > before;
  };
  EXPECT_TRUE(plays(ui));
  EXPECT_FALSE(plays(world)) << "there is no camera";
  SceneObject* camera = SceneObject::create("Camera");
  camera->add<Camera>();
  camera->add<CMainCamera>();
  EXPECT_TRUE(plays(world));
  // An object effect without a render object stays silent at the very place where the world effect
  // was heard.
  EXPECT_FALSE(plays(fx));

  // Number 2 is the world effect's sound, the last one started. The second call finds nothing left
  // to stop.
  element->Unload();
  element->Unload();
  EXPECT_THAT(stopped, testing::ElementsAre(2)) << "the one before belongs to nobody any more";
  // At the end of an effect, a sound that ends by itself may do so.
  plays(ui);
  // Sound 3 doesn't loop and is left to run out. Sound 4 loops and would go on without end, so
  // end() has to stop it.
  element->end();
  element->m_Loop = true;
  plays(ui);
  element->end();
  EXPECT_THAT(stopped, testing::ElementsAre(2, 4));
}

TEST_F(Elements, TellHowLongParticlesAreSeen) {
  auto* system = part->add<ParticleSystem>();
  system->startDelay = 0.5f;
  system->lifetime.kind = ParticleValue::Kind::Curve;
  system->lifetime.upperCurve = Curve({{0, 1}, {1, 2}});
  system->rateOverTime = 10;
  // The delay of 0.5 s, the longest lifetime of 2 s from the curve, and 5 s during which the
  // system emits. With a single burst at 0 those 5 s drop out and 2.5 s remain; with neither rate
  // nor bursts nothing is seen.
  EXPECT_EQ(ParticleSystemMgr::GetDuration(part), 7.5f);
  system->rateOverTime = 0;
  EXPECT_EQ(ParticleSystemMgr::GetDuration(part), 0);
  system->bursts = {{0, 10, 10}};
  EXPECT_EQ(ParticleSystemMgr::GetDuration(part), 2.5f);
  // A length given by this component takes the place of the computed 2.5 s.
  part->add<EffectFxEvent>()->duration = 9;
  EXPECT_EQ(ParticleSystemMgr::GetDuration(part), 9);
}

}  // namespace
}  // namespace kvrn
