/*
 * Starts sounds under handles given by the caller and keeps each of them, in a map by handle and
 * in a list by age, until its end is reported. A start runs from Play2DSound, which checks the
 * request, to UsingSound, which fetches a player from the manager and records it, and then to the
 * player, which loads the clip. The way back is the callback that UsingSound gives the player: it
 * leads to ReleaseSound, which drops the player from both containers and returns it to the
 * manager. Map and list have to change together, since look-ups go by the map while the limit is
 * counted on the list.
 */
#include "media/sound/sound_group.h"

#include "core/logger.h"
#include "media/sound/new_sound_manager.h"
#include "media/sound/sound_event.h"

namespace kvrn {

SoundGroup::SoundGroup(int32_t maxActiveSound) : m_MaxActiveSound(maxActiveSound) {
  // Runs in addition to the initialisation above, whereas a hotfix of one of the methods below
  // takes the place of its whole body.
  if (auto& fix = constructorHotfix<SoundGroup>) fix(this, maxActiveSound);
}

// --- Starting ---

int32_t SoundGroup::Play2DSound(int32_t handle, int32_t soundType, const std::string& clipResPath,
                                int32_t priority, bool isLoop,
                                const Callback<void(bool)>& finishCallback, float volume) {
  if (auto& fix = hotfix<&SoundGroup::Play2DSound>) {
    return fix(this, handle, soundType, clipResPath, priority, isLoop, finishCallback, volume);
  }
  // Handles and error codes share one return value. A refusal is told by that value alone:
  // finishCallback isn't called for it.
  auto refuse = [](SoundErrorCode code) { return static_cast<int32_t>(code); };
  const Ref<NewSoundManager> manager = NewSoundManager::Inst;
  const bool isMusic = soundType == static_cast<int32_t>(SoundType::MUSIC);
  if (!isMusic && soundType != static_cast<int32_t>(SoundType::SFX)) {
    D::Log("SoundGroup:Play2DSound error, wrong soundType!");
    return refuse(SoundErrorCode::SOUND_ERROR_TYPE_NOT_MATCH);
  }
  if (!isMusic && !manager->EnableSfx()) return refuse(SoundErrorCode::SOUND_ERROR_SWITCHER_OFF);
  if (clipResPath.empty()) return refuse(SoundErrorCode::SOUND_ERROR_UNKNOWN);
  // A sound that is fading out still holds its handle, because the map lets go of it only in
  // ReleaseSound.
  if (IsPlaying(handle)) {
    D::LogErrorFormat("SoundGroup:Play2DSound error, handle {0} still plays", handle);
    return refuse(SoundErrorCode::SOUND_ERROR_UNKNOWN);
  }

  SoundEvent* sound = nullptr;
  if (isMusic) {
    manager->IncreaseMusicCounter();
    sound = UsingSound(handle, clipResPath, priority, isLoop, manager->MusicMixerGroup(), true,
                       manager->MusicVolumeString(), volume, manager->CompressorThresholdString());
  } else {
    sound = UsingSound(handle, clipResPath, priority, isLoop, manager->SoundMixerGroup(), false, "",
                       volume, "");
  }
  // Null means that there was no player to be had, or that the handle was taken while room was
  // being made.
  if (!sound) return refuse(SoundErrorCode::SOUND_ERROR_UNKNOWN);
  // With music switched off, a looped piece still takes its handle but starts paused, while
  // effects were refused above.
  if (isLoop)
    sound->Play2DSound(clipResPath, isMusic && !manager->EnableMusic(), finishCallback);
  else
    sound->PlayOneShot2DSound(clipResPath, finishCallback);
  // Only says that the player has taken the request. Whether the clip could be loaded is told to
  // finishCallback.
  return handle;
}

int32_t SoundGroup::PlayOneShot2DSound(int32_t handle, const std::string& clipResPath,
                                       int32_t priority, const Callback<void(bool)>& finishCallback,
                                       float volume) {
  if (auto& fix = hotfix<&SoundGroup::PlayOneShot2DSound>) {
    return fix(this, handle, clipResPath, priority, finishCallback, volume);
  }
  // A one-shot is an effect without a loop, so it passes the same checks: with effects switched
  // off it gets SOUND_ERROR_SWITCHER_OFF too.
  return Play2DSound(handle, static_cast<int32_t>(SoundType::SFX), clipResPath, priority, false,
                     finishCallback, volume);
}

SoundEvent* SoundGroup::UsingSound(int32_t handle, const std::string& clipResPath, int32_t priority,
                                   bool loop, MixerGroup* mixerGroup, bool isFade,
                                   const std::string& volumeStr, float volume,
                                   const std::string& thresholdStr) {
  if (auto& fix = hotfix<&SoundGroup::UsingSound>) {
    return fix(this, handle, clipResPath, priority, loop, mixerGroup, isFade, volumeStr, volume,
               thresholdStr);
  }
  const Ref<SoundEvent> sound = GetFreeEvent(priority);
  if (!sound) return nullptr;
  // Making room for it has told scripts of a sound's end: they may have taken the handle.
  if (!m_DictSoundEvent.try_emplace(handle, sound).second) {
    // Nothing has recorded this player yet, so ReleaseSound would not return it; it has to go back
    // from here.
    NewSoundManager::Inst->PutbackEvent(sound);
    return nullptr;
  }
  // Both containers know the player before it gets the request, so that an end reported from then
  // on finds it in the list and isn't taken for a repeated release.
  m_ListSoundEvent.push_back(sound);
  sound->Using(
      clipResPath, handle, priority, loop, volume,
      [group = Ref<SoundGroup>(this)](int32_t ended, SoundEvent* soundEvent) {
        group->ReleaseSound(ended, soundEvent);
      },
      mixerGroup, isFade, volumeStr, thresholdStr);
  return sound;
}

SoundEvent* SoundGroup::GetFreeEvent(int32_t priority) {
  if (auto& fix = hotfix<&SoundGroup::GetFreeEvent>) return fix(this, priority);
  // Each turn ends one sound. Scripts may answer with new ones, so there are only so many turns.
  for (size_t turns = m_MaxActiveSound < 1 ? 0 : m_ListSoundEvent.size(); turns > 0; --turns) {
    // The oldest of those with the lowest priority; sounds that fade out have made room already.
    SoundEvent* victim = nullptr;
    // Starting at the new sound's own priority means that nothing more important can be chosen.
    // For a request of 2 and a list of 3, 2, 1, 1, the 3 is skipped, the 2 is taken, the first 1
    // replaces it, and the second 1 loses the tie because it is younger.
    int32_t lowest = priority, playing = 0;
    for (const Ref<SoundEvent>& sound : m_ListSoundEvent) {
      if (sound->isStopping()) continue;
      ++playing;
      const int32_t its = sound->priority();
      if (its > lowest || (its == lowest && victim)) continue;
      victim = sound;
      lowest = its;
    }
    // The new sound isn't counted yet. With a limit of 3 and three sounds playing, nothing ends
    // and it becomes the fourth; with four playing, one is ended first. If all the others matter
    // more, there is no victim and the new sound starts all the same.
    if (playing <= m_MaxActiveSound || !victim) break;
    // Called after the loop, not in it: a sound that ends may come back through ReleaseSound,
    // which erases from the list that the loop walks.
    victim->StopSound();
  }
  return NewSoundManager::Inst->FetchEvent();
}

// --- What plays ---

SoundEvent* SoundGroup::GetSoundEvent(int32_t handler) {
  if (auto& fix = hotfix<&SoundGroup::GetSoundEvent>) return fix(this, handler);
  auto found = m_DictSoundEvent.find(handler);
  return found == m_DictSoundEvent.end() ? nullptr : found->second.get();
}

bool SoundGroup::IsPlaying(int32_t handler) {
  if (auto& fix = hotfix<&SoundGroup::IsPlaying>) return fix(this, handler);
  return m_DictSoundEvent.count(handler);
}

void SoundGroup::StopSound(int32_t handler) {
  if (auto& fix = hotfix<&SoundGroup::StopSound>) return fix(this, handler);
  // A handle that isn't found is passed over in silence, for instance when its sound has already
  // ended. Pausing, muting and setting the threshold log an error instead.
  if (SoundEvent* sound = GetSoundEvent(handler)) sound->StopSound();
}

void SoundGroup::StopSoundWithFade(int32_t handler, float fadeTime) {
  if (auto& fix = hotfix<&SoundGroup::StopSoundWithFade>) return fix(this, handler, fadeTime);
  if (SoundEvent* sound = GetSoundEvent(handler)) sound->DiscardWithFade(fadeTime);
}

void SoundGroup::PauseSound(int32_t handler, bool pause) {
  if (auto& fix = hotfix<&SoundGroup::PauseSound>) return fix(this, handler, pause);
  if (SoundEvent* sound = GetSoundEvent(handler)) return sound->PauseSound(pause);
  D::LogError("PauseSound not found " + std::to_string(handler));
}

void SoundGroup::MuteSound(int32_t handler, bool bMute) {
  if (auto& fix = hotfix<&SoundGroup::MuteSound>) return fix(this, handler, bMute);
  if (SoundEvent* sound = GetSoundEvent(handler)) return sound->MuteSound(bMute);
  D::LogError("MuteSound not found " + std::to_string(handler));
}

void SoundGroup::SetCompressorThreshold(int32_t handler, float threshold) {
  if (auto& fix = hotfix<&SoundGroup::SetCompressorThreshold>) return fix(this, handler, threshold);
  if (SoundEvent* sound = GetSoundEvent(handler)) return sound->SetCompressorThreshold(threshold);
  D::LogError("SetCompressorThreshold not found " + std::to_string(handler));
}

void SoundGroup::ReleaseSound(int32_t handle, SoundEvent* soundEvent) {
  if (auto& fix = hotfix<&SoundGroup::ReleaseSound>) return fix(this, handle, soundEvent);
  // The list decides whether this is the first release. A repeated one stops here, before it could
  // erase a newer sound that has the same handle by now, or put the player back twice.
  if (std::erase(m_ListSoundEvent, soundEvent) == 0) {
    return D::LogWarning("Repeated release sound:" + std::to_string(handle));
  }
  m_DictSoundEvent.erase(handle);
  NewSoundManager::Inst->PutbackEvent(soundEvent);
}

void SoundGroup::describe(Class<SoundGroup>& c) {
  c.name("Pellux.Engine.SoundGroup").base<Object>();
  c.field<&SoundGroup::m_MaxActiveSound>();
  // UsingSound, GetFreeEvent and ReleaseSound are registered as well, although they are private in
  // C++.
  c.methods<&SoundGroup::Play2DSound, &SoundGroup::PlayOneShot2DSound, &SoundGroup::GetSoundEvent,
            &SoundGroup::IsPlaying, &SoundGroup::StopSound, &SoundGroup::StopSoundWithFade,
            &SoundGroup::PauseSound, &SoundGroup::MuteSound, &SoundGroup::SetCompressorThreshold,
            &SoundGroup::UsingSound, &SoundGroup::GetFreeEvent, &SoundGroup::ReleaseSound>();
  c.state<&SoundGroup::m_DictSoundEvent, &SoundGroup::m_ListSoundEvent>();
}

}  // namespace kvrn
