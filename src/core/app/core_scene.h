// The scripts' notion of the level being played.
#pragma once

#include <cstdint>
#include <string>

namespace kvrn {

class CoreScene {
 public:
  // Not there yet: no level comes or goes.
  static void CreateLocalScene(int32_t, const std::string&, int32_t, bool) {}
  static void DestroyLocalScene() {}
};

}  // namespace kvrn
