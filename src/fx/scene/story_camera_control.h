// Scrolls through the map of the story.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class StoryCameraControl final : public Component {
 public:
  static void describe(Class<StoryCameraControl>& c) {
    c.name("StoryCameraControl").base<Component>();
  }
};

}  // namespace kvrn
