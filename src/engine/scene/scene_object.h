// The things of a scene: named, in a tree, made of components.
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace engine {

class Scene;

// Which branches a search enters. A disabled component is found either way.
enum class Search { ActiveOnly, InactiveToo };

class SceneObject final : public Object {
 public:
  static void describe(Class<SceneObject>& c);

  // A new active object in the active scene, or below a parent, on whose layer it then is.
  static SceneObject* create(const std::string& name = "", Transform* parent = nullptr,
                             const std::vector<const ClassInfo*>& components = {});
  // An empty template: a tree outside all scenes. No hooks run in it, nobody finds it. Its parts
  // are created below it and changed like those of any other object. Destroy it when it is done
  // with.
  static Ref<SceneObject> createTemplate(const std::string& name);

  Transform& transform() const { return *transform_; }

  // Its own flag, and the one that counts: active together with all above it.
  bool activeSelf() const { return activeSelf_; }
  bool isActive() const { return active_; }
  void setActive(bool active);

  int layer() const { return layer_; }
  void setLayer(int layer);  // 0..31; others are refused with an error line

  // None for a template.
  Scene* scene() const;
  bool isTemplate() const { return !scene(); }
  // From now on it stays when scenes go, as long as it is a root. Below a parent it lives as long
  // as that parent.
  void surviveSceneChanges();

  // --- Components, in the order in which they were added ---
  template <class T>
  T* add() {
    return static_cast<T*>(add(classOf<T>()));
  }
  Component* add(const ClassInfo& kind);  // after those it needs
  template <class T>
  T* get() const {
    return cast<T>(get(classOf<T>()));
  }
  Component* get(const ClassInfo& kind) const;
  template <class T>
  T* getOrAdd() {
    T* found = get<T>();
    return found ? found : add<T>();
  }
  template <class T>
  std::vector<T*> getAll() const {
    return as<T>(getAll(classOf<T>()));
  }
  std::vector<Component*> getAll(const ClassInfo& kind) const;
  const std::vector<Ref<Component>>& components() const { return components_; }

  // --- Searches ---
  // Depth first, parents before children, itself included.
  template <class T>
  T* getBelow(Search search = Search::ActiveOnly) const {
    return cast<T>(getBelow(classOf<T>(), search));
  }
  Component* getBelow(const ClassInfo& kind, Search search = Search::ActiveOnly) const;
  template <class T>
  std::vector<T*> getAllBelow(Search search = Search::ActiveOnly) const {
    return as<T>(getAllBelow(classOf<T>(), search));
  }
  std::vector<Component*> getAllBelow(const ClassInfo& kind,
                                      Search search = Search::ActiveOnly) const;
  // Into a list that the caller keeps, for searches that come in every frame.
  void getAllBelow(const ClassInfo& kind, std::vector<Component*>& found,
                   Search search = Search::ActiveOnly) const;
  // Upwards from itself; from its parent with `withSelf` false.
  template <class T>
  T* getAbove(Search search = Search::ActiveOnly, bool withSelf = true) const {
    return cast<T>(getAbove(classOf<T>(), search, withSelf));
  }
  Component* getAbove(const ClassInfo& kind, Search search = Search::ActiveOnly,
                      bool withSelf = true) const;

  // Calls the method of that name on every component that has it; the text goes to those that take
  // one. Answers how many there were.
  int message(std::string_view method, const std::string* text = nullptr);

 private:
  friend class Component;
  friend class LifeCycle;
  friend class Scene;
  friend class Transform;
  friend class TreeCopy;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  SceneObject();
  void onDestroy() override;

  template <class T>
  static std::vector<T*> as(const std::vector<Component*>& components) {
    std::vector<T*> result;
    result.reserve(components.size());
    for (Component* component : components) result.push_back(cast<T>(component));
    return result;
  }
  void addNeeded(const ClassInfo& kind);
  Component* construct(const ClassInfo& kind);

  Transform* transform_;
  std::vector<Ref<Component>> components_;
  Scene* scene_ = nullptr;  // of roots
  int layer_ = 0;
  bool activeSelf_ = true;
  bool active_ = false;
  bool survivesScenes_ = false;
};

// The scene object itself, or the one that a component belongs to; none for anything else.
SceneObject* sceneObjectOf(Object* object);

// The 32 layers have names; an unknown one gives -1.
int layerNumber(std::string_view name);
const std::string& layerName(int layer);
int nameLayer(int layer, std::string name);  // answers the layer

// --- Finding in the loaded scenes ---

// A path from a root ("Main/Offset"), or a plain name at any depth, roots first. Active ones only.
SceneObject* findObject(std::string_view path);
template <class T>
T* findComponent(Search search = Search::ActiveOnly) {
  auto found = findComponents(classOf<T>(), search);
  return found.empty() ? nullptr : cast<T>(found.front());
}
std::vector<Component*> findComponents(const ClassInfo& kind, Search search = Search::ActiveOnly);

// Calls the method on the first active object of that name, at the start of the next frame, in the
// order of posting. Any thread may call it. Nobody there, or nobody with that method: an error
// line.
void message(std::string objectName, std::string method, std::string text = "");

// --- Destroying ---

// Marks a scene object (with all below it), a component or an asset: it is gone when the frame
// ends. Until then it exists, is found and runs, but is not drawn. Ignores none.
void destroy(Object* object);
// Marked, or destroyed already.
bool isDoomed(const Object* object);
// What this frame has marked so far.
const std::vector<Ref<Object>>& doomedObjects();

// --- Copying ---

// Copies an object tree, a component's object, or an asset. Stored fields are copied deep,
// references inside the tree point into the copy, assets stay shared. The name gets "(Clone)". The
// copy of an active tree runs its "created" and "enabled" hooks inside the call.
SceneObject* copy(const SceneObject* source);
SceneObject* copy(const SceneObject* source, Transform* parent);  // local placement kept
SceneObject* copy(const SceneObject* source, Vec3 position, Quat rotation,
                  Transform* parent = nullptr);  // placed in the world
// Of a component: its fellow in the copy of its object.
Ref<Object> copyObject(const Object* source);
// Makes a stored tree outside all scenes out of an object; none of its hooks run, nobody finds it.
Ref<SceneObject> makeTemplate(const SceneObject* source);

}  // namespace engine
