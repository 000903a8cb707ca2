// One instance of a class, made when somebody first asks for it.
#pragma once

#include "core/logger.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// A plain object; it stays for good. Any thread may be the first.
template <class T>
class Singleton {
 public:
  static T* Instance() {
    static const Ref<T>& instance = *new Ref<T>(make<T>());
    return instance;
  }
};

// A component. One that a scene brings along becomes the instance, the first of several.
template <class T>
class SingletonBehaviour : public Component {
 public:
  // Without one in the scenes, makes an object for it that survives scene changes.
  static T* Instance() {
    if (!instance) instance = findComponent<T>();
    if (!instance) {
      std::string name(classOf<T>().fullName());
      SceneObject* host = SceneObject::create(name);
      host->surviveSceneChanges();
      instance = host->add<T>();
      if (!instance) {
        D::LogError("An instance of " + name + " is needed in the scene, but there is none.");
      }
    }
    return instance;
  }

  // Derived classes run it first in their own.
  void onCreated() override {
    if (!instance) instance = static_cast<T*>(this);
  }
  // Where derived classes let go of what they hold.
  virtual void UnInit() {}

 private:
  static inline Ref<T> instance;
};

}  // namespace kvrn
