// A list of 5,000 rows with six widgets each is flung from its start to its end, five rows in every
// frame. Scripts fill the rows, or C++ does.
#include <benchmark/benchmark.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "engine/script/script_env.h"
#include "engine/text/box_face.h"
#include "ui/lists/better_lists.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {
namespace {

constexpr const char* kTexts[] = {"Name", "Score", "Place"};
constexpr const char* kImages[] = {"Head", "Bar"};

// A window of 1000 over rows of 100 shows about ten of them at a time. The six widgets are the
// row's own image, three labels and two more images. The list is set up while inactive, so that it
// has its content and its template when it wakes.
struct Scene {
  Scene() {
    auto* object = SceneObject::create("List", &canvas->transform());
    object->setActive(false);
    object->transform().makeRect().setSize({800, 1000});
    list = object->add<BetterListView>();
    list->parameters.content =
        SceneObject::create("", &list->transform())->add<Image>()->transform().rect();
    RectTransform& row =
        *SceneObject::create("", &list->transform())->add<Image>()->transform().rect();
    row.setSize({800, 100});
    for (const char* name : kTexts) {
      SceneObject::create(name, &row)->add<Label>()->setFont(font);
    }
    for (const char* name : kImages) SceneObject::create(name, &row)->add<Image>();
    list->parameters.rowTemplate = &row;
    object->setActive(true);
  }
  // Runs before the members are released, so the labels go while their font is still held.
  ~Scene() { LifeCycle::destroyAll(); }

  // A fling covers 5000 * 100 - 1000 = 499,000 units at 25000 * 0.02 = 500 a frame, about 998
  // frames. The time that the benchmark itself reports is that of a whole fling with its Fill; the
  // two counters are for single frames.
  void fling(benchmark::State& state) {
    // Nothing slows the list down and it can't swing past its end, so it moves evenly until
    // normalizedPosition is 0, which ends the loop below.
    list->deceleration = 1;
    list->parameters.elastic = false;
    int64_t frames = 0;
    // Of the calmest fling: other programs disturb the others.
    double all = 0, calmest = 1e9;
    for (auto _ : state) {
      list->Fill(5000);
      list->ScrollTo(0, 0, 0);
      double longest = 0;
      while (list->normalizedPosition() > 0) {
        list->velocity.y = 25000;
        const auto start = std::chrono::steady_clock::now();
        FrameLoop::step(0.02);
        const std::chrono::duration<double, std::milli> passed =
            std::chrono::steady_clock::now() - start;
        all += passed.count();
        longest = std::max(longest, passed.count());
        ++frames;
      }
      // If the longest frames of three flings took 4, 9 and 3 ms, longest_ms is 3, whereas mean_ms
      // takes in the frames of all three.
      calmest = std::min(calmest, longest);
    }
    state.counters["mean_ms"] = all / static_cast<double>(frames);
    state.counters["longest_ms"] = calmest;
  }

  Ref<Font> font = make<Font>(std::make_unique<BoxFace>());
  Canvas* canvas = SceneObject::create("Canvas")->add<Canvas>();
  BetterListView* list;
};

// Sets the same texts, colours and amounts as RowsFilledByCode, so the difference between the two
// results is what the scripts cost.
void RowsFilledByScripts(benchmark::State& state) {
  Scene scene;
  auto env = make<ScriptEnv>();
  env->setGlobal("list", scene.list);
  env->run(R"(
    local UI = Kvrn.UI.UIManager
    list.notifyCallback.UpdateListItem = function(view)
      local row, index = view.Root, view:GetItemIndex()
      UI.Motor_GetQGUIText(row, "Name").text = "Player " .. index
      UI.Motor_GetQGUIText(row, "Score").text = tostring(index * 37 % 1000)
      UI.Motor_GetQGUIText(row, "Place").text = tostring(index + 1)
      UI.Motor_GetQGUIImage(row, "Head").color = Color(index % 7 / 7, 0.5, 0.5, 1)
      UI.Motor_GetQGUIImage(row, "Bar").fillAmount = index % 100 / 100
      UI.Motor_GetQGUIImage(row, "").color = Color(1, 1, 1, index % 2 == 0 and 1 or 0.9)
    end)",
           "rows");
  scene.fling(state);
}
BENCHMARK(RowsFilledByScripts)->Unit(benchmark::kMillisecond);

void RowsFilledByCode(benchmark::State& state) {
  Scene scene;
  scene.list->notifyCallback->UpdateListItem = [](BetterListItemViewsHolder* view) {
    const Transform& row = view->Root()->transform();
    const int index = view->GetItemIndex();
    auto text = [&](const char* name) { return row.find(name)->object().get<Label>(); };
    auto image = [&](const char* name) { return row.find(name)->object().get<Image>(); };
    text("Name")->setText("Player " + std::to_string(index));
    text("Score")->setText(std::to_string(index * 37 % 1000));
    text("Place")->setText(std::to_string(index + 1));
    // The casts come before the division, since whole numbers would give 0: row 250 fills its bar
    // to 50 / 100 = 0.5.
    image("Head")->setColor({static_cast<float>(index % 7) / 7, 0.5f, 0.5f, 1});
    image("Bar")->setFillAmount(static_cast<float>(index % 100) / 100);
    image("")->setColor({1, 1, 1, index % 2 == 0 ? 1 : 0.9f});
  };
  scene.fling(state);
}
BENCHMARK(RowsFilledByCode)->Unit(benchmark::kMillisecond);

// As chats do: each message makes the list longer by one.
void GrowsRowByRow(benchmark::State& state) {
  Scene scene;
  for (auto _ : state) {
    scene.list->Fill(0);
    // i is also the number of rows so far, so each one is inserted at the end. No frame runs in
    // between and no callback fills the rows, so it is changeCount that is timed: 20 ms an
    // iteration would be one microsecond a message.
    for (int i = 0; i < 20'000; ++i) {
      scene.list->changeCount(CountChange::Insert, 1, i, false, false);
    }
  }
}
BENCHMARK(GrowsRowByRow)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kvrn
