// What the start and the frame ask of classes that aren't there yet: each by its own name, with a
// neutral answer. Whoever builds one takes it out of here.
#pragma once

#include "engine/frame/promise.h"
#include "engine/scene/scene_object.h"

namespace kvrn::awaited {

using namespace engine;

// --- Texts and controls ---

// The overlay that helps to find faults.
inline void addAutoQATestInfo(SceneObject&) {}

// Templates already hold the components for these: they are told by name.
inline void typeText(const Ref<Component>& typer, const std::string& text, bool loop, float delay) {
  if (typer) callMethod(*typer, "TypeText", {text, loop, delay});
}
inline void setProgress(const Ref<Component>& bar, float progress) {
  if (bar && bar->classInfo().field("Progress")) setField(*bar, "Progress", progress);
}

}  // namespace kvrn::awaited
