// All clocks of the engine in the hands of a test.
#pragma once

#include <functional>

#include "engine/base/date_time.h"

// While one lives, frame time, game time, real time, the stopwatch and the wall clock move by
// `step` alone, from 0 and from noon of 1 March 2024 in UTC. The time zone is UTC until a test sets
// one.
class TestClock {
 public:
  TestClock();
  ~TestClock();
  TestClock(const TestClock&) = delete;
  TestClock& operator=(const TestClock&) = delete;

  // Runs one frame of that length, or several.
  void step(double seconds, int frames = 1);
  // Runs frames of no length until the condition holds: for servers and threads, which need real
  // time. False after 10 real seconds.
  [[nodiscard]] bool stepUntil(const std::function<bool()>& condition);

  // Sets the wall clock alone.
  void setWallClock(const engine::DateTime& utc);
  // Moves the clocks that are read live, without a frame.
  void pass(double seconds);

 private:
  std::string zone_;
  engine::WallClock wallClock_;
  int64_t (*stopwatch_)();
};
