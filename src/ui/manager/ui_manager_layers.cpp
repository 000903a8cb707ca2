// Which windows and effects are drawn over which, and what clips them.
#include "core/helpers/extensions.h"
#include "core/logger.h"
#include "engine/animation/clip.h"
#include "engine/animation/state_graph.h"
#include "engine/animation/state_machine.h"
#include "engine/animation/world_skeleton.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/graphic.h"
#include "engine/render/effect_renderers.h"
#include "engine/render/particle_system.h"
#include "engine/render/shader.h"
#include "ui/lists/rect_clip_sync.h"
#include "ui/manager/elements.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

// Remembers how something was sorted before it was moved for the first time.
class OriginSortingInfo final : public Component {
 public:
  // Fields are described by their pointers, so a field added to the class has to be added here
  // too.
  static void describe(Class<OriginSortingInfo>& c) {
    c.name("OriginSortingInfo").base<Component>();
    c.fields<&OriginSortingInfo::SortingOrder, &OriginSortingInfo::SortingLayerID>();
  }
  // Filled in by Motor_SetParticleLayerOffsetWithCanvas right after the component is added and not
  // changed by later moves. The zero is just the state before that.
  int32_t SortingOrder = 0;
  int32_t SortingLayerID = 0;
};

namespace {

// Whatever is drawn in its place among windows: canvases and renderers.
struct Sorted {
  // Raw pointers, here and in the sort functions, so a Sorted is good for the length of one call
  // and shouldn't be kept.
  SceneObject* object;
  // A snapshot from when the entry was made. Calling sort doesn't update it, so an entry with
  // order 10 that is raised by 5 twice ends at 15, not at 20.
  int layer, order;
  std::function<void(int layer, int order)> sort;

  // Left implicit on purpose of use: a range of Canvas pointers turns into a vector of Sorted just
  // by being passed to its constructor.
  Sorted(Canvas* canvas)
      : object(&canvas->object()),
        layer(canvas->sortingLayer()),
        order(canvas->sortingOrder()),
        sort([canvas](int layer, int order) {
          canvas->setSortingLayer(layer);
          canvas->setSortingOrder(order);
        }) {}
  // Writes plain fields where the canvas version goes through setters. The common sort function
  // hides that difference from the code below.
  Sorted(Renderer* renderer)
      : object(&renderer->object()),
        layer(renderer->sortingLayer),
        order(renderer->sortingOrder),
        sort([renderer](int layer, int order) {
          renderer->sortingLayer = layer;
          renderer->sortingOrder = order;
        }) {}
};

// The renderers beside components of a kind, such as particle systems.
template <class T>
std::vector<Sorted> renderersOf(const SceneObject& go, Search search) {
  std::vector<Sorted> found;
  for (T* part : go.getAllBelow<T>(search)) {
    // Takes the renderer on the same object and leaves out parts without one. Two parts on one
    // object give two entries for one renderer, which does no harm in raise, since both start from
    // the same snapshot.
    if (auto* renderer = part->object().template get<Renderer>()) found.emplace_back(renderer);
  }
  return found;
}

std::vector<Sorted> canvasesOf(const SceneObject& go, Search search) {
  const auto canvases = go.getAllBelow<Canvas>(search);
  return {canvases.begin(), canvases.end()};
}

// Shifts the order and writes the layer back as it was, so things keep their order among
// themselves.
void raise(const std::vector<Sorted>& all, int offset) {
  for (auto& one : all) one.sort(one.layer, one.order + offset);
}

// --- Moving effects over the canvas that they are on ---

struct EffectMove {
  const char* missing;
  // This means the order at the time of the call, not one remembered in OriginSortingInfo.
  bool keepsOrder;  // the offset is added to the order that they have
  bool setsMask;
};
constexpr EffectMove put{"go is null in Motor_SetParticleLayerOffset", false, false};
constexpr EffectMove putMasked{"go is null in Motor_SetParticleLayerOffsetAndMask", false, true};
constexpr EffectMove moveMasked{"go is null in Motor_SetParticleLayerOffset", true, true};

// Gives the effects below go the sorting layer of the canvas above it and an order counted from
// that canvas. A missing object is logged, while a missing canvas ends the call silently.
void moveEffects(const EffectMove& move, SceneObject* go, int32_t offset, int32_t mask) {
  if (!go) return D::Log(move.missing);
  const Canvas* canvas = GetComponentFromParent<Canvas>(go);
  if (!canvas) return;
  // Effects that are inactive at the time of the call keep their old sorting and mask, so they
  // have to be active before this runs.
  for (auto& particles : renderersOf<ParticleSystem>(*go, Search::ActiveOnly)) {
    // With a canvas at order 100, an effect at order 3 and an offset of 5, put gives 0 + 5 + 100 =
    // 105 and moveMasked gives 3 + 5 + 100 = 108.
    const int start = move.keepsOrder ? particles.order : 0;
    particles.sort(canvas->sortingLayer(), start + offset + canvas->sortingOrder());
    // The mask belongs to the particle renderer and not to the Renderer base that Sorted works
    // with, so it is fetched again by its own type.
    auto* renderer = particles.object->get<ParticleRenderer>();
    if (move.setsMask && renderer) renderer->maskInteraction = mask;
  }
}

// Turns each EffectMove into a function of its own with the three arguments that scripts pass, so
// that describeLayers can bind it by its address.
template <const EffectMove& move>
void moveEffectsAndMask(SceneObject* go, int32_t offset, int32_t mask) {
  moveEffects(move, go, offset, mask);
}

// --- Measuring ---

void _Motor_CalMaxSortingLayerAndOrder(int32_t& maxLayerID, int32_t& maxOrder, int32_t layerID,
                                       int32_t order) {
  // Tuples compare the layer first and the order only between equal layers. From (2, 5), the pair
  // (1, 90) changes nothing, while (2, 7) becomes the new highest. The two values therefore belong
  // together and can't be raised separately.
  std::tie(maxLayerID, maxOrder) =
      std::max(std::tuple(maxLayerID, maxOrder), std::tuple(layerID, order));
}

// The longest that it can be, as far as a constant says so.
float longest(const ParticleValue& value) {
  using Kind = ParticleValue::Kind;
  // Other kinds of value, such as curves, count as 0, so a length that depends on them comes out
  // shorter than the effect may last.
  return value.kind == Kind::Constant || value.kind == Kind::TwoConstants ? value.upper : 0;
}

}  // namespace

