/*
 * Times how long canvases take to bring their drawing up to date. Three benchmarks share one
 * screen of a thousand pictures with texts and differ in what they change between two draws:
 * nothing, one text, or the place of the labels. Another times a whole frame including the making
 * and destroying of its objects, and the last times text layout alone, without a scene.
 */
#include <benchmark/benchmark.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/draw_list.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"
#include "engine/text/box_face.h"

namespace engine {
namespace {

// A thousand rows, each a picture with a text of ten letters.
class Screenful {
 public:
  Screenful() {
    auto font = make<Font>(std::make_unique<BoxFace>());
    for (int i = 0; i < 1000; ++i) {
      auto* row = SceneObject::create("", &canvas->transform())->add<Image>();
      row->transform().rect()->setAnchoredPosition({110 * (i % 10), 110 * (i / 10)});
      auto* label = SceneObject::create("", &row->transform())->add<Label>();
      label->setFont(font);
      label->setText("0123456789");
      labels.push_back(label);
    }
    // The first draw builds it all, so it happens here, before the timed loops begin.
    draw();
  }
  ~Screenful() { LifeCycle::destroyAll(); }

  void draw() {
    updateCanvasesNow();
    benchmark::DoNotOptimize(canvas->drawList().batches().batches().size());
  }

  // Set before the body of the constructor runs, which already hangs the rows below it.
  Canvas* canvas = SceneObject::create("Canvas")->add<Canvas>();
  std::vector<Label*> labels;
};

void NothingChanges(benchmark::State& state) {
  Screenful screen;
  for (auto _ : state) screen.draw();
  state.counters["calls"] =
      static_cast<double>(screen.canvas->drawList().batches().batches().size());
}
BENCHMARK(NothingChanges)->Unit(benchmark::kMicrosecond);

void OneTextChanges(benchmark::State& state) {
  Screenful screen;
  bool odd = false;
  for (auto _ : state) {
    // odd flips before it is read, so the first pass writes "9876543210" over the text from the
    // constructor and no pass repeats the text before it.
    screen.labels[500]->setText((odd = !odd) ? "9876543210" : "0123456789");
    screen.draw();
  }
}
BENCHMARK(OneTextChanges)->Unit(benchmark::kMicrosecond);

void EverythingMoves(benchmark::State& state) {
  Screenful screen;
  float x = 0;
  for (auto _ : state) {
    for (Label* label : screen.labels) label->transform().setLocalPosition({x, 0, 0});
    x += 1;
    screen.draw();
  }
}
BENCHMARK(EverythingMoves)->Unit(benchmark::kMicrosecond);

// A frame in which each row of a column brings another one.
void LateUpdatesMakeRows(benchmark::State& state) {
  struct Pair final : Component {
    static void describe(Class<Pair>& c) { c.name("Benchmark.Pair").base<Component>(); }
    void onLateUpdate() override {
      // Without this mark a row would bring another in each late update. As the partner is marked
      // too, 200 rows end as 400.
      if (std::exchange(isWhole, true)) return;
      SceneObject::create("", transform().parent())->add<Image>()->object().add<Pair>()->isWhole =
          true;
    }
    bool isWhole = false;
  };
  for (auto _ : state) {
    auto* canvas = SceneObject::create("Canvas")->add<Canvas>();
    auto* column = SceneObject::create("", &canvas->transform())->add<ColumnLayout>();
    for (int i = 0; i < state.range(0); ++i) {
      SceneObject::create("", &column->transform())->add<Image>()->object().add<Pair>();
    }
    FrameLoop::step(0.02);
    // Belongs to the measured time; the next pass needs an empty scene.
    LifeCycle::destroyAll();
  }
}
BENCHMARK(LateUpdatesMakeRows)->Arg(200)->Arg(400)->Arg(800)->Unit(benchmark::kMillisecond);

void LayOutAParagraph(benchmark::State& state) {
  TextSettings settings;
  settings.font = make<Font>(std::make_unique<BoxFace>());
  settings.extents = {400, 400};
  std::string text;
  for (int i = 0; i < 50; ++i) text += "some words ";
  TextLayout layout;
  for (auto _ : state) {
    // Text and settings stay the same, so the old layout is dropped first.
    layout.invalidate();
    layout.layout(text, settings);
  }
}
BENCHMARK(LayOutAParagraph)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
