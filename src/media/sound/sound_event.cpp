/*
 * Plays one clip at a time on a SoundSource and then returns to rest, ready for another use. Using
 * sets the player up and has to come first; Play2DSound or PlayOneShot2DSound then loads the clip,
 * start sets it going, and StopSoundNoFade ends it through release. Each load and each release
 * raises request_, by which late loads and old routines see that their use is over. Fades turn a
 * named mixer parameter, not the source's own volume, and latestOn_ notes which player last
 * claimed that parameter.
 */
#include "media/sound/sound_event.h"

#include "core/script/lua_host_manager.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"
#include "media/sound/new_sound_manager.h"
#include "media/sound/sound_cache_manager.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager.h"

namespace kvrn {

namespace {

constexpr const char* kEffectsVolume = "volume";

// The owner must be the one that load names in GetAsset, or the hold given back would not be the
// one taken.
void giveBack(const std::string& clipResPath) {
  ResourceManager::Instance()->DestroyOrCancelAsset(clipResPath,
                                                    NewSoundManager::SOUND_MANAGER_OWNER_NAME);
}

}  // namespace

SoundEvent::SoundEvent() {
  if (auto& fix = constructorHotfix<SoundEvent>) fix(this);
}

SoundEvent* SoundEvent::CreateTemplate(SceneObject* root) {
  if (auto& fix = hotfix<&SoundEvent::CreateTemplate>) return fix(root);
  if (!root) {
    D::LogError("SoundEvent: there is no object to make the player on");
    return nullptr;
  }
  SceneObject* object = SceneObject::create("SoundEvent", &root->transform());
  auto* sound = object->add<SoundEvent>();
  // A player at rest sits on an inactive object. Using wakes it and release sends it back.
  object->setActive(false);
  return sound;
}

void SoundEvent::onCreated() {
  m_AudioSource = object().get<SoundSource>();
  // Using activates the object before a clip is there; the sound must wait until start plays it.
  m_AudioSource->playsWhenEnabled = false;
}

// The object may become inactive together with all above it.
void SoundEvent::onDisabled() { StopFadeCoroutine(); }

// --- Starting ---

void SoundEvent::Using(const std::string& clipResPath, int32_t handle, int32_t priority, bool loop,
                       float volume, const Callback<void(int32_t, SoundEvent*)>& onStop,
                       MixerGroup* audioMixerGroup, bool fade, const std::string& volumeStr,
                       const std::string& compressorThresholdStr) {
  if (auto& fix = hotfix<&SoundEvent::Using>) {
    return fix(this, clipResPath, handle, priority, loop, volume, onStop, audioMixerGroup, fade,
               volumeStr, compressorThresholdStr);
  }
  // The object has to be active for the fades: on an inactive one, TryFadeInMusic sets the full
  // volume at once.
  object().setActive(true);
  m_SoundResPath = clipResPath;
  m_SoundHandle = handle;
  m_Priority = priority;
  m_OnStop = onStop;
  m_UsingTime = static_cast<float>(engine::clock().realTime());
  m_Fade = fade;
  m_VolumeStr = volumeStr;
  m_CompressorThresholdStr = compressorThresholdStr;
  // PlayOneShot2DSound relies on this reset, as it sets no paused state itself.
  isPaused_ = false;

  m_AudioSource->setLoops(loop);
  // This is the source's own volume. Fades work on the mixer, so the value given here survives
  // them.
  m_AudioSource->setVolume(volume);
  // A player is used again and again, so a mute and a position left from its last use are cleared.
  m_AudioSource->isMuted = false;
  m_AudioSource->setPosition(0);
  m_AudioSource->output = audioMixerGroup;
}

void SoundEvent::Play2DSound(const std::string& clipResPath, bool defaultPaused,
                             const Callback<void(bool)>& finishCallback) {
  if (auto& fix = hotfix<&SoundEvent::Play2DSound>) {
    return fix(this, clipResPath, defaultPaused, finishCallback);
  }
  // Set before the load, because start reads it when the clip arrives. PauseSound may still change
  // it in between.
  isPaused_ = defaultPaused;
  load(clipResPath, false, finishCallback);
}

void SoundEvent::PlayOneShot2DSound(const std::string& clipResPath,
                                    const Callback<void(bool)>& finishCallback) {
  if (auto& fix = hotfix<&SoundEvent::PlayOneShot2DSound>) {
    return fix(this, clipResPath, finishCallback);
  }
  // The cache takes a second hold under its own name, so the clip can stay loaded after this
  // player gives its hold back. Play2DSound takes none.
  SoundCacheManager::Instance()->OnPlaySound(clipResPath);
  load(clipResPath, true, finishCallback);
}

void SoundEvent::load(const std::string& clipResPath, bool isOneShot,
                      const Callback<void(bool)>& finishCallback) {
  // Raising request_ makes any earlier load stale. If load 5 is under way when load 6 begins, the
  // clip of 5 finds 6 in request_, is given back and leaves the player alone.
  auto settled = [self = Ref<SoundEvent>(this), request = ++request_, clipResPath, isOneShot,
                  finishCallback](const Ref<SoundClip>& clip, bool isHeld) {
    const bool isWanted = self && self->request_ == request;
    if (isWanted && clip) {
      self->start(clip, isOneShot);
    } else {
      // StopSoundNoFade gives a clip back only if the source has one, so a load that never started
      // has to return its hold here.
      if (isHeld) giveBack(clipResPath);
      if (isWanted) self->StopSoundNoFade();
    }
    // Called even when the player has moved on: true means that the clip was loaded, not that it
    // was started. After a failed load, the stop above has been reported first.
    finishCallback(clip != nullptr);
  };
  ResourceManager::Instance()
      ->GetAsset<SoundClip>(clipResPath, NewSoundManager::SOUND_MANAGER_OWNER_NAME)
      ->OnPromiseEvent(
          [settled](const Ref<SoundClip>& clip) { settled(clip, clip != nullptr); },
          [settled, clipResPath](const Failure& failure) {
            D::LogError("SoundManager Play2DSound load audio clip failed, res path is: " +
                        clipResPath + ", exception is: " + failure.message());
            // A cancelled load has no hold to return; after other failures it is still given back.
            settled(nullptr, !failure.as<ResourceCancelException>());
          });
}

void SoundEvent::start(SoundClip* clip, bool isOneShot) {
  Set2DSoundInfo(clip);
  m_AudioSource->play();
  // Paused after play rather than left unplayed, so that the source reports itself as paused and
  // can be resumed.
  if (isPaused_) m_AudioSource->pause();
  if (isOneShot) {
    // Claiming the channel makes another player's fade on it break off at its next step, instead
    // of pulling this sound down.
    latestOn_[m_VolumeStr] = this;
    // The last sound on this channel may have left it silent.
    SetVolume(mixer(), m_VolumeStr, 1);
    // A one-shot sound has to notice its own end. One from Play2DSound gets no such watch and
    // lasts until it is told to stop.
    InvokeStop();
  } else if (!isPaused_) {
    TryFadeInMusic();
  }
}

void SoundEvent::Set2DSoundInfo(SoundClip* clip) {
  if (auto& fix = hotfix<&SoundEvent::Set2DSoundInfo>) return fix(this, clip);
  m_AudioSource->setClip(clip);
  m_AudioSource->spatialBlend = 0;
}

void SoundEvent::InvokeStop() {
  if (auto& fix = hotfix<&SoundEvent::InvokeStop>) return fix(this);
  // The lambda captures nothing on purpose: parameters are copied into the coroutine's frame,
  // while captures would vanish with the temporary lambda at the first wait. A changed request_
  // ends the watch without stopping the newer sound.
  runRoutine([](Ref<SoundEvent> self, uint64_t request) -> Routine {
    while (self && self->request_ == request && self->m_AudioSource) {
      // A paused source is not playing either, so both are asked; otherwise a pause would count as
      // the end.
      if (!self->m_AudioSource->isPlaying() && !self->m_AudioSource->isPaused()) {
        co_return self->StopSound();
      }
      co_await nextFrame();
    }
  }(this, request_));
}

// --- Fades ---

SoundMixer* SoundEvent::mixer() const {
  return m_AudioSource->output ? m_AudioSource->output->mixer.get() : nullptr;
}

void SoundEvent::SetVolume(SoundMixer* mixer, const std::string& exposedParam, float targetVolume) {
  using Mixed = void(SoundMixer*, const std::string&, float);
  // SetVolume has two overloads, and the type says which of them the fix replaces.
  if (auto& fix = hotfix<overload<Mixed>(&SoundEvent::SetVolume)>) {
    return fix(this, mixer, exposedParam, targetVolume);
  }
  setMixerVolume(mixer, exposedParam, targetVolume);
}

void SoundEvent::TryFadeInMusic() {
  if (auto& fix = hotfix<&SoundEvent::TryFadeInMusic>) return fix(this);
  auto setVolume = [this](float volume) { SetVolume(mixer(), m_VolumeStr, volume); };
  // Without a fade the volume still has to be set, since the last sound may have left the channel
  // silent.
  if (!m_Fade || !object().isActive()) return setVolume(1);
  // StartFade begins at the volume it reads from the mixer, so the channel must be silent first.
  // With 0.5 seconds, the volume is near 0.5, about -6 decibels, after 0.25.
  setVolume(0);
  fade(Fade::In, m_VolumeStr, NewSoundManager::FadeInDuration, 1, [=] { setVolume(1); });
}

void SoundEvent::fade(Fade kind, const std::string& exposedParam, float duration,
                      float targetVolume, const Callback<void()>& finishCallback) {
  // A player runs one fade at a time. The one stopped here never calls its finishCallback.
  StopFadeCoroutine();
  fade_ = kind;
  // Only a fade towards sound claims the channel. A fade to silence does not, so it gives way to a
  // newcomer.
  if (targetVolume > 0) latestOn_[exposedParam] = this;
  // Its end may have come by now, and brought another fade.
  RoutineHandle running =
      startRoutine(*this, StartFade(mixer(), exposedParam, duration, targetVolume, finishCallback));
  if (running && !running->ended()) m_FadeCoroutine = running;
}

Routine SoundEvent::StartFade(SoundMixer* mixer, const std::string& exposedParam, float duration,
                              float targetVolume, const Callback<void()>& finishCallback) {
  if (auto& fix = hotfix<&SoundEvent::StartFade>) {
    return fix(this, mixer, exposedParam, duration, targetVolume, finishCallback);
  }
  // The strings are taken by value, because the routine lives on over many frames while the
  // player's own may change.
  return [](Ref<SoundEvent> self, Ref<SoundMixer> mixer, std::string parameter, float duration,
            float target, Callback<void()> finish) -> Routine {
    // The reverse of setMixerVolume: -20 decibels give 0.1, and 0 give 1. Starting from the
    // present volume lets a fade turn round halfway without a jump.
    const float from = mixer ? std::pow(10.f, mixer->get(parameter) / 20) : 1;
    const float to = std::clamp(target, 0.0001f, 1.f);
    for (float elapsed = 0; elapsed < duration;) {
      // Another player has claimed the channel, so its volume is left alone from here on. The
      // finish below still runs, and a sound that was fading out is stopped early.
      if (const Ref<SoundEvent> latest = latestOn_[parameter]; latest && latest != self) break;
      elapsed += engine::clock().frameTime();
      // The cap keeps the last step on the target: with 0.5 seconds and frames of 0.2, the shares
      // are 0.4, 0.8 and then 1 instead of 1.2.
      self->SetVolume(mixer, parameter, std::lerp(from, to, std::min(elapsed / duration, 1.f)));
      co_await nextFrame();
    }
    // Cleared before finish, which may stop the player or begin another fade. Otherwise
    // StopFadeCoroutine would try to stop this very routine from within.
    self->m_FadeCoroutine = nullptr;
    self->fade_ = Fade::None;
    finish();
  }(this, mixer, exposedParam, duration, targetVolume, finishCallback);
}

void SoundEvent::StopFadeCoroutine() {
  if (auto& fix = hotfix<&SoundEvent::StopFadeCoroutine>) return fix(this);
  stopRoutine(std::exchange(m_FadeCoroutine, nullptr));
  // A fade from DiscardWithFade lowers a parameter that other sounds may share, so breaking it off
  // must bring the volume back. Other fades leave their channel where it stands.
  if (std::exchange(fade_, Fade::None) == Fade::OutWithEffects) {
    SetVolume(mixer(), kEffectsVolume, 1);
  }
}

// --- Stopping ---

void SoundEvent::StopSound() {
  if (auto& fix = hotfix<&SoundEvent::StopSound>) return fix(this);
  if (m_Fade && object().isActive())
    StopSoundWithFade();
  else
    StopSoundNoFade();
}

void SoundEvent::Discard() {
  if (auto& fix = hotfix<&SoundEvent::Discard>) return fix(this);
  StopSound();
}

void SoundEvent::StopSoundWithFade() {
  if (auto& fix = hotfix<&SoundEvent::StopSoundWithFade>) return fix(this);
  // Without a clip there is nothing to hear fade. If one is still loading, the release raises
  // request_, and the clip is given back when it arrives.
  if (!m_AudioSource->clip()) return StopSoundNoFade();
  fade(Fade::Out, m_VolumeStr, NewSoundManager::FadeOutDuration, 0, [this] { StopSoundNoFade(); });
}

void SoundEvent::DiscardWithFade(float fadeTime) {
  if (auto& fix = hotfix<&SoundEvent::DiscardWithFade>) return fix(this, fadeTime);
  if (!m_AudioSource->clip() || !object().isActive()) return StopSoundNoFade();
  // Fades the common effects parameter instead of m_VolumeStr, so whatever else depends on it on
  // this mixer fades along.
  fade(Fade::OutWithEffects, kEffectsVolume, fadeTime, 0, [this] {
    // fade_ is already None when the finish runs, so StopFadeCoroutine will not restore the
    // volume; it has to happen here.
    SetVolume(mixer(), kEffectsVolume, 1);
    StopSoundNoFade();
  });
}

void SoundEvent::StopSoundNoFade() {
  if (auto& fix = hotfix<&SoundEvent::StopSoundNoFade>) return fix(this);
  StopFadeCoroutine();
  const bool hadClip = m_AudioSource->clip();
  // Copied now, because release clears the path and a listener may already have put another in its
  // place.
  const std::string clipPath = m_SoundResPath;
  const uint64_t request = request_;
  if (hadClip) {
    m_AudioSource->stop();
    m_AudioSource->setClip(nullptr);
    // Scripts hear only of sounds that had a clip. After a failed load, release still tells
    // m_OnStop.
    _StopSound_NotifyLua();
  }
  // Whoever heard of it may have stopped the player once more, and used it again.
  if (request_ == request) release();
  // Comes last, when the source has let go of the clip, and is owed even if the player is in use
  // again.
  if (hadClip) giveBack(clipPath);
}

void SoundEvent::_StopSound_NotifyLua() {
  if (auto& fix = hotfix<&SoundEvent::_StopSound_NotifyLua>) return fix(this);
  const Ref<NewSoundManager> manager = NewSoundManager::Inst;
  if (!LuaHostManager::GetLuaEnv() || !manager) return;
  // The handle is still the ended sound's, as release clears it later.
  D::guarded([&] { manager->m_NotifySoundPlayEnd(m_SoundHandle); });
}

void SoundEvent::release() {
  // From here on, a load under way and the watch for the end both see that this use is over.
  const uint64_t ended = ++request_;
  // Given up only if still held, so that the claim of a newer player on the same channel stays.
  if (latestOn_[m_VolumeStr] == this) latestOn_[m_VolumeStr] = nullptr;
  // Taken out before the call, so a listener that stops the player again is not called a second
  // time.
  const auto onStop = std::exchange(m_OnStop, {});
  D::guarded([&] { onStop(m_SoundHandle, this); });
  // The listener may have started the player anew. If ended is 7 and a new load has made request_
  // 8, clearing now would wipe the new handle and switch the new sound off.
  if (request_ != ended) return;
  m_SoundHandle = 0;
  m_SoundResPath.clear();
  object().setActive(false);
}

// --- Pausing and settings ---

void SoundEvent::PauseSound(bool pause) {
  if (auto& fix = hotfix<&SoundEvent::PauseSound>) return fix(this, pause);
  // A pause would start a fade of its own and so cancel the one that ends the sound, along with
  // its finish.
  if (isStopping()) return;
  isPaused_ = pause;
  if (!m_AudioSource->clip()) return;  // it will start so
  if (m_Fade)
    PauseSoundWithFade(pause);
  else
    PauseSoundNoFade(pause);
}

void SoundEvent::PauseSoundWithFade(bool pause) {
  if (auto& fix = hotfix<&SoundEvent::PauseSoundWithFade>) return fix(this, pause);
  // A fade needs an active object, so the source is switched directly.
  if (!object().isActive()) return PauseSoundNoFade(pause);
  fade(Fade::Pause, m_VolumeStr,
       pause ? NewSoundManager::FadeOutDuration : NewSoundManager::FadeInDuration, pause ? 0 : 1,
       [=, this] { PauseSoundNoFade(pause); });
}

void SoundEvent::PauseSoundNoFade(bool pause) {
  if (auto& fix = hotfix<&SoundEvent::PauseSoundNoFade>) return fix(this, pause);
  if (pause)
    m_AudioSource->pause();
  else
    m_AudioSource->resume();
}

void SoundEvent::MuteSound(bool bMute) {
  if (auto& fix = hotfix<&SoundEvent::MuteSound>) return fix(this, bMute);
  if (m_AudioSource) m_AudioSource->isMuted = bMute;
}

void SoundEvent::SetVolume(float volume) {
  if (auto& fix = hotfix<overload<void(float)>(&SoundEvent::SetVolume)>) return fix(this, volume);
  m_AudioSource->setVolume(volume);
}

void SoundEvent::SetCompressorThreshold(float threshold) {
  if (auto& fix = hotfix<&SoundEvent::SetCompressorThreshold>) return fix(this, threshold);
  // The name comes from Using and may be empty; then there is no parameter to set.
  if (m_CompressorThresholdStr.empty()) {
    return D::LogError("SetCompressorThreshold m_CompressorThresholdStr == null");
  }
  // The threshold goes to the mixer as given, without the conversion to decibels that volumes get.
  if (SoundMixer* mixed = mixer()) mixed->set(m_CompressorThresholdStr, threshold);
}

// --- What it plays ---

float SoundEvent::usingTime() {
  if (auto& fix = hotfix<&SoundEvent::usingTime>) return fix(this);
  return m_UsingTime;
}

int32_t SoundEvent::priority() {
  if (auto& fix = hotfix<&SoundEvent::priority>) return fix(this);
  return m_Priority;
}

int32_t SoundEvent::handle() {
  if (auto& fix = hotfix<&SoundEvent::handle>) return fix(this);
  // Is 0 after a release, until the next Using. The time and the priority keep their last values
  // meanwhile.
  return m_SoundHandle;
}

SoundSource* SoundEvent::audioSource() {
  if (auto& fix = hotfix<&SoundEvent::audioSource>) return fix(this);
  return m_AudioSource;
}

std::string SoundEvent::soundResPath() {
  if (auto& fix = hotfix<&SoundEvent::soundResPath>) return fix(this);
  return m_SoundResPath;
}

void SoundEvent::describe(Class<SoundEvent>& c) {
  c.name("Pellux.Engine.SoundEvent").base<Component>().needs<SoundSource>();
  c.property<&SoundEvent::usingTime>();
  c.property<&SoundEvent::priority>();
  c.property<&SoundEvent::handle>();
  c.property<&SoundEvent::audioSource>();
  c.property<&SoundEvent::soundResPath>();

  c.methods<&SoundEvent::CreateTemplate, &SoundEvent::Using, &SoundEvent::Play2DSound,
            &SoundEvent::PlayOneShot2DSound, &SoundEvent::StopSound, &SoundEvent::Discard,
            &SoundEvent::DiscardWithFade, &SoundEvent::PauseSound, &SoundEvent::MuteSound>();
  // Each SetVolume is described by its type, as the bare name would fit both.
  c.method<overload<void(float)>(&SoundEvent::SetVolume)>();
  c.method<&SoundEvent::SetCompressorThreshold>();

  c.methods<&SoundEvent::Set2DSoundInfo, &SoundEvent::TryFadeInMusic, &SoundEvent::StartFade>();
  c.method<overload<void(SoundMixer*, const std::string&, float)>(&SoundEvent::SetVolume)>();
  c.methods<&SoundEvent::StopFadeCoroutine, &SoundEvent::InvokeStop, &SoundEvent::StopSoundWithFade,
            &SoundEvent::StopSoundNoFade, &SoundEvent::PauseSoundWithFade,
            &SoundEvent::PauseSoundNoFade, &SoundEvent::_StopSound_NotifyLua>();
  c.state<&SoundEvent::m_AudioSource, &SoundEvent::m_Priority, &SoundEvent::m_UsingTime,
          &SoundEvent::m_OnStop, &SoundEvent::m_SoundHandle, &SoundEvent::m_SoundResPath,
          &SoundEvent::m_FadeCoroutine, &SoundEvent::m_Fade, &SoundEvent::m_VolumeStr,
          &SoundEvent::m_CompressorThresholdStr>();
}

}  // namespace kvrn
