// Makes effects, and keeps those that the scripts name for later use. Who wants to show one asks
// CEffectMgr, which comes here.
#pragma once

#include <set>
#include <unordered_map>

#include "core/lru_cache.h"
#include "engine/frame/promise.h"
#include "engine/scene/scene_object.h"
#include "engine/script/script_value.h"

namespace kvrn {

// Every spawn takes the effect's asset for its owner. Giving the effect back gives that back, too,
// unless the effect is kept: such a one holds its asset for the last two who spawned it, until it
// is dropped. Of the kept ones, idle or not, the ten spawned last are remembered.
class EffectPoolManager final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<EffectPoolManager>& c);
  EffectPoolManager();

  static EffectPoolManager* Instance();

  // Reads which effects to keep from the scripts' table "GameSetting_ResPreLoad".
  void InitializePoolData();

  // The promise of an active scene object, by the effect's asset path.
  Ref<Promise> New_SpawnEffect(const std::string& path, const Value& owner);
  // For an owner that has been destroyed, the effect goes as well.
  void New_DespawnEffect(SceneObject* instance, const Value& owner);
  void ClearPoolEffect();  // drops the idle ones that are remembered

  // Whether effects of that path are kept.
  bool CanCache(const std::string& path);
  void AddPoolSet(const std::string& path);
  void RemovePoolSet(const std::string& path);
  // Effects that are never kept.
  void AddLruBlackList(const std::string& path);
  void RemoveLruBlackList(const std::string& path);
  void InitializeLRUBlackList(const ScriptTable& paths);

  bool Enable_CACHE = true;

 private:
  struct Spawned {
    Ref<SceneObject> instance;
    Value owner;
  };
  struct Effect {
    std::string path;
    Ref<SceneObject> instance, asset;  // the one is a copy of the other
    Value owner, ownerBefore;          // who spawned it last, and before
  };
  struct Effects {
    std::unordered_map<ObjectId, Effect> all;  // that were made here and still exist
    // Those that wait, by template. The one that came last goes first.
    std::unordered_map<ObjectId, std::vector<Ref<SceneObject>>> idle;

    SceneObject* make(const std::string& path, const Ref<SceneObject>& asset, const Value& owner);
    SceneObject* takeIdle(const Ref<SceneObject>& asset, const Value& owner);
    bool isIdle(const Ref<SceneObject>& instance);
    void drop(const Ref<SceneObject>& instance, const Value& owner);
    void release(const Effect& effect, const Value& owner);
  };

  void TryTouchLRUCache(const std::string& path, const Value& owner, SceneObject* instance);
  void OnLRUCacheRemove(const Ref<SceneObject>& instance, const Value& owner);

  std::set<std::string> poolSets, lruBlackList;
  Effects effects_;
  std::unique_ptr<LRUCache<ObjectId, Spawned>> lruCache;
};

}  // namespace kvrn
