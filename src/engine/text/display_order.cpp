#include "engine/text/display_order.h"

#include <fribidi.h>

#include <numeric>
#include <unordered_map>

#include "engine/base/text.h"
#include "engine/text/tags.h"

namespace engine {

namespace {

constexpr FriBidiChar kTag = 0xFFFC;  // stands for a whole tag: it moves as one
// Fonts draw a diacritic to the right of the pen: it comes before its letter then.
constexpr FriBidiFlags kFlags =
    (FRIBIDI_FLAGS_DEFAULT & ~FRIBIDI_FLAG_REORDER_NSM) | FRIBIDI_FLAGS_ARABIC;

}  // namespace

DisplayOrder::DisplayOrder(std::vector<uint32_t>& letters)
    : types_(letters.size()), levels_(letters.size()) {
  static_assert(kJoined == FRIBIDI_CHAR_FILL);
  for (size_t begin = 0, end; begin < letters.size(); begin = end) {
    end = std::find(letters.begin() + begin, letters.end(), '\n') - letters.begin();
    end = std::min(end + 1, letters.size());
    FriBidiChar* paragraph = &letters[begin];
    FriBidiCharType* types = &types_[begin];
    FriBidiLevel* levels = &levels_[begin];
    const auto length = static_cast<FriBidiStrIndex>(end - begin);
    fribidi_get_bidi_types(paragraph, length, types);
    // Without a letter that runs to the left, nothing moves.
    if (std::none_of(types, types + length, [](auto type) { return FRIBIDI_IS_RTL(type); })) {
      continue;
    }
    std::vector<FriBidiBracketType> brackets(length);
    std::vector<FriBidiArabicProp> joining(length);
    fribidi_get_bracket_types(paragraph, length, types, brackets.data());
    FriBidiParType direction = FRIBIDI_PAR_RTL;
    if (!fribidi_get_par_embedding_levels_ex(types, brackets.data(), length, &direction, levels)) {
      throw std::bad_alloc();
    }
    fribidi_get_joining_types(paragraph, length, joining.data());
    fribidi_join_arabic(types, length, levels, joining.data());
    fribidi_shape(kFlags, levels, length, joining.data(), paragraph);
  }
}

std::vector<int> DisplayOrder::line(size_t begin, size_t end) {
  std::vector<int> places(end - begin);
  std::iota(places.begin(), places.end(), static_cast<int>(begin));
  // Only in paragraphs that run to the right is there a level 0.
  if (begin == end || levels_[begin] == 0) return places;
  if (!fribidi_reorder_line(kFlags, &types_[begin], static_cast<FriBidiStrIndex>(end - begin), 0,
                            FRIBIDI_PAR_RTL, &levels_[begin], nullptr, places.data())) {
    throw std::bad_alloc();
  }
  return places;
}

std::string toDisplayOrder(std::string_view text) {
  std::vector<Tag> tags;
  findTags(text, tags);
  std::vector<uint32_t> letters;
  std::unordered_map<int, std::string_view> tagAt;
  auto next = tags.begin();
  for (std::string_view rest = text; !rest.empty();) {
    if (next != tags.end() && next->begin == text.size() - rest.size()) {
      const size_t length = next->end - next->begin;
      ++next;
      tagAt[static_cast<int>(letters.size())] = rest.substr(0, length);
      letters.push_back(kTag);
      rest.remove_prefix(length);
    } else if (const char32_t letter = takeCharacter(rest); letter != kTag) {
      letters.push_back(letter);
    }
  }

  std::string result;
  result.reserve(text.size());
  DisplayOrder order(letters);
  for (size_t begin = 0; begin <= letters.size();) {
    const size_t end = std::find(letters.begin() + begin, letters.end(), '\n') - letters.begin();
    for (int i : order.line(begin, end)) {
      if (letters[i] == kTag) {
        const std::string_view tag = tagAt[i];
        result += '>';
        result += tag.substr(1, tag.size() - 2);
        result += '<';
      } else if (letters[i] != DisplayOrder::kJoined) {
        appendCharacter(result, letters[i]);
      }
    }
    if (end < letters.size()) result += '\n';
    begin = end + 1;
  }
  return result;
}

}  // namespace engine
