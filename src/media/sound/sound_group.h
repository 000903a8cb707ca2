// Sounds that play side by side, each by the handle that the scripts gave it.
#pragma once

#include <unordered_map>

#include "engine/object/description.h"
#include "engine/sound/sound_mixer.h"

namespace kvrn {

using namespace engine;

class SoundEvent;

class SoundGroup final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SoundGroup>& c);
  // With more sounds than that, each new one ends an older one that matters no more than itself.
  // Below 1 there is no limit.
  explicit SoundGroup(int32_t maxActiveSound = -1);

  // Starts a sound and answers its handle, or a SoundErrorCode. The callback hears whether the clip
  // could be loaded.
  int32_t Play2DSound(int32_t handle, int32_t soundType, const std::string& clipResPath,
                      int32_t priority, bool isLoop, const Callback<void(bool)>& finishCallback,
                      float volume);
  int32_t PlayOneShot2DSound(int32_t handle, const std::string& clipResPath, int32_t priority,
                             const Callback<void(bool)>& finishCallback, float volume);

  SoundEvent* GetSoundEvent(int32_t handler);
  bool IsPlaying(int32_t handler);  // from its start to its end, also while it is loaded or paused
  void StopSound(int32_t handler);
  void StopSoundWithFade(int32_t handler, float fadeTime);
  void PauseSound(int32_t handler, bool pause);
  void MuteSound(int32_t handler, bool bMute);
  void SetCompressorThreshold(int32_t handler, float threshold);

 private:
  SoundEvent* UsingSound(int32_t handle, const std::string& clipResPath, int32_t priority,
                         bool loop, MixerGroup* mixerGroup, bool isFade,
                         const std::string& volumeStr, float volume,
                         const std::string& thresholdStr);
  SoundEvent* GetFreeEvent(int32_t priority);
  // Takes back a player that has stopped.
  void ReleaseSound(int32_t handle, SoundEvent* soundEvent);

  int32_t m_MaxActiveSound;
  std::unordered_map<int32_t, Ref<SoundEvent>> m_DictSoundEvent;
  std::vector<Ref<SoundEvent>> m_ListSoundEvent;  // in the order in which they started
};

}  // namespace kvrn
