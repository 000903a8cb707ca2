// The time of the game. Tests step it by exact amounts.
#pragma once

#include <cstdint>

namespace engine {

template <class T>
class Class;

class Clock {
 public:
  static void describe(Class<Clock>& c);

  // The same during a whole frame. Callers reckon in single precision.
  float frameTime() const { return static_cast<float>(frameTime_); }  // scaled
  float unscaledFrameTime() const { return static_cast<float>(unscaledFrameTime_); }
  float time() const { return static_cast<float>(time_); }  // of the game, scaled
  double preciseTime() const { return time_; }
  float unscaledTime() const { return static_cast<float>(unscaledTime_); }
  int64_t frame() const { return frame_; }  // 1 in the first frame

  // Seconds since the start, read live.
  double realTime() const { return static_cast<double>(stopwatch()) * 1e-7; }
  // The same in steps of 100 ns, for measuring.
  int64_t stopwatch() const;

  // Acts from the next frame on; at 0 frames go on and game time stands.
  float timeScale() const { return timeScale_; }
  void setTimeScale(float scale);  // 0..100

  // Frames per second to aim for; -1 leaves it to the device.
  int targetFrameRate() const { return targetFrameRate_; }
  void setTargetFrameRate(int rate) { targetFrameRate_ = rate; }

 private:
  friend class FrameLoop;
  // Begins a frame; its scaled time is `longest` at most.
  void advance(double seconds, double longest);

  double frameTime_ = 0, unscaledFrameTime_ = 0, time_ = 0, unscaledTime_ = 0;
  int64_t frame_ = 0;
  float timeScale_ = 1;
  int targetFrameRate_ = -1;
};

Clock& clock();

// Where stopwatch and realTime read: steps of 100 ns since the start. Setting one answers the
// previous; none brings back the device's own.
using Stopwatch = int64_t (*)();
Stopwatch setStopwatch(Stopwatch stopwatch);

}  // namespace engine
