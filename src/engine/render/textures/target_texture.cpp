/*
 * Creates textures that can be drawn into and reuses their GPU memory through a pool. The pool
 * keeps memory, not textures: take makes a new object and moves fitting idle memory into it,
 * giveBack moves the memory out again and destroys the object. A texture must therefore not be
 * used once it was given back. Until then the list of taken ones holds a reference to it.
 */
#include "engine/render/textures/target_texture.h"

#include "engine/base/log.h"
#include "engine/render/gpu.h"
#include "engine/render/gpu_draw.h"

namespace engine {

TargetTexture::TargetTexture(int width, int height, int depthBits, PixelFormat format,
                             const std::string& name)
    : depthBits_(depthBits), format_(format) {
  setSize(width, height);
  pixels_.set(int64_t{4} * width_ * height_);
  wrap = TextureWrap::Clamp;
  setName(name);
}

void TargetTexture::discard() { clearPicture(this, ClearKind::Color, {0, 0, 0, 0}); }
// Only the GPU memory goes; the object keeps its size and format. If it is given back in this
// state, the pool has nothing to store.
void TargetTexture::release() { GpuTexture::memoryOf(*this) = nullptr; }

// --- The pool ---

namespace {

struct Memory {
  int width, height, depthBits;
  PixelFormat format;
  std::unique_ptr<GpuTexture> gpu;

  // Memory is reused for an exact match only: 512 x 512 doesn't serve a request for 256 x 256.
  bool fits(const TargetTexture& texture) const {
    return width == texture.width() && height == texture.height() &&
           depthBits == texture.depthBits() && format == texture.format();
  }
};

constexpr size_t kMostIdle = 8;

std::vector<Ref<TargetTexture>> taken;
std::vector<Memory> idle;

}  // namespace

Ref<TargetTexture> TargetPool::take(int width, int height, int depthBits, PixelFormat format) {
  auto texture = make<TargetTexture>(width, height, depthBits, format, "TemporaryTarget");
  texture->wrap = TextureWrap::Clamp;
  auto found = std::find_if(idle.begin(), idle.end(), [&](auto& m) { return m.fits(*texture); });
  if (found != idle.end()) {
    // Moved out before the entry is erased, or the memory would be freed with it.
    GpuTexture::memoryOf(*texture) = std::move(found->gpu);
    idle.erase(found);
    // Reused memory still holds the picture of its last user.
    texture->discard();
  }
  taken.push_back(texture);
  return texture;
}

void TargetPool::giveBack(TargetTexture* texture) {
  auto found = std::find(taken.begin(), taken.end(), texture);
  // Giving the same texture back twice ends here, as the first time took it off the list.
  if (!texture || found == taken.end()) {
    log::warning("a texture was given back that isn't taken");
    return;
  }
  taken.erase(found);
  if (auto& gpu = GpuTexture::memoryOf(*texture)) {
    // New entries go to the end, so the one that has been idle longest is at the front. With eight
    // idle, a ninth frees that one.
    if (idle.size() == kMostIdle) idle.erase(idle.begin());
    idle.push_back({texture->width(), texture->height(), texture->depthBits(), texture->format(),
                    std::move(gpu)});
  }
  // Comes last: by now the memory belongs to the idle list and outlives the texture.
  destroyNow(texture);
}

int TargetPool::takenCount() { return static_cast<int>(taken.size()); }

// --- Description ---

void TargetTexture::describe(Class<TargetTexture>& c) {
  c.name("TargetTexture").base<Texture>();
  c.constructor<int, int, int>();
  c.property<&TargetTexture::depthBits>();
  c.property<&TargetTexture::format>();
  c.methods<&TargetTexture::discard, &TargetTexture::release>();
  c.function<[](int width, int height, int depthBits) {
    return TargetPool::take(width, height, depthBits);
  }>("take");
  c.function<[](TargetTexture* texture) { TargetPool::giveBack(texture); }>("giveBack");
}

}  // namespace engine
