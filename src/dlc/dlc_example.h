// Tries content packages out, from the script console.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class DLCExample {
 public:
  static void describe(Class<DLCExample>& c);

  static void Test();
  // Then opens a bundle of the package, when one is named.
  static void _TestDownload(const std::string& dlcName, const std::string& abPath);
  static void _CancelDownload();
  // Asks, downloads and tells of each step. The lines end with the flag.
  static void _TestAll(const std::string& dlcName, const std::string& flag);
};

}  // namespace kvrn
