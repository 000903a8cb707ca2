/*
 * Lets particle systems report entering particles, fly to a point, or be clipped to a rectangle.
 * The first part sets up triggers in StartPlay and counts what the system reports. The second
 * turns the living particles into curved flights, which a routine moves frame by frame until the
 * longest is over; then it clears the system and calls back. The third writes the mask's corners
 * into the materials below it, at the start and on each scroll. StartPlay and StartConverge need
 * the particle system that onCreated finds on the same object.
 */
#include "fx/parts/particle_parts.h"

#include "core/global_switch_manager.h"
#include "engine/base/scalars.h"
#include "engine/device/input.h"
#include "engine/frame/clock.h"
#include "engine/render/effect_renderers.h"
#include "engine/widgets/scroll_view.h"
#include "fx/parts/curve_motion.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// --- ParticleCollisionNotify ---

void ParticleCollisionNotify::onCreated() {
  m_Part = object().get<ParticleSystem>();
  if (m_Part) m_Part->stop();
}

void ParticleCollisionNotify::StartPlay(int32_t emitRate, int32_t duration,
                                        const std::vector<Ref<SceneObject>>& cols,
                                        const Callback<void()>& triggerCallback) {
  m_Part->rateOverTime = static_cast<float>(emitRate);
  // With the switch on, a system that is playing keeps its duration.
  if (duration >= 0 && !(GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER && m_Part->isPlaying())) {
    m_Part->setDuration(static_cast<float>(duration));
  }
  m_Part->triggersEnabled = true;
  // Without this, a shorter list would leave colliders of the previous start in the higher slots.
  m_Part->triggerColliders.clear();
  for (size_t i = 0; i < cols.size(); ++i) {
    m_Part->setTriggerCollider(static_cast<int>(i),
                               cols[i] ? cols[i]->get<BoxCollider>() : nullptr);
  }
  for (auto kind : {ParticleTrigger::Inside, ParticleTrigger::Outside, ParticleTrigger::Exit}) {
    m_Part->setTriggerAction(kind, TriggerAction::Ignore);
  }
  m_Part->setTriggerAction(ParticleTrigger::Enter, TriggerAction::Notify);
  m_TriggerCallback = triggerCallback;
  m_Part->play();
}

void ParticleCollisionNotify::onParticleTrigger() {
  auto count = [&](ParticleTrigger kind, int32_t& total) {
    total += static_cast<int32_t>(m_Part->triggered(kind).size());
  };
  count(ParticleTrigger::Enter, enterCount);
  count(ParticleTrigger::Exit, exitCount);
  count(ParticleTrigger::Inside, inCount);
  count(ParticleTrigger::Outside, outCount);
  if (enterCount > 0) m_TriggerCallback();
}

// --- ParticleConverge ---

void ParticleConverge::StartConverge(Vec3 targetPos, const Callback<void()>& endCb) {
  m_EndCb = endCb;
  converge(targetPos);
}

void ParticleConverge::converge(Vec3 target) {
  // Two routines would both write the same particles each frame, so the earlier one ends here,
  // without calling back.
  stopRoutines(*this);
  // Positions are local unless the system works in world space, and the target must be in the same
  // space.
  if (!m_Part->inWorldSpace) target = transform().pointToLocal(target);
  std::vector<Flight> flights;
  for (const Particle& particle : m_Part->particles()) {
    Random random(static_cast<uint64_t>(engine::clock().frame()) + flights.size());
    const Vec3 way = target - particle.position;
    // For random values from 0 to 1 this lies between 0.1 and 0.2 of the way; 0.5 gives 0.15, and
    // beside is then 0.15 or -0.15.
    const float along = (random.value() + 1) / 10;
    // As far to the one side as along the way, or to the other.
    const float beside = random.value() > 0.5f ? along : along - 0.3f;
    const Vec3 middle =
        particle.position + way * along + CustomBezierMove::aside(way) * glm::length(way) * beside;
    const float duration = lerp(m_FlyDuration.x, m_FlyDuration.y, random.value());
    flights.push_back({{particle.position, middle, target}, duration});
  }
  startRoutine(*this, fly(this, std::move(flights)));
}

// Takes the flights by value, since the routine outlives the call that started it and references
// would dangle.
Routine ParticleConverge::fly(Ref<ParticleConverge> self, std::vector<Flight> flights) {
  float longest = 0;
  for (const Flight& flight : flights) longest = std::max(longest, flight.duration);
  for (float elapsed = 0;;) {
    co_await nextFrame();
    elapsed += engine::clock().frameTime();
    if (elapsed > longest) break;
    std::vector<Particle> particles = self->m_Part->particles();
    // Those that have come since fly as they like.
    for (size_t i = 0; i < std::min(particles.size(), flights.size()); ++i) {
      const Flight& flight = flights[i];
      // A flight without duration is at its target at once, and nothing is divided by zero.
      const float progress = flight.duration > 0 ? elapsed / flight.duration : 1;
      particles[i].position = UIManager::BezierCore(flight.path, progress);
    }
    self->m_Part->setParticles(std::move(particles));
  }
  // Cleared first, so the callback already finds the system empty.
  self->m_Part->clear();
  self->m_EndCb();
}

void ParticleConverge::onUpdate() {
  if (m_TargetObj && Input::keyUp(Key::Space)) converge(m_TargetObj->transform().position());
}

// --- ParticleMask ---

void ParticleMask::onCreated() {
  view_ = object().getAbove<ScrollView>(Search::InactiveToo);
  // The listener holds a bare this, so onDestroyed has to remove it before the component is gone.
  if (view_) listening_ = view_->changed->add([this](Vec2) { setClip(); });
}

void ParticleMask::onDestroyed() {
  if (view_) view_->changed->remove(listening_);
}

void ParticleMask::setClip() {
  const RectTransform* rect = mask ? mask->transform().rect() : nullptr;
  if (!rect) return;
  Vec3 corners[4];
  rect->worldCorners(corners);
  // Corners (1, 2) and (5, 6) give the clip (1, 2, 5, 6), in world units.
  const Vec4 clip(corners[0].x, corners[0].y, corners[2].x, corners[2].y);
  static const ShaderProperty clipRect = "_ClipRect", useClipRect = "_UseClipRect";
  // Looked up on every call, so systems added later are clipped from the next scroll on.
  for (auto* particles : object().getAllBelow<ParticleSystem>()) {
    auto* renderer = particles->object().get<ParticleRenderer>();
    if (!renderer) continue;
    for (const auto& material : renderer->ownMaterials()) {
      if (!material) continue;
      material->setVector(clipRect, clip);
      material->setNumber(useClipRect, 1);
    }
  }
}

// --- Descriptions ---

void ParticleCollisionNotify::describe(Class<ParticleCollisionNotify>& c) {
  c.name("ParticleCollisionNotify").base<Component>().implements<ParticleTriggerListener>();
  c.method<&ParticleCollisionNotify::StartPlay>("Motor_StartPlay");
  c.methods<&ParticleCollisionNotify::StartPlay, &ParticleCollisionNotify::GetDuration>();
}

void ParticleConverge::describe(Class<ParticleConverge>& c) {
  c.name("ParticleConverge").base<Component>();
  c.fields<&ParticleConverge::m_TargetObj, &ParticleConverge::m_FlyDuration>();
  c.method<&ParticleConverge::StartConverge>();
}

void ParticleMask::describe(Class<ParticleMask>& c) {
  c.name("ParticleMask").base<Component>();
  c.field<&ParticleMask::mask>();
  c.method<&ParticleMask::setClip>();
}

}  // namespace kvrn
