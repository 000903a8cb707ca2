// The scene object that the platform SDK answers, and the road of all reports to the SDK.
#pragma once

#include <deque>

#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class PlexaSdkManager : public Component {
 public:
  static void describe(Class<PlexaSdkManager>& c);

  static inline Ref<PlexaSdkManager> Inst;
  float ActiveTime = 0;  // when it started

  // --- Reports ---
  // Queues a report. It begins with what every report tells, which no entry of `dic` can replace.
  // The first report of a run leaves in the next frame, the others EVTQ_WAIT_TIME seconds later,
  // from then on all do in the next frame.
  static void EVTQ(const std::string& type, const Dict& dic = {});
  static void EVTQJsonStr(const std::string& jsonStr);  // a whole report
  static inline float EVTQ_WAIT_TIME = 3;

  // --- Orders and features ---
  static void checkOrder(const std::string& productId, const std::string& orderDesc,
                         const std::string& jfExt);
  static void finishedOrders();
  static void clearOrdersList();
  std::string GetMediaPath();
  bool HasPersonalInfoList();
  bool HasFeature(const std::string& feature);

  void onStarted() override;
  void onUpdate() override;

 private:
  static void FlushCacheEVTQList();

  static inline std::deque<std::string> CacheEVTQList;  // the oldest first
  static inline bool hasSent_ = false;
  static inline std::optional<double> restsSince_;  // after the first report and after a failure
};

}  // namespace kvrn
