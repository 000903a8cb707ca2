/*
 * Canvases enter a list when enabled and leave it when disabled, and both fitting and drawing work
 * from that list. Setters for mode, camera, distance and scale lead to fitTarget, which gives a
 * root canvas its size and place. Changes in the tree climb through treeChanged and mark the draw
 * lists of the canvases on the way up. For a view, collectCanvases takes the canvases from
 * inDrawingOrder, skips those that the view doesn't show, and turns the batches of the rest into
 * draw items. Nested canvases read mode, camera and scale from their root.
 */
#include "engine/canvas/canvas.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas_fit.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/graphic.h"
#include "engine/device/device.h"
#include "engine/render/camera.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/sorting_layer.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// Enabled canvases in the order in which they were enabled, which says nothing about their place
// in the tree. Code that needs tree order has to sort a copy.
std::vector<Canvas*> active;

// Finds the canvas of an object whether it is enabled or not. Comparing the exact class is enough
// because Canvas is final.
Canvas* canvasOf(const SceneObject& object) {
  for (Component* component : object.components()) {
    if (!component) continue;  // destroyed, together with the object
    if (&component->classInfo() == &classOf<Canvas>()) return static_cast<Canvas*>(component);
  }
  return nullptr;
}

// Which of two places comes first when the tree is walked from the top.
bool comesBefore(const Transform* a, const Transform* b) {
  auto depthOf = [](const Transform* t) {
    int depth = 0;
    while ((t = t->parent())) ++depth;
    return depth;
  };
  // Both places are brought to the same depth first. With depths 3 and 1, a climbs two steps and b
  // none.
  const int depthA = depthOf(a), depthB = depthOf(b);
  for (int i = depthB; i < depthA; ++i) a = a->parent();
  for (int i = depthA; i < depthB; ++i) b = b->parent();
  // Meeting here means that one place lies above the other, so the shallower one comes first. For
  // one and the same place the answer is false, as std::sort requires.
  if (a == b) return depthA < depthB;
  // Both climb together until they are siblings. In separate trees this ends at the two topmost
  // objects, whose parents are both null.
  for (; a->parent() != b->parent(); a = a->parent()) b = b->parent();
  return a->siblingIndex() < b->siblingIndex();
}

// The initializer runs for its side effect: it hooks the canvases up to changes of sibling order.
const bool followsTree = [] {
  Transform::orderChanged = [](Transform& parent) { Canvas::treeChanged(parent); };
  return true;
}();

}  // namespace

Canvas::Canvas() : drawList_(std::make_unique<DrawList>(*this)) {}
// Defined here because the unique_ptr needs the complete DrawList, which the header only declares.
Canvas::~Canvas() = default;

// --- The tree ---

Canvas* Canvas::above(const Transform& place) {
  for (const Transform* t = &place; t; t = t->parent()) {
    if (Canvas* canvas = canvasOf(t->object())) return canvas;
  }
  return nullptr;
}

Canvas* Canvas::getOrAdd(SceneObject& object) {
  // The search starts at the object itself. If it already has a canvas, that one is found and its
  // layer stays as it is.
  const Canvas* window = above(object.transform());
  if (window && object.layer() == 0) object.setLayer(window->object().layer());
  return object.getOrAdd<Canvas>();
}

const Canvas& Canvas::root() const {
  // Doesn't stop at the first canvas: each one found further up replaces the one before, so the
  // topmost remains.
  const Canvas* root = this;
  for (const Transform* t = transform().parent(); t; t = t->parent()) {
    if (const Canvas* canvas = canvasOf(t->object())) root = canvas;
  }
  return *root;
}

bool Canvas::isOverlay() const {
  const Canvas& root = this->root();
  return root.mode_ != CanvasMode::World && (root.mode_ != CanvasMode::Camera || !root.camera_);
}

Camera* Canvas::eventCamera() const {
  if (isOverlay()) return nullptr;
  return camera() ? camera() : Camera::main();
}

