// Values of the material of an image, for animations.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Hue, saturation and brightness, too.
class AnimateImageMateriaHSB final : public Component {
 public:
  static void describe(Class<AnimateImageMateriaHSB>& c) {
    c.name("AnimateImageMateriaHSB").base<Component>();
  }
};

class AnimateImageMateriaMove final : public Component {
 public:
  static void describe(Class<AnimateImageMateriaMove>& c) {
    c.name("AnimateImageMateriaMove").base<Component>();
  }
};

}  // namespace kvrn
