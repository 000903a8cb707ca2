// Packing of single texts and byte arrays.
#pragma once

#include "engine/base/bytes.h"

namespace engine {

// What a packed text may grow to: input from outside could unpack to any size.
inline constexpr size_t unpackLimit = 64 << 20;

// One gzip member.
Bytes gzip(ByteView content);
// These throw when the input is damaged, cut short or grows beyond the limit.
Bytes gunzip(ByteView packed, size_t limit = unpackLimit);
Bytes unpackZlib(ByteView packed, size_t limit = unpackLimit);

}  // namespace engine
