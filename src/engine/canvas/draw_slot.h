// What a canvas draws for one object.
#pragma once

#include <optional>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/canvas/mesh_builder.h"
#include "engine/object/component.h"

namespace engine {

class Canvas;
class Graphic;
class Material;
class Texture;

// Comes with every graphic; alone, it draws nothing but tells the alpha it would have.
class DrawSlot final : public Component {
 public:
  static void describe(Class<DrawSlot>& c);

  // The product of the fade groups above and on the object.
  float inheritedAlpha() const;
  // The nearest canvas, on the object itself or above it; none without one.
  Canvas* canvas() const;
  Graphic* graphic() const { return graphic_; }

  // --- What the graphic puts in ---
  void setGraphic(Graphic* graphic) { graphic_ = graphic; }
  void setMesh(const MeshBuilder& mesh);
  void setMaterial(Material* material, Texture* texture);
  // In the space of the root canvas; none draws everything.
  void setClip(std::optional<Rect> rectangle);
  // Not drawn at all while it is on.
  void setCulled(bool culled);

  const std::vector<UiVertex>& vertices() const { return vertices_; }
  const std::vector<uint32_t>& indices() const { return indices_; }
  Material* material() const { return material_; }
  Texture* texture() const { return texture_; }
  const std::optional<Rect>& clip() const { return clip_; }
  bool isCulled() const { return culled_; }

  void onEnabled() override;
  void onDisabled() override;
  void onParentChanged() override;

 private:
  void changed() const;

  Graphic* graphic_ = nullptr;  // lives on the same object, and takes itself out
  std::vector<UiVertex> vertices_;
  std::vector<uint32_t> indices_;
  Ref<Material> material_;
  Ref<Texture> texture_;
  std::optional<Rect> clip_;
  bool culled_ = false;
  mutable Ref<Canvas> canvas_;
  mutable uint32_t canvasVersion_ = 0;  // what Canvas::treeVersion was when it was looked up
};

}  // namespace engine
