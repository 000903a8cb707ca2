// What happens when a camera draws.
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/frame/frame.h"
#include "engine/render/gpu_draw.h"
#include "engine/render/renderer.h"
#include "engine/render/screen_effect.h"
#include "engine/scene/scene_object.h"

#include <glm/gtc/matrix_transform.hpp>

namespace engine {

namespace {

// `update` may be null, `collect` may not: it is called without a check.
struct Source {
  void (*update)();
  void (*collect)(const View& view, DrawItems& items);
};
// Made on first use, so that a DrawSource that is itself a static object can register before the
// statics of this file are set up.
std::vector<Source>& sources() {
  static std::vector<Source> all;
  return all;
}

// Called by Camera::render alone; drawFrame collects without it.
void updateSources() {
  for (auto& source : sources()) {
    if (source.update) guarded({}, source.update);
  }
}

void collectItems(const View& view, DrawItems& items) {
  for (auto& source : sources()) guarded({}, [&] { source.collect(view, items); });
}

// False when all of it lies beyond one side of the picture.
bool isSeen(const Mat4& toClip, const Bounds& bounds) {
  // The box is tested as a center and half its size, which saves looking at eight corners.
  const Vec3 center = bounds.center(), extent = bounds.size() / 2.f;
  // glm stores columns, while the planes are sums of rows.
  const Mat4 rows = glm::transpose(toClip);
  for (int axis = 0; axis < 3; ++axis) {
    // A point is inside when -w <= x <= w, and likewise for y and z. Each half of that is a plane:
    // the last row plus or minus the row of the axis.
    for (Vec4 side : {rows[3] + rows[axis], rows[3] - rows[axis]}) {
      const Vec3 inwards(side);
      // The last term is how far the box reaches towards the inside. With a plane at x = -5 facing
      // +x, a center at -7 and an extent of 1 give -7 + 5 + 1 = -1: unseen. An extent of 3 gives
      // 1: it may be seen. A box beyond a corner of the view can pass, which costs time but loses
      // nothing.
      if (glm::dot(inwards, center) + side.w + glm::dot(glm::abs(inwards), extent) < 0)
        return false;
    }
  }
  return true;
}

// Lists of thousands of items come in every frame: their memory stays.
struct KeptItems {
  // Takes the spare list and leaves an empty one behind. A second KeptItems made while the first
  // is alive therefore gets a list of its own and can't disturb it.
  DrawItems items = std::exchange(spare, {});
  ~KeptItems() {
    items.clear();
    spare = std::move(items);
  }
  static inline DrawItems spare;
};

void collectRenderers(const View& view, DrawItems& items) {
  // Read from right to left: world to view, then view to clip.
  const Mat4 toClip = view.projection * view.worldToView;
  for (Renderer* renderer : Renderer::active()) {
    if (!view.sees(renderer->object().layer()) || isDoomed(renderer)) continue;
    guarded(renderer, [&] {
      const Bounds bounds = renderer->bounds();
      if (!isSeen(toClip, bounds)) return;
      // Renderers append to the shared list, so this marks where the items of this one begin. They
      // all get the distance of the center of its bounds and so count as equally far away.
      const size_t first = items.size();
      renderer->collect(view, items);
      const float distance = view.distanceTo(bounds.center());
      for (DrawItem& item : std::span(items).subspan(first)) item.distance = distance;
    });
  }
}

// A snapshot: moving the camera afterwards doesn't change the view.
View viewOf(Camera& camera, uint32_t layers) {
  return {&camera,
          camera.worldToView(),
          camera.projection(),
          camera.transform().position(),
          camera.pixelSize(),
          layers};
}

void collect(const View& view, DrawItems& items) {
  // An empty mask keeps out the sources as well as the renderers. The overlay calls collectItems
  // directly and so has no renderers in it.
  if (!view.layers) return;
  collectRenderers(view, items);
  collectItems(view, items);
}

}  // namespace

// Registration is for good; nothing takes a source out again.
DrawSource::DrawSource(void (*update)(), void (*collect)(const View& view, DrawItems& items)) {
  sources().push_back({update, collect});
}

// --- Cameras ---

void Camera::render() {
  updateSources();
  draw();
}

void Camera::draw() {
  // An id without an object means that the target is gone. Without this check the null would be
  // taken for the screen, and the camera would draw over it.
  bool hasLostTarget = target_.id() && !target_;
  if (hasLostTarget) return;
  // Has to come before the view is made: listeners such as CameraShaker move the camera here, and
  // the view keeps the place it finds.
  for (Component* component : object().getAll(classOf<BeforeCull>())) {
    guarded(component, [&] { cast<BeforeCull>(component)->onBeforeCull(); });
  }

  const View view = viewOf(*this, cullingMask);
  KeptItems kept;
  DrawItems& items = kept.items;
  collect(view, items);

  std::vector<ScreenEffect*> effects;
  for (ScreenEffect* effect : object().getAll<ScreenEffect>()) {
    if (effect->isActive() && effect->changesPicture()) effects.push_back(effect);
  }
  if (effects.empty()) {
    clearPicture(target_, clearKind, clearColor);
    drawItems(view, target_, items);
  } else {
    // Each effect gets the picture of the one before it; the last one draws to the target.
    auto take = [&] { return TargetPool::take(view.size.x, view.size.y); };
    Ref<TargetTexture> picture = take();
    // These cameras draw over what is in the target already, so that has to be copied into the
    // picture before the effects work on it. Only colours are brought along, hence the depth is
    // cleared even for Nothing.
    bool isOverOthers = clearKind == ClearKind::Depth || clearKind == ClearKind::Nothing;
    if (isOverOthers) copyPicture(target_, *picture);
    clearPicture(picture, isOverOthers ? ClearKind::Depth : clearKind, clearColor);
    drawItems(view, picture, items);
    for (ScreenEffect* effect : effects) {
      // For the last effect this may be null, which stands for the screen.
      Ref<TargetTexture> next = effect == effects.back() ? target_ : take();
      bool isApplied = false;
      guarded(effect, [&] {
        effect->apply(*picture, next);
        isApplied = true;
      });
      // An effect that failed is replaced by a plain copy; otherwise the chain would go on with a
      // picture nobody has drawn.
      if (!isApplied) drawScreenPass(*picture, next);
      // The source has been read and can serve again. With two effects, A is drawn into B, A goes
      // back, B is drawn to the target and B goes back. In the end `picture` is the target, which
      // isn't the pool's to take.
      TargetPool::giveBack(picture);
      picture = next;
    }
  }
  // Comes after the effects, so that listeners can undo what they did in onBeforeCull.
  guarded(this, [&] { rendered(this); });
}

void drawFrame() {
  drawCounts = {};
  // The screen starts out black even if no camera draws to it or clears it.
  clearPicture(nullptr, ClearKind::Color, kBlack);
  // References instead of pointers: one to a camera destroyed during the loop turns null and is
  // skipped.
  std::vector<Ref<Camera>> cameras;
  for (Camera* camera : Camera::inDrawingOrder()) cameras.push_back(camera);
  for (Camera* camera : cameras) {
    // One that has drawn may have ended another.
    if (!camera || !camera->isActive() || isDoomed(camera)) continue;
    guarded(camera, [&] { camera->draw(); });
  }

  // A unit of the overlay is a pixel.
  View overlay;
  overlay.size = {Device::screenWidth, Device::screenHeight};
  // The origin is the bottom left corner. The wide depth range keeps widgets with a large z from
  // being cut off.
  overlay.projection = glm::orthoLH_NO(0.f, overlay.size.x, 0.f, overlay.size.y, -1e5f, 1e5f);
  KeptItems kept;
  DrawItems& items = kept.items;
  collectItems(overlay, items);
  if (items.empty()) return;
  // Without this the depths left by the cameras could hide parts of the overlay. The colours stay,
  // as it lies over the scene.
  clearPicture(nullptr, ClearKind::Depth, kBlack);
  drawItems(overlay, nullptr, items);
}

static const FrameStep drawing(Phase::Render, &drawFrame, render_order::Cameras);
static const FrameStep forgetting(
    Phase::Device, [] { debugLines.clear(); }, device_order::DebugLines);

// --- Passes over the whole picture ---

Event<const ScreenPass&> screenPasses;

// Draws what both masks allow, without effects or BeforeCull listeners. `to` is cleared to
// transparent even when there is nothing to draw; the result tells whether there was.
bool drawLayers(Camera& camera, uint32_t layers, TargetTexture& to) {
  const View view = viewOf(camera, camera.cullingMask & layers);
  KeptItems kept;
  collect(view, kept.items);
  clearPicture(&to, ClearKind::Color, {0, 0, 0, 0});
  drawItems(view, &to, kept.items);
  return !kept.items.empty();
}

void ScreenEffect::apply(Texture& source, TargetTexture* destination) {
  drawScreenPass(source, destination);
}

void ScreenEffect::describe(Class<ScreenEffect>& c) { c.name("ScreenEffect").base<Component>(); }

void drawScreenPass(Texture& source, TargetTexture* destination, Material* material, int pass) {
  // Made once and never freed. Corners serve as positions and texture coordinates alike, and the
  // projection below maps 0 to 1 onto the whole destination.
  static Geometry& square = *[] {
    auto* square = new Geometry;
    for (Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
      square->vertices.push_back({.position = Vec3(corner, 0), .uv0 = corner});
    }
    square->indices = {0, 1, 2, 2, 3, 0};
    return square;
  }();
  static const Ref<Material> copying = make<Material>(Shader::find("Copy"));

  View view;
  view.size = destination ? Vec2(destination->width(), destination->height())
                          : Vec2(Device::screenWidth, Device::screenHeight);
  view.projection = glm::orthoLH_NO(0.f, 1.f, 0.f, 1.f, -1.f, 1.f);
  DrawItem item;
  item.geometry = &square;
  item.indexCount = 6;
  item.material = material ? material : copying.get();
  item.pass = pass;
  item.texture = &source;
  // Only the depth is cleared: a material that blends still finds the colours of the destination.
  clearPicture(destination, ClearKind::Depth, kBlack);
  drawItems(view, destination, {item});
  screenPasses({Vec2(source.width(), source.height()), view.size, pass});
}

}  // namespace engine