// Climbs on past the nearest canvas, since the list of an outer canvas also depends on what is
// nested in it.
void Canvas::treeChanged(const Transform& place) {
  for (const Transform* t = &place; t; t = t->parent()) {
    for (Component* component : t->object().components()) {
      if (!component || &component->classInfo() != &classOf<Canvas>()) continue;
      static_cast<Canvas*>(component)->drawList_->treeChanged();
    }
  }
}

void Canvas::onEnabled() {
  active.push_back(this);
  treeChanged(transform());
  // Below another rectangle it is part of something that may still be on its way to its canvas: the
  // next pass sees where it belongs.
  const Transform* parent = transform().parent();
  if (!parent || !parent->rect()) fitTarget();
  // What it takes over from the canvas above is still to look the same.
  if (const Canvas* above = parent ? Canvas::above(*parent) : nullptr) {
    // Channels are only added here: own Uv2 (2) below a canvas with Uv1 (1) gives 3.
    setShaderChannels(shaderChannels_ | above->shaderChannels_);
  }
}

void Canvas::onDisabled() {
  std::erase(active, this);
  treeChanged(transform());
}

// --- Size and place ---

void Canvas::setMode(CanvasMode mode) {
  mode_ = mode;
  fitTarget();
}
void Canvas::setCamera(Camera* camera) {
  camera_ = camera;
  fitTarget();
}
void Canvas::setPlaneDistance(float distance) {
  planeDistance_ = distance;
  fitTarget();
}

Rect Canvas::rectangle() const { return transform().rect()->rectangle(); }

Vec2 Canvas::targetSize() const {
  if (!isOverlay() && camera()) return camera()->pixelSize();
  return {Device::screenWidth, Device::screenHeight};
}

void Canvas::setScaleFactor(float factor) {
  // The factor is stored before fitting. fitTarget may call this again with the factor from
  // CanvasFit, and the second call ends here because nothing changes any more. Zero and negative
  // factors are ignored, as fitTarget divides by the factor.
  if (factor <= 0 || std::exchange(scaleFactor_, factor) == factor) return;
  fitTarget();
  // Texts are drawn for the size that they have on the screen.
  for (Graphic* graphic : object().getAllBelow<Graphic>()) graphic->markAllDirty();
}

void Canvas::fitTargets() {
  // Goes by index, because a canvas that gets enabled during the loop may make the vector
  // reallocate.
  for (size_t i = 0; i < active.size(); ++i) active[i]->fitTarget();
}

void Canvas::fitTarget() {
  // A canvas in the world keeps the place it was given, and a nested one is sized by its own
  // layout, not by the target.
  if (mode_ == CanvasMode::World || !isActive() || !isRoot()) return;
  // An id without an object behind it means that the camera was set once and is gone. From here on
  // the canvas is an overlay.
  if (camera_.id() && !camera_) {
    camera_ = nullptr;
    if (mode_ == CanvasMode::Camera && object().getBelow<ParticleRenderer>()) {
      log::warning("the canvas has lost its camera, so its particles can't be seen", this);
    }
  }
  // Has to come before the size is worked out below. While a CanvasFit is active, its factor
  // replaces one that was set by hand.
  if (auto* fit = object().get<CanvasFit>(); fit && fit->isActive()) setScaleFactor(fit->factor());

  const Vec2 target = targetSize();
  // For an overlay a pixel is one unit and the lower left corner lies at the origin: a target of
  // 1920 x 1080 has its center at (960, 540).
  Vec3 center{target / 2.f, 0};
  Quat rotation;
  float pixel = 1;  // its size in the world
  if (!isOverlay()) {
    const Camera* camera = camera_;
    const Transform& eye = camera->transform();
    rotation = eye.rotation();
    center = eye.position() + rotation * kForward * planeDistance_;
    // Height of what the camera sees at the plane distance. With a distance of 100 and a field of
    // view of 60 degrees this is 2 * 100 * tan(30°), about 115.5; on 1080 pixels, one pixel then
    // measures about 0.107 units.
    const float height = camera->orthographic
                             ? 2 * camera->orthographicSize
                             : 2 * planeDistance_ * std::tan(glm::radians(camera->fieldOfView) / 2);
    pixel = height / target.y;
  }
  RectTransform& rect = *transform().rect();
  rect.setPivot(Vec2(0.5f));
  // Size and scale cancel out: with factor 2, a target of 1920 x 1080 becomes 960 x 540 units,
  // each drawn two pixels wide.
  rect.setSize(target / scaleFactor_);
  rect.setRotation(rotation);
  rect.setPosition(center);
  // Dividing by the scale of the parent makes the result independent of it: pixel 1 and factor 2
  // below a parent scaled by 4 give a local scale of 0.5. If the parent is flat in some direction,
  // the old scale stays, since the division would be by zero.
  const Vec3 above = rect.parent() ? rect.parent()->worldScale() : Vec3(1);
  if (above.x * above.y * above.z != 0) rect.setLocalScale(Vec3(pixel * scaleFactor_) / above);
}

