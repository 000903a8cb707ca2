/*
 * Hands sounds asked for by name to the scripts, keeps the player's sound switches, picks mixer
 * channels and lends out idle SoundEvent players. The switches live in the player's LocalData
 * record, not here, so they are read afresh at each question. The three music getters depend on
 * the parity of _musicCounter and belong together between two calls of IncreaseMusicCounter.
 * FetchEvent and PutbackEvent work on one queue, which GrowEventCache fills. onCreated sets Inst,
 * and the static group getters need it, so the manager must be created before they are called.
 */
#include "media/sound/new_sound_manager.h"

#include "app/app_client.h"
#include "core/helpers/utilities.h"
#include "core/local_data.h"
#include "core/script/lua_notify_handler.h"
#include "media/sound/sound_event.h"
#include "media/sound/sound_group.h"

namespace kvrn {

namespace {

static const Enumeration priorities(
    "Pellux.Engine.NewSoundManager.SoundEventPriority",
    constants<SoundEventPriority::LOWER, SoundEventPriority::NORMAL, SoundEventPriority::HIGH>);
static const Enumeration types("Pellux.Engine.NewSoundManager.SoundType",
                               constants<SoundType::MUSIC, SoundType::SFX>);
static const Enumeration errors(
    "Pellux.Engine.NewSoundManager.SoundErrorCode",
    constants<SoundErrorCode::SOUND_ERROR_SWITCHER_OFF, SoundErrorCode::SOUND_ERROR_TYPE_NOT_MATCH,
              SoundErrorCode::SOUND_ERROR_UNKNOWN>);

// Before there is a player's record, all is on.
LocalData* record() { return CAppClient::Inst ? CAppClient::Inst->GetLocalData() : nullptr; }
// Takes a pointer to the member, so that music and effects share one test. The record is looked up
// at each call, so a record that turns up later counts at once.
bool isOn(bool LocalData::*choice) { return !record() || record()->*choice; }
// Without a record the choice is dropped, not remembered, and isOn goes on answering true.
void turn(bool LocalData::*choice, bool on) {
  if (record()) record()->set(choice, on);
}

}  // namespace

void setMixerVolume(SoundMixer* mixer, const std::string& parameter, float volume) {
  // The mixer counts in decibels: 1 becomes 0, 0.5 about -6 and 0.0001 becomes -80. The clamp
  // comes before the logarithm, since log10 of 0 is minus infinity; a volume above 1 ends as 0
  // decibels.
  if (mixer) mixer->set(parameter, 20 * std::log10(std::clamp(volume, 0.0001f, 1.f)));
}

// The groups are made before a constructor fix runs, so the fix finds them in place. The limit is
// passed as it stands at this moment.
NewSoundManager::NewSoundManager()
    : m_FreeSoundGroup(make<SoundGroup>(-1)),
      m_LimitSoundGroup(make<SoundGroup>(LIMIT_SOUND_GROUP_MAX_COUNT)) {
  if (auto& fix = constructorHotfix<NewSoundManager>) fix(this);
}

void NewSoundManager::onCreated() {
  // This has to come before the assignment: afterwards Inst would be this manager, and an earlier
  // one could no longer be noticed.
  Utilities::CheckMultipleInst(Inst);
  Inst = this;
  // Ten players are made ahead, so that the first sounds need not wait for new objects.
  GrowEventCache(10);
}

// --- Sounds by the names of their events ---

int32_t NewSoundManager::Motor_PlayerSound(const std::string& eventName) {
  // A fix that is set for a method takes over the whole call, and nothing below it runs. The other
  // replaceable methods begin the same way.
  if (auto& fix = hotfix<&NewSoundManager::Motor_PlayerSound>) return fix(this, eventName);
  Ref<LuaNotifyHandler> hub = LuaNotifyHandler::m_notifyCallback;
  // Either the hub or its callback may be unset; -1 then stands in for a handle.
  return hub && hub->NewSoundManager_PlaySound ? hub->NewSoundManager_PlaySound(eventName) : -1;
}

void NewSoundManager::Motor_StopSound(int32_t id) {
  if (auto& fix = hotfix<&NewSoundManager::Motor_StopSound>) return fix(this, id);
  notify<&LuaNotifyHandler::NewSoundManager_StopSound>(id);
}

void NewSoundManager::RegLuaGlobalFunctions(const Callback<void(int32_t)>& action) {
  if (auto& fix = hotfix<&NewSoundManager::RegLuaGlobalFunctions>) return fix(this, action);
  // There is one slot, so a new listener replaces the one before. SoundEvent calls it with the
  // handle when a player that has a clip stops.
  m_NotifySoundPlayEnd = action;
}

SoundGroup* NewSoundManager::freeSoundGroup() {
  if (auto& fix = hotfix<&NewSoundManager::freeSoundGroup>) return fix();
  // The group is reached through Inst, as there is no object of its own in a static call.
  return Inst->m_FreeSoundGroup;
}

SoundGroup* NewSoundManager::limitSoundGroup() {
  if (auto& fix = hotfix<&NewSoundManager::limitSoundGroup>) return fix();
  return Inst->m_LimitSoundGroup;
}

// --- Switches ---

bool NewSoundManager::EnableMusic() {
  if (auto& fix = hotfix<&NewSoundManager::EnableMusic>) return fix(this);
  return isOn(&LocalData::m_BGMusicOn);
}

void NewSoundManager::setEnableMusic(bool enable) {
  if (auto& fix = hotfix<&NewSoundManager::setEnableMusic>) return fix(this, enable);
  turn(&LocalData::m_BGMusicOn, enable);
}

bool NewSoundManager::EnableSfx() {
  if (auto& fix = hotfix<&NewSoundManager::EnableSfx>) return fix(this);
  return isOn(&LocalData::m_SoundOn);
}

void NewSoundManager::setEnableSfx(bool enable) {
  if (auto& fix = hotfix<&NewSoundManager::setEnableSfx>) return fix(this, enable);
  turn(&LocalData::m_SoundOn, enable);
}

bool NewSoundManager::EnableEventSound() {
  if (auto& fix = hotfix<&NewSoundManager::EnableEventSound>) return fix(this);
  // Goes through EnableSfx rather than to the record, so a fix for that method counts here too.
  return EnableSfx();
}

void NewSoundManager::setEnableEventSound(bool enable) {
  if (auto& fix = hotfix<&NewSoundManager::setEnableEventSound>) return fix(this, enable);
  setEnableSfx(enable);
}

bool NewSoundManager::IsRecordingOrSpeaking() {
  if (auto& fix = hotfix<&NewSoundManager::IsRecordingOrSpeaking>) return fix(this);
  return isRecordingOrSpeaking_;
}

void NewSoundManager::setIsRecordingOrSpeaking(bool value) {
  if (auto& fix = hotfix<&NewSoundManager::setIsRecordingOrSpeaking>) return fix(this, value);
  // Keeps the flag alone; neither the mixer nor the stored choice of the player changes.
  isRecordingOrSpeaking_ = value;
}

// --- The mixer ---

void NewSoundManager::SetVolume(SoundMixer* mixer, const std::string& exposedParam,
                                float targetVolume) {
  if (auto& fix = hotfix<&NewSoundManager::SetVolume>) {
    return fix(this, mixer, exposedParam, targetVolume);
  }
  setMixerVolume(mixer, exposedParam, targetVolume);
}

void NewSoundManager::Motor_SetGlobalVolume(float targetVolume) {
  if (auto& fix = hotfix<&NewSoundManager::Motor_SetGlobalVolume>) return fix(this, targetVolume);
  // The mixer group comes from the scene's data and may be unset, in which case the volume stays
  // as it is.
  if (m_MasterAudioMixerGroup) {
    SetVolume(m_MasterAudioMixerGroup->mixer, "global_volume", targetVolume);
  }
}

void NewSoundManager::IncreaseMusicCounter() {
  if (auto& fix = hotfix<&NewSoundManager::IncreaseMusicCounter>) return fix(this);
  // Moves music to the other channel: the counter goes from 0 to 1 and the getters change from
  // music0 to music1, at 2 they are back at music0. Advance it before asking for the channel of a
  // new piece.
  ++_musicCounter;
}

MixerGroup* NewSoundManager::MusicMixerGroup() {
  if (auto& fix = hotfix<&NewSoundManager::MusicMixerGroup>) return fix(this);
  // The same parity chooses the group here and the parameter names below. If one of them were
  // changed alone, a fade would turn the volume of the channel that the piece is not on.
  return _musicCounter % 2 ? m_Music1AudioMixerGroup : m_Music0AudioMixerGroup;
}

std::string NewSoundManager::MusicVolumeString() {
  if (auto& fix = hotfix<&NewSoundManager::MusicVolumeString>) return fix(this);
  // SoundEvent::Using copies the name it is given, so a player keeps its channel when the counter
  // moves on.
  return _musicCounter % 2 ? "volume_music1" : "volume_music0";
}

std::string NewSoundManager::CompressorThresholdString() {
  if (auto& fix = hotfix<&NewSoundManager::CompressorThresholdString>) return fix(this);
  return _musicCounter % 2 ? "threshold_music1" : "threshold_music0";
}

MixerGroup* NewSoundManager::SoundMixerGroup() {
  if (auto& fix = hotfix<&NewSoundManager::SoundMixerGroup>) return fix(this);
  // Effects share a single group, so the music counter plays no part.
  return m_SoundAudioMixerGroup;
}

// --- Idle players ---

void NewSoundManager::GrowEventCache(int32_t cnt) {
  if (auto& fix = hotfix<&NewSoundManager::GrowEventCache>) return fix(this, cnt);
  constexpr int32_t kMost = 1000;
  // Asked for 5000, it logs the error and makes 1000. With 0 or less the loop below makes none.
  if (cnt > kMost) {
    D::LogErrorFormat("NewSoundManager: {0} more players are too many, {1} will do", cnt, kMost);
    cnt = kMost;
  }
  for (int32_t i = 0; i < cnt; ++i) {
    // New players hang below the manager's own object and stay inactive until they are used.
    m_ListCacheSoundEvent.push_back(SoundEvent::CreateTemplate(&object()));
  }
}

SoundEvent* NewSoundManager::FetchEvent() {
  if (auto& fix = hotfix<&NewSoundManager::FetchEvent>) return fix(this);
  // An empty queue grows by two: one player for this caller and one for the next.
  if (m_ListCacheSoundEvent.empty()) GrowEventCache(2);
  // The reference is copied before pop_front destroys the queue's entry. From then on the manager
  // keeps no note of the player, so whoever fetched it has to put it back.
  const Ref<SoundEvent> first = m_ListCacheSoundEvent.front();
  m_ListCacheSoundEvent.pop_front();
  return first;
}

void NewSoundManager::PutbackEvent(SoundEvent* soundEvent) {
  if (auto& fix = hotfix<&NewSoundManager::PutbackEvent>) return fix(this, soundEvent);
  // Joins at the end while FetchEvent takes from the front, so the player that has rested longest
  // goes out first. Put a player back once for each fetch, or two users would share it.
  m_ListCacheSoundEvent.push_back(soundEvent);
}

void NewSoundManager::describe(Class<NewSoundManager>& c) {
  using M = NewSoundManager;
  c.name("Pellux.Engine.NewSoundManager").base<Component>();
  c.fields<&M::Inst, &M::SOUND_MANAGER_OWNER_NAME, &M::LIMIT_SOUND_GROUP_MAX_COUNT,
           &M::FadeInDuration, &M::FadeOutDuration, &M::m_MasterAudioMixerGroup,
           &M::m_Music0AudioMixerGroup, &M::m_Music1AudioMixerGroup, &M::m_SoundAudioMixerGroup>();
  // The listener and the two groups are set at run time, so they are marked as not stored. The
  // mixer groups are not, since nothing here assigns them.
  c.field<&M::m_NotifySoundPlayEnd>().stored(false);
  c.field<&M::m_FreeSoundGroup>().stored(false);
  c.field<&M::m_LimitSoundGroup>().stored(false);

  c.property<&M::freeSoundGroup>();
  c.property<&M::limitSoundGroup>();
  c.property<&M::EnableMusic, &M::setEnableMusic>();
  c.property<&M::EnableSfx, &M::setEnableSfx>();
  c.property<&M::EnableEventSound, &M::setEnableEventSound>();
  c.property<&M::IsRecordingOrSpeaking, &M::setIsRecordingOrSpeaking>();
  c.property<&M::MusicMixerGroup>();
  c.property<&M::MusicVolumeString>();
  c.property<&M::CompressorThresholdString>();
  c.property<&M::SoundMixerGroup>();

  c.methods<&M::RegLuaGlobalFunctions, &M::Motor_PlayerSound, &M::Motor_StopSound,
            &M::Motor_SetGlobalVolume, &M::IncreaseMusicCounter, &M::GrowEventCache, &M::FetchEvent,
            &M::PutbackEvent, &M::SetVolume>();
  c.state<&NewSoundManager::_musicCounter>();
}

}  // namespace kvrn
