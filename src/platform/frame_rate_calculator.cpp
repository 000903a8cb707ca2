/*
 * Collects frame times and posts the frame rates and stutters drawn from them. After a wait of
 * WAIT_FPS frames `begin` sets the started flag, and from then on `onUpdate` gives the real length
 * of each frame to `measure`. That keeps three things side by side: the current window for the
 * highest and lowest rate, the totals for the average, and the last three frames for finding slow
 * ones.
 */
#include "platform/frame_rate_calculator.h"

#include "engine/base/numbers.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/scene/scene_object.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

constexpr float kJunk = 0.08333f, kBigJunk = 0.125f;  // seconds

Routine begin(Ref<FrameRateCaculator> self) {
  for (int i = 0; i < FrameRateCaculator::WAIT_FPS; ++i) co_await nextFrame();
  self->setIsStarted(true);
}

std::string decimals(float value) { return formatText("{0:0.0000}", {value}); }

}  // namespace

FrameRateCaculator* FrameRateCaculator::Instance() {
  // Searches again at each call until one is found, then keeps it.
  if (!_instance) _instance = findComponent<FrameRateCaculator>();
  return _instance;
}

float FrameRateCaculator::Stutter() const {
  return _gameTimeTotal > 0 ? _junkTime / _gameTimeTotal : 0;
}

void FrameRateCaculator::onStarted() { startRoutine(*this, begin(this)); }

void FrameRateCaculator::onUpdate() {
  // Frames that pass while the flag is off are in no total; switched on again, the sums go on from
  // where they were.
  if (!_isStarted) return;
  Clock& time = engine::clock();
  // Game time stands still while the scale is 0.
  bool runs = time.frameTime() > 0 && time.timeScale() > 0;
  // Dividing by the scale gives real seconds: 0.04 of game time at scale 2 is a frame of 0.02.
  measure(runs ? time.frameTime() / time.timeScale() : time.unscaledFrameTime());
}

void FrameRateCaculator::measure(float seconds) {
  ++_fpsCount;
  _fpsTime += seconds;
  // The frame that reaches the limit still belongs to the window, so the rate is divided by the
  // true length: 61 frames in 1.01 seconds give about 60.4.
  if (_fpsTime >= FPS_INTERNAL) {
    float rate = _fpsCount / _fpsTime;
    _maxFPS = std::max(_maxFPS, rate);
    _minFPS = std::min(_minFPS, rate);
    _fpsCount = 0;
    _fpsTime = 0;
  }

  ++_gameCountTotal;
  _gameTimeTotal += seconds;
  _averageFPS = _gameTimeTotal > 0 ? _gameCountTotal / _gameTimeTotal : 0;

  if (_deltaTimeList.size() == 3) {
    float usual = (_deltaTimeList[0] + _deltaTimeList[1] + _deltaTimeList[2]) / 3;
    // A slow frame must stand out from its neighbours too. After three frames of 0.03, one of 0.1
    // counts as junk and one of 0.13 also as big junk; a game that steadily needs 0.1 has none.
    if (seconds > kJunk && seconds > 2 * usual) {
      ++_junkCount;
      _junkTime += seconds;
      if (seconds > kBigJunk) ++_bigJunkCount;
    }
    _deltaTimeList.pop_front();
  }
  // Slow frames go in as well and raise the bar for the next: after 0.03, 0.03 and 0.1 it lies at
  // about 0.107, so a second 0.1 isn't counted.
  _deltaTimeList.push_back(seconds);
}

void FrameRateCaculator::PostStatistics() {
  // Posting resets nothing; a later report covers the earlier frames again.
  EventPostManager::post("client_app_fps_result",
                         {{"GameTimeTotal", decimals(_gameTimeTotal)},
                          {"GameCountTotal", std::to_string(_gameCountTotal)},
                          {"MaxFPS", decimals(_maxFPS)},
                          {"MinFPS", decimals(_minFPS)},
                          {"AverageFPS", decimals(_averageFPS)},
                          {"JunkCount", std::to_string(_junkCount)},
                          {"BigJunkCount", std::to_string(_bigJunkCount)},
                          {"Stutter", decimals(Stutter())},
                          {"GPU", Device::graphicsName},
                          {"CPU", Device::processor}});
}

void FrameRateCaculator::describe(Class<FrameRateCaculator>& c) {
  using Self = FrameRateCaculator;
  c.name("FrameRateCaculator").base<Component>();
  c.property<&Self::Instance>();
  c.property<&Self::IsStarted, &Self::setIsStarted>();
  c.property<&Self::GameTimeTotal>();
  c.property<&Self::GameCountTotal>();
  c.property<&Self::MaxFPS>();
  c.property<&Self::MinFPS>();
  c.property<&Self::AverageFPS>();
  c.property<&Self::JunkCount>();
  c.property<&Self::BigJunkCount>();
  c.property<&Self::Stutter>();
  c.method<&Self::PostStatistics>();
}

}  // namespace kvrn
