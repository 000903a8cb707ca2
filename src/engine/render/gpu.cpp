/*
 * Keeps the OpenGL copies of textures, geometries and shader programs in step with the engine's
 * own objects. The static "of" functions are the way in: they look up the copy that hangs on its
 * owner, make a new one when it stems from another context, and send data when the version numbers
 * differ. A texture goes through fill, fillRows or makeTarget and then through sample; a geometry
 * goes through send; a program is compiled and has its uniforms listed once. All of it needs a
 * current context, and gpuContext tells whether a name still means anything.
 */
#include "engine/render/gpu.h"

#include <GLES3/gl3.h>

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/render/built_in_shaders.h"

namespace engine {

int gpuContext = 0;

void noteGraphicsCard() {
  // Needs a current context, since glGetString answers null without one.
  auto text = [](unsigned what) { return reinterpret_cast<const char*>(glGetString(what)); };
  Device::graphicsName = text(GL_RENDERER);
  Device::graphicsVersion = text(GL_VERSION);
}

// --- Textures ---

GpuTexture::~GpuTexture() {
  // Names of a lost context may have been given out again in the new one, so deleting them here
  // would hit somebody else's object.
  if (context_ != gpuContext || !gpuContext) return;
  // OpenGL ignores the name 0, so a texture that was no target can pass its unset frame_ and
  // depth_.
  glDeleteTextures(1, &name_);
  glDeleteFramebuffers(1, &frame_);
  glDeleteRenderbuffers(1, &depth_);
}

GpuTexture& GpuTexture::of(Texture& texture) {
  auto& gpu = texture.gpu_;
  // The replaced copy's destructor sees the older context and deletes nothing. The new copy starts
  // at version 0.
  if (!gpu || gpu->context_ != gpuContext) gpu = std::make_unique<GpuTexture>();
  if (auto* picture = cast<Texture2D>(&texture)) {
    // Notes the new version at once and keeps the old one to decide how much has to be sent.
    const int version = std::exchange(gpu->version_, picture->version_);
    const Picture& now = picture->picture_;
    // No pixels in memory, but a source to get them from. A copy that already had a version keeps
    // what the card holds; one at version 0 shows a single transparent pixel meanwhile.
    if (picture->source_ && now.pixels.empty()) {
      if (version == 0) {  // transparent until they are there
        gpu->fill(1, 1, PixelFormat::Argb32, Bytes(4));
        picture->readAgain();
      }
    } else if (version != picture->version_) {
      // With wholeVersion_ 6 and the picture at 7, a copy at 5 missed the change of the whole and
      // gets everything, while a copy at 6 needs just the changed rows.
      if (version < picture->wholeVersion_)
        gpu->fill(now.width, now.height, now.format, now.pixels);
      else
        gpu->fillRows(picture->changedBegin_, picture->changedEnd_, now);
      picture->changedBegin_ = picture->changedEnd_ = 0;
      // What has a source can be read again, so the card's copy is enough. Without a source these
      // pixels are the one original and stay.
      if (picture->source_) picture->picture_.pixels = Bytes();
    }
  } else if (auto* target = cast<TargetTexture>(&texture)) {
    if (!gpu->name_) gpu->makeTarget(*target);
  }
  // Comes last: fill resets sampling_, so that changed pixels get new smaller copies, and sample
  // has to know whether makeTarget set frame_.
  gpu->sample(texture);
  return *gpu;
}

void GpuTexture::edit() {
  if (!name_) glGenTextures(1, &name_);
  // Drawing doesn't use this unit, so it needn't be told.
  glActiveTexture(GL_TEXTURE0 + kTextureUnits);
  // The glTex calls that follow act on whatever is bound here, so edit has to come before them.
  glBindTexture(GL_TEXTURE_2D, name_);
}

static bool areOpaque(PixelFormat format, std::span<const uint8_t> pixels) {
  // Rgb24 has no alpha and is opaque unseen; Alpha8 counts as transparent whatever it holds.
  if (format != PixelFormat::Argb32) return format == PixelFormat::Rgb24;
  // Piece by piece: where nothing may end the loop, the processor takes many pixels at once.
  constexpr size_t kPiece = 4096;
  for (size_t begin = 0; begin < pixels.size(); begin += kPiece) {
    const size_t end = std::min(begin + kPiece, pixels.size());
    // One lower alpha clears a bit for good: 255 & 254 is 254. kPiece is a multiple of 4, so begin
    // + 3 is an alpha byte in every piece.
    uint8_t all = 255;
    for (size_t alpha = begin + 3; alpha < end; alpha += 4) all &= pixels[alpha];
    if (all != 255) return false;
  }
  return true;
}

void GpuTexture::fill(int width, int height, PixelFormat format, const Bytes& pixels) {
  edit();
  unsigned inside = GL_RGBA8, outside = GL_RGBA;
  if (format == PixelFormat::Rgb24) {
    inside = GL_RGB8;
    outside = GL_RGB;
  } else if (format == PixelFormat::Alpha8) {
    inside = GL_R8;
    outside = GL_RED;
  }
  // Alpha alone is white, as transparent as the pixel says.
  const bool isAlpha = format == PixelFormat::Alpha8;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, isAlpha ? GL_ONE : GL_RED);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, isAlpha ? GL_ONE : GL_GREEN);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, isAlpha ? GL_ONE : GL_BLUE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, isAlpha ? GL_RED : GL_ALPHA);
  // Rows lie without gaps. An Rgb24 row of 3 pixels has 9 bytes, but at OpenGL's usual alignment
  // of 4 it would step 12 and shear the picture.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, inside, width, height, 0, outside, GL_UNSIGNED_BYTE,
               pixels.data());
  // The smaller copies still show the old pixels. Forgetting the sampling makes sample set it and
  // build them again.
  sampling_ = -1;
  isOpaque_ = areOpaque(format, pixels);
}

