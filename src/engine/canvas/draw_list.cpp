/*
 * Flattens the tree below a canvas into lists and turns them into batches. A change of the tree
 * makes collect() fill the lists anew at the next question; after that, only moves, alphas and
 * clip rectangles are compared with what was seen before. clip() tells the graphics what clips
 * them, batches() builds again if something drawn has changed. Both share the flags that changed()
 * raises, and each lowers its own.
 */
#include "engine/canvas/draw_list.h"

#include "engine/base/log.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/clip_rect.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/graphic.h"
#include "engine/frame/clock.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

// The components that say how an object, and what is below it, is drawn.
struct Parts {
  Canvas* canvas = nullptr;
  DrawSlot* slot = nullptr;
  FadeGroup* group = nullptr;
  ClipRect* clip = nullptr;
  ShapeMask* mask = nullptr;

  explicit Parts(const SceneObject& object) {
    for (Component* component : object.components()) {
      if (!component) continue;
      const ClassInfo* kind = &component->classInfo();
      // Noted even when inactive: collect() must see a disabled nested canvas to leave out what is
      // below it.
      if (kind == &classOf<Canvas>()) canvas = static_cast<Canvas*>(component);
      if (!component->isActive()) continue;
      if (kind == &classOf<DrawSlot>()) slot = static_cast<DrawSlot*>(component);
      if (kind == &classOf<FadeGroup>()) group = static_cast<FadeGroup*>(component);
      if (kind == &classOf<ClipRect>()) clip = static_cast<ClipRect*>(component);
      if (kind == &classOf<ShapeMask>()) mask = static_cast<ShapeMask*>(component);
    }
  }
};

}  // namespace

// --- Who is in it ---

const std::vector<DrawSlot*>& DrawList::slots() {
  if (treeChanged_) collect();
  return slots_;
}

const std::vector<Canvas*>& DrawList::nested() {
  if (treeChanged_) collect();
  return nested_;
}

void DrawList::collect() {
  treeChanged_ = false;
  changed();
  moves_ = Transform::moves - 1;  // look at all of them
  items_.clear();
  slots_.clear();
  nested_.clear();
  groups_.assign(1, {});
  clips_.clear();
  masks_.clear();
  collect(canvas_.transform(), {.shaderChannels = canvas_.shaderChannels()});
}

// The place comes by value, so what an object adds to it counts for its children but not for its
// siblings.
void DrawList::collect(Transform& transform, Place place) {
  SceneObject& object = transform.object();
  if (!object.isActive() || isDoomed(&object)) return;
  const Parts parts(object);
  if (parts.canvas && parts.canvas != &canvas_) {
    if (parts.canvas->ownSorting()) nested_.push_back(parts.canvas);
    if (parts.canvas->ownSorting() || !parts.canvas->enabled()) return;
    // The group stays in the place, so groups above a nested canvas still fade what is below it.
    place.clip = place.mask = -1;
    place.shaderChannels = parts.canvas->shaderChannels();
  }

  // A group fades its own object too, clip rectangles and masks concern what is below them.
  if (parts.group) {
    groups_.push_back({parts.group, place.group, 1});
    place.group = static_cast<int>(groups_.size()) - 1;
  }
  DrawSlot* slot = parts.slot && !isDoomed(parts.slot->graphic()) ? parts.slot : nullptr;
  if (slot) {
    slot->drawnBy_ = &canvas_;
    // Stored before the object's own clip rectangle and mask enter the place, so neither applies
    // to its own graphic.
    items_.push_back({slot, &transform, cast<ParticleHost>(slot->graphic()), place,
                      !parts.mask || parts.mask->showsGraphic()});
    slots_.push_back(slot);
  }
  if (parts.clip) {
    clips_.push_back({parts.clip, place.clip, {}, true});
    place.clip = static_cast<int>(clips_.size()) - 1;
  }
  // A mask without a slot has no shape to draw and is left out.
  if (parts.mask && slot) {
    masks_.push_back({slot, place.mask});
    place.mask = static_cast<int>(masks_.size()) - 1;
  }
  // Parents are visited before their children, so an entry of groups_, clips_ or masks_ has a
  // higher index than the one around it. findFades(), clip() and changeMask() rely on that.
  for (int i = 0; i < transform.childCount(); ++i) collect(*transform.child(i), place);
}

// --- What they are told ---

void DrawList::findMoves() {
  if (std::exchange(moves_, Transform::moves) == Transform::moves) return;
  for (const Item& item : items_) {
    DrawSlot& slot = *item.slot;
    const uint32_t before = std::exchange(slot.placeVersion_, item.transform->version());
    if (before == slot.placeVersion_) continue;
    slot.changed_ = true;
    changed();
    // At the first look the old version is 0. That doesn't count as a move, so new letters needn't
    // wait a frame to become sharp.
    if (before) slot.movedIn_ = clock().frame();
  }
}

