/*
 * Traces a route by asking one hop after the other, with a rising ttl, in a routine that is spread
 * over frames. start makes a Trace and hands it to Hops::run, which awaits askPlugin or simulate
 * for each hop and then lets finish post the outcome. The manager, the routine and the plugin's
 * callback share the Trace and talk through its flags. TraceRoute has to come before a start for
 * its callbacks to count.
 */
#include "net/trace_route_manager.h"

#include <fmt/format.h>

#include "app/app_client.h"
#include "engine/base/random.h"
#include "engine/device/java.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "platform/event_post_manager.h"

namespace kvrn {

// Has its own copies of the callbacks, so a later TraceRoute doesn't change a trace that is
// running. start fills the first three fields by position, so their order matters.
struct TraceRouteManager::Trace {
  const std::string destIp;
  const Callback<void(int32_t)> onUpdate;
  const Callback<void(bool)> onResult;

  int32_t ttl = 0;  // the hop that is being asked
  bool answered = false;
  bool isQuit = false;  // this hop is the last one
  bool canceled = false, ended = false;
  int32_t totalTtl = 0;  // 0 when it has gone through all hops
  std::string content, error;

  void note(const std::string& ip, const std::string& rtt) {
    content += fmt::format("{}:{},{};", ttl, ip, rtt);
    D::guarded([&] { onUpdate(ttl); });
  }
};

// The ways to ask one hop, and the way through all of them.
class TraceRouteManager::Hops {
 public:
  using TracePtr = std::shared_ptr<Trace>;

  static Routine askPlugin(TracePtr trace) {
    JavaClass plugin("com.vorlakhub.traceroute.TraceRouteEntryPoint");
    plugin.callStatic("StartTraceRoute", {trace->destIp, trace->ttl, TraceRouteCallback(trace)});
    float time = 0;
    // An answer or Cancel ends the wait at the next frame, otherwise it lasts until more than
    // TIMEOUT_SEC have been added up.
    while (!trace->canceled && !trace->answered && time <= TIMEOUT_SEC) {
      co_await nextFrame();
      time += engine::clock().unscaledFrameTime();
    }
    plugin.callStatic("ShutdownTraceRoute");
    // isQuit stays false here, so a silent hop is followed by the next one.
    if (!trace->canceled && !trace->answered) trace->note("*", "*");
  }

  static Routine simulate(TracePtr trace) {
    co_await seconds(Random::shared().range(0.3f, 0.6f));
    trace->isQuit = trace->ttl == 15;
    if (!trace->canceled) trace->note("*", "*");
  }

  static Routine run(TracePtr trace, TracePtr previous, Routine (*ask)(TracePtr)) {
    // A cancelled one still stops the plugin.
    while (previous && !previous->ended) co_await nextFrame();
    try {
      // If hop 12 is the last, totalTtl becomes 12 and the loop ends. If none of 30 hops is, it
      // stays 0 and GetTotalTtl answers MAX_TTL.
      while (trace->totalTtl == 0 && trace->ttl < MAX_TTL) {
        ++trace->ttl;
        trace->answered = false;
        co_await ask(trace);
        if (trace->isQuit || trace->canceled) trace->totalTtl = trace->ttl;
      }
    } catch (const std::exception& error) {
      trace->error = error.what();
    }
    // Set before finish, so that onResult can start another trace without being refused.
    trace->ended = true;
    finish(*trace);
  }

 private:
  // The plugin answers on any thread; this runs on the main thread.
  static std::shared_ptr<JavaCallback> TraceRouteCallback(const TracePtr& trace) {
    auto OnResult = [trace](const JavaArguments& values) {
      const auto errorStr = values.at(0).as<std::string>();
      const auto isEnd = values.at(1).as<bool>();
      // If hop 4 ran out of time and ttl is now 5, a late answer for 4 is dropped, as is a second
      // answer for the same hop.
      if (values.at(2).as<int32_t>() != trace->ttl || trace->answered || trace->ended) return;
      trace->answered = true;
      trace->isQuit = !errorStr.empty() || isEnd;
      if (!errorStr.empty()) trace->error = errorStr;
      if (!trace->canceled) {
        trace->note(values.at(3).as<std::string>(), values.at(4).as<std::string>());
      }
    };
    return std::make_shared<JavaCallback>(
        "com.vorlakhub.traceroute.TraceRouteCallback",
        std::map<std::string, JavaCallback::Function>{{"OnResult", OnResult}});
  }

  static void finish(const Trace& trace) {
    // Tested before the error, so a cancelled trace that also failed counts as cancelled.
    if (trace.canceled) {
      return EventPostManager::post("client_app_traceroute_cancel", {{"destIp", trace.destIp}});
    }
    if (trace.error.empty()) {
      EventPostManager::post("client_app_traceroute_success",
                             {{"content", trace.content}, {"destIp", trace.destIp}});
    } else {
      EventPostManager::post("client_app_traceroute_error",
                             {{"error", trace.error}, {"destIp", trace.destIp}});
    }
    // Going through all hops without finding the last one is a success too.
    trace.onResult(trace.error.empty());
  }
};

void TraceRouteManager::TraceRoute(const std::string&,
                                   const Callback<void(int32_t)>& onUpdateAction,
                                   const Callback<void(bool)>& onResultAction) {
  _onUpdateAction = onUpdateAction;
  _onResultAction = onResultAction;
}

void TraceRouteManager::StartTraceRoute(const std::string& destIp) { start(destIp, false); }
void TraceRouteManager::TraceRouteEditor(const std::string& destIp) { start(destIp, true); }

void TraceRouteManager::start(const std::string& destIp, bool simulated) {
  if (trace_ && !trace_->ended && !trace_->canceled) {
    return D::LogError("a route is being traced already: " + trace_->destIp);
  }
  auto previous = std::exchange(
      trace_, std::make_shared<Trace>(Trace{destIp, _onUpdateAction, _onResultAction}));
  EventPostManager::post("client_app_traceroute_start",
                         {{"internet", CAppClient::GetNetworkState()}, {"destIp", destIp}});
  runRoutine(Hops::run(trace_, previous, simulated ? &Hops::simulate : &Hops::askPlugin));
}

void TraceRouteManager::Cancel() {
  // Just a flag: the routine sees it at its next check, and the plugin may be at work until then.
  if (trace_) trace_->canceled = true;
}

int32_t TraceRouteManager::GetTotalTtl() const {
  // MAX_TTL is also the answer before the first trace and while one is still running.
  return trace_ && trace_->totalTtl > 0 ? trace_->totalTtl : MAX_TTL;
}

void TraceRouteManager::describe(Class<TraceRouteManager>& c) {
  c.name("TraceRouteManager").base<Object>();
  c.property<&TraceRouteManager::Instance>();
  // run reads this before each hop, so a new value also acts on a running trace.
  c.field<&TraceRouteManager::MAX_TTL>();
  c.methods<&TraceRouteManager::TraceRoute, &TraceRouteManager::StartTraceRoute,
            &TraceRouteManager::TraceRouteEditor, &TraceRouteManager::Cancel,
            &TraceRouteManager::GetTotalTtl>();
}

}  // namespace kvrn
