// A drop-down whose options show pictures that the scripts name.
#pragma once

#include "engine/widgets/drop_down.h"

namespace kvrn {

using namespace engine;

class CustomDropdown final : public DropDown {
 public:
  static void describe(Class<CustomDropdown>& c) { c.name("CustomDropdown").base<DropDown>(); }
};

}  // namespace kvrn
