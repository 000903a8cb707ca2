// What content puts beside particle systems.
#pragma once

#include "engine/base/event.h"
#include "engine/canvas/clip_rect.h"
#include "engine/frame/routine.h"
#include "engine/render/particle_system.h"

namespace engine {
class ScrollView;
}

namespace kvrn {

using namespace engine;

// Tells when particles reach their targets.
class ParticleCollisionNotify final : public Component, public ParticleTriggerListener {
 public:
  static void describe(Class<ParticleCollisionNotify>& c);

  // So many in a second, for so many seconds; below 0 as long as before. The targets have box
  // colliders. Once a particle has come, the function hears of everything that particles do there.
  void StartPlay(int32_t emitRate, int32_t duration, const std::vector<Ref<SceneObject>>& cols,
                 const Callback<void()>& triggerCallback);
  float GetDuration() { return m_Part ? m_Part->duration() : 0; }

  void onCreated() override;
  void onParticleTrigger() override;

 private:
  Ref<ParticleSystem> m_Part;
  // All since its creation.
  int32_t enterCount = 0, exitCount = 0, inCount = 0, outCount = 0;
  Callback<void()> m_TriggerCallback;
};

// Gathers the particles in one point, each on a bend of its own.
class ParticleConverge final : public Component {
 public:
  static void describe(Class<ParticleConverge>& c);

  Ref<SceneObject> m_TargetObj;  // where the space key gathers them, for trying it out
  Vec2 m_FlyDuration{0};         // the shortest and the longest flight, in seconds

  // A place in the world. There they vanish, and the function is called.
  void StartConverge(Vec3 targetPos, const Callback<void()>& endCb);

  void onCreated() override { m_Part = object().get<ParticleSystem>(); }
  void onUpdate() override;

 private:
  struct Flight {
    std::vector<Vec3> path;
    float duration;
  };
  void converge(Vec3 target);
  static Routine fly(Ref<ParticleConverge> self, std::vector<Flight> flights);

  Ref<ParticleSystem> m_Part;
  Callback<void()> m_EndCb;
};

// Clips the particles below it to the mask of a scroll view.
class ParticleMask final : public Component {
 public:
  static void describe(Class<ParticleMask>& c);

  Ref<ClipRect> mask;

  void setClip();

  void onCreated() override;
  void onStarted() override { setClip(); }
  void onDestroyed() override;

 private:
  Ref<ScrollView> view_;
  ListenerId listening_{};
};

}  // namespace kvrn
