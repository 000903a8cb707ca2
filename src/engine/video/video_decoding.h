// Decodes the pictures of a video ahead, on the program's worker threads.
#pragma once

#include <atomic>
#include <deque>
#include <mutex>

#include "engine/video/media_stream.h"

namespace engine {

// The pictures come loop after loop; their times count through.
class VideoDecoding : public std::enable_shared_from_this<VideoDecoding> {
 public:
  explicit VideoDecoding(MediaSource source) : source_(std::move(source)) {}

  // Has the next pictures decoded, unless there are enough or it is at work.
  void goOn();
  void giveUp() { isGivenUp_ = true; }

  bool hasPicture() const;
  // The latest that is due at that moment, and drops those before it.
  std::optional<Picture> takeDue(double moment);
  double duration() const;  // of one loop; 0 until it is known
  std::string error() const;

 private:
  void decode();
  void decodeNext();

  const MediaSource source_;
  std::atomic<bool> isGivenUp_{false};
  // The worker's own.
  std::unique_ptr<MediaStream> stream_;
  double loopStart_ = 0, lastTime_ = 0;
  int picturesInLoop_ = 0;

  mutable std::mutex mutex_;  // for what follows
  std::deque<MediaStream::TimedPicture> ready_;
  bool isBusy_ = false;
  double duration_ = 0;
  std::string error_;
};

}  // namespace engine
