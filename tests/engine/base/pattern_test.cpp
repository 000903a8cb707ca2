/*
 * Checks regular expression search and replacement on UTF-16 text, where every position and length
 * counts units and not characters. find, findAll and replace answer with a Result, and GaveUp is
 * kept apart from NotFound so that a search that costs too much is not taken for a miss. matches
 * and replaced take UTF-8 instead.
 */
#include "engine/base/pattern.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace engine;
using Result = Pattern::Result;

TEST(Pattern, FindsPiecesAndGroupsInUnits) {
  Pattern link("<a href=([^>\\n\\s]+)>(.*?)(</a>)(x)?", Pattern::DotMatchesNewline);
  PatternMatch match;
  std::u16string text = u"\U0001F600<a href=shop>to\nthe</a> <a href=b></a>";
  ASSERT_EQ(link.find(text, &match), Result::Found);
  EXPECT_EQ(match.start(), 2u);
  EXPECT_EQ(match.text(1), u"shop");
  // The emoji takes units 0 and 1, the tag starts at 2, and the eleven letters of "a href=shop"
  // after its bracket end at 13, so the text behind ">" starts at 15.
  EXPECT_EQ(match.groups[2].start, 15u);
  EXPECT_EQ(match.text(2), u"to\nthe");
  // The whole match and four groups make five. A group that took no part keeps its place and is
  // marked as not found.
  ASSERT_EQ(match.groups.size(), 5u);
  EXPECT_FALSE(match.groups[4].found);

  std::vector<PatternMatch> matches;
  ASSERT_EQ(link.findAll(text, matches), Result::Found);
  ASSERT_EQ(matches.size(), 2u);
  EXPECT_EQ(matches[1].text(1), u"b");
  EXPECT_EQ(link.find(text, &match, matches[1].start() + 1), Result::NotFound);
}

TEST(Pattern, SyntaxOfTheScripts) {
  struct {
    std::string pattern;
    int options;
    std::string text;
    bool found;
  } rows[] = {
      {"AB", Pattern::None, "xab", false},
      {"AB|É", Pattern::IgnoreCase, "xab", true},
      {"É", Pattern::IgnoreCase, "é", true},
      {"a.b", Pattern::None, "a\nb", false},
      {"a.b", Pattern::None, "a\rb", true},
      {"a.b", Pattern::DotMatchesNewline, "a\nb", true},
      {"^b", Pattern::None, "a\nb", false},
      {"[\\u4e00-\\u9fa5]{2}", Pattern::None, "ab中文", true},
      {"^..$", Pattern::None, "\U0001F600", true},     // two units
      {"\\ud83d", Pattern::None, "\U0001F600", true},  // half of a pair
      {"^\\d+$", Pattern::None, "12٣", true},          // digits of any script
      {"\\s", Pattern::None, "\u3000", true},
      {"\\bмат\\b", Pattern::None, "автомат", false},
      {"", Pattern::None, "", true},
  };
  for (auto& row : rows) {
    EXPECT_EQ(Pattern(row.pattern, row.options).matches(row.text), row.found) << row.pattern;
  }
}

TEST(Pattern, Replaces) {
  struct {
    std::string pattern, text, replacement, expected;
  } rows[] = {
      {"<b[^>]*?>(.+?)</b>", "a<b>x</b><b c>y</b>", "$1", "axy"},
      {"(a)(b)?", "ac", "[$2$1$0]", "[aa]c"},
      {"a", "a", "$$1 $ $x $9", "$1 $ $x $9"},
      {"(a)(?<tail>b)", "ab", "${2}1${1}0${tail}", "b1a0b"},
      {"(a)", "a", "${2} ${no} ${} ${1", "${2} ${no} ${} ${1"},
      {"x*", "ab", "-", "-a-b-"},
      {"q", "ab", "-", "ab"},
  };
  // A group that took no part yields nothing, so "[$2$1$0]" on "a" gives "[aa]", while a reference
  // to a group the pattern lacks stays as written. "x*" matches emptily before a, before b and at
  // the end.
  for (auto& row : rows) {
    EXPECT_EQ(Pattern(row.pattern).replaced(row.text, row.replacement), row.expected);
  }

  // The first match covers "ab", the two units of the emoji and "y", the second the last "ab": 5 +
  // 2 = 7 stars.
  std::u16string text = u"xab\U0001F600yab";
  Pattern("ab.+?y|ab").replace(text, [](const PatternMatch& match) {
    return std::u16string(match.text().size(), u'*');
  });
  EXPECT_EQ(text, u"x*******");
}

TEST(Pattern, RejectsWhatIsNone) {
  for (auto pattern : {"(", "[a", "*a", "(*UTF)a", "\\"}) {
    EXPECT_THROW(Pattern{pattern}, PatternError) << pattern;
  }
}

TEST(Pattern, GivesUpInsteadOfTryingForEver) {
  // The nested repetitions can share out the run of x in exponentially many ways. The leading b is
  // found at once, yet replace has to leave it alone too when the rest of the search gives up.
  Pattern pattern("b|(x+x+)+[yz]");
  std::u16string text = u"b" + std::u16string(5000, u'x');
  const std::u16string before = text;
  EXPECT_EQ(pattern.find(text), Result::Found);
  EXPECT_EQ(pattern.find(text, nullptr, 1), Result::GaveUp);
  EXPECT_EQ(pattern.replace(text, u"-"), Result::GaveUp);
  EXPECT_TRUE(text == before);
  EXPECT_FALSE(pattern.matches(std::string(5000, 'x')));
  // Each letter is found, but only after a look at all the others.
  std::vector<PatternMatch> matches;
  // Looking to the end from each of 100,000 places adds up to about 5 billion steps.
  EXPECT_EQ(Pattern("(?:a|b)*c|a").findAll(std::u16string(100'000, u'a'), matches), Result::GaveUp);
  // None is found, after as many looks.
  EXPECT_EQ(Pattern("(?:a|b)+[cd]").find(std::u16string(60'000, u'a')), Result::GaveUp);
}

// Some places at a time, which nobody is to notice.
TEST(Pattern, LongTextsAreSearchedAtEveryPlace) {
  std::u16string text(60'000, u'a');
  PatternMatch match;
  for (size_t place = 0; place < 1000; ++place) {
    text[place] = u'b';
    ASSERT_EQ(Pattern("b").find(text, &match), Result::Found) << place;
    EXPECT_EQ(match.start(), place);
    text[place] = u'a';
  }
  // Only where the search begins.
  text.assign(60'000, u'b');
  text[0] = u'a';
  // If a long text is searched in pieces, \G must not match where a later piece begins, though
  // every place but the first holds a b.
  EXPECT_EQ(Pattern("\\Gb").find(text), Result::NotFound);
}

TEST(Pattern, GivesUpOnAPieceThatEndsBeforeItsStart) {
  std::vector<PatternMatch> matches;
  // The lookahead passes two units and \K moves the start there, so the piece would start at 2 and
  // end at 0.
  EXPECT_EQ(Pattern("(?(DEFINE)(\\K))(?=..(?1))").findAll(u"abcd", matches), Result::GaveUp);
}

TEST(Pattern, LongTextsNeedNoLongStack) {
  std::u16string text(200'000, u'a');
  EXPECT_EQ(Pattern("^(a|b)*$").find(text), Result::Found);
}
