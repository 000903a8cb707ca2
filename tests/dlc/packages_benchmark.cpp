#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

#include "dlc/packages_phone.h"
#include "engine/frame/frame.h"
#include "support/folder_server.h"

namespace kvrn {
namespace {

// Six packages of 50 MB arrive while nothing else happens.
void sixPackages(benchmark::State& state) {
  constexpr int kPackages = 6;
  const std::string offered = temporaryFolder();
  FolderServer server(offered);
  Phone phone(temporaryFolder(), server.address(), server.address());
  for (int i = 0; i < kPackages; ++i) {
    publishPatch(offered, "p" + std::to_string(i), 2, filesOf(i, 50, 1 << 20));
  }

  FrameLoop::step(1 / 60.0);  // the main object starts
  FrameLoop::step(1 / 60.0);

  using Clock = std::chrono::steady_clock;
  double longest = 0;
  for (auto _ : state) {
    int ended = 0, arrived = 0;
    for (int i = 0; i < kPackages; ++i) {
      const auto end = [&](bool succeeded, DLC_Download_Detail) { ++ended, arrived += succeeded; };
      DLCMgr::Download("p" + std::to_string(i), {}, {}, end);
    }
    while (ended < kPackages) {
      const auto begin = Clock::now();
      FrameLoop::step(1 / 60.0);
      const std::chrono::duration<double, std::milli> took = Clock::now() - begin;
      longest = std::max(longest, took.count());
      std::this_thread::sleep_until(begin + std::chrono::microseconds(16667));
    }
    if (arrived < kPackages) return state.SkipWithError("a package hasn't arrived");
    DLCMgr::ForceChangeDLCDownloadVersion_ReDownload("157775");
  }
  state.counters["longest frame, ms"] = longest;
}
BENCHMARK(sixPackages)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace kvrn
