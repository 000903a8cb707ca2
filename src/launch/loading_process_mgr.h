// How much each part of a loading counts on the bar.
#pragma once

#include <map>

#include "core/event_manager.h"

namespace kvrn {

struct CLoadingProcessMgr {
  static void describe(Class<CLoadingProcessMgr>& c);

  using Weights = std::map<EnumEventType, float>;

  // Shows the loading window with a bar that begins there, 0..1.
  static void StartLoading(float progress);

  // 1 for the first load after the launch, anything else when only a scene is loading.
  static int32_t GetState() { return m_State; }
  static void SetState(int32_t state) { m_State = state; }
  static const Weights& OneLoadProgress() { return _oneLoadProgress; }

  static const Weights _oneLoadProgress;
  static const Weights LoadingSceneProgress;
  static inline int32_t m_State = 1;
};

}  // namespace kvrn
