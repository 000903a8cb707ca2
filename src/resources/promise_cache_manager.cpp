/*
 * Keeps a table with one pool of promises for each asset class, and a further pool for promises of
 * no kind. Get finds the row by the asset's class and TryReturnPromise finds the same row by the
 * promise's class, which is why a row holds both. On return the pool resets the promise before
 * anybody can get it again.
 */
#include "resources/promise_cache_manager.h"

#include "engine/animation/clip.h"
#include "engine/animation/state_graph.h"
#include "engine/base/numbers.h"
#include "engine/content/bundle.h"
#include "engine/content/plain_assets.h"
#include "engine/render/material.h"
#include "engine/render/mesh.h"
#include "engine/render/shader.h"
#include "engine/render/textures/sprite.h"
#include "engine/render/textures/texture.h"
#include "engine/scene/scene_object.h"
#include "engine/sound/sound_clip.h"
#include "engine/sound/sound_mixer.h"
#include "engine/text/font.h"
#include "engine/video/video_clip.h"
#include "fx/effect_table.h"
#include "fx/scene/scene_coloring_info.h"
#include "media/timeline_script_object.h"
#include "resources/atlas_cache_manager.h"
#include "resources/pools/simple_object_pool.h"

namespace kvrn {

namespace {

using Promises = SimpleObjectPool<Ref<Promise>>;

// Given to each pool in place of its default, which would call ResetObject.
void reset(Ref<Promise>& promise) { promise->Reset(); }

}  // namespace

struct PromiseCacheManager::Pool {
  const ClassInfo* kind;     // of the assets
  const ClassInfo* promise;  // of the promises for them
  // Held by pointer because a pool contains a mutex and can't be moved, while the rows move when
  // the vector grows.
  std::unique_ptr<Promises> promises;

  template <class T>
  static Pool of() {
    // The generator has no captures; the type alone decides which promises this pool makes.
    return {&classOf<T>(), &classOf<PromiseOf<T>>(),
            std::make_unique<Promises>([] { return make<PromiseOf<T>>(); }, &reset)};
  }
  template <class... T>
  static std::vector<Pool> ofAll() {
    std::vector<Pool> pools;
    (pools.push_back(of<T>()), ...);
    return pools;
  }
  static std::vector<Pool>& all() {
    // Never freed, so promises can still come back while other static objects are being destroyed.
    // After this first call the vector is only read, and the lock within each pool is enough.
    static auto& all = *new std::vector<Pool>(
        ofAll<Clip, SoundClip, SoundMixer, ComputeShader, Font, GuiSkin, Material, Mesh,
              PhysicsMaterial, SceneObject, Shader, Sprite, Texture, VideoClip, SpriteAtlas,
              TextAsset, StateGraph, Bundle, SpriteAtlasMapAsset, TimelineScriptObject,
              CGlobalFxInfo, CSceneColoringInfo>());
    return all;
  }
  static Promises& ofNoKind() {
    static auto& promises = *new Promises([] { return make<Promise>(); }, &reset);
    return promises;
  }
  // The pool whose kind, or class of promise, it is.
  static Promises& find(const ClassInfo* Pool::*member, const ClassInfo& wanted) {
    // The member pointer picks the column to compare. Classes are compared by address, so a
    // derived class doesn't match its base.
    for (Pool& pool : all()) {
      if (pool.*member == &wanted) return *pool.promises;
    }
    throw std::invalid_argument(formatText("UnSupport type: {0}", {wanted.fullName()}));
  }
};

PromiseCacheManager& PromiseCacheManager::Instance() {
  static PromiseCacheManager instance;
  return instance;
}

Ref<Promise> PromiseCacheManager::Get() { return Pool::ofNoKind().Get(); }

Ref<Promise> PromiseCacheManager::Get(const ClassInfo& kind) {
  return Pool::find(&Pool::kind, kind).Get();
}

void PromiseCacheManager::Return(const Ref<Promise>& promise) {
  // A PromiseOf some kind must not get into this pool, since the plain Get() would deal it out as
  // one of no kind.
  if (&promise->classInfo() != &classOf<Promise>()) {
    throw std::invalid_argument("the promise is of a kind");
  }
  Pool::ofNoKind().Return(promise);
}

void PromiseCacheManager::TryReturnPromise(const Ref<Promise>& promise) {
  // The class the promise has at run time decides, not the type of the reference: a
  // PromiseOf<Mesh> passed as Ref<Promise> goes to the pool of Mesh. A promise of no kind matches
  // no row and throws.
  Pool::find(&Pool::promise, promise->classInfo()).Return(promise);
}

}  // namespace kvrn
