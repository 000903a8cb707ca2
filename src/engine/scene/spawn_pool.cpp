/*
 * Lends out copies of source objects and takes them back for later use. Each sub-pool keeps its
 * resting copies in `idle` and the lent ones in `out`; `spawn` and `despawn` move them between the
 * two, and `onUpdate` destroys surplus idle ones after a delay. Hooks that run on the way may call
 * this pool again or destroy a sub-pool, so after such calls it is looked up by its key once more
 * instead of trusting the old pointer.
 */
#include "engine/scene/spawn_pool.h"

#include "engine/scene/life_cycle.h"
#include "engine/scene/renewal.h"

namespace engine {

bool SubPool::isInUse() {
  // Instances destroyed elsewhere leave empty references, which would count as in use.
  std::erase_if(out, [](auto& instance) { return !instance; });
  return !out.empty();
}

SubPool* SpawnPool::find(const std::string& key) const {
  for (auto& pool : subPools_) {
    if (pool->key == key) return pool.get();
  }
  return nullptr;
}

SubPool& SpawnPool::create(SceneObject& source, const std::string& key) {
  const std::string& name = key.empty() ? source.name() : key;
  // Sub-pools are found by key alone, so a second one of the same name could never be reached.
  if (find(name)) throw std::invalid_argument("there is a pool for \"" + name + "\" already");
  auto& pool = subPools_.emplace_back(std::make_unique<SubPool>());
  pool->key = name;
  pool->source = &source;
  return *pool;
}

void SpawnPool::destroySubPool(const std::string& key) {
  auto found = std::find_if(subPools_.begin(), subPools_.end(),
                            [&](auto& pool) { return pool->key == key; });
  if (found == subPools_.end()) return;
  // Taken out of the list before its instances are destroyed, so find() no longer gives it; the
  // local pointer keeps both lists alive for the loop.
  std::unique_ptr<SubPool> pool = std::move(*found);
  subPools_.erase(found);
  for (auto* instances : {&pool->idle, &pool->out}) {
    for (SceneObject* instance : *instances) destroy(instance);
  }
}

SceneObject* SpawnPool::spawn(const std::string& key) {
  SubPool* pool = find(key);
  Ref<SceneObject> instance;
  // Takes the one returned last and goes on while the one in hand is doomed, be it destroyed by
  // others or just now because it couldn't be renewed.
  while (pool && isDoomed(instance) && !pool->idle.empty()) {
    instance = std::move(pool->idle.back());
    pool->idle.pop_back();
    if (!pool->renews || isDoomed(instance)) continue;
    const Ref<SceneObject> source = pool->source;
    if (!source || !renew(*instance, *source)) destroy(instance);
    pool = find(key);  // its parts may have done anything
  }
  // The instance is in neither list at this point, so it would be left over if it weren't
  // destroyed.
  if (!pool) return destroy(instance), nullptr;
  if (isDoomed(instance)) {
    instance = copy(pool->source, &transform());
    pool = find(key);  // its hooks may have destroyed either
    if (!pool || !instance) return destroy(instance), nullptr;
  }
  // Listed before it is shown, so a hook that gives it back at once finds it in `out`.
  pool->out.push_back(instance);
  instance->setActive(true);
  return instance;
}

bool SpawnPool::despawn(SceneObject* object) {
  const Ref<SceneObject> instance = object;
  for (auto& from : subPools_) {
    // Nothing erased means that it isn't lent from this sub-pool. Once something is, each way out
    // returns, so the loop doesn't go on over a list that hooks may have changed.
    if (!instance || std::erase(from->out, instance) == 0) continue;
    // A copy, as the sub-pool with its key may be gone after the next call.
    const std::string key = from->key;
    // Whoever hears of it may take the next one at once: not this one, before it is at rest.
    instance->setActive(false);
    if (instance) instance->transform().setParent(&transform(), false);
    SubPool* pool = find(key);
    if (!pool) return destroy(instance), true;
    pool->idle.push_back(instance);
    // 0 means that no cull is due. A time already set stays, so steady returns don't put it off.
    if (pool->cullTime == 0) pool->cullTime = LifeCycle::time() + pool->delay;
    return true;
  }
  return false;
}

void SpawnPool::onUpdate() {
  for (auto& pool : subPools_) {
    if (pool->cullTime == 0 || LifeCycle::time() < pool->cullTime) continue;
    // The longest idle ones go first.
    const size_t surplus = pool->idle.size() - std::min(pool->keep, pool->idle.size());
    // With 10 idle, 3 to keep and 5 at once, the surplus is 7 and 5 go; after the delay the last 2
    // follow and the time goes back to 0. With 2 idle and 3 to keep, the inner min makes it 2 - 2
    // = 0 instead of wrapping below zero.
    const size_t count = pool->culls ? std::min(surplus, pool->atOnce) : 0;
    // Only marks them, so the list stays as it is until the erase.
    for (size_t i = 0; i < count; ++i) destroy(pool->idle[i]);
    pool->idle.erase(pool->idle.begin(), pool->idle.begin() + count);
    pool->cullTime = count < surplus ? LifeCycle::time() + pool->delay : 0;
  }
}

void SpawnPool::describe(Class<SpawnPool>& c) {
  c.name("SpawnPool").base<Component>();
  c.methods<&SpawnPool::spawn, &SpawnPool::despawn, &SpawnPool::destroySubPool>();
  // Wrapped so that scripts don't get the SubPool that create() answers.
  c.method<[](SpawnPool& self, const Ref<SceneObject>& source, const std::string& key) {
     self.create(*source, key);
   }>("create")
      .defaults({""});
}

}  // namespace engine
