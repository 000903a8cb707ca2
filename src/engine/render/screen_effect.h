// Changes that are made to finished pictures.
#pragma once

#include "engine/base/event.h"
#include "engine/render/material.h"
#include "engine/render/textures/target_texture.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;

// Sits beside a camera and works on what it has drawn. Several work one after the other, in the
// order of the components.
class ScreenEffect : public Component {
 public:
  static void describe(Class<ScreenEffect>& c);
  // Draws the changed picture to the destination; none is the screen. The plain effect passes the
  // picture on as it is.
  virtual void apply(Texture& source, TargetTexture* destination);
  // One that doesn't is passed over.
  virtual bool changesPicture() const { return true; }
};

// Covers the destination, or the screen, with what one pass of the material makes of the source,
// which becomes its "_MainTex". Without a material the source is copied.
void drawScreenPass(Texture& source, TargetTexture* destination, Material* material = nullptr,
                    int pass = 0);

// What the camera sees of some layers, on nothing. False when that is nothing.
bool drawLayers(Camera& camera, uint32_t layers, TargetTexture& to);

// Told of each such pass.
struct ScreenPass {
  Vec2 sourceSize, destinationSize;
  int pass;
};
extern Event<const ScreenPass&> screenPasses;

}  // namespace engine
