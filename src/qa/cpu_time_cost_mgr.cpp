/*
 * Times frames and named pieces of work during a run, then logs one table of both. BeginAll()
 * starts a run and EndAll() ends it; samples outside a run are ignored. Frame times come in
 * through onUpdate() of a component on an object of its own, while the measured code calls
 * BeginSample() and EndSample() around a piece. The totals gather in unitList, from which EndAll()
 * works out the averages, sorts the pieces and logs the report.
 */
#include "qa/cpu_time_cost_mgr.h"

#include "engine/frame/clock.h"

namespace kvrn {

// --- Frames ---

void CPUTimeCalFPS::BeginSampleFPS() {
  sampleCount = 0;
  sumDeltaTime = 0;
  // The limits start the wrong way round so that the first frame replaces both: after one frame of
  // 0.02 s, longest and shortest are 0.02.
  maxDeltaTime = std::numeric_limits<float>::lowest();
  minDeltaTime = std::numeric_limits<float>::max();
  startTime = static_cast<float>(engine::clock().realTime());
  isCalculating = true;
}

CPUTimeFrameInfo CPUTimeCalFPS::EndSampleFPS() {
  isCalculating = false;
  CPUTimeFrameInfo info;
  info.duration = static_cast<float>(engine::clock().realTime()) - startTime;
  // Without a frame the mean would divide by zero and the starting limits would show up as
  // results. Only the duration is filled in.
  if (sampleCount == 0) return info;
  info.meanDeltaTime = sumDeltaTime / static_cast<float>(sampleCount);
  info.maxDeltaTime = maxDeltaTime;
  info.minDeltaTime = minDeltaTime;
  return info;
}

void CPUTimeCalFPS::onUpdate() {
  deltaTime = engine::clock().unscaledFrameTime();
  if (!isCalculating) return;
  ++sampleCount;
  sumDeltaTime += deltaTime;
  maxDeltaTime = std::max(maxDeltaTime, deltaTime);
  minDeltaTime = std::min(minDeltaTime, deltaTime);
}

// --- Pieces of work ---

void CpuTimeCostMgr::setUseCPUTimeCostProfile(bool use) {
  _useCPUTimeCostProfile = use;
  if (use)
    Instance()->BeginAll();
  else
    Instance()->EndAll();
}

void CpuTimeCostMgr::BeginAll() {
  // Made for the first run and kept for later ones. It survives scene changes so that a run can
  // span several scenes.
  if (!comCPUTimeCost) {
    SceneObject* host = SceneObject::create("CPUTimeCost");
    host->surviveSceneChanges();
    comCPUTimeCost = host->add<CPUTimeCalFPS>();
  }
  // Keeps the names and clears the numbers, so a piece that isn't called in this run still
  // appears, with 0 calls.
  for (auto& unit : unitList) unit = {unit.name};
  isLocked = false;  // the last run may have ended inside a piece
  isCalculating = true;
  comCPUTimeCost->BeginSampleFPS();
}

void CpuTimeCostMgr::BeginSample(const std::string& name) {
  if (!isCalculating || isLocked) return;
  isLocked = true;
  curName = name;
  begun_ = engine::clock().stopwatch();
}

void CpuTimeCostMgr::EndSample(const std::string& name) {
  // Begin a, begin b, end b, end a: the second begin is ignored, and the end of b doesn't match
  // curName, so a goes on and includes b's time.
  if (!isCalculating || !isLocked || name != curName) return;
  const int64_t ticks = engine::clock().stopwatch() - begun_;
  isLocked = false;
  auto unit = std::find_if(unitList.begin(), unitList.end(),
                           [&](const TimeCostUnitInfo& known) { return known.name == name; });
  if (unit == unitList.end()) unit = unitList.insert(unit, {name});
  ++unit->callTimes;
  // From ticks to milliseconds: 25,000 ticks add 2.5.
  unit->sumCostTime += static_cast<float>(ticks) * 1000 / 10'000'000;
}

void CpuTimeCostMgr::EndAll() {
  // A second call in a row logs nothing.
  if (!std::exchange(isCalculating, false)) return;
  CPUTimeFrameInfo frames;
  if (comCPUTimeCost) frames = comCPUTimeCost->EndSampleFPS();
  for (auto& unit : unitList) {
    // A piece without calls keeps the average 0 and so sorts to the end.
    if (unit.callTimes) unit.avgCostTime = unit.sumCostTime / unit.callTimes;
  }
  std::sort(unitList.begin(), unitList.end(),
            [](auto& a, auto& b) { return a.avgCostTime > b.avgCostTime; });
  log::info(report(frames));
}

std::string CpuTimeCostMgr::report(const CPUTimeFrameInfo& frames) const {
  // A frame time of 0.02 s gives 50; 0 gives 0 instead of a division by zero.
  auto rate = [](float frameTime) { return frameTime > 0 ? std::nearbyint(1 / frameTime) : 0; };
  // The shortest frame makes the highest rate, so minDeltaTime stands under MaxFPS and
  // maxDeltaTime under MinFPS.
  std::string text = formatText("AllTestTime：{0:F4}s\nAvgFPS：{1}\tMaxFPS：{2}\tMinFPS：{3}\t\n",
                                {frames.duration, rate(frames.meanDeltaTime),
                                 rate(frames.minDeltaTime), rate(frames.maxDeltaTime)});
  text += formatText("\t{0,-20}\t{1,-20}\t{2,-20}\t{3,-20}",
                     {"Name", "Call Times", "SumTime Cost(ms)", "AvgTime Cost(ms)"});
  for (auto& unit : unitList) {
    text += formatText("\n\t{0,-20}\t{1,-20}\t{2,-20:F4}\t{3,-20:F4}",
                       {unit.name, unit.callTimes, unit.sumCostTime, unit.avgCostTime});
  }
  return text + "\n";
}

void CPUTimeFrameInfo::describe(Class<CPUTimeFrameInfo>& c) {
  c.name("CPUTimeFrameInfo");
  c.fields<&CPUTimeFrameInfo::meanDeltaTime, &CPUTimeFrameInfo::maxDeltaTime,
           &CPUTimeFrameInfo::minDeltaTime, &CPUTimeFrameInfo::duration>();
}

void CPUTimeCalFPS::describe(Class<CPUTimeCalFPS>& c) {
  c.name("CPUTimeCalFPS").base<Component>();
  c.methods<&CPUTimeCalFPS::BeginSampleFPS, &CPUTimeCalFPS::EndSampleFPS>();
}

void CpuTimeCostMgr::describe(Class<CpuTimeCostMgr>& c) {
  using Self = CpuTimeCostMgr;
  c.name("CpuTimeCostMgr").base<Object>();
  c.property<&Self::Instance>();
  c.property<&Self::UseCPUTimeCostProfile, &Self::setUseCPUTimeCostProfile>();
  c.methods<&Self::BeginAll, &Self::EndAll, &Self::BeginSample, &Self::EndSample>();
}

}  // namespace kvrn
