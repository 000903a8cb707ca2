// Tells the scripts what fingers do.
#pragma once

#include "engine/render/camera.h"

namespace kvrn {

using namespace engine;

class FingerGestureHandler final : public Component {
 public:
  static void describe(Class<FingerGestureHandler>& c) {
    c.name("FingerGestureHandler").base<Component>();
    c.field<&FingerGestureHandler::m_Camera>();
  }

  static inline Ref<FingerGestureHandler> Inst;
  Ref<Camera> m_Camera;  // things in the scene are looked up through it
};

}  // namespace kvrn
