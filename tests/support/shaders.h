// The shaders that content brings, for tests of what is drawn with them.
#pragma once

#include "engine/content/bundle.h"

// All of assets/Res/Shader, in an open bundle.
engine::Bundle* openShaders();
