/*
 * Draws lists of items into a target or the screen, and clears, copies and reads such pictures.
 * drawItems sorts the items, joins small neighbours into one geometry and hands each call to a
 * Drawer, which lives for one list and tells OpenGL only what changed. The screen is drawn into a
 * frame of several samples, which showScreen copies to the window's own frame. frameWithoutDepth
 * carries over from clearing to drawing, so whatever binds a target or writes depth has to keep it
 * right. The sorted places, calls and joined triangles are reused from call to call, so drawing
 * one list must not start another.
 */
#include "engine/render/gpu_draw.h"

#include <GLES3/gl3.h>

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/render/gpu.h"
#include "engine/render/material.h"

namespace engine {

DrawCounts drawCounts;

namespace {

const ShaderProperty kMainTexture("_MainTex"), kColor("_Color");

// No target means the screen, here and in the functions below.
Vec2 sizeOf(const TargetTexture* target) {
  if (target) return {target->width(), target->height()};
  return {Device::screenWidth, Device::screenHeight};
}

// Where the screen is drawn: several samples for each pixel make the edges smooth.
unsigned screenFrame() {
  static unsigned frame = 0, buffers[2];
  static int context = 0;
  static Vec2 size;
  // Made anew when the context or the screen's size changes.
  if (context == gpuContext && size == sizeOf(nullptr)) return frame;
  // Only the size changed, so the names are still ours. Those of a lost context must not be
  // deleted in the new one.
  if (context == gpuContext) {
    glDeleteFramebuffers(1, &frame);
    glDeleteRenderbuffers(2, buffers);
  }
  context = gpuContext;
  size = sizeOf(nullptr);
  glGenFramebuffers(1, &frame);
  glGenRenderbuffers(2, buffers);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  constexpr std::pair<int, int> parts[] = {{GL_RGBA8, GL_COLOR_ATTACHMENT0},
                                           {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT}};
  // Not every card takes as many.
  for (int samples : {4, 2, 0}) {
    // Both buffers need the same number of samples, so each try sets both. A card that refuses 4
    // leaves the frame incomplete, and the loop goes on with 2 and then with 0, which is plain
    // drawing.
    for (int i = 0; i < 2; ++i) {
      glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
      glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, parts[i].first, size.x, size.y);
      glFramebufferRenderbuffer(GL_FRAMEBUFFER, parts[i].second, GL_RENDERBUFFER, buffers[i]);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) return frame;
  }
  log::error("the graphics card can't draw a screen of " + toText(size));
  return frame;
}

unsigned frameOf(TargetTexture* target) {
  return target ? GpuTexture::of(*target).frame() : screenFrame();
}

// The frame whose depth nobody has written to since it was cleared. Testing it would cost time and
// change nothing.
unsigned frameWithoutDepth = 0;

void bindTarget(TargetTexture* target) {
  // Asked for before binding, because making the screen's frame leaves that one bound.
  const unsigned frame = frameOf(target);
  // Only one clean frame is remembered. After clearing A and drawing into B, A is tested again
  // although its depth is still clean, which costs time but changes nothing.
  if (frame != frameWithoutDepth) frameWithoutDepth = 0;
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  Vec2 size = sizeOf(target);
  glViewport(0, 0, size.x, size.y);
}

// What a shader falls back to; the names are those that shaders use.
Texture* plainTexture(const std::string& name) {
  // Made at first use and kept. Names not listed below, "white" among them, are white.
  static std::map<std::string, Ref<Texture2D>> all;
  Ref<Texture2D>& texture = all[name];
  if (!texture) {
    texture = make<Texture2D>(1, 1);
    // "bump" is a normal pointing straight out: 0.5, 0.5, 1 times 2 minus 1 is 0, 0, 1.
    Color color = name == "black"  ? Color{0, 0, 0, 1}
                  : name == "gray" ? Color{0.5f, 0.5f, 0.5f, 1}
                  : name == "bump" ? Color{0.5f, 0.5f, 1, 1}
                                   : kWhite;
    texture->setPixels({color});
    texture->apply();
  }
  return texture;
}

Shader& defaultShader() {
  static Shader* shader = Shader::find("Textured");
  return *shader;
}

// --- Order ---

struct Place {
  bool isSolid;
  int layer, order, queue;
  float distance;
  uint32_t item;

