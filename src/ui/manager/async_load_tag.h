// Keeps a model hidden until its textures are there.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// On the root of a model. The one that brings the last texture, or fails to, shows the root.
class CAsyncLoadTag final : public Component {
 public:
  static void describe(Class<CAsyncLoadTag>& c) {
    c.name("CAsyncLoadTag").base<Component>();
    c.field<&CAsyncLoadTag::ReadyLoadCount>();
  }

  int32_t ReadyLoadCount = 2;  // textures that are still to come

  void countOne() {
    if (--ReadyLoadCount <= 0) object().setActive(true);
  }
};

}  // namespace kvrn
