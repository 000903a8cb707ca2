// A component that keeps idle instances of templates, and lets go of those that nobody needs. For
// scene objects of many kinds that come and go, such as the rows of lists.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {

// The instances of one template.
struct SubPool {
  std::string key;
  Ref<SceneObject> source;
  std::vector<Ref<SceneObject>> idle, out;

  // Of more than `keep` idle instances, up to `atOnce` are destroyed `delay` seconds later, and so
  // on until `keep` are left.
  bool culls = true;
  size_t keep = 1;
  double delay = 10;
  size_t atOnce = 10;
  double cullTime = 0;  // of the game; 0 while nothing is to be destroyed

  // Whether idle instances are made as new before they are shown again. Rows aren't: scripts that
  // know them already fill them anew.
  bool renews = false;

  // Whether an instance is out. One that was destroyed elsewhere doesn't count.
  bool isInUse();
};

class SpawnPool : public Component {
 public:
  static void describe(Class<SpawnPool>& c);

  // In the order of their creation.
  const std::vector<std::unique_ptr<SubPool>>& subPools() const { return subPools_; }
  SubPool* find(const std::string& key) const;
  // Called by its template's name without a key. Throws when the key is taken.
  SubPool& create(SceneObject& source, const std::string& key = "");
  // With all its instances, idle and out. Its template stays.
  void destroySubPool(const std::string& key);

  // An active instance below the pool's own object. None for an unknown key.
  SceneObject* spawn(const std::string& key);
  // Deactivates the instance and takes it back below the pool's object. False when it isn't out.
  bool despawn(SceneObject* instance);

  void onUpdate() override;

 private:
  std::vector<std::unique_ptr<SubPool>> subPools_;
};

}  // namespace engine
