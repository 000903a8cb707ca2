// A burst of coins with a text.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class CoinFlyEffectMgr final : public Component {
 public:
  static void describe(Class<CoinFlyEffectMgr>& c) { c.name("CoinFlyEffectMgr").base<Component>(); }
};

}  // namespace kvrn
