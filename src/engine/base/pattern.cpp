#include "engine/base/pattern.h"

#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>
#include <time.h>

#include <algorithm>
#include <optional>

#include "engine/base/text.h"

namespace engine {

namespace {

// Steps that one search may take from one place. A search of an ordinary text needs a few hundred;
// a pattern that would try without end is stopped within a few milliseconds.
constexpr uint32_t kMatchLimit = 1'000'000;

// How often a search may look at a letter before it asks for the time. Even the slowest patterns
// take a fraction of a second for that, and texts below some 4000 letters never get there.
constexpr size_t kLooks = 16'000'000;

}  // namespace

// What finding pieces of a text may take: from each of its letters, a search may go to its end for
// nothing. Others that run meanwhile don't count.
class Pattern::Budget {
 public:
  explicit Budget(std::u16string_view text)
      : seconds_(0.1 + 1e-6 * static_cast<double>(text.size())) {}

  // The first question begins it, so that short searches never look at the clock.
  bool isSpent() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    const double now = static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
    if (!end_) end_ = now + seconds_;
    return now > *end_;
  }

 private:
  double seconds_;
  std::optional<double> end_;
};

namespace {

// What a thread needs to search, made once.
struct Workspace {
  pcre2_match_context* context = pcre2_match_context_create(nullptr);
  pcre2_jit_stack* stack = pcre2_jit_stack_create(32 << 10, 1 << 20, nullptr);
  pcre2_match_data* data = nullptr;
  uint32_t groups = 0;

  Workspace() {
    pcre2_set_match_limit(context, kMatchLimit);
    pcre2_jit_stack_assign(context, nullptr, stack);
  }
  ~Workspace() {
    pcre2_match_data_free(data);
    pcre2_jit_stack_free(stack);
    pcre2_match_context_free(context);
  }

  void reserve(uint32_t count) {
    if (count <= groups) return;
    pcre2_match_data_free(data);
    data = pcre2_match_data_create(count, nullptr);
    groups = count;
  }
};

std::string errorText(int code) {
  char16_t message[256];
  int length = pcre2_get_error_message(code, reinterpret_cast<PCRE2_UCHAR*>(message), 256);
  return utf8({message, static_cast<size_t>(std::max(length, 0))});
}

// The group that "12" or "name" calls.
std::optional<size_t> groupOf(const pcre2_code* code, std::u16string_view name, size_t groups) {
  size_t number = 0;
  for (char16_t unit : name) {
    if (unit < u'0' || unit > u'9') {
      const std::u16string text(name);
      const int named =
          pcre2_substring_number_from_name(code, reinterpret_cast<PCRE2_SPTR>(text.c_str()));
      return named > 0 ? std::optional<size_t>(named) : std::nullopt;
    }
    number = std::min<size_t>(number * 10 + unit - u'0', 100'000);
  }
  return !name.empty() && number < groups ? std::optional(number) : std::nullopt;
}

// The replacement with the texts of the groups that it names.
std::u16string expanded(std::u16string_view replacement, const pcre2_code* code,
                        const PatternMatch& match) {
  std::u16string result;
  for (size_t i = 0; i < replacement.size(); ++i) {
    const std::u16string_view rest = replacement.substr(i);
    if (rest.starts_with(u"$$")) {
      result += u'$';
      ++i;
      continue;
    }
    std::optional<size_t> group;
    size_t end = 1;
    if (rest.starts_with(u"${") && rest.find(u'}') != rest.npos) {
      end = rest.find(u'}') + 1;
      group = groupOf(code, rest.substr(2, end - 3), match.groups.size());
    } else if (rest[0] == u'$') {
      end = std::min(rest.find_first_not_of(u"0123456789", 1), rest.size());
      group = groupOf(code, rest.substr(1, end - 1), match.groups.size());
    }
    if (group) {
      result += match.text(*group);
      i += end - 1;
    } else {
      result += rest[0];  // what names no group stands for itself
    }
  }
  return result;
}

}  // namespace

Pattern::Pattern(std::string_view pattern, int options) : text_(pattern) {
  // "\u4e00" is a unit; a pattern can't switch to whole characters, which halves of pairs would
  // fail.
  uint32_t flags = PCRE2_UCP | PCRE2_ALT_BSUX | PCRE2_NEVER_UTF | PCRE2_USE_OFFSET_LIMIT;
  if (options & IgnoreCase) flags |= PCRE2_CASELESS;
  if (options & DotMatchesNewline) flags |= PCRE2_DOTALL;

  std::unique_ptr<pcre2_compile_context, void (*)(pcre2_compile_context*)> context(
      pcre2_compile_context_create(nullptr), pcre2_compile_context_free);
  pcre2_set_newline(context.get(), PCRE2_NEWLINE_LF);
  std::u16string units = utf16(pattern);
  int error = 0;
  size_t position = 0;
  pcre2_code* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(units.data()), units.size(), flags,
                                   &error, &position, context.get());
  if (!code) {
    throw PatternError(errorText(error) + " at " + std::to_string(position) + " in " + text_);
  }
  pcre2_jit_compile(code, PCRE2_JIT_COMPLETE);  // without it, the search is only slower
  code_ = std::shared_ptr<const pcre2_code>(
      code, [](const pcre2_code* code) { pcre2_code_free(const_cast<pcre2_code*>(code)); });
}

