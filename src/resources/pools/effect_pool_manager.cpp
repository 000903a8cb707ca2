/*
 * Spawns effects as copies of loaded templates and takes them back, either to keep them idle or to
 * destroy them. New_SpawnEffect loads the template, then reuses an idle copy or makes one;
 * New_DespawnEffect parks the copy or drops it. Effects does the bookkeeping: all has the entries
 * of the copies, idle lists the waiting ones by template, and release settles whether an owner
 * holds the asset more often than he needs. What falls out of lruCache while idle is dropped.
 * InitializePoolData has to run first for anything to be remembered.
 */
#include "resources/pools/effect_pool_manager.h"

#include "core/logger.h"
#include "core/script/lua_host_manager.h"
#include "core/singleton.h"
#include "engine/scene/renewal.h"
#include "fx/effect_mgr.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

constexpr int kRemembered = 10;

// Left out when InitializePoolData reads the table. AddPoolSet doesn't look here, so such a path
// can still be added by hand.
const std::set<std::string> blackList = {
    "fx/ui/prefab/daojishi.prefab",
    "fx/ui/prefab/daojishi02.prefab",
    "fx/ui/prefab/daojishi03.prefab",
};

}  // namespace

EffectPoolManager::EffectPoolManager()
    : lruBlackList{
          "fx/ui/prefab/taizhongyangxuanzhuan_you_hong.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_you_huang.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_you_lan.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_you_lv.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_zuo_hong.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_zuo_huang.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_zuo_lan.prefab",
          "fx/ui/prefab/taizhongyangxuanzhuan_zuo_lv.prefab",
          "fx/ui/prefab/zolo_kechu.prefab",
          "fx/ui/prefab/zhiyi_zolo.prefab",
          "fx/ui/prefab/zolo_touxianshang.prefab",
      } {
  if (auto& fix = constructorHotfix<EffectPoolManager>) fix(this);
}

EffectPoolManager* EffectPoolManager::Instance() {
  if (auto& fix = hotfix<&EffectPoolManager::Instance>) return fix();
  return Singleton<EffectPoolManager>::Instance();
}

// --- Which effects are kept ---

void EffectPoolManager::InitializePoolData() {
  if (auto& fix = hotfix<&EffectPoolManager::InitializePoolData>) return fix(this);
  D::guarded([&] {
    // Emptied first, so without the table no path is kept. The return below leaves just the
    // lambda, and the cache is still set up after it.
    poolSets.clear();
    const Value table = LuaHostManager::Find("GameSetting_ResPreLoad");
    if (table.isNone()) return;
    const ScriptTable preloaded(table.callable());
    for (int i = 1; i <= preloaded.length(); ++i) {
      if (preloaded.kind(i) != ScriptKind::Table) continue;
      const Value path = ScriptTable(preloaded.get(i).callable()).get("Fxpath");
      if (!path.text().empty() && !blackList.count(path.text())) poolSets.insert(path.text());
    }
  });
  if (!Enable_CACHE) return;
  lruCache = std::make_unique<LRUCache<ObjectId, Spawned>>(
      kRemembered, [this](ObjectId, const Spawned& spawned) {
        OnLRUCacheRemove(spawned.instance, spawned.owner);
      });
}

bool EffectPoolManager::CanCache(const std::string& path) {
  if (auto& fix = hotfix<&EffectPoolManager::CanCache>) return fix(this, path);
  return Enable_CACHE && poolSets.count(path) && !lruBlackList.count(path);
}

void EffectPoolManager::AddPoolSet(const std::string& path) {
  if (auto& fix = hotfix<&EffectPoolManager::AddPoolSet>) return fix(this, path);
  poolSets.insert(path);
}

// Idle copies are left as they are, but New_SpawnEffect no longer takes them, and a copy given
// back from now on is dropped.
void EffectPoolManager::RemovePoolSet(const std::string& path) {
  if (auto& fix = hotfix<&EffectPoolManager::RemovePoolSet>) return fix(this, path);
  poolSets.erase(path);
}

void EffectPoolManager::AddLruBlackList(const std::string& path) {
  if (auto& fix = hotfix<&EffectPoolManager::AddLruBlackList>) return fix(this, path);
  lruBlackList.insert(path);
}

void EffectPoolManager::RemoveLruBlackList(const std::string& path) {
  if (auto& fix = hotfix<&EffectPoolManager::RemoveLruBlackList>) return fix(this, path);
  lruBlackList.erase(path);
}

// Replaces the whole list, the paths from the constructor included.
void EffectPoolManager::InitializeLRUBlackList(const ScriptTable& paths) {
  if (auto& fix = hotfix<&EffectPoolManager::InitializeLRUBlackList>) return fix(this, paths);
  D::guarded([&] {
    lruBlackList.clear();
    for (auto& [index, path] : paths.entries()) lruBlackList.insert(path.text());
  });
}

