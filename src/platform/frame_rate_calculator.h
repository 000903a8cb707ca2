// Measures how smoothly the game runs, for a report at the scripts' request.
#pragma once

#include <deque>

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

// Begins WAIT_FPS frames after its start and goes on until the scripts end it.
class FrameRateCaculator : public Component {
 public:
  static void describe(Class<FrameRateCaculator>& c);

  static constexpr int32_t WAIT_FPS = 30;
  static constexpr float FPS_INTERNAL = 1;  // seconds of a window

  static FrameRateCaculator* Instance();  // none without one in the scenes

  bool IsStarted() const { return _isStarted; }
  void setIsStarted(bool started) { _isStarted = started; }
  float GameTimeTotal() const { return _gameTimeTotal; }  // seconds
  int32_t GameCountTotal() const { return _gameCountTotal; }
  float MaxFPS() const { return _maxFPS; }  // of whole windows
  float MinFPS() const { return _minFPS; }
  float AverageFPS() const { return _averageFPS; }
  // Frames that took far longer than those before.
  int32_t JunkCount() const { return _junkCount; }
  int32_t BigJunkCount() const { return _bigJunkCount; }
  float Stutter() const;  // their part of the time

  void PostStatistics();

  void onStarted() override;
  void onUpdate() override;

 private:
  void measure(float seconds);

  bool _isStarted = false;
  float _fpsTime = 0;  // of this window
  int32_t _fpsCount = 0;
  float _gameTimeTotal = 0;
  int32_t _gameCountTotal = 0;
  float _maxFPS = std::numeric_limits<float>::lowest();
  float _minFPS = std::numeric_limits<float>::max();
  float _averageFPS = 0;
  std::deque<float> _deltaTimeList;  // the last three frames
  int32_t _junkCount = 0, _bigJunkCount = 0;
  float _junkTime = 0;

  static inline Ref<FrameRateCaculator> _instance;
};

}  // namespace kvrn
