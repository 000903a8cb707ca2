#include <benchmark/benchmark.h>

#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"

namespace engine {
namespace {

Bytes bundleOf(int assets) {
  Json list = Json::array();
  for (int i = 0; i < assets; ++i) {
    list.push_back({{"name", "Assets/Res/Tables/Row" + std::to_string(i) + ".txt"},
                    {"content", "content " + std::to_string(i)}});
  }
  return packBundles({{"rows", {{"assets", list}}}}).at("rows");
}

void openBundle(benchmark::State& state) {
  const Bytes content = bundleOf(state.range(0));
  for (auto _ : state) Bundle::open(content)->close(true);
}
BENCHMARK(openBundle)->Arg(1000)->Unit(benchmark::kMillisecond);

void openBundleAndLoadAll(benchmark::State& state) {
  const Bytes content = bundleOf(state.range(0));
  for (auto _ : state) {
    Bundle* bundle = Bundle::open(content);
    for (auto& name : bundle->assetNames()) {
      benchmark::DoNotOptimize(bundle->load<TextAsset>(name));
    }
    bundle->close(true);
    freeDestroyed();
  }
}
BENCHMARK(openBundleAndLoadAll)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
