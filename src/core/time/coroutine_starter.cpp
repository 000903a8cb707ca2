/*
 * Finds the scene's starter with a single search, keeps its object through scene changes, and
 * answers later calls from the stored reference, even if nothing was found.
 */
#include "core/time/coroutine_starter.h"

#include "engine/scene/scene_object.h"

namespace kvrn {

CoroutineStarter* CoroutineStarter::Instance() {
  if (!std::exchange(_initialized, true)) _instance = findComponent<CoroutineStarter>();
  return _instance;
}

void CoroutineStarter::onCreated() { object().surviveSceneChanges(); }

void CoroutineStarter::describe(Class<CoroutineStarter>& c) {
  c.name("CoroutineStarter").base<Component>();
  c.property<&CoroutineStarter::Instance>();
  c.property<&CoroutineStarter::IsExist>();
}

}  // namespace kvrn
