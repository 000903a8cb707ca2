/*
 * Measures what objects and components cost: creating, copying, renewing, destroying and showing a
 * window, moving a tree of transforms, and running frames in which nobody has work to do.
 * fillWindow() builds the same tree for all the window benchmarks, either in a living object or in
 * a template that is then copied. What a benchmark needs but does not measure runs while the
 * timing is paused, and each one destroys its objects before the next begins.
 */
#include <benchmark/benchmark.h>

#include "engine/object/asset.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/renewal.h"
#include "engine/scene/scene.h"

namespace engine {
namespace {

// Has no fields of its own; widgets merely refer to it.
class Style : public Asset {
 public:
  static void describe(Class<Style>& c) { c.name("Benchmark.Style").base<Asset>(); }
};

// What a picture or a text of a window carries.
class Widget : public Component {
 public:
  static void describe(Class<Widget>& c) {
    c.name("Benchmark.Widget").base<Component>().needs<RectTransform>();
    c.field<&Widget::color>();
    c.field<&Widget::style>();
    c.field<&Widget::text>();
    c.field<&Widget::fontSize>();
    c.field<&Widget::takesTouches>();
    c.field<&Widget::border>();
    c.field<&Widget::next>();
    c.field<&Widget::group>();
  }
  void onEnabled() override { ++shown; }

  Color color;
  Ref<Style> style;
  std::string text;
  int fontSize = 20;
  bool takesTouches = true;
  Vec4 border;
  Ref<Widget> next;
  std::vector<Ref<SceneObject>> group;
  int shown = 0;
};

// 100 objects in four levels, each with a rectangle and two widgets: 300 components.
void fillWindow(SceneObject& window) {
  // Made once for the whole process, so that all windows share one style.
  static Ref<Style> style = make<Style>();
  std::vector<SceneObject*> objects{&window};
  for (int i = 1; i < 100; ++i) {
    // Object i hangs below object i / 4, which is always in the list already: 1 to 3 below the
    // window, 4 to 15 below those, then 16 to 63, and 64 to 99 at the bottom.
    objects.push_back(SceneObject::create("item", &objects[i / 4]->transform()));
  }
  for (SceneObject* object : objects) {
    auto* first = object->add<Widget>();
    auto* second = object->add<Widget>();
    first->style = second->style = style;
    second->text = "text";
    // These references stay within the window, unlike the style, which lies outside of it.
    second->next = first;
    second->group = {object, &window};
  }
}

void createWindow(benchmark::State& state) {
  for (auto _ : state) {
    SceneObject* window = SceneObject::create("window");
    fillWindow(*window);
    // Destroying is not part of the measurement, but has to happen in each pass, or the windows
    // would pile up.
    state.PauseTiming();
    destroyNow(window);
    freeDestroyed();
    state.ResumeTiming();
  }
}
BENCHMARK(createWindow)->Unit(benchmark::kMicrosecond);

void copyWindow(benchmark::State& state) {
  Ref<SceneObject> source = SceneObject::createTemplate("window");
  fillWindow(*source);
  for (auto _ : state) {
    SceneObject* window = copy(source);
    state.PauseTiming();
    destroyNow(window);
    freeDestroyed();
    state.ResumeTiming();
  }
  destroyNow(source);
}
BENCHMARK(copyWindow)->Unit(benchmark::kMicrosecond);

// Out of a pool, in place of a new copy.
void renewWindow(benchmark::State& state) {
  Ref<SceneObject> source = SceneObject::createTemplate("window");
  fillWindow(*source);
  SceneObject* window = copy(source);
  for (auto _ : state) {
    state.PauseTiming();
    // Hiding is left out of the time; renewing and showing again are both in it.
    window->setActive(false);
    state.ResumeTiming();
    renew(*window, *source);
    window->setActive(true);
  }
  destroyNow(window);
  destroyNow(source);
}
BENCHMARK(renewWindow)->Unit(benchmark::kMicrosecond);

void destroyWindow(benchmark::State& state) {
  Ref<SceneObject> source = SceneObject::createTemplate("window");
  fillWindow(*source);
  for (auto _ : state) {
    state.PauseTiming();
    // The reverse of copyWindow: here the copy is made off the clock, and the destruction counts.
    SceneObject* window = copy(source);
    state.ResumeTiming();
    destroyNow(window);
    freeDestroyed();
  }
  destroyNow(source);
}
BENCHMARK(destroyWindow)->Unit(benchmark::kMicrosecond);

void showWindow(benchmark::State& state) {
  SceneObject* window = SceneObject::create("window");
  fillWindow(*window);
  for (auto _ : state) {
    window->setActive(false);
    window->setActive(true);
  }
  LifeCycle::destroyAll();
}
BENCHMARK(showWindow)->Unit(benchmark::kMicrosecond);

// 1000 objects, 10 in a row below one another; the root moves, then everybody is drawn.
void moveDeepTree(benchmark::State& state) {
  Transform& root = SceneObject::create("root")->transform();
  std::vector<Transform*> all;
  for (int i = 0; i < 1000; ++i) {
    // Every tenth part hangs below the root and the others below the part before them, which gives
    // 100 chains of 10. all.back() is still the previous part, as the argument is evaluated before
    // it is added.
    all.push_back(&SceneObject::create("part", i % 10 ? all.back() : &root)->transform());
    all.back()->setLocalPosition({1, 2, 3});
    all.back()->setLocalEuler({0, 10, 0});
  }
  float x = 0;
  for (auto _ : state) {
    // The root gets another place in each pass, so the world matrices of the pass before don't
    // hold any more.
    root.setLocalPosition({x += 0.1f, 0, 0});
    for (Transform* part : all) benchmark::DoNotOptimize(part->toWorld());
  }
  LifeCycle::destroyAll();
}
BENCHMARK(moveDeepTree)->Unit(benchmark::kMicrosecond);

class Idler : public Component {
 public:
  static void describe(Class<Idler>& c) { c.name("Benchmark.Idler").base<Component>(); }
  // Empty, yet overridden: this is what makes it a component with updates.
  void onUpdate() override {}
};

// Objects without updates, and inactive ones with updates.
void frameWithIdleObjects(benchmark::State& state) {
  SceneObject* hidden = SceneObject::create("hidden");
  for (int i = 0; i < 5000; ++i) {
    SceneObject::create("a")->add<Widget>();
    SceneObject::create("b", &hidden->transform())->add<Idler>();
  }
  // Hides all 5000 idlers at once through their common parent; the widgets stay active.
  hidden->setActive(false);
  for (auto _ : state) {
    LifeCycle::beginFrame(0);
    LifeCycle::start();
    LifeCycle::fixedStep();
    LifeCycle::update();
    LifeCycle::lateUpdate();
    LifeCycle::destroyDoomed();
  }
  LifeCycle::destroyAll();
}
BENCHMARK(frameWithIdleObjects)->Unit(benchmark::kNanosecond);

}  // namespace
}  // namespace engine
