/*
 * Hands a mask's culling and clipping on to a list of graphics, and pads a mask to fit another
 * rectangle. ClipProxy collects its list once, when created; it keeps the last culling and the
 * transform versions it applied to, so that the late update culls again what has moved since.
 * DynamicRectMask2D gets its ClipRect when created and measures anew at start, when enabled and in
 * each late update, so a moving target needs no notice.
 */
#include "ui/lists/clip_proxies.h"

#include "engine/scene/scene_object.h"

namespace kvrn {

// --- ClipProxy ---

void ClipProxy::onCreated() {
  for (Graphic* graphic : _manualMaskables) _maskableList.push_back({graphic});
  // A list set by hand replaces the search. Graphics added below later aren't taken in.
  if (!_maskableList.empty()) return;
  for (Graphic* graphic : object().getAllBelow<Graphic>()) _maskableList.push_back({graphic});
}

void ClipProxy::cull(Listed& listed) {
  // The search may have found the proxy itself; handing its own call back to it would never end.
  if (!listed.graphic || listed.graphic == this) return;
  listed.placeVersion = listed.graphic->transform().version();
  listed.graphic->cull(culled_.first, culled_.second);
}

void ClipProxy::cull(const Rect& rectangle, bool valid) {
  Graphic::cull(rectangle, valid);
  culled_ = {rectangle, valid};
  for (Listed& listed : _maskableList) cull(listed);
  onCull->raise(rectangle, valid);
}

// The mask doesn't know when the others move into it.
void ClipProxy::onLateUpdate() {
  for (Listed& listed : _maskableList) {
    if (listed.graphic && listed.graphic->transform().version() != listed.placeVersion)
      cull(listed);
  }
}

void ClipProxy::clip(const Rect& rectangle, bool valid) {
  Graphic::clip(rectangle, valid);
  for (const Listed& listed : _maskableList) {
    if (listed.graphic && listed.graphic != this) listed.graphic->clip(rectangle, valid);
  }
  onSetClipRect->raise(rectangle, valid);
}

// --- DynamicRectMask2D ---

void DynamicRectMask2D::onCreated() { mask_ = object().getOrAdd<ClipRect>(); }

void DynamicRectMask2D::follow() {
  // Tried again each time until a target is found, then kept.
  if (AutoFindRefRectTransform && !ClipRefRectTransform) {
    auto* target = object().getAbove<DynamicRectMask2DFollowTarget>();
    if (target) ClipRefRectTransform = target->RefRectTransform();
  }
  const RectTransform* own = transform().rect();
  if (!mask_ || !own || !ClipRefRectTransform) return;
  Vec3 inner[4], outer[4];
  own->worldCorners(inner);
  ClipRefRectTransform->worldCorners(outer);
  // How far the other rectangle's corner lies inside of the own one, seen from here.
  auto inside = [&](Vec3 from, Vec3 to) {
    const Vec3 way = own->vectorToLocal(Vec3(Vec2(to - from) * Vec2(own->localScale()), 0));
    return glm::max(Vec2(0), Vec2(way.x, IgnoreYClip ? 0 : way.y));
  };
  // If the own rectangle spans x 0 to 200 and the other 30 to 150, unscaled, low.x is 30 and
  // high.x is 200 - 150 = 50. Where the other one reaches farther out, the difference is negative
  // and becomes 0, so the padding never widens the mask.
  const Vec2 low = inside(inner[0], outer[0]), high = inside(outer[2], inner[2]);
  const Vec4 padding(low, high);
  // Rounding noise alone doesn't set the mask anew.
  if (glm::distance(mask_->padding(), padding) > 0.0001f) mask_->setPadding(padding);
}

// --- Descriptions ---

void ClipProxy::describe(Class<ClipProxy>& c) {
  c.name("ClipProxy").base<Graphic>();
  c.field<&ClipProxy::_manualMaskables>();
  describeEvent<&ClipProxy::onCull>(c, "onCull", "cullListeners");
  describeEvent<&ClipProxy::onSetClipRect>(c, "onSetClipRect", "clipListeners");
}

void DynamicRectMask2D::describe(Class<DynamicRectMask2D>& c) {
  c.name("DynamicRectMask2D").base<Component>().needs<RectTransform>();
  c.fields<&DynamicRectMask2D::ClipRefRectTransform, &DynamicRectMask2D::IgnoreYClip,
           &DynamicRectMask2D::AutoFindRefRectTransform>();
}

void DynamicRectMask2DFollowTarget::describe(Class<DynamicRectMask2DFollowTarget>& c) {
  c.name("DynamicRectMask2DFollowTarget").base<Component>();
  c.property<&DynamicRectMask2DFollowTarget::RefRectTransform>();
}

}  // namespace kvrn
