/*
 * Drives three components that sit beside a ParticleSystem: one reports particles that reach
 * target colliders, one gathers particles in a point, one clips them to a rectangle. Each test
 * adds its component to the fixture's object, moves time on with the clock and then reads the
 * system, the material or a callback counter.
 */
#include "fx/parts/particle_parts.h"

#include <gmock/gmock.h>

#include "engine/render/effect_renderers.h"
#include "engine/script/script_env.h"
#include "engine/widgets/scroll_view.h"
#include "support/captured_log.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct ParticlePartsTest : testing::Test {
  CapturedLog log;
  TestClock clock;
  SceneObject* object = SceneObject::create("Sparks");
  ParticleSystem* system = object->add<ParticleSystem>();

  ParticlePartsTest() {
    // With neither emission over time nor speed, particles stay where a test puts them, and a
    // lifetime of 100 outlasts every step taken here.
    system->rateOverTime = 0;
    system->speed = 0;
    system->lifetime = 100;
  }
};

TEST_F(ParticlePartsTest, TellWhenTheyReachATarget) {
  auto* notify = object->add<ParticleCollisionNotify>();
  EXPECT_FALSE(system->isPlaying());
  auto* target = SceneObject::create("Target");
  target->add<BoxCollider>();
  auto env = make<ScriptEnv>();
  env->setGlobal("notify", notify);
  env->setGlobal("target", target);
  env->run("count = 0; notify:Motor_StartPlay(50, 3, {target}, function() count = count + 1 end)",
           "test");
  EXPECT_EQ(notify->GetDuration(), 3);
  auto count = [&] { return valueTo<int>(env->run("return count", "test")[0]); };
  EXPECT_EQ(count(), 0);
  clock.step(0.1, 3);
  EXPECT_GT(count(), 0);  // they begin in the target

  system->stop();
  system->clear();
  int calls = 0;
  // A duration of -1 leaves the earlier 3 in force, while the empty list does replace the old
  // targets.
  notify->StartPlay(0, -1, {}, [&] { ++calls; });
  EXPECT_EQ(notify->GetDuration(), 3);
  EXPECT_TRUE(system->triggerColliders.empty());
  system->raiseTrigger(ParticleTrigger::Exit, {{}});
  EXPECT_EQ(calls, 1);  // since one has entered before
}

TEST_F(ParticlePartsTest, GatherInOnePoint) {
  auto* converge = object->add<ParticleConverge>();
  converge->m_FlyDuration = {0.5f, 1};
  object->transform().setPosition({1, 0, 0});
  std::vector<Particle> particles(3);
  for (auto& particle : particles) particle.lifetime = 100;
  particles[1].position = {0, -3, 0};  // straight below the target
  int ends = 0;
  system->setParticles(particles);
  // The target is in world space and particles are in the system's: with the object at x = 1, {1,
  // 4, 0} becomes {0, 4, 0}. The callback starts another run from inside the end of the first,
  // which must not lose either end.
  converge->StartConverge({1, 4, 0}, [&] {
    if (++ends == 1) converge->StartConverge({0, 0, 0}, [&] { ++ends; });
  });
  // Nine steps make 0.45 seconds, less than the shorter flight of 0.5, so the particles are still
  // on their way.
  for (int i = 0; i < 9; ++i) {
    clock.step(0.05);
    for (const auto& particle : system->particles())
      EXPECT_TRUE(std::isfinite(particle.position.x));
  }
  EXPECT_NE(system->particles().at(1).position.x, 0);  // aside
  while (ends == 0 && !system->particles().empty()) {
    // A copy from before each step keeps the last positions in flight for the check after the end.
    particles = system->particles();
    clock.step(0.01);
  }
  for (const auto& particle : particles) {
    EXPECT_LT(glm::distance(particle.position, {0, 4, 0}), 0.5f) << toText(particle.position);
  }
  clock.step(0.1, 2);
  EXPECT_EQ(ends, 2);
}

TEST_F(ParticlePartsTest, AreClippedToTheView) {
  auto* view = SceneObject::create("View");
  RectTransform& rect = view->transform().makeRect();
  rect.setSize({10, 6});
  auto* scroll = view->add<ScrollView>();
  object->transform().setParent(&view->transform());
  auto* renderer = object->getOrAdd<ParticleRenderer>();
  renderer->setMaterial(make<Material>());
  auto* clip = object->add<ParticleMask>();
  clip->mask = view->add<ClipRect>();
  clock.step(0.1);
  EXPECT_EQ(renderer->ownMaterial()->vector("_ClipRect"), Vec4(-5, -3, 5, 3));
  EXPECT_EQ(renderer->ownMaterial()->number("_UseClipRect"), 1);
  rect.setPosition({1, 0, 0});
  // The event refreshes the rectangle without a step: -5 and 5 move by 1 to -4 and 6.
  scroll->changed->raise({0, 0});
  EXPECT_EQ(renderer->ownMaterial()->vector("_ClipRect"), Vec4(-4, -3, 6, 3));
  // The scroll view outlives the mask, so raising its event must no longer reach the destroyed
  // component.
  destroy(clip);
  clock.step(0.1);
  scroll->changed->raise({0, 0});
}

}  // namespace
}  // namespace kvrn
