// Components that are seen through cameras.
#pragma once

#include <vector>

#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/scene/component.h"

namespace engine {

// Each part of what it draws has a slot for a material.
class Renderer : public Component {
 public:
  static void describe(Class<Renderer>& c);

  // What is in the slots now. Changing such a material changes it for everybody who uses it.
  const std::vector<Ref<Material>>& sharedMaterials() const { return materials_; }
  Material* sharedMaterial() const { return materials_.empty() ? nullptr : materials_[0].get(); }
  // The same, but first each slot gets a copy that belongs to this renderer, if it hasn't one yet.
  const std::vector<Ref<Material>>& ownMaterials();
  Material* ownMaterial();
  // Puts the materials in as they are.
  void setMaterials(std::vector<Ref<Material>> materials) { materials_ = std::move(materials); }
  void setMaterial(Material* material);

  // These win over the materials.
  ShaderValues overrides;

  int sortingLayer = kDefaultSortingLayer;
  // An unknown name is ignored, with an error line.
  void setSortingLayerName(const std::string& name);
  int sortingOrder = 0;

  // In the world.
  virtual Bounds bounds() const { return {}; }
  // Adds what the view sees of it. How far it is from there is told by its bounds.
  virtual void collect(const View& view, DrawItems& items) = 0;

  void onEnabled() override;
  void onDisabled() override;
  // Those that are active.
  static const std::vector<Renderer*>& active();

 protected:
  // Draws the parts of a mesh: part i with slot i, further slots draw the last part again.
  void collectParts(DrawItems& items, const std::vector<MeshPart>& parts, Geometry& geometry) const;
  // An item with the first material, and with everything but its triangles.
  DrawItem item() const;

 private:
  void takeOver(size_t slot);

  std::vector<Ref<Material>> materials_;
  std::vector<ObjectId> own_;  // the copies that were made for this renderer
};

// Holds the mesh that the renderer beside it draws. Skeletons fill it anew in every frame.
class MeshHolder final : public Component {
 public:
  static void describe(Class<MeshHolder>& c);
  Ref<Mesh> mesh;
};

class MeshRenderer : public Renderer {
 public:
  static void describe(Class<MeshRenderer>& c);
  Bounds bounds() const override;
  void collect(const View& view, DrawItems& items) override;
};

// Bends its mesh: each blend shape takes part by its weight, 0..100, which may also lie beyond.
// Then the bones carry their vertices along.
class SkinnedMeshRenderer final : public Renderer {
 public:
  static void describe(Class<SkinnedMeshRenderer>& c);

  Mesh* sharedMesh() const { return mesh_; }
  void setSharedMesh(Mesh* mesh);

  // The weights stay when the mesh goes. An unknown shape reads 0, writing to it does nothing.
  int blendShapeCount() const { return mesh_ ? static_cast<int>(mesh_->blendShapes.size()) : 0; }
  float blendShapeWeight(int shape) const;
  void setBlendShapeWeight(int shape, float weight);

  // The mesh's bones are the objects of their names at and below this one; without it, they are
  // below the parent of the renderer's object.
  Ref<Transform> rootBone;

  // As it is drawn; none without a mesh.
  const Mesh* bentMesh() const;

  Bounds bounds() const override;
  void collect(const View& view, DrawItems& items) override;

 private:
  void findBones() const;
  // From the mesh's space to where each bone carries it, in the renderer's own space.
  std::vector<Mat4> pose() const;

  Ref<Mesh> mesh_;
  std::vector<float> weights_;
  mutable Ref<Mesh> bent_;
  mutable bool isBent_ = false;
  mutable std::vector<Ref<Transform>> bones_;  // as the mesh's; some may be missing
  mutable Ref<Transform> bonesRoot_;           // below which they were found
  mutable std::vector<Mat4> pose_;             // in which it was bent
};

}  // namespace engine
