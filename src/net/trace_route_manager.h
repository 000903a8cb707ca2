// Follows the way to a server, one hop after the other, by a plugin of the phone.
#pragma once

#include "core/singleton.h"

namespace kvrn {

using namespace engine;

// The result is a client event with a text: "1:10.0.0.1,3ms;2:*,*;" and so on, with stars for a hop
// that didn't answer.
class TraceRouteManager : public Object, public Singleton<TraceRouteManager> {
 public:
  static void describe(Class<TraceRouteManager>& c);

  static inline int32_t MAX_TTL = 30;      // hops
  static constexpr float TIMEOUT_SEC = 5;  // for each

  // Who hears of each hop, and of the end: false after an error. A cancelled trace has no end.
  void TraceRoute(const std::string& destIp, const Callback<void(int32_t)>& onUpdateAction,
                  const Callback<void(bool)>& onResultAction);
  // One at a time: refused while another runs that isn't cancelled.
  void StartTraceRoute(const std::string& destIp);
  // The same without the plugin: 15 hops that don't answer.
  void TraceRouteEditor(const std::string& destIp);
  void Cancel();
  // The hop at which the last trace ended.
  int32_t GetTotalTtl() const;

 private:
  struct Trace;
  class Hops;
  void start(const std::string& destIp, bool simulated);

  Callback<void(int32_t)> _onUpdateAction;
  Callback<void(bool)> _onResultAction;
  std::shared_ptr<Trace> trace_;  // the last one
};

}  // namespace kvrn
