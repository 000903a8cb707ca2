// Makes effects by the path of their template. Scripts choose it, in place of EffectPoolManager,
// with the switch ENABLE_NEW_POOL_MANAGER.
#pragma once

#include <map>
#include <unordered_map>

#include "engine/frame/promise.h"
#include "engine/frame/routine.h"
#include "engine/scene/spawn_pool.h"

namespace kvrn {

using namespace engine;

// A template is loaded once and kept with its instances. It holds its asset for whoever asked
// first; everybody else holds nothing. With more than OBJECT_POOL_LIMIT_COUNT templates, those that
// nobody uses go.
class ObjectPoolManager final : public Object {
 public:
  static void describe(Class<ObjectPoolManager>& c);
  ObjectPoolManager();

  static ObjectPoolManager* Instance();

  static inline size_t OBJECT_POOL_LIMIT_COUNT = 30;

  // The promise of an active scene object. No promise without a path.
  Ref<Promise> CreateObjectAsync(const std::string& path, const Value& owner);
  // Without an instance, abandons the request for one.
  void ReleaseObject(const std::string& path, SceneObject* instance, const Value& owner);
  void CleanTargetSpawnedEffect(const std::string& path, const Value& owner);

  // Templates of which no instance is out, the latest first.
  void CleanOneUnUsedObject();
  void CleanAllUnUsedObject();
  void CleanAll();  // all templates with all instances

  int32_t GetNewID() { return ++globalID; }

  SceneObject* PoolRoot() const { return poolRoot_; }      // has the instances below it
  SceneObject* ObjectRoot() const { return objectRoot_; }  // inactive, has the templates
  SceneObject* ShowRoot() const { return showRoot_; }

 private:
  struct Template {
    Ref<SceneObject> object, asset;  // the one is a copy of the other
    Value owner;                     // for whom the asset is held
  };

  SceneObject* spawn(const std::string& path, const Value& owner, const Ref<SceneObject>& asset);
  bool endRequest(const std::string& path, const Value& owner);
  bool dropLatestUnused();
  void drop(const std::string& path);
  Routine limitTemplates();
  void stopLimiting();

  Ref<SceneObject> poolRoot_, objectRoot_, showRoot_;
  Ref<SpawnPool> spawnPool;
  std::map<std::string, Template> path2EntityObjDict;
  // Who holds the asset of a path for a request of his own, still under way or failed.
  std::unordered_multimap<std::string, Value> requests_;
  std::vector<RoutineHandle> limiting_;
  int32_t globalID = 0;
};

}  // namespace kvrn
