// The pictures or the sound of a media file, one piece after another.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/bytes.h"
#include "engine/render/textures/picture.h"

namespace engine {

// A file on the device, or its bytes in memory. Nothing else is opened, whatever the file says.
struct MediaSource {
  std::string path;
  std::shared_ptr<const Bytes> bytes;
};

// One stream of a file, decoded from its beginning. May be used by one thread at a time.
class MediaStream {
 public:
  enum class Kind { Pictures, Sound };

  // Throws std::runtime_error when the file can't be read or has no such stream.
  MediaStream(MediaSource source, Kind kind);
  ~MediaStream();
  MediaStream(const MediaStream&) = delete;

  double duration() const;  // of the file, in seconds; 0 when it doesn't say
  void rewind();

  struct TimedPicture {
    double time;
    Picture picture;
  };
  // None at the end.
  std::optional<TimedPicture> nextPicture();

  int rate() const;  // frames of sound a second
  // Two channels of 16 bits. Answers how many frames it has read: fewer than asked for only at the
  // end.
  int64_t readSound(int16_t* samples, int64_t frames);

 private:
  struct Decoder;
  std::unique_ptr<Decoder> decoder_;
};

}  // namespace engine
