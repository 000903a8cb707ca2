// Plays a sound clip.
#pragma once

#include "engine/scene/component.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/sound_device.h"
#include "engine/sound/sound_mixer.h"

namespace engine {

class SoundSource final : public Component {
 public:
  static void describe(Class<SoundSource>& c);

  SoundClip* clip() const { return clip_; }
  void setClip(SoundClip* clip);  // ends what plays

  bool playsWhenEnabled = true;
  Ref<MixerGroup> output;
  float spatialBlend = 0;  // 0 is heard the same everywhere

  float volume() const { return volume_; }
  void setVolume(float volume);  // held to 0..1
  bool isMuted = false;
  bool loops() const { return loops_; }
  void setLoops(bool loops);

  // Seconds from the clip's start.
  float position() const;
  void setPosition(float seconds);

  // --- Playing ---
  // In real time. An object that becomes inactive stops.
  void play();  // from the position; from the start when it plays already
  void stop();  // and back to the start
  void pause();
  void resume();
  // From `play` on; not while it is paused, and not after the end of a clip that doesn't loop.
  bool isPlaying() const;
  bool isPaused() const { return state_ == State::Paused; }

  // Hands its settings to what is heard; the frame does it.
  void follow();

  void onEnabled() override;
  void onDisabled() override;

 private:
  enum class State { Stopped, Playing, Paused };
  bool hasEnded() const;
  void settle();  // what has come to its end by itself is stopped
  void startVoice();

  Ref<SoundClip> clip_;
  float volume_ = 1;
  bool loops_ = false;
  State state_ = State::Stopped;
  double position_ = 0;   // unless it plays
  double startedAt_ = 0;  // when it plays: the moment at which its position was 0
  std::unique_ptr<Voice> voice_;
};

}  // namespace engine
