// What happens to the letters and colours of texts.
#include "engine/canvas/fade_group.h"
#include "engine/widgets/control.h"
#include "ui/looks/effects_fixture.h"
#include "ui/looks/outlines.h"
#include "ui/text/font_disable_manager.h"
#include "ui/text/letterfall.h"
#include "ui/text/text_animations.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

TEST_F(Effects, DisabledTextsGetTheirColorsBack) {
  Label* label = text("a");
  SceneObject* go = &label->object();
  label->setColor(Color(1, 0, 0, 1));
  go->add<ThickOutlineOpt>()->setEffectColor(Color(0, 1, 0, 1));
  Shadow* shadows[] = {go->add<Shadow>(), go->add<OutlineOptShadow>()};
  shadows[0]->setEffectColor(Color(0, 0, 1, 1));
  shadows[1]->setEffectColor(Color(0, 0, 0.5f, 1));
  auto* button = go->add<Button>();
  button->setInteractable(false);
  FontDisableManager::UpdateTextState(7, button);
  // The second call finds the disabled colours already in place. It must not keep them as the ones
  // to restore, or the checks below would fail.
  FontDisableManager::UpdateTextState(7, button);
  EXPECT_EQ(label->color(), FontDisableManager::FONT_DISABLE_COLOR);
  EXPECT_EQ(shadows[1]->effectColor(), FontDisableManager::SHADOW_DISABLE_COLOR);
  button->setInteractable(true);
  FontDisableManager::UpdateTextState(7, button);
  // This text has one place for a shadow colour, filled here from the first shadow, so the second
  // is checked on its own below.
  EXPECT_EQ(FontDisableManager::GenFontTextAttr(go)->toText(),
            "TextColor: (1,0,0), OutlineColor: (null), ShadowColor: (0,0,1), "
            "NewOutlineColor: (0,1,0)");
  EXPECT_EQ(shadows[1]->effectColor(), Color(0, 0, 0.5f, 1));
}

TEST_F(Effects, ShadowsFadeWithTheWindow) {
  Label* label = text("a");
  auto* shadow = label->object().add<Shadow>();
  shadow->setEffectColor(Color(0, 0, 0, 0.8f));
  auto* helper = label->object().add<QGUIAnimatorHelper4Text>();
  helper->ParentCanvasGroup = window->add<FadeGroup>();
  helper->ParentCanvasGroup->setAlpha(0.75f);
  clock.step(0.1);
  // The fade is steeper than in proportion: at 0.75 the shadow goes from 0.8 to 0.4, not to 0.6.
  EXPECT_FLOAT_EQ(shadow->effectColor().a, 0.4f);
  helper->ParentCanvasGroup->setAlpha(1);
  clock.step(0.1);
  // Coming back to 0.8 takes the colour from before the fade, not the 0.4 of the last step.
  EXPECT_FLOAT_EQ(shadow->effectColor().a, 0.8f);
}

TEST_F(Effects, LettersFallOneByOne) {
  Label* label = text("old");
  auto* typer = label->object().add<Letterfall>();
  std::string heard;
  typer->characterPrinted->add([&](const std::string& letter) { heard += letter; });
  typer->printCompleted->add([&] { heard += "."; });
  auto after = [&](float seconds) {
    clock.step(seconds);
    return label->text();
  };
  typer->TypeTextWithPre("> ", "a,<b>b</b>", false, 0.1f);
  EXPECT_EQ(label->text(), "> a");
  EXPECT_EQ(after(0.11f), "> a,<b></b>");
  // The pause after the comma outlasts these 0.5 s and is over 0.31 s later. The tags already
  // stand there as a pair, with the letter between them still to come.
  EXPECT_EQ(after(0.5f), "> a,<b></b>");
  EXPECT_EQ(after(0.31f), "> a,<b>b</b>");
  // The last letter is shown, but the text can be skipped until that letter's time has passed too.
  EXPECT_TRUE(typer->IsSkippable());
  after(0.1f);
  EXPECT_FALSE(typer->IsSkippable());
  EXPECT_EQ(heard, "a,b.");

  // A new text doesn't wait for the pause of the one before.
  typer->TypeText("a,b", false, 0.1f);
  after(0.11f);
  typer->TypeText("xyz", false, 0.1f);
  EXPECT_EQ(after(0.11f), "xy");

  // Three dots, again and again, until it is skipped.
  typer->TypeText("...", true, 0.5f);
  std::vector<size_t> dots;
  for (int i = 0; i < 5; ++i) {
    // Taken before the step, so the first size is the dot that TypeText shows by itself. After
    // three dots comes one, not an empty text.
    dots.push_back(label->text().size());
    after(0.5f);
  }
  EXPECT_THAT(dots, ElementsAre(1, 2, 3, 1, 2));
  heard.clear();
  typer->Skip();
  EXPECT_EQ(heard, ".");
  EXPECT_EQ(after(2), "...");

  // A listener may begin another text.
  heard.clear();
  // Each completion begins another text while heard is shorter than four: "." has 1, ".x." has 3,
  // and ".x.x." has 5, which ends the chain.
  typer->printCompleted->add([&] {
    if (heard.size() < 4) typer->TypeText("x", false, 0.1f);
  });
  typer->TypeText("", false, 0);
  after(1);
  EXPECT_EQ(heard, ".x.x.");
}

}  // namespace
}  // namespace kvrn