  // Solid things are drawn from near to far, the others layer by layer and from far to near.
  bool operator<(const Place& other) const {
    // All solid things come before the others, so that what can be seen through is blended over a
    // finished background.
    if (isSolid != other.isSolid) return isSolid;
    if (isSolid) {
      // Near ones first, so that their depth spares the card the pixels hidden behind them. The
      // item's index comes last in both orders: std::sort doesn't keep equals in order, and this
      // does.
      return std::tie(queue, distance, item) < std::tie(other.queue, other.distance, other.item);
    }
    // The minus turns the order round: of distances 3 and 8, -8 is less than -3, so the one at 8
    // is drawn first.
    return std::tuple(layer, order, queue, -distance, item) <
           std::tuple(other.layer, other.order, other.queue, -other.distance, other.item);
  }
};

// The lists that this and the next function answer are kept from call to call.
const std::vector<Place>& inOrder(const DrawItems& items) {
  static std::vector<Place> places;
  places.clear();
  for (auto& item : items) {
    // A queue of the item's own goes before the material's; a negative one means it has none.
    int queue = item.queue >= 0 ? item.queue
                : item.material ? item.material->queue()
                                : render_queue::Geometry;
    // size() is read before the place is added, so it is the item's index in items.
    places.push_back({queue <= render_queue::LastOpaque, item.sortingLayer, item.sortingOrder,
                      queue, item.distance, static_cast<uint32_t>(places.size())});
  }
  std::sort(places.begin(), places.end());
  return places;
}

// --- Neighbours ---

// What is drawn in one call: an item, or several small ones that differ in their place alone.
struct DrawCall {
  const DrawItem* item;
  // A count of 0 means that the item is drawn from its own geometry.
  uint32_t firstIndex = 0, indexCount = 0;  // of several, among the joined triangles
};

bool isSmall(const DrawItem& item) {
  constexpr size_t kMostVertices = 64;
  const Geometry* geometry = item.geometry;
  // Joined triangles share one matrix and one set of values and carry only position, colour and
  // uv0, so anything else an item has would be lost. All vertices count, even those its indices
  // don't use, because addInWorld copies all of them.
  return geometry && geometry->vertices.size() <= kMostVertices && geometry->normals.empty() &&
         geometry->furtherUvs.empty() && !item.overrides && !item.clip && item.mask == MaskStep{};
}

// With several passes, each item has all of them before the next one.
bool canJoin(const DrawItem& item) {
  Shader* shader = item.material ? item.material->shader() : nullptr;
  if (!shader || shader->passes().size() != 1) return false;
  // This may compile the program. One that can't be compiled isn't joined, and draw falls back to
  // the default shader for each item.
  GpuProgram* program = GpuProgram::of(*shader, 0, item.material->keywords());
  return program && program->seesWorldOnly();
}

void addInWorld(const DrawItem& item, Triangles& all) {
  // Indices count from the start of their own geometry. With 4 vertices already there, index 2
  // becomes 6.
  const size_t first = all.vertices.size();
  for (const Vertex& vertex : item.geometry->vertices) {
    all.vertices.push_back(vertex);
    // The item's place goes into the vertices, so that the joined call can be drawn with the
    // identity matrix.
    all.vertices.back().position = transformPoint(item.toWorld, vertex.position);
  }
  for (uint32_t index : std::span(item.geometry->indices).subspan(item.firstIndex, item.indexCount))
    all.indices.push_back(first + index);
}

const std::vector<DrawCall>& joinNeighbours(const std::vector<Place>& places,
                                            const DrawItems& items, Geometry& all) {
  static std::vector<DrawCall> calls;
  calls.clear();
  all.vertices.clear();
  all.indices.clear();
  // Only neighbours in the sorted order are joined, so nothing is drawn earlier or later than it
  // should be. Of small items with materials A, A, B, A the first two become one call, and the
  // last stays alone.
  for (size_t at = 0, end; at < places.size(); at = end) {
    const DrawItem& first = items[places[at].item];
    auto isLikeFirst = [&](const DrawItem& item) {
      return item.material == first.material && item.texture == first.texture &&
             item.pass == first.pass && isSmall(item);
    };
    end = at + 1;
    if (isSmall(first)) {
      while (end < places.size() && isLikeFirst(items[places[end].item])) ++end;
    }
    // Asked once for a whole run and not at all for a single item, since it may have to look up or
    // compile a program.
    if (end - at == 1 || !canJoin(first)) {
      for (size_t i = at; i < end; ++i) calls.push_back({&items[places[i].item]});
      continue;
    }
    const auto firstIndex = static_cast<uint32_t>(all.indices.size());
    for (size_t i = at; i < end; ++i) addInWorld(items[places[i].item], all);
    // The first item stands for all: it lends material, texture and pass, which isLikeFirst found
    // equal. After a run of 12 indices, one of 18 has firstIndex 12 and indexCount 18.
    calls.push_back({&first, firstIndex, static_cast<uint32_t>(all.indices.size()) - firstIndex});
  }
  // Once, after all runs are in, so that the joined triangles are sent to the card a single time
  // for the whole list.
  if (!all.indices.empty()) all.changed();
  return calls;
}

// --- What the graphics card is set to, so that it is told only of changes ---

class Drawer {
 public:
  // Sets OpenGL to what the members start with. From here on each change has to go through the
  // methods that keep them, or the record is wrong and a needed call is skipped.
  Drawer(const View& view, TargetTexture* target) : view_(view), size_(sizeOf(target)) {
    bindTarget(target);
    sendViewValues();
    // The state that the members below tell.
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glBindVertexArray(0);
    glFrontFace(GL_CW);
    glDepthFunc(GL_LEQUAL);
    // What a vertex reads where its geometry has no list: white, a normal towards -z, and uvs of
    // 0. These values belong to the context and not to a vertex array.
    glVertexAttrib4f(1, 1, 1, 1, 1);
    glVertexAttrib3f(3, 0, 0, -1);
    for (int place = 4; place < 7; ++place) glVertexAttrib2f(place, 0, 0);
  }

