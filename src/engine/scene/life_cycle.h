// The life of components, driven by the frame.
#pragma once

#include "engine/base/event.h"
#include "engine/scene/component.h"

namespace engine {

// Every step calls the hooks in the order in which the components were created. A hook may add,
// remove, show, hide and destroy whatever it likes. What one throws is logged, and the others go
// on.
class LifeCycle {
 public:
  // --- The steps of a frame, each in its phase ---
  // Device: tells scenes and pools the game time, and delivers what `message` (scene_object.h) was
  // given.
  static void beginFrame(double time);
  static void changeScenes();  // Device, loads: scenes that have arrived or are to go
  static void start();         // Start: "started" of those that are active for the first time
  static void fixedStep();
  static void update();
  static void lateUpdate();
  static void destroyDoomed();  // Destroy: what `destroy` has marked; then frees the memory

  // --- The application ---
  // Focus and pause are told only on a real change.
  static void focus(bool focused);
  static void pause(bool paused);
  static void quit();
  // The end of everything: the scenes, then the objects that survive scene changes.
  static void destroyAll();

  // The game time that this frame began with.
  static double time() { return time_; }

  // From the first of an object's last hooks on.
  static bool isDying(const Object& object) { return object.dying_; }

  // --- For work that lasts as long as a component's object is active, such as routines ---
  // From now on `stopped` is told, once, when the component's object becomes inactive or the
  // component is destroyed (not when it is merely disabled), before its own hooks hear of it.
  static void watch(Component& component);
  static inline auto& stopped = *new Event<Component&>;  // never freed: the program may end first

  // Told before new components start: by then, layouts give them their places.
  static inline auto& starting = *new Event<>;

 private:
  friend class Component;
  friend class RectTransform;
  friend class Scene;
  friend class SceneObject;
  friend class Transform;
  friend class TreeCopy;

  class Batch;

  // Run the hooks that the flags ask for: after a change of an object's active flag, parent or
  // scene; of a component's enabled flag; and for a new component.
  static void refresh(SceneObject& object);
  static void refresh(Component& component);
  // For objects that become active together.
  static void show(std::span<SceneObject* const> objects);
  static void hide(SceneObject& object);
  static void create(Component& component);
  static void stop(Component& component);
  // "Disabled" and "destroyed", for an object with all below it or for one component. Then every
  // reference to them reads none.
  static void end(SceneObject& object);
  static void end(Component& component);
  static void markDying(SceneObject& object, std::vector<Ref<SceneObject>>& dying);
  static void tellDestroyed(Component& component);

  // Calls a hook that tells of a change in the tree.
  using Hook = void (Component::*)();
  static void tell(SceneObject& object, Hook hook);
  static void tellAllBelow(SceneObject& object, Hook hook);

  static inline double time_ = 0;
};

}  // namespace engine
