/*
 * Makes scene objects and their components, and describes both to scripts. An object is born with
 * a transform as its first component, then placed, then given the others. `add` brings in what a
 * class needs, `construct` makes the component, and LifeCycle is told of it only when the object
 * is active. A new component is told its object through the static Component::newOwner_, which has
 * to be set right before each making. The names of the layers are one table for the whole program.
 */
#include "engine/scene/scene_object.h"

#include <array>

#include "engine/base/log.h"
#include "engine/object/asset.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene.h"

namespace engine {

SceneObject::SceneObject() {
  Component::newOwner_ = this;
  auto transform = make<RectTransform>();
  // A shortcut only; the list of components holds the reference.
  transform_ = transform;
  components_.emplace_back(transform);
}

SceneObject* SceneObject::create(const std::string& name, Transform* parent,
                                 const std::vector<const ClassInfo*>& components) {
  Ref<SceneObject> made = make<SceneObject>();
  made->setName(name);
  if (parent) made->layer_ = parent->object().layer();
  // Placed and refreshed before the components come, so each is added to an object that already
  // has its parent, scene and layer, and add() can see whether it is active.
  made->transform_->moveTo(parent, parent ? nullptr : &Scene::active());
  LifeCycle::refresh(*made);
  if (parent) parent->childrenChanged();
  for (const ClassInfo* kind : components) made->add(*kind);
  return made;
}

Ref<SceneObject> SceneObject::createTemplate(const std::string& name) {
  // Put below no parent and into no scene, so scene() gives none, and it isn't refreshed, so
  // `active_` stays false.
  Ref<SceneObject> made = make<SceneObject>();
  made->setName(name);
  return made;
}

void SceneObject::setActive(bool active) {
  // Setting the same value again ends here, without a refresh and without telling the parent.
  if (activeSelf_ == active) return;
  activeSelf_ = active;
  LifeCycle::refresh(*this);
  // The parent is asked for after the refresh, so it is the one that the object has by then.
  if (Transform* parent = transform_->parent()) parent->childrenChanged();
}

void SceneObject::setLayer(int layer) {
  // The layer is an index into the 32 names, so a value outside would make layerName() throw
  // later. Objects below keep their own layers.
  if (layer < 0 || layer > 31) {
    log::error("there is no layer " + std::to_string(layer), this);
    return;
  }
  layer_ = layer;
}

// Only the root knows its scene, so this climbs the tree each time.
Scene* SceneObject::scene() const { return transform_->root().object().scene_; }

void SceneObject::surviveSceneChanges() {
  survivesScenes_ = true;
  // Below a parent there is no scene of its own, so only the flag is kept for now. A root moves at
  // once.
  if (scene_) Scene::survivors().add(*this);
}

void SceneObject::onDestroy() { LifeCycle::end(*this); }

// --- Components ---

Component* SceneObject::add(const ClassInfo& kind) {
  // The object has its one transform from the start, so asking for a rect changes or answers that
  // one and never adds a second.
  if (kind.isA(classOf<RectTransform>())) return &transform_->makeRect();
  // Tested before anything is added, so a refused class leaves the object as it was.
  if (!kind.isA(classOf<Component>()) || !kind.canMake()) {
    throw std::invalid_argument(std::string(kind.fullName()) + " can't be added to an object");
  }
  // First, so that the constructor and the hooks of the new component find what it needs.
  addNeeded(kind);
  Component* made = construct(kind);
  // In an inactive object or a template the component is only made; LifeCycle isn't told of it
  // here.
  if (active_) {
    LifeCycle::create(*made);
    LifeCycle::refresh(*made);
  }
  return made;
}

void SceneObject::addNeeded(const ClassInfo& kind) {
  // Goes up to the top of the class first, so what a base class needs is there before what the
  // class itself needs.
  if (kind.base()) addNeeded(*kind.base());
  for (const ClassInfo* needed : kind.requiredComponents()) {
    // A component of a derived class fills the need too, since get() asks isA. Through add() the
    // needed class brings its own needs along.
    if (!get(*needed)) add(*needed);
  }
}

Component* SceneObject::construct(const ClassInfo& kind) {
  if (LifeCycle::isDying(*this)) throw MissingObject("\"" + name() + "\" has been destroyed");
  // Copies would have such a component twice.
  static const SceneObject* owner = nullptr;
  // `owner` is the object whose component is being constructed. A constructor may still make
  // another object with components: each level remembers the outer owner, and the destructor of
  // Making puts it back, also when a constructor throws.
  if (owner == this) throw std::logic_error("a constructor can't add another component");
  struct Making {
    const SceneObject* outer;
    ~Making() { owner = outer; }
  } making{std::exchange(owner, this)};
  // Set again for each component, as adding the needed ones or making another object has left a
  // different owner there.
  Component::newOwner_ = this;
  Ref<Object> made = kind.make();
  auto* component = static_cast<Component*>(made.get());
  // Listed only after its constructor is through, so get() doesn't find it from in there.
  components_.emplace_back(component);
  return component;
}

// A method that destroys its own object may still look for components: there are none.
Component* SceneObject::get(const ClassInfo& kind) const {
  for (Component* component : components_) {
    if (component && component->isA(kind)) return component;
  }
  return nullptr;
}

std::vector<Component*> SceneObject::getAll(const ClassInfo& kind) const {
  // A list of its own, so the caller may add components while walking it.
  std::vector<Component*> found;
  for (Component* component : components_) {
    if (component && component->isA(kind)) found.push_back(component);
  }
  return found;
}

SceneObject* sceneObjectOf(Object* object) {
  if (auto* component = cast<Component>(object)) return &component->object();
  return cast<SceneObject>(object);
}

// --- Layers ---

namespace {

std::array<std::string, 32>& layerNames() {
  // The other 28 names are empty. Made at first use, so other statics may name layers while they
  // are initialised.
  static std::array<std::string, 32> names = {"Default", "TransparentFX", "Ignore Raycast", "UI"};
  return names;
}

}  // namespace

int layerNumber(std::string_view name) {
  auto& names = layerNames();
  auto found = std::find(names.begin(), names.end(), name);
  // "UI" gives 3. An empty name is refused, as it would match the first layer without a name, 4 at
  // the start. Of equal names the lowest number wins.
  return name.empty() || found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

// at() throws std::out_of_range outside 0..31. A negative number becomes a huge index and throws
// too.
const std::string& layerName(int layer) { return layerNames().at(layer); }
int nameLayer(int layer, std::string name) {
  layerNames().at(layer) = std::move(name);
  return layer;
}

// --- Description ---

namespace {

// A class that a script names; a misspelt one is none.
using Kind = const ClassInfo*;
const ClassInfo& existing(Kind kind) {
  if (!kind) throw WrongValue("there is no such class");
  return *kind;
}

// What a script may destroy. Others end in ways of their own: a routine is stopped, a tween killed.
Object* destroyable(Object* object) {
  // None passes without an error line. Anything refused is logged and becomes none, which
  // destroy() ignores.
  if (!object || sceneObjectOf(object) || cast<Asset>(object)) return object;
  log::error(object->toText() + " can't be destroyed");
  return nullptr;
}

Search searchOf(bool inactiveToo) { return inactiveToo ? Search::InactiveToo : Search::ActiveOnly; }

// Scripts get references, not bare pointers.
std::vector<Ref<Component>> references(const std::vector<Component*>& components) {
  return {components.begin(), components.end()};
}

}  // namespace

void SceneObject::describe(Class<SceneObject>& c) {
  c.name("SceneObject").base<Object>();
  c.property<[](const SceneObject& self) { return self.transform_; }>("transform");
  c.property<&SceneObject::activeSelf, &SceneObject::setActive>();
  c.property<&SceneObject::isActive>();
  c.property<&SceneObject::layer, &SceneObject::setLayer>();
  c.property<&SceneObject::scene>();
  c.methods<&SceneObject::setActive, &SceneObject::surviveSceneChanges>();
  // Classes go through existing() here and below, so a misspelt one throws before it is
  // dereferenced.
  c.method<[](SceneObject& self, Kind kind) { return self.add(existing(kind)); }>("add");
  c.method<[](SceneObject& self, Kind kind) { return self.get(existing(kind)); }>("get");
  c.method<[](SceneObject& self, Kind kind) { return references(self.getAll(existing(kind))); }>(
      "getAll");
  c.method<[](SceneObject& self, Kind kind, bool inactiveToo) {
     return self.getBelow(existing(kind), searchOf(inactiveToo));
   }>("getBelow")
      .defaults({false});
  c.method<[](SceneObject& self, Kind kind, bool inactiveToo) {
     return references(self.getAllBelow(existing(kind), searchOf(inactiveToo)));
   }>("getAllBelow")
      .defaults({false});
  c.method<[](SceneObject& self, Kind kind, bool inactiveToo, bool withSelf) {
     return self.getAbove(existing(kind), searchOf(inactiveToo), withSelf);
   }>("getAbove")
      .defaults({false, true});
  c.method<[](SceneObject& self, const std::string& method, const std::string& text) {
     return self.message(method, &text);
   }>("message")
      .defaults({""});

  c.function<[](const std::string& name, Transform* parent) {
     return SceneObject::create(name, parent);
   }>("create")
      .defaults({"", nullptr});
  c.function<[](const std::string& path) { return findObject(path); }>("find");
  c.function<[](Kind kind, bool inactiveToo) {
     return references(findComponents(existing(kind), searchOf(inactiveToo)));
   }>("findComponents")
      .defaults({false});
  c.function<[](Object* object) { destroy(destroyable(object)); }>("destroy");
  c.function<[](Object* object) { destroyNow(destroyable(object)); }>("destroyNow");
  // The overloads of "copy" differ in their number of arguments: one, two, and three or four, as
  // only the last has a default. Another default could make two of them fit the same call.
  c.function<[](Object* object) { return copyObject(object); }>("copy");
  c.function<[](SceneObject* object, Transform* parent) { return copy(object, parent); }>("copy");
  c.function<[](SceneObject* object, Vec3 position, Quat rotation, Transform* parent) {
     return copy(object, position, rotation, parent);
   }>("copy")
      .defaults({nullptr});
}

}  // namespace engine
