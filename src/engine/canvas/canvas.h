// A surface for graphics: on the screen, in front of a camera, or somewhere in the world.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/object/component.h"
#include "engine/object/transform.h"

namespace engine {

class Camera;
class DrawSlot;

enum class CanvasMode {
  Overlay,  // on the screen, over all cameras; a unit of the world is a pixel
  Camera,   // fills the view of its camera; without one it is an overlay
  World,    // stands where it was put
};

// Draws the graphics below it, later siblings on top. Disabled, nothing below it is drawn or
// touched, while the objects stay active.
//
// A canvas below another one, a nested canvas, shares the mode, the camera and the scale of the
// topmost one, its root. It is drawn in its place among its parent's graphics, unless it has a
// sorting of its own. Masks above it don't reach what is below it.
class Canvas final : public Component {
 public:
  static void describe(Class<Canvas>& c);
  ~Canvas();

  CanvasMode mode() const { return root()->mode_; }
  void setMode(CanvasMode mode);
  // None for overlays, also for a canvas that lacks its camera.
  Camera* camera() const;
  void setCamera(Camera* camera);
  float planeDistance() const { return planeDistance_; }
  void setPlaneDistance(float distance);

  // In its own units, around its pivot.
  Rect rectangle() const { return transform().rect()->rectangle(); }
  // How many pixels a unit takes.
  float scaleFactor() const { return root()->scaleFactor_; }
  void setScaleFactor(float factor);
  // Of what it is drawn to: the screen, or the texture of its camera.
  Vec2 targetSize() const;

  // --- Sorting: by layer, then by order, then by place in the tree ---
  bool ownSorting() const { return ownSorting_; }
  void setOwnSorting(bool own);
  int sortingLayer() const { return sortingLayer_; }
  void setSortingLayer(int id);
  const std::string& sortingLayerName() const;
  void setSortingLayerName(const std::string& name);
  int sortingOrder() const { return sortingOrder_; }
  void setSortingOrder(int order);

  // The texture coordinates that reach the shaders besides the first ones; the others read 0 there.
  enum Channels { Uv1 = 1, Uv2 = 2, Uv3 = 4 };
  int shaderChannels() const { return shaderChannels_; }
  void setShaderChannels(int channels);

  // The topmost canvas above, itself when there is none.
  const Canvas* root() const;
  Canvas* root() { return const_cast<Canvas*>(std::as_const(*this).root()); }
  bool isRoot() const { return root() == this; }
  // Enabled together with all canvases above.
  bool isShown() const;

  // The nearest canvas at or above a place, disabled ones too.
  static Canvas* above(const Transform& place);

  // --- For those who look for what lies under a finger ---
  // Canvases with a sorting of their own (roots have one), from back to front.
  static const std::vector<Canvas*>& inDrawingOrder();
  // What this one draws, from back to front, with that of nested canvases that have no sorting of
  // their own.
  const std::vector<DrawSlot*>& slots();

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;
  void onParentChanged() override;

  // Grows whenever a place may have got another nearest canvas.
  static uint32_t treeVersion;

 private:
  CanvasMode mode_ = CanvasMode::Overlay;
  Ref<Camera> camera_;
  float planeDistance_ = 100;
  float scaleFactor_ = 1;
  bool ownSorting_ = false;
  int sortingLayer_;
  int sortingOrder_ = 0;
  int shaderChannels_ = 0;
};

// Settles layouts and builds what is dirty now, instead of at the end of the frame. Does nothing
// when called from inside of that.
void updateCanvasesNow();

}  // namespace engine
