#include "fx/effect_mgr.h"

namespace kvrn {

SceneObject* CEffectMgr::WorldFxRoot() {
  static auto& root = *new Ref<SceneObject>;
  if (!root) {
    root = SceneObject::create("Effect");
    root->surviveSceneChanges();
  }
  return root;
}

}  // namespace kvrn
