/*
 * Measures the bookkeeping of requests and releases for assets that are already loaded, with one
 * owner and with 2000. The content is built and opened once, and a permanent owner holds all of
 * it, so the timed loop neither opens nor closes a bundle. In that loop all paths are requested
 * and then given back by the same owners, which leaves the counts as they were.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/content/packer.h"
#include "engine/content/plain_assets.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {
namespace {

// Together 200 paths, which is also the number of items in one iteration.
constexpr int kBundles = 40, kAssets = 5;

// Five assets in each bundle. All need the same three others.
std::vector<std::string> openContent() {
  std::vector<std::string> paths;
  auto routes = make<AssetBundleRouteData>();
  const Json common = {"assets/x.assetbundle", "assets/y.assetbundle", "assets/z.assetbundle"};
  Json list = Json::object();
  for (auto& name : common) list[name.get<std::string>()] = {{"assets", Json::array()}};
  for (int i = 0; i < kBundles; ++i) {
    // The route tells which bundle holds an asset, since "0/3.txt" lies in "0.assetbundle" and its
    // path alone doesn't say so.
    AssetBundleRef route{{}, "assets/res/prefab/" + std::to_string(i) + ".assetbundle"};
    Json& bundle = list[route.assetBundlePath];
    bundle["dependencies"] = common;
    for (int k = 0; k < kAssets; ++k) {
      paths.push_back("assets/res/prefab/" + std::to_string(i) + "/" + std::to_string(k) + ".txt");
      bundle["assets"].push_back({{"name", paths.back()}, {"content", "text"}});
      route.assetList.push_back(paths.back());
    }
    routes->list.push_back(std::move(route));
  }
  folders.streamingAssets = std::filesystem::temp_directory_path() / "kvrn-benchmark";
  packBundles(list, "", folders.streamingAssets + "/assetbundles");
  ResourceManagerAssetBundle::Instance().Initialize(
      *Bundle::open(folders.streamingAssets + "/assetbundles/assetbundles")
           ->load<BundleManifest>("AssetBundleManifest"),
      std::make_shared<AssetBundleRoute>(*routes));
  ResourceManager::Instance()->Initialize(true);
  // These references outlast the runs. Without them a release could close a bundle, and the next
  // request would have to read files that are deleted below.
  for (auto& path : paths) ResourceManager::Instance()->GetAssetSync<TextAsset>(path, "keeper");
  std::filesystem::remove_all(folders.streamingAssets);
  return paths;
}

// Every asset is asked for and then given back, each by the next of so many owners.
void requestAndRelease(benchmark::State& state) {
  // Being static, the content is built once for both owner counts.
  static const std::vector<std::string> paths = openContent();
  auto* resources = ResourceManager::Instance();
  std::vector<Ref<Object>> objects;
  std::vector<Value> owners;
  // Owner i keeps asset i % 200 throughout, so with 2000 owners an asset has ten holders besides
  // the keeper.
  for (int i = 0; i < state.range(0); ++i) {
    owners.emplace_back(objects.emplace_back(make<TextAsset>()));
    resources->GetAsset<TextAsset>(paths[i % paths.size()], owners.back());
  }
  size_t first = 0;
  for (auto _ : state) {
    // With 2000 owners the first round uses 0 to 199 and the next 200 to 399. The start moves on
    // after both loops, so that a release meets the owner of its request.
    auto owner = [&](size_t i) -> auto& { return owners[(first + i) % owners.size()]; };
    for (size_t i = 0; i < paths.size(); ++i) resources->GetAsset<TextAsset>(paths[i], owner(i));
    for (size_t i = 0; i < paths.size(); ++i) resources->DestroyOrCancelAsset(paths[i], owner(i));
    first += paths.size();
  }
  state.SetItemsProcessed(state.iterations() * paths.size());
  // The next run must find the keeper's references alone.
  for (auto& owner : owners) resources->DestroyOrCancelAllAsset(owner);
}
BENCHMARK(requestAndRelease)->Arg(1)->Arg(2000);

}  // namespace
}  // namespace kvrn
