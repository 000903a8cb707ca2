// Where a scene object is, and where it stands in the tree.
#pragma once

#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/vectors.h"
#include "engine/scene/component.h"

namespace engine {

class RectTransform;
class Scene;

class Transform : public Component {
 public:
  static void describe(Class<Transform>& c);

  // --- The tree ---
  Transform* parent() const { return parent_; }
  // Into the place of last child; none makes it a root. The world placement stays, or with
  // `keepWorld` false the local one.
  void setParent(Transform* parent, bool keepWorld = true);
  int childCount() const { return static_cast<int>(children_.size()); }
  Transform* child(int index) const;  // throws for a wrong index
  int siblingIndex() const;           // among the roots of its scene when it has no parent
  void setSiblingIndex(int index);
  // Below this one by "a/b/c", inactive ones too; "" is itself; none when missing.
  Transform* find(std::string_view path) const;
  Transform& root();
  bool isBelow(const Transform* other) const;  // or the same

  // --- Placement, below the parent and in the world ---
  Vec3 localPosition() const { return localPosition_; }
  void setLocalPosition(Vec3 position);
  Quat localRotation() const { return localRotation_; }
  void setLocalRotation(Quat rotation);
  Vec3 localEuler() const;  // degrees, 0..360
  void setLocalEuler(Vec3 degrees);
  Vec3 localScale() const { return localScale_; }
  void setLocalScale(Vec3 scale);
  Vec3 position() const;
  void setPosition(Vec3 position);
  Quat rotation() const;
  void setRotation(Quat rotation);
  Vec3 euler() const;
  void setEuler(Vec3 degrees);
  Vec3 worldScale() const;  // the product of the local scales

  Vec3 right() const;
  Vec3 up() const;
  Vec3 forward() const;
  void move(Vec3 by, bool alongWorld = false);
  void rotate(Vec3 degrees);  // about its own axes
  void rotateAround(Vec3 point, Vec3 axis, float degrees);
  void lookAt(Vec3 target, Vec3 up = kUp);

  const Mat4& toWorld() const;
  Mat4 toLocal() const;
  Vec3 pointToWorld(Vec3 point) const;
  Vec3 pointToLocal(Vec3 point) const;
  Vec3 vectorToWorld(Vec3 vector) const;  // with scale, without position
  Vec3 vectorToLocal(Vec3 vector) const;

  // Told when an object has got, lost or reordered children.
  static inline void (*orderChanged)(Transform& parent) = nullptr;

  // Grows with every change of the world placement; for those who keep something derived from it.
  uint32_t version() const;
  // Grows whenever any transform has moved since somebody looked at it.
  static inline uint32_t moves = 0;

  // Itself as a rectangle, none for a plain transform.
  RectTransform* rect();
  const RectTransform* rect() const;
  // Turns a plain transform into a rectangle; references, name, parent and children stay.
  RectTransform& makeRect();

 private:
  friend class LifeCycle;
  friend class RectTransform;
  friend class Scene;
  friend class SceneObject;
  friend class TreeCopy;
  Transform() = default;
  void onDestroy() override;

  // A parent or scene owns what is below it.
  struct Child {
    Ref<SceneObject> object;
    Transform* transform;
  };
  std::vector<Child>* siblings() const;  // none for the root of a template
  void moveTo(Transform* parent, Scene* scene);
  void placeInWorld(const Mat4& matrix, Quat rotation);
  bool isFlat() const;  // without size along some axis of the world
  void changed();       // its world placement, and that of all below
  void childrenChanged();
  // Only for rectangles.
  RectTransform& asRect();
  const RectTransform& asRect() const;

  Transform* parent_ = nullptr;
  std::vector<Child> children_;
  mutable size_t place_ = 0;  // among its siblings, when it was asked for last
  Vec3 localPosition_{0};     // of a rectangle: follows its anchored position
  Quat localRotation_{1, 0, 0, 0};
  Vec3 localScale_{1};
  bool isRect_ = false;
  mutable bool moved_ = true;  // toWorld_ is out of date, and so are those of all below
  mutable uint32_t version_ = 0;
  mutable Mat4 toWorld_{1};
};

// Every transform is made as one of these; until `makeRect` it passes for a plain Transform.
class RectTransform final : public Transform {
 public:
  static void describe(Class<RectTransform>& c);

  // The part of the parent's rectangle that the corners follow, 0..1. Changing anchors or pivot
  // keeps the anchored position and the size delta.
  Vec2 anchorMin() const { return anchorMin_; }
  void setAnchorMin(Vec2 anchor);
  Vec2 anchorMax() const { return anchorMax_; }
  void setAnchorMax(Vec2 anchor);
  Vec2 pivot() const { return pivot_; }
  void setPivot(Vec2 pivot);
  // The pivot, seen from its place between the anchors.
  Vec2 anchoredPosition() const { return anchoredPosition_; }
  void setAnchoredPosition(Vec2 position);
  Vec3 anchoredPosition3D() const;
  void setAnchoredPosition3D(Vec3 position);
  // By how much it is larger than the part between the anchors.
  Vec2 sizeDelta() const { return sizeDelta_; }
  void setSizeDelta(Vec2 delta);
  Vec2 offsetMin() const;
  void setOffsetMin(Vec2 offset);
  Vec2 offsetMax() const;
  void setOffsetMax(Vec2 offset);

  Vec2 size() const { return size_; }
  void setSize(int axis, float size);  // keeps the anchors
  void setSize(Vec2 size);
  Rect rectangle() const;  // in its own space, around the pivot
  // Bottom left, top left, top right, bottom right.
  void worldCorners(Vec3 corners[4]) const;
  void localCorners(Vec3 corners[4]) const;

 private:
  friend class Transform;
  friend class TreeCopy;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  RectTransform();

  Vec2 anchorPoint() const;   // where the anchored position counts from, in the parent's space
  Vec2 anchoredSize() const;  // of the parent's part between the anchors
  void follow();              // brings size and local position up to date with parent and fields
  void childrenFollow();

  Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f};
  Vec2 anchoredPosition_{0}, sizeDelta_{100}, size_{0};
};

inline RectTransform* Transform::rect() { return isRect_ ? &asRect() : nullptr; }
inline const RectTransform* Transform::rect() const { return isRect_ ? &asRect() : nullptr; }
inline RectTransform& Transform::asRect() { return static_cast<RectTransform&>(*this); }
inline const RectTransform& Transform::asRect() const {
  return static_cast<const RectTransform&>(*this);
}

}  // namespace engine