void GpuTexture::fillRows(int begin, int end, const Picture& picture) {
  edit();
  const unsigned outside = picture.format == PixelFormat::Argb32  ? GL_RGBA
                           : picture.format == PixelFormat::Rgb24 ? GL_RGB
                                                                  : GL_RED;
  // Bytes in a row, taken from the whole. An Argb32 picture of 4 by 8 has 128 bytes, 16 for each
  // row, so rows 2 up to but not including 5 are 48 bytes from byte 32 on.
  const size_t row = picture.pixels.size() / picture.height;
  const auto rows = std::span(picture.pixels).subspan(begin * row, (end - begin) * row);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, begin, picture.width, end - begin, outside, GL_UNSIGNED_BYTE,
                  rows.data());
  sampling_ = -1;
  // New rows can take the opacity away but not give it back, because the other rows aren't looked
  // at. Until the next fill a wrong "no" costs blending, not a wrong picture.
  isOpaque_ = isOpaque_ && areOpaque(picture.format, rows);
}

void GpuTexture::makeTarget(const TargetTexture& texture) {
  // Until somebody draws it is empty, and not what the memory held.
  const int width = texture.width(), height = texture.height();
  // Four bytes a pixel are enough for each format that fill knows. size_t comes first so that the
  // product isn't reckoned in int.
  fill(width, height, texture.format(), Bytes(size_t{4} * width * height));

  // Somebody may be drawing into another one at this moment.
  int drawnNow = 0;
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &drawnNow);
  // Masks on canvases count in the stencil, with and without depth.
  bool hasDepth = texture.depthBits() > 0;
  glGenRenderbuffers(1, &depth_);
  glBindRenderbuffer(GL_RENDERBUFFER, depth_);
  glRenderbufferStorage(GL_RENDERBUFFER, hasDepth ? GL_DEPTH24_STENCIL8 : GL_STENCIL_INDEX8, width,
                        height);
  glGenFramebuffers(1, &frame_);
  glBindFramebuffer(GL_FRAMEBUFFER, frame_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name_, 0);
  // The attachment has to fit the storage chosen above, or the frame is incomplete.
  glFramebufferRenderbuffer(GL_FRAMEBUFFER,
                            hasDepth ? GL_DEPTH_STENCIL_ATTACHMENT : GL_STENCIL_ATTACHMENT,
                            GL_RENDERBUFFER, depth_);
  // A failure is only logged. name_ is set by then, so "of" doesn't try again with every draw.
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
    log::error("the graphics card can't draw into " + texture.toText());
  }
  glBindFramebuffer(GL_FRAMEBUFFER, drawnNow);
}

void GpuTexture::sample(const Texture& texture) {
  // Both settings in one number, the wrap in the two lowest bits: wrap 1 and filter 2 give 1 | 8 =
  // 9.
  int wanted = static_cast<int>(texture.wrap) | static_cast<int>(texture.filter) << 2;
  // Stops here when nothing changed, which also saves building the smaller copies anew with each
  // use.
  if (std::exchange(sampling_, wanted) == wanted) return;
  edit();
  int wrap = texture.wrap == TextureWrap::Repeat  ? GL_REPEAT
             : texture.wrap == TextureWrap::Clamp ? GL_CLAMP_TO_EDGE
                                                  : GL_MIRRORED_REPEAT;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  int plain = texture.filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, plain);
  // Pictures that ask for the best filter get smaller copies of themselves.
  bool hasCopies = texture.filter == TextureFilter::Trilinear && !frame_;
  // Targets get none: drawing changes them without coming through here, and the copies would keep
  // the old picture.
  if (hasCopies) glGenerateMipmap(GL_TEXTURE_2D);
  // This filter without the smaller copies would make the texture incomplete, and it would read as
  // black.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                  hasCopies ? GL_LINEAR_MIPMAP_LINEAR : plain);
}

