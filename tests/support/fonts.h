// Fonts for tests.
#pragma once

#include "engine/text/font.h"

// Every letter is a full box, as wide and as high as the size, on lines of that height. There are
// no halves of surrogate pairs.
engine::Ref<engine::Font> makeFixedFont(const std::string& name = "Fixed");

// One with Latin and Arabic letters, from the system's fonts.
engine::Ref<engine::Font> loadRealFont();
