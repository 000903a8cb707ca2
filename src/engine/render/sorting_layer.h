// The layers in which windows, effects and everything see-through are drawn over one another.
#pragma once

#include <string>
#include <vector>

namespace engine {

// Their names from the lowest to the topmost one. A layer's number is its place here, so a larger
// one is drawn later. Tests may define others.
extern std::vector<std::string> sortingLayers;

inline constexpr int kDefaultSortingLayer = 1;

// -1 for an unknown name.
int sortingLayerId(const std::string& name);
// "" for an unknown number.
const std::string& sortingLayerName(int id);

}  // namespace engine
