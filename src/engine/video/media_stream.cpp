/*
 * Decodes one video or audio stream of a file, or of bytes in memory, through FFmpeg. The
 * constructor opens everything and throws on failure; after that nextPicture and readSound both
 * pull frames through Decoder::next, which feeds packets until a frame comes out. Decoder owns the
 * FFmpeg objects and a single `frame`, which the next call overwrites, so each frame is converted
 * before another is fetched. rewind goes back to the start, also after the end was reached.
 */
#include "engine/video/media_stream.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/imgutils.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace engine {

namespace {

constexpr int kLongestSide = 8192;

// FFmpeg answers errors as negative numbers, while zero and above may carry a result, such as a
// stream index or a number of samples.
void check(int result) {
  if (result >= 0) return;
  char text[AV_ERROR_MAX_STRING_SIZE] = {};
  av_strerror(result, text, sizeof(text));
  throw std::runtime_error(text);
}

}  // namespace

// Held by pointer and not moved, because the memory reader keeps its address. An open that throws
// halfway is cleaned up by the destructor, which copes with members that are still null.
struct MediaStream::Decoder {
  explicit Decoder(MediaSource media) : source(std::move(media)) {}

  void open(Kind kind) {
    av_log_set_level(AV_LOG_QUIET);
    if (source.bytes) {
      constexpr int kBuffer = 1 << 16;
      memory = avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 0, this,
                                  &readBytes, nullptr, &seekBytes);
      format = avformat_alloc_context();
      format->pb = memory;
    }
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    // The prefix makes FFmpeg take the whole path as a file name; without it, "a:b.mp4" would be
    // read as protocol "a".
    const std::string address = source.bytes ? "" : "file:" + source.path;
    const int opened = avformat_open_input(&format, address.c_str(), nullptr, &options);
    av_dict_free(&options);
    check(opened);
    check(avformat_find_stream_info(format, nullptr));

    const AVCodec* codec = nullptr;
    index = av_find_best_stream(format,
                                kind == Kind::Pictures ? AVMEDIA_TYPE_VIDEO : AVMEDIA_TYPE_AUDIO,
                                -1, -1, &codec, 0);
    check(index);
    context = avcodec_alloc_context3(codec);
    check(avcodec_parameters_to_context(context, format->streams[index]->codecpar));
    if (context->width > kLongestSide || context->height > kLongestSide) {
      throw std::runtime_error("the pictures are too large");
    }
    check(avcodec_open2(context, codec, nullptr));
    frame = av_frame_alloc();
    packet = av_packet_alloc();
  }

  ~Decoder() {
    av_packet_free(&packet);
    av_frame_free(&frame);
    avcodec_free_context(&context);
    avformat_close_input(&format);
    // FFmpeg may have replaced the buffer since open, so it is freed through its context, and only
    // after the format that reads from it is closed.
    if (memory) av_freep(&memory->buffer);
    avio_context_free(&memory);
    sws_freeContext(scaler);
    swr_free(&resampler);
  }

  static int readBytes(void* self, uint8_t* to, int count) {
    auto& decoder = *static_cast<Decoder*>(self);
    // Of 100000 bytes with 65536 read, 34464 are left, so a request for 65536 gets 34464. At the
    // end FFmpeg expects AVERROR_EOF and not 0.
    const int64_t left = std::ssize(*decoder.source.bytes) - decoder.place;
    if (left <= 0) return AVERROR_EOF;
    count = static_cast<int>(std::min<int64_t>(count, left));
    std::memcpy(to, decoder.source.bytes->data() + decoder.place, count);
    decoder.place += count;
    return count;
  }
  static int64_t seekBytes(void* self, int64_t offset, int from) {
    auto& decoder = *static_cast<Decoder*>(self);
    const int64_t size = std::ssize(*decoder.source.bytes);
    if (from == AVSEEK_SIZE) return size;
    const int64_t start = from == SEEK_CUR ? decoder.place : from == SEEK_END ? size : 0;
    return decoder.place = std::clamp<int64_t>(start + offset, 0, size);
  }

  // Fills `frame` with the next one; false at the end.
  bool next() {
    // The decoder is asked first, since one packet can give several frames. EAGAIN means that it
    // needs another packet. At the end of the file the null packet makes it hand out the frames it
    // still holds, and then its end-of-file answer stops the loop.
    for (;;) {
      const int result = avcodec_receive_frame(context, frame);
      if (result == 0) return true;
      if (result != AVERROR(EAGAIN)) return false;
      // A damaged packet is left out.
      if (av_read_frame(format, packet) < 0) {
        avcodec_send_packet(context, nullptr);
      } else {
        if (packet->stream_index == index) avcodec_send_packet(context, packet);
        av_packet_unref(packet);
      }
    }
  }

  MediaSource source;
  int64_t place = 0;
  AVIOContext* memory = nullptr;
  AVFormatContext* format = nullptr;
  AVCodecContext* context = nullptr;
  AVFrame* frame = nullptr;
  AVPacket* packet = nullptr;
  SwsContext* scaler = nullptr;
  SwrContext* resampler = nullptr;
  int index = -1;
};

