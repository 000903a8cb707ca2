/*
 * Shows a video on a texture by the clock of the sound device. Elapsed time is not counted up but
 * reckoned from startedAt_, speed_ and the state, and it runs through all loops, as do the picture
 * times of VideoDecoding. play asks for decoding and, when nothing is ready yet, leaves askedAt_
 * for step to act on. step, run by the frame, shows what is due, tells the events and has more
 * decoded. stop drops the decoding, so a later play starts afresh.
 */
#include "engine/video/video_player.h"

#include "engine/base/log.h"
#include "engine/frame/frame.h"
#include "engine/render/gpu.h"
#include "engine/render/screen_effect.h"
#include "engine/scene/hook_list.h"
#include "engine/video/video_decoding.h"

namespace engine {

namespace {

HookList players;

// With black bars, so that it has the proportions of the target.
Picture fitInside(const Picture& picture, const Texture& target) {
  // A picture of 640 by 480 for a target of 1920 by 1080: the width becomes 480 * 1.778 = 853, the
  // height stays 480 because 640 / 1.778 is only 360, and the left bar is (853 - 640) / 2 = 106
  // wide.
  const double wanted = static_cast<double>(target.width()) / target.height();
  Picture fitted{std::max(picture.width, static_cast<int>(std::lround(picture.height * wanted))),
                 std::max(picture.height, static_cast<int>(std::lround(picture.width / wanted))),
                 picture.format};
  fitted.pixels.assign(static_cast<size_t>(fitted.width) * fitted.height * 4, 0);
  // The bars have to be opaque; zeros alone would leave them transparent.
  for (size_t alpha = 3; alpha < fitted.pixels.size(); alpha += 4) fitted.pixels[alpha] = 255;
  const int left = (fitted.width - picture.width) / 2, below = (fitted.height - picture.height) / 2;
  for (int row = 0; row < picture.height; ++row) {
    const size_t to = (static_cast<size_t>(row + below) * fitted.width + left) * 4;
    const size_t from = static_cast<size_t>(row) * picture.width * 4;
    std::copy_n(&picture.pixels[from], picture.width * 4, &fitted.pixels[to]);
  }
  return fitted;
}

}  // namespace

VideoPlayer::~VideoPlayer() {
  if (decoding_) decoding_->giveUp();
}

void VideoPlayer::setUrl(const std::string& url) {
  if (url_ == url) return;
  // prepare does nothing while there is a decoding, so the old one must go or the new source would
  // be ignored.
  stop();
  url_ = url;
}

void VideoPlayer::setClip(VideoClip* clip) {
  if (clip_ == clip) return;
  stop();
  clip_ = clip;
}

// --- Time ---

double VideoPlayer::elapsed() const {
  if (state_ == State::Playing) return (SoundDevice::time() - startedAt_) * speed_;
  // A video that has ended stands at the start of its next loop: with one loop of 10 seconds done
  // this is 10, and time() gives 0.
  return state_ == State::Paused ? pausedAt_ : static_cast<double>(loopsDone_) * duration();
}

double VideoPlayer::duration() const { return isPrepared_ ? decoding_->duration() : 0; }
double VideoPlayer::time() const {
  return elapsed() - static_cast<double>(loopsDone_) * duration();
}

void VideoPlayer::setSpeed(float speed) {
  const double now = elapsed();
  speed_ = std::max(speed, 0.001f);
  // Moves the start so that the elapsed time doesn't jump; `now` therefore has to be read at the
  // old speed. The lower limit keeps this division away from zero.
  startedAt_ = SoundDevice::time() - now / speed_;
  if (speed_ != 1) voice_ = nullptr;
}

// --- Playing ---

MediaSource VideoPlayer::source() const {
  if (clip_) return {"", clip_->file};
  constexpr std::string_view scheme = "file://";
  return {url_.starts_with(scheme) ? url_.substr(scheme.size()) : url_, nullptr};
}

void VideoPlayer::prepare() {
  if (decoding_) return;
  decoding_ = std::make_shared<VideoDecoding>(source());
  decoding_->goOn();
}

void VideoPlayer::play() {
  if (state_ == State::Playing) return;
  if (state_ == State::Paused) {
    state_ = State::Playing;
    startedAt_ = SoundDevice::time() - pausedAt_ / speed_;
    if (voice_) voice_->setPaused(false);
    return;
  }
  prepare();
  if (isPrepared_)
    begin(SoundDevice::time());
  else
    askedAt_ = SoundDevice::time();
}

void VideoPlayer::begin(double moment) {
  askedAt_.reset();
  // Reckoned while the state is still Stopped, so that play after an end goes on with the next
  // loop: at moment 100 with 10 seconds elapsed and speed 2, startedAt_ is 95, and (100 - 95) * 2
  // gives 10 again.
  startedAt_ = moment - elapsed() / speed_;
  state_ = State::Playing;
  tellsStart_ = true;
  showDue(*decoding_, elapsed());
  startSound();
}

void VideoPlayer::pause() {
  askedAt_.reset();
  if (state_ != State::Playing) return;
  // Before the state changes, as elapsed() would otherwise answer with the old pausedAt_.
  pausedAt_ = elapsed();
  state_ = State::Paused;
  if (voice_) voice_->setPaused(true);
}

void VideoPlayer::stop() {
  if (decoding_) decoding_->giveUp();
  decoding_ = nullptr;
  state_ = State::Stopped;
  isPrepared_ = tellsStart_ = goesOnWhenEnabled_ = false;
  askedAt_.reset();
  loopsDone_ = 0;
  voice_ = nullptr;
}

void VideoPlayer::onEnabled() {
  players.add(*this);
  // A video that onDisabled paused goes on; one that was paused by a call to pause stays so.
  if (std::exchange(goesOnWhenEnabled_, false) ||
      (playsWhenEnabled && (clip_ || !url_.empty()) && !isPaused())) {
    play();
  }
}

void VideoPlayer::onDisabled() {
  players.remove(*this);
  if (!isPlaying()) return;
  pause();
  goesOnWhenEnabled_ = true;
}

// --- Sound ---

void VideoPlayer::setTrackMuted(int track, bool muted) {
  if (muted)
    mutedTracks_.insert(track);
  else
    mutedTracks_.erase(track);
  if (voice_) voice_->setGain(mutedTracks_.contains(0) ? 0 : 1);
}

// The first track is heard, as long as the video runs at its own speed.
void VideoPlayer::startSound() {
  voice_ = nullptr;
  if (!hasSound || speed_ != 1 || !SoundDevice::isOpen()) return;
  std::shared_ptr<MediaStream> sound;
  try {
    sound = std::make_shared<MediaStream>(source(), MediaStream::Kind::Sound);
  } catch (const std::exception&) {
    return;  // a silent one
  }
  // Holds its own stream and a copy of `loops`, so it needs nothing of the player, and a change of
  // `loops` reaches the sound only with the next start.
  auto read = [sound, loops = loops](int16_t* samples, int64_t frames) {
    int64_t read = sound->readSound(samples, frames);
    if (!loops || read == frames) return read;
    // With 512 frames asked for and 200 left, the other 312 come from the beginning and go to
    // samples + 400.
    sound->rewind();
    return read + sound->readSound(samples + 2 * read, frames - read);
  };
  voice_ = std::make_unique<Voice>(2, sound->rate(), std::move(read));
  // Called for its last line, which gives the new voice the gain that track 0 has been set to.
  setTrackMuted(-1, false);
}

// --- Each frame ---

void VideoPlayer::step() {
  // This copy keeps the decoding alive when a listener calls stop, and shows below whether it is
  // still the present one.
  const auto decoding = decoding_;
  if (!decoding) return;
  if (const std::string error = decoding->error(); !error.empty()) {
    stop();
    guarded(this, [&] { failed(*this, error); });
    return;
  }
  isPrepared_ = isPrepared_ || decoding->hasPicture();
  // Begun at askedAt_, the video has already run for as long as the preparation took, and pictures
  // due before that are passed over.
  if (askedAt_ && isPrepared_) begin(waitsForFirstFrame ? SoundDevice::time() : *askedAt_);
  if (std::exchange(tellsStart_, false)) guarded(this, [&] { started(*this); });

  // Listeners may stop it or play something else.
  while (decoding == decoding_ && isPlaying()) {
    const double length = decoding->duration();
    const double end = static_cast<double>(loopsDone_ + 1) * length;
    const bool isOver = length > 0 && elapsed() >= end;
    // The largest number below the end, because the first picture of the next loop may be due
    // exactly at the end and must not show yet.
    showDue(*decoding, isOver ? std::nextafter(end, 0) : elapsed());
    if (!isOver) break;
    ++loopsDone_;
    if (!loops) {
      state_ = State::Stopped;
      Voice::letEnd(std::move(voice_));
    }
    guarded(this, [&] { endReached(*this); });
  }
  if (decoding == decoding_) decoding->goOn();
  if (target && drawnTo_ != target.id()) draw();
}

void VideoPlayer::showDue(VideoDecoding& decoding, double moment) {
  auto due = decoding.takeDue(moment);
  if (!due) return;
  if (!picture_) picture_ = make<Texture2D>();
  const bool fits = aspect == VideoAspect::FitInside && target;
  picture_->setPicture(fits ? fitInside(*due, *target) : std::move(*due));
  draw();
}

void VideoPlayer::draw() {
  // drawnTo_ keeps its old value here, so step tries a new target again in the next frame.
  if (!picture_ || !target || gpuContext == 0) return;
  drawnTo_ = target.id();
  drawScreenPass(*picture_, target);
}

namespace {

// Reaches only enabled players, since onEnabled and onDisabled add and remove them.
const FrameStep stepVideos(
    Phase::Device,
    [] { players.run([](Component& player) { static_cast<VideoPlayer&>(player).step(); }); },
    device_order::Videos);

static const Enumeration aspects("VideoAspect",
                                 constants<VideoAspect::Stretch, VideoAspect::FitInside>);

}  // namespace

void VideoPlayer::describe(Class<VideoPlayer>& c) {
  c.name("VideoPlayer").base<Component>();
  c.property<&VideoPlayer::url, &VideoPlayer::setUrl>().stored();
  c.property<&VideoPlayer::clip, &VideoPlayer::setClip>().stored();
  c.fields<&VideoPlayer::target, &VideoPlayer::aspect, &VideoPlayer::loops,
           &VideoPlayer::playsWhenEnabled, &VideoPlayer::waitsForFirstFrame>();
  c.property<&VideoPlayer::speed, &VideoPlayer::setSpeed>().stored();
  c.field<&VideoPlayer::hasSound>();
  c.methods<&VideoPlayer::setTrackMuted, &VideoPlayer::prepare>();
  c.property<&VideoPlayer::isPrepared>();
  c.methods<&VideoPlayer::play, &VideoPlayer::pause, &VideoPlayer::stop>();
  c.property<&VideoPlayer::isPlaying>();
  c.property<&VideoPlayer::isPaused>();
  c.property<&VideoPlayer::time>();
  c.property<&VideoPlayer::duration>();
}

}  // namespace engine
