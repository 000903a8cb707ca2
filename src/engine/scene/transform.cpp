/*
 * Keeps the links between scene objects and works out where each of them is. A transform stores
 * its placement below the parent; its world matrix is a cache that toWorld() fills on demand,
 * parents first. New local values and moves in the tree go through changed(), which marks that
 * cache stale for the whole branch. setParent() ties both halves together: it remembers the world
 * placement, relinks through moveTo(), derives new local values from what it remembered, and then
 * tells the components.
 */
#include "engine/scene/transform.h"

#include <glm/gtc/matrix_inverse.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/base/log.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene.h"

namespace engine {

// --- The tree ---

std::vector<Transform::Child>* Transform::siblings() const {
  // Only a root keeps a scene of its own. Without parent and scene it stands in no list, so
  // callers must expect none.
  if (parent_) return &parent_->children_;
  return object().scene_ ? &object().scene_->roots_ : nullptr;
}

void Transform::moveTo(Transform* parent, Scene* scene) {
  // A destroyed object ends up with neither parent nor scene, whatever was asked for.
  if (object().destroyed()) {
    parent = nullptr;
    scene = nullptr;
  } else if (parent && LifeCycle::isDying(parent->object())) {
    // Nobody would take it along any more, and it isn't to be left on the screen.
    parent = nullptr;
    scene = &Scene::active();
    destroy(&object());
  }
  // Made before the old entry goes: that entry may hold the last reference, and erasing it could
  // free the object in the middle of the move.
  Child self{&object(), this};
  if (auto* from = siblings()) from->erase(from->begin() + siblingIndex());
  parent_ = parent;
  object().scene_ = parent ? nullptr : scene;
  if (auto* to = siblings()) {
    place_ = to->size();
    to->push_back(std::move(self));
  }
  changed();
}

void Transform::setParent(Transform* parent, bool keepWorld) {
  if (parent == parent_) return;
  // isBelow() counts the transform itself too, so it can't become its own parent either.
  if (parent && parent->isBelow(this)) {
    log::error("an object can't be put below itself", this);
    return;
  }

  // Read before the move, since both depend on the present parent.
  const Mat4 world = keepWorld ? toWorld() : Mat4(1);
  const Quat turn = keepWorld ? rotation() : Quat();
  Transform* before = parent_;
  Scene* scene = nullptr;
  if (!parent) {
    scene = object().survivesScenes_ ? &Scene::survivors() : object().scene();
    if (!scene) scene = &Scene::active();  // out of a template
  }
  moveTo(parent, scene);
  if (keepWorld) placeInWorld(world, turn);
  if (isRect_) asRect().follow();

  // Components hear of it only now that links and placement are settled, for they may ask about
  // either.
  LifeCycle::tellAllBelow(object(), &Component::onParentChanged);
  if (before) before->childrenChanged();
  if (parent) parent->childrenChanged();
  LifeCycle::refresh(object());
}

void Transform::childrenChanged() {
  LifeCycle::tell(object(), &Component::onChildrenChanged);
  if (orderChanged) orderChanged(*this);
}

Transform* Transform::child(int index) const {
  if (index < 0 || index >= childCount()) {
    throw std::out_of_range(object().toText() + " has no child " + std::to_string(index));
  }
  return children_[index].transform;
}

int Transform::siblingIndex() const {
  auto* all = siblings();
  if (!all) return 0;
  // Mostly it still stands where it was found last.
  const auto isSelf = [this](const Child& child) { return child.transform == this; };
  // Erasing or reordering siblings doesn't correct place_, so it is a hint that has to be tested.
  // If it says 3 and the sibling at 0 has left, the test fails and the search finds 2.
  if (place_ >= all->size() || !isSelf((*all)[place_])) {
    place_ = std::find_if(all->begin(), all->end(), isSelf) - all->begin();
  }
  return static_cast<int>(place_);
}

void Transform::setSiblingIndex(int index) {
  auto* all = siblings();
  if (!all) return;
  const int from = siblingIndex();
  // An index out of range is brought to the nearest end: -1 means first, and 99 among four means
  // 3.
  const int to = std::clamp(index, 0, static_cast<int>(all->size()) - 1);
  auto begin = all->begin();
  // Those between the two places shift by one. With A B C D, from 1 to 3 gives A C D B, and from 3
  // to 1 gives A D B C.
  if (from < to)
    std::rotate(begin + from, begin + from + 1, begin + to + 1);
  else if (to < from)
    std::rotate(begin + to, begin + from, begin + from + 1);
  else
    return;
  if (parent_) parent_->childrenChanged();
}

Transform* Transform::find(std::string_view path) const {
  if (path.empty()) return const_cast<Transform*>(this);
  // "a/b" splits into "a" and "b". Siblings may share a name, so when the rest is missing below
  // one of them, the next is tried.
  const std::string_view name = path.substr(0, path.find('/'));
  const std::string_view rest = name == path ? std::string_view() : path.substr(name.size() + 1);
  for (const Child& child : children_) {
    if (child.transform->name() != name) continue;
    if (Transform* found = child.transform->find(rest)) return found;
  }
  return nullptr;
}

Transform& Transform::root() {
  Transform* top = this;
  while (top->parent_) top = top->parent_;
  return *top;
}

bool Transform::isBelow(const Transform* other) const {
  const Transform* t = this;
  while (t && t != other) t = t->parent_;
  return t == other;
}

// There is no object without a transform.
void Transform::onDestroy() { destroyNow(&object()); }

// --- Placement ---

namespace {

// The rotation as it looks below a mirroring scale.
Quat mirrored(Quat q, Vec3 scale) {
  // With only x negative, q.x stays while q.y and q.z change sign. With x and y negative, q.x and
  // q.y change. With all three negative, nothing does.
  const bool x = scale.x < 0, y = scale.y < 0, z = scale.z < 0;
  return {q.w, y != z ? -q.x : q.x, x != z ? -q.y : q.y, x != y ? -q.z : q.z};
}

}  // namespace

void Transform::changed() {
  // What is stale already has only stale transforms below it, so the walk can stop here. This
  // keeps repeated changes cheap until somebody asks for the matrix.
  if (std::exchange(moved_, true)) return;
  ++moves;
  for (const Child& child : children_) child.transform->changed();
}

void Transform::setLocalPosition(Vec3 position) {
  // Stands before the comparison because makeRect() passes the unchanged position just to have the
  // anchored one derived from it.
  if (isRect_) asRect().anchoredPosition_ = Vec2(position) - asRect().anchorPoint();
  if (position == localPosition_) return;
  localPosition_ = position;
  changed();
}

void Transform::setLocalRotation(Quat rotation) {
  if (rotation == localRotation_) return;
  localRotation_ = rotation;
  changed();
}

void Transform::setLocalScale(Vec3 scale) {
  if (scale == localScale_) return;
  localScale_ = scale;
  changed();
}

Vec3 Transform::localEuler() const { return toEuler(localRotation_); }
void Transform::setLocalEuler(Vec3 degrees) { setLocalRotation(fromEuler(degrees)); }

Vec3 Transform::position() const { return Vec3(toWorld()[3]); }
void Transform::setPosition(Vec3 position) {
  setLocalPosition(parent_ ? parent_->pointToLocal(position) : position);
}

Quat Transform::rotation() const {
  // Built from the local rotations rather than read from the matrix, which has the scales mixed
  // in. Each level first mirrors what came from below by its own scale, then turns it.
  Quat result = localRotation_;
  for (const Transform* t = parent_; t; t = t->parent_) {
    result = t->localRotation_ * mirrored(result, t->localScale_);
  }
  return result;
}

void Transform::setRotation(Quat rotation) {
  if (parent_) {
    // The reverse of rotation(). Mirroring twice changes nothing, and the signs of the multiplied
    // scales stand for those of all levels above, so one call is enough.
    rotation = mirrored(glm::inverse(parent_->rotation()) * rotation, parent_->worldScale());
  }
  setLocalRotation(glm::normalize(rotation));
}

Vec3 Transform::euler() const { return toEuler(rotation()); }
void Transform::setEuler(Vec3 degrees) { setRotation(fromEuler(degrees)); }

Vec3 Transform::worldScale() const {
  Vec3 result = localScale_;
  for (const Transform* t = parent_; t; t = t->parent_) result *= t->localScale_;
  return result;
}

void Transform::placeInWorld(const Mat4& matrix, Quat rotation) {
  Mat4 local = matrix;
  if (parent_) {
    // In a flattened space nothing can keep its world placement; it keeps the local one.
    if (parent_->isFlat()) return;
    local = parent_->toLocal() * matrix;
  }
  // Has to come first, as the scale below is measured against the new localRotation_.
  setRotation(rotation);
  // Freed of its rotation, the local matrix has the scale on its diagonal. Skew, which an unevenly
  // scaled and turned parent can cause, lies beside the diagonal and is dropped.
  const glm::mat3 scale = glm::mat3_cast(glm::inverse(localRotation_)) * glm::mat3(local);
  setLocalScale({scale[0][0], scale[1][1], scale[2][2]});
  setLocalPosition(Vec3(local[3]));
}

Vec3 Transform::right() const { return rotation() * kRight; }
Vec3 Transform::up() const { return rotation() * kUp; }
Vec3 Transform::forward() const { return rotation() * kForward; }

void Transform::move(Vec3 by, bool alongWorld) {
  // Along its own axes the step is turned but not scaled.
  setPosition(position() + (alongWorld ? by : rotation() * by));
}

void Transform::rotate(Vec3 degrees) {
  // The new turn stands on the right, which makes it one about the axes as they are turned
  // already.
  setLocalRotation(glm::normalize(localRotation_ * fromEuler(degrees)));
}

void Transform::rotateAround(Vec3 point, Vec3 axis, float degrees) {
  const Quat turn = fromAxis(degrees, axis);
  // Half a turn about the y axis around (1, 0, 0) takes (3, 0, 0) to (-1, 0, 0), as the offset (2,
  // 0, 0) becomes (-2, 0, 0).
  setPosition(point + turn * (position() - point));
  setRotation(turn * rotation());
}

void Transform::lookAt(Vec3 target, Vec3 up) {
  const Vec3 direction = target - position();
  if (direction != Vec3(0)) setRotation(lookRotation(direction, up));
}

const Mat4& Transform::toWorld() const {
  if (!moved_) return toWorld_;
  const glm::mat3 turn = glm::mat3_cast(localRotation_);
  if (parent_) {
    // The product of both matrices, without the parts that are always 0 and 1.
    const Mat4& above = parent_->toWorld();
    auto direction = [&](Vec3 v) { return above[0] * v.x + above[1] * v.y + above[2] * v.z; };
    // Below an unturned parent at (10, 0, 0) with scale 2, a local position of (1, 0, 0) becomes 2
    // * 1 + 10 = 12 along x.
    for (int i = 0; i < 3; ++i) toWorld_[i] = direction(turn[i] * localScale_[i]);
    toWorld_[3] = direction(localPosition_) + above[3];
  } else {
    toWorld_ = transformMatrix(localPosition_, localRotation_, localScale_);
  }
  // The parent was brought up to date above, so nothing fresh is ever below something stale.
  // changed() relies on that.
  moved_ = false;
  ++version_;
  return toWorld_;
}

uint32_t Transform::version() const {
  // The number grows when the matrix is computed, so a pending change is worked in first. Several
  // changes between two looks count as one.
  toWorld();
  return version_;
}

bool Transform::isFlat() const {
  const Vec3 scale = worldScale();
  return scale.x == 0 || scale.y == 0 || scale.z == 0;
}

Mat4 Transform::toLocal() const {
  if (!isFlat()) return glm::affineInverse(toWorld());
  // Along an axis without size, every point reads 0.
  Vec3 shrink;
  // A scale of (2, 0, 1) gives (0.5, 0, 1). A matrix with such a scale has no inverse, hence the
  // way back level by level.
  for (int i = 0; i < 3; ++i) shrink[i] = localScale_[i] != 0 ? 1 / localScale_[i] : 0;
  const Mat4 own = glm::scale(Mat4(1), shrink) * glm::mat4_cast(glm::inverse(localRotation_)) *
                   glm::translate(Mat4(1), -localPosition_);
  return parent_ ? own * parent_->toLocal() : own;
}

Vec3 Transform::pointToWorld(Vec3 point) const { return transformPoint(toWorld(), point); }
Vec3 Transform::pointToLocal(Vec3 point) const { return transformPoint(toLocal(), point); }
Vec3 Transform::vectorToWorld(Vec3 vector) const { return transformVector(toWorld(), vector); }
Vec3 Transform::vectorToLocal(Vec3 vector) const { return transformVector(toLocal(), vector); }

RectTransform& Transform::makeRect() {
  if (!std::exchange(isRect_, true)) {
    setClass(classOf<RectTransform>());
    setLocalPosition(localPosition_);
    asRect().follow();
  }
  return asRect();
}

// --- Description ---

void Transform::describe(Class<Transform>& c) {
  c.name("Transform").base<Component>();
  c.property<&Transform::parent>();
  c.property<&Transform::childCount>();
  c.property<&Transform::siblingIndex, &Transform::setSiblingIndex>();
  c.property<[](Transform& self) { return &self.root(); }>("root");
  // A pointer to a function carries no default arguments, so those of the header are repeated here
  // and have to be kept equal.
  c.method<&Transform::setParent>().defaults({true});
  c.method<&Transform::child>();
  c.method<[](const Transform& self, const std::string& path) { return self.find(path); }>("find");
  c.method<&Transform::isBelow>();

  c.property<&Transform::localPosition, &Transform::setLocalPosition>();
  c.property<&Transform::localRotation, &Transform::setLocalRotation>();
  c.property<&Transform::localEuler, &Transform::setLocalEuler>();
  c.property<&Transform::localScale, &Transform::setLocalScale>();
  c.property<&Transform::position, &Transform::setPosition>();
  c.property<&Transform::rotation, &Transform::setRotation>();
  c.property<&Transform::euler, &Transform::setEuler>();
  c.property<&Transform::worldScale>();
  c.property<&Transform::right>();
  c.property<&Transform::up>();
  c.property<&Transform::forward>();
  c.method<&Transform::move>().defaults({false});
  c.methods<&Transform::rotate, &Transform::rotateAround>();
  c.method<&Transform::lookAt>().defaults({kUp});
  c.methods<&Transform::pointToWorld, &Transform::pointToLocal, &Transform::vectorToWorld,
            &Transform::vectorToLocal>();
}

}  // namespace engine
