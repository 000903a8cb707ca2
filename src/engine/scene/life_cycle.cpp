#include "engine/scene/life_cycle.h"

#include <array>

#include "engine/base/log.h"
#include "engine/scene/hook_list.h"
#include "engine/scene/scene.h"

namespace engine {

using Hooks = Component::ComponentHooks;

namespace {

HookList waitingForStart, fixedSteps, updates, lateUpdates, applicationHooks;

void addFrameHooks(Component& component) {
  uint32_t hooks = component.classInfo().componentHooks();
  if (hooks & Hooks::FixedStep) fixedSteps.add(component);
  if (hooks & Hooks::Update) updates.add(component);
  if (hooks & Hooks::LateUpdate) lateUpdates.add(component);
}

std::vector<Ref<Object>> doomed;

}  // namespace

// The components that one change concerns. Their hooks may cause further changes, whose components
// lie on top of these and are gone when control comes back. The memory of those that are destroyed
// meanwhile stays until the frame ends.
class LifeCycle::Batch {
 public:
  Batch() : begin_(all().size()) {}
  ~Batch() { all().resize(begin_); }
  Batch(const Batch&) = delete;
  Batch& operator=(const Batch&) = delete;

  void add(Component& component) { all().push_back(&component); }

  template <class Call>
  void each(Call call) const {
    for (size_t i = begin_, end = all().size(); i < end; ++i) call(*all()[i]);
  }

  void tell(Hook hook) const {
    each([&](Component& component) {
      if (!component.dying_) guarded(component, [&] { (component.*hook)(); });
    });
  }

  // All that is about to become active, and the flags of its objects.
  void addShown(SceneObject& object) {
    object.active_ = true;
    for (Component* component : object.components_) add(*component);
    for (auto& child : object.transform_->children_) {
      SceneObject& below = child.transform->object();
      if (below.activeSelf_ && !below.dying_) addShown(below);
    }
  }

  void addHidden(SceneObject& object) {
    object.active_ = false;
    for (Component* component : object.components_) {
      if (component->active_ || component->watched_) add(*component);
    }
    for (auto& child : object.transform_->children_) {
      SceneObject& below = child.transform->object();
      // What is destroyed while it is being hidden still has hooks to run.
      if (below.active_ || below.dying_) addHidden(below);
    }
  }

  void addBelow(SceneObject& object, uint32_t hooks) {
    addWith(object, hooks);
    for (auto& child : object.transform_->children_) addBelow(child.transform->object(), hooks);
  }

  void addWith(SceneObject& object, uint32_t hooks) {
    for (Component* component : object.components_) {
      if (component && component->created_ && !component->dying_ &&
          (component->classInfo().componentHooks() & hooks)) {
        add(*component);
      }
    }
  }

