// Copies of one template, used again and again: the coins that fly to the player. For a component
// that has one template of its own; for several, take engine/scene/spawn_pool.h.
#pragma once

#include "engine/canvas/fade_group.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class PoolObject;

// How an object is hidden while nobody uses it.
enum class PoolBehaviour : int32_t { SetActive, CanvasGroup };

class ObjectPool final : public Object {
 public:
  static void describe(Class<ObjectPool>& c);

  ObjectPool(SceneObject* objectPrefab, int32_t initialSize, Transform* parent,
             PoolBehaviour poolBehaviour);

  // The first one that is in the pool, else a new one.
  SceneObject* GetObject();
  SceneObject* GetObject(Transform* parent);  // below it, with the local placement it has
  template <class T>
  T* GetObject(Transform* parent) {
    return GetObject(parent)->template get<T>();
  }
  // Into the pool that made it, whichever that is.
  static void ReturnObjectToPool(SceneObject* object);
  void ReturnAllObjectsToPool();
  void DestroyAllObjects();

  // An inactive object for the pool's own to lie below.
  static Transform* CreatePoolContainer(Transform* parent, const std::string& name);

 private:
  PoolObject* createObject();
  void put(Ref<PoolObject> object);
  void show(PoolObject& object, bool visible);

  Ref<SceneObject> objectPrefab;
  std::vector<Ref<PoolObject>> poolObjects;  // in the order of their creation
  Ref<Transform> parent;
  PoolBehaviour poolBehaviour;
};

// Marks the objects of such pools.
class PoolObject : public Component {
 public:
  static void describe(Class<PoolObject>& c);

  bool isInPool = false;
  Ref<ObjectPool> pool;
  Ref<FadeGroup> canvasGroup;  // only when it hides the object
};

}  // namespace kvrn
