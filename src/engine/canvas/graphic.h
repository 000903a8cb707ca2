// Everything that a canvas draws.
#pragma once

#include "engine/base/color.h"
#include "engine/base/event.h"
#include "engine/base/geometry.h"
#include "engine/canvas/draw_slot.h"
#include "engine/render/mesh_builder.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;
class Canvas;
class Material;
class Texture;

enum class RebuildStage { Layout, Render };

class Graphic : public Component {
 public:
  static void describe(Class<Graphic>& c);

  // --- Look ---
  Color color() const { return color_; }
  void setColor(Color color);
  void setAlpha(float alpha) { setColor({color_.r, color_.g, color_.b, alpha}); }
  // Shared with whoever else has it, and changed in place. Never none: setting none brings back the
  // default material.
  Material* material() const;
  void setMaterial(Material* material);
  // What all graphics without one of their own are drawn with; its shader is "UI/Default".
  static Material* defaultMaterial();
  // After the material modifiers on the object.
  Material* materialForRendering() const;
  // White when there is nothing else.
  virtual Texture* mainTexture() const;

  // --- Touches and masks ---
  bool raycastTarget() const { return raycastTarget_; }
  void setRaycastTarget(bool target) { raycastTarget_ = target; }
  bool maskable() const { return maskable_; }
  void setMaskable(bool maskable);

  // Whether a point of the screen, which lies in its rectangle, touches it: masks and fade groups
  // at and above it may say no.
  virtual bool hitTest(Vec2 screenPoint, Camera* camera) const;

  // Called by the nearest clip rectangle above, and by others that clip. The rectangle is in the
  // space of the root canvas; when it isn't valid, nothing clips.
  virtual void clip(const Rect& rectangle, bool valid);
  // The same for hiding what lies outside altogether.
  virtual void cull(const Rect& rectangle, bool valid);

  // --- Place ---
  Canvas* canvas() const;  // the nearest one; none without any
  Rect pixelAdjustedRect() const;

  // --- What has to be done again ---
  // Each tells its listeners inside the call, after it has marked. A graphic that isn't active
  // isn't marked; all of it is when it becomes active.
  virtual void markVerticesDirty();
  void markLayoutDirty();
  void markMaterialDirty();
  void markAllDirty();
  Event<> verticesDirtied, layoutDirtied, materialDirtied;

  // Does now what the pass at the end of the frame would do.
  void rebuild(RebuildStage stage);
  // Told when all meshes of a round are built, so that sizes and fonts can be fitted to them.
  Event<> meshRebuilt;

  // Holds the mesh as it is drawn, after all modifiers.
  DrawSlot& drawSlot() const;

  void onEnabled() override;
  void onDisabled() override;
  void onParentChanged() override;
  void onSizeChanged() override;

 protected:
  // Builds the mesh in the object's own space, or leaves it empty. Meshes never nest.
  virtual void populate(MeshBuilder& builder);
  // Whether the texture is that of its material, which may be exchanged there at any time.
  virtual bool showsMaterial() const { return false; }

 private:
  friend class RebuildPass;
  void queue();
  void buildMesh();
  void tellRebuilt();

  mutable Ref<DrawSlot> slot_;
  Color color_ = kWhite;
  Ref<Material> material_;  // none: the default one
  bool raycastTarget_ = true;
  bool maskable_ = true;
  bool verticesDirty_ = false;
  bool materialDirty_ = false;
  bool isQueued_ = false;
  bool isRebuilt_ = false;  // to be told
};

}  // namespace engine