  void draw(const DrawItem& item) {
    // Nothing to draw, so the state isn't touched either.
    if (!item.geometry || !item.indexCount) return;
    Shader* shader = item.material ? item.material->shader() : nullptr;
    std::vector<std::string> keywords;
    if (item.material) keywords = item.material->keywords();
    // Mask steps have programs of their own; the keyword is part of what GpuProgram::of looks for.
    if (item.mask.kind != MaskStep::Content) keywords.push_back("MASK");
    // Without a material, or when the first pass can't be compiled, the default shader is used
    // with the same keywords.
    if (!shader || !GpuProgram::of(*shader, 0, keywords)) shader = &defaultShader();
    if (!setClip(item)) return;
    setMask(item.mask);
    useGeometry(*item.geometry);
    for (int pass = 0; pass < static_cast<int>(shader->passes().size()); ++pass) {
      // A negative pass means all of them.
      if (item.pass >= 0 && item.pass != pass) continue;
      GpuProgram* program = GpuProgram::of(*shader, pass, keywords);
      // A later pass that failed is left out, and the others are still drawn.
      if (!program) continue;
      useProgram(*program);
      setState(shader->passes()[pass], *shader, item);
      setValues(*program, *shader, item);
      // OpenGL wants the offset in bytes: index 12 starts at byte 48.
      glDrawElements(GL_TRIANGLES, item.indexCount, GL_UNSIGNED_INT,
                     reinterpret_cast<const void*>(item.firstIndex * sizeof(uint32_t)));
      ++drawCounts.calls;
    }
  }

  // After an item that failed half way.
  void forgetValues() { values_ = {}; }

 private:
  void sendViewValues() {
    // The block "ViewValues" in the shaders has to list the same members in the same order.
    // screenSize also holds the inverse: 800 by 600 gives 800, 600, 1/800, 1/600.
    struct {
      Mat4 worldToClip;
      Vec4 eye, screenSize, time, fogColor, fogRange;
    } values{view_.projection * view_.worldToView,
             Vec4(view_.eye, 1),
             {size_, 1 / size_.x, 1 / size_.y},
             Vec4(clock().time(), 0, 0, 0),
             toVec4(Fog::color),
             {Fog::enabled, Fog::start, Fog::end, 0}};
    static unsigned buffer = 0;
    static int context = 0;
    // A new context has lost the buffer, so its old name is simply forgotten.
    if (std::exchange(context, gpuContext) != gpuContext) glGenBuffers(1, &buffer);
    // Binds to place 0, which GpuProgram::compile gave the block, and also makes it the buffer
    // that the next call fills.
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof(values), &values, GL_STREAM_DRAW);
  }

