/*
 * Lends out copies of template objects and takes them back for later use. Spawn looks up the
 * template's idle stack by its id, renews the top instance or copies the template, and enters each
 * copy in instances_. Despawn finds that entry, which leads it back to the right stack. root()
 * supplies the parent for new and returned instances.
 */
#include "resources/pools/render_object_pool_manager.h"

#include "core/script/lua_host_manager.h"
#include "engine/base/log.h"
#include "engine/scene/renewal.h"

namespace kvrn {

RenderObjectPoolManager& RenderObjectPoolManager::Instance() {
  static auto& instance = *new RenderObjectPoolManager;
  return instance;
}

// Made anew when it has gone with the object above it.
Transform& RenderObjectPoolManager::root() {
  if (poolRootTransform) return *poolRootTransform;
  SceneObject* object = SceneObject::create("RenderObject_Pool");
  poolRootTransform = &object->transform();
  object->surviveSceneChanges();

  // For adjusting the effects on the card table.
  if (!LuaHostManager::Find("g_InsideGameEffectMgr.openTestAdjust").boolean()) {
    // Without the switch the root stays where it was created, with no parent.
    return *poolRootTransform;
  }
  if (SceneObject* offset = findObject("Main/Offset")) {
    poolRootTransform->setParent(&offset->transform());
    poolRootTransform->setLocalPosition(Vec3(0));
    poolRootTransform->setLocalRotation(Quat());
    poolRootTransform->setLocalScale(Vec3(1));
  }
  return *poolRootTransform;
}

SceneObject* RenderObjectPoolManager::Spawn(SceneObject& source) {
  Source& kept = sources_[source.id()];
  while (!kept.idle.empty()) {
    Ref<SceneObject> object = std::move(kept.idle.back());
    kept.idle.pop_back();
    // A doomed instance is dropped for good, and the loop tries the one below it.
    if (isDoomed(object)) continue;
    Made& made = instances_[object.id()];
    made.isIdle = false;
    if (!renew(*object, source)) {
      destroy(object);
      continue;
    }
    // The recorded name comes back, so an instance keeps its number through all its uses.
    object->setName(made.name);
    object->transform().setPosition(Vec3(0));
    object->transform().setRotation(Quat());
    object->setActive(true);
    return object;
  }
  // The counter rises before use: a template named Card gives Card1, then Card2.
  const std::string name = source.name() + std::to_string(++kept.made);
  Ref<SceneObject> object = copy(&source, Vec3(0), Quat());
  object->setName(name);
  // Entered before activation, so code that runs on activation already finds IsPoolInstance true.
  instances_[object.id()] = {source.id(), name};
  object->setActive(true);
  // Activation may have destroyed the object, hence the test.
  if (object) object->transform().setParent(&root());
  return object;
}

void RenderObjectPoolManager::Despawn(SceneObject* object) {
  Ref<SceneObject> instance = object;
  if (!instance) return;
  instance->transform().setParent(&root());
  auto found = instances_.find(instance.id());
  if (found == instances_.end()) {
    log::warning(instance->toText() + " comes from no pool and is destroyed", instance);
    return destroy(instance);
  }
  Made& made = found->second;
  // A second Despawn of the same instance ends here. Otherwise it would stand on the stack twice
  // and be dealt to two users.
  if (std::exchange(made.isIdle, true)) return;
  // Whoever hears of it may deal the next card at once: not this one, before it is at rest.
  instance->setActive(false);
  sources_[made.source].idle.push_back(instance);
}

}  // namespace kvrn
