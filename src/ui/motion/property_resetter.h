// Brings reused widgets back to how they were designed.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class PropertyResetter final : public Component {
 public:
  static void describe(Class<PropertyResetter>& c);

  std::string GroupName;
};

}  // namespace kvrn
