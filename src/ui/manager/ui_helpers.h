// What the sources of the UI manager have in common, and UIHelper, which others use as well.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// The component, unless it has been marked for destruction: such a one is found until the frame
// ends.
template <class T>
T* livingPart(const SceneObject& object) {
  for (T* part : object.getAll<T>()) {
    if (!isDoomed(part)) return part;
  }
  return nullptr;
}
template <class T>
T* livingPartOrNew(SceneObject& object) {
  T* part = livingPart<T>(object);
  return part ? part : object.add<T>();
}

// Fills its parent, whatever size that has.
void stretchOverParent(SceneObject* view);

struct UIHelper {
  static void describe(Class<UIHelper>& c);

  // Whatever the sizes of those above. Along an axis on which they have none, it becomes 0.
  static void SetWorldScale(Transform* transform, Vec3 worldScale);
  // Whether the player's language is one of them.
  static bool IsLocalizeMirror(const std::vector<std::string>& mirrorOptLang);

  // Never logs, and finds nothing at "".
  template <class T>
  static T* GetChildUIComponent(Transform* uiFindRootTrans, const std::string& path) {
    Transform* child = uiFindRootTrans && !path.empty() ? uiFindRootTrans->find(path) : nullptr;
    return child ? child->object().get<T>() : nullptr;
  }
  template <class T>
  static void SetUICompoentEnable(T* uiCom, bool isEnable) {
    if (uiCom) uiCom->setEnabled(isEnable);
  }
};

}  // namespace kvrn
