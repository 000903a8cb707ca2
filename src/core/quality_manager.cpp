/*
 * Holds quality levels by key, tells listeners when one changes, and watches which section of the
 * frame rate the game runs in. `Update` measures in one of two ways, by short windows or by an
 * average over all the time that detection was open, and both end in `checkSection`, which calls
 * back when the section changes. Sections and callback have to be set after `ResetDetection`,
 * which clears them. `OpenQualityControl` is the master switch: while it is off, levels read as -1
 * and nothing is measured or dispatched.
 */
#include "core/quality_manager.h"

#include "engine/canvas/particle_host.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

constexpr float kLongestFrame = 1.f / 3;  // seconds; a longer break says nothing about the rate

}  // namespace

void QualityManager::AddListener(IQualityListener* listener) {
  if (!OpenQualityControl || !listener) return;
  auto& all = mQualityListeners;
  // A listener is kept once, however often it is added; calls follow the order of adding.
  if (std::find(all.begin(), all.end(), listener) == all.end()) all.push_back(listener);
}

void QualityManager::RemoveListener(IQualityListener* listener) {
  if (OpenQualityControl) std::erase(mQualityListeners, listener);
}

void QualityManager::DispatchMsg(eQualityLevelKey key) {
  if (!OpenQualityControl) return;
  // Works on a copy, so that listeners may add or remove some during the round; one removed
  // meanwhile is still called this time.
  auto now = mQualityListeners;
  for (auto& listener : now) {
    if (listener) listener->OnQualityChange(key);
  }
}

void QualityManager::SetQualityLevel(eQualityLevelKey key, int32_t level) {
  if (!OpenQualityControl) return;
  auto [place, isNew] = mQualityDic.try_emplace(key, level);
  // The first level of a key is dispatched in any case, later ones only if they differ. The level
  // is stored by then, so listeners can already read it.
  if (!isNew && std::exchange(place->second, level) == level) return;
  DispatchMsg(key);
  if (key == eQualityLevelKey::FramingCount) ParticleHost::framingCount = level;
}

int32_t QualityManager::GetQualityLevel(eQualityLevelKey key) const {
  auto found = mQualityDic.find(key);
  return OpenQualityControl && found != mQualityDic.end() ? found->second : -1;
}

void QualityManager::AddFPSSection(int32_t fps) {
  if (!OpenQualityControl) return;
  auto& list = mFPSSectionList;
  // Keeps the bounds ascending, as the binary search in `checkSection` needs.
  list.insert(std::upper_bound(list.begin(), list.end(), fps), fps);
}

void QualityManager::SetDetectionFPSCallback(Callback<void(int32_t)> entered) {
  if (OpenQualityControl) mCrtCheckCallback = std::move(entered);
}

void QualityManager::SetFPSMonitor(Callback<void(float)> monitor) {
  if (OpenQualityControl) m_fpsCallback = std::move(monitor);
}

// Neither closes detection nor drops the monitor. With the start at 0, the average pauses until
// detection is opened again.
void QualityManager::ResetDetection() {
  if (!OpenQualityControl) return;
  mHistoryTotalFrameCount = mCrtStartFrameCount = 0;
  mHistoryTotalTime = mCrtStartTime = 0;
  mCrtSectionIndex = 0;
  mFPSSectionList.clear();
  mCrtCheckCallback = nullptr;
}

void QualityManager::setOpenFPSDetection(bool open) {
  if (!OpenQualityControl) return;
  mOpenFPSDetection = open;
  auto& clock = engine::clock();
  if (open) {
    mCrtStartFrameCount = clock.frame();
    mCrtStartTime = clock.time();
    return;
  }
  // Adds the span that ends here to the history, so closed periods don't count: opened at frame
  // 100 and closed at 400, it adds 300 frames. A start of 0 means that no span is open.
  if (mCrtStartFrameCount > 0 && mCrtStartTime > 0) {
    mHistoryTotalFrameCount += clock.frame() - mCrtStartFrameCount;
    mHistoryTotalTime += clock.time() - mCrtStartTime;
  }
  mCrtStartFrameCount = 0;
  mCrtStartTime = 0;
}

