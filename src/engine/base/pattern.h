// Regular expressions over 16-bit units.
#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct pcre2_real_code_16;

namespace engine {

struct PatternError : std::runtime_error {
  using runtime_error::runtime_error;
};

// One piece that a pattern found. Positions count 16-bit units; the views look into the text that
// was searched.
struct PatternMatch {
  struct Group {
    bool found = false;
    size_t start = 0;
    std::u16string_view text;
    size_t end() const { return start + text.size(); }
  };
  // Group 0 is the whole piece.
  std::vector<Group> groups;

  size_t start() const { return groups[0].start; }
  size_t end() const { return groups[0].end(); }
  std::u16string_view text(size_t group = 0) const { return groups[group].text; }
};

// A pattern is compiled once and matched often; copies share the compiled form, and any thread may
// use it. "\d", "\w", "\s" and letter case know all scripts; "\u4e00" names a unit.
class Pattern {
 public:
  enum Options { None = 0, IgnoreCase = 1, DotMatchesNewline = 2 };
  // A search that would take too long gives up, which says nothing about the text.
  enum class Result { Found, NotFound, GaveUp };

  // Throws PatternError when the text is no pattern.
  explicit Pattern(std::string_view pattern, int options = None);

  const std::string& text() const { return text_; }

  // The first piece at or after `from`.
  Result find(std::u16string_view text, PatternMatch* match = nullptr, size_t from = 0) const;
  // All pieces from left to right; none when the search gave up.
  Result findAll(std::u16string_view text, std::vector<PatternMatch>& matches) const;
  // Replaces every piece; the text stays as it was when the search gave up. "$1" stands for the
  // text of group 1, like "${1}" and "${its name}"; "$0" for the whole piece, "$$" for a dollar
  // sign.
  Result replace(std::u16string& text, std::u16string_view replacement) const;
  Result replace(std::u16string& text,
                 const std::function<std::u16string(const PatternMatch&)>& replacement) const;

  // The same for a text of which only the answer matters: giving up counts as not found.
  bool matches(std::string_view text) const;
  std::string replaced(std::string_view text, std::string_view replacement) const;

 private:
  class Budget;
  Result find(std::u16string_view text, PatternMatch* match, size_t from, Budget& budget) const;

  std::string text_;
  std::shared_ptr<const pcre2_real_code_16> code_;
};

}  // namespace engine
