// Texts in scripts that run from right to left.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// From reading order to the order in which a label draws, with the forms that Arabic letters take
// beside their neighbours. Parts in other scripts stay readable, diacritics and digits stay as they
// are, and the angle brackets of tags come out exchanged.
std::string toDisplayOrder(std::string_view text);

}  // namespace engine