// --- The effects ---

SceneObject* EffectPoolManager::Effects::make(const std::string& path,
                                              const Ref<SceneObject>& asset, const Value& owner) {
  // Some go with whatever they were on, and nobody tells.
  std::vector<Effect> lost;
  // Takes out the copies that are gone and weren't idle. They are released after the walk, because
  // release itself goes through all; just the hold of ownerBefore is given back here.
  std::erase_if(all, [&](auto& entry) {
    // An idle one still holds its owner's, which goes when it is dropped.
    if (entry.second.instance || isIdle(entry.second.instance)) return false;
    lost.push_back(std::move(entry.second));
    return true;
  });
  for (auto& effect : lost) release(effect, effect.ownerBefore);

  Ref<SceneObject> instance = copy(asset);
  all[instance.id()] = {path, instance, asset, owner};
  return instance;
}

SceneObject* EffectPoolManager::Effects::takeIdle(const Ref<SceneObject>& asset,
                                                  const Value& owner) {
  Ref<SceneObject> instance;
  // The empty instance starts the loop. If renew fails, the copy is dropped and destroyed, so it
  // counts as doomed and the next latest one is tried. With none left, the caller gets null and
  // makes a new copy.
  while (isDoomed(instance)) {
    // Looked up anew in each round, as drop erases the row once it is empty.
    auto& waiting = idle[asset.id()];
    auto last = std::find_if(waiting.rbegin(), waiting.rend(),
                             [](auto& effect) { return !isDoomed(effect); });
    if (last == waiting.rend()) return nullptr;
    instance = *last;
    // The owner is passed as a copy, since drop takes the entry it lies in out of all.
    if (!renew(*instance, *asset)) drop(instance, Value(all.at(instance.id()).owner));
  }
  std::erase(idle[asset.id()], instance);
  Effect& effect = all.at(instance.id());
  // If A, B and C spawn this copy in turn, C becomes the owner, B the one before, and A's hold is
  // released. The new owner is entered first, so that release counts this copy for him: if C is A
  // again, with no other copies, he holds the asset twice, needs it once and gives one back.
  const Effect before = effect;
  effect.owner = owner;
  effect.ownerBefore = before.owner;
  release(before, before.ownerBefore);
  return instance;
}

bool EffectPoolManager::Effects::isIdle(const Ref<SceneObject>& instance) {
  auto& waiting = idle[all.at(instance.id()).asset.id()];
  return std::any_of(waiting.begin(), waiting.end(),
                     [&](auto& effect) { return effect.id() == instance.id(); });
}

void EffectPoolManager::Effects::drop(const Ref<SceneObject>& instance, const Value& owner) {
  // The entry leaves all before anything is released, so that release no longer counts this copy.
  // The instance must have an entry, since mapped needs one.
  const Effect effect = all.extract(instance.id()).mapped();
  auto& waiting = idle[effect.asset.id()];
  const bool wasIdle =
      std::erase_if(waiting, [&](auto& other) { return other.id() == instance.id(); }) > 0;
  if (waiting.empty()) idle.erase(effect.asset.id());
  destroy(instance);
  // A copy in use stands for one hold of its owner, which goes straight back. For an idle one he
  // may have given everything back already, so release checks the count first.
  if (wasIdle)
    release(effect, owner);
  else if (effect.asset)
    ResourceManager::Instance()->DestroyOrCancelAsset(effect.path, owner);
  release(effect, effect.ownerBefore);
}

// For an earlier spawn. Since then, the owner may have given back all that he held; without the
// template, everybody has. What he holds now belongs to newer effects.
void EffectPoolManager::Effects::release(const Effect& dropped, const Value& owner) {
  if (!dropped.asset || owner.kind() == ValueKind::None) return;
  const auto needed = std::ranges::count_if(all, [&](auto& entry) {
    const Effect& effect = entry.second;
    return effect.instance && effect.owner == owner && effect.path == dropped.path;
  });
  auto& resources = *ResourceManager::Instance();
  // An owner with two existing copies who holds the asset three times gives one back; at two holds
  // both are needed and nothing happens.
  if (resources.timesHeld(dropped.path, owner) > needed) {
    resources.DestroyOrCancelAsset(dropped.path, owner);
  }
}