  void useProgram(const GpuProgram& program) {
    if (std::exchange(program_, program.name()) == program.name()) return;
    glUseProgram(program.name());
    ++drawCounts.programs;
  }

  void useGeometry(Geometry& geometry) {
    // May send triangles and bind the array by itself. It is the same array that is used here, so
    // geometry_ stays right.
    unsigned array = GpuGeometry::of(geometry);
    if (std::exchange(geometry_, array) == array) return;
    glBindVertexArray(array);
    ++drawCounts.geometries;
  }

  void useTexture(int unit, Texture* texture) {
    // Asked even when the texture is bound already, because this is what sends changed pixels. It
    // works on the unit after those of the programs and leaves the bindings in textures_ alone.
    unsigned name = GpuTexture::of(texture ? *texture : *whiteTexture()).name();
    // at() throws when a shader has more than kTextureUnits textures; the item then fails instead
    // of writing past the array.
    if (std::exchange(textures_.at(unit), name) == name) return;
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, name);
    ++drawCounts.textures;
  }

  // As far as that can be told at a glance.
  static bool isOpaque(const Shader& shader, const DrawItem& item) {
    // A shader that knows no "_Color" gets 0 here unless a material, override or global value sets
    // one, so it counts as transparent.
    if (vectorOf(find(kColor.id, shader, item), shader.property(kColor)).w < 1) return false;
    Texture* texture = textureOf(find(kMainTexture.id, shader, item), kMainTexture.id, item);
    // A missing texture doesn't matter, as those of plainTexture have no transparent pixel.
    if (texture && !GpuTexture::of(*texture).isOpaque()) return false;
    const Triangles& triangles = *item.geometry;
    // Looks only at the vertices this item draws; the geometry may hold others, as the joined one
    // does.
    return std::ranges::all_of(
        std::span(triangles.indices).subspan(item.firstIndex, item.indexCount),
        [&](uint32_t index) { return triangles.vertices[index].color.a == 255; });
  }

  void setState(ShaderPass pass, const Shader& shader, const DrawItem& item) {
    // Blending an opaque item would give the same picture more slowly. The pass is a copy, so the
    // shader's own stays, and the changed one is what state_ compares.
    if (pass.plainAlpha && pass.blend == Blend::Alpha && isOpaque(shader, item))
      pass.blend = Blend::None;
    if (state_ == pass) return;
    state_ = pass;
    turn(GL_BLEND, pass.blend != Blend::None);
    // For the target's alpha, paint of 0.5 over 0.5 leaves 0.5 + 0.5 * 0.5 = 0.75; the factors of
    // the colours would leave it at 0.5.
    if (pass.blend == Blend::Alpha) {
      // The target's own alpha grows like that of paint over paint.
      glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    } else if (pass.blend == Blend::Premultiplied) {
      glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    } else if (pass.blend == Blend::Add) {
      glBlendFunc(GL_SRC_ALPHA, GL_ONE);
    } else if (pass.blend == Blend::Multiply) {
      glBlendFunc(GL_DST_COLOR, GL_ZERO);
    }
    turn(GL_CULL_FACE, pass.cull != Cull::None);
    glCullFace(pass.cull == Cull::Front ? GL_FRONT : GL_BACK);
    // Has to come before the next line: OpenGL writes no depth while the test is off, so the first
    // pass that writes needs it on. Passes that don't write differ in state_ and so get the test
    // turned on when they come next.
    if (pass.depthWrite) frameWithoutDepth = 0;
    turn(GL_DEPTH_TEST, pass.depthTest && !frameWithoutDepth);
    glDepthMask(pass.depthWrite);
  }

  // False when nothing of the item is left.
  bool setClip(const DrawItem& item) {
    if (std::exchange(isClipped_, item.clip.has_value()) != item.clip.has_value()) {
      turn(GL_SCISSOR_TEST, isClipped_);
    }
    if (!item.clip) return true;
    // The clip is a rectangle in the item's own space, at z 0.
    const Mat4 toClip = view_.projection * view_.worldToView * item.toWorld;
    // Start the wrong way round, so that the first corner sets both.
    Vec2 low(INFINITY), high(-INFINITY);
    for (int corner = 0; corner < 4; ++corner) {
      // The two bits of corner choose the side: 0 to 3 give (0, 0), (1, 0), (0, 1) and (1, 1).
      Vec2 point = item.clip->min() + item.clip->size() * Vec2(corner & 1, corner >> 1);
      Vec4 seen = toClip * Vec4(point, 0, 1);
      // From -1 to 1 into pixels: on a width of 800, 0.5 becomes 1.5 / 2 * 800 = 600. A turned
      // rectangle is clipped by the upright box around its corners.
      Vec2 pixel = (Vec2(seen) / seen.w + 1.f) / 2.f * size_;
      low = glm::min(low, pixel);
      high = glm::max(high, pixel);
    }
    // Pixels whose centre lies inside.
    low = glm::ceil(glm::clamp(low, Vec2(0), size_) - 0.5f);
    // Edges at 10.4 and 12.6 become 10 and 13, so pixels 10, 11 and 12 are drawn, whose centres
    // are 10.5 to 12.5. A neighbour that starts at 12.6 goes on with 13, without gap or overlap.
    high = glm::ceil(glm::clamp(high, Vec2(0), size_) - 0.5f);
    // OpenGL refuses a negative width or height.
    glScissor(low.x, low.y, std::max(high.x - low.x, 0.f), std::max(high.y - low.y, 0.f));
    return high.x > low.x && high.y > low.y;
  }

  // Masks are counted in the stencil.
  void setMask(const MaskStep& mask) {
    if (std::exchange(mask_, mask) == mask) return;
    bool isContent = mask.kind == MaskStep::Content;
    // Content at depth 0 lies in no mask, so it needs no test.
    turn(GL_STENCIL_TEST, !isContent || mask.depth > 0);
    // With depth 1, Enter finds the pixels that hold 1 and raises them to 2. The content inside
    // has depth 2 and is drawn just there. Leave, again with depth 1, finds 2 and lowers it to 1.
    glStencilFunc(GL_EQUAL, mask.depth + (mask.kind == MaskStep::Leave), 0xFF);
    // The count changes only where the depth test passes too.
    glStencilOp(GL_KEEP, GL_KEEP,
                isContent                      ? GL_KEEP
                : mask.kind == MaskStep::Enter ? GL_INCR
                                               : GL_DECR);
    // Leave only counts back, and an Enter that isn't visible shapes the mask without being seen.
    bool isSeen = isContent || (mask.kind == MaskStep::Enter && mask.isVisible);
    glColorMask(isSeen, isSeen, isSeen, isSeen);
  }

  // --- Values ---

  void setValues(const GpuProgram& program, const Shader& shader, const DrawItem& item) {
    // Sent every time, since the place is what mostly differs between items that share all else. A
    // location of -1 is ignored by OpenGL.
    glUniformMatrix4fv(program.toWorld(), 1, false, &item.toWorld[0][0]);
    // All listed values follow from these four, and a program keeps its uniforms, so the same four
    // need no sending. Pointers are compared and not contents: a material changed while this
    // Drawer lives would go unnoticed.
    std::tuple source(program.name(), item.material, item.overrides, item.texture);
    if (std::exchange(values_, source) == source) return;
    for (auto& uniform : program.uniforms()) setValue(uniform, shader, item);
  }

  static const ShaderValues::Value* find(int property, const Shader& shader, const DrawItem& item) {
    // The item's overrides go before the material, and the material before global values.
    if (item.overrides) {
      if (auto* value = item.overrides->find(property)) return value;
    }
    if (item.material) {
      if (auto* value = item.material->find(property)) return value;
    }
    // Global values count only for what the shader doesn't declare; for a declared property null
    // means its own default.
    return shader.property(property) ? nullptr : globalShaderValues.find(property);
  }

  static Vec4 vectorOf(const ShaderValues::Value* value, const ShaderPropertyInfo* info) {
    Vec4 vector = info ? info->value : Vec4(0);
    // A single number replaces x alone: 0.5 over a default of (1, 1, 1, 1) gives (0.5, 1, 1, 1). A
    // value of another kind leaves the default.
    if (auto* number = value ? std::get_if<float>(value) : nullptr) vector.x = *number;
    if (auto* whole = value ? std::get_if<Vec4>(value) : nullptr) vector = *whole;
    return vector;
  }

  // None for what the shader falls back to.
  static Texture* textureOf(const ShaderValues::Value* value, int property, const DrawItem& item) {
    // The item's own texture replaces the main one, whatever overrides and material say.
    if (item.texture && property == kMainTexture.id) return item.texture;
    auto* held = value ? std::get_if<TextureValue>(value) : nullptr;
    return held ? held->texture.get() : nullptr;
  }

  void setValue(const GpuProgram::Uniform& uniform, const Shader& shader, const DrawItem& item) {
    const ShaderValues::Value* value = find(uniform.property, shader, item);
    const ShaderPropertyInfo* info = shader.property(uniform.property);
    // Placement and size are vectors in the shader but are answered from the texture's value, so
    // the type alone doesn't tell.
    bool isPicture = uniform.type == GL_SAMPLER_2D || uniform.part != GpuProgram::Uniform::Whole;
    if (isPicture) return setPicture(uniform, value, info, item);
    if (uniform.size > 1) return setList(uniform, value);

    const Vec4 vector = vectorOf(value, info);
    auto* matrix = value ? std::get_if<Mat4>(value) : nullptr;
    switch (uniform.type) {
      case GL_FLOAT:
        return glUniform1f(uniform.location, vector.x);
      case GL_INT:
      case GL_BOOL:
        return glUniform1i(uniform.location, static_cast<int>(vector.x));
      case GL_FLOAT_VEC2:
        // The components lie one after another, so the shorter vectors read the first two or
        // three.
        return glUniform2fv(uniform.location, 1, &vector.x);
      case GL_FLOAT_VEC3:
        return glUniform3fv(uniform.location, 1, &vector.x);
      case GL_FLOAT_VEC4:
        return glUniform4fv(uniform.location, 1, &vector.x);
      case GL_FLOAT_MAT4:
        // A matrix that nobody has set is the identity.
        const Mat4 known = matrix ? *matrix : Mat4(1);
        return glUniformMatrix4fv(uniform.location, 1, false, &known[0][0]);
    }
  }

  void setPicture(const GpuProgram::Uniform& uniform, const ShaderValues::Value* value,
                  const ShaderPropertyInfo* info, const DrawItem& item) {
    if (uniform.part == GpuProgram::Uniform::Placement) {
      // Taken from the value even when the item brings its own texture, so the material's scale
      // and offset go on applying to it.
      auto* held = value ? std::get_if<TextureValue>(value) : nullptr;
      Vec4 placement = held ? Vec4(held->scale, held->offset) : Vec4(1, 1, 0, 0);
      return glUniform4fv(uniform.location, 1, &placement.x);
    }
    Texture* texture = textureOf(value, uniform.property, item);
    if (!texture) texture = plainTexture(info ? info->texture : "white");
    if (uniform.part == GpuProgram::Uniform::Whole) return useTexture(uniform.unit, texture);
    Vec2 size(texture->width(), texture->height());
    // 256 by 128 gives 1/256, 1/128, 256, 128.
    glUniform4f(uniform.location, 1 / size.x, 1 / size.y, size.x, size.y);
  }

  // What the value doesn't reach is 0.
  static void setList(const GpuProgram::Uniform& uniform, const ShaderValues::Value* value) {
    if (uniform.type == GL_FLOAT) {
      auto* held = value ? std::get_if<std::vector<float>>(value) : nullptr;
      std::vector<float> numbers = held ? *held : std::vector<float>();
      // OpenGL reads as many numbers as the array has. 3 given for an array of 8 are followed by 5
      // zeros, and a list that is too long is cut.
      numbers.resize(uniform.size);
      glUniform1fv(uniform.location, uniform.size, numbers.data());
    } else if (uniform.type == GL_FLOAT_VEC4) {
      auto* held = value ? std::get_if<std::vector<Vec4>>(value) : nullptr;
      std::vector<Vec4> vectors = held ? *held : std::vector<Vec4>();
      vectors.resize(uniform.size);
      glUniform4fv(uniform.location, uniform.size, &vectors[0].x);
    }
  }

  static void turn(unsigned what, bool on) { on ? glEnable(what) : glDisable(what); }

  // Only referred to, so the view has to outlive the Drawer.
  const View& view_;
  const Vec2 size_;
  // 0 means that nothing is known to be set. No program, geometry or texture in use has that name,
  // so the first of each is sent.
  unsigned program_ = 0, geometry_ = 0;
  std::array<unsigned, kTextureUnits> textures_{};
  // Empty until the first pass, which therefore sets everything.
  std::optional<ShaderPass> state_;
  bool isClipped_ = false;
  MaskStep mask_;
  std::tuple<unsigned, Material*, const ShaderValues*, Texture*> values_;
};

}  // namespace

