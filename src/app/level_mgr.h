// By which windows for levels are found.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class LevelMgr final : public Component {
 public:
  static void describe(Class<LevelMgr>& c) { c.name("LevelMgr").base<Component>(); }
};

class LevelInfoUpdate final : public Component {
 public:
  static void describe(Class<LevelInfoUpdate>& c) { c.name("LevelInfoUpdate").base<Component>(); }
};

}  // namespace kvrn
