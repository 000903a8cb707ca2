// Components that have their say in how the graphic on their object is drawn.
#pragma once

#include "engine/render/mesh_builder.h"
#include "engine/scene/component.h"

namespace engine {

class Graphic;
class Material;

// Rewrites the graphic's mesh whenever it is built. Those that are enabled take their turn in
// component order, each once, with the same builder.
class MeshModifier : public Component {
 public:
  static void describe(Class<MeshModifier>& c);

  virtual void modifyMesh(MeshBuilder& builder) = 0;

  // None when the object has none.
  Graphic* graphic() const;

  // Both have the mesh built again; an override calls them.
  void onEnabled() override;
  void onDisabled() override;

 protected:
  // The mesh is to be built again.
  void markGraphicDirty();
};

// An interface of components. Each is asked, in component order, for the material to draw with.
class MaterialModifier {
 public:
  static void describe(Class<MaterialModifier>& c);

  virtual Material* modifyMaterial(Material* base) = 0;

 protected:
  ~MaterialModifier() = default;
};

// All graphics at and below the object ask their modifiers again.
void maskStateChanged(SceneObject& object);

}  // namespace engine
