/*
 * Has a graphic's mesh built again when a modifier on its object is switched on or off, and has
 * all graphics below an object renew their materials when a mask changes.
 */
#include "engine/canvas/mesh_modifier.h"

#include "engine/canvas/graphic.h"
#include "engine/scene/scene_object.h"

namespace engine {

Graphic* MeshModifier::graphic() const { return object().get<Graphic>(); }

void MeshModifier::markGraphicDirty() {
  // Without a graphic there is nothing to build again.
  if (Graphic* graphic = this->graphic()) graphic->markVerticesDirty();
}

void MeshModifier::onEnabled() { markGraphicDirty(); }
void MeshModifier::onDisabled() { markGraphicDirty(); }

void MeshModifier::describe(Class<MeshModifier>& c) {
  c.name("MeshModifier").base<Component>();
  c.property<&MeshModifier::graphic>();
}

void MaterialModifier::describe(Class<MaterialModifier>& c) { c.name("MaterialModifier"); }

void maskStateChanged(SceneObject& object) {
  for (Graphic* graphic : object.getAllBelow<Graphic>()) graphic->markMaterialDirty();
}

}  // namespace engine
