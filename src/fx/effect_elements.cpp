/*
 * Puts the speed and scale of an effect onto the animator, sound or trail beside each element, and
 * takes them off again. Models and trails record the component's own values in onCreated; Apply
 * multiplies those records rather than the current values, so repeated plays don't add up, and
 * Unload restores them. A sound instead keeps the number of what it started, which Unload or end
 * uses up.
 */
#include "fx/effect_elements.h"

#include "core/engine_setting.h"
#include "engine/animation/state_machine.h"
#include "engine/render/effect_renderers.h"
#include "fx/scene/main_camera.h"
#include "fx/ui_fx.h"
#include "media/sound/new_sound_manager.h"

namespace kvrn {

void CEffect::Apply(CBaseFX* fx) { m_PlaySpeed = fx ? fx->m_PlaySpeed : 1; }

// --- Models ---

void CModelEffect::onCreated() {
  m_Animator = object().get<StateMachine>();
  if (m_Animator) m_OriginalSpeed = m_Animator->speed;
}

float CModelEffect::Duration() {
  // A state of 3 seconds gives 1.5 at speed 2. The -1, for a missing state machine as for a
  // looping state, makes PlacedFX::measure treat the whole effect as endless.
  if (!m_Animator) return -1;
  const StateInfo state = m_Animator->state();
  return state.loops ? -1 : state.length / m_PlaySpeed;
}

void CModelEffect::Apply(CBaseFX* fx) {
  CEffect::Apply(fx);
  if (!m_Animator) return;
  m_Animator->speed = m_PlaySpeed * m_OriginalSpeed;
  m_Animator->restart();
}

void CModelEffect::Unload() {
  if (m_Animator) m_Animator->speed = m_OriginalSpeed;
}

// --- Sounds ---

namespace {

// Without a camera, it is too far away for a sound.
bool isNear(const CBaseFX* fx) {
  if (!fx) return false;
  // Effects of the UI have no distance to the camera that matters, so they are always heard.
  if (cast<CUIFx>(const_cast<CBaseFX*>(fx))) return true;
  const Camera* camera = CMainCamera::Main();
  if (!camera) return false;
  // Height is ignored and the two ground distances are added up: 30 along x and 40 along z count
  // as 70, not 50.
  const Vec3 way = glm::abs(camera->transform().position() - fx->transform().position());
  return way.x + way.z <= (cast<CWorldPositionFX>(const_cast<CBaseFX*>(fx))
                               ? EngineSetting::s_WorldSoundMaxDistance
                               : EngineSetting::s_SoundMaxDistance);
}

}  // namespace

void CSoundEffect::Apply(CBaseFX* fx) {
  const Ref<NewSoundManager> sounds = NewSoundManager::Inst;
  if (m_Sound.empty() || !sounds || !sounds->EnableSfx() || sounds->IsRecordingOrSpeaking()) return;
  if (isNear(fx)) m_Instance = sounds->Motor_PlayerSound(m_Sound);
}

void CSoundEffect::Unload() {
  // Emptied before the stop, so a second call finds nothing to stop. Numbers of 0 or below mean
  // that no sound plays.
  const int32_t sound = std::exchange(m_Instance, 0);
  if (sound > 0 && NewSoundManager::Inst) NewSoundManager::Inst->Motor_StopSound(sound);
}

void CSoundEffect::end() {
  // A looping sound would never finish, so it is stopped. Any other plays out, and forgetting its
  // number keeps a later Unload from cutting it off.
  if (m_Loop) Unload();
  m_Instance = 0;
}

// --- Trails ---

void CTrailEffect::onCreated() {
  m_Trail = object().get<TrailRenderer>();
  if (!m_Trail) return;
  m_OriginalStartWidth = m_Trail->startWidth;
  m_OriginalEndWidth = m_Trail->endWidth;
  m_Time = m_Trail->time();
}

void CTrailEffect::Apply(CBaseFX* fx) {
  CEffect::Apply(fx);
  if (!m_Trail) return;
  // A tick left from the previous play would restore the length too early.
  cancelTick();
  m_Scale = fx ? fx->m_Scale : 1;
  m_Trail->startWidth = m_Scale * m_OriginalStartWidth;
  m_Trail->endWidth = m_Scale * m_OriginalEndWidth;
  m_Trail->setEnabled(true);
  // Empties it; the way to where it begins now isn't part of it.
  m_Trail->setTime(0);
  // The length returns at the next update, when the trail already stands at its new place.
  m_TrailTick = CTickMgr::RegisterUpdate(
      [self = Ref(this)](uint32_t) {
        if (self && self->m_Trail) self->m_Trail->setTime(self->m_Time);
      },
      ETickType::Once);
}

void CTrailEffect::Unload() {
  if (m_Trail) {
    m_Trail->startWidth = m_OriginalStartWidth;
    m_Trail->endWidth = m_OriginalEndWidth;
    // Restored here directly, because the tick that would have done it is cancelled below.
    m_Trail->setTime(m_Time);
    m_Trail->setEnabled(false);
  }
  cancelTick();
}

// The member is emptied before the call, so each tick is cancelled once at most. Apply and Unload
// call this without asking whether one is waiting.
void CTrailEffect::cancelTick() { std::exchange(m_TrailTick, {})(); }

// --- Descriptions ---

void CEffect::describe(Class<CEffect>& c) {
  c.name("Kvrn.Engine.CEffect").base<Component>();
  c.field<&CEffect::m_PlaySpeed>().stored(false);
  c.property<&CEffect::Duration>();
  c.property<&CEffect::IsImportant>();
  c.methods<&CEffect::Apply, &CEffect::Unload>();
}

void CModelEffect::describe(Class<CModelEffect>& c) {
  c.name("Kvrn.Engine.CModelEffect").base<CEffect>();
}

void CSoundEffect::describe(Class<CSoundEffect>& c) {
  c.name("Kvrn.Engine.CSoundEffect").base<CEffect>();
  c.fields<&CSoundEffect::m_Sound, &CSoundEffect::m_Loop, &CSoundEffect::m_Duration>();
}

void CTrailEffect::describe(Class<CTrailEffect>& c) {
  c.name("Kvrn.Engine.CTrailEffect").base<CEffect>();
}

}  // namespace kvrn