Ref<Promise> EffectPoolManager::New_SpawnEffect(const std::string& path, const Value& owner) {
  if (auto& fix = hotfix<&EffectPoolManager::New_SpawnEffect>) return fix(this, path, owner);
  // Whether the effect is kept is settled now, not when the asset arrives, so later changes to the
  // lists don't touch this request. The asset is taken for the owner even if an idle copy is then
  // used; takeIdle evens that out.
  auto spawn = [=, this, isKept = CanCache(path)](const Ref<SceneObject>& asset) {
    Ref<SceneObject> instance = isKept ? effects_.takeIdle(asset, owner) : nullptr;
    if (instance) {
      instance->setActive(true);
    } else {
      instance = effects_.make(path, asset, owner);
    }
    if (isKept) TryTouchLRUCache(path, owner, instance);
    return instance;
  };
  auto spawned = make<Promise>();
  ResourceManager::Instance()
      ->GetAsset<SceneObject>(path, owner)
      ->OnPromiseEvent(
          [=](const Ref<SceneObject>& asset) {
            Ref<SceneObject> instance;
            try {
              instance = spawn(asset);
            } catch (...) {
              return spawned->Reject(Failure::current());
            }
            // Stands outside the try, so an exception from Resolve isn't taken for a failed spawn.
            spawned->Resolve(instance);
          },
          [=](const Failure& reason) { spawned->Reject(reason); });
  return spawned;
}

void EffectPoolManager::New_DespawnEffect(SceneObject* object, const Value& owner) {
  if (auto& fix = hotfix<&EffectPoolManager::New_DespawnEffect>) return fix(this, object, owner);
  if (!object || owner.kind() == ValueKind::None) return;
  const Ref<SceneObject> instance = object;
  auto effect = effects_.all.find(instance.id());
  if (effect == effects_.all.end()) {
    return D::LogErrorFormat("New_DespawnEffect not found fxPath, instance: {0}",
                             instance->toText());
  }
  // Nobody would come for the effect of an owner or a template that is no more.
  const bool isLost = isDoomed(instance) || !effect->second.asset ||
                      UIManager::Motor_CheckGameObjectHasBeenDestoryed(owner);
  // CanCache is asked again, so a copy whose path was struck off since its spawn is destroyed
  // rather than parked.
  if (isLost || !CanCache(effect->second.path)) return effects_.drop(instance, owner);

  // Copied now, because the calls below can run hooks that give the effect back and so invalidate
  // the iterator. For the same reason the instance is tested before each further step.
  const ObjectId asset = effect->second.asset.id();
  instance->transform().setParent(&CEffectMgr::Inst()->WorldFxRoot()->transform());
  if (instance) instance->setActive(false);
  if (instance) UIManager::Motor_SetCanvasEnable(instance, true);
  // The hooks that ran may have given it back themselves.
  if (effects_.all.count(instance.id()) && !effects_.isIdle(instance)) {
    effects_.idle[asset].push_back(instance);
  }
}

// --- Those spawned last ---

void EffectPoolManager::TryTouchLRUCache(const std::string& path, const Value& owner,
                                         SceneObject* instance) {
  if (auto& fix = hotfix<&EffectPoolManager::TryTouchLRUCache>) {
    return fix(this, path, owner, instance);
  }
  // Without a cache nothing is remembered. Otherwise the copy counts as the latest spawn; an
  // eleventh pushes out the oldest, which comes to OnLRUCacheRemove.
  if (!lruCache || !instance || lruBlackList.count(path)) return;
  lruCache->Add(instance->id(), {instance, owner});
}

void EffectPoolManager::OnLRUCacheRemove(const Ref<SceneObject>& instance, const Value& owner) {
  if (auto& fix = hotfix<&EffectPoolManager::OnLRUCacheRemove>) return fix(this, instance, owner);
  D::guarded([&] {
    if (effects_.all.count(instance.id())) {
      // One in use isn't touched, as somebody still shows it; the cache merely forgets it.
      if (effects_.isIdle(instance)) effects_.drop(instance, owner);
    } else if (instance && !isDoomed(instance)) {
      D::LogErrorFormat("OnLRUCacheRemove not found path instance: {0}", instance->toText());
    }
  });
}

void EffectPoolManager::ClearPoolEffect() {
  if (auto& fix = hotfix<&EffectPoolManager::ClearPoolEffect>) return fix(this);
  // Null as long as InitializePoolData hasn't run with Enable_CACHE on.
  if (lruCache) lruCache->Clear();
}

void EffectPoolManager::describe(Class<EffectPoolManager>& c) {
  c.name("EffectPoolManager").base<Object>();
  c.property<&EffectPoolManager::Instance>();
  c.field<&EffectPoolManager::Enable_CACHE>();
  c.methods<&EffectPoolManager::InitializePoolData, &EffectPoolManager::New_SpawnEffect,
            &EffectPoolManager::New_DespawnEffect, &EffectPoolManager::ClearPoolEffect,
            &EffectPoolManager::CanCache, &EffectPoolManager::AddPoolSet,
            &EffectPoolManager::RemovePoolSet, &EffectPoolManager::AddLruBlackList,
            &EffectPoolManager::RemoveLruBlackList, &EffectPoolManager::InitializeLRUBlackList,
            &EffectPoolManager::TryTouchLRUCache, &EffectPoolManager::OnLRUCacheRemove>();
}

}  // namespace kvrn
