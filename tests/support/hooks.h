// For classes whose methods the scripts may replace.
#pragma once

#include "engine/object/description.h"

// Replaces each described method and property in turn and calls it: answers those whose own body
// ran. `self` is an object of that class, for methods that need one.
std::vector<std::string> methodsWithoutHook(const engine::ClassInfo& kind, void* self = nullptr);
