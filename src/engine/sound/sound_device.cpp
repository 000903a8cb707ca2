/*
 * Plays streams of samples through OpenAL. A Voice enters itself in voices() and, while the device
 * has room, owns a source and kPieces buffers that wander between idleBuffers_ and the source's
 * queue. Once a frame SoundDevice::supply takes back the played buffers, refills up to two for
 * each voice, and drops the voices in endings() that have played out. A voice without a source
 * stays listed but plays nothing.
 */
#include "engine/sound/sound_device.h"

#include <AL/al.h>
#include <AL/alc.h>

#include "engine/frame/clock.h"
#include "engine/frame/frame.h"

namespace engine {

namespace {

ALCdevice* device = nullptr;
ALCcontext* context = nullptr;

bool isSuspended = false;
double suspendedAt = 0, suspendedFor = 0;

// Leaked, since voices may still go while the program ends.
std::vector<Voice*>& voices() {
  static auto* const all = new std::vector<Voice*>;
  return *all;
}
std::vector<std::unique_ptr<Voice>>& endings() {
  static auto* const all = new std::vector<std::unique_ptr<Voice>>;
  return *all;
}

// Four pieces of a fifth of a second outlast any frame that is worth hearing.
constexpr int kPieces = 4, kPiecesPerSecond = 5;

}  // namespace

bool SoundDevice::open(ALCdevice* own, const int* attributes) {
  close();
  device = own ? own : alcOpenDevice(nullptr);
  if (!device) return false;
  context = alcCreateContext(device, attributes);
  if (context && alcMakeContextCurrent(context)) return true;
  close();
  return false;
}

void SoundDevice::close() {
  // The ending voices go first, as their destructors remove them from the list that the loop
  // walks. Sources and buffers must be deleted while the context still exists, and the context
  // before its device.
  endings().clear();
  for (Voice* voice : voices()) voice->leaveDevice();
  alcMakeContextCurrent(nullptr);
  if (context) alcDestroyContext(std::exchange(context, nullptr));
  if (device) alcCloseDevice(std::exchange(device, nullptr));
}

bool SoundDevice::isOpen() { return context != nullptr; }

double SoundDevice::time() {
  // Suspended from 10 to 14, it stands at 10 meanwhile and shows 11 when the clock is at 15.
  return (isSuspended ? suspendedAt : clock().realTime()) - suspendedFor;
}

void SoundDevice::suspend(bool suspended) {
  // A repeated call must not get further: it would move suspendedAt or add the same pause twice.
  if (std::exchange(isSuspended, suspended) == suspended) return;
  if (suspended)
    suspendedAt = clock().realTime();
  else
    suspendedFor += clock().realTime() - suspendedAt;
  for (Voice* voice : voices()) voice->follow();
}

// --- Voices ---

Voice::Voice(int channels, int rate, Read read)
    : channels_(channels), rate_(rate), read_(std::move(read)) {
  voices().push_back(this);
  if (!context) return;
  // Drops an older error, so that the check below speaks of alGenSources alone.
  alGetError();
  alGenSources(1, &source_);
  if (alGetError() != AL_NO_ERROR) {  // more at once than the device plays
    source_ = 0;
    return;
  }
  idleBuffers_.resize(kPieces);
  alGenBuffers(kPieces, idleBuffers_.data());
  // Heard as it is, wherever the listener stands.
  alSourcei(source_, AL_SOURCE_RELATIVE, AL_TRUE);
}

Voice::~Voice() {
  leaveDevice();
  std::erase(voices(), this);
}

void Voice::leaveDevice() {
  if (!source_) return;
  // Only played pieces can be taken off a queue, and stopping makes all of them count as played.
  alSourceStop(source_);
  ALint queued = 0;
  alGetSourcei(source_, AL_BUFFERS_QUEUED, &queued);
  std::vector<ALuint> buffers(queued);
  alSourceUnqueueBuffers(source_, queued, buffers.data());
  alDeleteBuffers(queued, buffers.data());
  alDeleteBuffers(static_cast<ALsizei>(idleBuffers_.size()), idleBuffers_.data());
  alDeleteSources(1, &source_);
  source_ = 0;
}

void Voice::setGain(float gain) {
  if (source_) alSourcef(source_, AL_GAIN, gain);
}

void Voice::setPaused(bool paused) {
  isPaused_ = paused;
  follow();
}

void Voice::letEnd(std::unique_ptr<Voice> voice) {
  if (voice && voice->source_) endings().push_back(std::move(voice));
}

void Voice::supply() {
  if (!source_) return;
  ALint played = 0;
  alGetSourcei(source_, AL_BUFFERS_PROCESSED, &played);
  const size_t idle = idleBuffers_.size();
  // With 1 idle and 2 played there is room for 3, and the returned buffers fill places 1 and 2.
  idleBuffers_.resize(idle + played);
  alSourceUnqueueBuffers(source_, played, idleBuffers_.data() + idle);

  // Two pieces at a time keep the frame short.
  static std::vector<int16_t> samples;
  const int frames = rate_ / kPiecesPerSecond;
  samples.resize(static_cast<size_t>(frames) * channels_);
  bool hasNews = false;
  for (int i = 0; i < 2 && !idleBuffers_.empty() && !isRead_; ++i) {
    const int64_t read = read_(samples.data(), frames);
    // A sound that fills its last piece exactly is found to be over only by the next read, which
    // brings 0.
    isRead_ = read < frames;
    if (read == 0) break;
    alBufferData(idleBuffers_.back(), channels_ == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16,
                 samples.data(), static_cast<ALsizei>(read * channels_ * sizeof(int16_t)), rate_);
    alSourceQueueBuffers(source_, 1, &idleBuffers_.back());
    idleBuffers_.pop_back();
    hasNews = true;
  }
  follow(hasNews);
}

// A source whose queue ran dry has stopped by itself. It starts again only with new pieces, as
// playing it without them would repeat those still queued.
void Voice::follow(bool hasNews) {
  if (!source_) return;
  ALint state = AL_INITIAL;
  alGetSourcei(source_, AL_SOURCE_STATE, &state);
  if (isPaused_ || isSuspended) {
    if (state == AL_PLAYING) alSourcePause(source_);
  } else if (state == AL_PAUSED || (hasNews && state != AL_PLAYING)) {
    alSourcePlay(source_);
  }
}

void SoundDevice::supply() {
  // The read functions run inside this loop, so they must not create or delete voices: that would
  // change the list under it.
  for (Voice* voice : voices()) voice->supply();
  std::erase_if(endings(), [](auto& voice) {
    return voice->isRead_ && voice->idleBuffers_.size() == kPieces;
  });
}

namespace {

const FrameStep supplyVoices(Phase::Render, &SoundDevice::supply, render_order::SoundDevice);
const FrameStep closeDevice(Phase::ShutDown, &SoundDevice::close, shut_down_order::Sound);

}  // namespace

}  // namespace engine
