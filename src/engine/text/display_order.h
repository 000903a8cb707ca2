// Texts in scripts that run from right to left.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Where the letters of a text stand when it is drawn, line by line.
class DisplayOrder {
 public:
  // Gives Arabic letters the forms that they take beside their neighbours. What became a part of
  // its neighbour is kJoined from then on.
  explicit DisplayOrder(std::vector<uint32_t>& letters);
  static constexpr uint32_t kJoined = 0xFEFF;

  // The letters of a line, from left to right. Lines end at a "\n" at the latest.
  std::vector<int> line(size_t begin, size_t end);
  bool runsLeft(size_t letter) const { return levels_[letter] % 2 != 0; }

 private:
  std::vector<uint32_t> types_;
  std::vector<signed char> levels_;
};

// From reading order to the order in which a label draws, with the forms that Arabic letters take
// beside their neighbours. Parts in other scripts stay readable, diacritics and digits stay as they
// are, and tags stay around their letters, on each line anew.
std::string toDisplayOrder(std::string_view text);

}  // namespace engine
