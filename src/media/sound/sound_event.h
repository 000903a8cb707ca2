// Plays one sound after another, each for a request of its own.
#pragma once

#include <map>

#include "engine/frame/routine.h"
#include "engine/sound/sound_source.h"

namespace kvrn {

using namespace engine;

class SoundEvent final : public Component {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SoundEvent>& c);
  SoundEvent();

  // An idle player on a new object below that one.
  static SoundEvent* CreateTemplate(SceneObject* root);

  // Takes a request. Music fades, on the mixer's parameters of its channel.
  void Using(const std::string& clipResPath, int32_t handle, int32_t priority, bool loop,
             float volume, const Callback<void(int32_t, SoundEvent*)>& onStop,
             MixerGroup* audioMixerGroup, bool fade, const std::string& volumeStr,
             const std::string& compressorThresholdStr);
  // Both load the clip first, and tell whether that has worked.
  void Play2DSound(const std::string& clipResPath, bool defaultPaused,
                   const Callback<void(bool)>& finishCallback);
  void PlayOneShot2DSound(const std::string& clipResPath,  // stops by itself
                          const Callback<void(bool)>& finishCallback);

  void StopSound();
  void Discard();
  // Lowers all effects together with this sound.
  void DiscardWithFade(float fadeTime);
  void PauseSound(bool pause);
  void MuteSound(bool bMute);
  void SetVolume(float volume);
  void SetCompressorThreshold(float threshold);

  float usingTime();  // when the request came, in seconds of real time since the start
  int32_t priority();
  int32_t handle();
  SoundSource* audioSource();
  std::string soundResPath();
  bool isStopping() const { return fade_ == Fade::Out || fade_ == Fade::OutWithEffects; }

  void onCreated() override;
  void onDisabled() override;

 private:
  // What the running fade is for.
  enum class Fade { None, In, Pause, Out, OutWithEffects };

  void load(const std::string& clipResPath, bool isOneShot,
            const Callback<void(bool)>& finishCallback);
  void start(SoundClip* clip, bool isOneShot);
  void Set2DSoundInfo(SoundClip* clip);
  void TryFadeInMusic();
  void fade(Fade kind, const std::string& exposedParam, float duration, float targetVolume,
            const Callback<void()>& finishCallback);
  Routine StartFade(SoundMixer* mixer, const std::string& exposedParam, float duration,
                    float targetVolume, const Callback<void()>& finishCallback);
  void SetVolume(SoundMixer* mixer, const std::string& exposedParam, float targetVolume);
  void StopFadeCoroutine();
  void InvokeStop();
  void StopSoundWithFade();
  void StopSoundNoFade();
  void PauseSoundWithFade(bool pause);
  void PauseSoundNoFade(bool pause);
  void _StopSound_NotifyLua();
  void release();
  SoundMixer* mixer() const;

  Ref<SoundSource> m_AudioSource;
  int32_t m_Priority = 0;
  float m_UsingTime = 0;
  Callback<void(int32_t, SoundEvent*)> m_OnStop;
  int32_t m_SoundHandle = 0;
  std::string m_SoundResPath;
  RoutineHandle m_FadeCoroutine;
  bool m_Fade = false;
  std::string m_VolumeStr, m_CompressorThresholdStr;

  Fade fade_ = Fade::None;
  bool isPaused_ = false;
  // Each request has a number: a clip that arrives late, and who waits for a sound's end, act for
  // their own request only.
  uint64_t request_ = 0;
  // Who was raised last on each channel of the music: fades of others there end at once.
  static inline std::map<std::string, Ref<SoundEvent>> latestOn_;
};

}  // namespace kvrn
