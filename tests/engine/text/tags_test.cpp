#include "engine/text/tags.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"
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
      // Tags stay around their letters, which join across them.
      {"<b>العربية</b> <color=#00ff00>ok</color>", "<color=#00ff00>ok</color> <b>ﺔﻴﺑﺮﻌﻟﺍ</b>"},
      {"نعم <i>ok</i> hi <i>نعم</i>", "<i>ﻢﻌﻧ</i> <i>ok</i> hi ﻢﻌﻧ"},
      {"<b>نع<i>م</i></b> <b>a<i>b</b>c</i>", "<b>a<i>b</i></b><i>c</i> <b><i>ﻢ</i>ﻌﻧ</b>"},
      {"<a href=x>hi نعم</a>", "<a href=x>ﻢﻌﻧ hi</a>"},
      // On each line anew.
      {"<b>hi\nنعم</b>\nok <i>نعم</i>", "<b>hi</b>\n<b>ﻢﻌﻧ</b>\n<i>ﻢﻌﻧ</i> ok"},
  };
  for (auto& [text, shown] : cases) EXPECT_EQ(toDisplayOrder(text), shown) << text;
}

// Any player can write any number of marks into a chat.
TEST(DisplayOrder, FollowsMarksOfDirectionAsDeepAsAnybodyWrites) {
  auto shown = [](std::string text) {
    std::string order = toDisplayOrder(text);
    for (auto mark : {"\u202a", "\u202b", "\u2066", "\u2069", "\r"})
      order = replaceAll(order, mark, "");
    return order;
  };
  auto times = [](int count, const std::string& text) {
    return join(std::vector<std::string>(count, text), "");
  };
  const std::string toRight = "\u202a", toLeft = "\u202b", words = "a \u05d0", turned = "\u05d0 a";
  EXPECT_EQ(shown(times(59, toRight) + toLeft + words), turned);
  EXPECT_EQ(shown(times(60, toRight) + toLeft + words), words);
  // Names side by side aren't deep.
  const std::string name = "\u2066" + words + "\u2069";
  EXPECT_EQ(shown(times(99, name)), times(99, words));
  EXPECT_EQ(shown("\u2066\r\u2069" + words), turned);
}

}  // namespace
}  // namespace engine
