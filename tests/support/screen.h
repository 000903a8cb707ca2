// An off-screen picture that tests draw and look at. With PICTURES=folder in the environment,
// each test leaves its last one there.
#pragma once

#include "engine/base/color.h"
#include "engine/render/textures/target_texture.h"

class Screen {
 public:
  // Fails the test when the machine can't draw.
  Screen(int width, int height);
  // With all objects of the scenes.
  ~Screen();

  // After the last frame; from the bottom left.
  engine::Color32 pixel(int x, int y) const;
  void save(const std::string& path) const;
  // The graphics card forgets all that it was given, as a phone's may while the game is left.
  void forget();
};

engine::Color32 pixelOf(engine::TargetTexture& texture, int x, int y);

namespace engine {
std::ostream& operator<<(std::ostream& out, Color32 color);
}  // namespace engine