// --- Triangles ---

Geometry::Geometry() = default;
// GpuGeometry is fully known here, as the destruction of what gpu_ owns requires.
Geometry::~Geometry() = default;

GpuGeometry::~GpuGeometry() {
  // As with textures, the names of a lost context must not be deleted in a new one.
  if (context_ != gpuContext || !gpuContext) return;
  glDeleteVertexArrays(1, &array_);
  glDeleteBuffers(4, buffers_);
}

unsigned GpuGeometry::of(Geometry& geometry) {
  auto& gpu = geometry.gpu_;
  if (!gpu || gpu->context_ != gpuContext) gpu = std::make_unique<GpuGeometry>();
  // Whoever changes the triangles has to see to a new version, or the card goes on drawing the old
  // ones.
  if (gpu->version_ != geometry.version_) {
    gpu->send(geometry);
    gpu->version_ = geometry.version_;
  }
  return gpu->array_;
}

void GpuGeometry::send(const Triangles& triangles) {
  if (!array_) {
    glGenVertexArrays(1, &array_);
    glGenBuffers(4, buffers_);
  }
  // Has to be bound first, because it records the attributes and the index buffer set below. It
  // stays bound, which Drawer::useGeometry relies on.
  glBindVertexArray(array_);
  auto fill = [&](int buffer, unsigned kind, const auto& list) {
    glBindBuffer(kind, buffers_[buffer]);
    glBufferData(kind, list.size() * sizeof(list[0]), list.data(), GL_DYNAMIC_DRAW);
  };
  // An attribute takes its data from the buffer bound at this moment, so each fill goes before its
  // attributes. Bytes are scaled, so that a colour's 255 reads as 1.
  auto attribute = [](int place, int width, unsigned type, int step, size_t offset) {
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, width, type, type == GL_UNSIGNED_BYTE, step,
                          reinterpret_cast<const void*>(offset));
  };
  fill(0, GL_ARRAY_BUFFER, triangles.vertices);
  attribute(0, 3, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, position));
  attribute(1, 4, GL_UNSIGNED_BYTE, sizeof(Vertex), offsetof(Vertex, color));
  attribute(2, 2, GL_FLOAT, sizeof(Vertex), offsetof(Vertex, uv0));
  // What is missing reads as the attribute's own value, which is 0.
  for (int place = 3; place < 7; ++place) glDisableVertexAttribArray(place);
  // A list counts only with one entry for each vertex; a shorter one would be read past its end.
  // Places left disabled take the values that Drawer's constructor sets.
  if (triangles.normals.size() == triangles.vertices.size()) {
    fill(1, GL_ARRAY_BUFFER, triangles.normals);
    attribute(3, 3, GL_FLOAT, sizeof(Vec3), 0);
  }
  if (triangles.furtherUvs.size() == triangles.vertices.size()) {
    fill(2, GL_ARRAY_BUFFER, triangles.furtherUvs);
    // Places 4, 5 and 6 start 0, 8 and 16 bytes into the same FurtherUvs.
    for (int i = 0; i < 3; ++i) {
      attribute(4 + i, 2, GL_FLOAT, sizeof(FurtherUvs), i * sizeof(Vec2));
    }
  }
  fill(3, GL_ELEMENT_ARRAY_BUFFER, triangles.indices);
}

// --- Shaders ---

GpuProgram::~GpuProgram() {
  if (context_ == gpuContext && gpuContext) glDeleteProgram(name_);
}

// Texts that say no more of an object's place than these two calls don't know its own space.
static bool speaksOfWorldOnly(std::string source) {
  for (std::string_view call : {"toClip(position)", "toWorld(position)"}) {
    // Cuts out the harmless calls, so that whatever remains of the words below is another use of
    // the object's own space.
    for (size_t at; (at = source.find(call)) != std::string::npos;) source.erase(at, call.size());
  }
  // "oWorld" finds both "toWorld" with another argument and "_ObjectToWorld". The search is plain
  // text, so a word inside a comment or a longer name counts too; that costs joining, not
  // correctness.
  constexpr const char* others[] = {"position", "toClip", "oWorld", "gl_VertexID"};
  return std::ranges::none_of(others,
                              [&](auto* word) { return source.find(word) != std::string::npos; });
}

