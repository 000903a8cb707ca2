#include "core/icu_binding.h"

#include "engine/base/text.h"

namespace kvrn {

namespace {

// Nothing for an empty or missing text, which would find a piece everywhere.
std::optional<Pattern> compile(const std::string& text) {
  if (text.empty()) return std::nullopt;
  try {
    return Pattern(text);
  } catch (const PatternError&) {
    return std::nullopt;
  }
}

bool matches(const std::vector<Pattern>& filter, const std::string& text) {
  if (text.empty()) return false;
  std::u16string units = utf16(text);
  return std::any_of(filter.begin(), filter.end(), [&](const Pattern& pattern) {
    return pattern.find(units) == Pattern::Result::Found;
  });
}

int32_t keyOf(int32_t type) { return static_cast<int32_t>(static_cast<uint32_t>(type) - 2); }

std::string masked(const std::vector<Pattern>& filter, const std::string& text) {
  std::u16string units = utf16(text);
  for (auto& pattern : filter) {
    pattern.replace(
        units, [](const PatternMatch& match) { return std::u16string(match.text().size(), u'*'); });
  }
  return utf8(units);
}

}  // namespace

ICUBinding::Filter* ICUBinding::find(int32_t type) {
  if (type == 1) return &g_IcuMatchFilter;
  if (type == 2) return &g_IcuReplaceFilter;
  auto found = g_IcuOtherMatchFilters.find(keyOf(type));
  return found == g_IcuOtherMatchFilters.end() ? nullptr : &found->second;
}

Pattern* ICUBinding::find(int32_t type, int32_t index) {
  Filter* filter = find(type);
  bool exists = filter && index >= 0 && index < static_cast<int32_t>(filter->size());
  return exists ? &(*filter)[index] : nullptr;
}

ICUBinding::Filter& ICUBinding::at(int32_t key) {
  auto found = g_IcuOtherMatchFilters.find(key);
  if (found != g_IcuOtherMatchFilters.end()) return found->second;
  throw std::out_of_range("there is no filter list " + std::to_string(key));
}

// --- Loading and editing ---

void ICUBinding::icu_add_matchregex(const std::string& pattern) {
  icu_addFilterRegex(1, pattern, false);
}

void ICUBinding::icu_add_replaceregex(const std::string& pattern) {
  icu_addFilterRegex(2, pattern, false);
}

void ICUBinding::icu_add_other_filters(int32_t key, const std::string& pattern) {
  if (auto compiled = compile(pattern)) g_IcuOtherMatchFilters[key].push_back(*compiled);
}

bool ICUBinding::icu_addFilterRegex(int32_t type, const std::string& pattern, bool) {
  auto compiled = compile(pattern);
  if (!compiled) return false;
  Filter* filter = find(type);
  if (!filter) filter = &g_IcuOtherMatchFilters[keyOf(type)];
  filter->push_back(*compiled);
  return true;
}

bool ICUBinding::icu_updateFilterRegex(int32_t type, int32_t index, const std::string& pattern,
                                       bool) {
  Pattern* old = find(type, index);
  auto compiled = compile(pattern);
  if (!old || !compiled) return false;
  *old = *compiled;
  return true;
}

bool ICUBinding::icu_delFilterRegex(int32_t type, int32_t index, bool) {
  if (!find(type, index)) return false;
  Filter& filter = *find(type);
  filter.erase(filter.begin() + index);
  return true;
}

std::string ICUBinding::icu_getFilterRegex(int32_t type, int32_t index) {
  Pattern* pattern = find(type, index);
  return pattern ? pattern->text() : "";
}

// --- Testing and masking ---

bool ICUBinding::icu_ApplyMatchFilter(const std::string& text) {
  return matches(g_IcuMatchFilter, text);
}

bool ICUBinding::icu_ApplyMatchFilterAB(const std::string& text) {
  return matches(g_IcuMatchFilter, text) || matches(g_IcuReplaceFilter, text);
}

bool ICUBinding::icu_MatchOtherFilterAt(int32_t key, const std::string& text) {
  return matches(at(key), text);
}

std::string ICUBinding::icu_ApplyReplaceFilter(const std::string& text) {
  return masked(g_IcuReplaceFilter, text);
}

std::string ICUBinding::icu_ApplyReplaceFilterAB(const std::string& text) {
  return masked(g_IcuReplaceFilter, masked(g_IcuMatchFilter, text));
}

std::string ICUBinding::icu_ApplyOtherFilterAt(int32_t key, const std::string& text) {
  return masked(at(key), text);
}

std::string ICUBinding::icu_ApplyOtherFilterAt2(int32_t key, const std::string& text,
                                                const std::string& replacement) {
  Filter& filter = at(key);
  if (text.empty()) return text;
  std::u16string units = utf16(text);
  for (auto& pattern : filter) pattern.replace(units, utf16(replacement));
  return utf8(units);
}

// --- Measures ---

bool ICUBinding::icu_WStringFind(const std::string& text, const std::string& part) {
  return !part.empty() && contains(text, part);
}

int32_t ICUBinding::icu_WStringLen(const std::string& text) {
  return static_cast<int32_t>(length16(text));
}

int32_t ICUBinding::icu_WStringLen2(const std::string& text) {
  int32_t width = 0;
  for (char16_t unit : utf16(text)) width += unit < 0x80 ? 1 : 2;
  return width;
}

void ICUBinding::describe(Class<ICUBinding>& c) {
  c.name("Kvrn.Utils.ICUBinding");
  c.methods<&ICUBinding::icu_add_matchregex, &ICUBinding::icu_add_replaceregex,
            &ICUBinding::icu_add_other_filters, &ICUBinding::icu_clear_matchregex,
            &ICUBinding::icu_clear_replaceregex, &ICUBinding::icu_clear_other_filters,
            &ICUBinding::icu_clear_other_filters_at, &ICUBinding::icu_addFilterRegex,
            &ICUBinding::icu_updateFilterRegex, &ICUBinding::icu_delFilterRegex,
            &ICUBinding::icu_getFilterRegex, &ICUBinding::icu_ApplyMatchFilter,
            &ICUBinding::icu_ApplyMatchFilterAB, &ICUBinding::icu_MatchOtherFilterAt,
            &ICUBinding::icu_ApplyReplaceFilter, &ICUBinding::icu_ApplyReplaceFilterAB,
            &ICUBinding::icu_ApplyOtherFilterAt, &ICUBinding::icu_ApplyOtherFilterAt2,
            &ICUBinding::icu_WStringFind, &ICUBinding::icu_WStringLen,
            &ICUBinding::icu_WStringLen2>();
}

}  // namespace kvrn
