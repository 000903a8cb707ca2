#include "resources/pools/render_object_pool_manager.h"

#include "core/script/lua_host_manager.h"
#include "engine/animation/state_machine.h"
#include "engine/base/log.h"

namespace kvrn {

namespace {

// Clips and tweens that ended on their way have left them elsewhere.
void putPartsBack(const Transform& object, const Transform& source) {
  const int count = std::min(object.childCount(), source.childCount());
  for (int i = 0; i < count; ++i) {
    Transform& part = *object.child(i);
    const Transform& authored = *source.child(i);
    if (part.name() != authored.name()) continue;
    part.setLocalPosition(authored.localPosition());
    part.setLocalRotation(authored.localRotation());
    part.setLocalScale(authored.localScale());
    putPartsBack(part, authored);
  }
}

}  // namespace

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
  LuaEnv* scripts = LuaHostManager::GetLuaEnv();
  if (!scripts || !scripts->path("g_InsideGameEffectMgr.openTestAdjust").boolean()) {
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
    if (isDoomed(object)) continue;
    instances_[object.id()].isIdle = false;
    object->transform().setPosition(Vec3(0));
    object->transform().setRotation(Quat());
    putPartsBack(object->transform(), source.transform());
    // They would keep their parameters.
    for (auto* machine : object->getAllBelow<StateMachine>(Search::InactiveToo)) machine->restart();
    object->setActive(true);
    return object;
  }
  const std::string name = source.name() + std::to_string(++kept.made);
  Ref<SceneObject> object = copy(&source, Vec3(0), Quat());
  object->setName(name);
  instances_[object.id()] = {source.id()};
  object->setActive(true);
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
  if (std::exchange(found->second.isIdle, true)) return;
  sources_[found->second.source].idle.push_back(instance);
  instance->setActive(false);
}

}  // namespace kvrn
