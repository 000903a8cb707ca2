// Operations that other types lack.
#pragma once

#include "engine/object/class_info.h"

namespace kvrn {

using namespace engine;

class Extensions {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Extensions>& c);

  // The device's first IPv4 address, "" without one. Blocks while names are resolved.
  static std::string GetLocalIp();
};

}  // namespace kvrn
