#include <benchmark/benchmark.h>

#include "core/time/tick_mgr.h"
#include "engine/base/random.h"

namespace kvrn {
namespace {

constexpr int kHour = 3'600'000;  // milliseconds

Random randomTimes(1);
bool goesOn;

// Their number stays: each one that fires makes the next.
void addTimer() {
  CTickMgr::Register(
      [] {
        if (goesOn) addTimer();
      },
      randomTimes.range(1, kHour), ETickType::Once);
}

// One millisecond, with so many timers due at random times within the next hour.
void timerWheelStep(benchmark::State& state) {
  goesOn = true;
  for (int i = 0; i < state.range(0); ++i) addTimer();
  for (auto _ : state) CTickMgr::OnTick(1);
  goesOn = false;
  CTickMgr::OnTick(kHour);
}
BENCHMARK(timerWheelStep)->Arg(0)->Arg(1'000)->Arg(10'000)->Arg(100'000);

void timerWheelPlacing(benchmark::State& state) {
  for (auto _ : state) CTickMgr::Register([] {}, randomTimes.range(1, kHour), ETickType::Once)();
}
BENCHMARK(timerWheelPlacing);

}  // namespace
}  // namespace kvrn
