/*
 * Fades a graphic and types out a label over time. For typing, `begin` has to run before `show`,
 * as it counts the steps over which `show` spreads the progress.
 */
#include "engine/canvas/graphic_tweens.h"

#include <ranges>

#include "engine/text/tags.h"

namespace engine {

Ref<Tween> tweenAlpha(Graphic& graphic, float end, float duration) {
  return tween<[](Graphic& g) { return g.color().a; },
               [](Graphic& g, float alpha) { g.setAlpha(alpha); }>(graphic, end, duration);
}

namespace {

class TypingMotion final : public Motion {
 public:
  TypingMotion(Label& label, const std::string& text) : label_(&label), text_(text) {}
  void begin() override {
    const auto steps = std::views::iota(0, static_cast<int>(text_.size()));
    // A binary search for the first index at which the typed text is complete; it needs all later
    // ones to be complete too. If that is index 4, there are 5 steps.
    letters_ =
        1 + static_cast<int>(std::ranges::partition_point(
                                 steps, [&](int i) { return !typedText(text_, i).complete; }) -
                             steps.begin());
  }
  void show(float way, int) override {
    // Of 5 steps, a way of 0.5 gives 2.5, rounded to 3, and so index 2. Step 0 is the empty text.
    const int shown = static_cast<int>(std::lround(way * static_cast<float>(letters_)));
    label_->setText(shown > 0 ? typedText(text_, shown - 1).text : "");
  }

 private:
  Ref<Label> label_;
  std::string text_;
  int letters_ = 0;
};

}  // namespace

Ref<Tween> tweenText(Label& label, const std::string& text, float duration) {
  return make<Tween>(std::make_unique<TypingMotion>(label, text), duration, &label);
}

}  // namespace engine
