// A surface for graphics: on the screen, in front of a camera, or somewhere in the world.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/render/sorting_layer.h"
#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace engine {

class Camera;
class DrawList;

enum class CanvasMode {
  Overlay,  // on the screen, in front of everything; a unit of the world is a pixel
  Camera,   // fills the view of its camera; without one it is an overlay
  World,    // stands where it was put
};

// Draws the graphics below it, later siblings on top. While it is disabled, nothing below it is
// drawn or touched, though the objects stay active.
//
// A canvas below another one is a nested canvas. It shares mode, camera and scale with the topmost
// one, its root, and is drawn in its place among its parent's graphics unless it has a sorting of
// its own. Masks above it don't reach below it.
class Canvas final : public Component {
 public:
  static void describe(Class<Canvas>& c);
  Canvas();
  ~Canvas();

  CanvasMode mode() const { return root().mode_; }
  void setMode(CanvasMode mode);
  Camera* camera() const { return root().camera_; }
  void setCamera(Camera* camera);
  // Through which its points are seen: none on overlays, the main one for a world without any.
  Camera* eventCamera() const;
  // From the camera, in the camera mode.
  float planeDistance() const { return planeDistance_; }
  void setPlaneDistance(float distance);

  // In its own units, around its pivot.
  Rect rectangle() const;
  // How many pixels a unit takes.
  float scaleFactor() const { return root().scaleFactor_; }
  void setScaleFactor(float factor);
  // Of what it is drawn to, in pixels: the screen, or the texture of its camera.
  Vec2 targetSize() const;

  // --- Sorting ---
  // By layer, then by order, then by place in the tree.

  // One without a sorting of its own answers that of the canvas it is a part of. What is set there
  // counts once it has its own.
  bool ownSorting() const { return ownSorting_; }
  void setOwnSorting(bool own);
  int sortingLayer() const { return sorted().sortingLayer_; }
  void setSortingLayer(int id) { sortingLayer_ = id; }
  std::string sortingLayerName() const;
  void setSortingLayerName(const std::string& name);
  int sortingOrder() const { return sorted().sortingOrder_; }
  void setSortingOrder(int order) { sortingOrder_ = order; }

  // The texture coordinates that reach the shaders besides the first ones; the others read 0 there.
  enum ShaderChannels { Uv1 = 1, Uv2 = 2, Uv3 = 4 };
  int shaderChannels() const { return shaderChannels_; }
  void setShaderChannels(int channels);

  // The topmost canvas at or above its object.
  const Canvas& root() const;
  bool isRoot() const { return &root() == this; }
  // Drawn on the screen itself, after all cameras.
  bool isOverlay() const;

  // The nearest canvas at or above a place, disabled ones too.
  static Canvas* above(const Transform& place);
  // The object's own one, added if need be. Cameras ask for the layer of each canvas, so one on
  // "Default" comes to that of the canvas above.
  static Canvas* getOrAdd(SceneObject& object);

  // The shown canvases that have a sorting of their own (roots always do), from back to front.
  static const std::vector<Canvas*>& inDrawingOrder();
  // What this one draws. Nested canvases without a sorting of their own are part of it.
  DrawList& drawList() { return *drawList_; }

  // Something that concerns drawing has come, gone or moved there.
  static void treeChanged(const Transform& place);
  // Gives the canvases on the screen and before cameras their size and place.
  static void fitTargets();

  void onEnabled() override;
  void onDisabled() override;

 private:
  void fitTarget();
  const Canvas& sorted() const;  // with whose sorting it is drawn

  CanvasMode mode_ = CanvasMode::Overlay;
  Ref<Camera> camera_;
  float planeDistance_ = 100;
  float scaleFactor_ = 1;
  bool ownSorting_ = false;
  int sortingLayer_ = kDefaultSortingLayer;
  int sortingOrder_ = 0;
  int shaderChannels_ = 0;
  std::unique_ptr<DrawList> drawList_;
};

// Settles layouts and builds what is dirty now instead of at the end of the frame. Does nothing
// when called from inside of that.
void updateCanvasesNow();

}  // namespace engine
