// Textures that cameras draw into.
#pragma once

#include "engine/render/textures/texture.h"

namespace engine {

class TargetTexture final : public Texture {
 public:
  static void describe(Class<TargetTexture>& c);
  // Depth is 0 or 24 bits.
  explicit TargetTexture(int width = 1, int height = 1, int depthBits = 24,
                         PixelFormat format = PixelFormat::Argb32, const std::string& name = "");

  int depthBits() const { return depthBits_; }
  PixelFormat format() const { return format_; }

  // What it showed is no longer needed.
  void discard();
  // Gives the memory back; the next drawing takes new one.
  void release();

 private:
  friend class GpuTexture;
  int depthBits_;
  PixelFormat format_;
};

// Targets that are needed for a while. Their memory is used again, the objects are not: once given
// back, a texture reads none for everybody who still refers to it.
class TargetPool {
 public:
  static Ref<TargetTexture> take(int width, int height, int depthBits = 24,
                                 PixelFormat format = PixelFormat::Argb32);
  // A second time: a warning, and nothing happens.
  static void giveBack(TargetTexture* texture);
  static int takenCount();
};

}  // namespace engine
