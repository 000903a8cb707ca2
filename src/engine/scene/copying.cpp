#include "engine/object/asset.h"
#include "engine/scene/copy_plan.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene.h"

namespace engine {

// A copy of a scene object with all below it, outside of all scenes until it is placed.
class TreeCopy {
 public:
  explicit TreeCopy(const SceneObject& source) : root_(build(source, nullptr)) {
    // Now that all of it exists, references can point to it.
    for (uint32_t i = 0; i < parts_.size(); ++i) parts_[i].source->placeInCopy_ = i;
    for (const Part& part : parts_) {
      if (part.copyFields) {
        CopyPlan::of(part.source->classInfo()).copy(part.copy, part.source, fellow_);
      }
    }
  }

  SceneObject& root() const { return *root_; }

  // The copy of a part of the source, the object itself when it is no part of it.
  Object* fellowOf(Object* object) const {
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
    SceneObject* made = root_;
    Transform* parent = made->transform().parent();
    LifeCycle::refresh(*made);
    if (parent) parent->childrenChanged();
    return made;
  }

 private:
  struct Part {
    const Object* source;
    Object* copy;
    bool copyFields;
  };

  Ref<SceneObject> build(const SceneObject& source, Transform* parent) {
    Ref<SceneObject> made = make<SceneObject>();
    made->setName(source.name());
    made->layer_ = source.layer_;
    made->activeSelf_ = source.activeSelf_;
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
      copy->enabled_ = component->enabled_;
      parts_.push_back({component, copy, true});
    }
    for (auto& child : from.children_) build(child.transform->object(), &to);
    return made;
  }

  static void copyRect(RectTransform& to, const RectTransform& from) {
    to.anchorMin_ = from.anchorMin_;
    to.anchorMax_ = from.anchorMax_;
    to.pivot_ = from.pivot_;
    to.anchoredPosition_ = from.anchoredPosition_;
    to.sizeDelta_ = from.sizeDelta_;
    to.size_ = from.size_;
    to.localPosition_ = from.localPosition_;
  }

  std::vector<Part> parts_;
  CopyPlan::Fellow fellow_ = [this](Object* object) { return fellowOf(object); };
  Ref<SceneObject> root_;
};

namespace {

const SceneObject& present(const SceneObject* source) {
  if (!source || source->destroyed()) throw MissingObject("there is no object to copy");
  return *source;
}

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
  copy.root().transform().setPosition(position);
  copy.root().transform().setRotation(rotation);
  return copy.awake();
}

Ref<SceneObject> makeTemplate(const SceneObject* source) {
  return &TreeCopy(present(source)).root();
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
  return copy(cast<SceneObject>(object));
}

}  // namespace engine
