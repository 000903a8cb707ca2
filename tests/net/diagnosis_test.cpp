// What the client finds out about the way to the outside.
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "core/service_keys.h"
#include "engine/base/files.h"
#include "engine/device/java_stand_in.h"
#include "net/network_test_manager.h"
#include "net/trace_route_manager.h"
#include "platform/phone_fixture.h"

namespace kvrn {
namespace {

// The tests read the client events back from the log, so the log level must let them through. Each
// call of events() empties the log, and a second call sees just what came after the first.
struct Diagnosis : PhoneTest {
  Diagnosis() {
    run("hotfix(Utilities, 'IsEvtq', function() return false end)");  // events are logged, too
    D::SetLogLevel(D::INFO);
  }
  // The client events since the last time.
  Texts events() {
    Texts events;
    for (const std::string& line : log.take()) {
      // The prefix has 11 characters and is cut off together with whatever stands before it, so
      // "client_app_traceroute_cancel {...}" becomes "traceroute_cancel {...}". Lines without it
      // are dropped.
      if (size_t at = line.find("client_app_"); at != line.npos)
        events.push_back(line.substr(at + 11));
    }
    return events;
  }
};

TEST_F(Diagnosis, TellsWhichAddressesWork) {
  // Two addresses of this process alone, since the port is fixed. Nobody listens at the other one.
  const auto process = static_cast<uint32_t>(getpid()) & 0x7FFFFF;
  const in_addr own{htonl(0x7F000000 | process)}, other{htonl(0x7F800000 | process)};
  // inet_ntoa() writes into one buffer, so the text must be copied before the next call.
  const std::string address = inet_ntoa(own);
  const std::string silent = inet_ntoa(other);
  sockaddr_in place{AF_INET, htons(NetworkTestManager::PORT_V4), own, {}};
  // Nobody calls accept(). The system completes the handshake for a listening socket by itself,
  // and that is enough for an address to count as working.
  const int server = socket(AF_INET, SOCK_STREAM, 0);
  ASSERT_EQ(bind(server, reinterpret_cast<sockaddr*>(&place), sizeof place) | listen(server, 8), 0);

  // No address has been set yet, so the test must end with an exception event and not with a
  // result.
  NetworkTestManager::Instance()->StartTest("a");
  clock.step(0.1, 2);
  EXPECT_EQ(events(), (Texts{R"(network_test_start {"identifier":"a"})",
                             R"(network_test_exception {"identifier":"a",)"
                             R"("message":"NetworkTestManager.IP_V4 is no address"})"}));

  const std::string keys = temporaryFolder() + "/keys.json";
  // The IPv6 address is the silent one in its mapped form, so "v6" must be 0 while "v4" is 1. The
  // mapped address in the result is made from the IPv4 one, which has the listener.
  replaceFile(keys, R"({"NetworkTestManager.IP_V4": ")" + address +
                        R"(", "NetworkTestManager.IP_V6": "::ffff:)" + silent + "\"}");
  readServiceKeys(keys);
  NetworkTestManager::Instance()->StartTest("b");
  clock.step(0.1, 5);
  EXPECT_EQ(events().back(), R"(network_test_result {"identifier":"b","v4":1,"v4Mapped":1,"v6":0,)"
                             R"("ipMapped":"::ffff:)" +
                                 address + R"("})");
  close(server);
}

struct RouteTrace : Diagnosis {
  using Answer = std::function<void(int ttl, const std::shared_ptr<JavaCallback>&)>;

  // A hop adds its number and a blank, the end adds its flag alone. "1 2 true" therefore shows the
  // order of the calls as well as their number.
  RouteTrace() {
    run(R"(
      heard = ""
      routes = TraceRouteManager.Instance
      routes:TraceRoute("", function(ttl) heard = heard .. ttl .. " " end,
                        function(ok) heard = heard .. tostring(ok) end)
    )");
  }
  // Answers in place of the Java class. The second argument is the ttl, the third the callback.
  // The answer is copied, as it is called long after this returns, and a later call of plugin()
  // replaces it.
  static void plugin(const Answer& answer) {
    javaStandIn().answer("com.vorlakhub.traceroute.TraceRouteEntryPoint", "StartTraceRoute",
                         [answer](const JavaArguments& arguments) {
                           answer(arguments[1].as<int32_t>(),
                                  arguments[2].as<std::shared_ptr<JavaCallback>>());
                           return nullptr;
                         });
  }
  static void reply(const std::shared_ptr<JavaCallback>& callback, int32_t ttl, bool isEnd = false,
                    const std::string& error = "") {
    JavaCallback::call(callback, "OnResult",
                       {error, isEnd, ttl, "10.0.0." + std::to_string(ttl), std::string("3ms")});
  }
};

