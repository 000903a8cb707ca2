// The effects that play.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class CEffectMgr {
 public:
  // The object "Effect", which stays when scenes go. Made at its first use.
  static SceneObject* WorldFxRoot();
};

}  // namespace kvrn
