/*
 * Moves, emits and removes particles, one step for each enabled system in the late update. A step
 * ages the living particles first, then emits new ones, then looks for triggers and last decides
 * whether the system is over. `play` from a stop starts the clock, the random numbers and the
 * delay afresh. That clock includes the start delay, so the code subtracts the delay wherever it
 * needs the place within the duration.
 */
#include "engine/render/particle_system.h"

#include "engine/base/log.h"
#include "engine/base/scalars.h"
#include "engine/frame/clock.h"
#include "engine/frame/frame.h"
#include "engine/render/effect_renderers.h"

namespace engine {

// Whatever scripts and content ask for.
static constexpr int kMostParticles = 100'000, kMostColliders = 100;
static constexpr float kLongestStep = 100;  // seconds

// --- Values ---

float ParticleValue::multiplier() const {
  return kind == Kind::Curve || kind == Kind::TwoCurves ? curveMultiplier : upper;
}

void ParticleValue::setMultiplier(float multiplier) {
  if (kind == Kind::Curve || kind == Kind::TwoCurves) {
    curveMultiplier = multiplier;
    return;
  }
  // Keeps the proportion of the two: 2 and 4 set to 8 become 4 and 8. The lower one goes first
  // because it needs the old upper value. With an upper value of 0 there is no proportion, and
  // both become the same.
  if (kind == Kind::TwoConstants) lower = upper == 0 ? multiplier : lower * multiplier / upper;
  upper = multiplier;
}

// `time` places the value on a curve and `share`, from 0 to 1, chooses between lower and upper.
// Constants ignore the time, and kinds with a single value ignore the share.
float ParticleValue::at(float time, float share) const {
  switch (kind) {
    case Kind::Constant:
      return upper;
    case Kind::TwoConstants:
      return lower + (upper - lower) * share;
    case Kind::Curve:
      return upperCurve.evaluate(time) * curveMultiplier;
    case Kind::TwoCurves:
      return glm::mix(lowerCurve.evaluate(time), upperCurve.evaluate(time), share) *
             curveMultiplier;
  }
  return 0;
}

// --- Playing ---

static std::vector<ParticleSystem*>& activeSystems() {
  static std::vector<ParticleSystem*> all;
  return all;
}

static const FrameStep simulateAll(
    Phase::LateUpdate,
    [] {
      // Goes over a copy, because trigger listeners run within a step and may enable or disable
      // systems, which changes the list.
      for (ParticleSystem* system : std::vector(activeSystems())) {
        guarded(system, [&] { system->simulate(clock().frameTime()); });
      }
    },
    late_update_order::Particles);

void ParticleSystem::onEnabled() {
  activeSystems().push_back(this);
  // Without this the first step would count the way moved while disabled and emit for it.
  lastPosition_ = transform().position();
  if (playsWhenEnabled) play(false);
}

void ParticleSystem::onDisabled() {
  std::erase(activeSystems(), this);
  state_ = State::Stopped;
  particles_.clear();
}

template <class F>
void ParticleSystem::forAll(bool withChildren, F&& apply) {
  if (!withChildren) return apply(*this);
  for (auto* system : object().getAllBelow<ParticleSystem>(Search::InactiveToo)) apply(*system);
}

// From a stop everything starts anew; from a pause the clock and the unborn fraction carry on.
// Particles that outlived a stop stay in either case.
void ParticleSystem::play(bool withChildren) {
  forAll(withChildren, [](ParticleSystem& self) {
    if (self.state_ == State::Stopped) {
      self.random_.seed(Random::shared().next());
      self.time_ = self.unborn_ = 0;
      self.delay_ = self.startDelay.at(0, self.random_.value());
    }
    self.state_ = State::Playing;
  });
}

// Ends the emission alone. `simulate` goes on ageing the particles that are there until their
// lifetimes run out.
void ParticleSystem::stop(bool withChildren) {
  forAll(withChildren, [](ParticleSystem& self) { self.state_ = State::Stopped; });
}

void ParticleSystem::pause(bool withChildren) {
  forAll(withChildren, [](ParticleSystem& self) {
    // A stopped system stays stopped; as paused, it would resume at the next `play` instead of
    // starting afresh.
    if (self.state_ == State::Playing) self.state_ = State::Paused;
  });
}

void ParticleSystem::clear(bool withChildren) {
  forAll(withChildren, [](ParticleSystem& self) { self.particles_.clear(); });
}

void ParticleSystem::setDuration(float seconds) {
  if (state_ != State::Stopped) {
    log::warning("the duration can't change while the particle system plays", this);
    return;
  }
  duration_ = seconds;
}

// --- One step ---

void ParticleSystem::simulate(float seconds) {
  if (state_ == State::Paused) return;
  seconds = std::min(seconds * simulationSpeed, kLongestStep);
  // Comes before the emission, so that new particles stay where they were born until the next
  // step.
  age(seconds);
  if (state_ == State::Playing) emitFor(seconds);
  if (triggersEnabled) findTriggers();
  // Waits for the last particle as well: with a delay of 1 and a duration of 5 it isn't over
  // before 6, and later if particles still live.
  bool isOver = !loops && time_ >= delay_ + duration_ && particles_.empty();
  if (isOver) state_ = State::Stopped;
}

void ParticleSystem::age(float seconds) {
  // Gravity is a factor on 9.81. The fall is the same for all particles in a step, so it is worked
  // out once; the fixed 1 picks the upper of two values.
  float fall = 9.81f * gravity.at(clamp01((time_ - delay_) / duration_), 1) * seconds;
  for (Particle& particle : particles_) {
    particle.age += seconds;
    // The velocity changes before the position, so the particle already moves with the new one: at
    // rest with gravity 1, a step of 0.1 gives -0.981 and a move of -0.0981.
    particle.velocity.y -= fall;
    particle.position += particle.velocity * seconds;
  }
  std::erase_if(particles_, [](const Particle& p) { return p.age >= p.lifetime; });
}

void ParticleSystem::emitFor(float seconds) {
  // The stretch of its own time that passes now.
  const float from = time_ - delay_, to = from + seconds;
  // The clock moves on even if nothing is emitted below; otherwise the start delay would not pass.
  time_ += seconds;
  const Vec3 position = transform().position();
  // The position is remembered before the early return, so a way covered during the delay or with
  // emission off isn't made up for later.
  const float way = glm::distance(position, std::exchange(lastPosition_, position));
  // Keeps the divisions and the steps from burst to burst away from zero.
  const float pass = std::max(duration_, 0.01f);
  const float end = loops ? to : std::min(to, duration_);
  // Nothing to do while the delay lasts, or once a system that doesn't loop had used up its
  // duration before this step.
  if (!emits || end <= 0 || from >= end) return;

  // How far the current pass has come: with passes of 5 seconds, an end at 12 gives 2 / 5 = 0.4.
  float share = loops ? repeat(end, pass) / pass : end / pass;
  // Fractions add up over the steps: 10 a second in steps of 0.016 give 0.16 each, so the first
  // particle comes in the seventh. A step that runs from -0.1 to 0.2 counts 0.2 seconds, as the
  // rest belongs to the delay.
  unborn_ += rateOverTime.at(share, random_.value()) * (end - std::max(from, 0.f)) +
             rateOverDistance.at(share, random_.value()) * way;
  // Capped before the cast, since a float beyond the range of int has no defined result.
  unborn_ = std::min<float>(kMostParticles, unborn_);
  int count = static_cast<int>(unborn_);
  unborn_ -= static_cast<float>(count);

  for (auto& burst : bursts) {
    // The caps also keep `most + 1` from overflowing with the largest int.
    const int least = std::min(burst.minCount, kMostParticles);
    const int most = std::min(burst.maxCount, kMostParticles);
    float at = burst.time;
    // Jumps to the first repetition that isn't over yet: a burst at 1 with passes of 5 and a start
    // at 7 moves on by two passes to 11.
    if (loops && from > at) at += std::ceil((from - at) / pass) * pass;
    for (; at < end; at += pass) {
      // The start belongs to the step and the end doesn't, so a burst right on the border of two
      // steps fires once, in the later one.
      if (at >= from) count += random_.rangeInt(least, most + 1);
      count = std::min(count, kMostParticles);
      if (!loops) break;
    }
  }
  emit(count);
}

// What exceeds the room is dropped, not saved up: with a maximum of 100 and 95 alive, a call for
// 20 makes 5. Without room, or with a negative count, nothing happens.
void ParticleSystem::emit(int count) {
  const float share = clamp01(repeat(time_ - delay_, duration_) / duration_);
  const Transform& place = transform();
  const int most = std::clamp(maxParticles, 0, kMostParticles);
  count = std::min(count, most - static_cast<int>(particles_.size()));
  for (int i = 0; i < count; ++i) {
    Particle particle;
    particle.lifetime = lifetime.at(share, random_.value());
    particle.color = color;
    particle.size = size.at(share, random_.value());
    particle.rotation = rotation.at(share, random_.value());
    // Turning right around forward gives a random axis square to forward. Tilting forward around
    // that axis by up to `spread` degrees gives a direction within a cone.
    Vec3 aside = fromAxis(random_.range(0, 360), kForward) * kRight;
    Vec3 direction = fromAxis(spread * random_.value(), aside) * kForward;
    particle.position = random_.insideUnitSphere() * radius;
    particle.velocity = direction * speed.at(share, random_.value());
    // Otherwise the particles stay in the system's space and follow it. The velocity is just
    // rotated, so the object's scale doesn't change the speed.
    if (inWorldSpace) {
      particle.position = place.pointToWorld(particle.position);
      particle.velocity = place.rotation() * particle.velocity;
    }
    particles_.push_back(particle);
  }
}

// --- Triggers ---

void ParticleSystem::setTriggerCollider(int slot, Collider* collider) {
  // Slots beyond the limit are ignored. The list grows as needed, and the slots between stay
  // empty: slot 2 in an empty list makes three entries. findTriggers passes over empty ones.
  if (slot < 0 || slot >= kMostColliders) return;
  if (slot >= static_cast<int>(triggerColliders.size())) triggerColliders.resize(slot + 1);
  triggerColliders[slot] = collider;
}

void ParticleSystem::setTriggerAction(ParticleTrigger kind, TriggerAction action) {
  triggerActions.at(static_cast<int>(kind)) = action;
}

const std::vector<Particle>& ParticleSystem::triggered(ParticleTrigger kind) const {
  return triggered_.at(static_cast<size_t>(kind));
}

// Sets one list from outside the simulation and tells the listeners whatever the trigger actions
// say.
void ParticleSystem::raiseTrigger(ParticleTrigger kind, std::vector<Particle> particles) {
  triggered_[static_cast<int>(kind)] = std::move(particles);
  tellTriggers();
}

void ParticleSystem::tellTriggers() {
  for (Component* component : object().getAll(classOf<ParticleTriggerListener>())) {
    guarded(component, [&] { cast<ParticleTriggerListener>(component)->onParticleTrigger(); });
  }
}

// The lists hold what this step found and are emptied at the start of the next search. Colliders
// count with their bounding boxes, gathered once, so a particle near the corner of a sphere's box
// is inside too.
void ParticleSystem::findTriggers() {
  for (auto& particles : triggered_) particles.clear();
  std::vector<Bounds> boxes;
  for (Collider* collider : triggerColliders) {
    if (collider && collider->isActive()) boxes.push_back(collider->bounds());
  }
  // Particles in world space need no conversion; the boxes are compared in the world.
  const Mat4 toWorld = inWorldSpace ? Mat4(1) : transform().toWorld();
  bool isNotice = false;
  for (Particle& particle : particles_) {
    Vec3 place = transformPoint(toWorld, particle.position);
    bool isInside =
        std::any_of(boxes.begin(), boxes.end(), [&](auto& b) { return b.contains(place); });
    bool wasInside = std::exchange(particle.isInside, isInside);
    auto note = [&](ParticleTrigger kind) {
      // Returns before the notice is set, so a step with nothing but ignored kinds doesn't call
      // the listeners.
      if (triggerActions.at(static_cast<int>(kind)) == TriggerAction::Ignore) return;
      triggered_[static_cast<int>(kind)].push_back(particle);
      isNotice = true;
    };
    // A particle that crosses the border is noted twice in one step, as Enter and Inside or as
    // Exit and Outside.
    if (isInside != wasInside) note(isInside ? ParticleTrigger::Enter : ParticleTrigger::Exit);
    note(isInside ? ParticleTrigger::Inside : ParticleTrigger::Outside);
  }
  // One call for the whole step, after all lists are complete; listeners fetch the particles with
  // `triggered`.
  if (isNotice) tellTriggers();
}

// --- Description ---

static const Enumeration valueKinds(
    "ParticleValueKind",
    constants<ParticleValue::Kind::Constant, ParticleValue::Kind::Curve,
              ParticleValue::Kind::TwoCurves, ParticleValue::Kind::TwoConstants>);
static const Enumeration triggerKinds("ParticleTrigger",
                                      constants<ParticleTrigger::Enter, ParticleTrigger::Exit,
                                                ParticleTrigger::Inside, ParticleTrigger::Outside>);
static const Enumeration actions("TriggerAction",
                                 constants<TriggerAction::Ignore, TriggerAction::Notify>);

void ParticleValue::describe(Class<ParticleValue>& c) {
  c.name("ParticleValue");
  c.constructor<float>();
  c.constructor<float, float>();
  c.fields<&ParticleValue::upper, &ParticleValue::lower, &ParticleValue::kind,
           &ParticleValue::upperCurve, &ParticleValue::lowerCurve,
           &ParticleValue::curveMultiplier>();
  c.property<&ParticleValue::multiplier, &ParticleValue::setMultiplier>();
}

void ParticleBurst::describe(Class<ParticleBurst>& c) {
  c.name("ParticleBurst");
  c.fields<&ParticleBurst::time, &ParticleBurst::minCount, &ParticleBurst::maxCount>();
}

// The inside mark that findTriggers compares with isn't among the fields, so scripts don't see it.
void Particle::describe(Class<Particle>& c) {
  c.name("Particle");
  c.fields<&Particle::position, &Particle::velocity, &Particle::age, &Particle::lifetime,
           &Particle::color, &Particle::size, &Particle::rotation>();
}

void ParticleTriggerListener::describe(Class<ParticleTriggerListener>& c) {
  c.name("ParticleTriggerListener");
}

void ParticleSystem::describe(Class<ParticleSystem>& c) {
  c.name("ParticleSystem").base<Component>().needs<ParticleRenderer>();
  c.property<&ParticleSystem::duration, &ParticleSystem::setDuration>().stored();
  c.fields<&ParticleSystem::loops, &ParticleSystem::playsWhenEnabled, &ParticleSystem::startDelay,
           &ParticleSystem::simulationSpeed, &ParticleSystem::maxParticles,
           &ParticleSystem::inWorldSpace, &ParticleSystem::lifetime, &ParticleSystem::speed,
           &ParticleSystem::size, &ParticleSystem::rotation, &ParticleSystem::gravity,
           &ParticleSystem::color, &ParticleSystem::radius, &ParticleSystem::spread,
           &ParticleSystem::alphaOverLife, &ParticleSystem::sizeOverLife, &ParticleSystem::emits,
           &ParticleSystem::rateOverTime, &ParticleSystem::rateOverDistance,
           &ParticleSystem::bursts, &ParticleSystem::triggersEnabled,
           &ParticleSystem::triggerColliders, &ParticleSystem::triggerActions>();
  c.property<&ParticleSystem::isPlaying>();
  c.property<&ParticleSystem::isPaused>();
  c.property<&ParticleSystem::time>();
  c.property<&ParticleSystem::particles, &ParticleSystem::setParticles>();
  // Called without an argument, these four reach the systems below as well.
  c.method<&ParticleSystem::play>().defaults({true});
  c.method<&ParticleSystem::stop>().defaults({true});
  c.method<&ParticleSystem::pause>().defaults({true});
  c.method<&ParticleSystem::clear>().defaults({true});
  c.methods<&ParticleSystem::emit, &ParticleSystem::simulate, &ParticleSystem::setTriggerCollider,
            &ParticleSystem::setTriggerAction, &ParticleSystem::triggered>();
}

}  // namespace engine
