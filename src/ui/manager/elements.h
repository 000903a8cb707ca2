// Finding components from an object and the names of its children on the way down ("Top/Title").
// What is missing is answered by none; a line tells of it unless said otherwise.
//
//   if (auto* title = _Motor_GetQGUIElement<Label>(window, "Top/Title")) title->setText(name);
#pragma once

#include <string>

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// The same for kinds that are known at run time only.
struct Elements {
  static Component* at(SceneObject* go, const std::string& path, const ClassInfo& kind, bool log);
  static Component* below(SceneObject* go, const std::string& path, const ClassInfo& kind,
                          bool log);
  static Component* add(SceneObject* go, const ClassInfo& kind);
  static Component* above(SceneObject* go, const ClassInfo& kind);
};

// "" is the object itself, and not finding it there is no error. Without the object, the flag
// changes nothing: a line and a client event tell of it.
template <class T>
T* _Motor_GetQGUIElement(SceneObject* go, const std::string& path, bool bNotFoundLogError = true) {
  return cast<T>(Elements::at(go, path, classOf<T>(), bNotFoundLogError));
}

// The first one at or below the path; inactive ones count.
template <class T>
T* _Motor_GetQGUIElementInChildren(SceneObject* go, const std::string& path,
                                   bool bNotFoundLogError = true) {
  return cast<T>(Elements::below(go, path, classOf<T>(), bNotFoundLogError));
}

// Adds one even when the object has one.
template <class T>
T* _Motor_AddQGUIElement(SceneObject* go) {
  return cast<T>(Elements::add(go, classOf<T>()));
}

// On the nearest object above.
template <class T>
T* GetComponentFromParent(SceneObject* go) {
  return cast<T>(Elements::above(go, classOf<T>()));
}

template <class T>
bool Motor_FindScrollRectComp(Transform* parent) {
  return parent && parent->object().get<T>();
}

// The object of the active row whose place in its list, counted from 0, is `idx`.
template <class T>
SceneObject* FindLoopScrollRectTemplate(SceneObject* go, int32_t idx) {
  if (!go) return nullptr;
  for (T* row : go->getAllBelow<T>()) {
    if (row->GetIndex() == idx) return row->GetGo();
  }
  return nullptr;
}

}  // namespace kvrn
