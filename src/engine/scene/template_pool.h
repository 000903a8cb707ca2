// Keeps the instances of templates for later use.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {

class TemplatePool {
 public:
  // The instance that became idle last, or a new copy, which is called by the template's name and a
  // running number. Placed in the world, then activated.
  SceneObject* spawn(SceneObject& source, Vec3 position = Vec3(0), Quat rotation = Quat());
  // Deactivates an instance and keeps it. An object from elsewhere is destroyed, with a warning.
  void despawn(SceneObject* instance);

 private:
  struct Source {
    std::vector<Ref<SceneObject>> idle;
    int made = 0;
  };
  struct Instance {
    Ref<SceneObject> object;
    ObjectId source;
    bool isIdle = false;
  };
  std::unordered_map<ObjectId, Source> sources_;
  std::unordered_map<ObjectId, Instance> instances_;
};

}  // namespace engine
