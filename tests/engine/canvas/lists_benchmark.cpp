// A frame in which a list of that many rows scrolls by a fifth of a row.
#include <benchmark/benchmark.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer_events.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "engine/text/box_face.h"
#include "engine/widgets/list_scroller.h"
#include "engine/widgets/loop_list.h"

namespace engine {
namespace {

// Both lists fill their rows through this function, so the work on the texts is the same in the
// two benchmarks.
void write(Transform* row, int index) {
  row->object().getBelow<Label>()->setText("Row " + std::to_string(index));
}

class Texts final : public RowProvider {
 public:
  static void describe(Class<Texts>& c) { c.name("Benchmark.Texts").base<RowProvider>(); }
  void provide(Transform* row, int index) override { write(row, index); }
};

class TextList final : public ListScroller {
 public:
  static void describe(Class<TextList>& c) { c.name("Benchmark.TextList").base<ListScroller>(); }
  ListParameters parameters;

 protected:
  const ListParameters& settings() const override { return parameters; }
  Ref<RowHolder> makeHolder(int index) override {
    auto row = make<RowHolder>();
    // Rows are made from the template and put below the content, so both parameters must be set
    // before the list makes its first holder.
    row->initialize(parameters.rowTemplate, parameters.content, index);
    return row;
  }
  void bind(RowHolder* row) override { write(&row->root->transform(), row->itemIndex); }
  void recycle(RowHolder*, int) override {}
};

// A list on a canvas, with a row that has a picture and a text.
template <class List>
struct Scene {
  Scene() {
    list->transform().rect()->setSize({400, 1000});
    content =
        SceneObject::create("", &list->transform())->template add<Image>()->transform().rect();
    content->setSize({400, 0});
    // With the pivot at the top edge, a content that gets higher grows downwards and its first row
    // stays where it is.
    content->setPivot({0.5f, 1});
    row = SceneObject::create("", &canvas->transform())->add<Image>()->transform().rect();
    row->setSize({400, 100});
    auto* label = SceneObject::create("", row)->add<Label>();
    label->setFont(make<Font>(std::make_unique<BoxFace>()));
    // The template lies on the canvas itself, not in the list. Switched off, it isn't shown beside
    // the rows made from it.
    row->object().setActive(false);
  }
  ~Scene() { LifeCycle::destroyAll(); }

  // Members are initialized in this order and before the body of the constructor: the list needs
  // the canvas as its parent, and the body needs both.
  Canvas* canvas = SceneObject::create("Canvas")->add<Canvas>();
  List* list = SceneObject::create("List", &canvas->transform())->template add<List>();
  RectTransform* content;
  RectTransform* row;
};

void LoopListScrolls(benchmark::State& state) {
  Scene<LoopList> scene;
  LoopList& list = *scene.list;
  list.content = scene.content;
  list.source.rowTemplate = &scene.row->object();
  list.provider = make<Texts>();
  list.totalCount = static_cast<int>(state.range(0));
  // Starts in the middle, with the template, provider and count already set, as the refill needs
  // them.
  list.refill(list.totalCount / 2);
  float way = 20;
  for (auto _ : state) {
    // Back and forth over a third of the rows.
    if (std::abs(list.firstShown - list.totalCount / 2) > list.totalCount / 6) {
      way = list.firstShown > list.totalCount / 2 ? -20 : 20;
    }
    list.content->setAnchoredPosition(list.content->anchoredPosition() + Vec2(0, way));
    FrameLoop::step(0.02);
  }
}
BENCHMARK(LoopListScrolls)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

void ListScrollerScrolls(benchmark::State& state) {
  Scene<TextList> scene;
  TextList& list = *scene.list;
  list.parameters.content = scene.content;
  list.parameters.rowTemplate = scene.row;
  list.resetCount(static_cast<int>(state.range(0)));
  // The position runs from 0 to 1 over the part of the content that doesn't fit into the view of
  // 1000. A content of 100,000 would give 20 / 99,000, which is again 20 units a frame. The count
  // must be set first, as the size depends on it.
  const double step = 20 / (list.contentSize() - 1000);
  double position = 0;
  for (auto _ : state) {
    list.setNormalizedPosition(position);
    // Jumps back to the start at the end instead of turning round.
    position = position + step > 1 ? 0 : position + step;
    FrameLoop::step(0.02);
  }
}
BENCHMARK(ListScrollerScrolls)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);

// A finger on a canvas with 2,000 pictures.
void CastAll(benchmark::State& state) {
  auto* canvas = SceneObject::create("Canvas")->add<Canvas>();
  canvas->object().add<PointerCaster>();
  auto* events = SceneObject::create("Events")->add<PointerEvents>();
  for (int i = 0; i < 2000; ++i) {
    auto* image = SceneObject::create("", &canvas->transform())->add<Image>();
    // Rows of 40 pictures, 110 apart: number 41 lies at (110, 110), and 2,000 of them fill 50
    // rows.
    image->transform().rect()->setAnchoredPosition({110 * (i % 40), 110 * (i / 40)});
  }
  // One frame before the timing starts, so that the new pictures are set up and the loop measures
  // the casts alone.
  FrameLoop::step(0.02);
  std::vector<PointerHit> hits;
  for (auto _ : state) events->castAll({500, 500}, hits);
  LifeCycle::destroyAll();
}
BENCHMARK(CastAll)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
