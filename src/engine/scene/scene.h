// Scenes: named sets of objects that come and go together.
#pragma once

#include "engine/object/operation.h"
#include "engine/scene/scene_object.h"

namespace engine {

class Scene final : public Object {
 public:
  static void describe(Class<Scene>& c);

  // The objects without parents, in their order.
  std::vector<SceneObject*> roots() const;
  // While it loads, its objects run no hooks and nobody finds them.
  bool isLoaded() const { return isLoaded_; }
  // Seconds of game time since it was loaded.
  float age() const;

  // Takes an object with all below it out of its place and into this scene. A template becomes a
  // living object, without being copied.
  void add(SceneObject& object);

  // New objects go to the active scene. There always is one.
  static Scene& active();
  // False when no loaded scene has that name.
  static bool makeActive(const std::string& name);
  // By the name it was loaded with ("Res/Levels/Hall"), or the last part of it, which is its own
  // name. None when it isn't loaded.
  static Scene* find(const std::string& name);

  // The roots of all loaded scenes, and those that survive scene changes.
  static std::vector<SceneObject*> allRoots();

  // Loads a scene beside the others, or in place of all and as the active one. Done in a later
  // frame; failed when nobody knows the name, or when its source fails.
  static Ref<Operation> load(const std::string& name, bool inPlaceOfAll = false);
  static Ref<Operation> unload(const std::string& name);

  // --- Where scenes come from ---
  // Fills an empty scene, at once or over frames, and then finishes the operation.
  using Source = std::function<void(Ref<Scene> scene, Ref<Operation> filled)>;
  static void define(const std::string& name, Source source);
  static void undefine(const std::string& name);

 private:
  friend class LifeCycle;
  friend class SceneObject;
  friend class Transform;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  Scene() = default;

  struct Change;  // a load or unload that is under way
  struct All;
  static All& all();

  // Where roots live that stay when scenes go.
  static Scene& survivors();
  void open();
  void close();

  std::vector<Transform::Child> roots_;
  std::string loadedAs_;
  double loadedAt_ = 0;
  bool isLoaded_ = false;
};

}  // namespace engine
