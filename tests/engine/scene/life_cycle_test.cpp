/*
 * Creates, hides, moves and destroys scene objects and compares the hooks their components hear,
 * in order, with lists of texts. Components write to the log that `heard` points to, and the
 * fixture makes that the record of the running test. Recorder can also run `act` inside a chosen
 * hook, so a test can change the tree while the engine is walking through it. Creating, enabling
 * and disabling are heard at once, whereas starting and updates need `frame()`. Tests call
 * `record.take()` to drop what their setup wrote before they look at the step that matters.
 */
#include "engine/scene/scene_fixture.h"

namespace engine {
namespace {

// Set by the constructor of the fixture. Hooks use it without a check, so no component may come to
// life before that.
EventLog* heard = nullptr;

// Notes its hooks as "created NAME" and does what the test asks for in one of them.
class Recorder : public Component {
 public:
  static void describe(Class<Recorder>& c) {
    c.name("Test.Recorder").base<Component>();
    c.field<&Recorder::hook>();
    c.field<&Recorder::other>();
    c.method<&Recorder::hear>();
    c.method<&Recorder::ring>();
  }
  void onCreated() override { note("created"); }
  void onEnabled() override { note("enabled"); }
  void onStarted() override { note("started"); }
  void onUpdate() override { note("update"); }
  void onDisabled() override { note("disabled"); }
  void onDestroyed() override { note("destroyed"); }
  void onFocus(bool focused) override { note(focused ? "focus" : "no focus"); }
  void hear(const std::string& text) { note("hear " + text + " on"); }
  void ring() { note("ring"); }

  // Shared by all recorders and kept from one test to the next, so a test that sets `hook` sets
  // this too.
  static inline std::function<void(Recorder&)> act;
  // Compared with the whole text of a note, such as "update"; left empty, it matches none. As a
  // described field it is carried from a template to its copies.
  std::string hook;  // in which `act` runs
  Ref<SceneObject> other;

 private:
  void note(const std::string& what) {
    // The text is written before `act` runs, so whatever `act` sets off is listed after the hook
    // that caused it.
    heard->add(what + " " + name());
    if (what == hook) act(*this);
  }
};

class LifeCycleTest : public SceneTest {
 protected:
  LifeCycleTest() { heard = &record; }

