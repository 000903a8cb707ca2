// Spreads heavy work of the main thread over frames, and watches the frame rate.
#pragma once

#include <cstdint>

namespace kvrn {

enum class EnumFPSLevel : int32_t { NORMAL, LOW, VERY_LOW };
enum class EPerformanceConsume : int32_t {
  TINY = 8,
  SMALL = 16,
  MEDIUM = 32,
  BIG = 64,
  HUGE = 128
};

// Work that can wait asks whether the frame's budget is spent, and reports what it costs. While a
// scene loads there is no limit.
class CPerformanceMgr {
 public:
  static CPerformanceMgr& Inst();

  void Consume(EPerformanceConsume cost) { m_Consume += static_cast<int>(cost); }
  bool IsBusy() const { return Enable && m_Consume >= m_MaxConsumePerFrame; }

  // The first step of the client's frame: a new budget, and twice a second a look at the frame
  // rate. A change of its level raises FPSLevelChanged.
  void Update(uint32_t deltaTime);

  static constexpr int m_MaxConsumePerFrame = 640;
  EnumFPSLevel FPSLevel = EnumFPSLevel::NORMAL;
  bool Enable = true;

 private:
  CPerformanceMgr();

  int m_Consume = 0;
  int m_FPS = 0;              // frames of the measuring window
  float m_FPSStartTime = -1;  // none before the first frame
};

}  // namespace kvrn
