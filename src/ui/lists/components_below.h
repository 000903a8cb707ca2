// Searches that come whenever a row is used again.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// Hands over each component of a kind at and below the object, unless it has been destroyed by
// then. The list is kept for the next time; a search that begins meanwhile makes its own.
template <class T, class Use>
void forEachBelow(SceneObject& object, Search search, Use&& use) {
  static std::vector<Component*> kept;
  std::vector<Component*> found = std::move(kept);
  object.getAllBelow(classOf<T>(), found, search);
  for (Component* component : found) {
    if (!component->destroyed()) use(*static_cast<T*>(component));
  }
  kept = std::move(found);
}

}  // namespace kvrn
