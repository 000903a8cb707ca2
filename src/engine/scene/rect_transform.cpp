/*
 * Derives a rectangle's local position and size from its anchors, its pivot and its parent's
 * rectangle. The setters change the stored fields and then call follow, which works out both
 * results and goes on to the children when the size has changed. Without a parent rectangle, the
 * anchors add nothing.
 */
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {

RectTransform::RectTransform() { setClass(classOf<Transform>()); }

// --- What follows the parent ---

Vec2 RectTransform::anchorPoint() const {
  const RectTransform* parent = parent_ ? parent_->rect() : nullptr;
  if (!parent) return Vec2(0);
  // Measured from the parent's pivot. With a parent of 200 by 100, its pivot at 0.5 and both
  // anchors at 1, the point is 200 * (1 - 0.5) = 100 across and 50 up.
  return parent->size_ * (glm::mix(anchorMin_, anchorMax_, pivot_) - parent->pivot_);
}

Vec2 RectTransform::anchoredSize() const {
  const RectTransform* parent = parent_ ? parent_->rect() : nullptr;
  return parent ? parent->size_ * (anchorMax_ - anchorMin_) : Vec2(0);
}

void RectTransform::follow() {
  const Vec2 position = anchorPoint() + anchoredPosition_;
  if (position != Vec2(localPosition_)) {
    localPosition_ = Vec3(position, localPosition_.z);
    changed();
  }
  // Children depend on this size and pivot but not on the position, so a mere move stops here. The
  // size is stored before the hooks and children read it.
  const Vec2 size = anchoredSize() + sizeDelta_;
  if (size != size_) {
    size_ = size;
    LifeCycle::tell(object(), &Component::onSizeChanged);
    childrenFollow();
  }
}

void RectTransform::childrenFollow() {
  for (int i = 0; i < childCount(); ++i) {
    if (RectTransform* rect = child(i)->rect()) rect->follow();
  }
}

// --- Its fields ---

void RectTransform::setAnchorMin(Vec2 anchor) {
  anchorMin_ = anchor;
  follow();
}
void RectTransform::setAnchorMax(Vec2 anchor) {
  anchorMax_ = anchor;
  follow();
}

void RectTransform::setPivot(Vec2 pivot) {
  if (pivot == pivot_) return;
  pivot_ = pivot;
  follow();
  // The children's anchor points are measured from this pivot, and follow reaches them only if the
  // size changes.
  childrenFollow();
}

void RectTransform::setAnchoredPosition(Vec2 position) {
  anchoredPosition_ = position;
  follow();
}

Vec3 RectTransform::anchoredPosition3D() const { return {anchoredPosition_, localPosition_.z}; }
void RectTransform::setAnchoredPosition3D(Vec3 position) {
  // follow keeps z as it is, so a change of depth has to be told here.
  if (std::exchange(localPosition_.z, position.z) != position.z) changed();
  setAnchoredPosition(Vec2(position));
}

void RectTransform::setSizeDelta(Vec2 delta) {
  sizeDelta_ = delta;
  follow();
}

Vec2 RectTransform::offsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; }
void RectTransform::setOffsetMin(Vec2 offset) {
  // Moves one edge and keeps the opposite one. With pivot 0.5, size delta 100 and position 0, the
  // offsets are -50 and 50; setting -30 gives by = 20, size delta 80 and position 10, so the other
  // offset is still 50.
  const Vec2 by = offset - offsetMin();
  sizeDelta_ -= by;
  anchoredPosition_ += by * (Vec2(1) - pivot_);
  follow();
}

Vec2 RectTransform::offsetMax() const {
  return anchoredPosition_ + sizeDelta_ * (Vec2(1) - pivot_);
}
void RectTransform::setOffsetMax(Vec2 offset) {
  const Vec2 by = offset - offsetMax();
  sizeDelta_ += by;
  anchoredPosition_ += by * pivot_;
  follow();
}

// The reverse of what follow adds up: a rectangle stretched across a parent of 200 gets the size
// 150 through a delta of -50.
void RectTransform::setSize(Vec2 size) { setSizeDelta(size - anchoredSize()); }
void RectTransform::setSize(int axis, float size) {
  if (axis != 0 && axis != 1) throw std::out_of_range("a rectangle has no such axis");
  Vec2 delta = sizeDelta_;
  delta[axis] = size - anchoredSize()[axis];
  setSizeDelta(delta);
}

// --- Its shape ---

Rect RectTransform::rectangle() const {
  // The pivot is the origin: a size of 100 by 40 with pivot 0.5 starts at -50, -20.
  const Vec2 corner = -pivot_ * size_;
  return {corner.x, corner.y, size_.x, size_.y};
}

void RectTransform::localCorners(Vec3 corners[4]) const {
  const Vec2 min = rectangle().min(), max = rectangle().max();
  corners[0] = {min, 0};
  corners[1] = {min.x, max.y, 0};
  corners[2] = {max, 0};
  corners[3] = {max.x, min.y, 0};
}

void RectTransform::worldCorners(Vec3 corners[4]) const {
  localCorners(corners);
  for (int i = 0; i < 4; ++i) corners[i] = pointToWorld(corners[i]);
}

void RectTransform::describe(Class<RectTransform>& c) {
  c.name("RectTransform").base<Transform>();
  c.property<&RectTransform::anchorMin, &RectTransform::setAnchorMin>();
  c.property<&RectTransform::anchorMax, &RectTransform::setAnchorMax>();
  c.property<&RectTransform::pivot, &RectTransform::setPivot>();
  c.property<&RectTransform::anchoredPosition, &RectTransform::setAnchoredPosition>();
  c.property<&RectTransform::anchoredPosition3D, &RectTransform::setAnchoredPosition3D>();
  c.property<&RectTransform::sizeDelta, &RectTransform::setSizeDelta>();
  c.property<&RectTransform::offsetMin, &RectTransform::setOffsetMin>();
  c.property<&RectTransform::offsetMax, &RectTransform::setOffsetMax>();
  c.property<&RectTransform::size>();
  c.property<&RectTransform::rectangle>();
  c.method<overload<void(Vec2)>(&RectTransform::setSize)>();
  c.method<overload<void(int, float)>(&RectTransform::setSize)>();
  c.method<[](const RectTransform& self) {
    std::vector<Vec3> corners(4);
    self.worldCorners(corners.data());
    return corners;
  }>("worldCorners");
}

}  // namespace engine
