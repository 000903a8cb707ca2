#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/base/folders.h"
#include "engine/content/loads.h"
#include "engine/frame/frame.h"
#include "launch/launch_start.h"
#include "platform/stand_in/java_answers.h"

namespace kvrn {
namespace {

using namespace engine;

// The sample's table comes for the first time. Nothing is drawn. The longest frame counts: from 17
// ms on, players see it.
void loadTable(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  folders.streamingAssets = program.parent_path().parent_path() / "sample";
  Loads::useThreads();
  folders.persistentData = std::filesystem::temp_directory_path() / "kvrn_benchmark";
  answerJavaCalls();
  startLaunch();
  double longest = 0;
  for (auto _ : state) {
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
BENCHMARK(loadTable)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kvrn