  using Texts = std::vector<std::string>;
  // With no parent, or an active one, "created" and "enabled" are on record when this returns.
  SceneObject* recorder(const std::string& name, SceneObject* parent = nullptr) {
    return SceneObject::create(name, parent ? &parent->transform() : nullptr,
                               {&classOf<Recorder>()});
  }
  // P with a child C, as a template.
  Ref<SceneObject> family() {
    Ref<SceneObject> p = SceneObject::createTemplate("P");
    p->add<Recorder>();
    SceneObject::create("C", &p->transform())->add<Recorder>();
    return p;
  }
};

TEST_F(LifeCycleTest, CopyRunsItsHooksInOrder) {
  auto source = family();
  frame();
  // A template hears nothing, not even in a frame.
  EXPECT_EQ(record.take(), Texts());

  SceneObject* p = copy(source);
  // Renaming after the copy shows when hooks ran: the first four texts still have "P(Clone)", so
  // they were written inside `copy`. The whole family is created before any of it is enabled.
  p->setName("P");
  EXPECT_EQ(record.take(),
            (Texts{"created P(Clone)", "created C", "enabled P(Clone)", "enabled C"}));
  frame();
  EXPECT_EQ(record.take(), (Texts{"started P", "started C", "update P", "update C"}));
  // `destroy` only marks the object. The next frame still updates it; at its end the parent is
  // disabled first but destroyed last.
  destroy(p);
  frame();
  EXPECT_EQ(record.take(), (Texts{"update P", "update C", "disabled P", "disabled C", "destroyed C",
                                  "destroyed P"}));
  destroyNow(source);
}

TEST_F(LifeCycleTest, StartedWaitsForTheFirstShowing) {
  SceneObject* window = recorder("W");
  // Hidden before its first frame, W has been enabled but not started.
  window->setActive(false);
  frame();
  EXPECT_EQ(record.take(), (Texts{"created W", "enabled W", "disabled W"}));
  window->setActive(true);
  // The object is active now, but its component is off when the frame comes, so "started" still
  // has to wait.
  window->get<Recorder>()->setEnabled(false);
  frame();
  EXPECT_EQ(record.take(), (Texts{"enabled W", "disabled W"}));
  window->get<Recorder>()->setEnabled(true);
  frame();
  // Once started, hiding and showing brings "disabled" and "enabled" but no second "started".
  window->setActive(false);
  window->setActive(true);
  frame();
  EXPECT_EQ(record.take(),
            (Texts{"enabled W", "started W", "update W", "disabled W", "enabled W", "update W"}));
}

TEST_F(LifeCycleTest, WhatAFrameMakesHasItsLateUpdateBeforeItIsDrawn) {
  struct List : Component {
    static void describe(Class<List>& c) { c.name("Test.List").base<Component>(); }
    void onStarted() override { heard->add("started " + name()); }
    void onLateUpdate() override {
      heard->add("late update " + name());
      // Emptying `fill` before the call makes it run once, and keeps the function alive in `call`
      // while it runs.
      if (auto call = std::exchange(fill, nullptr)) call();
    }
    std::function<void()> fill;
  };
  // Rows from a pool may be older than the list that shows them.
  SceneObject* idle = SceneObject::create("idle");
  idle->add<List>();
  // Inactive before any frame, so it has not been started although it is the oldest list.
  idle->setActive(false);
  Ref<List> list;
  recorder("A")->get<Recorder>()->hook = "update";
  Recorder::act = [&](Recorder& a) {
    // Without this, each later update of A would make another list.
    a.hook.clear();
    list = SceneObject::create("list")->add<List>();
    list->fill = [&] {
      SceneObject::create("row")->add<List>();
      idle->setActive(true);
    };
  };
  frame();
  // The list made during an update is started and gets its late update in the same frame, and so
  // do the row and the idle one it brings in. Those two start in order of creation: idle, then
  // row.
  EXPECT_EQ(record.take(), (Texts{"created A", "enabled A", "started A", "update A", "started list",
                                  "late update list", "started idle", "started row",
                                  "late update idle", "late update row"}));
  // Now idle has been started before. It comes back after its place in the order has passed, so
  // its late update follows that of the row instead of being lost.
  idle->setActive(false);
  list->fill = [&] { idle->setActive(true); };
  frame();
  EXPECT_EQ(record.take(),
            (Texts{"update A", "late update list", "late update row", "late update idle"}));
}

TEST_F(LifeCycleTest, AFrameEndsThoughEachHookMakesTheNext) {
  // Static, because the methods of a local struct cannot use ordinary locals of the function
  // around it.
  static std::string maker;
  static int made;
  struct Chain : Component {
    static void describe(Class<Chain>& c) { c.name("Test.Chain").base<Component>(); }
    void onStarted() override { act("started"); }
    void onLateUpdate() override { act("late update"); }
    void act(const std::string& hook) {
      // Only the hook under test counts and creates. The limit of 1000 ends the chain even if the
      // frame does not; the test wants the frame to stop it below 200.
      if (hook == maker && ++made < 1000) SceneObject::create()->add<Chain>();
    }
  };
  for (const char* hook : {"started", "late update"}) {
    maker = hook;
    made = 0;
    SceneObject::create()->add<Chain>();
    frame();
    EXPECT_LT(made, 200) << hook;
    LifeCycle::destroyAll();
  }
}

TEST_F(LifeCycleTest, NeverActiveMeansNoHooks) {
  SceneObject* hidden = SceneObject::create("hidden");
  hidden->setActive(false);
  // Active itself but below a hidden parent, the child is never created in the sense of the hooks,
  // so it is not told of its destruction either.
  recorder("child", hidden);
  destroyNow(hidden);
  EXPECT_EQ(record.take(), Texts());
}

TEST_F(LifeCycleTest, ReleasedIsToldToEverybodyOnce) {
  struct Borrower : Component {
    static void describe(Class<Borrower>& c) { c.name("Test.Borrower").base<Component>(); }
    void onDestroyed() override { heard->add("destroyed " + name()); }
    void onReleased() override {
      heard->add("released " + name());
      destroyNow(&object());
    }
  };
  SceneObject* seen = SceneObject::create("seen");
  SceneObject* hidden = SceneObject::create("hidden", &seen->transform());
  hidden->setActive(false);
  hidden->add<Borrower>();
  // Destroys only the component. Its `onReleased` then destroys the object and with it the child.
  // The hidden borrower was never created, so it hears "released" without "destroyed", and its own
  // `destroyNow` on an object already going repeats nothing.
  destroyNow(seen->add<Borrower>());
  EXPECT_EQ(record.take(), (Texts{"destroyed seen", "released seen", "released hidden"}));
}

TEST_F(LifeCycleTest, DestroyedObjectIsUsableUntilTheFrameEnds) {
  Ref<SceneObject> object = SceneObject::create("card");
  Ref<Transform> transform = &object->transform();
  // The id has to stay the same after the object is gone, or entries keyed by it could not be
  // removed.
  std::map<ObjectId, int> count{{object.id(), 1}};
  destroy(object);
  EXPECT_TRUE(object);
  EXPECT_TRUE(isDoomed(transform));
  EXPECT_EQ(findObject("card"), object);
  frame();
  EXPECT_FALSE(object);
  EXPECT_FALSE(transform);
  EXPECT_THROW(object->name(), MissingObject);
  EXPECT_EQ(count.erase(object.id()), 1u);
}

TEST_F(LifeCycleTest, AMethodMayFinishAfterDestroyingItsObject) {
  SceneObject* object = recorder("R");
  SceneObject* child = recorder("child", object);
  object->get<Recorder>()->hook = "update";
  // Runs inside `onUpdate` of the component being destroyed, so `self` and its object must last
  // until the hook returns. They still answer, but searches find nothing, copying throws, and the
  // changes below set off no hooks.
  Recorder::act = [&](Recorder& self) {
    destroyNow(object);
    EXPECT_EQ(self.object().get<Recorder>(), nullptr);
    EXPECT_EQ(self.object().getBelow<Recorder>(Search::InactiveToo), nullptr);
    EXPECT_THROW(copy(object), MissingObject);
    self.transform().makeRect().setSize({1, 2});
    self.setEnabled(false);
    self.object().setActive(false);
    self.object().setActive(true);
    child->setActive(true);
    destroy(object);
  };
  frame();
  EXPECT_EQ(record.take().back(), "destroyed R");
  frame();
  EXPECT_EQ(record.take(), Texts());
}

// Hooks change the tree while it changes.
TEST_F(LifeCycleTest, HooksMayHideDestroyAndAdd) {
  auto source = family();
  auto set = [&](const std::string& hook, std::function<void(Recorder&)> act) {
    record.take();
    // Set on the template's parent only: each copy of P acts, while C keeps an empty hook.
    source->get<Recorder>()->hook = hook;
    Recorder::act = std::move(act);
  };

  set("created", [](Recorder& p) { p.object().setActive(false); });
  Ref<SceneObject> p = copy(source);
  EXPECT_EQ(record.take(), (Texts{"created P(Clone)", "created C"}));
  destroyNow(p);
  EXPECT_EQ(record.take(), (Texts{"destroyed C", "destroyed P(Clone)"}));

  set("created", [](Recorder& p) { destroyNow(&p.transform().child(0)->object()); });
  destroyNow(copy(source));
  EXPECT_EQ(record.take(), (Texts{"created P(Clone)", "enabled P(Clone)", "disabled P(Clone)",
                                  "destroyed P(Clone)"}));

  set("created", [](Recorder& p) { destroyNow(&p.object()); });
  copy(source)->transform().setLocalScale(Vec3(2));  // in vain, but it may

  set("enabled", [&](Recorder& p) { recorder("new", &p.object()); });
  destroyNow(copy(source));
  EXPECT_EQ(record.take(),
            (Texts{"created P(Clone)", "created C", "enabled P(Clone)", "created new",
                   "enabled new", "enabled C", "disabled P(Clone)", "disabled C", "disabled new",
                   "destroyed C", "destroyed new", "destroyed P(Clone)"}));

  // What is being destroyed can be moved, but neither saved nor destroyed earlier. What is put
  // below it stays behind and goes when the frame ends.
  Ref<SceneObject> guest = recorder("guest");
  set("disabled", [&](Recorder& p) {
    // Kept in a variable because the loop takes the child away from P.
    Transform* child = p.transform().child(0);
    while (p.transform().childCount() > 0) p.transform().child(0)->setParent(nullptr);
    destroyNow(&child->object());
    p.object().setActive(false);
    p.object().setActive(true);
    guest->transform().setParent(&p.transform());
  });
  p = copy(source);
  record.take();
  destroyNow(p);
  EXPECT_EQ(record.take(),
            (Texts{"disabled P(Clone)", "disabled C", "destroyed C", "destroyed P(Clone)"}));
  // The guest was not part of the destruction when it began, so it is only marked and hears
  // nothing yet.
  EXPECT_TRUE(isDoomed(guest));
  frame();
  EXPECT_FALSE(guest);
  EXPECT_TRUE(Scene::active().roots().empty());
  destroyNow(source);
}

TEST_F(LifeCycleTest, ChildrenAreDisabledBeforeTheyAreDestroyed) {
  SceneObject* window = recorder("window");
  recorder("child", window);
  window->get<Recorder>()->hook = "disabled";
  // The window destroys itself while it is being hidden. The child must still hear "disabled"
  // before "destroyed", and the window is not disabled twice.
  Recorder::act = [&](Recorder& self) { destroyNow(&self.object()); };
  record.take();
  window->setActive(false);
  EXPECT_EQ(record.take(),
            (Texts{"disabled window", "disabled child", "destroyed child", "destroyed window"}));
}

TEST_F(LifeCycleTest, ADestroyedObjectTakesNothing) {
  SceneObject* gone = recorder("gone");
  Transform* place = &gone->transform();
  SceneObject* guest = recorder("guest");
  destroyNow(gone);
  EXPECT_THROW(gone->add<Recorder>(), MissingObject);
  guest->transform().setParent(place);
  // Moving, creating and copying below a destroyed parent do not throw, unlike `add`. Each object
  // ends up without a parent and doomed, and the references show that it is gone after the frame.
  Ref<SceneObject> late[] = {guest, SceneObject::create("new", place), copy(guest, place)};
  for (SceneObject* object : late) {
    EXPECT_EQ(object->transform().parent(), nullptr);
    EXPECT_TRUE(isDoomed(object));
  }
  frame();
  for (auto& object : late) EXPECT_FALSE(object);
  EXPECT_TRUE(Scene::active().roots().empty());
}

class Doubling : public Component {
 public:
  static void describe(Class<Doubling>& c) { c.name("Test.Doubling").base<Component>(); }
  Doubling() { object().add<Recorder>(); }
};

TEST_F(LifeCycleTest, AConstructorAddsNoComponent) {
  EXPECT_THROW(SceneObject::create()->add<Doubling>(), std::logic_error);
}

TEST_F(LifeCycleTest, UpdatesFollowTheOrderOfCreation) {
  SceneObject* a = recorder("a");
  SceneObject* b = recorder("b");
  SceneObject* c = recorder("c");
  frame();
  // All three have been started by now, so no "started" mixes with the updates below.
  a->setActive(false);
  frame();
  record.take();

  // The running one brings back an earlier one and a later one, and ends itself.
  b->get<Recorder>()->hook = "update";
  c->setActive(false);
  Recorder::act = [&](Recorder& self) {
    a->setActive(true);
    c->setActive(true);
    destroyNow(&self.object());
  };
  record.take();
  frame();
  // The place of a, before b, has passed, so it waits for the next frame; c comes after b and is
  // still updated in this one.
  EXPECT_EQ(record.take(),
            (Texts{"update b", "enabled a", "enabled c", "disabled b", "destroyed b", "update c"}));
  frame();
  EXPECT_EQ(record.take(), (Texts{"update a", "update c"}));
}

// The child's last hook takes its parent with it: everybody is told once.
TEST_F(LifeCycleTest, AnEndInsideAnEnd) {
  SceneObject* parent = recorder("parent");
  SceneObject* child = recorder("child", parent);
  child->add<Recorder>();
  child->get<Recorder>()->hook = "destroyed";
  // Runs in the first of the child's two recorders. The parent's end happens in full before the
  // second recorder hears "destroyed", and it does not tell the child again.
  Recorder::act = [&](Recorder&) { destroyNow(parent); };
  record.take();
  destroyNow(child);
  EXPECT_EQ(record.take(), (Texts{"disabled child", "disabled child", "destroyed child",
                                  "disabled parent", "destroyed parent", "destroyed child"}));
}

TEST_F(LifeCycleTest, AComponentNeedsAnObject) { EXPECT_THROW(make<Recorder>(), std::logic_error); }

TEST_F(LifeCycleTest, AFailingHookStopsNobody) {
  auto source = family();
  source->get<Recorder>()->hook = "created";
  Recorder::act = [](Recorder&) { throw std::runtime_error("broken"); };
  copy(source);
  // Four hooks of P and C plus the logged error: the throw in P's "created" keeps back none of the
  // others.
  EXPECT_EQ(record.take().size(), 5u);
  log.expect("broken");
  destroyNow(source);
}

TEST_F(LifeCycleTest, StoppedIsToldOnceWhenTheObjectGoesInactive) {
  SceneObject* above = SceneObject::create("above");
  auto* component = recorder("R", above)->get<Recorder>();
  record.take();
  const ListenerId listener =
      LifeCycle::stopped.add([](Component& c) { heard->add("stopped " + c.name()); });
  // A watch is for one telling. Disabling the component does not count; the first hiding of the
  // object above does, and the second says nothing.
  LifeCycle::watch(*component);
  component->setEnabled(false);
  EXPECT_EQ(record.take(), Texts{"disabled R"});
  above->setActive(false);
  above->setActive(true);
  above->setActive(false);
  EXPECT_EQ(record.take(), Texts{"stopped R"});
  // Watched again while its object is inactive, the component gets one more "stopped", ahead of
  // "destroyed".
  LifeCycle::watch(*component);
  destroyNow(component);
  EXPECT_EQ(record.take(), (Texts{"stopped R", "destroyed R"}));
  // The list of listeners outlives the test, and this one writes to the test's record.
  LifeCycle::stopped.remove(listener);
}

TEST_F(LifeCycleTest, FocusIsToldOnARealChange) {
  recorder("R");
  record.take();
  // No change, since the engine starts out focused. The last call brings that state back for the
  // tests that follow.
  LifeCycle::focus(true);
  LifeCycle::focus(false);
  LifeCycle::focus(false);
  LifeCycle::focus(true);
  EXPECT_EQ(record.take(), (Texts{"no focus R", "focus R"}));
}

TEST_F(LifeCycleTest, MessagesArriveInTheNextFrame) {
  recorder("R")->setActive(false);
  SceneObject* second = recorder("R");
  // Two recorders on the active R hear each message, while the inactive R of the same name hears
  // none.
  second->add<Recorder>();
  record.take();
  message("R", "hear", "x");
  // `ring` takes no argument, so the one sent along is left out.
  message("R", "ring", "dropped");
  message("R", "fly");
  message("nobody", "hear");
  EXPECT_EQ(record.take(), Texts());
  LifeCycle::beginFrame(0);
  log.expect("\"fly\"");
  log.expect("\"nobody\"");
  Texts texts = record.take();
  // Keeps the four calls and cuts whatever the two failing messages added after them.
  texts.resize(4);
  EXPECT_EQ(texts, (Texts{"hear x on R", "hear x on R", "ring R", "ring R"}));
}

}  // namespace
}  // namespace engine
