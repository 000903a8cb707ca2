// A part of a scene object that gives it a behaviour, a look or a shape.
#pragma once

#include "engine/object/description.h"

namespace engine {

class SceneObject;
class Transform;

class Component : public Object {
 public:
  static void describe(Class<Component>& c);

  // The object it belongs to, from before its constructor's end until its destruction.
  SceneObject& object() const { return *object_; }
  Transform& transform() const;

  // A component is called by its object's name.
  const std::string& name() const override;
  void setName(const std::string& name) override;

  bool enabled() const { return enabled_; }
  void setEnabled(bool enabled);
  // Enabled, on an object that is active together with all above it.
  bool isActive() const { return active_; }
  // Parts of a template start again in each use of a copy (renewal.h), others don't.
  bool hasStarted() const { return started_; }

  // Life-cycle hooks. Override what is needed, publicly; only overridden ones are ever called. What
  // one throws is logged, and the others go on.
  //
  // Created and enabled run inside the call that adds the component to an active object, copies an
  // active template or first activates the object: all "created" of the subtree, then all
  // "enabled". Started runs once, before the first update of a component that is active.
  virtual void onCreated() {}
  virtual void onEnabled() {}
  virtual void onStarted() {}
  virtual void onFixedStep() {}  // every 0.02 s of game time
  virtual void onUpdate() {}
  virtual void onLateUpdate() {}
  virtual void onDisabled() {}
  // Only for components that were created. All of the dying subtree still exists.
  virtual void onDestroyed() {}
  // The last one, also of a component that was never created: gives back what it has asked for.
  virtual void onReleased() {}
  virtual void onParentChanged() {}  // the object or one above it has another parent
  // A child came, went, moved among its siblings, or was shown or hidden.
  virtual void onChildrenChanged() {}
  virtual void onSizeChanged() {}  // of the object's rectangle
  virtual void onFocus(bool) {}
  virtual void onPause(bool) {}
  virtual void onQuit() {}

  // Which hooks a class overrides, as bits.
  struct ComponentHooks {
    enum : uint32_t {
      Started = 1,
      FixedStep = 2,
      Update = 4,
      LateUpdate = 8,
      Application = 16,  // focus, pause, quit
      Shape = 32,        // parent, children, size
    };
    template <class T>
    static constexpr uint32_t of() {
      using Plain = void (Component::*)();
      using Flag = void (Component::*)(bool);
      uint32_t hooks = 0;
      if (!std::is_same_v<decltype(&T::onStarted), Plain>) hooks |= Started;
      if (!std::is_same_v<decltype(&T::onFixedStep), Plain>) hooks |= FixedStep;
      if (!std::is_same_v<decltype(&T::onUpdate), Plain>) hooks |= Update;
      if (!std::is_same_v<decltype(&T::onLateUpdate), Plain>) hooks |= LateUpdate;
      if (!std::is_same_v<decltype(&T::onFocus), Flag> ||
          !std::is_same_v<decltype(&T::onPause), Flag> ||
          !std::is_same_v<decltype(&T::onQuit), Plain>) {
        hooks |= Application;
      }
      if (!std::is_same_v<decltype(&T::onParentChanged), Plain> ||
          !std::is_same_v<decltype(&T::onChildrenChanged), Plain> ||
          !std::is_same_v<decltype(&T::onSizeChanged), Plain>) {
        hooks |= Shape;
      }
      return hooks;
    }
  };

 protected:
  Component();

 private:
  friend class SceneObject;
  friend class LifeCycle;
  friend class TreeCopy;
  void onDestroy() override;

  // Whose component is being made.
  static SceneObject* newOwner_;

  SceneObject* object_;
  bool enabled_ = true;
  bool active_ = false;  // "enabled" has run, "disabled" not since
  bool created_ = false;
  bool started_ = false;
  bool released_ = false;
  bool watched_ = false;  // see LifeCycle::watch
};

}  // namespace engine
