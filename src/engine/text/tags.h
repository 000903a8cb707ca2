// The mark-up of texts: <b>, <i>, <size=20>, <color=red>, <color=#rrggbb> or with alpha, and
// <a href=…>.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/color.h"

namespace engine {

struct Tag {
  enum Kind : uint8_t { Bold, Italic, Size, Tint, Link, kKinds };
  Kind kind;
  bool opens;
  uint32_t begin, end;  // its bytes in the text
  int size = 0;
  Color32 color;
};

// The tags that count, in the order of the text. Unknown ones, and those that lack their fellow,
// are ordinary text. Spans may overlap.
void findTags(std::string_view text, std::vector<Tag>& tags);
std::string endTag(Tag::Kind kind);  // "</b>"

// A step of a text that is typed letter by letter.
struct TypedText {
  std::string text;       // to show; all its tags are closed
  float delay = 0;        // seconds until the next step; 0 leaves them to the caller
  std::string character;  // the one that this step adds
  bool complete = false;  // nothing is left to type
};
// The step that follows on `printed` others.
TypedText typedText(std::string_view text, int printed);

}  // namespace engine