void QualityManager::Update() {
  if (!OpenQualityControl || !mOpenFPSDetection) return;
  if (UseNewFPSCalculate)
    updateWindow();
  else
    updateAverage();
}

void QualityManager::updateWindow() {
  auto& clock = engine::clock();
  // A new target rate starts a new window, so that no result mixes frames of both. The total time
  // runs on.
  if (clock.targetFrameRate() != _currentFrameRate) {
    _currentFrameRate = clock.targetFrameRate();
    _fpsTime = 0;
    _fpsCount = 0;
    return;
  }
  // A break of 2 s counts as a third of a second and so can't drag the window's rate down.
  const float realTime = std::min(clock.unscaledFrameTime(), kLongestFrame);
  _fpsTotalTime += realTime;
  _fpsTime += realTime;
  ++_fpsCount;
  if (_fpsTime < FPS_INTERNAL) return;
  float fps = _fpsCount / _fpsTime;
  _fpsTime = 0;
  _fpsCount = 0;
  // Until enough time has been seen in total, windows are measured but not reported.
  if (_fpsTotalTime <= FPS_MIN_CHECK_TIME) return;
  checkSection(fps);
  D::guarded([&] { m_fpsCallback(fps); });
}

void QualityManager::updateAverage() {
  // Looks only at every `FPSDetectionStep`-th call.
  if (++mCrtFpsStep < FPSDetectionStep) return;
  mCrtFpsStep = 0;
  if (mCrtStartFrameCount <= 0 || mCrtStartTime <= 0) return;
  auto frames = mHistoryTotalFrameCount + engine::clock().frame() - mCrtStartFrameCount;
  float time = mHistoryTotalTime + engine::clock().time() - mCrtStartTime;
  // History and open span together; short measurements are held back, as their average still
  // swings.
  if (frames > 0 && time > DetectionMinDuration) checkSection(frames / time);
}

void QualityManager::checkSection(float fps) {
  auto above = std::upper_bound(mFPSSectionList.begin(), mFPSSectionList.end(), fps);
  // With the bounds 20, 30 and 45, a rate of 35 finds 45 above it and gives section 1; exactly 30
  // does too. Below 20, or from 45 on, there is no section, and the last one stays current.
  if (above == mFPSSectionList.begin() || above == mFPSSectionList.end()) return;
  int section = static_cast<int>(above - mFPSSectionList.begin()) - 1;
  // The index is 0 after a reset, so entering section 0 first isn't reported. It is stored before
  // the call, so a callback that throws isn't repeated for the same section.
  if (std::exchange(mCrtSectionIndex, section) == section) return;
  D::guarded([&] { mCrtCheckCallback(section); });
}

static const Enumeration keys(
    "eQualityLevelKey", constants<eQualityLevelKey::Antialiasing, eQualityLevelKey::Bloom,
                                  eQualityLevelKey::Blur, eQualityLevelKey::ColorCorrection,
                                  eQualityLevelKey::OutlineLight, eQualityLevelKey::FramingCount>);

void IQualityListener::describe(Class<IQualityListener>& c) {
  c.name("IQualityListener");
  c.method<&IQualityListener::OnQualityChange>();
}

void QualityManager::describe(Class<QualityManager>& c) {
  c.name("QualityManager").base<Object>();
  c.property<&QualityManager::Instance>();
  c.fields<&QualityManager::OpenQualityControl, &QualityManager::UseNewFPSCalculate,
           &QualityManager::FPS_INTERNAL, &QualityManager::FPS_MIN_CHECK_TIME,
           &QualityManager::FPSDetectionStep, &QualityManager::DetectionMinDuration>();
  c.property<&QualityManager::OpenFPSDetection, &QualityManager::setOpenFPSDetection>();
  c.methods<&QualityManager::AddListener, &QualityManager::RemoveListener,
            &QualityManager::DispatchMsg, &QualityManager::SetQualityLevel,
            &QualityManager::GetQualityLevel, &QualityManager::ResetDetection,
            &QualityManager::AddFPSSection, &QualityManager::SetDetectionFPSCallback,
            &QualityManager::SetFPSMonitor, &QualityManager::Update>();
}

}  // namespace kvrn
