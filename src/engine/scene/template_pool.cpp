/*
 * Hands out copies of templates and takes them back, so that spawning reuses an idle object before
 * it copies the template. The record kept of each instance leads despawn() back to the idle list
 * of its template.
 */
#include "engine/scene/template_pool.h"

#include "engine/base/log.h"

namespace engine {

SceneObject* TemplatePool::spawn(SceneObject& source, Vec3 position, Quat rotation) {
  Source& kept = sources_[source.id()];
  while (!kept.idle.empty()) {
    Ref<SceneObject> object = std::move(kept.idle.back());
    kept.idle.pop_back();
    // Somebody may have destroyed it while it lay idle.
    if (!object) continue;
    instances_[object.id()].isIdle = false;
    object->transform().setPosition(position);
    object->transform().setRotation(rotation);
    object->setActive(true);
    return object;
  }

  std::erase_if(instances_, [](auto& entry) { return !entry.second.object; });
  const std::string name = source.name() + std::to_string(++kept.made);
  SceneObject* object = copy(&source, position, rotation);
  object->setName(name);
  instances_[object->id()] = {object, source.id()};
  object->setActive(true);
  return object;
}

void TemplatePool::despawn(SceneObject* object) {
  if (!object) return;
  auto found = instances_.find(object->id());
  if (found == instances_.end()) {
    log::warning(object->toText() + " comes from no pool and is destroyed", object);
    destroy(object);
    return;
  }
  // A second call for an idle instance ends here; listed twice, it would go to two callers.
  if (std::exchange(found->second.isIdle, true)) return;
  sources_[found->second.source].idle.emplace_back(object);
  object->setActive(false);
}

}  // namespace engine
