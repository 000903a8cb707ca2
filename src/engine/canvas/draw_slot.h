// What a canvas draws for one object.
#pragma once

#include <optional>

#include "engine/base/geometry.h"
#include "engine/render/draw_item.h"
#include "engine/render/mesh_builder.h"
#include "engine/scene/component.h"

namespace engine {

class Canvas;
class Graphic;
class Material;
class Texture;

// Comes with every graphic. Alone, it draws nothing but tells the alpha it would have.
class DrawSlot final : public Component {
 public:
  static void describe(Class<DrawSlot>& c);

  // The product of the fade groups at and above the object.
  float inheritedAlpha() const;
  // The graphic that it draws for; none while that is disabled.
  Graphic* graphic() const { return graphic_; }

  // --- What the graphic puts in ---
  void setGraphic(Graphic* graphic);
  void setMesh(const MeshBuilder& mesh);
  // A texture of none is the one that the material has when it is drawn.
  void setMaterial(Material* material, Texture* texture);
  // Multiplies the colours of the mesh.
  void setTint(Color tint);
  // In the space of the root canvas; none draws everything.
  void setClip(const std::optional<Rect>& rectangle);
  // Not drawn while one of them is on. Masks cull; whoever prepares a picture hides.
  void setCulled(bool culled);
  void setHidden(bool hidden);
  // Fades with the groups above, unless it looks after that itself.
  void setFades(bool fades);
  // For letters: while it stands still, its mesh is moved onto whole pixels.
  void setSharp(bool sharp) { isSharp_ = sharp; }

  // In the space of the object; without further coordinates when all of them are 0.
  const Triangles& mesh() const { return mesh_; }
  // Around the mesh; none when it is empty.
  const std::optional<Bounds>& bounds() const { return bounds_; }
  Material* material() const { return material_; }
  Texture* texture() const { return texture_; }
  Color tint() const { return tint_; }
  const std::optional<Rect>& clip() const { return clip_; }
  bool isCulled() const { return culled_ || hidden_; }

  void onEnabled() override;
  void onDisabled() override;

 private:
  friend class DrawList;
  void changed();

  Ref<Graphic> graphic_;
  Ref<Canvas> drawnBy_;
  Triangles mesh_;
  std::optional<Bounds> bounds_;
  Ref<Material> material_;
  Ref<Texture> texture_;
  Color tint_ = kWhite;
  std::optional<Rect> clip_;
  bool culled_ = false, hidden_ = false;
  bool fades_ = true;
  bool changed_ = false;    // since the canvas looked last
  bool isClipped_ = false;  // by a clip rectangle above it
  bool isSharp_ = false;
  uint32_t placeVersion_ = 0;  // of its transform
  int64_t movedIn_ = 0;        // frame
};

}  // namespace engine