GpuProgram* GpuProgram::of(Shader& shader, int pass, const std::vector<std::string>& keywords) {
  for (auto& program : shader.programs_) {
    // Keywords are compared in their order, so the same two the other way round are a program of
    // their own.
    if (program->pass_ == pass && program->keywords_ == keywords &&
        program->context_ == gpuContext) {
      // A program that failed stays in the list with the name 0. It answers null from then on and
      // is neither compiled nor logged again.
      return program->name_ ? program.get() : nullptr;
    }
  }
  // Held by pointer, so programs handed out earlier stay where they are when the list grows.
  auto& made = shader.programs_.emplace_back(std::make_unique<GpuProgram>());
  made->pass_ = pass;
  made->keywords_ = keywords;
  made->compile(shader);
  return made->name_ ? made.get() : nullptr;
}

void GpuProgram::compile(const Shader& shader) {
  // OpenGL wants "#version" before everything else, so the keywords and the prelude follow it.
  std::string head = "#version 300 es\n#define PASS " + std::to_string(pass_) + "\n";
  for (auto& keyword : keywords_) head += "#define " + keyword + "\n";

  unsigned program = glCreateProgram();
  char message[2000] = "";
  for (auto [kind, stage] :
       {std::pair(GL_VERTEX_SHADER, "VERTEX"), {GL_FRAGMENT_SHADER, "FRAGMENT"}}) {
    std::string start = head + "#define " + stage + "\n";
    const char* parts[] = {start.c_str(), shaderPrelude, "#line 1\n", shader.source().c_str(),
                           shaderEnd};
    unsigned part = glCreateShader(kind);
    glShaderSource(part, 5, parts, nullptr);
    glCompileShader(part);
    int compiled = 0;
    glGetShaderiv(part, GL_COMPILE_STATUS, &compiled);
    // Keeps the first message; a later stage often fails for the same reason.
    if (!compiled && !*message) glGetShaderInfoLog(part, sizeof(message), nullptr, message);
    glAttachShader(program, part);
    // Only marks it: the program it is attached to keeps it alive.
    glDeleteShader(part);
  }
  glLinkProgram(program);
  int linked = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &linked);
  // A stage that didn't compile fails here as well, so one test covers both. name_ then stays 0.
  if (!linked) {
    if (!*message) glGetProgramInfoLog(program, sizeof(message), nullptr, message);
    log::error("the shader " + shader.name() + " can't be used: " + message);
    glDeleteProgram(program);
    return;
  }
  name_ = program;
  // Block 0 is where Drawer::sendViewValues binds its buffer.
  glUniformBlockBinding(name_, glGetUniformBlockIndex(name_, "ViewValues"), 0);
  seesWorldOnly_ = speaksOfWorldOnly(shader.source());
  findUniforms();
}

void GpuProgram::findUniforms() {
  int count = 0, units = 0;
  glGetProgramiv(name_, GL_ACTIVE_UNIFORMS, &count);
  // glUniform1i below writes to the program in use.
  glUseProgram(name_);
  for (int i = 0; i < count; ++i) {
    char text[200];
    Uniform uniform{};
    glGetActiveUniform(name_, i, sizeof(text), nullptr, &uniform.size, &uniform.type, text);
    uniform.location = glGetUniformLocation(name_, text);
    if (uniform.location < 0) continue;  // in the view's block
    std::string_view name = text;
    // Arrays are listed as "name[0]". Without a bracket find answers npos and the name stays
    // whole.
    name = name.substr(0, name.find('['));
    // Kept out of the list because it is sent with every draw, while the listed values are skipped
    // when their source is the same.
    if (name == "_ObjectToWorld") {
      toWorld_ = uniform.location;
      continue;
    }
    // "_MainTex_ST" is scale and offset of "_MainTex", "_MainTex_TexelSize" its size.
    for (auto [end, part] : {std::pair("_ST", Uniform::Placement), {"_TexelSize", Uniform::Size}}) {
      if (!name.ends_with(end)) continue;
      uniform.part = part;
      name.remove_suffix(std::string_view(end).size());
    }
    // After the endings are cut, "_MainTex_ST" and "_MainTex" have the same id, so one value
    // serves both.
    uniform.property = ShaderProperty(name).id;
    // The unit is fixed once for the program; drawing then only binds textures to it.
    if (uniform.type == GL_SAMPLER_2D) glUniform1i(uniform.location, uniform.unit = units++);
    uniforms_.push_back(uniform);
  }
}

}  // namespace engine
