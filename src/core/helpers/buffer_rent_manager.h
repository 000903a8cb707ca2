// One large buffer for work on one thing at a time. Main thread only.
#pragma once

#include "engine/base/bytes.h"

namespace kvrn {

using namespace engine;

class BufferRentManager {
 public:
  static constexpr int32_t MAX_SIZE = 4 << 20;

  static BufferRentManager& Instance() {
    static BufferRentManager instance;
    return instance;
  }

  // The same bytes for everybody, until they are disposed of.
  Bytes& Rent() {
    if (buffer.empty()) buffer.resize(MAX_SIZE);
    return buffer;
  }
  void DisposeBuffer() { Bytes().swap(buffer); }

 private:
  Bytes buffer;
};

}  // namespace kvrn
