// Shaking that can be more or less wild.
#pragma once

#include "engine/frame/transform_tweens.h"

namespace engine {

// With a randomness of 0 it swings to and fro along the strength; at 180 every throw goes anywhere
// within it, as it does when nothing is said.
Ref<Tween> tweenShakePosition(Transform& transform, Vec3 strength, float duration, int count,
                              float randomness);

}  // namespace engine
