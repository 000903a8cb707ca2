// Worlds whose hooks change them at random: whatever happens, every component hears its hooks in
// order, and nothing that has gone is left in the tree.
#include "engine/base/random.h"
#include "engine/scene/scene_fixture.h"

namespace engine {
namespace {

// Keeps its own account of which hooks it has heard and checks each new one against it. Every hook
// then makes a random change, which may set off more hooks, even on this same component, before
// the first returns.
class Restless : public Component {
 public:
  static void describe(Class<Restless>& c) { c.name("Test.Restless").base<Component>(); }

  void onCreated() override {
    hear("created", !created_ && !gone_, [&] { created_ = true; });
  }
  void onEnabled() override {
    hear("enabled", created_ && !enabled_, [&] { enabled_ = true; });
  }
  void onStarted() override {
    hear("started", enabled_ && !started_, [&] { started_ = true; });
  }
  void onUpdate() override { hear("update", enabled_ && started_); }
  void onDisabled() override {
    hear("disabled", enabled_, [&] { enabled_ = false; });
  }
  void onDestroyed() override {
    EXPECT_FALSE(destroyed());
    hear("destroyed", created_ && !enabled_, [&] { created_ = false, gone_ = true; });
  }
  void onParentChanged() override { hear("parent changed", created_); }
  void onChildrenChanged() override { hear("children changed", created_); }

  static inline std::function<void()> change;

 private:
  void hear(
      const char* hook, bool isDue, const std::function<void()>& note = [] {}) {
    EXPECT_TRUE(isDue && !gone_) << hook;
    // The state must be noted before the change, because hooks set off by the change are checked
    // against it.
    note();
    change();
  }
  bool created_ = false, enabled_ = false, started_ = false, gone_ = false;
};

class RandomWorld : public SceneTest, public testing::WithParamInterface<int> {
 protected:
  SceneObject* any() {
    return objects_.empty() ? nullptr : objects_[random_.rangeInt(0, std::ssize(objects_))].get();
  }
  Transform* anyParent() {
    SceneObject* object = any();
    return object && random_.rangeInt(0, 3) ? &object->transform() : nullptr;
  }

  // The count is lowered before the change is made. Hooks inside the change call this again and
  // draw on the same count, so with 8 the nesting ends after eight changes.
  void change() {
    if (changes_ == 0) return;
    --changes_;
    SceneObject* object = any();
    if (!object) return add(SceneObject::create("new"));
    try {
      changeOne(*object);
    } catch (const MissingObject&) {  // it is on its way out
    }
  }

  void changeOne(SceneObject& object) {
    Transform* parent = anyParent();
    auto* component = object.get<Restless>();
    switch (random_.rangeInt(0, 11)) {
      case 0:
        return destroyNow(&object);
      case 1:
        return destroy(&object);
      case 2:
        return destroyNow(component);
      case 3:
        if (component) component->setEnabled(!component->enabled());
        return;
      case 4:
      case 5:
        return object.setActive(!object.activeSelf());
      case 6:
      case 7:
        // Moving an object below its own descendant would close a loop in the tree.
        if (!parent || !parent->isBelow(&object.transform())) object.transform().setParent(parent);
        return;
      case 8:
        return object.transform().setSiblingIndex(random_.rangeInt(0, 4));
      case 9:
        // Counts all components, transforms included, so that copies of copies do not grow without
        // end.
        if (object.getAllBelow<Component>(Search::InactiveToo).size() < 12) {
          add(copy(&object, parent));
        }
        return;
      default:
        return add(SceneObject::create("new", parent));
    }
  }

  void add(Ref<SceneObject> object) {
    if (!object || objects_.size() > 60) return destroy(object);
    // Listed before the component is added, so hooks set off by adding it can already pick this
    // object. With more than 60 in the list, a newcomer is destroyed instead.
    objects_.push_back(object);
    object->add<Restless>();
  }

  // `isActive` tells whether everything above is active. An object is active if that holds and it
  // is switched on itself; a component must be enabled as well. Parent and child must also point
  // at each other.
  void check(const SceneObject& object, bool isActive) {
    EXPECT_FALSE(object.destroyed());
    isActive = isActive && object.activeSelf();
    EXPECT_EQ(object.isActive(), isActive);
    for (Component* component : object.components()) {
      ASSERT_TRUE(component);
      EXPECT_EQ(component->isActive(), isActive && component->enabled());
    }
    for (int i = 0; i < object.transform().childCount(); ++i) {
      Transform* child = object.transform().child(i);
      EXPECT_EQ(child->parent(), &object.transform());
      check(child->object(), isActive);
    }
  }

  Random random_{static_cast<uint64_t>(GetParam())};
  std::vector<Ref<SceneObject>> objects_;
  int changes_ = 0;
};

TEST_P(RandomWorld, KeepsItsOrder) {
  Restless::change = [this] { change(); };
  for (int i = 0; i < 200; ++i) {
    changes_ = 8;
    change();
    frame();
    // Objects that went during the frame leave the list here, so it does not fill up with empty
    // references.
    std::erase_if(objects_, [](auto& object) { return !object; });
    for (SceneObject* root : Scene::allRoots()) check(*root, true);
    if (HasFailure()) return;
  }
  changes_ = 0;
}

// Seeds 1 to 20, each a world of 200 frames. The seed is the test's parameter, so a failure names
// the one to run again.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomWorld, testing::Range(1, 21));

}  // namespace
}  // namespace engine
