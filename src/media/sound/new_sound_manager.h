// All music and sound effects of the client.
//
// The scripts decide what is played: they know which clip an event's name stands for, and they give
// out the handles. Everybody else asks for an event by its name:
//   if (NewSoundManager::Inst) handle = NewSoundManager::Inst->Motor_PlayerSound("card_deal");
#pragma once

#include <deque>

#include "engine/scene/component.h"
#include "engine/sound/sound_mixer.h"

namespace kvrn {

using namespace engine;

class SoundEvent;
class SoundGroup;

enum class SoundEventPriority : int32_t { LOWER, NORMAL, HIGH };
enum class SoundType : int32_t { MUSIC = 1, SFX };
enum class SoundErrorCode : int32_t {
  SOUND_ERROR_SWITCHER_OFF = -1,
  SOUND_ERROR_TYPE_NOT_MATCH = -2,
  SOUND_ERROR_UNKNOWN = -3,
};

// Sets a volume of 0..1 as decibels, -80 at least. Nothing happens without a mixer.
void setMixerVolume(SoundMixer* mixer, const std::string& parameter, float volume);

class NewSoundManager final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<NewSoundManager>& c);
  NewSoundManager();

  static inline Ref<NewSoundManager> Inst;

  // --- For everybody ---
  // Answers the handle of the sound; -1 while no script plays any.
  int32_t Motor_PlayerSound(const std::string& eventName);
  void Motor_StopSound(int32_t id);

  // The player's choice. With music off, music plays on without being heard.
  bool EnableMusic();
  void setEnableMusic(bool enable);
  bool EnableSfx();
  void setEnableSfx(bool enable);
  // Another name for the effects.
  bool EnableEventSound();
  void setEnableEventSound(bool enable);
  // While a voice is recorded or played, effects are silent.
  bool IsRecordingOrSpeaking();
  void setIsRecordingOrSpeaking(bool value);

  void Motor_SetGlobalVolume(float targetVolume);  // 0..1

  // --- For the scripts ---
  static SoundGroup* freeSoundGroup();   // without a limit
  static SoundGroup* limitSoundGroup();  // drops its oldest sounds
  // Who hears the handle of every sound that ends.
  void RegLuaGlobalFunctions(const Callback<void(int32_t)>& action);
  Callback<void(int32_t)> m_NotifySoundPlayEnd;

  // --- For the groups ---
  // Music has two channels that take turns, so that one piece fades out while the next fades in.
  void IncreaseMusicCounter();
  MixerGroup* MusicMixerGroup();
  std::string MusicVolumeString();
  std::string CompressorThresholdString();
  MixerGroup* SoundMixerGroup();

  // Players that are idle. They are used again and again.
  void GrowEventCache(int32_t cnt);
  SoundEvent* FetchEvent();
  void PutbackEvent(SoundEvent* soundEvent);

  static inline std::string SOUND_MANAGER_OWNER_NAME = "SoundManager";  // of the clips that play
  static inline int32_t LIMIT_SOUND_GROUP_MAX_COUNT = 10;
  static inline float FadeInDuration = 0.5f, FadeOutDuration = 0.5f;  // seconds

  void onCreated() override;

 private:
  void SetVolume(SoundMixer* mixer, const std::string& exposedParam, float targetVolume);

  std::deque<Ref<SoundEvent>> m_ListCacheSoundEvent;
  Ref<MixerGroup> m_MasterAudioMixerGroup, m_Music0AudioMixerGroup, m_Music1AudioMixerGroup;
  Ref<MixerGroup> m_SoundAudioMixerGroup;
  int32_t _musicCounter = 0;
  bool isRecordingOrSpeaking_ = false;
  Ref<SoundGroup> m_FreeSoundGroup, m_LimitSoundGroup;
};

}  // namespace kvrn
