/*
 * Steps the frame loop by fixed times and checks what particle systems and a trail hold
 * afterwards. addSystem hands out a stopped system without rate, speed or looping, so that the
 * particles counted come from what the test itself sets. Counter sits on the same object as a
 * system and adds up the particles of its trigger messages. The clock is shared, so the test that
 * stops it sets its time scale back to 1.
 */
#include "engine/render/particle_system.h"

#include <gtest/gtest.h>

#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/effect_renderers.h"
#include "support/captured_log.h"

namespace engine {
namespace {

// Nothing flies until it is told to.
ParticleSystem* addSystem(Transform* parent = nullptr) {
  auto* system = SceneObject::create("sparks", parent)->add<ParticleSystem>();
  system->stop();
  system->rateOverTime = 0;
  system->speed = 0;
  system->lifetime = 1.5f;
  system->loops = false;
  // Has to come after stop: a system that is playing warns and keeps the duration it has, as a
  // test below shows.
  system->setDuration(2);
  return system;
}

TEST(ParticleSystem, EmitsByTimeWayAndBursts) {
  auto* system = addSystem();
  // The last burst lies beyond the duration of 2, so its 50 particles must not come.
  system->bursts = {{0, 3, 3}, {1.05f, 2, 2}, {3, 50, 50}};
  system->startDelay = 0.2f;
  system->play();
  auto countAfter = [&](int frames) {
    for (int i = 0; i < frames; ++i) FrameLoop::step(0.1);
    return system->particles().size();
  };
  EXPECT_EQ(countAfter(2), 0);  // the delay
  EXPECT_EQ(countAfter(1), 3);
  EXPECT_EQ(countAfter(10), 5);
  system->rateOverTime = 10;
  // Two frames of 0.1 s at 10 a second add 2 to the 5.
  EXPECT_EQ(countAfter(2), 7);
  system->rateOverTime = 0;
  system->rateOverDistance = 2;
  system->transform().move({3, 0, 0});
  // Three units of way at 2 particles a unit: 7 + 6 = 13.
  EXPECT_EQ(countAfter(1), 13);
  system->maxParticles = 14;
  // 13 + 5 would be 18, but maxParticles cuts it to 14.
  system->emit(5);
  EXPECT_EQ(system->particles().size(), 14);
  // Beyond the duration nothing new comes, and it ends with the last particle.
  EXPECT_TRUE(system->isPlaying());
  // Without the delay 1.4 s have passed. The youngest particles live 1.5 s, until 2.9, and 17
  // frames lead to 3.1, which is also past the burst at 3.
  EXPECT_EQ(countAfter(17), 0);
  EXPECT_FALSE(system->isPlaying());
}

TEST(ParticleSystem, HoldsAbsurdNumbersToARange) {
  auto* system = addSystem();
  // A slot number this high is dropped; the list doesn't grow to reach it.
  system->setTriggerCollider(1'000'000'000, nullptr);
  EXPECT_TRUE(system->triggerColliders.empty());
  system->maxParticles = INT32_MAX;
  system->bursts = {{0, INT32_MAX, INT32_MAX}, {0, INT32_MAX, INT32_MAX}};
  system->play();
  // The two bursts together exceed 32 bits, and maxParticles holds nothing back here, so the limit
  // of 100,000 is the system's own.
  FrameLoop::step(0.1);
  EXPECT_EQ(system->particles().size(), 100'000);
}

TEST(ParticleSystem, PlaysPausesAndStartsAnewWithItsObject) {
  auto* system = addSystem();
  auto* below = addSystem(&system->transform());
  below->bursts = system->bursts = {{0, 1, 1}};
  system->lifetime = 100;
  // With false the call stays with this system; without it the systems below play too.
  system->play(false);
  EXPECT_FALSE(below->isPlaying());
  system->play();
  EXPECT_TRUE(below->isPlaying());
  FrameLoop::step(0.5);
  system->pause(false);
  float age = system->particles().at(0).age;
  FrameLoop::step(0.5);
  EXPECT_EQ(system->particles().at(0).age, age);
  EXPECT_TRUE(system->isPaused());
  system->play(false);

  CapturedLog log;
  system->setDuration(9);
  log.expect("Warning: the duration");
  EXPECT_EQ(system->duration(), 2);
  FrameLoop::step(0.1);
  clock().setTimeScale(0);
  FrameLoop::step(0.5);
  // Since the pause ended, 0.1 s has counted. The step of 0.5 s at time scale 0 adds nothing.
  EXPECT_FLOAT_EQ(system->particles().at(0).age, age + 0.1f);
  clock().setTimeScale(1);

  // Switching the object off drops its particles, and switching it on plays from time 0 again.
  system->object().setActive(false);
  EXPECT_TRUE(system->particles().empty());
  system->object().setActive(true);
  EXPECT_TRUE(system->isPlaying());
  EXPECT_EQ(system->time(), 0);
}

TEST(ParticleValue, MultiplierIsTheUpperConstant) {
  ParticleValue one = 3, two(2, 4), curve;
  curve.kind = ParticleValue::Kind::Curve;
  curve.upperCurve = Curve::straight();
  one.setMultiplier(6);
  // The upper constant goes from 4 to 2, and the lower one shrinks by the same factor, from 2 to
  // 1. The second argument of at chooses between them: 0 gives the lower, 1 the upper.
  two.setMultiplier(2);
  curve.setMultiplier(10);
  EXPECT_EQ(one.at(0, 0), 6);
  EXPECT_EQ(two.at(0, 0), 1);
  EXPECT_EQ(two.at(0, 1), 2);
  EXPECT_FLOAT_EQ(curve.at(0.5f, 0), 5);
}

// Counts particles, not messages: one message may tell of several.
class Counter : public Component, public ParticleTriggerListener {
 public:
  static void describe(Class<Counter>& c) {
    c.name("Counter").base<Component>().implements<ParticleTriggerListener>();
  }
  void onParticleTrigger() override {
    auto* system = object().get<ParticleSystem>();
    entered += system->triggered(ParticleTrigger::Enter).size();
    left += system->triggered(ParticleTrigger::Exit).size();
  }
  size_t entered = 0, left = 0;
};

TEST(ParticleSystem, TellsWhenParticlesMeetColliders) {
  auto* system = addSystem();
  auto* counter = system->object().add<Counter>();
  auto* box = SceneObject::create()->add<BoxCollider>();
  box->transform().setPosition({0, 0, 5});
  system->triggersEnabled = true;
  system->setTriggerCollider(1, box);
  system->setTriggerAction(ParticleTrigger::Enter, TriggerAction::Notify);
  // At 0.1 s a step both fly from z = 2 to z = 7. The first goes through the box at z = 5, the
  // second passes 3 units beside it.
  system->setParticles({{.position = {0, 0, 2}, .velocity = {0, 0, 10}, .lifetime = 9},
                        {.position = {0, 3, 2}, .velocity = {0, 0, 10}, .lifetime = 9}});
  for (int i = 0; i < 5; ++i) FrameLoop::step(0.1);
  EXPECT_EQ(counter->entered, 1);
  // Enter alone was set to Notify, so flying out of the box isn't told.
  EXPECT_EQ(counter->left, 0);
  // Raised by hand, the message brings its own particles, though Exit was not set to Notify.
  system->raiseTrigger(ParticleTrigger::Exit, std::vector<Particle>(3));
  EXPECT_EQ(counter->left, 3);
}

TEST(TrailRenderer, TimeZeroEmptiesIt) {
  auto* trail = SceneObject::create()->add<TrailRenderer>();
  trail->setTime(1);
  for (int i = 0; i < 5; ++i) {
    trail->transform().move({1, 0, 0});
    FrameLoop::step(0.1);
  }
  // Five moves of one unit leave at least four between the first and the last point of the trail.
  EXPECT_GE(trail->bounds().size().x, 4);
  // Empties the trail at once, without waiting for a frame.
  trail->setTime(0);
  EXPECT_EQ(trail->bounds().size().x, 0);
}

}  // namespace
}  // namespace engine
