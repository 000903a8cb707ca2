// The platform's call that opens an address, in a place where the scripts can replace it.
#pragma once

#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class CustomApplication {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<CustomApplication>& c);

  static void OpenURL(const std::string& url);
};

}  // namespace kvrn
