// Where the assets of the UI manager come from, and where it puts them.
#pragma once

#include "engine/canvas/graphic.h"
#include "engine/scene/scene_object.h"
#include "resources/resource_manager.h"
#include "ui/controls/key_info.h"

namespace kvrn {

inline ResourceManager& resources() { return *ResourceManager::Instance(); }

// The object itself when it is a T, else the T on a scene object.
template <class T>
T* targetOf(Object* o) {
  if (T* target = cast<T>(o)) return target;
  auto* object = cast<SceneObject>(o);
  return object ? object->get<T>() : nullptr;
}

// None instead of the default one, which belongs to all graphics: nobody may write to it.
inline Material* materialOf(const Graphic& graphic) {
  Material* material = graphic.material();
  return material == Graphic::defaultMaterial() ? nullptr : material;
}

// By a material of the graphic's own, since others may show the one that it has.
void showTexture(Graphic& graphic, Texture* texture);
// Takes the picture of a camera out of the graphic's material.
void takeTargetOff(Graphic& graphic);

}  // namespace kvrn
