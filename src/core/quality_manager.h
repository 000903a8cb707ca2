// One quality level for each way of drawing, and the frame rate as the scripts want to know it.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

enum class eQualityLevelKey : int32_t {
  Antialiasing = 1,
  Bloom,
  Blur,
  ColorCorrection,
  OutlineLight,
  FramingCount,
};

class IQualityListener {
 public:
  static void describe(Class<IQualityListener>& c);
  virtual ~IQualityListener() = default;
  virtual void OnQualityChange(eQualityLevelKey key) = 0;
};

class QualityManager : public Object, public Singleton<QualityManager> {
 public:
  static void describe(Class<QualityManager>& c);

  // Off, nothing below does anything.
  static inline bool OpenQualityControl = true;

  void AddListener(IQualityListener* listener);  // once
  void RemoveListener(IQualityListener* listener);
  void DispatchMsg(eQualityLevelKey key);
  void SetQualityLevel(eQualityLevelKey key, int32_t level);
  int32_t GetQualityLevel(eQualityLevelKey key) const;  // -1 for none

  // --- The frame rate ---
  // It is measured over a while and compared with the sections between ascending bounds. The first
  // section counts as the one we are in; entering another is reported.
  void AddFPSSection(int32_t fps);
  void SetDetectionFPSCallback(Callback<void(int32_t)> entered);
  void SetFPSMonitor(Callback<void(float)> monitor);
  // Forgets the sections, their callback and the older method's measurement.
  void ResetDetection();
  bool OpenFPSDetection() const { return mOpenFPSDetection; }
  void setOpenFPSDetection(bool open);
  void Update();  // once a frame

  // Measures windows of FPS_INTERNAL seconds and reports once FPS_MIN_CHECK_TIME have passed. The
  // older method looks every few frames at the average since the start.
  static inline bool UseNewFPSCalculate = true;
  static inline float FPS_INTERNAL = 3;
  static inline float FPS_MIN_CHECK_TIME = 10;
  int32_t FPSDetectionStep = 5;     // frames, of the older method
  float DetectionMinDuration = 30;  // seconds, of the older method

 private:
  void updateWindow();
  void updateAverage();
  void checkSection(float fps);

  std::vector<Ref<IQualityListener>> mQualityListeners;
  std::map<eQualityLevelKey, int32_t> mQualityDic;

  std::vector<int32_t> mFPSSectionList;
  int mCrtSectionIndex = 0;
  Callback<void(int32_t)> mCrtCheckCallback;
  Callback<void(float)> m_fpsCallback;
  bool mOpenFPSDetection = false;

  int _currentFrameRate = 0;  // the target during this window
  float _fpsTime = 0, _fpsTotalTime = 0;
  int _fpsCount = 0;

  int mCrtFpsStep = 0;
  int64_t mHistoryTotalFrameCount = 0, mCrtStartFrameCount = 0;
  float mHistoryTotalTime = 0, mCrtStartTime = 0;
};

}  // namespace kvrn
