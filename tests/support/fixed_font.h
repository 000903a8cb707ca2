// A font whose every letter is as wide and as high as its size, on lines of that height.
#pragma once

#include "engine/canvas/font.h"

// Letters are drawn as full boxes. It has no halves of surrogate pairs.
engine::Ref<engine::Font> makeFixedFont(const std::string& name = "Fixed");
