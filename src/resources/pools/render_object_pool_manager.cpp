#include "resources/pools/render_object_pool_manager.h"

#include "core/script/lua_host_manager.h"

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
  Ref<SceneObject> instance = pool_.spawn(source);
  if (instance && instanceSets.insert(instance.id()).second) {
    instance->transform().setParent(&root());
  }
  return instance;
}

void RenderObjectPoolManager::Despawn(SceneObject* object) {
  Ref<SceneObject> instance = object;
  if (instance) instance->transform().setParent(&root());
  pool_.despawn(instance);
}

}  // namespace kvrn
