// Where the object of an effect comes from, and goes back to.
#pragma once

#include "core/global_switch_manager.h"
#include "engine/frame/failure.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// One request. It remembers the pool that was chosen when it was made, so that a later choice
// doesn't mix them up. What it brings is given back once; a request that fails gives back itself.
struct EffectSource {
  std::string m_Path;
  Value m_OwnerId;
  bool isFromObjectPool = GlobalSwitchManager::ENABLE_NEW_POOL_MANAGER;

  using Loaded = std::function<void(const Ref<SceneObject>&)>;
  using Failed = std::function<void(const Failure&)>;
  void load(Loaded loaded, Failed failed) const;
  // While it is loading.
  void cancel() const;
  // An object that is about to be destroyed doesn't return into the pool. None is one that is
  // destroyed already.
  void giveBack(SceneObject* effect) const;
};

}  // namespace kvrn
