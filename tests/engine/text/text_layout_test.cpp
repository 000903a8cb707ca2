/*
 * Lays out short strings and checks line breaks, best fit, positions, carets, tags and preferred
 * sizes. The fixed font makes each letter as wide as its size and each line as high, so expected
 * numbers are multiples of 20 at the usual size. A test starts from settings, changes what it is
 * about and calls layout, which refills the one TextLayout that is then read. A drawn letter has
 * four vertices and a blank has none, while counts and carets go by units of text and include
 * blanks and tags.
 */
#include "engine/text/text_layout.h"

#include <gmock/gmock.h>

#include "support/fonts.h"

namespace engine {
namespace {

using testing::ElementsAre;

class TextLayoutTest : public testing::Test {
 protected:
  TextSettings settings(float width, float height, int size = 20) {
    TextSettings settings;
    settings.font = font;
    settings.fontSize = size;
    settings.extents = {width, height};
    settings.pivot = {0, 1};  // the upper left corner is (0, 0)
    return settings;
  }
  // The upper left corners of the letters.
  std::vector<std::pair<float, float>> corners() {
    std::vector<std::pair<float, float>> result;
    // The first of a letter's four vertices is its upper left corner.
    for (size_t i = 0; i < layout.vertices().size(); i += 4) {
      result.emplace_back(layout.vertices()[i].position.x, layout.vertices()[i].position.y);
    }
    return result;
  }

