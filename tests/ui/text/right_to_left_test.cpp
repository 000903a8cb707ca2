/*
 * Checks how Arabic texts are laid out in a label that breaks its lines from the left. The letters
 * are in display order, so reading begins at the end of the string; LocalizeLayoutText therefore
 * stacks wrapped lines upwards with a negative spacing, aligns them to the right and puts blanks
 * in front to fill the first line. In the fixture, show sets a text and steps the clock once,
 * which gives the layout its turn. The numbers count letters: at size 10, a box of 100 has ten on
 * a line.
 */
#include "ui/text/right_to_left.h"

#include <gmock/gmock.h>

#include "core/local_data.h"
#include "engine/base/text.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/fit_to_content.h"
#include "launch/patch/patch_mgr.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/test_clock.h"
#include "ui/manager/ui_manager.h"
#include "ui/text/rich_text_link.h"
#include "ui/text/text_fitting.h"

namespace kvrn {
namespace {

struct RightToLeftTest : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<LocalData> data = make<LocalData>();
  Ref<Font> font = makeFixedFont();
  SceneObject* window = SceneObject::create("Window");
  Label* label = nullptr;
  LocalizeLayoutText* layout = nullptr;

  RightToLeftTest() {
    hotfix<& PatchMgr::GetLocalData> = [this](PatchMgr*) { return data; };
    data->m_Language = "AR";
    window->add<Canvas>();
    SceneObject* object = SceneObject::create("Text", &window->transform());
    object->transform().makeRect().setSize({100, 40});
    label = object->add<Label>();
    label->setFont(font);
    label->setFontSize(10);
    layout = object->add<LocalizeLayoutText>();
    // A step before the first text, so that the layout has had its start by the time show is
    // called.
    clock.step(0.1);
  }
  void show(const std::string& text) {
    label->setText(text);
    clock.step(0.1);
  }
};

const std::string kLetter = "\u0628";  // one in Arabic
std::string letters(int count) {
  std::string text;
  while (count-- > 0) text += kLetter;
  return text;
}

TEST_F(RightToLeftTest, WrappedTextsAreFilledUpAndStackedUpwards) {
  const std::string text = letters(6) + " " + letters(8);
  show(text);
  // Four blanks fill the line up; a fifth would move a word.
  EXPECT_EQ(label->text(), "    " + text);
  EXPECT_EQ(label->lineSpacing(), -1);
  EXPECT_EQ(label->alignment(), TextAnchor::UpperRight);
  clock.step(0.1, 3);
  // Three more steps must not fill up what is already filled.
  EXPECT_EQ(label->text(), "    " + text);

  show(letters(4));
  EXPECT_EQ(label->text(), letters(4));
  EXPECT_EQ(label->lineSpacing(), 1);
  show(letters(4) + "\n" + letters(4));
  // Lines that the text breaks itself don't count as wrapped, so they keep their order from top to
  // bottom.
  EXPECT_EQ(label->lineSpacing(), 1);

  // Where no blank finds room, there is none.
  show(letters(10) + " " + letters(10));
  EXPECT_EQ(label->text(), letters(10) + " " + letters(10));

  // Other letters, and other languages, are left as they are.
  show("plain text that wraps");
  EXPECT_EQ(label->text(), "plain text that wraps");
  EXPECT_EQ(label->alignment(), TextAnchor::UpperLeft);
  layout->SetForceFix(true);
  layout->ApplayLanguageSetting();
  // Forced, the alignment turns even for a text without Arabic letters.
  EXPECT_EQ(label->alignment(), TextAnchor::UpperRight);
  layout->SetForceFix(false);
  show(text);
  // The copy is made from a label that is already turned. It has to take over what the label was
  // like before, or it would later restore -1 and UpperRight as if they were the original.
  auto* copied = copy(&label->object(), &window->transform())->get<LocalizeLayoutText>();
  data->m_Language = "EN";
  for (auto* each : {layout, copied}) {
    each->ApplayLanguageSetting();
    EXPECT_EQ(each->bindingText->lineSpacing(), 1);
    EXPECT_EQ(each->bindingText->alignment(), TextAnchor::UpperLeft);
  }
}

TEST_F(RightToLeftTest, ScriptsChangeTheLayoutAtOnce) {
  const std::string text = letters(6) + " " + letters(8);
  for (const char* language : {"EN", "AR"}) {
    data->m_Language = language;
    show(text);
    UIManager::Motor_SetTextAlignment(label, TextAnchor::LowerCenter);
    EXPECT_EQ(label->alignment(), TextAnchor::LowerCenter);
    UIManager::Motor_SetTextAlignment(label, TextAnchor::UpperLeft);
    UIManager::Motor_SetTextLineSpacing(label, 2);
    // In Arabic the wrapped text has -2 for the 2 that was asked for, so the sign is left out.
    EXPECT_EQ(std::abs(label->lineSpacing()), 2);
  }
  // The last round was in Arabic, where UpperLeft turns into UpperRight; LowerCenter has no side
  // to swap and stayed as it was.
  EXPECT_EQ(label->alignment(), TextAnchor::UpperRight);
}

// Read from the right, from the top to the bottom.
TEST_F(RightToLeftTest, WhatIsTooLongLosesItsEnd) {
  const std::string wrapped = "\u0628\u0629 " + letters(5) + " " + letters(8);
  label->transform().rect()->setSize({100, 10});
  for (bool bestFit : {false, true}) {
    label->setBestFit(bestFit);
    show(wrapped);
    ASSERT_EQ(label->textLayout().lineCount(), 1);
    // The line has room for ten letters: the last word has 8, and the 5 before it don't fit as
    // well. The end of the string stays, because reading begins there.
    EXPECT_EQ(label->textLayout().visibleCount(), 8) << bestFit;
    EXPECT_EQ(label->lineSpacing(), -1);
  }

  // With dots, too.
  SceneObject* object = SceneObject::create("Dots", &window->transform());
  object->transform().makeRect().setSize({100, 20});
  auto* dots = object->add<TruncateWithSuffixText>();
  dots->setFont(font);
  dots->setFontSize(10);
  object->add<LocalizeLayoutText>();
  dots->setText("<b>" + letters(6) + " " + letters(3) + "</b> " + letters(3));
  clock.step(0.1, 2);
  // The dots stand where reading ends, at the front, and within the tag that is cut, so that it
  // still closes. 3 dots, 3 letters, a blank and 3 letters are the ten of the line.
  EXPECT_EQ(dots->StripLengthWithSuffix(dots->text()),
            "<b>..." + letters(3) + "</b> " + letters(3));
  dots->linesNum = 2;
  dots->setText(letters(9) + " " + letters(4) + " " + letters(9));
  clock.step(0.1, 2);
  // Both lines have ten again: 3 dots, 2 letters, a blank and 4 letters, then a blank and 9
  // letters.
  EXPECT_EQ(dots->StripLengthWithSuffix(dots->text()),
            "..." + letters(2) + " " + letters(4) + "\n " + letters(9));
}

TEST_F(RightToLeftTest, OnlyWhatIsntCentredIsFilledUp) {
  const std::string text = letters(6) + " " + letters(8);
  show(text);
  UIManager::Motor_SetTextAlignment(label, TextAnchor::UpperCenter);
  // Blanks at one side would push a centred text off its middle. They go at once, without a step.
  EXPECT_EQ(label->text(), text);
  UIManager::Motor_SetTextAlignment(label, TextAnchor::UpperLeft);
  EXPECT_EQ(label->text(), "    " + text);
}

TEST_F(RightToLeftTest, ABoxThatComesLaterIsFilledUp) {
  const std::string text = letters(6) + " " + letters(8);
  show(text);
  label->transform().rect()->setSize({90, 40});
  clock.step(0.1);
  // Nine letters fit into 90 pixels, so the first word of 6 takes 3 blanks. At size 9 there is
  // room for ten again, and it takes 4.
  EXPECT_EQ(label->text(), "   " + text);
  label->setFontSize(9);
  clock.step(0.1);
  EXPECT_EQ(label->text(), "    " + text);

  // One that is as wide as its text comes to rest.
  auto* fit = label->object().add<FitToContent>();
  fit->setHorizontal(FitMode::Preferred);
  clock.step(0.1, 3);
  // Blanks would widen the text and with it the box, which would then have room for more. At rest
  // there are none, and 15 letters of 9 pixels make the width.
  EXPECT_EQ(label->text(), text);
  EXPECT_EQ(label->transform().rect()->rectangle().width, 15 * 9);
}

TEST_F(RightToLeftTest, AFontThatComesLaterIsMeasuredAnew) {
  const std::string text = letters(6) + " " + letters(8) + " " + letters(20);
  show(text);
  const std::string before = label->text();
  label->setFont(loadRealFont());
  clock.step(0.1);
  const std::string after = label->text();
  // The two fonts must lead to different blanks, or the test would prove nothing.
  EXPECT_NE(after, before);
  show(text);
  // The change of font must have given the same as setting the text anew with that font in place.
  EXPECT_EQ(label->text(), after);
}

TEST_F(RightToLeftTest, BlanksMayBeReplacedByOnesThatDontBreak) {
  label->object().add<TextSpaceReplacementUtil>();
  show(letters(6) + " " + letters(8));
  EXPECT_THAT(label->text(), testing::Not(testing::HasSubstr(" ")));
  EXPECT_THAT(label->text(), testing::EndsWith("\u00a0" + letters(8)));
  show("a <color=#ff0000>b c</color> <a href=x>d</a>");
  // The blank before href stays an ordinary one, as it is part of the tag and not of the text.
  EXPECT_EQ(label->text(), "a\u00a0<color=#ff0000>b\u00a0c</color>\u00a0<a href=x>d</a>");
}

// Both rewrite the text, each in answer to the other.
TEST_F(RightToLeftTest, TextsWithLinksAreWrittenOnce) {
  LocalizeLayoutText::EnableARSaveOptimization = false;
  SceneObject* object = SceneObject::create("Links", &window->transform());
  object->transform().makeRect().setSize({100, 40});
  auto* links = object->add<RichTextLink>();
  links->setFont(font);
  object->add<LocalizeLayoutText>();
  links->setText("b <color=red><a href='x'></a>" + letters(3) + " " + letters(4) + "</color> b  b");
  // Taken before a step: both have to come to rest within setText, and later steps may add neither
  // colours nor blanks.
  const std::string shown = links->text();
  clock.step(0.1, 2);
  EXPECT_EQ(links->text(), shown);
}

TEST_F(RightToLeftTest, TagsSurviveTheReordering) {
  for (const char* tags : {"<b>%</b>", "<i>%</i>", "<size=20>%</size>", "<color=red>%</color>",
                           "<color=#ff0000>%</color>", "<b><i>%</i></b>", "<a href=shop>%</a>"}) {
    const std::string text = replaceAll(tags, "%", kLetter);
    // A single letter has no order to turn round, so just its shape changes, and a tag that ended
    // up on the wrong side would show.
    const std::string shaped = toDisplayOrder(kLetter);
    EXPECT_EQ(QGUIRichTextParser::ConvertToArabicRichString(text), replaceAll(tags, "%", shaped));
  }
  EXPECT_THAT(
      QGUIRichTextParser::ConvertToArabicRichString("<color='#ff0000'>" + kLetter + "</color>"),
      testing::StartsWith("<color=#ff0000>"));
  // With a link inside, the quotes around the colour stay, while the call above drops them.
  const std::string link = "<color='#ff0000'><a href=shop>";
  EXPECT_THAT(QGUIRichTextParser::ConvertToArabicRichString(link + kLetter + "</a></color>"),
              testing::StartsWith(link));
}

TEST_F(RightToLeftTest, RowsAreTurnedWhileTheyAreShown) {
  SceneObject* row = SceneObject::create("Row");
  for (const char* name : {"A", "B", "C"}) SceneObject::create(name, &row->transform());
  auto order = [&] {
    std::string names;
    for (int i = 0; i < 3; ++i) names += row->transform().child(i)->object().name();
    return names;
  };
  auto* turned = row->add<ArabicSwapSibling>();
  // No step is needed: the children are turned when the component is added, and back when it is
  // disabled.
  EXPECT_EQ(order(), "CBA");
  turned->setEnabled(false);
  EXPECT_EQ(order(), "ABC");
}

TEST_F(RightToLeftTest, TheLanguageHasItsOwnName) {
  EXPECT_EQ(Languages::GetConvertArabicString("العربية"), "ﺔﻴﺑﺮﻌﻟﺍ");
  // The words change places as well as the letters, since the result is in display order.
  EXPECT_EQ(Languages::GetConvertArabicString("اللغة العربية"), "ﺔﻴﺑﺮﻌﻟﺍ ﺔﻐﻠﻟﺍ");
  EXPECT_EQ(Languages::GetConvertArabicString("English"), "English");
}

}  // namespace
}  // namespace kvrn
