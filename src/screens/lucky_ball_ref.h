// The balls that are drawn in the lottery.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class LuckyBallRef final : public Component {
 public:
  static void describe(Class<LuckyBallRef>& c) {
    c.name("LuckyBallRef").base<Component>();
    c.field<&LuckyBallRef::staticLuckyBall>();
    c.field<&LuckyBallRef::dynamicLuckyBall>();
  }

  std::vector<Ref<SceneObject>> staticLuckyBall, dynamicLuckyBall;
};

}  // namespace kvrn