MediaStream::MediaStream(MediaSource source, Kind kind)
    : decoder_(std::make_unique<Decoder>(std::move(source))) {
  decoder_->open(kind);
}
MediaStream::~MediaStream() = default;

double MediaStream::duration() const {
  const int64_t duration = decoder_->format->duration;
  return duration > 0 ? static_cast<double>(duration) / AV_TIME_BASE : 0;
}

void MediaStream::rewind() {
  // Stream -1 counts time in AV_TIME_BASE units, and the flag permits a key frame before 0.
  // Without the flush, a decoder that was drained at the end would take no more packets.
  av_seek_frame(decoder_->format, -1, 0, AVSEEK_FLAG_BACKWARD);
  avcodec_flush_buffers(decoder_->context);
}

std::optional<MediaStream::TimedPicture> MediaStream::nextPicture() {
  if (!decoder_->next()) return {};
  const AVFrame& frame = *decoder_->frame;
  const AVStream& stream = *decoder_->format->streams[decoder_->index];
  const int64_t start = stream.start_time == AV_NOPTS_VALUE ? 0 : stream.start_time;
  // A picture without a time is due at once.
  const int64_t stamp = std::max(frame.best_effort_timestamp, start) - start;

  // With a start of 1024, a timestamp of 1536 and a time base of 1/12800, this is 512 / 12800 =
  // 0.04 seconds.
  TimedPicture next{static_cast<double>(stamp) * av_q2d(stream.time_base),
                    {frame.width, frame.height, PixelFormat::Argb32}};
  const int row = frame.width * 4;
  next.picture.pixels.resize(static_cast<size_t>(row) * frame.height);
  decoder_->scaler = sws_getCachedContext(
      decoder_->scaler, frame.width, frame.height, static_cast<AVPixelFormat>(frame.format),
      frame.width, frame.height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
  if (!decoder_->scaler) throw std::runtime_error("the pictures have an unknown format");
  // Films that don't say how their colours are made follow the custom of their size.
  const bool isLarge = frame.width >= 1280 || frame.height > 576;
  const int colors = frame.colorspace != AVCOL_SPC_UNSPECIFIED ? frame.colorspace
                     : isLarge                                 ? AVCOL_SPC_BT709
                                                               : AVCOL_SPC_SMPTE170M;
  const int* to = sws_getCoefficients(SWS_CS_DEFAULT);
  // Set for each picture, because the cached context may be a new one. The output has the full
  // range; 0 and 1 << 16 leave brightness, contrast and saturation unchanged.
  sws_setColorspaceDetails(decoder_->scaler, sws_getCoefficients(colors),
                           frame.color_range == AVCOL_RANGE_JPEG, to, 1, 0, 1 << 16, 1 << 16);
  // From the bottom up.
  uint8_t* const planes[] = {next.picture.pixels.data() +
                             static_cast<size_t>(row) * (frame.height - 1)};
  // For a picture two pixels wide and three high, rows of 8 bytes are written at 16, 8 and 0.
  const int strides[] = {-row};
  sws_scale(decoder_->scaler, frame.data, frame.linesize, 0, frame.height, planes, strides);
  return next;
}

int MediaStream::rate() const { return decoder_->context->sample_rate; }

int64_t MediaStream::readSound(int16_t* samples, int64_t frames) {
  if (!decoder_->resampler) {
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    check(swr_alloc_set_opts2(&decoder_->resampler, &stereo, AV_SAMPLE_FMT_S16, rate(),
                              &decoder_->context->ch_layout, decoder_->context->sample_fmt, rate(),
                              0, nullptr));
    check(swr_init(decoder_->resampler));
  }
  // The resampler keeps what is left of a piece.
  int64_t read = 0;
  // Sound goes out as interleaved pairs, so after 100 frames the next is written at samples + 200.
  // What has no room stays in the resampler: of a piece of 1024 with 512 asked for, 512 wait for
  // the next call.
  auto convert = [&](const AVFrame* piece) {
    auto* to = reinterpret_cast<uint8_t*>(samples + 2 * read);
    const int count =
        swr_convert(decoder_->resampler, &to, static_cast<int>(frames - read),
                    piece ? const_cast<const uint8_t**>(piece->extended_data) : nullptr,
                    piece ? piece->nb_samples : 0);
    check(count);
    read += count;
  };
  // The rest from the call before has to come out first, or the sound would lose its order.
  convert(nullptr);
  while (read < frames && decoder_->next()) convert(decoder_->frame);
  return read;
}

}  // namespace engine
