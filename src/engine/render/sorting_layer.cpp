/*
 * Turns layer names into their places in one shared list and back, by a search one way and a
 * checked index the other.
 */
#include "engine/render/sorting_layer.h"

#include <algorithm>

namespace engine {

std::vector<std::string> sortingLayers = {"BG",      "Default", "MainUI",   "Dialog",
                                          "Message", "Top",     "TopEffect"};

int sortingLayerId(const std::string& name) {
  auto found = std::find(sortingLayers.begin(), sortingLayers.end(), name);
  return found == sortingLayers.end() ? -1 : static_cast<int>(found - sortingLayers.begin());
}

const std::string& sortingLayerName(int id) {
  // Static because a reference to it leaves the function.
  static const std::string none;
  return id >= 0 && id < static_cast<int>(sortingLayers.size()) ? sortingLayers[id] : none;
}

}  // namespace engine
