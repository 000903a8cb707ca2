// Writes a text letter by letter.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class Letterfall final : public Component {
 public:
  static void describe(Class<Letterfall>& c) { c.name("Letterfall").base<Component>(); }
};

}  // namespace kvrn
