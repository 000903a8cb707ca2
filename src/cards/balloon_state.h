// The balloon that goes round the table until it bursts.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class BalloonState final : public Component {
 public:
  static void describe(Class<BalloonState>& c) { c.name("BalloonState").base<Component>(); }
};

}  // namespace kvrn
