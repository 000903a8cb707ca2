// Tests and masks what players write, with lists of patterns that the scripts load.
#pragma once

#include <map>

#include "engine/base/pattern.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class ICUBinding {
 public:
  static void describe(Class<ICUBinding>& c);

  // --- Loading ---
  // An empty text, and one that is no pattern, changes nothing.
  static void icu_add_matchregex(const std::string& pattern);
  static void icu_add_replaceregex(const std::string& pattern);
  static void icu_add_other_filters(int32_t key, const std::string& pattern);
  static void icu_clear_matchregex() { g_IcuMatchFilter.clear(); }
  static void icu_clear_replaceregex() { g_IcuReplaceFilter.clear(); }
  static void icu_clear_other_filters() { g_IcuOtherMatchFilters.clear(); }
  static void icu_clear_other_filters_at(int32_t key) { g_IcuOtherMatchFilters.erase(key); }

  // --- Editing ---
  // Type 1 is the match list, 2 the replace list, others numbered list type - 2.

  // False when nothing has changed. The flag says nothing.
  static bool icu_addFilterRegex(int32_t type, const std::string& pattern, bool flag);
  static bool icu_updateFilterRegex(int32_t type, int32_t index, const std::string& pattern,
                                    bool flag);
  static bool icu_delFilterRegex(int32_t type, int32_t index, bool flag);
  static std::string icu_getFilterRegex(int32_t type, int32_t index);  // "" when there is none

  // --- Whether a list finds anything ---
  static bool icu_ApplyMatchFilter(const std::string& text);
  static bool icu_ApplyMatchFilterAB(const std::string& text);  // the replace list, too
  // A numbered list that doesn't exist is an error, here and below.
  static bool icu_MatchOtherFilterAt(int32_t key, const std::string& text);

  // --- The text with stars in place of what a list finds ---
  static std::string icu_ApplyReplaceFilter(const std::string& text);
  static std::string icu_ApplyReplaceFilterAB(const std::string& text);  // the match list first
  static std::string icu_ApplyOtherFilterAt(int32_t key, const std::string& text);
  // With another text, in which "$1" stands for a group.
  static std::string icu_ApplyOtherFilterAt2(int32_t key, const std::string& text,
                                             const std::string& replacement);

  // --- Measures ---
  static bool icu_WStringFind(const std::string& text, const std::string& part);
  static int32_t icu_WStringLen(const std::string& text);
  static int32_t icu_WStringLen2(const std::string& text);  // all but ASCII count double

 private:
  // Each pattern works on what the ones before it have left.
  using Filter = std::vector<Pattern>;

  static Filter* find(int32_t type);
  static Pattern* find(int32_t type, int32_t index);
  static Filter& at(int32_t key);

  static inline Filter g_IcuMatchFilter, g_IcuReplaceFilter;
  static inline std::map<int32_t, Filter> g_IcuOtherMatchFilters;
};

}  // namespace kvrn
