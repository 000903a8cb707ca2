// What textures, meshes and shaders are on the graphics card. Only the files gpu*.cpp speak OpenGL.
#pragma once

#include <string>
#include <vector>

#include "engine/render/draw_item.h"
#include "engine/render/shader.h"
#include "engine/render/textures/target_texture.h"

namespace engine {

// Grows with every new context, 0 while there is none. What belongs to an older one is lost; its
// owner sends it again.
extern int gpuContext;
// Tells the device which card a new context draws with.
void noteGraphicsCard();

// For the textures of one program.
constexpr int kTextureUnits = 16;

class GpuTexture {
 public:
  ~GpuTexture();

  // With the newest pixels.
  static GpuTexture& of(Texture& texture);
  unsigned name() const { return name_; }
  // What has to be bound to draw into a target.
  unsigned frame() const { return frame_; }
  // Whether no pixel is transparent.
  bool isOpaque() const { return isOpaque_; }

  static std::unique_ptr<GpuTexture>& memoryOf(Texture& texture) { return texture.gpu_; }

 private:
  void edit();
  void fill(int width, int height, PixelFormat format, const Bytes& pixels);
  void fillRows(int begin, int end, const Picture& picture);
  void makeTarget(const TargetTexture& texture);
  void sample(const Texture& texture);

  int context_ = gpuContext;
  unsigned name_ = 0, frame_ = 0, depth_ = 0;
  int version_ = 0;
  int sampling_ = -1;
  bool isOpaque_ = false;
};

class GpuGeometry {
 public:
  ~GpuGeometry();

  // The vertex array with the newest triangles.
  static unsigned of(Geometry& geometry);

 private:
  void send(const Triangles& triangles);

  int context_ = gpuContext;
  unsigned array_ = 0;
  unsigned buffers_[4] = {};
  int version_ = 0;
};

// One pass of a shader with some of its keywords.
class GpuProgram {
 public:
  ~GpuProgram();

  struct Uniform {
    int property;
    int location;
    unsigned type;
    int size;                                           // of arrays
    int unit = 0;                                       // of textures
    enum Part { Whole, Placement, Size } part = Whole;  // of a texture
  };

  // None when it can't be compiled, which is logged once.
  static GpuProgram* of(Shader& shader, int pass, const std::vector<std::string>& keywords);

  unsigned name() const { return name_; }
  const std::vector<Uniform>& uniforms() const { return uniforms_; }
  int toWorld() const { return toWorld_; }
  // Whether it would draw the same if the triangles came with their places in the world.
  bool seesWorldOnly() const { return seesWorldOnly_; }

 private:
  void compile(const Shader& shader);
  void findUniforms();

  int context_ = gpuContext;
  int pass_ = 0;
  std::vector<std::string> keywords_;
  unsigned name_ = 0;
  std::vector<Uniform> uniforms_;
  int toWorld_ = -1;
  bool seesWorldOnly_ = false;
};

}  // namespace engine
