/*
 * Replaces the engine's stopwatch and wall clock with functions that read one counter, `now`, in
 * ticks of 100 nanoseconds. Steps move the counter and then run a frame, so code in the frame
 * finds the clocks already moved on. The destructor puts back the clocks and the time zone found
 * at the start.
 */
#include "support/test_clock.h"

#include <chrono>
#include <thread>

#include "engine/frame/clock.h"
#include "engine/frame/frame.h"

namespace {

using engine::DateTime;
using engine::Ticks;

// Other threads read the clocks, too.
std::atomic<int64_t> now{0};
std::atomic<int64_t> wallClockAtStart{0};

int64_t readStopwatch() { return now; }
DateTime readWallClock() { return DateTime(Ticks(wallClockAtStart + now), engine::DateKind::Utc); }

}  // namespace

TestClock::TestClock()
    : zone_(engine::time_zone::name()),
      wallClock_(engine::setWallClock(&readWallClock)),
      stopwatch_(engine::setStopwatch(&readStopwatch)) {
  // Has to come before the wall clock is set, which subtracts `now`.
  now = 0;
  setWallClock(DateTime({2024, 3, 1, 12}));
  engine::time_zone::set("UTC");
  engine::clock().setTimeScale(1);
}

TestClock::~TestClock() {
  engine::setStopwatch(stopwatch_);
  engine::setWallClock(wallClock_);
  engine::time_zone::set(zone_);
}

void TestClock::step(double seconds, int frames) {
  for (; frames > 0; --frames) {
    pass(seconds);
    engine::FrameLoop::step(seconds);
  }
}

bool TestClock::stepUntil(const std::function<bool()>& condition) {
  const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > limit) return false;
    step(0);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}

// Stores what the wall clock would show at `now` 0, so that adding `now` gives `utc` at this
// moment.
void TestClock::setWallClock(const DateTime& utc) { wallClockAtStart = utc.ticks().count() - now; }

void TestClock::pass(double seconds) { now += std::llround(seconds * 1e7); }
