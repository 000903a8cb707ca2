#include "engine/text/display_order.h"

#include <fribidi.h>

#include <array>
#include <numeric>
#include <span>

#include "engine/base/text.h"
#include "engine/text/tags.h"

namespace engine {

namespace {

// Fonts draw a diacritic to the right of the pen: it comes before its letter then.
constexpr FriBidiFlags kFlags =
    (FRIBIDI_FLAGS_DEFAULT & ~FRIBIDI_FLAG_REORDER_NSM) | FRIBIDI_FLAGS_ARABIC;

// The library reads and writes stray memory when texts with a direction of their own stand more
// than 62 deep in one another, or when a paragraph ends within one that is still open. Any player
// can write both, so that marks that are too deep mean nothing, and only a "\n" ends a paragraph.
void makeHarmless(std::span<FriBidiCharType> types) {
  constexpr size_t kDeepest = 60;
  std::replace(types.begin(), types.end() - 1, FRIBIDI_TYPE_BS, FRIBIDI_TYPE_WS);
  std::vector<bool> open;  // the texts around a mark; true for isolated ones
  size_t isolated = 0;     // how many of them are
  for (FriBidiCharType& type : types) {
    const bool isIsolate = FRIBIDI_IS_ISOLATE(type);
    if (!isIsolate && !FRIBIDI_IS_EXPLICIT(type)) continue;
    const bool isEnd = type == FRIBIDI_TYPE_PDF || type == FRIBIDI_TYPE_PDI;
    if (!isEnd) {
      open.push_back(isIsolate);
      isolated += isIsolate;
    } else if (isIsolate && isolated > 0) {
      while (!open.back()) open.pop_back();  // they end with it
    }
    const bool isTooDeep = open.size() > kDeepest;
    if (isEnd && !open.empty() && open.back() == isIsolate) {
      open.pop_back();
      isolated -= isIsolate;
    }
    if (isTooDeep) type = FRIBIDI_TYPE_BN;
  }
}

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
    makeHarmless({types, end - begin});
    std::vector<FriBidiBracketType> brackets(length);
    std::vector<FriBidiArabicProp> joining(length);
    fribidi_get_bracket_types(paragraph, length, types, brackets.data());
    // For each pair without a letter in it, the library goes back to the last letter. No honest
    // paragraph has more brackets than these; in others they are like any other sign.
    constexpr size_t kMostBrackets = 1000;
    if (brackets.size() - std::ranges::count(brackets, FRIBIDI_NO_BRACKET) > kMostBrackets) {
      std::ranges::fill(brackets, FRIBIDI_NO_BRACKET);
    }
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
  // Around each letter the innermost tag of each kind: the others don't show.
  using Around = std::array<const Tag*, Tag::kKinds>;
  std::array<std::vector<const Tag*>, Tag::kKinds> open;
  std::vector<uint32_t> letters;
  std::vector<Around> around;
  auto next = tags.begin();
  for (std::string_view rest = text; !rest.empty();) {
    if (next != tags.end() && next->begin == text.size() - rest.size()) {
      auto& ofKind = open[next->kind];
      next->opens ? ofKind.push_back(&*next) : ofKind.pop_back();
      rest.remove_prefix(next->end - next->begin);
      ++next;
      continue;
    }
    letters.push_back(takeCharacter(rest));
    std::transform(open.begin(), open.end(), around.emplace_back().begin(),
                   [](auto& ofKind) { return ofKind.empty() ? nullptr : ofKind.back(); });
  }

  std::string shown;
  shown.reserve(text.size());
  std::vector<const Tag*> written;  // those that are open
  auto surround = [&](const Around& tagsAround) {
    std::vector<const Tag*> wanted;
    std::copy_if(tagsAround.begin(), tagsAround.end(), std::back_inserter(wanted), std::identity());
    std::sort(wanted.begin(), wanted.end());  // as they were opened
    const auto kept =
        std::mismatch(written.begin(), written.end(), wanted.begin(), wanted.end()).second;
    const size_t keptCount = kept - wanted.begin();
    for (; written.size() > keptCount; written.pop_back()) shown += endTag(written.back()->kind);
    for (auto tag = kept; tag != wanted.end(); ++tag) {
      shown += text.substr((*tag)->begin, (*tag)->end - (*tag)->begin);
    }
    written = std::move(wanted);
  };
  DisplayOrder order(letters);
  for (size_t begin = 0; begin <= letters.size();) {
    const size_t end = std::find(letters.begin() + begin, letters.end(), '\n') - letters.begin();
    for (int i : order.line(begin, end)) {
      if (letters[i] == DisplayOrder::kJoined) continue;
      surround(around[i]);
      appendCharacter(shown, letters[i]);
    }
    surround({});
    if (end < letters.size()) shown += '\n';
    begin = end + 1;
  }
  return shown;
}

}  // namespace engine