// --- Canvases ---

void UIManager::AddCanvas(SceneObject* go, int32_t offset) {
  if (auto& fix = hotfix<&UIManager::AddCanvas>) return fix(go, offset);
  // Looked for before go gets a canvas, so that an object with no canvas above it is left
  // unchanged.
  const Canvas* parent = GetComponentFromParent<Canvas>(go);
  if (!parent) return;
  Canvas* canvas = Canvas::getOrAdd(*go);
  // Also makes the canvas count in Motor_GetMaxSortingLayerAndOrder, which passes over canvases
  // without their own sorting.
  canvas->setOwnSorting(true);
  canvas->setSortingLayer(parent->sortingLayer());
  canvas->setSortingOrder(parent->sortingOrder() + offset);
  canvas->setShaderChannels(parent->shaderChannels());
}

void UIManager::RefreshCanvans(SceneObject* go, int32_t offset) {
  if (auto& fix = hotfix<&UIManager::RefreshCanvans>) return fix(go, offset);
  if (!go) return;
  // Listed before AddCanvas, so a canvas that is newly added there isn't in the list and moves
  // once. Under a parent at order 100 with an offset of 10, a new canvas ends at 110, and one that
  // go had already ends at 120.
  const auto canvases = go->getAllBelow<Canvas>();
  AddCanvas(go, offset);
  // One that the object had already is moved twice.
  for (Canvas* canvas : canvases) canvas->setSortingOrder(canvas->sortingOrder() + offset);
  // Effects and skeletons have no part in AddCanvas, so they get the offset just once, on top of
  // the order they have, and keep their layer.
  raise(renderersOf<ParticleSystem>(*go, Search::InactiveToo), offset);
  raise(renderersOf<SkeletonRenderer>(*go, Search::InactiveToo), offset);
}

static void Motor_SetSortingLayerAndOrder(SceneObject* go, const std::string& sortingLayerName,
                                          int32_t order) {
  if (!go) return D::LogError("go is null in Motor_SetSortingLayerAndOrder");
  Canvas* canvas = Canvas::getOrAdd(*go);
  canvas->setOwnSorting(true);
  canvas->setSortingLayerName(sortingLayerName);
  canvas->setSortingOrder(order);
  // Adds the three channels to those that are switched on already, where AddCanvas replaces them
  // with the parent's.
  canvas->setShaderChannels(canvas->shaderChannels() | Canvas::Uv1 | Canvas::Uv2 | Canvas::Uv3);
}

