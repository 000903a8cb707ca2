// Clips what is no graphic, such as particles, to a rectangle.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class RectClipSync final : public Component {
 public:
  static void describe(Class<RectClipSync>& c) { c.name("RectClipSync").base<Component>(); }
};

}  // namespace kvrn
