// Keeps the scene objects of cards and card effects for later use. Nobody takes them from here but
// CRenderObject: CreateRenderObject and Destroy do it.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

class RenderObjectPoolManager {
 public:
  static RenderObjectPoolManager& Instance();

  // Active, below the pool's own object: the instance that became idle last, or a new copy with the
  // template's name and a running number.
  SceneObject* Spawn(SceneObject& source);
  // Deactivates an instance and keeps it. An object from elsewhere is destroyed, with a warning.
  void Despawn(SceneObject* instance);
  bool IsPoolInstance(const SceneObject* instance) const {
    return instance && instances_.count(instance->id());
  }

 private:
  RenderObjectPoolManager() { root(); }
  Transform& root();

  struct Source {
    std::vector<Ref<SceneObject>> idle;
    int made = 0;
  };
  struct Made {
    ObjectId source;
    std::string name;
    bool isIdle = false;
  };
  Ref<Transform> poolRootTransform;
  std::unordered_map<ObjectId, Source> sources_;
  std::unordered_map<ObjectId, Made> instances_;  // all that were ever handed out
};

}  // namespace kvrn