TEST_F(RouteTrace, FollowsTheWay) {
  plugin([](int ttl, auto& callback) {
    if (ttl == 2) return;                    // silent
    // By now hop 2 has been given up. Its answer must neither be heard a second time nor replace
    // the "*,*" in the event.
    if (ttl == 3) reply(callback, ttl - 1);  // too late
    reply(callback, ttl, ttl == 4);
  });
  run("routes:StartTraceRoute('1.2.3.4')");
  clock.step(0.5, 60);
  // Heard still holds the first trace, since nothing has come of this one yet. The event is taken
  // by its place and not from the end, as this start may log as well.
  run("routes:StartTraceRoute('5')");
  EXPECT_EQ(run("return heard"), "1 2 3 4 true");
  EXPECT_EQ(
      events().at(1),
      R"(traceroute_success {"content":"1:10.0.0.1,3ms;2:*,*;3:10.0.0.3,3ms;4:10.0.0.4,3ms;",)"
      R"("destIp":"1.2.3.4"})");
  // The new trace has the full limit again, not the 4 hops of the one before.
  EXPECT_EQ(run("return routes:GetTotalTtl()"), "30");
}

TEST_F(RouteTrace, EndsWithAnError) {
  // The hop with the error is still told before the end, and the total shrinks to it.
  plugin([](int ttl, auto& callback) { reply(callback, ttl, false, ttl == 2 ? "no way" : ""); });
  run("routes:StartTraceRoute('1.2.3.4')");
  clock.step(0.1, 20);
  EXPECT_EQ(run("return heard"), "1 2 false");
  EXPECT_EQ(events().back(), R"(traceroute_error {"error":"no way","destIp":"1.2.3.4"})");
  EXPECT_EQ(run("return routes:GetTotalTtl()"), "2");

  // Without the Java class no hop is told, just the failed end.
  javaStandIn().removeClass("com.vorlakhub.traceroute.TraceRouteEntryPoint");
  run("heard = '' routes:StartTraceRoute('1.2.3.4')");
  clock.step(0.1, 5);
  EXPECT_EQ(run("return heard"), "false");
}

TEST_F(RouteTrace, GivesUpAfterThirtyHops) {
  // Nobody ever answers, so time alone moves the trace from hop to hop. Running out of hops still
  // ends with true, and the silent ones are listed as "*,*".
  plugin([](int, auto&) {});
  run("routes:StartTraceRoute('1.2.3.4')");
  clock.step(2.6, 200);
  EXPECT_TRUE(run("return heard").ends_with(" 29 30 true"));
  EXPECT_NE(events().back().find("\"1:*,*;2:*,*;3:"), std::string::npos);
  EXPECT_EQ(run("return routes:GetTotalTtl()"), "30");

  run("heard = '' routes:TraceRouteEditor('1.2.3.4')");
  clock.step(0.4, 100);
  // This way of tracing has a limit of its own, 15 hops instead of 30.
  EXPECT_TRUE(run("return heard").ends_with(" 14 15 true"));
  EXPECT_EQ(run("return routes:GetTotalTtl()"), "15");
}

TEST_F(RouteTrace, ANewOneNeverRevivesACancelledOne) {
  std::shared_ptr<JavaCallback> first;
  // Keeps the callback of the old trace and leaves hop 1 open, so that an answer can still come
  // after the cancel.
  plugin([&](int, auto& callback) {
    if (!first) first = callback;
  });
  run("routes:StartTraceRoute('old')");
  clock.step(0.1, 3);
  run("routes:StartTraceRoute('refused')");
  log.expect("a route is being traced already: old");
  run("routes:Cancel()");
  plugin([](int ttl, auto& callback) { reply(callback, ttl, ttl == 2); });
  run("routes:StartTraceRoute('new')");
  // The old callback answers while the new trace runs. If that counted, another 1 would be heard.
  reply(first, 1);
  clock.step(0.1, 20);
  EXPECT_EQ(run("return heard"), "1 2 true");
  const Texts all = events();
  // Neither the refused start nor the late answer may cancel the old trace a second time.
  EXPECT_EQ(std::count(all.begin(), all.end(), R"(traceroute_cancel {"destIp":"old"})"), 1);
  EXPECT_NE(all.back().find("\"destIp\":\"new\""), std::string::npos);
}

}  // namespace
}  // namespace kvrn
