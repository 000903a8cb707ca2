// The updates of the content.
#pragma once

#include <string>

namespace kvrn {

// Not there yet: the content is the one that came with the build.
class PatchMgr {
 public:
  // "245p17", the number of the game and of its patch; builds for development have none.
  static const std::string& GameVersion() { return gameVersion; }
  static inline std::string gameVersion = "Development Build";
  static inline std::string MediaPath;
};

}  // namespace kvrn
