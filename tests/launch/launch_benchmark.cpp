/*
 * Measures the slowest frame while the client loads, as a counter beside the times that the
 * benchmark library reports. One benchmark launches the sample, the other has PatchMgr read a
 * large table of routes that is made up and written to disk first. Both let threads do the
 * loading, step the frame loop by a sixtieth of a second and sleep between frames, outside the
 * measured span, so that those threads get on. Their temporary folders are removed at the end.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/content/loads.h"
#include "engine/content/packer.h"
#include "engine/frame/frame.h"
#include "engine/frame/routine.h"
#include "launch/launch_start.h"
#include "launch/patch/patch_mgr.h"
#include "platform/stand_in/java_answers.h"

namespace kvrn {
namespace {

using namespace engine;

// The sample's table comes for the first time. Nothing is drawn. The longest frame counts: from 17
// ms on, players see it.
void loadTable(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  // Found from the program and not from the working directory: /build/bin/program leads to
  // /build/sample.
  folders.streamingAssets = program.parent_path().parent_path() / "sample";
  Loads::useThreads();
  folders.persistentData = std::filesystem::temp_directory_path() / "kvrn_benchmark";
  answerJavaCalls();
  startLaunch();
  double longest = 0;
  for (auto _ : state) {
    // isLaunched() adds 0 until the launch is done and 1 from then on, so the frames of the launch
    // all count, and 60 more after it.
    for (int after = 0; after < 60; after += isLaunched()) {
      auto begin = Clock::now();
      FrameLoop::step(1 / 60.0);
      std::chrono::duration<double, std::milli> length = Clock::now() - begin;
      longest = std::max(longest, length.count());
      std::this_thread::sleep_for(std::chrono::milliseconds(2));  // the loads go on
    }
  }
  state.counters["longest frame [ms]"] = longest;
  FrameLoop::shutDown();
  std::filesystem::remove_all(folders.persistentData);
}
// The launch is started once, before the loop. A second iteration would find the client launched
// and no longer see the first load.
BENCHMARK(loadTable)->Iterations(1)->Unit(benchmark::kMillisecond);

// What the start reads before it can load anything: 50,000 assets in 3,000 bundles.
void readRoutes(benchmark::State& state) {
  const std::string routesName = "assets/res/core/assetbundleroutedata.asset";
  Json list = Json::object(), routes = Json::array();
  for (int i = 0; i < 3000; ++i) {
    const std::string name = "assets/res/prefab/page" + std::to_string(i) + ".assetbundle";
    list[name] = {{"assets", Json::array()}};
    // This reference is good only until the next route is added, which may move the array's
    // elements.
    Json& route =
        routes.emplace_back(Json{{"assetList", Json::array()}, {"assetBundlePath", name}});
    for (int k = 0; k < 17; ++k) {
      route["assetList"].push_back("assets/res/prefab/page" + std::to_string(i) + "/widget" +
                                   std::to_string(k) + ".prefab");
    }
  }
  list[routesName + ".assetbundle"] = {
      {"assets",
       {{{"name", routesName},
         {"content", {{"type", "AssetBundleRouteData"}, {"list", routes}}}}}}};
  folders.streamingAssets = std::filesystem::temp_directory_path() / "kvrn-routes-benchmark";
  const auto bundles = packBundles(list);
  // Of all that is packed only these two are written, so the pages' bundles exist just as names in
  // the routes.
  for (const std::string& name : {std::string("assetbundles"), routesName + ".assetbundle"}) {
    const std::string path = folders.streamingAssets + "/assetbundles/" + name;
    makeFolder(path.substr(0, path.rfind('/')));
    replaceFile(path, bundles.at(name));
  }
  Loads::useThreads();
  using Clock = std::chrono::steady_clock;
  // Kept across the iterations, so the counter tells the worst frame of them all.
  double longest = 0;
  for (auto _ : state) {
    const RoutineHandle reading = runRoutine(PatchMgr::Inst()->initializeOverFrames());
    while (!reading->ended()) {
      const auto begin = Clock::now();
      FrameLoop::step(1 / 60.0);
      const std::chrono::duration<double, std::milli> length = Clock::now() - begin;
      longest = std::max(longest, length.count());
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // it is read meanwhile
    }
  }
  state.counters["longest frame [ms]"] = longest;
  std::filesystem::remove_all(folders.streamingAssets);
}
BENCHMARK(readRoutes)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kvrn
