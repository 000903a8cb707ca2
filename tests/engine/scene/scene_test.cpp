/*
 * Loads, unloads and replaces scenes and checks when their objects appear, which of them hear
 * hooks and when the operations are done. A scene defined here gets its roots at once but counts
 * as filled only when the test finishes `arrival`. Even then it takes a frame for the scene to
 * come in. Witness writes its hooks to the record of the running test through `heard`, as far as
 * these tests need them.
 */
#include "engine/scene/scene_fixture.h"

namespace engine {
namespace {

EventLog* heard = nullptr;

class Witness : public Component {
 public:
  static void describe(Class<Witness>& c) { c.name("Test.Witness").base<Component>(); }
  void onCreated() override { heard->add("created " + name()); }
  void onEnabled() override { heard->add("enabled " + name()); }
  void onDestroyed() override {
    heard->add("destroyed " + name());
    if (last) last();
  }
  // Runs at the end of `onDestroyed`, when the text is already on record.
  std::function<void()> last;
};

class ScenesTest : public SceneTest {
 protected:
  using Texts = std::vector<std::string>;
  ScenesTest() { heard = &record; }

  // A scene with two roots, that arrives when the test says so.
  Ref<Operation> arrival;
  void define(const std::string& name) {
    // The loader runs inside `Scene::load`, so `arrival` is set when that returns. Each load
    // overwrites it; a test with two loads under way keeps the first in a variable.
    Scene::define("Levels/" + name, [this, name](Ref<Scene> scene, Ref<Operation> filled) {
      for (const char* part : {"1", "2"}) {
        // As templates the roots stay silent until their scene comes in.
        Ref<SceneObject> root = SceneObject::createTemplate(name + part);
        root->add<Witness>();
        scene->add(*root);
      }
      arrival = filled;
    });
  }
  Ref<Operation> load(const std::string& name, bool inPlaceOfAll = false) {
    define(name);
    Ref<Operation> loading = Scene::load("Levels/" + name, inPlaceOfAll);
    arrival->finish();
    return loading;
  }
};

TEST_F(ScenesTest, LoadsBesideTheOthers) {
  SceneObject::create("first");
  define("hall");
  Ref<Operation> loading = Scene::load("Levels/hall");
  frame();
  arrival->setProgress(0.5f);
  frame();
  EXPECT_EQ(loading->progress(), 0.5f);
  // Until the scene is complete, neither it nor its objects can be found, and no hook runs.
  EXPECT_EQ(Scene::find("hall"), nullptr);
  EXPECT_EQ(findObject("hall1"), nullptr);
  EXPECT_EQ(record.take(), Texts());

  arrival->finish();
  // Finishing the arrival is not enough; the scene comes in with the next frame.
  EXPECT_FALSE(loading->isDone());
  frame(10);
  EXPECT_TRUE(loading->isDone());
  EXPECT_FALSE(loading->failed());
  EXPECT_EQ(loading->progress(), 1);
  EXPECT_EQ(record.take(),
            (Texts{"created hall1", "created hall2", "enabled hall1", "enabled hall2"}));
  EXPECT_NE(Scene::active().name(), "hall");
  EXPECT_TRUE(Scene::makeActive("hall"));
  EXPECT_FALSE(Scene::makeActive("cellar"));
  frame(3);
  // The age leaves out the 10 seconds of the frame in which the scene came in, and counts only the
  // 3 of the frame after it.
  EXPECT_EQ(Scene::active().age(), 3);
  // New objects go into the active scene, which is now the hall, so this one disappears when the
  // hall is unloaded.
  SceneObject* added = SceneObject::create("added");
  EXPECT_EQ(Scene::active().roots(),
            (std::vector<SceneObject*>{findObject("hall1"), findObject("hall2"), added}));
  EXPECT_NE(findObject("first"), nullptr);

  Ref<Operation> unloading = Scene::unload("Levels/hall");
  frame();
  EXPECT_TRUE(unloading->isDone());
  EXPECT_EQ(record.take(), (Texts{"destroyed hall1", "destroyed hall2"}));
  EXPECT_EQ(findObject("added"), nullptr);
  EXPECT_EQ(Scene::active().roots().size(), 1u);
}

TEST_F(ScenesTest, SurvivorsStayWhenAScenesTakesThePlaceOfAll) {
  SceneObject::create("old")->add<Witness>();
  SceneObject* main = SceneObject::create("main");
  main->surviveSceneChanges();
  SceneObject* guest = SceneObject::create("guest", &main->transform());
  SceneObject* bound = SceneObject::create("bound");
  bound->surviveSceneChanges();
  // Only roots can survive by themselves. Below an ordinary parent, bound goes with that parent
  // although it asked to stay.
  bound->transform().setParent(&SceneObject::create("parent")->transform());
  Ref<SceneObject> lost = bound;
  record.take();

  load("hall", true);
  frame();
  // The old scene is gone before the new one hears its first hook.
  EXPECT_EQ(record.take(), (Texts{"destroyed old", "created hall1", "created hall2",
                                  "enabled hall1", "enabled hall2"}));
  EXPECT_EQ(Scene::active().name(), "hall");
  EXPECT_EQ(findObject("main"), main);
  EXPECT_EQ(findObject("guest"), guest);
  EXPECT_FALSE(lost);
}

TEST_F(ScenesTest, EveryChangeEnds) {
  Ref<Operation> unknown = Scene::load("nowhere");
  log.expect("nowhere");
  define("hall");
  Ref<Operation> failing = Scene::load("Levels/hall");
  // Reports that the filling failed. The operation still gets done, as failed, and no root of the
  // hall remains.
  arrival->finish(false);
  Scene::define("broken", [](Ref<Scene>, Ref<Operation>) { throw std::runtime_error("no file"); });
  Ref<Operation> broken = Scene::load("broken");
  log.expect("no file");
  Ref<Operation> unload = Scene::unload("never loaded");
  frame();
  log.expect("never loaded");
  for (auto& operation : {unknown, failing, broken, unload}) {
    EXPECT_TRUE(operation->isDone());
    EXPECT_TRUE(operation->failed());
  }
  EXPECT_EQ(findObject("hall1"), nullptr);

  // An unload waits for the load that was asked for before it; other scenes pass.
  Ref<Operation> slow = Scene::load("Levels/hall");
  Ref<Operation> slowArrival = arrival;
  // Asked for while the hall is still loading, so it has to wait, whereas the attic comes in
  // without waiting for either.
  Ref<Operation> gone = Scene::unload("Levels/hall");
  load("attic");
  frame();
  EXPECT_FALSE(gone->isDone());
  EXPECT_TRUE(Scene::find("attic"));
  slowArrival->finish();
  // One frame is enough for both: the hall comes in and is then unloaded, and both operations
  // succeed.
  frame();
  EXPECT_FALSE(slow->failed());
  EXPECT_FALSE(gone->failed());
  EXPECT_EQ(Scene::find("hall"), nullptr);
}

TEST_F(ScenesTest, TheEndTakesScenesFirstAndChildrenBeforeParents) {
  SceneObject* main = SceneObject::create("main");
  main->add<Witness>();
  main->surviveSceneChanges();
  SceneObject::create("manager", &main->transform())->add<Witness>();
  auto* last = SceneObject::create("hall")->add<Witness>();
  // What is created now, over and over, must not keep the end from coming.
  static std::function<void()> again;
  // Each object destroyed creates the next one, with the same function. The expected list has no
  // "again", so what is created during the end hears no hooks.
  again = [] { SceneObject::create("again")->add<Witness>()->last = again; };
  last->last = again;
  main->get<Witness>()->last = again;
  record.take();
  LifeCycle::destroyAll();
  // Main is the oldest, but it survives scene changes and so goes after the hall; its child
  // manager goes before it.
  EXPECT_EQ(record.take(), (Texts{"destroyed hall", "destroyed manager", "destroyed main"}));
  EXPECT_TRUE(Scene::active().roots().empty());
}

}  // namespace
}  // namespace engine
