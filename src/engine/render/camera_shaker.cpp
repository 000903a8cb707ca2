/*
 * Moves a camera for the length of its own drawing. Running shakes are kept in one list for all
 * shakers, and each shaker adds them up just before its camera looks for what it sees. It
 * remembers the resting pose, and puts it back when the camera reports that it has drawn or when
 * the shaker is disabled.
 */
#include "engine/render/camera_shaker.h"

#include "engine/base/random.h"
#include "engine/base/scalars.h"
#include "engine/frame/clock.h"
#include "engine/scene/transform.h"

namespace engine {

namespace {

struct Running {
  CameraShaker::Shake shake;
  double start;
  uint64_t seed;

  float age() const { return static_cast<float>(clock().preciseTime() - start); }
  bool hasEnded() const { return age() >= shake.fadeIn + shake.fadeOut; }
  float strength() const {
    // With a magnitude of 4, fading in over 1 second and out over 2, the strength is 2 at 0.5
    // seconds, 4 at 1 and 2 again at 2. When fadeIn is 0 an age of 0 isn't below it, so nothing is
    // divided by 0.
    const float age = this->age();
    if (age < shake.fadeIn) return shake.magnitude * age / shake.fadeIn;
    return shake.magnitude * (1 - inverseLerp(0, shake.fadeOut, age - shake.fadeIn));
  }
  // A point that wanders between -0.5 and 0.5.
  Vec3 direction(uint64_t path) const {
    // Walks from one random station to the next. A roughness of 10 at 0.25 seconds gives 2.5,
    // halfway between stations 2 and 3. Stations are drawn anew from the seed, so nothing has to
    // be remembered and all shakers see the same path.
    const float way = age() * shake.roughness;
    auto station = [&](float number) {
      // Doubling the number keeps the paths apart: path 0 takes the even offsets from the seed,
      // path 1 the odd ones.
      Random random(seed + 2 * static_cast<uint64_t>(number) + path);
      return Vec3(random.range(-0.5f, 0.5f), random.range(-0.5f, 0.5f), random.range(-0.5f, 0.5f));
    };
    const float passed = std::floor(way);
    return lerp(station(passed), station(passed + 1), smoothStep(0, 1, way - passed));
  }
};

std::vector<Running>& running() {
  static auto& all = *new std::vector<Running>;
  return all;
}

}  // namespace

void CameraShaker::shake(const Shake& shake) {
  Running next{shake, clock().preciseTime(), Random::shared().next()};
  for (float* seconds : {&next.shake.fadeIn, &next.shake.fadeOut}) {
    *seconds = std::max(*seconds, 0.f);
  }
  // A negative roughness would lead to negative station numbers, which can't be converted to an
  // unsigned seed.
  next.shake.roughness = clamp(shake.roughness, 0, 1000);
  running().push_back(next);
}

void CameraShaker::onBeforeCull() {
  // First of all, or a pose that is still shaken would be remembered as the resting one and the
  // camera would drift.
  putBack();
  std::erase_if(running(), [](const Running& shake) { return shake.hasEnded(); });
  if (!isActive() || running().empty()) return;
  Vec3 move(0), turn(0);
  for (const Running& one : running()) {
    move += one.direction(0) * one.strength() * one.shake.positionInfluence;
    turn += one.direction(1) * one.strength() * one.shake.rotationInfluence;
  }
  isMoved_ = true;
  restPosition_ = transform().localPosition();
  restRotation_ = transform().localRotation();
  // Turned by the resting rotation, so that the influences follow the camera's own axes and not
  // those of its parent.
  transform().setLocalPosition(restPosition_ + restRotation_ * move);
  transform().setLocalRotation(restRotation_ * fromEuler(turn));
}

void CameraShaker::putBack() {
  // Clears the flag as it reads it, so a second call does nothing and can't overwrite a later move
  // of the camera.
  if (!std::exchange(isMoved_, false)) return;
  transform().setLocalPosition(restPosition_);
  transform().setLocalRotation(restRotation_);
}

void CameraShaker::onEnabled() {
  listener_ = Camera::rendered.add([this](Camera* camera) {
    // The event tells of every camera; only the one on this object matters.
    if (&camera->object() == &object()) putBack();
  });
}

void CameraShaker::onDisabled() {
  Camera::rendered.remove(listener_);
  // Disabled between moving and drawing, the camera would otherwise stay out of place, since the
  // listener is gone.
  putBack();
}

void CameraShaker::Shake::describe(Class<Shake>& c) {
  c.name("CameraShake");
  c.fields<&Shake::magnitude, &Shake::roughness, &Shake::fadeIn, &Shake::fadeOut,
           &Shake::positionInfluence, &Shake::rotationInfluence>();
}

void CameraShaker::describe(Class<CameraShaker>& c) {
  c.name("CameraShaker").base<Component>().implements<BeforeCull>();
  c.method<&CameraShaker::shake>();
}

}  // namespace engine