// --- Sorting ---

void Canvas::setOwnSorting(bool own) {
  if (std::exchange(ownSorting_, own) != own) treeChanged(transform());
}
void Canvas::setShaderChannels(int channels) {
  if (std::exchange(shaderChannels_, channels) != channels) treeChanged(transform());
}

// Climbs until a canvas has its own sorting. If none has, the root answers, whatever its flag
// says.
const Canvas& Canvas::sorted() const {
  const Canvas* canvas = this;
  for (const Transform* t = transform().parent(); t && !canvas->ownSorting_; t = t->parent()) {
    if (const Canvas* above = canvasOf(t->object())) canvas = above;
  }
  return *canvas;
}

std::string Canvas::sortingLayerName() const { return engine::sortingLayerName(sortingLayer()); }
void Canvas::setSortingLayerName(const std::string& name) {
  const int id = sortingLayerId(name);
  // A negative id stands for an unknown name; the layer set before is kept.
  if (id < 0)
    log::error("there is no sorting layer " + name, this);
  else
    sortingLayer_ = id;
}

namespace {

// Canvases that a camera carries with it stand exactly at their plane distance: where that is the
// same, nothing but the tree may decide.
float distanceBetween(const Camera& camera, const Canvas& root) {
  if (root.mode() == CanvasMode::Camera) return root.planeDistance();
  const Transform& eye = camera.transform();
  // Depth along the view direction, not the straight distance, so moving a canvas sideways doesn't
  // change its order.
  return glm::dot(root.transform().position() - eye.position(), eye.forward());
}

// A canvas and what decides about its place, the weightiest first.
struct Rank {
  // false sorts before true, which puts overlays last and so on top.
  bool isOverlay;
  float cameraDepth;
  int layer, order;
  float nearness;
  // Differs for each canvas in a pass, so two ranks never tie and the unstable std::sort still
  // gives a fixed order.
  size_t place;  // in the tree
  Canvas* canvas;

  Rank(Canvas& canvas, size_t place) : place(place), canvas(&canvas) {
    // Camera and distance come from the root, layer and order from the canvas itself. A nested
    // canvas can therefore leave its root's layer but not its camera.
    const Canvas& root = canvas.root();
    const Camera* camera = root.eventCamera();
    isOverlay = root.isOverlay();
    cameraDepth = camera ? camera->depth : 0;
    layer = canvas.sortingLayer();
    order = canvas.sortingOrder();
    // Negated so that farther canvases are drawn first: a distance of 30 gives -30, which sorts
    // before the -10 of a nearer one.
    nearness = camera ? -distanceBetween(*camera, root) : 0;
  }
  auto key() const { return std::tie(isOverlay, cameraDepth, layer, order, nearness, place); }
  bool operator<(const Rank& other) const { return key() < other.key(); }
};

void addRanks(Canvas& canvas, std::vector<Rank>& ranks) {
  // Returning here also leaves out what is nested below a disabled canvas.
  if (!canvas.enabled()) return;
  // The number of ranks so far serves as the place, so a canvas comes before those nested in it.
  ranks.emplace_back(canvas, ranks.size());
  for (Canvas* nested : canvas.drawList().nested()) addRanks(*nested, ranks);
}

}  // namespace

