// Numbers as little-endian bytes, and byte arrays to use again. Every thread has its own.
#pragma once

#include <bit>
#include <cstring>

#include "engine/base/bytes.h"

namespace kvrn {

using namespace engine;

class BitConvertExtensions {
 public:
  // Valid until the next call for a value of the same size.
  template <class T>
  requires std::is_arithmetic_v<T>
  static const Bytes& GetBytes(T value) {
    static_assert(std::endian::native == std::endian::little);
    Bytes& bytes = GetCacheBytes(sizeof(T));
    std::memcpy(bytes.data(), &value, sizeof(T));
    return bytes;
  }

  // The one array of that length, filled with zeros.
  static Bytes& GetCacheBytes(int length);
  static void ClearArray(Bytes& bytes);

  // An array of at least that size: one that was given back, else a new one.
  static Bytes Rent(int minimumSize);
  static void Return(Bytes bytes);
};

}  // namespace kvrn
