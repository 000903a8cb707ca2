/*
 * Checks the text filters as scripts reach them, by running Lua expressions and comparing their
 * joined results with a string. Patterns go into a match list, a replace list or numbered lists,
 * and the later calls in a test depend on what the earlier ones added, changed or cleared. The
 * calls ending in AB consult the match and replace lists together. The last test covers searching
 * and measuring text, which needs no patterns.
 */
#include "core/icu_binding.h"

#include "engine/script/script_fixture.h"

namespace kvrn {
namespace {

struct TextFilter : ScriptTest {
  TextFilter() { run("F = Kvrn.Utils.ICUBinding"); }
  // The results of one row arrive separated by spaces, so "true false" stands for two values. Rows
  // run in order on the same filters.
  void expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (auto& [expressions, results] : cases) EXPECT_EQ(text(expressions), results) << expressions;
  }
};

TEST_F(TextFilter, MatchesAndMasks) {
  // The pattern '(' doesn't compile and must not spoil its neighbours. The replace patterns run
  // one after another over the changed text: 'aby' becomes '**y', whose '*y' then fits the second
  // pattern, giving '***'. The emoji takes two UTF-16 units and so gets two stars.
  run(R"(
    F.icu_add_matchregex('b[ao]d') F.icu_add_matchregex('(')
    F.icu_add_replaceregex('ab') F.icu_add_replaceregex('\\*y') F.icu_add_replaceregex('😀'))");
  expect({
      {"F.icu_ApplyMatchFilter('a bad one'), F.icu_ApplyMatchFilter('BAD')", "true false"},
      {"F.icu_ApplyMatchFilter('xab'), F.icu_ApplyMatchFilterAB('xab')", "false true"},
      {"F.icu_ApplyMatchFilterAB('a bad one')", "true"},
      {"F.icu_ApplyReplaceFilter('xabzab'), F.icu_ApplyReplaceFilter('') == ''", "x**z** true"},
      {"F.icu_ApplyReplaceFilter('aby')", "***"},
      {"F.icu_ApplyReplaceFilter('é😀é')", "é**é"},
      {"F.icu_ApplyReplaceFilterAB('bod ab')", "*** **"},
  });
  run("F.icu_clear_matchregex() F.icu_clear_replaceregex()");
  // Empty lists match nothing and return the text as it was.
  expect({{"F.icu_ApplyMatchFilterAB('bad ab'), F.icu_ApplyReplaceFilterAB('bad ab')",
           "false bad ab"}});
}

// Missing and empty patterns are refused without creating a list. addFilterRegex counts numbered
// lists from 3, two more than MatchOtherFilterAt does, and the difference wraps: -2147483648 minus
// 2 is 2147483646 in 32 bits.
TEST_F(TextFilter, RefusesMissingPatterns) {
  run("F.icu_add_matchregex(nil) F.icu_add_replaceregex('') F.icu_add_other_filters(1, nil)");
  expect({{"F.icu_addFilterRegex(1, nil, true), F.icu_ApplyMatchFilterAB('hello')", "false false"},
          {"pcall(F.icu_MatchOtherFilterAt, 1, 'a') == true", "false"},
          {"F.icu_addFilterRegex(-2147483648, 'x', true)", "true"},
          {"F.icu_MatchOtherFilterAt(2147483646, 'x')", "true"}});
  log.expect("no filter list 1");
}

// Nested repeats over forty letters would need exponential time. Giving up skips that pattern
// alone, so 'c' is still masked and still matched.
TEST_F(TextFilter, PassesOverPatternsThatTakeTooLong) {
  run("F.icu_add_replaceregex('(a+)+b') F.icu_add_replaceregex('c') long = ('a'):rep(40) .. 'c'");
  expect({{"F.icu_ApplyReplaceFilter(long) == ('a'):rep(40) .. '*'", "true"},
          {"F.icu_ApplyMatchFilterAB(long)", "true"}});
}

TEST_F(TextFilter, NumberedLists) {
  // A failed add leaves no list behind, and a failed update keeps the old pattern. With one entry,
  // index 1 is already out of range. '$2$1' swaps the groups, so 'xab' becomes 'xba'.
  expect({
      {"F.icu_addFilterRegex(3, '(', true), pcall(F.icu_MatchOtherFilterAt, 1, 'a') == true",
       "false false"},
      {"F.icu_addFilterRegex(3, '(a)(b)', true), F.icu_MatchOtherFilterAt(1, 'ab')", "true true"},
      {"F.icu_ApplyOtherFilterAt(1, 'xab'), F.icu_ApplyOtherFilterAt2(1, 'xab', '$2$1')",
       "x** xba"},
      {"F.icu_updateFilterRegex(3, 1, 'c', true), F.icu_updateFilterRegex(3, 0, '', true)",
       "false false"},
      {"F.icu_updateFilterRegex(3, 0, '(', true), F.icu_getFilterRegex(3, 0)", "false (a)(b)"},
      {"F.icu_updateFilterRegex(3, 0, 'c', true), F.icu_getFilterRegex(3, 0)", "true c"},
      {"F.icu_delFilterRegex(3, -1, true), F.icu_delFilterRegex(4, 0, true)", "false false"},
      {"F.icu_delFilterRegex(3, 0, true), F.icu_getFilterRegex(3, 0) == ''", "true true"},
      {"F.icu_MatchOtherFilterAt(1, 'c')", "false"},  // the empty list is there
      {"F.icu_addFilterRegex(1, 'm', true), F.icu_ApplyMatchFilter('m')", "true true"},
  });
  // This call takes the list's number as it is, without the shift by two. Clearing a list that is
  // already gone is allowed, but applying it raises an error.
  run("F.icu_add_other_filters(-7, 'x') F.icu_clear_other_filters_at(1)");
  run("F.icu_clear_other_filters_at(1)");
  expect({{"F.icu_MatchOtherFilterAt(-7, 'x'), pcall(F.icu_ApplyOtherFilterAt, 1, '') == true",
           "true false"}});
  run("F.icu_clear_other_filters()");
  EXPECT_NE(error("F.icu_ApplyOtherFilterAt2(-7, 'x', '')").find("no filter list -7"),
            std::string::npos);
  log.take();  // the errors that went to the scripts
}

TEST_F(TextFilter, Measures) {
  // Lengths count UTF-16 units: 1 + 1 + 2 makes 4. The second measure gives 2 for 'é' and 4 for
  // two Chinese characters, so it isn't a count of UTF-8 bytes, which would be 6 there.
  expect(
      {{"F.icu_WStringFind('abc', 'bc'), F.icu_WStringFind('abc', ''), F.icu_WStringFind('', '')",
        "true false false"},
       {"F.icu_WStringLen('a中😀'), F.icu_WStringLen2('ab'), F.icu_WStringLen2('中文')", "4 2 4"},
       {"F.icu_WStringLen2('😀'), F.icu_WStringLen2('é')", "4 2"}});
}

}  // namespace
}  // namespace kvrn