Pattern::Result Pattern::find(std::u16string_view text, PatternMatch* match, size_t from) const {
  Budget budget(text);
  return find(text, match, from, budget);
}

Pattern::Result Pattern::find(std::u16string_view text, PatternMatch* match, size_t from,
                              Budget& budget) const {
  if (from > text.size()) return Result::NotFound;
  thread_local Workspace workspace;
  uint32_t groups = 0;
  pcre2_pattern_info(code_.get(), PCRE2_INFO_CAPTURECOUNT, &groups);
  workspace.reserve(++groups);

  auto units = reinterpret_cast<PCRE2_SPTR>(text.empty() ? u"" : text.data());
  auto search = [&](uint32_t options) {
    return pcre2_match(code_.get(), units, text.size(), from, options, workspace.data,
                       workspace.context);
  };
  // The step limit holds for each place where a piece may begin. So a long text is searched for
  // some of these places at a time; "\G" would mean the first of them, each time.
  size_t places = std::max<size_t>(kLooks / (text.size() + 1), 8);
  if (places <= text.size() && contains(text_, "\\G")) places = text.size() + 1;
  int result;
  for (;; from += places) {
    pcre2_set_offset_limit(workspace.context, from + places - 1);
    result = search(0);
    if (result == PCRE2_ERROR_JIT_STACKLIMIT) result = search(PCRE2_NO_JIT);
    if (result != PCRE2_ERROR_NOMATCH || text.size() - from < places) break;
    if (budget.isSpent()) return Result::GaveUp;
  }
  if (result == PCRE2_ERROR_NOMATCH) return Result::NotFound;
  if (result < 0) return Result::GaveUp;
  // "\K" in a look-ahead can put a start behind its end. A whole piece of that kind would be found
  // for ever.
  const size_t* ends = pcre2_get_ovector_pointer(workspace.data);
  if (ends[0] > ends[1]) return Result::GaveUp;

  if (match) {
    match->groups.assign(groups, {});
    // Groups behind the last one that took part are not reported.
    for (int i = 0; i < result; ++i) {
      size_t start = ends[2 * i], end = ends[2 * i + 1];
      if (start != PCRE2_UNSET && start <= end) {
        match->groups[i] = {true, start, text.substr(start, end - start)};
      }
    }
  }
  return Result::Found;
}

Pattern::Result Pattern::findAll(std::u16string_view text,
                                 std::vector<PatternMatch>& matches) const {
  matches.clear();
  PatternMatch match;
  Budget budget(text);
  for (size_t from = 0;;) {
    const bool isLate = matches.size() % 16 == 15 && budget.isSpent();
    Result result = isLate ? Result::GaveUp : find(text, &match, from, budget);
    if (result == Result::NotFound) return matches.empty() ? result : Result::Found;
    if (result == Result::GaveUp) {
      matches.clear();
      return result;
    }
    from = match.end() + (match.text().empty() ? 1 : 0);
    matches.push_back(std::move(match));
  }
}

Pattern::Result Pattern::replace(std::u16string& text, std::u16string_view replacement) const {
  return replace(
      text, [&](const PatternMatch& match) { return expanded(replacement, code_.get(), match); });
}

Pattern::Result Pattern::replace(
    std::u16string& text,
    const std::function<std::u16string(const PatternMatch&)>& replacement) const {
  std::vector<PatternMatch> matches;
  Result result = findAll(text, matches);
  if (result != Result::Found) return result;
  std::u16string replaced;
  size_t copied = 0;
  for (auto& match : matches) {
    replaced.append(text, copied, match.start() - copied);
    replaced += replacement(match);
    copied = match.end();
  }
  replaced.append(text, copied);
  text = std::move(replaced);
  return result;
}

bool Pattern::matches(std::string_view text) const { return find(utf16(text)) == Result::Found; }

std::string Pattern::replaced(std::string_view text, std::string_view replacement) const {
  std::u16string units = utf16(text);
  if (replace(units, utf16(replacement)) != Result::Found) return std::string(text);
  return utf8(units);
}

}  // namespace engine
