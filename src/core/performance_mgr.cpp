/*
 * Gives each frame a fresh work budget and sorts the measured frame rate into levels, broadcasting
 * when the level changes.
 */
#include "core/performance_mgr.h"

#include "core/event_manager.h"
#include "engine/frame/clock.h"

namespace kvrn {

namespace {

constexpr float kWindow = 0.5f;  // seconds

// The bounds up and down differ, so that a rate between them doesn't make the level flicker.
EnumFPSLevel levelAfter(EnumFPSLevel level, float fps) {
  using enum EnumFPSLevel;
  // At 20 fps, NORMAL stays NORMAL and LOW stays LOW: the way down needs less than 18, the way up
  // more than 22. A level may be skipped, as from NORMAL to VERY_LOW at 8.
  switch (level) {
    case NORMAL:
      return fps < 9 ? VERY_LOW : fps < 18 ? LOW : NORMAL;
    case LOW:
      return fps > 22 ? NORMAL : fps < 9 ? VERY_LOW : LOW;
    default:
      return fps > 22 ? NORMAL : fps > 11 ? LOW : VERY_LOW;
  }
}

}  // namespace

CPerformanceMgr& CPerformanceMgr::Inst() {
  static CPerformanceMgr inst;
  return inst;
}

CPerformanceMgr::CPerformanceMgr() {
  EventManager::AddListener<std::string>(EnumEventType::StartLoadScene,
                                         [this](const std::string&) { Enable = false; });
  EventManager::AddListener(EnumEventType::LoadingSceneFinished, [this] { Enable = true; });
}

void CPerformanceMgr::Update(uint32_t) {
  // Comes before the early returns, since the budget is due every frame.
  m_Consume = 0;

  float now = engine::clock().time();
  if (m_FPSStartTime < 0) {
    m_FPSStartTime = now;
    return;
  }
  ++m_FPS;
  float elapsed = now - m_FPSStartTime;
  if (elapsed < kWindow) return;
  // Divides by the time really passed: 16 frames in 0.64 s give 25.
  float fps = m_FPS / elapsed;
  m_FPSStartTime = now;
  m_FPS = 0;
  auto before = std::exchange(FPSLevel, levelAfter(FPSLevel, fps));
  if (FPSLevel != before) EventManager::Broadcast(EnumEventType::FPSLevelChanged);
}

}  // namespace kvrn
