/*
 * Plays particle systems, thinned out by a quality that all effects share, and works out how long
 * particles last. onCreated records a system's original values; Apply scales and thins from these,
 * and Unload puts most of them back. Apply and Unload also keep a shared count of active effects,
 * which together with the frame rate level decides how far a desired quality is lowered. The
 * duration functions stand apart and just read the systems.
 */
#include "fx/particle_effect.h"

#include "core/performance_mgr.h"
#include "fx/effect_kinds.h"
#include "fx/parts/effect_events.h"

namespace kvrn {

// --- How many particles there are ---

namespace {

// Of the part of a rate that lies below `upTo`, and above the row before, so much is left.
struct ParticleQualityInfo {
  // Upper end of the band; the band starts where the row before ends.
  float emissionRate;
  float percent;
};
// One table for each quality, in the order of EParticleQuality, whose number is the index.
const std::vector<ParticleQualityInfo> kQualities[] = {
    {{100, 1}},
    {{2, 1}, {10, 0.5f}, {20, 0.3f}, {50, 0.1f}, {100, 0.04f}},
    {{1, 1}, {10, 0.15f}, {20, 0.07f}, {50, 0.033f}, {100, 0.01f}},
};

}  // namespace

// Works like a tax table: each band of the rate is cut by its own share. A rate of 20 at Normal
// leaves 2 * 1 + 8 * 0.5 + 10 * 0.3 = 9, at Bad 1 + 9 * 0.15 + 10 * 0.07 = 3.05. A higher rate
// therefore never leaves less than a lower one.
float CParticleEffect::GetEmissionRate(float rate) {
  const auto& rows = kQualities[static_cast<int>(s_ParticleQuality)];
  float left = 0, below = 0;
  for (const ParticleQualityInfo& row : rows) {
    // The last row goes on without end.
    const float above = &row == &rows.back() ? rate : std::min(rate, row.emissionRate);
    left += (above - below) * row.percent;
    if (rate <= row.emissionRate) break;
    below = row.emissionRate;
  }
  return left;
}

EParticleQuality CParticleEffect::SetDesireParticleQuality(EParticleQuality quality) {
  // The wish is kept as it was asked for, so that a later call can start from it again and raise
  // the quality once the device has recovered.
  s_DesireParticleQuality = quality;
  if (s_ActiveParticleEffectCount < s_ParticleEffectShrinkThreshold ||
      quality == EParticleQuality::Bad) {
    return quality;
  }
  const EnumFPSLevel level = CPerformanceMgr::Inst().FPSLevel;
  if (level == EnumFPSLevel::NORMAL) return quality;
  // At LOW, Good drops one step to Normal and Normal drops to Bad. At a level that is neither
  // NORMAL nor LOW, Good goes straight to Bad.
  return quality == EParticleQuality::Good && level == EnumFPSLevel::LOW ? EParticleQuality::Normal
                                                                         : EParticleQuality::Bad;
}

void CParticleEffect::setParticleQuality(EParticleQuality quality) {
  // The result is an index into kQualities, so a number from outside must be kept within its three
  // tables: 7 becomes 2.
  const auto number = std::clamp(static_cast<int32_t>(SetDesireParticleQuality(quality)), 0, 2);
  s_ParticleQuality = static_cast<EParticleQuality>(number);
}

void CParticleEffect::setParticleEffectShrinkThreshold(int32_t threshold) {
  s_ParticleEffectShrinkThreshold = threshold;
  // The threshold counts just when a quality is set, so the wish is put through the check again. A
  // change in the number of active effects doesn't do this by itself.
  setParticleQuality(s_DesireParticleQuality);
}

void CParticleEffect::OnFPSLevelChanged() { setParticleQuality(s_DesireParticleQuality); }

// --- One system ---

void CParticleEffect::onCreated() {
  m_ParticleSystem = object().get<ParticleSystem>();
  if (!m_ParticleSystem) return;
  const ParticleSystem& system = *m_ParticleSystem;
  // These are the values before any thinning or scaling. Later steps start from them, so that
  // repeated use doesn't pile up changes.
  m_OriBursts = system.bursts;
  m_OriEmissionRate = system.rateOverTime.multiplier();
  m_OriginalStartSpeed = system.speed.multiplier();
  m_OriginalStartSize = system.size.multiplier();
  m_OriginalGravityModifier = system.gravity.multiplier();
  m_OriginalPlaybackSpeed = system.simulationSpeed;
}

// A looping system has no end and gives -1. Otherwise the last particle may start at the very end:
// 2 seconds of emission and a lifetime of 1.5 give 3.5.
float CParticleEffect::Duration() {
  if (!m_ParticleSystem) return 0;
  return m_ParticleSystem->loops
             ? -1
             : m_ParticleSystem->duration() + m_ParticleSystem->lifetime.multiplier();
}

void CParticleEffect::Apply(CBaseFX* fx) {
  CEffect::Apply(fx);
  m_Scale = fx ? fx->m_Scale : 1;
  // The flag lets a repeated Apply count once. An effect without a particle system is counted too.
  if (!std::exchange(m_Applied, true)) ++s_ActiveParticleEffectCount;
  if (!m_ParticleSystem) return;
  // The root has the size that was asked for.
  const bool isRoot = fx && fx->effectObject() == &object();
  transform().setLocalScale((isRoot ? transform().localScale() : Vec3(1)) * m_Scale);
  if (ChangeStartRotaion && fx) m_ParticleSystem->rotation.setMultiplier(fx->transform().euler().y);
  m_ParticleSystem->simulationSpeed = m_OriginalPlaybackSpeed * m_PlaySpeed;
  // Must come before play, so that the restarted system emits at the thinned rate.
  thinOut();
  if (!m_AutoPlay) return;
  object().setActive(false);
  object().setActive(true);
  // Switching the object off and on can run code of other components, so the reference is tested
  // again.
  if (m_ParticleSystem) m_ParticleSystem->play(false);
}

void CParticleEffect::thinOut() {
  // Nothing to do if the system already has this quality. The field starts as Good, which fits an
  // untouched system. Both rate and bursts are computed from the originals, so going from Normal
  // to Bad doesn't thin twice.
  if (std::exchange(m_CurrentParticleQuality, s_ParticleQuality) == s_ParticleQuality) return;
  m_ParticleSystem->rateOverTime.setMultiplier(GetEmissionRate(m_OriEmissionRate));
  m_ParticleSystem->bursts = m_OriBursts;
  for (ParticleBurst& burst : m_ParticleSystem->bursts) {
    // Fractions are cut off: a burst of 5 at Bad leaves 1.6, so 1. The first particle counts in
    // full in every table, so a burst of one or more never drops to none.
    for (int* count : {&burst.minCount, &burst.maxCount}) {
      *count = static_cast<int>(GetEmissionRate(static_cast<float>(*count)));
    }
  }
}

// Rate and bursts stay thinned; m_CurrentParticleQuality still tells which quality they have, and
// the next Apply compares against it.
void CParticleEffect::Unload() {
  if (m_ParticleSystem) {
    m_ParticleSystem->speed.setMultiplier(m_OriginalStartSpeed);
    m_ParticleSystem->size.setMultiplier(m_OriginalStartSize);
    m_ParticleSystem->gravity.setMultiplier(m_OriginalGravityModifier);
    m_ParticleSystem->simulationSpeed = m_OriginalPlaybackSpeed;
  }
  if (std::exchange(m_Applied, false)) --s_ActiveParticleEffectCount;
}

void CParticleEffect::onReleased() {
  // Covers an effect released while still applied. After Unload the flag is already false, so the
  // count goes down once.
  if (std::exchange(m_Applied, false)) --s_ActiveParticleEffectCount;
}

// --- How long particles last ---

float ParticleSystemMgr::GetDuration(SceneObject* goPrefab) {
  if (auto& fix = hotfix<overload<float(SceneObject*)>(&ParticleSystemMgr::GetDuration)>) {
    return fix(goPrefab);
  }
  if (!goPrefab) return 0;
  // A duration told by the template wins, even if it is 0 or shorter than its systems.
  if (auto* told = goPrefab->getBelow<EffectFxEvent>(Search::InactiveToo)) return told->duration;
  float longest = 0;
  for (ParticleSystem* system : goPrefab->getAllBelow<ParticleSystem>(Search::InactiveToo)) {
    longest = std::max(longest, GetDuration(system));
  }
  return longest;
}

float ParticleSystemMgr::GetDuration(ParticleSystem* system) {
  if (auto& fix = hotfix<overload<float(ParticleSystem*)>(&ParticleSystemMgr::GetDuration)>) {
    return fix(system);
  }
  if (!system) return 0;
  auto emits = [](const ParticleValue& rate) {
    // Just a constant rate can be ruled out as zero; a rate of another kind counts as emitting
    // without a look at its values.
    return rate.kind != ParticleValue::Kind::Constant || !IsEqualZero(rate.upper);
  };
  const float last =
      GetMaxValueForMinMaxCurve(system->startDelay) + GetMaxValueForMinMaxCurve(system->lifetime);
  float duration = 0;
  if (emits(system->rateOverTime) || emits(system->rateOverDistance)) {
    // Steady emission can bring a particle at the very end. With a duration of 2, a delay of 0.5
    // and a lifetime of 1 this gives 3.5, while bursts alone give 1.5. A system with neither gives
    // 0.
    duration = std::max(duration, system->duration() + last);
  }
  if (std::ranges::any_of(system->bursts, [](auto& burst) { return burst.maxCount != 0; })) {
    duration = std::max(duration, last);
  }
  return duration;
}

float ParticleSystemMgr::GetMaxValueForMinMaxCurve(const ParticleValue& curve) {
  if (auto& fix = hotfix<&ParticleSystemMgr::GetMaxValueForMinMaxCurve>) return fix(curve);
  if (curve.kind == ParticleValue::Kind::Constant ||
      curve.kind == ParticleValue::Kind::TwoConstants) {
    return curve.upper;
  }
  // For curves the highest key counts, and never less than 0: keys of 0.5, 2 and 1 give 2. The
  // course between keys isn't looked at.
  float highest = 0;
  for (const auto& key : curve.upperCurve.keys()) highest = std::max(highest, key.value);
  return highest;
}

bool ParticleSystemMgr::IsEqualZero(float value) {
  if (auto& fix = hotfix<&ParticleSystemMgr::IsEqualZero>) return fix(value);
  return std::abs(value) <= std::numeric_limits<float>::denorm_min();
}

// --- Descriptions ---

static const Enumeration qualities(
    "Kvrn.Engine.EParticleQuality",
    constants<EParticleQuality::Good, EParticleQuality::Normal, EParticleQuality::Bad>);

void CParticleEffect::describe(Class<CParticleEffect>& c) {
  using E = CParticleEffect;
  c.name("Kvrn.Engine.CParticleEffect").base<CEffect>();
  c.fields<&E::m_AutoPlay, &E::ChangeStartRotaion, &E::m_CurrentParticleQuality>();
  // The setter may lower what it is given, so reading the property can return another quality than
  // was written.
  c.property<&E::ParticleQuality, &E::setParticleQuality>();
  c.property<&E::ParticleEffectShrinkThreshold, &E::setParticleEffectShrinkThreshold>();
  c.method<&E::OnFPSLevelChanged>();
}

void ParticleSystemMgr::describe(Class<ParticleSystemMgr>& c) {
  using M = ParticleSystemMgr;
  c.name("ParticleSystemMgr");
  c.method<overload<float(SceneObject*)>(&M::GetDuration)>();
  c.method<overload<float(ParticleSystem*)>(&M::GetDuration)>();
  c.methods<&M::GetMaxValueForMinMaxCurve, &M::IsEqualZero>();
}

}  // namespace kvrn
