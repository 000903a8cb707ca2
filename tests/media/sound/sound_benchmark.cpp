/*
 * Measures how much time of the main thread sound effects take, by starting them evenly over 60
 * paced frames. The content and the device are set up first, then the manager whose groups are
 * asked for. Each pass adds up the working time of its frames without the pauses between them, and
 * the longest frame of all passes is reported beside it.
 */
#include <benchmark/benchmark.h>

#include <filesystem>
#include <thread>

#include "engine/base/folders.h"
#include "engine/content/bundle.h"
#include "engine/content/plain_assets.h"
#include "engine/frame/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/sound/sound_device.h"
#include "media/sound/new_sound_manager.h"
#include "media/sound/sound_group.h"
#include "resources/resource_manager.h"
#include "resources/resource_manager_asset_bundle.h"

namespace kvrn {
namespace {

// The sample's effects.
void openContent() {
  // The sample lies next to the program's own folder: for /x/bin/program it is /x/sample.
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  folders.streamingAssets = program.parent_path().parent_path() / "sample";
  auto routes = make<AssetBundleRouteData>();
  routes->list.push_back({{"assets/sounds/land.wav"}, "assets/table.assetbundle"});
  ResourceManagerAssetBundle::Instance().Initialize(
      *Bundle::open(folders.streamingAssets + "/assetbundles/assetbundles")
           ->load<BundleManifest>("AssetBundleManifest"),
      std::make_shared<AssetBundleRoute>(*routes));
  ResourceManager::Instance()->Initialize(true);
}

// A second of 60 frames in which so many effects of 0.6 s start: what it takes of the main thread.
// The device plays, but nobody hears it. At 0 the sounds share a group that holds eleven.
void playEffects(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  // OpenAL Soft reads this variable when it starts, so it has to be set before the device is
  // opened.
  setenv("ALSOFT_DRIVERS", "null", 1);
  if (!SoundDevice::open()) return state.SkipWithError("there is no sound device");
  openContent();
  SceneObject* sounds = SceneObject::create("sounds");
  sounds->add<NewSoundManager>();
  SoundGroup* group =
      state.range(1) ? NewSoundManager::freeSoundGroup() : NewSoundManager::limitSoundGroup();
  const auto count = static_cast<int>(state.range(0));
  // Counts on through all passes, so that no handle is used twice.
  int handle = 0;
  double longest = 0;
  for (auto _ : state) {
    Clock::duration spent{};
    auto next = Clock::now();
    for (int frame = 0; frame < 60; ++frame) {
      const auto begin = Clock::now();
      // Spreads the count by whole-number division: for 100 sounds the first frames start 1, 2 and
      // 2. The differences add up to exactly the count after 60 frames.
      for (int due = (frame + 1) * count / 60 - frame * count / 60; due > 0; --due) {
        group->PlayOneShot2DSound(++handle, "Assets/Sounds/Land.wav", 1, {}, 1);
      }
      FrameLoop::step(1 / 60.0);
      const auto length = Clock::now() - begin;
      spent += length;
      longest = std::max(longest, std::chrono::duration<double, std::milli>(length).count());
      // The deadline moves on by a fixed amount from the start of the pass, so a late frame
      // shortens the next pause instead of delaying all later frames.
      std::this_thread::sleep_until(next += std::chrono::microseconds(16667));
    }
    state.SetIterationTime(std::chrono::duration<double>(spent).count());
  }
  state.counters["longest frame [ms]"] = longest;
  destroyNow(sounds);
  SoundDevice::close();
}
// The row with 0 sounds gives the cost of the bare frames, to be subtracted from the others.
// Manual time is needed because the pauses would otherwise count as well.
BENCHMARK(playEffects)
    ->ArgNames({"sounds", "unlimited"})
    ->Args({0, 1})
    ->Args({100, 0})
    ->Args({100, 1})
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kvrn
