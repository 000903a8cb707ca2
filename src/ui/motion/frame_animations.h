// Pictures that follow one another on an image.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class QGUISpriteAnimation final : public Component {
 public:
  static void describe(Class<QGUISpriteAnimation>& c) {
    c.name("QGUISpriteAnimation").base<Component>();
  }
};

class QGUIMaterialAnimation final : public Component {
 public:
  static void describe(Class<QGUIMaterialAnimation>& c) {
    c.name("QGUIMaterialAnimation").base<Component>();
  }
};

}  // namespace kvrn