void clearPicture(TargetTexture* target, ClearKind kind, Color color) {
  if (!gpuContext || kind == ClearKind::Nothing) return;
  // Masks leave the stencil as it was.
  if (kind == ClearKind::Depth && frameOf(target) == frameWithoutDepth) return;
  bindTarget(target);
  // glClear obeys the scissor and the masks, which the last item drawn may have left set.
  glDisable(GL_SCISSOR_TEST);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glDepthMask(GL_TRUE);
  glClearColor(color.r, color.g, color.b, color.a);
  glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT |
          (kind == ClearKind::Depth ? 0 : GL_COLOR_BUFFER_BIT));
  // Noted only now, after bindTarget, which may have forgotten the frame, and after the depth is
  // really cleared.
  frameWithoutDepth = frameOf(target);
}

void drawItems(const View& view, TargetTexture* target, const DrawItems& items) {
  if (!gpuContext || items.empty()) return;
  // Never destroyed, so it makes no OpenGL call when the program ends.
  static Geometry& joined = *new Geometry;
  // Comes before the Drawer, because joining may compile programs and so change the one in use.
  const std::vector<DrawCall>& calls = joinNeighbours(inOrder(items), items, joined);
  Drawer drawer(view, target);
  for (const DrawCall& call : calls) {
    bool isDrawn = false;
    guarded({}, [&] {
      // A copy, since the list belongs to the caller and a joined call needs other triangles.
      DrawItem item = *call.item;
      if (call.indexCount) {
        item.geometry = &joined;
        item.firstIndex = call.firstIndex;
        item.indexCount = call.indexCount;
        // addInWorld has already put the vertices in their places.
        item.toWorld = Mat4(1);
      }
      drawer.draw(item);
      isDrawn = true;
    });
    // setValues notes the source before it sends the values. When an item fails between the two,
    // the note would make the next like it skip what was never sent.
    if (!isDrawn) drawer.forgetValues();
  }
}

