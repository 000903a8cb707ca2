/*
 * Checks the text helpers, which keep strings as UTF-8 but count and cut them in UTF-16 units. A
 * cut can therefore leave half of a surrogate pair; such halves are carried as three bytes each
 * and survive the way through utf16 and utf8, while wellFormed replaces those that stay alone. The
 * remaining tests cover letter case, order, splitting, trimming, replacing and a hash with fixed
 * results.
 */
#include "engine/base/text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;

TEST(Text, ConvertsBetweenBytesAndUnits) {
  struct {
    std::string text;
    std::u16string units;
  } rows[] = {
      {"", u""},
      {"aé中", u"aé中"},
      {"\U0001F600!", u"\U0001F600!"},
      {"\uFFFF\U00010000\U0010FFFF", u"\uFFFF\U00010000\U0010FFFF"},
      {std::string("a\0b", 3), std::u16string(u"a\0b", 3)},
      {"\xED\xA0\xBDx", {0xD83D, u'x'}},  // half of a pair
      {"x\xED\xB8\x80", {u'x', 0xDE00}},
  };
  for (auto& row : rows) {
    EXPECT_EQ(utf16(row.text), row.units) << row.text;
    EXPECT_EQ(utf8(row.units), row.text) << row.text;
    EXPECT_EQ(length16(row.text), row.units.size()) << row.text;
  }
}

TEST(Text, HalvesBecomeWholeWhenTheyMeet) {
  std::string typed;
  // Each round appends one half, so the text holds six bytes that are not valid UTF-8 until the
  // halves are joined into one character of four.
  for (size_t i = 0; i < 2; ++i) typed += substring16("\U0001F600", i, 1);
  EXPECT_EQ(utf8(utf16(typed)), "\U0001F600");
  EXPECT_EQ(wellFormed(typed), "\U0001F600");
  // Unit 2 is the second half of the pair, which has lost its partner.
  EXPECT_EQ(wellFormed(substring16("a\U0001F600b", 2)), "\uFFFDb");
}

TEST(Text, MalformedBytesAreReplaced) {
  struct {
    std::string_view bytes;
    std::string_view expected;
  } rows[] = {
      {"a\x80z", "a\uFFFDz"},                            // no lead
      {"\xE4\xB8", "\uFFFD"},                            // cut off
      {"\xE4\xB8z", "\uFFFDz"},                          // broken off
      {"\xC0\x80", "\uFFFD\uFFFD"},                      // longer than need be
      {"\xE0\x80\x80", "\uFFFD\uFFFD\uFFFD"},            //
      {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},  // beyond the last character
      {"\xF5\xFF", "\uFFFD\uFFFD"},                      //
      {"\xF8\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},  // no lead any more
  };
  // The beginning of a valid sequence is replaced as one, so E4 B8 gives a single mark. E0 80
  // can't begin any character, so there each byte gets its own.
  for (auto& row : rows) {
    EXPECT_EQ(utf8(utf16(row.bytes)), row.expected);
    EXPECT_EQ(wellFormed(row.bytes), row.expected);
  }
}

// The units are a at 0, 中 at 1, the emoji at 2 and 3, and b at 4. A length beyond the end is cut,
// and a start beyond it gives an empty text.
TEST(Text, PartsAreCountedInUnits) {
  EXPECT_EQ(substring16("a中\U0001F600b", 1, 1), "中");
  EXPECT_EQ(substring16("a中\U0001F600b", 2, 2), "\U0001F600");
  EXPECT_EQ(substring16("a中\U0001F600b", 4, 9), "b");
  EXPECT_EQ(substring16("ab", 5), "");
}

TEST(Text, LetterCaseOfAllScripts) {
  EXPECT_EQ(lowerInvariant("ABC ÀÉ ΑΣ ЖЯ 中1_"), "abc àé ασ жя 中1_");
  // ß stays because its capital form would be two letters.
  EXPECT_EQ(upperInvariant("abc àé ασ жя 中1_ß"), "ABC ÀÉ ΑΣ ЖЯ 中1_ß");
  EXPECT_TRUE(equalIgnoringCase("Res/Été.PNG", "res/éTÉ.png"));
  EXPECT_FALSE(equalIgnoringCase("a", "ab"));
}

TEST(Text, OrderIgnoringCase) {
  // "_" stands between the upper and the lower letters; pairs sort before U+E000.
  std::vector<std::string> names = {"\uFF21", "b", "\U0001F600", "_", "A", "aB", "a", ""};
  // Putting "_" after "b" means that upper letters are compared. "A" and "a" are equal then, and
  // the stable sort keeps them in their first order.
  std::stable_sort(names.begin(), names.end(),
                   [](auto& a, auto& b) { return compareIgnoringCase(a, b) < 0; });
  EXPECT_THAT(names, testing::ElementsAre("", "A", "a", "aB", "b", "_", "\U0001F600", "\uFF21"));
}

TEST(Text, SplitsJoinsTrimsAndReplaces) {
  EXPECT_THAT(split("a;;b;", ";"), testing::ElementsAre("a", "", "b", ""));
  EXPECT_THAT(split("", ";"), testing::ElementsAre(""));
  EXPECT_EQ(join({"a", "", "b"}, ", "), "a, , b");
  EXPECT_EQ(trim(" \t\u00A0\u3000a b\u2003\r\n"), "a b");
  EXPECT_EQ(trim(" \u3000"), "");
  EXPECT_EQ(trim("中"), "中");
  // The inserted text contains the searched one again and must not be searched itself, or this
  // would not end.
  EXPECT_EQ(replaceAll("aaa{0}b{0}", "{0}", "{0}x"), "aaa{0}xb{0}x");
  EXPECT_EQ(replaceAll("abc", "", "x"), "abc");
}

TEST(Text, HashStaysTheSameForGood) {
  EXPECT_EQ(textHash("", 352654597, false), 757602046);
  EXPECT_EQ(textHash("a", 352654597, false), -842352707);
  EXPECT_EQ(textHash("abc", 352654597, false), -320589142);
  EXPECT_EQ(textHash("abc", 5381, true), 1099313834);
  std::string withNul("abc\0d", 5);
  // With true the hash stops at the first NUL, with false it covers the whole length.
  EXPECT_EQ(textHash(withNul, 5381, true), textHash("abc", 5381, true));
  EXPECT_NE(textHash(withNul, 5381, false), textHash("abc", 5381, false));
}
