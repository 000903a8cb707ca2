// What the sources of the UI manager have in common.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// The component, unless it has been marked for destruction: such a one is found until the frame
// ends.
template <class T>
T* livingPart(const SceneObject& object) {
  for (T* part : object.getAll<T>()) {
    if (!isDoomed(part)) return part;
  }
  return nullptr;
}
template <class T>
T* livingPartOrNew(SceneObject& object) {
  T* part = livingPart<T>(object);
  return part ? part : object.add<T>();
}

// Fills its parent, whatever size that has.
void stretchOverParent(SceneObject* view);

}  // namespace kvrn