// The result is a static vector that the next call overwrites. Copy it if it has to outlast
// another call.
const std::vector<Canvas*>& Canvas::inDrawingOrder() {
  static std::vector<Canvas*> roots, result;
  static std::vector<Rank> ranks;
  roots.clear();
  ranks.clear();
  result.clear();
  std::copy_if(active.begin(), active.end(), std::back_inserter(roots),
               [](Canvas* canvas) { return canvas->isRoot(); });
  // Roots are put in tree order first, because their places are handed out in the order of this
  // loop.
  std::sort(roots.begin(), roots.end(),
            [](Canvas* a, Canvas* b) { return comesBefore(&a->transform(), &b->transform()); });
  for (Canvas* root : roots) addRanks(*root, ranks);
  std::sort(ranks.begin(), ranks.end());
  for (const Rank& rank : ranks) result.push_back(rank.canvas);
  return result;
}

// --- Drawing ---

namespace {

void collectCanvases(const View& view, DrawItems& items) {
  for (Canvas* canvas : Canvas::inDrawingOrder()) {
    const Canvas& root = canvas->root();
    if (!view.sees(canvas->object().layer())) continue;
    // Overlays go only to the view without a camera. In the camera mode a canvas goes to its own
    // camera alone, and one in the world to each camera that sees its layer.
    if (root.isOverlay()
            ? view.camera != nullptr
            : !view.camera || (root.mode() == CanvasMode::Camera && root.camera() != view.camera)) {
      continue;
    }
    Batcher& batches = canvas->drawList().batches();
    DrawItem item;
    item.geometry = &batches.geometry();
    // The matrix of the root, even for nested canvases: the geometry is laid out in the space of
    // the root.
    item.toWorld = root.transform().toWorld();
    item.sortingLayer = canvas->sortingLayer();
    item.sortingOrder = canvas->sortingOrder();
    item.queue = render_queue::Transparent;
    item.distance = view.camera ? distanceBetween(*view.camera, root) : 0;
    for (const Batcher::Batch& batch : batches.batches()) {
      item.firstIndex = batch.firstIndex;
      item.indexCount = batch.indexCount;
      item.material = batch.material;
      item.texture = batch.texture;
      item.mask = batch.mask;
      // A batch with a host brings its own items. It receives the prepared item as a template,
      // with sorting, mask and distance filled in.
      if (batch.host) {
        batch.host->collect(view, items, item, batch.alpha);
        continue;
      }
      items.push_back(item);
    }
  }
}

const DrawSource source(&updateCanvasesNow, &collectCanvases);

}  // namespace

void Canvas::describe(Class<Canvas>& c) {
  c.name("Canvas").base<Component>().needs<RectTransform>();
  c.property<&Canvas::mode, &Canvas::setMode>().stored();
  c.property<&Canvas::camera, &Canvas::setCamera>().stored();
  c.property<&Canvas::planeDistance, &Canvas::setPlaneDistance>().stored();
  c.property<&Canvas::scaleFactor, &Canvas::setScaleFactor>().stored();
  c.property<&Canvas::rectangle>();
  c.property<&Canvas::ownSorting, &Canvas::setOwnSorting>().stored();
  c.property<&Canvas::sortingLayer, &Canvas::setSortingLayer>().stored();
  // Not stored, because it is another view of the sorting layer, which already is.
  c.property<&Canvas::sortingLayerName, &Canvas::setSortingLayerName>();
  c.property<&Canvas::sortingOrder, &Canvas::setSortingOrder>().stored();
  // Copies keep what was set, though it doesn't count yet.
  c.property<[](const Canvas& canvas) { return canvas.sortingLayer_; }, &Canvas::setSortingLayer>(
       "keptSortingLayer")
      .stored();
  c.property<[](const Canvas& canvas) { return canvas.sortingOrder_; }, &Canvas::setSortingOrder>(
       "keptSortingOrder")
      .stored();
  c.property<&Canvas::shaderChannels, &Canvas::setShaderChannels>().stored();
  c.property<&Canvas::isRoot>();
  c.function<[] { updateCanvasesNow(); }>("updateNow");
}

static const Enumeration modes(
    "CanvasMode", constants<CanvasMode::Overlay, CanvasMode::Camera, CanvasMode::World>);

}  // namespace engine
