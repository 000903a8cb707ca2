/*
 * Keeps two stores of byte arrays for each thread: one array per length, lent by reference and
 * overwritten by the next request, and a list of idle arrays that Rent moves out and Return zeroes
 * and takes in.
 */
#include "core/helpers/bit_convert_extensions.h"

namespace kvrn {

namespace {

thread_local std::unordered_map<int, Bytes> s_cacheDict;  // by length
thread_local std::vector<Bytes> cacheList;                // idle ones

}  // namespace

Bytes& BitConvertExtensions::GetCacheBytes(int length) {
  Bytes& bytes = s_cacheDict[length];
  bytes.assign(length, 0);
  return bytes;
}

void BitConvertExtensions::ClearArray(Bytes& bytes) { std::fill(bytes.begin(), bytes.end(), 0); }

Bytes BitConvertExtensions::Rent(int minimumSize) {
  if (minimumSize <= 0) return {};
  // Takes the first that is large enough, not the closest: a request for 10 bytes may get 1024.
  auto found = std::find_if(cacheList.begin(), cacheList.end(), [&](const Bytes& bytes) {
    return bytes.size() >= static_cast<size_t>(minimumSize);
  });
  if (found == cacheList.end()) return Bytes(minimumSize);
  Bytes bytes = std::move(*found);
  cacheList.erase(found);
  return bytes;
}

void BitConvertExtensions::Return(Bytes bytes) {
  if (bytes.empty()) return;
  ClearArray(bytes);
  cacheList.push_back(std::move(bytes));
}

}  // namespace kvrn
