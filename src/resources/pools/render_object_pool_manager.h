// Keeps the scene objects of cards and card effects for later use.
#pragma once

#include <unordered_set>

#include "engine/scene/template_pool.h"

namespace kvrn {

using namespace engine;

class RenderObjectPoolManager {
 public:
  static RenderObjectPoolManager& Instance();

  // Active, below the pool's own object.
  SceneObject* Spawn(SceneObject& source);
  void Despawn(SceneObject* instance);
  bool IsPoolInstance(const SceneObject* instance) const {
    return instance && instanceSets.count(instance->id());
  }

 private:
  RenderObjectPoolManager() { root(); }
  Transform& root();

  Ref<Transform> poolRootTransform;
  std::unordered_set<ObjectId> instanceSets;  // all that were ever handed out
  TemplatePool pool_;
};

}  // namespace kvrn
