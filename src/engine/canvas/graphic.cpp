/*
 * Gathers changes to something a canvas draws and carries them out later in one go. Setters and
 * scene events raise dirty flags and put the graphic into the RebuildPass; `rebuild` then takes
 * the flags down and hands material, texture and mesh to the DrawSlot on the same object. The mesh
 * comes from `populate`, which subclasses replace, and then passes through the mesh modifiers.
 * Layout takes another way: it has no flag here and is reported straight to the layout code.
 */
#include "engine/canvas/graphic.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/layout_element.h"
#include "engine/canvas/mesh_modifier.h"
#include "engine/canvas/rebuild_pass.h"
#include "engine/render/material.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"

namespace engine {

// --- Look ---

void Graphic::setColor(Color color) {
  if (color_ == color) return;
  color_ = color;
  markVerticesDirty();
}

// Made at the first call and kept by the static reference from then on, so all callers get the
// same object and may compare pointers with it.
Material* Graphic::defaultMaterial() {
  static Ref<Material> material;
  if (!material) material = make<Material>(Shader::find("UI/Default"));
  return material;
}

Material* Graphic::material() const { return material_ ? material_.get() : defaultMaterial(); }

void Graphic::setMaterial(Material* material) {
  // The default is stored as none. Setting it on a graphic without a material of its own therefore
  // changes nothing and marks nothing.
  if (material == defaultMaterial()) material = nullptr;
  if (material_ == material) return;
  material_ = material;
  markMaterialDirty();
}

Material* Graphic::materialForRendering() const {
  Material* material = this->material();
  // A modifier may add others.
  const auto& components = object().components();
  // Goes by index and reads the size each time round, because a growing list would invalidate
  // iterators.
  for (size_t i = 0; i < components.size(); ++i) {
    auto* modifier = cast<MaterialModifier>(components[i]);
    if (!modifier || !components[i]->isActive()) continue;
    // Each modifier gets what the one before it returned, so the order of the components decides
    // the result.
    guarded(components[i], [&] { material = modifier->modifyMaterial(material); });
  }
  return material;
}

Texture* Graphic::mainTexture() const { return whiteTexture(); }

// --- Touches and masks ---

void Graphic::setMaskable(bool maskable) {
  if (std::exchange(maskable_, maskable) != maskable) Canvas::treeChanged(transform());
}

// The rectangle itself isn't tested here; the caller has done that. A graphic that isn't maskable
// skips the masks, but a fade group can still refuse the touch.
bool Graphic::hitTest(Vec2 screenPoint, Camera* camera) const {
  if (!FadeGroup::at(transform()).blocksRaycasts) return false;
  return !maskable_ || isInsideMasks(transform(), screenPoint, camera);
}

void Graphic::clip(const Rect& rectangle, bool valid) {
  drawSlot().setClip(valid ? std::optional(rectangle) : std::nullopt);
}

void Graphic::cull(const Rect& rectangle, bool valid) {
  // The area is taken in the space of the root canvas to match the rectangle. An invalid rectangle
  // gives false, which shows the graphic again.
  drawSlot().setCulled(valid && !rectangle.overlaps(areaInRootCanvas(*this)));
}

// --- Place ---

Canvas* Graphic::canvas() const { return Canvas::above(transform()); }
Rect Graphic::pixelAdjustedRect() const { return transform().rect()->rectangle(); }

// Looked up at first use and then remembered; `slot_` is mutable so that const methods can do this
// too.
DrawSlot& Graphic::drawSlot() const {
  if (!slot_) slot_ = object().getOrAdd<DrawSlot>();
  return *slot_;
}

void Graphic::onEnabled() {
  // Has to be asked before `setGraphic` below replaces the other one: the graphic enabled last
  // gets the slot.
  if (const Graphic* other = drawSlot().graphic(); other && other != this) {
    log::warning("an object draws one graphic: " + toText() + " hides " + other->toText(), this);
  }
  drawSlot().setGraphic(this);
  markAllDirty();
}

// Uses `slot_` directly, so that no slot is added just to be emptied. The free function marks the
// layout because the member does nothing for a graphic that isn't active.
void Graphic::onDisabled() {
  if (slot_) slot_->setGraphic(nullptr);
  engine::markLayoutDirty(transform());
}

void Graphic::onParentChanged() { markAllDirty(); }

void Graphic::onSizeChanged() {
  markVerticesDirty();
  // While the object is settling, a new size asks for a new mesh but not for another layout.
  if (!isSettling(*this)) markLayoutDirty();
}

// --- What has to be done again ---

void Graphic::markVerticesDirty() {
  // Nothing is lost by returning here, since `onEnabled` marks everything. The flag is set before
  // the listeners are told, so they find the graphic already marked.
  if (!isActive()) return;
  verticesDirty_ = true;
  queue();
  verticesDirtied();
}

void Graphic::markMaterialDirty() {
  if (!isActive()) return;
  materialDirty_ = true;
  queue();
  materialDirtied();
}

void Graphic::markLayoutDirty() {
  if (!isActive()) return;
  engine::markLayoutDirty(transform());
  layoutDirtied();
}

void Graphic::markAllDirty() {
  markLayoutDirty();
  markMaterialDirty();
  markVerticesDirty();
}

// `isQueued_` keeps the graphic from being added twice, however many marks come before the next
// rebuild.
void Graphic::queue() {
  if (!std::exchange(isQueued_, true)) RebuildPass::add(*this);
}

namespace {
// One flag for all graphics, because they share the builder in `buildMesh`. A rebuild asked for
// while a mesh is being built would clear that mesh halfway.
bool isBuilding = false;
}

void Graphic::rebuild(RebuildStage stage) {
  if (stage != RebuildStage::Render || isBuilding) return;
  // This flag and the dirty flags are taken down before the work they stand for, so a mark made
  // during the work queues the graphic again.
  isQueued_ = false;
  if (!isActive()) return;
  if (std::exchange(materialDirty_, false)) {
    Material* material = materialForRendering();
    // With no texture given, the slot leaves the choice to the material. If a modifier has put
    // another material in place, the texture is handed over explicitly.
    const bool isOwn = showsMaterial() && material == this->material();
    drawSlot().setMaterial(material, isOwn ? nullptr : mainTexture());
  }
  if (std::exchange(verticesDirty_, false)) buildMesh();
}

void Graphic::buildMesh() {
  static MeshBuilder builder;
  isBuilding = true;
  builder.clear();
  guarded(this, [&] { populate(builder); });
  const auto& components = object().components();
  for (size_t i = 0; i < components.size(); ++i) {
    auto* modifier = cast<MeshModifier>(components[i]);
    // Modifiers run after `populate`, in the order of the components, and each changes the mesh
    // the former left.
    if (modifier && modifier->isActive()) guarded(this, [&] { modifier->modifyMesh(builder); });
  }
  // Has to be reached after each build: while it is true, `rebuild` returns at once for all
  // graphics.
  isBuilding = false;
  drawSlot().setMesh(builder);
  isRebuilt_ = true;
}

void Graphic::tellRebuilt() {
  // Taken down before the listeners run, so that a rebuild from inside one of them is told again
  // later.
  if (std::exchange(isRebuilt_, false)) meshRebuilt();
}

void Graphic::populate(MeshBuilder& builder) {
  const Rect area = pixelAdjustedRect();
  UiVertex corners[4];
  // These serve as texture coordinates and as shares of the area. For an area from x 10 with width
  // 100, the corner {1, 0} lies at x 110.
  const Vec2 uvs[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  for (int i = 0; i < 4; ++i) {
    corners[i].position = {area.min() + uvs[i] * area.size(), 0};
    corners[i].uv0 = uvs[i];
    corners[i].color = toColor32(color());
  }
  builder.addQuad(corners);
}

namespace {

// For scripts, which get a number to take their listener away with.
template <auto Notices>
void describeNotices(Class<Graphic>& c, const char* add, const char* remove) {
  // The event is a template argument, not a capture: only a lambda without captures can itself be
  // a template argument of `method`.
  c.method<[](Graphic& graphic, Callback<void()> listener) {
    return (graphic.*Notices).add(std::move(listener));
  }>(add);
  c.method<[](Graphic& graphic, ListenerId id) { return (graphic.*Notices).remove(id); }>(remove);
}

}  // namespace

void Graphic::describe(Class<Graphic>& c) {
  c.name("Graphic").base<Component>().needs<RectTransform>().needs<DrawSlot>();
  c.property<&Graphic::color, &Graphic::setColor>().stored();
  c.property<&Graphic::material, &Graphic::setMaterial>().stored();
  c.property<&Graphic::materialForRendering>();
  c.property<&Graphic::mainTexture>();
  c.property<&Graphic::raycastTarget, &Graphic::setRaycastTarget>().stored();
  c.property<&Graphic::maskable, &Graphic::setMaskable>().stored();
  c.property<&Graphic::canvas>();
  c.property<&Graphic::pixelAdjustedRect>();
  c.methods<&Graphic::markVerticesDirty, &Graphic::markLayoutDirty, &Graphic::markMaterialDirty,
            &Graphic::rebuild>();
  describeNotices<&Graphic::verticesDirtied>(c, "addVerticesDirtied", "removeVerticesDirtied");
  describeNotices<&Graphic::layoutDirtied>(c, "addLayoutDirtied", "removeLayoutDirtied");
  describeNotices<&Graphic::materialDirtied>(c, "addMaterialDirtied", "removeMaterialDirtied");
  describeNotices<&Graphic::meshRebuilt>(c, "addMeshRebuilt", "removeMeshRebuilt");
}

static const Enumeration stages("RebuildStage",
                                constants<RebuildStage::Layout, RebuildStage::Render>);

}  // namespace engine