static void Motor_SkelanLayerAndOrder(SceneObject* go, const std::string& sortingLayerName,
                                      int32_t order) {
  if (!go) return D::LogError("go is null in Motor_SkelanLayerAndOrder");
  // The skeleton component only shows that this is the right sort of object; the sorting goes to
  // the mesh renderer beside it. Without both, nothing happens and nothing is logged. Objects
  // below go aren't touched.
  auto* renderer = go->get<SkeletonRenderer>() ? go->get<MeshRenderer>() : nullptr;
  if (!renderer) return;
  renderer->setSortingLayerName(sortingLayerName);
  renderer->sortingOrder = order;
}

int32_t UIManager::Motor_GetMaxOrderInLayer(SceneObject* go, const std::string& sortingLayerName) {
  if (auto& fix = hotfix<&UIManager::Motor_GetMaxOrderInLayer>) return fix(go, sortingLayerName);
  if (!go) {
    D::LogError("go is null in Motor_GetMaxOrderInLayer");
    return 0;
  }
  const int layer = sortingLayerId(sortingLayerName);
  // Starting at 0 makes 0 the lowest answer. Orders of -5 and -2 give 0, the same as when nothing
  // is found in the layer.
  int highest = 0;
  // Canvases count here whether or not they have their own sorting, which differs from
  // Motor_GetMaxSortingLayerAndOrder.
  for (auto& all :
       {canvasesOf(*go, Search::InactiveToo), renderersOf<ParticleSystem>(*go, Search::InactiveToo),
        renderersOf<SkeletonRenderer>(*go, Search::InactiveToo)}) {
    for (auto& one : all) {
      if (one.layer == layer) highest = std::max(highest, one.order);
    }
  }
  return highest;
}

// Finds the topmost pair of layer and order below the root and returns whether there was one. On
// false both outputs hold the lowest int32_t, so the caller must look at the result before adding
// an offset to them.
bool UIManager::Motor_GetMaxSortingLayerAndOrder(SceneObject* rootGameObject, bool calPs,
                                                 bool findSkeleton, int32_t& maxLayerID,
                                                 int32_t& maxOrder) {
  if (auto& fix = hotfix<&UIManager::Motor_GetMaxSortingLayerAndOrder>) {
    return fix(rootGameObject, calPs, findSkeleton, maxLayerID, maxOrder);
  }
  // Lower than real layer ids, so the first candidate wins even if its id and order are negative.
  constexpr int32_t none = std::numeric_limits<int32_t>::min();
  maxLayerID = maxOrder = none;
  if (!rootGameObject) {
    D::Log("go is null in Motor_GetMaxSortingLayerAndOrder");
    return false;
  }
  auto consider = [&](const std::vector<Sorted>& all) {
    for (auto& one : all) {
      _Motor_CalMaxSortingLayerAndOrder(maxLayerID, maxOrder, one.layer, one.order);
    }
  };
  auto canvases = rootGameObject->getAllBelow<Canvas>(Search::InactiveToo);
  std::erase_if(canvases, [](Canvas* canvas) { return !canvas->ownSorting(); });
  consider({canvases.begin(), canvases.end()});
  if (calPs) consider(renderersOf<ParticleSystem>(*rootGameObject, Search::InactiveToo));
  if (findSkeleton) consider(renderersOf<SkeletonRenderer>(*rootGameObject, Search::InactiveToo));
  // The layer moves off its starting value as soon as something has been considered, so no
  // separate flag is needed.
  return maxLayerID != none;
}

// --- Effects ---

void UIManager::Motor_SetParticleLayerOffset(SceneObject* go, int32_t offset) {
  if (auto& fix = hotfix<&UIManager::Motor_SetParticleLayerOffset>) return fix(go, offset);
  // The mask of 0 is a filler: put has setsMask off, so it isn't written.
  moveEffects(put, go, offset, 0);
}

