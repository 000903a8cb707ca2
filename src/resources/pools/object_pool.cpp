/*
 * Keeps copies of one template and hands them out again instead of making new ones. Each copy
 * carries a PoolObject that points to its pool, and its isInPool decides whether GetObject may
 * take it. Copies come back through put, which moves them below the parent, hides them and marks
 * them free; show hides by switching the object off or through its FadeGroup.
 */
#include "resources/pools/object_pool.h"

#include "core/logger.h"

namespace kvrn {

ObjectPool::ObjectPool(SceneObject* objectPrefab, int32_t initialSize, Transform* parent,
                       PoolBehaviour poolBehaviour)
    : objectPrefab(objectPrefab), parent(parent), poolBehaviour(poolBehaviour) {
  for (int32_t i = 0; i < initialSize; ++i) createObject();
}

PoolObject* ObjectPool::createObject() {
  Ref<SceneObject> object = copy(objectPrefab);
  Ref<PoolObject> marker = object->add<PoolObject>();
  marker->pool = this;
  if (poolBehaviour == PoolBehaviour::CanvasGroup) {
    marker->canvasGroup = object->getOrAdd<FadeGroup>();
  }
  poolObjects.push_back(marker);
  put(marker);
  return marker;
}

void ObjectPool::show(PoolObject& object, bool visible) {
  if (poolBehaviour == PoolBehaviour::SetActive) return object.object().setActive(visible);
  // True and false become an alpha of 1 and 0. The object itself stays active.
  object.canvasGroup->setAlpha(visible);
  object.canvasGroup->setInteractable(visible);
  object.canvasGroup->setBlocksRaycasts(visible);
}

void ObjectPool::put(Ref<PoolObject> object) {
  object->transform().setParent(parent, false);
  // Moving or hiding the object can run hooks that destroy it, so the Ref is tested before each
  // step.
  if (object) show(*object, false);
  if (object) object->isInPool = true;
}

SceneObject* ObjectPool::GetObject() {
  // Destroyed copies go first, as the search below reads isInPool of the entries without testing
  // them.
  std::erase_if(poolObjects, [](auto& object) { return !object || isDoomed(&object->object()); });
  auto found = std::find_if(poolObjects.begin(), poolObjects.end(),
                            [](auto& object) { return object->isInPool; });
  Ref<PoolObject> object = found == poolObjects.end() ? createObject() : found->get();
  object->isInPool = false;
  show(*object, true);
  return &object->object();
}

SceneObject* ObjectPool::GetObject(Transform* parent) {
  SceneObject* object = GetObject();
  object->transform().setParent(parent, false);
  return object;
}

void ObjectPool::ReturnObjectToPool(SceneObject* object) {
  if (auto* marker = object->get<PoolObject>()) return marker->pool->put(marker);
  D::LogWarning("[ObjectPool] ReturnToPool: The gameObject " + object->name() +
                " does not belong to any pool.");
}

void ObjectPool::ReturnAllObjectsToPool() {
  // Walks a copy of the list, so that hooks run by put can take or add objects meanwhile.
  for (auto& object : std::vector(poolObjects)) {
    if (object) put(object);
  }
}

void ObjectPool::DestroyAllObjects() {
  // The list is emptied before the first destroy, so nobody can get one of these from the pool
  // meanwhile.
  for (auto& object : std::exchange(poolObjects, {})) {
    if (object) destroy(&object->object());
  }
}

Transform* ObjectPool::CreatePoolContainer(Transform* parent, const std::string& name) {
  SceneObject* container = SceneObject::create(name);
  container->setActive(false);
  container->transform().setParent(parent);
  return &container->transform();
}

void ObjectPool::describe(Class<ObjectPool>& c) { c.name("ObjectPool").base<Object>(); }

void PoolObject::describe(Class<PoolObject>& c) {
  c.name("PoolObject").base<Component>();
  c.field<&PoolObject::isInPool>().stored(false);
}

}  // namespace kvrn
