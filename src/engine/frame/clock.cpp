#include "engine/frame/clock.h"

#include <chrono>

namespace engine {

namespace {

int64_t deviceStopwatch() {
  using Steps = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
  static const auto start = std::chrono::steady_clock::now();
  return std::chrono::duration_cast<Steps>(std::chrono::steady_clock::now() - start).count();
}
// The start of the program, not of the first question.
[[maybe_unused]] const int64_t begun = deviceStopwatch();

std::atomic<Stopwatch> source{&deviceStopwatch};

}  // namespace

Clock& clock() {
  static Clock clock;
  return clock;
}

void Clock::advance(double seconds, double longest) {
  ++frame_;
  unscaledFrameTime_ = seconds;
  unscaledTime_ += seconds;
  frameTime_ = std::min(seconds * timeScale_, longest);
  time_ += frameTime_;
}

int64_t Clock::stopwatch() const { return source.load()(); }

Stopwatch setStopwatch(Stopwatch stopwatch) {
  return source.exchange(stopwatch ? stopwatch : &deviceStopwatch);
}

}  // namespace engine