// Adds the offset to the order that effects have and takes just the layer from the canvas, not its
// order. An effect at 3 with an offset of 5 goes to 8 even under a canvas at 100, and a second
// call takes it to 13.
void UIManager::Motor_AddParticleLayerOffset(SceneObject* go, int32_t offset) {
  if (auto& fix = hotfix<&UIManager::Motor_AddParticleLayerOffset>) return fix(go, offset);
  if (!go) return D::Log("go is null in Motor_SetParticleLayerOffset");
  const Canvas* parent = GetComponentFromParent<Canvas>(go);
  if (!parent) return;
  for (auto& particles : renderersOf<ParticleSystem>(*go, Search::ActiveOnly)) {
    particles.sort(parent->sortingLayer(), particles.order + offset);
  }
  auto canvases = canvasesOf(*go, Search::ActiveOnly);
  // Compares names and not objects, so besides a canvas on go itself, one further down that shares
  // its name is left where it is.
  std::erase_if(canvases, [&](auto& canvas) { return canvas.object->name() == go->name(); });
  raise(canvases, offset);
  // Skeletons are raised even while inactive, unlike the particles and canvases above, and they
  // keep their own layer.
  raise(renderersOf<SkeletonRenderer>(*go, Search::InactiveToo), offset);
}

void UIManager::Motor_SetParticleLayerOffsetFromOrigin(SceneObject* go, int32_t offset) {
  if (auto& fix = hotfix<&UIManager::Motor_SetParticleLayerOffsetFromOrigin>) {
    return fix(go, offset);
  }
  if (!go) return D::Log("go is null in Motor_SetParticleLayerOffset");
  Motor_SetParticleLayerOffsetWithCanvas(go, GetComponentFromParent<Canvas>(go), offset);
}

// Can be repeated without the offsets adding up, because it counts from the remembered order. With
// an effect first seen at 3 and a canvas at 100, an offset of 5 gives 108, and a later call with 7
// gives 110.
void UIManager::Motor_SetParticleLayerOffsetWithCanvas(SceneObject* go, Canvas* canvas,
                                                       int32_t offset) {
  if (auto& fix = hotfix<&UIManager::Motor_SetParticleLayerOffsetWithCanvas>) {
    return fix(go, canvas, offset);
  }
  if (!go) return D::Log("go is null in Motor_SetParticleLayerOffset");
  if (!canvas) return D::LogError("canvas is null");
  // This is the layer of the scene objects, a different thing from the sorting layer set below.
  Extensions::SetLayerRecursively(go, canvas->object().layer());
  const int layer = canvas->sortingLayer(), order = canvas->sortingOrder() + offset;
  for (auto& all :
       {renderersOf<ParticleSystem>(*go, Search::InactiveToo), canvasesOf(*go, Search::InactiveToo),
        renderersOf<SkeletonRenderer>(*go, Search::InactiveToo)}) {
    for (auto& one : all) {
      // There is one record per object. If an object has both particles and a canvas, the
      // particles come first in the list and fill it, and the canvas is then counted from that
      // same order.
      auto* origin = one.object->get<OriginSortingInfo>();
      if (!origin) {
        origin = one.object->add<OriginSortingInfo>();
        origin->SortingOrder = one.order;
        origin->SortingLayerID = one.layer;
      }
      one.sort(layer, origin->SortingOrder + order);
    }
  }
}

// Returns how long the effect below the object lasts at most, or -1 if a particle system loops.
// State machines are looked at only when none does.
float UIManager::Motor_GetParticleSystemLength(SceneObject* gameObject) {
  if (auto& fix = hotfix<&UIManager::Motor_GetParticleSystemLength>) return fix(gameObject);
  if (!gameObject) {
    D::Log("go is null in Motor_GetParticleSystemLength");
    return 0;
  }
  float length = 0;
  for (auto* particles : gameObject->getAllBelow<ParticleSystem>()) {
    // Tested before the loop flag, so a looping system that emits nothing doesn't make the whole
    // effect endless.
    if (!particles->emits) continue;
    if (particles->loops) return -1;
    // A delay of 1 with a duration of 2 and a lifetime of 3 gives 1 + max(2, 3) = 4. Systems are
    // taken to start together, so the longest one counts and not the sum.
    length = std::max(length, longest(particles->startDelay) +
                                  std::max(particles->duration(), longest(particles->lifetime)));
  }
  for (auto* machine : gameObject->getAllBelow<StateMachine>()) {
    if (!machine->graph()) continue;
    // Takes the longest clip in the graph, whichever state it belongs to, since transitions aren't
    // followed here.
    for (auto& clip : machine->graph()->clips()) {
      if (clip && !clip->isEmpty()) length = std::max(length, clip->length());
    }
  }
  return length;
}

