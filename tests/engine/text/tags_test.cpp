#include "engine/text/tags.h"

#include <gtest/gtest.h>

#include "engine/text/display_order.h"

namespace engine {
namespace {

TEST(TypedText, AddsOneLetterAStepAndStaysValid) {
  const std::string text = "a<b>\U0001F600<i>c</i></b> <u>";
  const TypedText steps[] = {
      {"a<b></b>", 0, "a", false},
      {"a<b>\U0001F600<i></i></b>", 0, "\U0001F600", false},
      {"a<b>\U0001F600<i>c</i></b>", 0, "c", false},
      {"a<b>\U0001F600<i>c</i></b> ", 0, " ", false},
      {"a<b>\U0001F600<i>c</i></b> <", 0, "<", false},
      {"a<b>\U0001F600<i>c</i></b> <u", 0, "u", false},
      {text, 0, ">", true},
      {text, 0, ">", true},
  };
  for (int printed = 0; printed < std::ssize(steps); ++printed) {
    SCOPED_TRACE(printed);
    TypedText step = typedText(text, printed);
    EXPECT_EQ(step.text, steps[printed].text);
    EXPECT_EQ(step.character, steps[printed].character);
    EXPECT_EQ(step.complete, steps[printed].complete);
  }
  EXPECT_TRUE(typedText("", 0).complete);
}

TEST(DisplayOrder, ShapesAndTurnsArabicOnly) {
  const std::pair<std::string, std::string> cases[] = {
      {"اللغة العربية", "ﺔﻴﺑﺮﻌﻟﺍ ﺔﻐﻠﻟﺍ"},
      {"العربية", "ﺔﻴﺑﺮﻌﻟﺍ"},
      // Lam and alef join to one letter.
      {"سلام", "ﻡﻼﺳ"},
      // Diacritics are drawn before their letters, and Western digits stay in their order.
      {"بَ 120", "120 \u064e\ufe8f"},
      {"Hello (1, 2)!", "Hello (1, 2)!"},
      {"Hi\nالعربية", "Hi\nﺔﻴﺑﺮﻌﻟﺍ"},
      // Tags move as a whole.
      {"<b>العربية</b> <color=#00ff00>ok</color>", ">/color<ok>color=#00ff00< >/b<ﺔﻴﺑﺮﻌﻟﺍ>b<"},
      {"<i>ok</i>", ">i<ok>/i<"},
  };
  for (auto& [text, shown] : cases) EXPECT_EQ(toDisplayOrder(text), shown) << text;
}

}  // namespace
}  // namespace engine
