// Where the links of a text are.
#pragma once

#include "engine/canvas/label.h"

namespace kvrn {

using namespace engine;

// A box for each line on which letters between the two 16-bit units stand, around the pivot of the
// label. The label's layout has to be that of the text.
std::vector<Rect> boxesOfLetters(const Label& label, size_t begin, size_t end);

// An object for a line below or an area over a link.
SceneObject& addBelow(Component& owner, const std::string& name);

// The colour that digits like "ff8800" or "ff8800ff" name; none when they don't.
std::optional<Color> colorOfDigits(const std::string& digits);

}  // namespace kvrn
