// Measures named pieces of work over a stretch of frames, and logs a table of them.
//
//   CpuTimeCostMgr::setUseCPUTimeCostProfile(true);
//   ... CpuTimeCostMgr::Instance()->BeginSample("deal"); deal(); ...->EndSample("deal"); ...
//   CpuTimeCostMgr::setUseCPUTimeCostProfile(false);
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// In seconds. All 0 for a stretch without a frame.
struct CPUTimeFrameInfo {
  static void describe(Class<CPUTimeFrameInfo>& c);

  float meanDeltaTime = 0, maxDeltaTime = 0, minDeltaTime = 0;
  float duration = 0;
};

// Measures frames, whatever the speed of the game.
class CPUTimeCalFPS final : public Component {
 public:
  static void describe(Class<CPUTimeCalFPS>& c);

  void BeginSampleFPS();
  CPUTimeFrameInfo EndSampleFPS();

  void onUpdate() override;

 private:
  bool isCalculating = false;
  int32_t sampleCount = 0;
  float deltaTime = 0, sumDeltaTime = 0, maxDeltaTime = 0, minDeltaTime = 0;
  float startTime = 0;
};

// One piece of work; times in milliseconds.
struct TimeCostUnitInfo {
  std::string name;
  uint32_t callTimes = 0;
  double sumCostTime = 0, avgCostTime = 0;
};

class CpuTimeCostMgr final : public Object, public Singleton<CpuTimeCostMgr> {
 public:
  static void describe(Class<CpuTimeCostMgr>& c);

  // Begins a run, or ends it.
  static bool UseCPUTimeCostProfile() { return _useCPUTimeCostProfile; }
  static void setUseCPUTimeCostProfile(bool use);

  void BeginAll();
  void EndAll();
  // They don't nest: what begins inside another piece belongs to that one.
  void BeginSample(const std::string& name);
  void EndSample(const std::string& name);

 private:
  std::string report(const CPUTimeFrameInfo& frames) const;

  static inline bool _useCPUTimeCostProfile = false;

  std::vector<TimeCostUnitInfo> unitList;
  Ref<CPUTimeCalFPS> comCPUTimeCost;
  bool isCalculating = false;
  bool isLocked = false;  // a piece is being measured: `curName`, since `begun_`
  std::string curName;
  int64_t begun_ = 0;
};

}  // namespace kvrn