  Ref<Font> font = makeFixedFont();
  TextLayout layout;
};

TEST_F(TextLayoutTest, WrapsTruncatesAndFits) {
  struct Case {
    std::string text;
    float width, height;
    void (*change)(TextSettings&);
    // count is how many units of the text are visible, blanks included; letters is how many are
    // drawn. bestFitSize is 0 where best fit is off.
    int lines, count, letters, bestFitSize;
  };
  auto plain = [](TextSettings&) {};
  auto bestFit = [](TextSettings& s) { s.bestFit = true, s.minSize = 10, s.maxSize = 20; };
  const Case cases[] = {
      {"ab cd ef", 120, 40, plain, 2, 8, 6, 0},
      {"ab cd ef", 120, 20, plain, 1, 6, 4, 0},
      {"ab cd ef", 120, 20, bestFit, 1, 8, 6, 15},
      {"ab cd ef", 120, 19, plain, 0, 0, 0, 0},
      {"ab cd ef", 120, 20, [](TextSettings& s) { s.truncate = false; }, 2, 8, 6, 0},
      {"ab cd ef", 120, 20, [](TextSettings& s) { s.wrap = false; }, 1, 8, 6, 0},
      {"ab cd ef", 120, 20, [](TextSettings& s) { s.scaleFactor = 0.75f; }, 1, 6, 4, 0},
      // Stacked upwards, the first lines go.
      {"ab cde fg", 120, 20, [](TextSettings& s) { s.lineSpacing = -1; }, 1, 2, 2, 0},
      {"ab cde fg", 60, 50, [](TextSettings& s) { s.lineSpacing = -1; }, 2, 6, 5, 0},
      // A word that is wider than a line is torn, but best fit makes it smaller instead.
      {"abcdef", 80, 40, plain, 2, 6, 6, 0},
      {"abcdef", 80, 40, bestFit, 1, 6, 6, 13},
      {"abcdef", 30, 40, bestFit, 2, 6, 6, 10},
      {"ab", 0, 40, [](TextSettings& s) { s.bestFit = true, s.minSize = 0; }, 2, 2, 2, 1},
      // A no-break space holds words together; blanks at the end of a line may stand out.
      {"ab cd\u00a0ef", 120, 40, plain, 2, 8, 6, 0},
      {"ab cd\u00a0e", 100, 40, plain, 2, 7, 5, 0},
      {"abcdef   g", 120, 40, plain, 2, 10, 7, 0},
      {"a\nb\n", 120, 60, plain, 3, 4, 2, 0},
      {"", 120, 60, plain, 1, 0, 0, 0},
      // Lower than a line.
      {"", 120, 15, plain, 0, 0, 0, 0},
      {"a\n", 120, 20, plain, 1, 2, 1, 0},
      {"ab", 120, 60, [](TextSettings& s) { s.fontSize = 0; }, 1, 2, 0, 0},
      // Scripts without blanks break anywhere, but never before a full stop.
      {"你好世界。", 80, 60, plain, 2, 5, 5, 0},
      // One emoji is two units, half of one is nothing to see.
      {"a\U0001F600\xED\xA0\xBD", 120, 20, plain, 1, 4, 2, 0},
  };
  // "ab cd " fills 6 * 20 = 120, so "ef" needs a second line, and a height of 20 cuts it. Best fit
  // gets all eight units into one line at 120 / 8 = 15, and "abcdef" into 80 at 13, as 14 * 6 = 84
  // is too wide. At a width of 30 even the minimum of 10 needs two lines. A scale factor of 0.75
  // changes nothing in the breaks: it shrinks the box along with the letters.
  for (const Case& c : cases) {
    SCOPED_TRACE(c.text + " in " + std::to_string(c.width) + " x " + std::to_string(c.height));
    TextSettings asked = settings(c.width, c.height);
    c.change(asked);
    ASSERT_TRUE(layout.layout(c.text, asked));
    EXPECT_EQ(layout.lineCount(), c.lines);
    EXPECT_EQ(layout.visibleCount(), c.count);
    EXPECT_EQ(layout.vertices().size(), 4 * c.letters);
    EXPECT_EQ(layout.bestFitSize(), c.bestFitSize);
  }
  // Settings without a font can't be laid out, and layout says so by returning false.
  EXPECT_FALSE(layout.layout("ab", TextSettings{}));
}

TEST_F(TextLayoutTest, PlacesLinesByAnchorPivotAndSpacing) {
  TextSettings asked = settings(100, 100);
  // "ab cde" would be 120 wide, so it breaks after the blank. Seven carets belong to six units:
  // one before each and one at the end.
  layout.layout("ab cde", asked);
  EXPECT_THAT(corners(), ElementsAre(std::pair(0, 0), std::pair(20, 0), std::pair(0, -20),
                                     std::pair(20, -20), std::pair(40, -20)));
  EXPECT_THAT(layout.carets(), ElementsAre(0, 20, 40, 0, 20, 40, 60));

  asked.anchor = TextAnchor::LowerRight;
  // With the pivot in the middle the box runs from -50 to 50. The second line, "bcde", is 80 wide
  // and starts at 50 - 80 = -30. The first holds "a" and a blank that doesn't count for the
  // alignment, so it starts at 50 - 20 = 30.
  asked.pivot = {0.5f, 0.5f};
  layout.layout("a bcde", asked);
  EXPECT_EQ(corners()[0], std::pair(30.f, -10.f));
  EXPECT_EQ(corners()[1], std::pair(-30.f, -30.f));

  // Negative spacing puts the first line at the bottom.
  asked = settings(100, 100);
  asked.anchor = TextAnchor::MiddleCenter;
  // Lines are 20 * 1.5 = 30 apart, so the block is 50 high and reaches from -25 to -75 when
  // centred. The first line takes the lower place, with its top at -75 + 20 = -55.
  asked.lineSpacing = -1.5f;
  layout.layout("abcde\nb", asked);
  EXPECT_EQ(corners()[0], std::pair(0.f, -55.f));
  EXPECT_EQ(corners()[5], std::pair(40.f, -25.f));
}

TEST_F(TextLayoutTest, LinesFromRightToLeftGoDown) {
  TextSettings asked = settings(65, 100);
  asked.rightToLeft = true;
  // Negative spacing, which stacks other text upwards, makes no difference here: both rounds
  // expect the same places.
  for (float spacing : {1.f, -1.f}) {
    asked.lineSpacing = spacing;
    ASSERT_TRUE(layout.layout("<b>אב</b> גדה", asked));
    // Before each unit, tags and the blank at the end of the line included.
    EXPECT_THAT(layout.carets(), ElementsAre(40, 40, 40, 40, 20, 0, 0, 0, 0, 0, 60, 40, 20, 0));
    ASSERT_EQ(layout.lineCount(), 2);
    EXPECT_EQ(layout.lines()[0].top, 0);
    EXPECT_EQ(layout.lines()[1].top, -20);
    EXPECT_THAT(corners(), ElementsAre(std::pair(0, 0), std::pair(20, 0), std::pair(0, -20),
                                       std::pair(20, -20), std::pair(40, -20)));
  }
  // Nothing turns without a letter that runs to the left.
  layout.layout("ab ", asked);
  EXPECT_THAT(layout.carets(), ElementsAre(0, 20, 40, 60));
}

TEST_F(TextLayoutTest, TagsStyleAndCountButDrawNothing) {
  TextSettings asked = settings(1000, 100);
  asked.color = {1, 1, 1, 0.5f};
  layout.layout("<color=#ff000000>x</color> y", asked);
  ASSERT_EQ(layout.vertices().size(), 8);
  // The alpha of the tag's colour is 0, and the letter still gets its four vertices. The untagged
  // letter takes the alpha of the settings, 0.5 * 255 rounded to 128.
  EXPECT_EQ(layout.vertices()[0].color, (Color32{255, 0, 0, 0}));
  EXPECT_EQ(layout.vertices()[4].color, (Color32{255, 255, 255, 128}));
  // The tags count in full: 17 + 1 + 8 units up to the closing tag, then a blank and the "y".
  EXPECT_EQ(layout.visibleCount(), 28);

  struct Case {
    std::string text;
    size_t letters;
  };
  const Case cases[] = {
      {"<b>a<i>b</b>c</i>", 3},
      {"<COLOR='red'>a</COLOR><size = \"30\">b</size>", 2},
      {"<a href=shop>buy</a>", 3},
      {"a < b > c", 5},
      {"<b>open", 7},
      {"closed</b>", 10},
      {"<u>x</u>", 8},
      {"<color=nothing>x</color>", 24},
      {"<<b>>x</b>", 3},
  };
  // Tags may cross each other, and case, quotes and blanks within them don't matter. One that is
  // unknown, has no partner or has a value that can't be read is drawn as text: "<b>open" shows
  // all 7 letters.
  for (const Case& c : cases) {
    layout.layout(c.text, asked);
    EXPECT_EQ(layout.vertices().size(), 4 * c.letters) << c.text;
  }
  asked.richText = false;
  layout.layout("<b>a</b>", asked);
  EXPECT_EQ(layout.vertices().size(), 4 * 8);
}

TEST_F(TextLayoutTest, PreferredSizesUseThePlainFontSize) {
  TextSettings asked = settings(120, 0);
  // Best fit could go up to 40, but preferred sizes ignore it and use 20. The scale factor
  // multiplies the result.
  asked.bestFit = true;
  asked.maxSize = 40;
  asked.scaleFactor = 2;
  // The widest line counts, here "ab cd" with five units including the blank.
  EXPECT_EQ(layout.preferredWidth("ab cd\nefg", asked), 5 * 20 * 2);
  // The height of 0 in the settings doesn't cut anything; the width of 120 still decides the
  // breaks, which gives two lines.
  EXPECT_EQ(layout.preferredHeight("ab cd ef", asked), 2 * 20 * 2);
  EXPECT_EQ(layout.preferredWidth("<size=30>a</size>b", asked), (30 + 20) * 2);
  EXPECT_EQ(layout.preferredWidth("ab", TextSettings{}), 0);
}

}  // namespace
}  // namespace engine
