/*
 * Copies scene objects, components and assets, and refills earlier copies. TreeCopy works in two
 * passes: build makes the whole tree and pairs source parts with their copies in parts_, then
 * copyFields lets CopyPlan copy the described fields, so that references within the source become
 * references within the copy. For a used copy, reuse does the pairing on the tree that is there. A
 * new copy is named and placed before awake runs its hooks, which therefore find it complete.
 */
#include "engine/object/asset.h"
#include "engine/scene/copy_plan.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/renewal.h"
#include "engine/scene/scene.h"

namespace engine {

// A copy of a scene object with all below it, outside of all scenes until it is placed.
class TreeCopy {
 public:
  explicit TreeCopy(const SceneObject& source) : root_(build(source, nullptr)) {
    copyFields(&CopyPlan::copy);
  }
  // One that exists already is filled again.
  TreeCopy(const SceneObject& source, SceneObject& used)
      : root_(&used), isWhole_(reuse(source, used)) {
    // Without a fellow for every part, references would lead from the copy back into the source,
    // so an incomplete match gets no fields.
    if (isWhole_) copyFields(&CopyPlan::restore);
  }

  SceneObject& root() const { return *root_; }
  bool isWhole() const { return isWhole_; }

  // The copy of a part of the source, the object itself when it is no part of it.
  Object* fellowOf(Object* object) const {
    // The number may be left over from another copy, so it counts only if the part at that place
    // has this very object as its source. An outside object that still carries 2 finds another
    // source in parts_[2] and is returned itself. The object must not be null.
    const uint32_t i = object->placeInCopy_;
    return i < parts_.size() && parts_[i].source == object ? parts_[i].copy : object;
  }

  // Puts it below the parent, or among the roots of the active scene.
  void place(Transform* parent) {
    Transform& transform = root_->transform();
    transform.moveTo(parent, parent ? nullptr : &Scene::active());
    if (transform.rect()) transform.rect()->follow();
  }
  // Its hooks run. Should one of them destroy it, the caller still finds its memory.
  SceneObject* awake() {
    // Taken out of root_ before the hooks run, since references to a destroyed object read none.
    SceneObject* made = root_;
    Transform* parent = made->transform().parent();
    LifeCycle::refresh(*made);
    if (parent) parent->childrenChanged();
    return made;
  }
  void tellRenewed() {
    std::vector<Object*> parts;
    for (const Part& part : parts_) {
      auto* object = cast<SceneObject>(part.copy);
      if (!object) continue;
      parts.push_back(object);
      for (const auto& component : object->components()) {
        if (component) parts.push_back(component);
      }
    }
    renewed(parts);
  }

 private:
  struct Part {
    const Object* source;
    Object* copy;
    bool hasFields;  // beside those that are set while it is built
  };

  void copyFields(void (CopyPlan::*copy)(void*, const void*, const CopyPlan::Fellow&) const) {
    // Now that all of it exists, references can point to it.
    for (uint32_t i = 0; i < parts_.size(); ++i) parts_[i].source->placeInCopy_ = i;
    for (const Part& part : parts_) {
      if (!part.hasFields) continue;
      (CopyPlan::of(part.source->classInfo()).*copy)(part.copy, part.source, fellow_);
    }
  }

  Ref<SceneObject> build(const SceneObject& source, Transform* parent) {
    Ref<SceneObject> made = make<SceneObject>();
    made->setName(source.name());
    made->layer_ = source.layer_;
    made->activeSelf_ = source.activeSelf_;
    // Parts go in depth first: an object with one further component and a child gives 0 for
    // itself, 1 for its transform, 2 for the component and 3 for the child.
    parts_.push_back({&source, made, false});

    Transform& from = *source.transform_;
    Transform& to = *made->transform_;
    parts_.push_back({&from, &to, false});
    to.localPosition_ = from.localPosition_;
    to.localRotation_ = from.localRotation_;
    to.localScale_ = from.localScale_;
    if (from.isRect_) copyRect(to.makeRect(), from.asRect());
    if (parent) to.moveTo(parent, nullptr);

    made->components_.reserve(source.components_.size());
    to.children_.reserve(from.children_.size());
    for (size_t i = 1; i < source.components_.size(); ++i) {
      const Component* component = source.components_[i];
      Component* copy = made->construct(component->classInfo());
      // Set directly, not with setEnabled: hooks have to wait for awake.
      copy->enabled_ = component->enabled_;
      parts_.push_back({component, copy, true});
    }
    for (auto& child : from.children_) build(child.transform->object(), &to);
    return made;
  }

