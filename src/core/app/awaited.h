// What the start and the frame ask of classes that aren't there yet: each by its own name, with a
// neutral answer. Whoever builds one takes it out of here.
#pragma once

#include "engine/frame/promise.h"
#include "engine/scene/scene_object.h"

namespace kvrn::awaited {

using namespace engine;

// The overlay that helps to find faults.
inline void addAutoQATestInfo(SceneObject&) {}

}  // namespace kvrn::awaited
