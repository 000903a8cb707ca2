/*
 * Measures where a range of a label's letters is drawn, as one rectangle for each line it touches,
 * and helps with what links need besides: child objects with a rectangle and colours read from hex
 * digits.
 */
#include "ui/text/link_boxes.h"

#include <charconv>

namespace kvrn {

std::vector<LetterBox> boxesOfLetters(const Label& label, size_t begin, size_t end) {
  const TextLayout& layout = label.textLayout();
  const float unit = 1 / label.pixelsPerUnit();
  struct Box {
    size_t line;
    Vec2 min, max;
  };
  std::vector<Box> boxes;
  for (size_t quad = 0; quad < layout.units().size(); ++quad) {
    const auto place = static_cast<size_t>(layout.units()[quad]);
    // The end is not part of the range: 3 and 5 take the units at 3 and 4.
    if (place < begin || place >= end) continue;
    const size_t line = layout.lineAt(layout.units()[quad]);
    const Vec2 topLeft = Vec2(layout.vertices()[quad * 4].position) * unit;
    const Vec2 bottomRight = Vec2(layout.vertices()[quad * 4 + 2].position) * unit;
    // Vertices 0 and 2 of a quad serve as opposite corners; sorting them gives a proper box
    // whichever way round they lie.
    const Vec2 min = glm::min(topLeft, bottomRight), max = glm::max(topLeft, bottomRight);
    auto box = std::find_if(boxes.begin(), boxes.end(),
                            [&](const Box& other) { return other.line == line; });
    if (box == boxes.end()) {
      boxes.push_back({line, min, max});
    } else {
      box->min = glm::min(box->min, min);
      box->max = glm::max(box->max, max);
    }
  }
  std::vector<LetterBox> result;
  for (auto& [line, min, max] : boxes) {
    const float height = layout.lines()[line].height * unit;
    result.push_back({{min.x, min.y, max.x - min.x, max.y - min.y},
                      layout.lines()[line].top * unit - height,
                      height});
  }
  return result;
}

SceneObject& addBelow(Component& owner, const std::string& name) {
  SceneObject& made = *SceneObject::create(name, &owner.transform());
  made.transform().makeRect();
  return made;
}

std::optional<Color> colorOfDigits(const std::string& digits) {
  uint32_t value = 0;
  const char* end = digits.data() + digits.size();
  const auto read = std::from_chars(digits.data(), end, value, 16);
  // Reading stops at the first character that isn't a hex digit, so the end has to be compared,
  // too. Numbers beyond 32 bits fail through the error code.
  if (digits.empty() || read.ec != std::errc() || read.ptr != end) return std::nullopt;
  // Six digits get full alpha: "ff8800" becomes ff8800ff, which is split into 1, about 0.533, 0
  // and 1.
  if (digits.size() != 8) value = value << 8 | 0xff;
  auto part = [&](int shift) { return static_cast<float>(value >> shift & 0xff) / 255; };
  return Color(part(24), part(16), part(8), part(0));
}

}  // namespace kvrn
