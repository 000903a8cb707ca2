/*
 * Asks one of two pools for an effect's object and later gives it back or cancels the request. The
 * flag in the request picks the pool in each method, so load, cancel and giveBack must work on the
 * same values.
 */
#include "fx/effect_source.h"

#include "resources/pools/effect_pool_manager.h"
#include "resources/pools/object_pool_manager.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager.h"

namespace kvrn {

void EffectSource::load(Loaded loaded, Failed failed) const {
  const Ref<Promise> object =
      isFromObjectPool ? ObjectPoolManager::Instance()->CreateObjectAsync(m_Path, m_OwnerId)
                       : EffectPoolManager::Instance()->New_SpawnEffect(m_Path, m_OwnerId);
  if (!object) return failed(std::invalid_argument("the effect has no path"));
  // The failure handler keeps a copy of the source, because the promise may settle after this one
  // is gone. It cancels before it calls failed, except when the failure is itself a cancellation.
  object->OnPromiseEvent([loaded = std::move(loaded)](
                             const Value& brought) { loaded(cast<SceneObject>(brought.object())); },
                         [source = *this, failed = std::move(failed)](const Failure& failure) {
                           if (!failure.as<ResourceCancelException>()) source.cancel();
                           failed(failure);
                         });
}

void EffectSource::cancel() const {
  if (isFromObjectPool) {
    ObjectPoolManager::Instance()->CleanTargetSpawnedEffect(m_Path, m_OwnerId);
  } else {
    ResourceManager::Instance()->DestroyOrCancelAsset(m_Path, m_OwnerId);
  }
}

void EffectSource::giveBack(SceneObject* effect) const {
  // Without an object there is nothing to return, so the request itself is withdrawn.
  if (!effect) return cancel();
  if (!isFromObjectPool) {
    EffectPoolManager::Instance()->New_DespawnEffect(effect, m_OwnerId);
  } else if (!isDoomed(effect)) {
    ObjectPoolManager::Instance()->ReleaseObject(m_Path, effect, m_OwnerId);
  }
}

}  // namespace kvrn
