/*
 * Finds components and objects by walking trees depth first, parents before children. One walk,
 * anyBelow, serves the searches downwards; each passes it a function that answers true to stop. A
 * search for active ones tests its starting object in full with isEntered, and from there on the
 * own flag of each child is enough. The searches without a starting object begin at
 * Scene::allRoots(), so they don't enter templates or scenes that are still loading.
 */
#include "engine/scene/scene.h"

namespace engine {

namespace {

// Of a template, the own flags count.
bool isEntered(const SceneObject& object, Search search) {
  // In a scene an object whose parent is off isn't entered, even with its own flag on. The climb
  // to the root in isTemplate() comes last, when the cheaper tests haven't decided.
  return search == Search::InactiveToo || object.isActive() ||
         (object.activeSelf() && object.isTemplate());
}

// Calls `found` for each object from this one down, parents first, until it answers true.
template <class Found>
bool anyBelow(const SceneObject& object, Search search, const Found& found) {
  // The starting object isn't tested here: callers check it first.
  if (found(object)) return true;
  const Transform& transform = object.transform();
  for (int i = 0; i < transform.childCount(); ++i) {
    const SceneObject& child = transform.child(i)->object();
    // All above has been entered already, so the own flag decides. An inactive child cuts off
    // everything below it.
    if (search == Search::ActiveOnly && !child.activeSelf()) continue;
    if (anyBelow(child, search, found)) return true;
  }
  return false;
}

void addAll(const SceneObject& object, const ClassInfo& kind, Search search,
            std::vector<Component*>& result) {
  if (!isEntered(object, search)) return;
  // Always answers false, so the walk goes through the whole tree. It appends, which lets
  // findComponents gather several trees in one list.
  anyBelow(object, search, [&](const SceneObject& entered) {
    for (Component* component : entered.components()) {
      if (component && component->isA(kind)) result.push_back(component);
    }
    return false;
  });
}

}  // namespace

Component* SceneObject::getBelow(const ClassInfo& kind, Search search) const {
  Component* result = nullptr;
  if (isEntered(*this, search)) {
    // The assignment is meant: its value, the pointer found or none, tells the walk whether to
    // stop.
    anyBelow(*this, search, [&](const SceneObject& object) { return result = object.get(kind); });
  }
  return result;
}

std::vector<Component*> SceneObject::getAllBelow(const ClassInfo& kind, Search search) const {
  std::vector<Component*> result;
  addAll(*this, kind, search, result);
  return result;
}

void SceneObject::getAllBelow(const ClassInfo& kind, std::vector<Component*>& found,
                              Search search) const {
  // Clearing keeps the memory of the list, so a search repeated in every frame seldom allocates.
  found.clear();
  addAll(*this, kind, search, found);
}

Component* SceneObject::getAbove(const ClassInfo& kind, Search search, bool withSelf) const {
  for (const Transform* t = withSelf ? transform_ : transform_->parent(); t; t = t->parent()) {
    // An inactive object is passed over but doesn't end the climb: from an inactive child the
    // component of its active parent is still found.
    if (!isEntered(t->object(), search)) continue;
    if (Component* found = t->object().get(kind)) return found;
  }
  return nullptr;
}

// --- In the loaded scenes ---

namespace {

// The active object at the end of a path that begins with this one's own name.
SceneObject* findAlong(SceneObject& object, std::string_view path) {
  // "Main/Offset" gives "Main". Without a slash, find() gives npos and the name is the whole path.
  const std::string_view name = path.substr(0, path.find('/'));
  if (!object.isActive() || object.name() != name) return nullptr;
  if (name == path) return &object;
  for (int i = 0; i < object.transform().childCount(); ++i) {
    SceneObject& child = object.transform().child(i)->object();
    // "Main" has 4 letters, so the rest begins at 5, after the slash: "Offset". When a child of
    // the right name lacks the rest, its next sibling is tried.
    if (SceneObject* found = findAlong(child, path.substr(name.size() + 1))) return found;
  }
  return nullptr;
}

}  // namespace

SceneObject* findObject(std::string_view path) {
  const std::vector<SceneObject*> roots = Scene::allRoots();
  for (SceneObject* root : roots) {
    if (SceneObject* found = findAlong(*root, path)) return found;
  }
  // A path has to begin at a root, so there is nothing more to try.
  if (path.find('/') != path.npos) return nullptr;

  // A plain name, at any depth.
  for (SceneObject* root : roots) {
    if (!root->isActive()) continue;
    SceneObject* result = nullptr;
    anyBelow(*root, Search::ActiveOnly, [&](const SceneObject& object) {
      // The walk hands out const objects; the way over the transform gives one that can be
      // changed.
      if (object.name() == path) result = &object.transform().object();
      return result != nullptr;
    });
    if (result) return result;
  }
  return nullptr;
}

std::vector<Component*> findComponents(const ClassInfo& kind, Search search) {
  std::vector<Component*> result;
  // Root after root into the same list, so results follow the order of the scenes.
  for (SceneObject* root : Scene::allRoots()) addAll(*root, kind, search, result);
  return result;
}

}  // namespace engine
