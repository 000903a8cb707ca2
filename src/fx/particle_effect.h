// Particles of effects, and how many of them the device can take.
#pragma once

#include "engine/render/particle_system.h"
#include "fx/effect_elements.h"

namespace kvrn {

enum class EParticleQuality : int32_t { Good, Normal, Bad };

// Plays the particle system beside it. A lower quality thins its particles out; systems that play
// keep theirs.
class CParticleEffect final : public CEffect {
 public:
  static void describe(Class<CParticleEffect>& c);

  bool m_AutoPlay = true;
  bool ChangeStartRotaion = false;  // particles turn as the effect does

  // With many systems at work, a slow device gets less than what was asked for.
  static EParticleQuality ParticleQuality() { return s_ParticleQuality; }
  static void setParticleQuality(EParticleQuality quality);
  // How many systems are many.
  static int32_t ParticleEffectShrinkThreshold() { return s_ParticleEffectShrinkThreshold; }
  static void setParticleEffectShrinkThreshold(int32_t threshold);
  static void OnFPSLevelChanged();

  static float GetEmissionRate(float rate);  // what the quality leaves of it
  static inline int32_t s_ActiveParticleEffectCount = 0;

  void Apply(CBaseFX* fx) override;
  void Unload() override;
  float Duration() override;
  bool IsImportant() override { return false; }

  void onCreated() override;
  void onReleased() override;

 private:
  static EParticleQuality SetDesireParticleQuality(EParticleQuality quality);
  void thinOut();

  static inline int32_t s_ParticleEffectShrinkThreshold = 150;
  static inline EParticleQuality s_DesireParticleQuality = EParticleQuality::Good;
  static inline EParticleQuality s_ParticleQuality = EParticleQuality::Good;

  Ref<ParticleSystem> m_ParticleSystem;
  float m_Scale = 1;
  std::vector<ParticleBurst> m_OriBursts;
  float m_OriEmissionRate = 0;
  EParticleQuality m_CurrentParticleQuality = EParticleQuality::Good;
  float m_OriginalStartSpeed = 0, m_OriginalStartSize = 0, m_OriginalGravityModifier = 0;
  float m_OriginalPlaybackSpeed = 1;
  bool m_Applied = false;
};

// How long particles are to be seen: seconds, without regard to loops.
class ParticleSystemMgr {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<ParticleSystemMgr>& c);

  // What the template says itself, else the longest of its systems.
  static float GetDuration(SceneObject* goPrefab);
  static float GetDuration(ParticleSystem* system);

 private:
  static float GetMaxValueForMinMaxCurve(const ParticleValue& curve);
  static bool IsEqualZero(float value);
};

}  // namespace kvrn