  // Finds the parts of an earlier copy again, and puts them where they were. What has been added to
  // it comes after them.
  bool reuse(const SceneObject& source, SceneObject& used) {
    used.setLayer(source.layer_);
    const Transform& from = *source.transform_;
    Transform& to = *used.transform_;
    // Somebody may have given it a rectangle.
    if (!from.isRect_ && std::exchange(to.isRect_, false)) {
      // Components are paired by exact class below, so a transform that kept the rectangle's class
      // would find no fellow.
      to.setClass(classOf<Transform>());
      copyRect(to.asRect(), from.asRect());
      // What has been added may need one: then the copy can't be mended.
      for (size_t i = 0; i < used.components_.size(); ++i) {
        if (used.components_[i]) used.addNeeded(used.components_[i]->classInfo());
      }
    }
    parts_.push_back({&source, &used, false});
    auto next = used.components_.begin();
    for (const Component* component : source.components_) {
      const auto isFellow = [&](const Ref<Component>& other) {
        return other && !other->doomed_ && &other->classInfo() == &component->classInfo();
      };
      // The search only moves forward, so no component is paired twice and the order has to agree.
      // For a source with A, B, a copy with A, X, B matches and X is left over; with B, A it
      // fails, as no B follows A.
      next = std::find_if(next, used.components_.end(), isFellow);
      if (next == used.components_.end()) return false;
      Component& fellow = **next++;
      fellow.setEnabled(component->enabled_);
      // Lets its "started" hook run again after it next becomes active.
      fellow.started_ = false;
      parts_.push_back({component, &fellow, component != source.transform_});
    }

    to.setLocalPosition(from.localPosition_);
    to.setLocalRotation(from.localRotation_);
    to.setLocalScale(from.localScale_);
    if (const RectTransform* rect = from.rect()) {
      to.asRect().setAnchorMin(rect->anchorMin_);
      to.asRect().setAnchorMax(rect->anchorMax_);
      to.asRect().setPivot(rect->pivot_);
      to.asRect().setAnchoredPosition(rect->anchoredPosition_);
      to.asRect().setSizeDelta(rect->sizeDelta_);
    }

    // Fellows already found fill the places before i, so the search starts there. With A, B in the
    // source and X, A, B in the copy, A is found at 1 and moved to 0, then B at 2 is moved to 1,
    // which leaves X last.
    for (int i = 0; i < from.childCount(); ++i) {
      const SceneObject& child = from.child(i)->object();
      int found = i;
      const auto isFellow = [&](const SceneObject& other) {
        return !other.doomed_ && other.name() == child.name();
      };
      while (found < to.childCount() && !isFellow(to.child(found)->object())) ++found;
      if (found == to.childCount()) return false;
      SceneObject& fellow = to.child(found)->object();
      fellow.transform().setSiblingIndex(i);
      fellow.setActive(child.activeSelf_);
      if (!reuse(child, fellow)) return false;
    }
    return true;
  }

  // Writes the fields, including the derived size and position, without the setters, so that no
  // follow runs and no size hook is called.
  static void copyRect(RectTransform& to, const RectTransform& from) {
    to.anchorMin_ = from.anchorMin_;
    to.anchorMax_ = from.anchorMax_;
    to.pivot_ = from.pivot_;
    to.anchoredPosition_ = from.anchoredPosition_;
    to.sizeDelta_ = from.sizeDelta_;
    to.size_ = from.size_;
    to.localPosition_ = from.localPosition_;
  }

  // Has to be declared before root_ and isWhole_: their initialisers run build and reuse, which
  // already add parts.
  std::vector<Part> parts_;  // in the same order, whoever has made them
  CopyPlan::Fellow fellow_ = [this](Object* object) { return fellowOf(object); };
  Ref<SceneObject> root_;
  bool isWhole_ = true;
};

namespace {

const SceneObject& present(const SceneObject* source) {
  if (!source || source->destroyed()) throw MissingObject("there is no object to copy");
  return *source;
}

// A copy of "Coin(Clone)" becomes "Coin(Clone)(Clone)", but renewing starts from the source's
// name, so it doesn't grow with each use.
std::string cloneName(const Object& source) { return source.name() + "(Clone)"; }

Ref<Object> copyAlone(const Object& source) {
  Ref<Object> made = source.classInfo().make();
  made->setName(cloneName(source));
  CopyPlan::of(source.classInfo()).copy(made, &source, [](Object* object) { return object; });
  return made;
}

}  // namespace

SceneObject* copy(const SceneObject* source) { return copy(source, nullptr); }

SceneObject* copy(const SceneObject* source, Transform* parent) {
  TreeCopy copy(present(source));
  copy.root().setName(cloneName(*source));
  copy.place(parent);
  return copy.awake();
}

SceneObject* copy(const SceneObject* source, Vec3 position, Quat rotation, Transform* parent) {
  TreeCopy copy(present(source));
  copy.root().setName(cloneName(*source));
  copy.place(parent);
  // World values, so they are set once the parent is known, and before the hooks can look at them.
  copy.root().transform().setPosition(position);
  copy.root().transform().setRotation(rotation);
  return copy.awake();
}

Ref<SceneObject> makeTemplate(const SceneObject* source) {
  // It is neither placed nor awakened, so it keeps the source's name and runs no hooks. The
  // temporary TreeCopy holds the object until the returned reference does.
  return &TreeCopy(present(source)).root();
}

// False if a part has no fellow or the object has been destroyed. The name, and whatever reuse had
// reached by then, are changed even so. The root's own active flag and its parent stay as they
// are.
bool renew(SceneObject& used, const SceneObject& source) {
  TreeCopy copy(source, used);
  used.setName(cloneName(source));
  if (copy.isWhole()) copy.tellRenewed();
  return copy.isWhole() && !used.destroyed();
}

Ref<Object> copyObject(const Object* source) {
  auto* object = const_cast<Object*>(source);
  if (auto* component = cast<Component>(object)) {
    TreeCopy copy(component->object());
    copy.root().setName(cloneName(component->object()));
    copy.place(nullptr);
    const Ref<Object> fellow = copy.fellowOf(component);  // its hooks may copy the source again
    copy.awake();
    return fellow;
  }
  if (auto* asset = cast<Asset>(object)) {
    Ref<Object> made = copyAlone(*asset);
    auto* copy = static_cast<Asset*>(made.get());
    copy->copyFrom(*asset);
    copy->onLoaded();
    return made;
  }
  // Anything else that isn't a scene object arrives as null and makes present throw.
  return copy(cast<SceneObject>(object));
}

}  // namespace engine
