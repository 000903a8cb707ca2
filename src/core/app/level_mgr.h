// By which a window for levels is found.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class LevelMgr final : public Component {
 public:
  static void describe(Class<LevelMgr>& c) { c.name("LevelMgr").base<Component>(); }
};

}  // namespace kvrn