static void copyFrame(unsigned from, unsigned to, Vec2 size) {
  // The scissor of the last item would cut the copy as well.
  glDisable(GL_SCISSOR_TEST);
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
  // Both rectangles are the same because OpenGL demands it when the source has several samples.
  // Only colours are copied, so frameWithoutDepth stays true.
  glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void showScreen() {
  if (gpuContext) copyFrame(screenFrame(), 0, sizeOf(nullptr));
}

void copyPicture(TargetTexture* from, TargetTexture& to) {
  if (!gpuContext) return;
  // Both frames are looked up before copyFrame binds anything, since making one may bind it.
  unsigned source = frameOf(from), destination = frameOf(&to);
  // Nothing is scaled: the destination's size counts, and a larger source gives its lower left
  // part.
  copyFrame(source, destination, sizeOf(&to));
}

Bytes readPicture(TargetTexture* from, int x, int y, int width, int height) {
  // Without a context the colours stay 0.
  Bytes pixels(size_t(4) * width * height);
  if (gpuContext) {
    // A frame of several samples can't be read directly, so it goes to the window's frame first
    // and is read there.
    if (!from) showScreen();
    glBindFramebuffer(GL_FRAMEBUFFER, from ? frameOf(from) : 0);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // y counts from the lower edge, and the lowest row comes first.
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  }
  // The screen has nothing behind it.
  for (size_t alpha = 3; !from && alpha < pixels.size(); alpha += 4) pixels[alpha] = 255;
  return pixels;
}

}  // namespace engine
