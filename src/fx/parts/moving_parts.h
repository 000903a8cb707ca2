// Components that move their object.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Tilts it with the device.
class AccelerationRotate final : public Component {
 public:
  static void describe(Class<AccelerationRotate>& c) {
    c.name("AccelerationRotate").base<Component>();
  }
};

// Lets it fly along a curve.
class CustomBezierMove final : public Component {
 public:
  static void describe(Class<CustomBezierMove>& c) { c.name("CustomBezierMove").base<Component>(); }
};

}  // namespace kvrn