void DrawList::clip() {
  if (treeChanged_) collect();
  findMoves();
  for (Clip& clip : clips_) {
    Rect visible = clip.clip->ownRect();
    if (clip.parent >= 0) visible = intersection(visible, clips_[clip.parent].visible);
    clip.isNew |= visible != clip.visible;
    clip.visible = visible;
    isToClip_ |= clip.isNew;
  }
  // Lowered before the graphics are told: if one of them changes its slot in response, the flag is
  // up again for the next call.
  if (!std::exchange(isToClip_, false)) return;
  // What is told may change the list.
  for (size_t i = 0; i < items_.size(); ++i) {
    DrawSlot& slot = *items_[i].slot;
    const int index = items_[i].place.clip;
    Graphic* graphic = index >= 0 || slot.isClipped_ ? slot.graphic() : nullptr;
    if (!graphic) continue;
    const bool valid = index >= 0 && graphic->maskable();
    if (!valid && !slot.isClipped_) continue;
    // A copy, since a graphic may cause the lists to be collected anew while it is told. One that
    // is no longer clipped gets an empty clip marked as new, so it hears of it once; after that
    // isClipped_ is false and the check above skips it.
    const Clip clip = valid ? clips_[index] : Clip{.isNew = true};
    guarded(graphic, [&] {
      if (clip.isNew || valid != slot.isClipped_) graphic->clip(clip.visible, valid);
      if (clip.isNew || slot.changed_) graphic->cull(clip.visible, valid);
    });
    slot.isClipped_ = valid;
    slot.changed_ = false;
  }
  for (Clip& clip : clips_) clip.isNew = false;
}

// --- How they are drawn ---

Batcher& DrawList::batches() {
  if (treeChanged_) collect();
  findMoves();
  findFades();
  // Letters that move in frame 10 are built unaligned, and movingIn_ becomes 10. In frame 11 this
  // builds again even if nothing else happened; if they rest by then, they are aligned and
  // movingIn_ stays 0.
  if (isToBuild_ || (movingIn_ && movingIn_ != clock().frame())) build();
  return batcher_;
}

void DrawList::findFades() {
  const Transform* above = canvas_.transform().parent();
  // The group around has its new product by the time it is needed here: an alpha of 0.5 inside one
  // of 0.5 gives 0.25. Only a product that differs from the last one causes a build.
  for (Group& group : groups_) {
    float alpha;
    if (group.group)
      alpha = groups_[group.parent].alpha * group.group->alpha();
    else
      alpha = above ? FadeGroup::at(*above).alpha : 1;
    isToBuild_ |= std::exchange(group.alpha, alpha) != alpha;
  }
}

void DrawList::build() {
  isToBuild_ = false;
  movingIn_ = 0;
  batcher_.clear();
  const Mat4 toCanvas = canvas_.root().transform().toLocal();
  int mask = -1;
  for (const Item& item : items_) {
    const DrawSlot& slot = *item.slot;
    const float alpha = slot.fades_ ? groups_[item.place.group].alpha : 1;
    // Skipped before the masks are changed, so a mask is not entered for the sake of something
    // that isn't drawn.
    if (!item.isSeen || slot.isCulled() || alpha <= 0) continue;
    const bool masked = item.place.mask >= 0 && slot.graphic()->maskable();
    if (masked) {
      changeMask(mask, item.place.mask, toCanvas);
      mask = item.place.mask;
    }
    if (slot.isSharp_ && slot.movedIn_ == clock().frame()) movingIn_ = slot.movedIn_;
    const Batcher::Style style{.mask = {.depth = masked ? countMasks(mask) : 0},
                               .tint = slot.tint() * Color{1, 1, 1, alpha},
                               .shaderChannels = item.place.shaderChannels};
    if (item.host)
      batcher_.add(*item.host, style);
    else
      batcher_.add(slot, placeOf(item, toCanvas), style);
  }
  changeMask(mask, -1, toCanvas);
  batcher_.finish();
}

Mat4 DrawList::placeOf(const Item& item, const Mat4& toCanvas) const {
  const DrawSlot& slot = *item.slot;
  Mat4 place = toCanvas * item.transform->toWorld();
  const Canvas& root = canvas_.root();
  if (!slot.isSharp_ || slot.movedIn_ == clock().frame() || root.mode() == CanvasMode::World)
    return place;
  // Only what is neither turned nor scaled has pixels that can match those of the screen.
  for (int axis = 0; axis < 2; ++axis) {
    Vec4 straight(0);
    straight[axis] = 1;
    if (glm::distance(place[axis], straight) > 1e-4f) return place;
  }
  const Vec2 corner = root.rectangle().min();
  const float pixels = root.scaleFactor();
  // Rounded in pixels, counted from the corner of the canvas. With the corner at -400 and 2 pixels
  // per unit, 10.3 is 820.6 pixels away, becomes 821 and ends up at 10.5.
  const Vec2 sharp = corner + glm::round((Vec2(place[3]) - corner) * pixels) / pixels;
  place[3].x = sharp.x;
  place[3].y = sharp.y;
  return place;
}

int DrawList::countMasks(int mask) const {
  int count = 0;
  for (; mask >= 0; mask = masks_[mask].parent) ++count;
  return count;
}

// Takes away the masks that don't apply any more, from the innermost one on, and adds the new ones
// the other way round.
void DrawList::changeMask(int from, int to, const Mat4& toCanvas) {
  if (from == to) return;
  // Of two masks, the one that was found later is not around the other.
  const bool removes = from > to;
  // The higher index goes first, which leads both sides to the mask they share. With masks 1 and 2
  // both inside of 0, going from 1 to 2 leaves 1, finds 0 on both sides and stops there, then
  // enters 2.
  const int changed = removes ? from : to, around = masks_[changed].parent;
  const DrawSlot& shape = *masks_[changed].shape;
  auto draw = [&](MaskStep::Kind kind) {
    batcher_.add(shape, toCanvas * shape.transform().toWorld(),
                 {.mask = {kind, countMasks(around), false}});
  };
  if (removes) {
    draw(MaskStep::Leave);
    changeMask(around, to, toCanvas);
  } else {
    changeMask(from, around, toCanvas);
    draw(MaskStep::Enter);
  }
}

}  // namespace engine
