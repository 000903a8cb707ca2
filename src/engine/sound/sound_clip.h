// Sounds as they are stored: WAV, OGG or MP3.
#pragma once

#include <memory>

#include "engine/base/bytes.h"
#include "engine/object/asset.h"

namespace engine {

// Decodes a sound piece by piece into 16-bit samples. A frame is one sample of each channel.
class SoundReader {
 public:
  // Throws std::runtime_error when the file is damaged or of another kind. The reader keeps it.
  explicit SoundReader(std::shared_ptr<const Bytes> file);
  SoundReader(SoundReader&&) noexcept;
  ~SoundReader();

  int channels() const;  // 1 or 2
  int rate() const;      // frames a second
  int64_t frames() const;

  // Answers how many frames it has read: fewer than asked for only at the end.
  int64_t read(int16_t* samples, int64_t frames);
  void seek(int64_t frame);

 private:
  struct Decoder;
  std::unique_ptr<Decoder> decoder_;
};

class SoundClip final : public Asset {
 public:
  static void describe(Class<SoundClip>& c);

  // Throws like SoundReader.
  static Ref<SoundClip> fromFile(Bytes file);

  float length() const { return length_; }  // seconds
  int channels() const { return channels_; }
  int rate() const { return rate_; }
  SoundReader reader() const { return SoundReader(file_); }

 private:
  std::shared_ptr<const Bytes> file_;
  float length_ = 0;
  int channels_ = 0, rate_ = 0;
};

}  // namespace engine
