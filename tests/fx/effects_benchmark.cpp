/*
 * Measures what effects cost when their path is in the effect pool and when it isn't.
 * openContent() packs a small effect into bundles once, starts the resource and effect managers on
 * them and returns the one render object that both benchmarks use. Each benchmark then sets the
 * pool through choosePool() before its loop. One times a single start and end without frames, the
 * other a whole second of frames under load, together with its longest frame.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "core/time/tick_mgr.h"
#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "fx/effect_mgr.h"
#include "fx/effect_table.h"
#include "fx/render_object.h"
#include "resources/pools/effect_pool_manager.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {
namespace {

const std::string kEffect = "fx/five.prefab";

// Five elements: four systems of particles and a trail.
Json makeEffect() {
  Json children = Json::array();
  for (int i = 0; i < 4; ++i) {
    children.push_back({{"components",
                         {{{"type", "ParticleSystem"}, {"loops", false}, {"duration", 0.3}},
                          {{"type", "CParticleEffect"}}}}});
  }
  children.push_back({{"components", {{{"type", "TrailRenderer"}}, {{"type", "CTrailEffect"}}}}});
  return {{"components", {{{"type", "CObjectFX"}}, {{"type", "EffectFxEvent"}, {"duration", 0.4}}}},
          {"children", children}};
}

CRenderObject& openContent() {
  // The lambda runs at the first call only. The Ref is allocated and not deleted, so no destructor
  // runs for it at exit, when the things it needs may be gone already.
  static const Ref<CRenderObject>& ro = *new Ref<CRenderObject>([] {
    Json list = Json::object();
    auto add = [&](const std::string& name, const Json& content) {
      list[name + ".assetbundle"]["assets"] = {{{"name", name}, {"content", content}}};
    };
    add("assets/res/" + kEffect, makeEffect());
    add("assets/res/fx/globalfxdata.asset",
        {{"type", "CGlobalFxInfo"}, {"m_FxInfos", {{{"Path", kEffect}}}}});
    folders.streamingAssets = std::filesystem::temp_directory_path() / "kvrn-fx-benchmark";
    packBundles(list, "", folders.streamingAssets + "/assetbundles");
    ResourceManagerAssetBundle::Instance().Initialize(
        *Bundle::open(folders.streamingAssets + "/assetbundles/assetbundles")
             ->load<BundleManifest>("AssetBundleManifest"),
        std::make_shared<AssetBundleRoute>(*make<AssetBundleRouteData>()));
    ResourceManager::Instance()->Initialize(true);
    // This load isn't given back here. It keeps the asset in memory, so effects can start at once
    // although the files are removed below.
    ResourceManager::Instance()->GetAssetSync<SceneObject>(kEffect, "keeper");
    // The table of paths loads over several frames. Until it is there no effect can be found by
    // its path, so the loop below steps frames until it is.
    CEffectMgr::Inst()->StartUpNew();
    while (!CEffectMgr::Inst()->CheckFxPathInit()) FrameLoop::step(0.01);
    std::filesystem::remove_all(folders.streamingAssets);
    return CRenderObject::CreateRenderObject(EnumROType::eEffect3D, nullptr, "Holder", 1);
  }());
  return *ro;
}

// Both cases set the pool explicitly, because the choice outlives a benchmark and the next one
// runs in the same process.
void choosePool(bool isKept) {
  if (isKept) {
    EffectPoolManager::Instance()->AddPoolSet(kEffect);
  } else {
    EffectPoolManager::Instance()->RemovePoolSet(kEffect);
  }
}

Ref<IFX> start(CRenderObject& ro, uint32_t delay = 0) {
  return CEffectMgr::Inst()->AddObjectFXByPath(kEffect, &ro, delay, 1, 1, -1, {}, {});
}

// From the call to the end with all that has to be destroyed, without the frames between.
void playEffect(benchmark::State& state) {
  CRenderObject& ro = openContent();
  choosePool(state.range(0));
  for (auto _ : state) {
    const Ref<IFX> fx = start(ro);
    if (!fx->gameObject()) return state.SkipWithError("it hasn't arrived");
    fx->Destroy();
    // Destruction is put off until this call. Without it the loop would leave that cost out and
    // pile up dead objects.
    LifeCycle::destroyDoomed();
  }
}
BENCHMARK(playEffect)->ArgName("kept")->Arg(true)->Arg(false)->Unit(benchmark::kMicrosecond);

// Two hundred effects start and end within a second of 60 frames.
void manyEffects(benchmark::State& state) {
  CRenderObject& ro = openContent();
  choosePool(state.range(0));
  using Clock = std::chrono::steady_clock;
  double longest = 0;
  for (auto _ : state) {
    for (int frame = 0, started = 0; frame < 60; ++frame) {
      const auto begin = Clock::now();
      // Whole numbers spread the starts: 5 by the first frame (200 / 36), 11 by the second, 200 by
      // the 36th. That is 0.6 s, which leaves 24 frames, 0.4 s, for the last effects of 0.4 s to
      // end.
      for (; started < 200 * (frame + 1) / 36 && started < 200; ++started) start(ro);
      CTickMgr::OnTick(17);
      FrameLoop::step(1 / 60.0);
      const std::chrono::duration<double, std::milli> took = Clock::now() - begin;
      // The maximum runs over all iterations, since a mean would hide a single slow frame.
      longest = std::max(longest, took.count());
    }
  }
  state.counters["longest frame, ms"] = longest;
}
BENCHMARK(manyEffects)->ArgName("kept")->Arg(true)->Arg(false)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kvrn
