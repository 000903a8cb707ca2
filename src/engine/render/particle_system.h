// Many small pictures that fly for a while.
#pragma once

#include <vector>

#include "engine/base/color.h"
#include "engine/base/curve.h"
#include "engine/base/random.h"
#include "engine/render/collider.h"

namespace engine {

// A setting that may differ from particle to particle, or change over the time of the system.
struct ParticleValue {
  static void describe(Class<ParticleValue>& c);

  enum class Kind { Constant, Curve, TwoCurves, TwoConstants };

  ParticleValue(float constant = 0) : lower(constant), upper(constant) {}
  ParticleValue(float low, float high) : kind(Kind::TwoConstants), lower(low), upper(high) {}

  Kind kind = Kind::Constant;
  float lower, upper;            // constants; a single one is the upper
  Curve lowerCurve, upperCurve;  // over 0..1; a single one is the upper
  float curveMultiplier = 1;

  // What the setting grows with: that of the curves, or the upper constant. Writing it scales the
  // lower constant alike.
  float multiplier() const;
  void setMultiplier(float multiplier);

  // `time` is 0..1, `share` says where between the two values it lies.
  float at(float time, float share) const;
};

struct ParticleBurst {
  static void describe(Class<ParticleBurst>& c);

  float time = 0;
  int minCount = 30, maxCount = 30;
};

struct Particle {
  static void describe(Class<Particle>& c);

  Vec3 position, velocity;
  float age = 0, lifetime = 1;
  Color color = kWhite;
  float size = 1;
  float rotation = 0;  // degrees

  bool isInside = false;  // one of the system's colliders
};

// What may happen between particles and colliders.
enum class ParticleTrigger { Enter, Exit, Inside, Outside };
enum class TriggerAction { Ignore, Notify };

// Told, on the system's object, when particles have met its colliders.
struct ParticleTriggerListener {
  static void describe(Class<ParticleTriggerListener>& c);
  virtual void onParticleTrigger() = 0;

 protected:
  ~ParticleTriggerListener() = default;
};

// Runs on game time, as long as its object is active; activating it begins anew.
class ParticleSystem final : public Component {
 public:
  static void describe(Class<ParticleSystem>& c);

  // --- The system ---
  float duration() const { return duration_; }
  // Refused with a warning while it plays.
  void setDuration(float seconds);
  bool loops = true;
  bool playsWhenEnabled = true;
  ParticleValue startDelay;
  float simulationSpeed = 1;
  int maxParticles = 1000;
  // Particles stay where they are when the object moves on.
  bool inWorldSpace = false;

  // --- Each particle, at its start ---
  ParticleValue lifetime{5}, speed{5}, size{1}, rotation, gravity;
  Color color = kWhite;
  // It starts within this distance of the object and flies forward, at most so many degrees aside.
  float radius = 0, spread = 25;
  // What becomes of colour and size over its life, when there is a curve.
  Curve alphaOverLife, sizeOverLife;

  // --- How many there are ---
  bool emits = true;
  ParticleValue rateOverTime{10}, rateOverDistance;
  std::vector<ParticleBurst> bursts;

  // --- Playing, alone or with the systems below ---
  void play(bool withChildren = true);
  // No more particles; those that fly live on.
  void stop(bool withChildren = true);
  void pause(bool withChildren = true);
  void clear(bool withChildren = true);
  bool isPlaying() const { return state_ == State::Playing; }
  bool isPaused() const { return state_ == State::Paused; }
  float time() const { return time_; }

  // In world space or that of the object, as the system says.
  const std::vector<Particle>& particles() const { return particles_; }
  void setParticles(std::vector<Particle> particles) { particles_ = std::move(particles); }
  void emit(int count);
  void simulate(float seconds);

  // --- Meeting colliders ---
  bool triggersEnabled = false;
  std::vector<Ref<Collider>> triggerColliders;
  // By kind, in the order of ParticleTrigger.
  std::vector<TriggerAction> triggerActions = std::vector<TriggerAction>(4);
  void setTriggerCollider(int slot, Collider* collider);
  void setTriggerAction(ParticleTrigger kind, TriggerAction action);
  // Those of the last notice.
  const std::vector<Particle>& triggered(ParticleTrigger kind) const;
  // Notes the particles, and tells the components on the object.
  void raiseTrigger(ParticleTrigger kind, std::vector<Particle> particles);

  void onEnabled() override;
  void onDisabled() override;

 private:
  enum class State { Stopped, Playing, Paused };
  template <class F>
  void forAll(bool withChildren, F&& apply);
  void age(float seconds);
  void emitFor(float seconds);
  void findTriggers();
  void tellTriggers();

  State state_ = State::Stopped;
  float duration_ = 5;
  float time_ = 0;  // since its start, the delay included
  float delay_ = 0;
  float unborn_ = 0;  // parts of particles that the rates have made
  Vec3 lastPosition_{0};
  std::vector<Particle> particles_;
  std::array<std::vector<Particle>, 4> triggered_;
  Random random_{0};
};

}  // namespace engine
