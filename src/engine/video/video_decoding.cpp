/*
 * Keeps a short queue of decoded pictures filled on a worker, while the player takes those that
 * are due. goOn starts a job when the queue is short, and isBusy_ lets only one run at a time,
 * which is why stream_ and the loop counters need no lock. The queue, the duration and the error
 * are shared under mutex_. After an error goOn starts nothing more.
 */
#include "engine/video/video_decoding.h"

#include "engine/frame/workers.h"

namespace engine {

namespace {

constexpr size_t kAhead = 4;

}  // namespace

void VideoDecoding::goOn() {
  {
    std::lock_guard lock(mutex_);
    if (isBusy_ || ready_.size() >= kAhead || !error_.empty()) return;
    isBusy_ = true;
  }
  // The job holds a shared pointer, so the object outlives a player that lets go of it during the
  // work.
  workers().run([self = shared_from_this()] { self->decode(); });
}

void VideoDecoding::decode() {
  std::string error;
  try {
    if (!stream_) {
      stream_ = std::make_unique<MediaStream>(source_, MediaStream::Kind::Pictures);
      std::lock_guard lock(mutex_);
      duration_ = stream_->duration();
    }
    for (size_t ready = 0; ready < kAhead && !isGivenUp_;) {
      decodeNext();
      std::lock_guard lock(mutex_);
      ready = ready_.size();
    }
  } catch (const std::exception& failure) {
    error = failure.what();
  }
  std::lock_guard lock(mutex_);
  error_ = error;
  isBusy_ = false;
}

void VideoDecoding::decodeNext() {
  auto next = stream_->nextPicture();
  if (next) {
    ++picturesInLoop_;
    lastTime_ = next->time;
    next->time += loopStart_;
    std::lock_guard lock(mutex_);
    ready_.push_back(std::move(*next));
    return;
  }
  // Without this, decode would rewind an empty stream again and again, as its queue would never
  // fill.
  if (picturesInLoop_ == 0) throw std::runtime_error("there are no pictures");
  {
    // When the file doesn't say how long it is, the last picture stays as long as the others.
    std::lock_guard lock(mutex_);
    // With 4 pictures, the last at 0.3 seconds, this is 0.3 * 4 / 3 = 0.4.
    if (duration_ == 0) duration_ = lastTime_ * picturesInLoop_ / std::max(picturesInLoop_ - 1, 1);
    loopStart_ += duration_;
  }
  picturesInLoop_ = 0;
  stream_->rewind();
}

bool VideoDecoding::hasPicture() const {
  std::lock_guard lock(mutex_);
  return !ready_.empty();
}

std::optional<Picture> VideoDecoding::takeDue(double moment) {
  std::lock_guard lock(mutex_);
  std::optional<Picture> due;
  while (!ready_.empty() && ready_.front().time <= moment) {
    due = std::move(ready_.front().picture);
    ready_.pop_front();
  }
  return due;
}

double VideoDecoding::duration() const {
  std::lock_guard lock(mutex_);
  return duration_;
}

std::string VideoDecoding::error() const {
  std::lock_guard lock(mutex_);
  return error_;
}

}  // namespace engine
