/*
 * Decodes sound files held in memory with libsndfile, and offers them as assets. A Decoder shows
 * the shared bytes to the library as a virtual file, and SoundReader draws 16-bit samples from it.
 * SoundClip opens a reader once, to check the file and note its channels, rate and length; each
 * later reader shares the bytes but has a place of its own.
 */
#include "engine/sound/sound_clip.h"

#include <sndfile.h>

#include "engine/content/asset_kind.h"

namespace engine {

struct SoundReader::Decoder {
  explicit Decoder(std::shared_ptr<const Bytes> bytes) : file(std::move(bytes)) {
    // One table serves all decoders, since `this` travels along as the last argument of the open
    // call. The library reads through these functions while it opens, so file and place have to be
    // set by then.
    static SF_VIRTUAL_IO source = {&length, &seek, &read, nullptr, &tell};
    sound = sf_open_virtual(&source, SFM_READ, &info, this);
    if (!sound) throw std::runtime_error(sf_strerror(nullptr));
    const char* fault = info.channels > 2 || info.samplerate <= 0
                            ? "sounds have one or two channels"
                        : info.frames == SF_COUNT_MAX ? "the sound has no end: it is cut off"
                                                      : nullptr;
    if (fault) {
      // A constructor that throws gets no destructor call, so the handle is closed by hand.
      sf_close(sound);
      throw std::runtime_error(fault);
    }
    // Loud passages of lossy formats go beyond the range.
    sf_command(sound, SFC_SET_CLIPPING, nullptr, SF_TRUE);
  }
  ~Decoder() { sf_close(sound); }
  Decoder(const Decoder&) = delete;

  static Decoder& of(void* self) { return *static_cast<Decoder*>(self); }
  static sf_count_t length(void* self) { return std::ssize(*of(self).file); }
  static sf_count_t tell(void* self) { return of(self).place; }
  static sf_count_t seek(sf_count_t offset, int from, void* self) {
    const sf_count_t start = from == SEEK_SET   ? 0
                             : from == SEEK_CUR ? of(self).place
                                                : length(self);
    // In a file of 1000 bytes, 50 past the end becomes 1000. So `place` stays within the file, on
    // which read() relies when it subtracts.
    return of(self).place = std::clamp<sf_count_t>(start + offset, 0, length(self));
  }
  static sf_count_t read(void* to, sf_count_t count, void* self) {
    count = std::min(count, length(self) - of(self).place);
    std::memcpy(to, of(self).file->data() + of(self).place, count);
    of(self).place += count;
    return count;
  }

  std::shared_ptr<const Bytes> file;
  sf_count_t place = 0;
  SF_INFO info{};
  SNDFILE* sound = nullptr;
};

SoundReader::SoundReader(std::shared_ptr<const Bytes> file)
    : decoder_(std::make_unique<Decoder>(std::move(file))) {}
SoundReader::SoundReader(SoundReader&&) noexcept = default;
SoundReader::~SoundReader() = default;

int SoundReader::channels() const { return decoder_->info.channels; }
int SoundReader::rate() const { return decoder_->info.samplerate; }
int64_t SoundReader::frames() const { return decoder_->info.frames; }

int64_t SoundReader::read(int16_t* samples, int64_t frames) {
  const int encoding = decoder_->info.format & SF_FORMAT_SUBMASK;
  if (encoding != SF_FORMAT_FLOAT && encoding != SF_FORMAT_DOUBLE) {
    return sf_readf_short(decoder_->sound, samples, frames);
  }
  // The library takes their range from -1 to 1 for whole numbers.
  std::vector<float> shares(frames * channels());
  const int64_t count = sf_readf_float(decoder_->sound, shares.data(), frames);
  std::transform(shares.begin(), shares.begin() + count * channels(), samples, [](float share) {
    // 1.2 becomes 32767, 0.5 becomes 16384 and -1 becomes -32767; without the clamp, louder shares
    // would not fit into 16 bits.
    return static_cast<int16_t>(std::lround(std::clamp(share, -1.f, 1.f) * INT16_MAX));
  });
  return count;
}

void SoundReader::seek(int64_t frame) { sf_seek(decoder_->sound, frame, SEEK_SET); }

Ref<SoundClip> SoundClip::fromFile(Bytes file) {
  auto clip = make<SoundClip>();
  clip->file_ = std::make_shared<Bytes>(std::move(file));
  const SoundReader reader = clip->reader();
  clip->channels_ = reader.channels();
  clip->rate_ = reader.rate();
  // 66150 frames at 44100 a second make 1.5. The decoder has refused rates of 0 or less before
  // this.
  clip->length_ = static_cast<float>(static_cast<double>(reader.frames()) / reader.rate());
  return clip;
}

namespace {

AssetKind::Make read(AssetFile file) {
  auto bytes = std::make_shared<Bytes>(std::move(file.content));
  // Nothing is decoded until the returned function runs. It moves the bytes away, so it is good
  // for one call.
  return [bytes] { return SoundClip::fromFile(std::move(*bytes)); };
}

const bool known = AssetKind::add(
    {.kind = &classOf<SoundClip>, .extensions = {"wav", "ogg", "mp3"}, .read = &read});

}  // namespace

void SoundClip::describe(Class<SoundClip>& c) {
  c.name("SoundClip").base<Asset>();
  c.property<&SoundClip::length>();
}

}  // namespace engine
