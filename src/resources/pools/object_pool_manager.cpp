/*
 * Makes instances of prefabs by path from one SpawnPool, with a hidden template for each path in
 * use. CreateObjectAsync loads the asset on first use and spawn turns it into the template; later
 * calls take from the pool at once. requests_ notes who holds an asset for a load under way, so
 * that a hold that isn't needed can be given back. ReleaseObject returns instances, and above
 * OBJECT_POOL_LIMIT_COUNT templates it starts limitTemplates, which drops unused ones over several
 * frames.
 */
#include "resources/pools/object_pool_manager.h"

#include "core/defines.h"
#include "core/singleton.h"
#include "core/time/coroutine_starter.h"
#include "resources/resource_manager.h"

namespace kvrn {

ObjectPoolManager* ObjectPoolManager::Instance() {
  return Singleton<ObjectPoolManager>::Instance();
}

ObjectPoolManager::ObjectPoolManager() {
  auto create = [](const char* name, Transform* parent) {
    SceneObject* object = SceneObject::create(name, parent);
    object->setLayer(LayerDefine::UIFX);
    return object;
  };
  SceneObject* root = create("ObjectPoolManager", nullptr);
  root->surviveSceneChanges();
  poolRoot_ = create("PoolRoot", &root->transform());
  objectRoot_ = create("ObjectRoot", &root->transform());
  // The templates are put below this object, so they exist in the scene without being shown.
  objectRoot_->setActive(false);
  showRoot_ = create("ShowRoot", &root->transform());
  spawnPool = poolRoot_->add<SpawnPool>();
}

// --- Taking ---

Ref<Promise> ObjectPoolManager::CreateObjectAsync(const std::string& path, const Value& owner) {
  // Without a path there is no promise at all, so the caller has to expect null.
  if (path.empty()) {
    D::LogErrorFormat("[ObjectPoolManager] CreateObjectAsync Error prefabPath is nil ,owner = {0}",
                      owner.toText());
    return nullptr;
  }
  auto held = path2EntityObjDict.find(path);
  // When the owner has given back all that he held, the effect's pictures are gone.
  if (held != path2EntityObjDict.end() && !held->second.asset) drop(path);
  // No asset is taken for this owner; the template's one hold, by the owner it was made for,
  // serves all.
  if (path2EntityObjDict.count(path)) return Promise::resolved(spawnPool->spawn(path));

  auto created = make<Promise>();
  requests_.emplace(path, owner);
  ResourceManager::Instance()
      ->GetAsset<SceneObject>(path, owner)
      ->OnPromiseEvent(
          [=, this](const Ref<SceneObject>& asset) {
            Ref<SceneObject> instance;
            try {
              instance = spawn(path, owner, asset);
            } catch (...) {
              return created->Reject(Failure::current());
            }
            created->Resolve(instance);
          },
          [=](const Failure& reason) { created->Reject(reason); });
  return created;
}

SceneObject* ObjectPoolManager::spawn(const std::string& path, const Value& owner,
                                      const Ref<SceneObject>& asset) {
  // If A and B ask for a path before it has loaded, A's arrival makes the template and B's finds
  // it here. B's own hold goes back, unless CleanTargetSpawnedEffect has ended the request and
  // returned it already.
  if (path2EntityObjDict.count(path)) {
    // Somebody else's request came first, and holds the asset.
    if (endRequest(path, owner)) ResourceManager::Instance()->DestroyOrCancelAsset(path, owner);
    return spawnPool->spawn(path);
  }
  SceneObject* source = copy(asset, &objectRoot_->transform());
  source->setName(path);
  spawnPool->create(*source, path).renews = true;
  endRequest(path, owner);
  path2EntityObjDict[path] = {source, asset, owner};
  return spawnPool->spawn(path);
}

// Whether the owner held the asset for a request.
bool ObjectPoolManager::endRequest(const std::string& path, const Value& owner) {
  auto [begin, end] = requests_.equal_range(path);
  // Takes out one entry, since an owner may have several requests for the same path.
  auto request = std::find_if(begin, end, [&](auto& entry) { return entry.second == owner; });
  if (request == end) return false;
  requests_.erase(request);
  return true;
}

// --- Giving back ---

void ObjectPoolManager::ReleaseObject(const std::string& path, SceneObject* instance,
                                      const Value& owner) {
  if (!instance) return CleanTargetSpawnedEffect(path, owner);
  if (path.empty()) {
    D::LogErrorFormat("[ObjectPoolManager] ReleaseObject Error prefabPath is nil ,owner = {0}",
                      owner.toText());
  } else if (spawnPool->find(path)) {
    spawnPool->despawn(instance);
  }
  if (path2EntityObjDict.size() <= OBJECT_POOL_LIMIT_COUNT) return;
  // Each release above the limit can start another routine, so those that have ended are cleared
  // out here.
  std::erase_if(limiting_, [](auto& routine) { return routine->ended(); });
  if (auto routine = startRoutine(*Ref(CoroutineStarter::Instance()), limitTemplates())) {
    limiting_.push_back(routine);
  }
}

void ObjectPoolManager::CleanTargetSpawnedEffect(const std::string& path, const Value& owner) {
  const bool isHeld = path2EntityObjDict.count(path);
  // Of a template that is in use, the asset has to stay.
  if (endRequest(path, owner) || !isHeld) {
    ResourceManager::Instance()->DestroyOrCancelAsset(path, owner);
  }
  SubPool* instances = spawnPool->find(path);
  if (instances && !instances->isInUse()) drop(path);
}

// --- Dropping templates ---

void ObjectPoolManager::drop(const std::string& path) {
  // The entry is taken out first but lives on in dropped, so its key and owner can still be used
  // after the sub-pool and the template are gone.
  auto dropped = path2EntityObjDict.extract(path);
  if (!dropped) return;
  spawnPool->destroySubPool(path);
  const Template& source = dropped.mapped();
  destroy(source.object);
  if (source.asset) ResourceManager::Instance()->DestroyOrCancelAsset(dropped.key(), source.owner);
}

// False when there is none.
bool ObjectPoolManager::dropLatestUnused() {
  auto& pools = spawnPool->subPools();
  auto unused =
      std::find_if(pools.rbegin(), pools.rend(), [](auto& pool) { return !pool->isInUse(); });
  if (unused == pools.rend()) return false;
  // Passes a copy of the key, because the original belongs to the sub-pool that drop destroys.
  drop(std::string((*unused)->key));
  return true;
}

void ObjectPoolManager::CleanOneUnUsedObject() { dropLatestUnused(); }

void ObjectPoolManager::CleanAllUnUsedObject() {
  stopLimiting();
  while (dropLatestUnused()) {
  }
}

void ObjectPoolManager::CleanAll() {
  stopLimiting();
  while (!path2EntityObjDict.empty()) drop(std::string(path2EntityObjDict.begin()->first));
}

// With two unused templates too many, the first goes after one frame, the second three frames
// later, and the routine ends after another three. While all are in use nothing is dropped, and it
// keeps asking.
Routine ObjectPoolManager::limitTemplates() {
  co_await nextFrame();
  while (path2EntityObjDict.size() > OBJECT_POOL_LIMIT_COUNT) {
    CleanOneUnUsedObject();
    for (int i = 0; i < 3; ++i) co_await nextFrame();
  }
}

void ObjectPoolManager::stopLimiting() {
  for (auto& routine : std::exchange(limiting_, {})) stopRoutine(routine);
}

void ObjectPoolManager::describe(Class<ObjectPoolManager>& c) {
  c.name("Kvrn.Engine.ObjectPoolManager").base<Object>();
}

}  // namespace kvrn
