// A chat of 100 messages in many languages comes into view and is flung from its start to its end.
// Each message has a link and an outline, or is a plain label. Nothing is drawn.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/content/bundle.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "ui/lists/better_lists.h"
#include "ui/looks/outlines.h"
#include "ui/text/rich_text_link.h"

namespace kvrn {
namespace {

constexpr int kMessages = 100;
// Taken in turn by the index of the row: of 100 messages, the first four texts get 13 each and the
// others 12.
constexpr const char* kTexts[] = {
    "I have two suns and a moon, who plays against me at ",
    "¿Quién reparte las cartas esta vez? Nos vemos en ",
    "Ich bin gleich da, haltet mir bitte einen Platz frei an ",
    "Кто сдаёт карты в этот раз? Увидимся за ",
    "这一局谁来发牌？我们在这里见：",
    "次は誰がカードを配りますか？ここで会いましょう：",
    "이번에는 누가 카드를 나눠 줄까요? 여기서 만나요: ",
    "\u200fمن يوزع الأوراق هذه المرة؟ نلتقي عند ",
};

// Returns real milliseconds, while the clock of the frame advances by 0.02 seconds however long
// the work takes.
double frame() {
  const auto start = std::chrono::steady_clock::now();
  FrameLoop::step(0.02);
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start)
      .count();
}

template <class Text>
void showChat(benchmark::State& state) {
  // Finds the bundle from the place of the program, so the working directory doesn't matter; the
  // link in /proc ties this to Linux.
  const auto program = std::filesystem::read_symlink("/proc/self/exe");
  const Ref<Bundle> shaders = Bundle::open(readBytes(
      program.parent_path().parent_path() / "sample/assetbundles/assets/res/shader.assetbundle"));
  // Of the calmest round: other programs disturb the others.
  double filling = 1e9, scrolling = 1e9, resting = 1e9;
  for (auto _ : state) {
    auto* canvas = SceneObject::create("Canvas")->add<Canvas>();
    auto* object = SceneObject::create("Chat", &canvas->transform());
    // Inactive until content, row and callback are set, so that the list starts with all three in
    // place.
    object->setActive(false);
    object->transform().makeRect().setSize({800, 1000});
    auto* list = object->add<BetterListView>();
    list->parameters.content =
        SceneObject::create("", &list->transform())->add<Image>()->transform().rect();
    RectTransform& row =
        *SceneObject::create("", &list->transform())->add<Image>()->transform().rect();
    row.setSize({800, 100});
    Text* text = SceneObject::create("Text", &row)->template add<Text>();
    text->transform().rect()->setSize({760, 90});
    text->setFont(make<Font>(openFontFile("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")));
    text->setFontSize(28);
    const bool isRich = std::is_same_v<Text, RichTextLink>;
    if (isRich) text->object().template add<OutlineOpt>()->setEffectWidth(2);
    list->parameters.rowTemplate = &row;
    // Fills a row with the message of its index. It looks up the Text below the row it is given,
    // because text itself belongs to the template.
    list->notifyCallback->UpdateListItem = [=](BetterListItemViewsHolder* view) {
      const std::string table = "table " + std::to_string(view->GetItemIndex());
      view->Root()->transform().find("Text")->object().template get<Text>()->setText(
          kTexts[view->GetItemIndex() % std::size(kTexts)] +
          (isRich ? "<color=#4d8c66><a href='" + table + "'>" + table + "</a></color>" : table));
    };
    object->setActive(true);

    list->Fill(kMessages);
    list->ScrollTo(0, 0, 0);
    double longest = 0;
    // The work may spread over several frames, so the slowest of five stands for the round.
    for (int i = 0; i < 5; ++i) longest = std::max(longest, frame());
    filling = std::min(filling, longest);

    list->deceleration = 1;
    list->parameters.elastic = false;
    longest = 0;
    while (list->normalizedPosition() > 0) {
      // 5000 pixels a second for 0.02 seconds are 100, the height of one row. Setting it in each
      // frame keeps the speed the same to the end.
      list->velocity.y = 5000;  // a new row in every frame
      longest = std::max(longest, frame());
    }
    scrolling = std::min(scrolling, longest);
    list->velocity = {};
    // Unlike the two above, this keeps the fastest single frame of all rounds, not the slowest of
    // one.
    for (int i = 0; i < 20; ++i) resting = std::min(resting, frame());
    // The next round builds its own canvas, and its frames must not carry the chat of this one.
    LifeCycle::destroyAll();
  }
  // The time that the library reports covers whole rounds with their setup; these counters hold
  // single frames.
  state.counters["filling_ms"] = filling;
  state.counters["scrolling_ms"] = scrolling;
  state.counters["resting_ms"] = resting;
}
BENCHMARK(showChat<RichTextLink>)->Iterations(10)->Unit(benchmark::kMillisecond);
BENCHMARK(showChat<Label>)->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kvrn
