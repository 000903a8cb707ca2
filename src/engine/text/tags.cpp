/*
 * Finds the mark-up in a text and cuts marked-up texts for typing. findTags reads each pair of
 * angle brackets, joins every closing tag to the latest open one of its kind and drops what stays
 * alone. typedText relies on those pairs: it walks over the characters, keeps the tags that are
 * open at the cut and closes them behind it.
 */
#include "engine/text/tags.h"

#include <array>
#include <charconv>

#include "engine/base/text.h"

namespace engine {

namespace {

// In the order of Tag::Kind, since readTag turns a position into a kind and endTag a kind into a
// position.
constexpr std::array<std::string_view, Tag::kKinds> kNames = {"b", "i", "size", "color", "a"};

std::string_view unquoted(std::string_view value) {
  constexpr std::string_view quotes = "\"'";
  if (!value.empty() && quotes.find(value.front()) != quotes.npos) value.remove_prefix(1);
  if (!value.empty() && quotes.find(value.back()) != quotes.npos) value.remove_suffix(1);
  return value;
}

// As high as a screen. Any player can write letters as high as a town.
constexpr int kLargestSize = 1000;

bool readSize(std::string_view value, int& size) {
  auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), size);
  size = std::min(size, kLargestSize);
  // The whole value must be a number above 0: "20px", "0" and "-5" fail, while 5000 has become
  // 1000.
  return error == std::errc() && end == value.data() + value.size() && size > 0;
}

bool readColor(std::string_view value, Color32& color) {
  if (value.starts_with('#') && value.size() != 7 && value.size() != 9) return false;
  auto parsed = parseColor(value);
  if (parsed) color = toColor32(*parsed);
  return parsed.has_value();
}

// Reads what stands between the angle brackets.
bool readTag(std::string_view inside, Tag& tag) {
  tag.opens = !inside.starts_with('/');
  if (!tag.opens) inside.remove_prefix(1);
  const std::string_view name = inside.substr(0, inside.find_first_of(" ="));
  auto known = std::find_if(kNames.begin(), kNames.end(),
                            [&](auto other) { return equalIgnoringCase(name, other); });
  if (known == kNames.end()) return false;
  tag.kind = static_cast<Tag::Kind>(known - kNames.begin());

  std::string_view value = trim(inside.substr(name.size()));
  // A closing tag and the plain kinds take no value, so "</size=3>" and "<b x>" stay text.
  if (!tag.opens || tag.kind == Tag::Bold || tag.kind == Tag::Italic) return value.empty();
  if (tag.kind == Tag::Link) return equalIgnoringCase(value.substr(0, 4), "href");
  if (!value.starts_with('=')) return false;
  value = unquoted(trim(value.substr(1)));
  return tag.kind == Tag::Size ? readSize(value, tag.size) : readColor(value, tag.color);
}

}  // namespace

void findTags(std::string_view text, std::vector<Tag>& tags) {
  tags.clear();
  // One stack for each kind lets spans overlap, as in "<b>x<i>y</b>z</i>". They hold positions,
  // because tags may move in memory as it grows.
  std::array<std::vector<size_t>, Tag::kKinds> open;
  size_t matched = 0;
  for (size_t begin = text.find('<'); begin != text.npos; begin = text.find('<', begin + 1)) {
    size_t end = text.find_first_of("<>", begin + 1);
    // No bracket of either sort follows, so no later tag is possible.
    if (end == text.npos) break;
    // The first "<" in "a < b <i>" is text; the search goes on at the second.
    if (text[end] == '<') continue;
    Tag tag{};
    if (!readTag(text.substr(begin + 1, end - begin - 1), tag)) continue;
    tag.begin = static_cast<uint32_t>(begin);
    auto& waiting = open[tag.kind];
    if (tag.opens) {
      waiting.push_back(tags.size());
      tags.push_back(tag);  // without its end until it meets its fellow
      tags.back().end = 0;
    } else if (!waiting.empty()) {
      Tag& fellow = tags[waiting.back()];
      fellow.end = static_cast<uint32_t>(text.find('>', fellow.begin) + 1);
      waiting.pop_back();
      tag.end = static_cast<uint32_t>(end + 1);
      tags.push_back(tag);
      matched += 2;
    }
  }
  // An end of 0 marks an opening tag that never met its fellow. The pass is left out when pairs
  // make up the whole list.
  if (matched < tags.size()) std::erase_if(tags, [](const Tag& tag) { return tag.end == 0; });
}

std::string endTag(Tag::Kind kind) { return "</" + std::string(kNames[kind]) + ">"; }

TypedText typedText(std::string_view text, int printed) {
  std::vector<Tag> tags;
  findTags(text, tags);
  std::vector<const Tag*> open;
  auto next = tags.begin();
  // Steps over all tags that touch each other from this place on and answers where the next
  // character begins. A closing tag takes the latest open one of its kind off the list; findTags
  // has made sure that there is one.
  auto passTags = [&](size_t place) {
    for (; next != tags.end() && next->begin == place; ++next) {
      place = next->end;
      if (next->opens)
        open.push_back(&*next);
      else
        open.erase(std::find_if(open.rbegin(), open.rend(),
                                [&](auto tag) { return tag->kind == next->kind; })
                       .base() -
                   1);
    }
    return place;
  };

  TypedText step;
  size_t place = passTags(0);
  // Takes one character more than were printed, or stops at the end. For "a<b>c</b>" and 0
  // printed, "a" is taken and the tag behind it passed, which gives "a<b></b>"; with 1 printed the
  // whole text is complete.
  for (int i = 0; i <= printed && place < text.size(); ++i) {
    std::string_view rest = text.substr(place);
    step.character.clear();
    appendCharacter(step.character, takeCharacter(rest));
    place = passTags(text.size() - rest.size());
  }
  step.complete = place == text.size();
  step.text = text.substr(0, place);
  for (auto tag = open.rbegin(); tag != open.rend(); ++tag) {
    step.text += endTag((*tag)->kind);
  }
  return step;
}

}  // namespace engine
