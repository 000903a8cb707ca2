/*
 * Plays a clip by the clock of the device and lets a voice make it heard. The position is worked
 * out from the moment at which playing began, so it is right without a device too. A clip's end is
 * noticed by comparing times, and settle turns that into the stopped state; methods that change
 * the state call it first. Each start or jump builds a new voice that reads from position_, and a
 * frame step passes volume, mute and mixer gain on to the voices of enabled sources.
 */
#include "engine/sound/sound_source.h"

#include "engine/frame/frame.h"
#include "engine/scene/hook_list.h"

namespace engine {

namespace {

HookList sources;

}  // namespace

void SoundSource::setClip(SoundClip* clip) {
  if (clip_ == clip) return;
  // Stops before the clip changes, because settle still needs the length of the old one.
  stop();
  clip_ = clip;
}

void SoundSource::setVolume(float volume) { volume_ = std::clamp(volume, 0.f, 1.f); }

void SoundSource::setLoops(bool loops) {
  if (loops_ == loops) return;
  // Taken before the switch, as looping changes how the position is computed. The running voice
  // has its own copy of the old setting, so setPosition replaces it.
  const float now = position();
  loops_ = loops;
  if (isPlaying()) setPosition(now);
}

// --- Where it is ---

bool SoundSource::hasEnded() const {
  return state_ == State::Playing &&
         (!clip_ || clip_->length() == 0 ||
          (!loops_ && SoundDevice::time() - startedAt_ >= clip_->length()));
}

bool SoundSource::isPlaying() const { return state_ == State::Playing && !hasEnded(); }

float SoundSource::position() const {
  if (state_ != State::Playing) return static_cast<float>(position_);
  if (hasEnded()) return 0;
  const double played = SoundDevice::time() - startedAt_;
  // A looping clip of 2 seconds that has played for 5 is at 1.
  return static_cast<float>(loops_ ? std::fmod(played, clip_->length()) : played);
}

void SoundSource::setPosition(float seconds) {
  settle();
  position_ = std::clamp(seconds, 0.f, clip_ ? clip_->length() : 0.f);
  if (state_ == State::Stopped) return;
  // Puts the start in the past: at time 100, position 3 gives 97, from which position() gets 3
  // again.
  startedAt_ = SoundDevice::time() - position_;
  startVoice();
  if (voice_) voice_->setPaused(state_ == State::Paused);  // none at the end
}

void SoundSource::settle() {
  // Must run while the state is still Playing, since hasEnded is false in any other.
  if (!hasEnded()) return;
  // The device is a little behind the clock.
  Voice::letEnd(std::move(voice_));
  state_ = State::Stopped;
  position_ = 0;
}

// --- Playing ---

void SoundSource::play() {
  settle();
  if (!clip_ || clip_->length() == 0 || !isActive()) return;
  // A paused source keeps its position, so play goes on from there with a new voice.
  if (state_ == State::Playing) position_ = 0;
  state_ = State::Playing;
  startedAt_ = SoundDevice::time() - position_;
  startVoice();
}

void SoundSource::stop() {
  // If the clip has already run out by the clock, its voice is handed to letEnd here and the reset
  // below finds nothing to cut off.
  settle();
  state_ = State::Stopped;
  position_ = 0;
  voice_ = nullptr;
}

void SoundSource::pause() {
  settle();
  if (state_ != State::Playing) return;
  // Has to come before the state changes: position() follows the clock only while playing.
  position_ = position();
  state_ = State::Paused;
  voice_->setPaused(true);
}

void SoundSource::resume() {
  if (state_ != State::Paused) return;
  state_ = State::Playing;
  startedAt_ = SoundDevice::time() - position_;
  voice_->setPaused(false);
}

void SoundSource::onEnabled() {
  sources.add(*this);
  if (playsWhenEnabled) play();
}

void SoundSource::onDisabled() {
  sources.remove(*this);
  stop();
}

// --- What is heard ---

void SoundSource::startVoice() {
  // Opened when the device asks for it.
  std::shared_ptr<SoundReader> reader;
  // The function owns copies of all it needs, so it works on after the source has let go of the
  // voice. The reader is shared because std::function demands something that can be copied.
  auto read = [clip = clip_, reader, from = position_, loops = loops_](
                  int16_t* samples, int64_t frames) mutable -> int64_t {
    if (!reader) {
      if (!clip) return 0;
      reader = std::make_shared<SoundReader>(clip->reader());
      reader->seek(std::llround(from * reader->rate()));
    }
    int64_t read = reader->read(samples, frames);
    // Fills the rest from the clip's start, several times for a very short clip. The offset counts
    // samples, not frames: after 100 stereo frames it is 200. A clip that yields nothing would
    // otherwise loop forever.
    while (loops && read < frames) {
      reader->seek(0);
      const int64_t more = reader->read(samples + read * reader->channels(), frames - read);
      if (more == 0) break;
      read += more;
    }
    return read;
  };
  voice_ = std::make_unique<Voice>(clip_->channels(), clip_->rate(), std::move(read));
  // Sets the gain at once instead of at the next frame step. It may also settle, which leaves
  // voice_ empty when the start was at the end.
  follow();
}

void SoundSource::follow() {
  settle();
  if (!voice_) return;
  voice_->setGain(isMuted ? 0 : volume_ * (output ? output->gain() : 1));
}

namespace {

// The cast holds because sources is private to these functions and onEnabled adds nothing but a
// SoundSource.
const FrameStep followSettings(
    Phase::Render,
    [] { sources.run([](Component& source) { static_cast<SoundSource&>(source).follow(); }); },
    render_order::SoundSources);

}  // namespace

void SoundSource::describe(Class<SoundSource>& c) {
  c.name("SoundSource").base<Component>();
  c.property<&SoundSource::clip, &SoundSource::setClip>().stored();
  c.fields<&SoundSource::playsWhenEnabled, &SoundSource::output, &SoundSource::spatialBlend>();
  c.property<&SoundSource::volume, &SoundSource::setVolume>().stored();
  c.field<&SoundSource::isMuted>();
  c.property<&SoundSource::loops, &SoundSource::setLoops>().stored();
  c.property<&SoundSource::position, &SoundSource::setPosition>();
  c.property<&SoundSource::isPlaying>();
  c.property<&SoundSource::isPaused>();
  c.methods<&SoundSource::play, &SoundSource::stop, &SoundSource::pause, &SoundSource::resume>();
}

}  // namespace engine
