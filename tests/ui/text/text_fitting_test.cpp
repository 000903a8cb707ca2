/*
 * Checks how texts are made to fit their boxes, by a smaller font size or by cutting them and
 * adding dots. The fixture hangs labels below a window with a canvas and gives them a fixed font,
 * in which a letter is as wide as the font size; the expected numbers follow from that. Sizes are
 * read after a step of the clock, in which the components do their work, while
 * StripLengthWithSuffix is called directly.
 */
#include "ui/text/text_fitting.h"

#include <gmock/gmock.h>

#include "engine/canvas/canvas.h"
#include "engine/canvas/child_layout.h"
#include "support/captured_log.h"
#include "support/fonts.h"
#include "support/test_clock.h"

namespace kvrn {
namespace {

struct TextFitting : testing::Test {
  TestClock clock;
  CapturedLog log;
  Ref<Font> font = makeFixedFont();
  SceneObject* window = SceneObject::create("Window");

  TextFitting() { window->add<Canvas>(); }

  // At font size 10, a box 100 wide holds ten letters a line.
  template <class T>
  T* text(Vec2 size) {
    SceneObject* object = SceneObject::create("Text", &window->transform());
    object->transform().makeRect().setSize(size);
    T* label = object->add<T>();
    label->setFont(font);
    label->setFontSize(10);
    return label;
  }
};

TEST_F(TextFitting, LettersAreAsLargeAsFits) {
  auto* label = text<Label>({100, 40});
  label->setMinSize(8);
  label->setMaxSize(30);
  auto* fitter = label->object().add<TextFontSizeFitter>();
  auto sizeOf = [&](const std::string& content) {
    label->setText(content);
    clock.step(0.1);
    return label->fontSize();
  };
  EXPECT_EQ(sizeOf("abc"), 30);
  // Four letters at 25 fill the 100 exactly. Three would fit at 33, so the largest size held them
  // at 30.
  EXPECT_EQ(sizeOf("abcd"), 25);
  EXPECT_EQ(sizeOf("ab cd"), 20);
  EXPECT_EQ(sizeOf("much too long for all of these sizes, and by far"), 8);
  fitter->_maxLines = 1;
  // Six characters in one line: 6 * 16 = 96 fits, 6 * 17 = 102 doesn't.
  EXPECT_EQ(sizeOf("ab cde"), 16);

  // Fonts often come later than their text.
  label->setFont(nullptr);
  // This step runs without a font. The same text has to be fitted again once the font is there,
  // though its content stays the same.
  sizeOf("ab cd");
  fitter->_maxLines = 99;
  label->setFont(font);
  EXPECT_EQ(sizeOf("ab cd"), 20);

  // What may go beyond its box has the sizes that it came with.
  label->setTruncate(false);
  label->setBestFit(true);
  sizeOf("abc");
  EXPECT_FALSE(label->bestFit());
  EXPECT_EQ(label->maxSize(), 30);
}

TEST_F(TextFitting, GoesByTheSizeThatALayoutGives) {
  SceneObject* row = SceneObject::create("Row", &window->transform());
  row->transform().makeRect().setSize({100, 40});
  auto* layout = row->add<RowLayout>();
  layout->setControlsWidth(true);
  layout->setExpandsWidth(true);
  auto* label = text<Label>({500, 40});
  label->transform().setParent(&row->transform());
  label->setMinSize(8);
  label->setMaxSize(30);
  label->setText("abcd");
  label->object().add<TextFontSizeFitter>();
  clock.step(0.1);
  // At its own width of 500 the label would reach 30. Only the row's 100 gives 25, so the layout's
  // width must count within this one step.
  EXPECT_EQ(label->fontSize(), 25);
}

TEST_F(TextFitting, WhatIsTooLongEndsWithDots) {
  auto* label = text<TruncateWithSuffixText>({100, 40});
  auto shown = [&](const std::string& content, int lines) {
    label->linesNum = lines;
    return label->StripLengthWithSuffix(content);
  };
  EXPECT_EQ(shown("0123456789", 1), "0123456789");
  // The dots need room as well: seven letters and three dots make the ten that fit.
  EXPECT_EQ(shown("0123456789a", 1), "0123456...");
  EXPECT_EQ(shown("0123456789abcdefghijklm", 2), "0123456789\nabcdefg...");
  EXPECT_EQ(shown("01<color=red>234</color>56789abc", 1), "01<color=red>234</color>56...");
  // Tags take no room, and the dots go before the closing tag, so that it still closes what was
  // opened.
  EXPECT_EQ(shown("01<b>23456789abc</b>", 1), "01<b>23456...</b>");

  // A centred one is as wide as what it shows.
  label->setAlignment(TextAnchor::MiddleCenter);
  label->renderWidth = 80;
  label->linesNum = 1;
  label->setText("0123456789");
  clock.step(0.1);
  EXPECT_EQ(label->transform().rect()->sizeDelta().x, 80);
  // 80 holds eight letters of size 10, five digits and three dots, with four vertices each.
  EXPECT_EQ(label->drawSlot().mesh().vertices.size(), 8u * 4);
  label->setText("012");
  clock.step(0.1);
  EXPECT_EQ(label->transform().rect()->sizeDelta().x, 30);
  // The text stays "012"; the width has to follow the font alone.
  label->setFont(loadRealFont());
  clock.step(0.1);
  EXPECT_LT(label->transform().rect()->sizeDelta().x, 25);
}

}  // namespace
}  // namespace kvrn
