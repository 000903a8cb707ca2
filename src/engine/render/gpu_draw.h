// Puts draw items on the graphics card. Nothing here does anything without a context.
#pragma once

#include "engine/render/camera.h"

namespace engine {

// Into the target, or on the screen.
void clearPicture(TargetTexture* target, ClearKind kind, Color color);
// In the order that they say.
void drawItems(const View& view, TargetTexture* target, const DrawItems& items);
// Puts the picture of the screen into the window.
void showScreen();
// The same picture, in a target of the same size.
void copyPicture(TargetTexture* from, TargetTexture& to);
// A rectangle of the target or the screen: four bytes a pixel, rows from the bottom up. Black
// without a context.
Bytes readPicture(TargetTexture* from, int x, int y, int width, int height);

// What the last frame took, for those who measure.
struct DrawCounts {
  int calls = 0, programs = 0, textures = 0, geometries = 0;
};
extern DrawCounts drawCounts;

}  // namespace engine
