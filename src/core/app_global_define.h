// Which edition of the client this is.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

// The answers are fixed at compile time and independent of each other: an edition that turns
// APP_CHINESE_VER off also has to change the "CN" of GetPublishVersionStr.
struct AppGlobalDefine {
  static void describe(Class<AppGlobalDefine>& c);

  static bool APP_SAMSUNG_VER() { return false; }
  static bool APP_AMAZON_VER() { return false; }
  static bool APP_OVERSEA_VER() { return false; }
  static bool APP_CHINESE_VER() { return true; }
  static std::string GetPublishVersionStr() { return "CN"; }
  // Empty until something assigns it; GetRegionName hands out a copy.
  static inline std::string regionName;  // of builds for one region
  static std::string GetRegionName() { return regionName; }
  static bool IsTempPackage() { return false; }
};

struct AppChannelDefine {
  static void describe(Class<AppChannelDefine>& c);

  static bool APP_FACEBOOKTEST_VER() { return false; }
};

}  // namespace kvrn
