// Pictures of the screen.
#pragma once

#include <string>

#include "engine/base/geometry.h"
#include "engine/render/textures/texture.h"

namespace engine {

// Copies a rectangle of the screen into the texture, its corner at x, y. Routines that wait for the
// end of the frame get this frame's picture. What lies outside of the screen or the texture is left
// as it was.
void readScreen(Texture2D& texture, const Rect& part, int x = 0, int y = 0);

// The whole screen as it is now.
Picture screenPicture();

// Writes the next frame as a PNG into the persistent data folder. The name is that of a file
// without folders. The file appears whole, also where nothing is drawn.
void captureScreen(const std::string& fileName);

}  // namespace engine