// --- Masks and clipping ---

static void Motor_SetMaskUVOffsetAndTile(SceneObject* go) {
  if (!go) return;
  // The object needs a RectTransform with a size other than zero in both directions, since the
  // tile below divides by it.
  const Ref<RectTransform> rect = go->transform().rect();
  const Vec2 size = rect->size() * Vec2(rect->worldScale());
  // The way from the pivot to the middle. A size of 200 by 100 with its pivot at (0, 0) gives
  // (100, 50), and a centred pivot gives zero. Following right and up in the next line keeps this
  // correct for a rotated rect.
  const Vec2 toMiddle = (0.5f - rect->pivot()) * size;
  const Vec2 middle(rect->position() + rect->right() * toMiddle.x + rect->up() * toMiddle.y);
  const Vec2 tile = 1.f / size;
  auto fit = [&](Material* material) {
    if (!material || !material->shader()) return;
    if (material->shader()->name().find("Alpha Masked") == std::string::npos) return;
    // Lays the mask texture over the rect once. With a width of 200 and the middle at x = 300, the
    // scale is 0.005 and the offset 0.5 - 1.5 = -1, so position * scale + offset runs from 0 at
    // the left edge, 200, to 1 at the right edge, 400.
    material->setTextureOffset("_AlphaTex", 0.5f - middle * tile);
    material->setTextureScale("_AlphaTex", tile);
  };
  for (Graphic* graphic : go->getAllBelow<Graphic>()) fit(graphic->material());
  for (auto* renderer : go->getAllBelow<ParticleRenderer>()) {
    // The values go into the material as it is, without a copy, so two rects that share one
    // material would overwrite each other's.
    for (auto& material : renderer->sharedMaterials()) fit(material);
  }
}

void UIManager::Motor_SetRectCliping(SceneObject* go) {
  if (auto& fix = hotfix<&UIManager::Motor_SetRectCliping>) return fix(go);
  if (!go) return;
  if (auto* clip = go->getAbove<RectClipSync>(Search::InactiveToo)) {
    Motor_SetRectClipingWithRectClip(go, clip);
  }
}

// Without a clip there is nothing to do, and that passes silently; a clip without an object is
// logged as an error.
void UIManager::Motor_SetRectClipingWithRectClip(SceneObject* go, RectClipSync* clipSync) {
  if (auto& fix = hotfix<&UIManager::Motor_SetRectClipingWithRectClip>) return fix(go, clipSync);
  if (!clipSync) return;
  if (!go) return D::LogError("go is null");
  clipSync->SetRectClip(go);
}

// Does nothing with either argument. Scripts may leave out the second one, as describeLayers gives
// it a default.
static void Motor_CheckNeedClipRect(SceneObject*, bool) {}

void UIManager::describeLayers(Class<UIManager>& c) {
  c.methods<&UIManager::AddCanvas, &UIManager::RefreshCanvans, &Motor_SetSortingLayerAndOrder,
            &Motor_SkelanLayerAndOrder, &UIManager::Motor_GetMaxOrderInLayer,
            &UIManager::Motor_GetMaxSortingLayerAndOrder, &UIManager::Motor_SetParticleLayerOffset,
            &UIManager::Motor_AddParticleLayerOffset,
            &UIManager::Motor_SetParticleLayerOffsetFromOrigin,
            &UIManager::Motor_SetParticleLayerOffsetWithCanvas>();
  // Instances of a template share one name in the code, so the names that scripts use are spelled
  // out here.
  c.method<&moveEffectsAndMask<putMasked>>("Motor_SetParticleLayerOffsetAndMask");
  c.method<&moveEffectsAndMask<moveMasked>>("Motor_SetParticleLayerOffsetAndMaskFromOrigin");
  c.methods<&UIManager::Motor_GetParticleSystemLength, &Motor_SetMaskUVOffsetAndTile,
            &UIManager::Motor_SetRectCliping, &UIManager::Motor_SetRectClipingWithRectClip>();
  c.method<&Motor_CheckNeedClipRect>().defaults({true});
}

}  // namespace kvrn
