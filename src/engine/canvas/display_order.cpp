/*
 * Brings text into display order line by line, using FriBidi. toDisplayOrder() splits the text
 * into letters and whole tags, gathers them in a Line and has that write itself out at a line
 * break and at the end. A tag takes part in the reordering as a single placeholder, and its text
 * is put back when the line is written.
 */
#include "engine/canvas/display_order.h"

#include <fribidi.h>

#include "engine/base/text.h"
#include "engine/canvas/rich_text.h"

namespace engine {

namespace {

constexpr FriBidiChar kTag = 0xFFFC;  // stands for a whole tag: it moves as one
constexpr FriBidiFlags kFlags = FRIBIDI_FLAGS_DEFAULT | FRIBIDI_FLAGS_ARABIC;

struct Line {
  std::vector<FriBidiChar> characters;
  std::vector<std::string_view> tags;  // in their order

  void appendTo(std::string& result);

 private:
  void reorder(std::vector<FriBidiStrIndex>& places);
};

// Shapes the letters and puts them in display order; `places` tells where each one was.
void Line::reorder(std::vector<FriBidiStrIndex>& places) {
  const auto length = static_cast<FriBidiStrIndex>(characters.size());
  std::vector<FriBidiCharType> types(length);
  std::vector<FriBidiBracketType> brackets(length);
  std::vector<FriBidiLevel> levels(length);
  std::vector<FriBidiArabicProp> joining(length);
  fribidi_get_bidi_types(characters.data(), length, types.data());
  // Without a letter that runs to the left, nothing moves.
  if (std::none_of(types.begin(), types.end(), [](auto type) { return FRIBIDI_IS_RTL(type); })) {
    return;
  }
  fribidi_get_bracket_types(characters.data(), length, types.data(), brackets.data());
  // One such letter makes the whole line run from right to left: a Latin word followed by a Hebrew
  // one comes out with the Hebrew word on the left.
  FriBidiParType direction = FRIBIDI_PAR_RTL;
  if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction,
                                           levels.data())) {
    throw std::bad_alloc();
  }
  fribidi_get_joining_types(characters.data(), length, joining.data());
  fribidi_join_arabic(types.data(), length, levels.data(), joining.data());
  fribidi_shape(kFlags, levels.data(), length, joining.data(), characters.data());
  if (!fribidi_reorder_line(kFlags, types.data(), length, 0, direction, levels.data(),
                            characters.data(), places.data())) {
    throw std::bad_alloc();
  }
}

void Line::appendTo(std::string& result) {
  std::vector<size_t> tagAt(characters.size());
  std::vector<FriBidiStrIndex> places(characters.size());
  for (size_t i = 0, tag = 0; i < characters.size(); ++i) {
    // reorder() may return without touching the places, so they start out as those of a line in
    // which nothing moves.
    places[i] = static_cast<FriBidiStrIndex>(i);
    if (characters[i] == kTag) tagAt[i] = tag++;
  }
  reorder(places);
  for (size_t i = 0; i < characters.size(); ++i) {
    if (characters[i] == kTag) {
      // The place leads back to the index before the reordering, and tagAt from there to the tag.
      // If two tags changed sides, the first placeholder met here gets the second tag.
      std::string_view tag = tags[tagAt[places[i]]];
      result += '>';
      result += tag.substr(1, tag.size() - 2);
      result += '<';
    } else if (characters[i] != FRIBIDI_CHAR_FILL) {  // the place of a letter that joined another
      appendCharacter(result, characters[i]);
    }
  }
}

}  // namespace

std::string toDisplayOrder(std::string_view text) {
  std::vector<Tag> tags;
  findTags(text, tags);
  std::string result;
  result.reserve(text.size());
  Line line;
  auto next = tags.begin();
  for (std::string_view rest = text; !rest.empty();) {
    const size_t place = text.size() - rest.size();
    if (next != tags.end() && next->begin == place) {
      line.characters.push_back(kTag);
      line.tags.push_back(text.substr(place, next->end - place));
      rest.remove_prefix(next->end - place);
      ++next;
      continue;
    }
    char32_t character = takeCharacter(rest);
    // Taken over from the text, this character would count as a tag in appendTo() and have no
    // entry in tags, so it is dropped.
    if (character == kTag) continue;
    if (character != '\n') {
      line.characters.push_back(character);
      continue;
    }
    line.appendTo(result);
    result += '\n';
    line = {};
  }
  line.appendTo(result);
  return result;
}

}  // namespace engine