 private:
  static std::vector<Component*>& all() {
    static std::vector<Component*> components;
    return components;
  }
  size_t begin_;
};

// --- Frame steps ---

// What "started" hooks and late updates make or show has its own in the same frame, in rounds:
// those of one round start together, so layouts settle once for all of them. What makes the next
// one without end goes on in the next frame.
constexpr int kMostRounds = 10;

void LifeCycle::start() {
  for (int round = 0; round < kMostRounds && !waitingForStart.empty(); ++round) {
    starting();
    waitingForStart.runNew([](Component& component) {
      waitingForStart.remove(component);
      component.started_ = true;
      addFrameHooks(component);
      guarded(component, [&] { component.onStarted(); });
    });
  }
}

void LifeCycle::fixedStep() {
  fixedSteps.run([](Component& c) { guarded(c, [&] { c.onFixedStep(); }); });
}
void LifeCycle::update() {
  updates.run([](Component& c) { guarded(c, [&] { c.onUpdate(); }); });
}
void LifeCycle::lateUpdate() {
  const auto call = [](Component& c) { guarded(c, [&] { c.onLateUpdate(); }); };
  start();  // what the frame has made is drawn in it
  lateUpdates.run(call);
  int rounds = 0;
  do {
    start();
  } while (lateUpdates.runNew(call) && ++rounds < kMostRounds);
}

void LifeCycle::focus(bool focused) {
  static bool before = true;
  if (std::exchange(before, focused) == focused) return;
  applicationHooks.run([&](Component& c) { guarded(c, [&] { c.onFocus(focused); }); });
}
void LifeCycle::pause(bool paused) {
  static bool before = false;
  if (std::exchange(before, paused) == paused) return;
  applicationHooks.run([&](Component& c) { guarded(c, [&] { c.onPause(paused); }); });
}
void LifeCycle::quit() {
  applicationHooks.run([](Component& c) { guarded(c, [&] { c.onQuit(); }); });
}

// --- Becoming active and inactive ---

void LifeCycle::refresh(SceneObject& object) {
  const Transform* parent = object.transform_->parent_;
  bool aboveIsActive =
      parent ? parent->object().active_ : object.scene_ && object.scene_->isLoaded_;
  bool active = aboveIsActive && object.activeSelf_ && !object.dying_;
  if (active == object.active_) return;
  if (active)
    show(std::array{&object});
  else
    hide(object);
}

void LifeCycle::show(std::span<SceneObject* const> objects) {
  Batch batch;
  for (SceneObject* object : objects) batch.addShown(*object);
  batch.each([](Component& component) { create(component); });
  batch.each([](Component& component) { refresh(component); });
}

void LifeCycle::hide(SceneObject& object) {
  Batch batch;
  batch.addHidden(object);
  batch.each([](Component& component) {
    if (!component.object_->active_) stop(component);
    refresh(component);
  });
}

void LifeCycle::create(Component& component) {
  if (component.dying_ || std::exchange(component.created_, true)) return;
  guarded(component, [&] { component.onCreated(); });
}

void LifeCycle::refresh(Component& component) {
  bool active =
      component.created_ && component.enabled_ && component.object_->active_ && !component.dying_;
  if (active == component.active_) return;
  component.active_ = active;
  uint32_t hooks = component.classInfo().componentHooks();
  uint32_t frameHooks = hooks & (Hooks::FixedStep | Hooks::Update | Hooks::LateUpdate);
  if (active) {
    if (hooks & Hooks::Application) applicationHooks.add(component);
    if (component.started_)
      addFrameHooks(component);
    else if (frameHooks || (hooks & Hooks::Started))
      waitingForStart.add(component);
    guarded(component, [&] { component.onEnabled(); });
  } else {
    if (hooks & Hooks::Application) applicationHooks.remove(component);
    if (!component.started_) waitingForStart.remove(component);
    if (frameHooks) {
      for (HookList* list : {&fixedSteps, &updates, &lateUpdates}) list->remove(component);
    }
    guarded(component, [&] { component.onDisabled(); });
  }
}

void LifeCycle::watch(Component& component) { component.watched_ = true; }

void LifeCycle::stop(Component& component) {
  if (!std::exchange(component.watched_, false)) return;
  guarded(component, [&] { stopped(component); });
}

// --- Destruction ---

void LifeCycle::markDying(SceneObject& object, std::vector<Ref<SceneObject>>& dying) {
  object.dying_ = true;
  for (auto& child : object.transform_->children_) {
    SceneObject& below = child.transform->object();
    if (!below.dying_) markDying(below, dying);  // others belong to an end that is under way
  }
  for (Component* component : object.components_) component->dying_ = true;
  dying.emplace_back(&object);
}

void LifeCycle::tellDestroyed(Component& component) {
  if (std::exchange(component.created_, false))
    guarded(component, [&] { component.onDestroyed(); });
  if (std::exchange(component.released_, true)) return;
  guarded(component, [&] { component.onReleased(); });
}

void LifeCycle::end(SceneObject& object) {
  std::vector<Ref<SceneObject>> dying;  // the deepest first: their memory is freed in this order
  markDying(object, dying);
  hide(object);
  for (SceneObject* each : dying) {
    for (Component* component : each->components_) tellDestroyed(*component);
  }

  // All of them leave the tree before those that stay hear of it.
  std::vector<Ref<Transform>> parents;
  for (SceneObject* dead : dying) {
    Transform& transform = *dead->transform_;
    for (auto& child : transform.children_) child.transform->parent_ = nullptr;
    transform.children_.clear();
    // Most go with their parent's list. The first one has its place still, and so has one that a
    // hook has moved away.
    Transform* parent = transform.parent_;
    if (!parent || !parent->object().dying_) {
      transform.moveTo(nullptr, nullptr);
      if (parent) parents.emplace_back(parent);
    }
    for (Object* component : dead->components_) component->retire();
    static_cast<Object*>(dead)->retire();
  }
  for (Transform* parent : parents) {
    if (parent) parent->childrenChanged();
  }
}

void LifeCycle::end(Component& component) {
  stop(component);
  refresh(component);
  tellDestroyed(component);
  static_cast<Object&>(component).retire();
}

void destroy(Object* object) {
  if (!object || object->destroyed() || std::exchange(object->doomed_, true)) return;
  doomed.emplace_back(object);
}

bool isDoomed(const Object* object) {
  if (!object || object->destroyed() || object->doomed_) return true;
  if (doomed.empty()) return false;
  const SceneObject* owner = sceneObjectOf(const_cast<Object*>(object));
  for (auto* t = owner ? &owner->transform() : nullptr; t; t = t->parent()) {
    if (t->object().doomed_) return true;
  }
  return false;
}

const std::vector<Ref<Object>>& doomedObjects() { return doomed; }

void LifeCycle::destroyDoomed() {
  // A hook may mark further objects: they go now, too.
  for (size_t i = 0; i < doomed.size(); ++i) destroyNow(Ref<Object>(doomed[i]));
  doomed.clear();
  freeDestroyed();
}

// --- Changes in the tree ---

void LifeCycle::tell(SceneObject& object, Hook hook) {
  Batch batch;
  batch.addWith(object, Hooks::Shape);
  batch.tell(hook);
}

void LifeCycle::tellAllBelow(SceneObject& object, Hook hook) {
  Batch batch;
  batch.addBelow(object, Hooks::Shape);
  batch.tell(hook);
}

}  // namespace engine
