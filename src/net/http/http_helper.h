// What requests for texts and files have in common.
#pragma once

#include <cstdint>

namespace kvrn {

class HTTPHelper {
 public:
  static inline int32_t DOWNLOAD_FILE_TIMEOUT = 10;  // seconds
};

}  // namespace kvrn
