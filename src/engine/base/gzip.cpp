/*
 * Packs bytes with zlib in one call and unpacks them in parts of 64 KiB. Both directions start
 * from inputOf, and gunzip and unpackZlib share unpack, differing only in the header they expect.
 * The stream refers to the caller's bytes, which must stay in place until the call returns.
 */
#include "engine/base/gzip.h"

#include <zlib.h>

#include <stdexcept>

namespace engine {
namespace {

// Added to the size of the window, this makes zlib write and read gzip's header and check sum.
constexpr int gzipFormat = 16;

z_stream inputOf(ByteView content) {
  // zlib counts its input in an unsigned int; a longer size would be cut off silently.
  if (content.size() > UINT_MAX) throw std::length_error("too long to be packed or unpacked");
  z_stream stream = {};
  stream.next_in = const_cast<uint8_t*>(content.data());
  stream.avail_in = content.size();
  return stream;
}

Bytes unpack(ByteView packed, size_t limit, int format) {
  z_stream stream = inputOf(packed);
  if (inflateInit2(&stream, MAX_WBITS + format) != Z_OK) throw std::bad_alloc();
  // Frees zlib's state on every way out, also when the code below throws.
  std::unique_ptr<z_stream, int (*)(z_stream*)> ending(&stream, inflateEnd);

  Bytes content;
  uint8_t part[1 << 16];
  int state = Z_OK;
  while (state == Z_OK) {
    stream.next_out = part;
    stream.avail_out = sizeof part;
    state = inflate(&stream, Z_NO_FLUSH);
    // Input that runs out early ends here too: inflate can't go on and returns an error without a
    // message.
    if (state != Z_OK && state != Z_STREAM_END) {
      throw std::runtime_error(std::string("cannot unpack: ") +
                               (stream.msg ? stream.msg : "the end is missing"));
    }
    content.insert(content.end(), part, stream.next_out);
    // Checked after each part, so the content exceeds the limit by at most one part before this
    // throws.
    if (content.size() > limit) {
      throw std::runtime_error("cannot unpack: longer than " + std::to_string(limit) + " bytes");
    }
  }
  return content;
}

}  // namespace

Bytes gzip(ByteView content) {
  z_stream stream = inputOf(content);
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + gzipFormat, 8,
                   Z_DEFAULT_STRATEGY) != Z_OK) {
    throw std::bad_alloc();
  }
  // Room for the worst case, so that a single deflate call can finish; the rest is cut off
  // afterwards.
  Bytes packed(deflateBound(&stream, content.size()));
  stream.next_out = packed.data();
  stream.avail_out = packed.size();
  deflate(&stream, Z_FINISH);
  packed.resize(stream.total_out);
  deflateEnd(&stream);
  return packed;
}

Bytes gunzip(ByteView packed, size_t limit) { return unpack(packed, limit, gzipFormat); }
Bytes unpackZlib(ByteView packed, size_t limit) { return unpack(packed, limit, 0); }

}  // namespace engine
