// What the manager costs beyond the engine's own work.
#include <benchmark/benchmark.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/frame.h"
#include "engine/script/script_env.h"
#include "engine/widgets/control.h"
#include "resources/resource_manager.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

// 300 widgets: rows of an image, a button and a label.
Ref<SceneObject> makeTemplate() {
  Ref<SceneObject> window = SceneObject::createTemplate("Window");
  window->add<Canvas>();
  for (int i = 0; i < 100; ++i) {
    SceneObject* row = SceneObject::create("Row" + std::to_string(i), &window->transform());
    row->add<Image>();
    SceneObject* button = SceneObject::create("Button", &row->transform());
    button->add<Image>();
    button->add<Button>();
    SceneObject::create("Text", &button->transform())->add<Label>()->setText("Row");
  }
  return window;
}

// Sets the baseline: what a copy, a switch-off, a destroy and a frame cost through the engine
// alone. The difference to windowOfTheManager, which runs the same template, is the manager's
// share.
void windowOfTheEngine(benchmark::State& state) {
  const Ref<SceneObject> asset = makeTemplate();
  const Ref<SceneObject> root = SceneObject::create("Root");
  for (auto _ : state) {
    SceneObject* window = copy(asset, Vec3(0), Quat(1, 0, 0, 0), &root->transform());
    // The manager hands its windows over inactive, so without this switch the two loops would
    // differ by more than the manager's own work.
    window->setActive(false);
    destroy(window);
    FrameLoop::step(0.01);
  }
}
BENCHMARK(windowOfTheEngine)->Unit(benchmark::kMicrosecond);

void windowOfTheManager(benchmark::State& state) {
  // Static, because the hook below captures nothing: it can name a variable of static storage
  // without a capture.
  static Ref<SceneObject> asset;
  asset = makeTemplate();
  const Ref<UIManager> manager = SceneObject::create("UIManager")->add<UIManager>();
  manager->CommonUIRoot = &SceneObject::create("Root")->transform();
  hotfix<& ResourceManager::GetAssetOfKind> = [](ResourceManager*, const ClassInfo*,
                                                 const std::string&, const Value&) {
    // The promise is settled before it is returned, so a load has nothing to wait for and no file
    // access gets into the time.
    auto load = make<PromiseOf<SceneObject>>();
    load->Resolve(asset);
    return Ref<Promise>(load);
  };
  hotfix<& ResourceManager::DestroyOrCancelAsset> = [](ResourceManager*, const std::string&,
                                                       const Value&) {};
  hotfix<& ResourceManager::DestroyOrCancelAllAsset> = [](ResourceManager*, const Value&) {};
  UIDefine::GenerateUIData(7, "window.prefab", "", true, 0, 0, 2, false);
  for (auto _ : state) {
    UIManager::LoadWidget(1, 7, "window", 0, false, false, false);
    UIManager::UnloadWidget(1, "window");
    FrameLoop::step(0.01);
  }
  // The hooks are global, so they are taken off here, or later benchmarks in this process would be
  // handed this template too.
  hotfix<&ResourceManager::GetAssetOfKind>.clear();
  hotfix<&ResourceManager::DestroyOrCancelAsset>.clear();
  hotfix<&ResourceManager::DestroyOrCancelAllAsset>.clear();
  destroyNow(&manager->object());
  asset = nullptr;
}
BENCHMARK(windowOfTheManager)->Unit(benchmark::kMicrosecond);

// A thousand look-ups by a script.
void lookUp(benchmark::State& state, const std::string& call) {
  const Ref<SceneObject> window = copy(makeTemplate());
  const Ref<ScriptEnv> env = make<ScriptEnv>();
  // The call is pasted in as text after "local text =", so it has to be a Lua expression. The
  // chunk returns the function, and compiling stays outside the timed loop.
  const auto made = env->run(
      "local UI = Kvrn.UI.UIManager return function(window) for _ = 1, 1000 do local text = " +
          call + " end end",
      "benchmark");
  const Callback<void(SceneObject*)> look(made.at(0).callable());
  // One pass makes 1000 look-ups, so a time of 250 microseconds reads as 250 nanoseconds for one.
  for (auto _ : state) look(window);
  destroyNow(window);
}
BENCHMARK_CAPTURE(lookUp, finder, "UI.Motor_GetQGUIText(window, 'Row50/Button/Text')")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(lookUp, findAndGet,
                  "window.transform:find('Row50/Button/Text').object:get(Label)")
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kvrn
