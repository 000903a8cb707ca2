/*
 * Keeps the game's time, which moves only when a frame begins, apart from the stopwatch, which is
 * read live. The frame loop advances the single clock; the sums are kept in double precision and
 * narrowed only when asked for. The stopwatch reads through a replaceable function, so real time
 * can be steered without touching game time. Scripts reach all this through static wrappers.
 */
#include "engine/frame/clock.h"

#include <chrono>

#include "engine/object/description.h"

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
  // Only scaled time is capped: at scale 1 and a limit of 1/3, a frame of 0.5 s adds 0.333 to game
  // time but 0.5 to unscaled time.
  frameTime_ = std::min(seconds * timeScale_, longest);
  time_ += frameTime_;
}

void Clock::setTimeScale(float scale) {
  // Infinity and NaN leave the old scale, as clamp would let NaN through into the game time for
  // good. 250 becomes 100, and -1 becomes 0.
  if (std::isfinite(scale)) timeScale_ = std::clamp(scale, 0.f, 100.f);
}

int64_t Clock::stopwatch() const { return source.load()(); }

Stopwatch setStopwatch(Stopwatch stopwatch) {
  // Swapped in one atomic step, so a reader on another thread gets either the old function or the
  // new one.
  return source.exchange(stopwatch ? stopwatch : &deviceStopwatch);
}

// --- For scripts, as statics ---

namespace {

// Makes a plain function out of a member of Clock, bound to the one clock.
template <auto Member>
auto get() {
  return (clock().*Member)();
}
template <auto Member, class T>
void set(T value) {
  (clock().*Member)(value);
}
bool isPlaying() { return true; }

}  // namespace

void Clock::describe(Class<Clock>& c) {
  c.name("Clock");
  c.property<&get<&Clock::frameTime>>("frameTime");
  c.property<&get<&Clock::unscaledFrameTime>>("unscaledFrameTime");
  c.property<&get<&Clock::time>>("time");
  c.property<&get<&Clock::unscaledTime>>("unscaledTime");
  c.property<&get<&Clock::realTime>>("realTime");
  c.property<&get<&Clock::frame>>("frame");
  c.property<&get<&Clock::timeScale>, &set<&Clock::setTimeScale, float>>("timeScale");
  c.property<&get<&Clock::targetFrameRate>, &set<&Clock::setTargetFrameRate, int>>(
      "targetFrameRate");
  c.property<&isPlaying>();
}

}  // namespace engine
