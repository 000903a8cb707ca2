// Content packs: content that is fetched when somebody needs it.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/folders.h"

namespace kvrn {

class DLCCore {
 public:
  // Off as long as nothing fetches them.
  static inline bool dlcSwitch = false;
};

class DLCMgr {
 public:
  static bool IsDLCPackage() { return DLCCore::dlcSwitch; }
  // The file of a bundle that belongs to a pack, fetched or not.
  static std::string GetFromDLC(const std::string& assetBundleLower, uint64_t& offset) {
    offset = 0;
    return engine::folders.persistentData + "/dlc/assetbundles/" + assetBundleLower;
  }
};

}  // namespace kvrn
