// The mark-up of texts: <b>, <i>, <size=…>, <color=…> and <a href=…>.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// A step of a text that is typed letter by letter.
struct TypedText {
  std::string text;       // to show; its tags are closed
  float delay = 0;        // seconds until the next step; 0 leaves it to the typist
  std::string character;  // the one that this step adds
  bool complete = false;  // the text is fully shown now
};
// After `printed` letters were shown before.
TypedText typedText(std::string_view text, int printed);

// Text in reading order to text in display order, with the forms that Arabic letters take beside
// their neighbours. Diacritics and digits stay as they are. The angle brackets of tags come out
// exchanged.
std::string toDisplayOrder(std::string_view text);

}  // namespace engine
