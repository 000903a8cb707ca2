/*
 * Dials three connections side by side, waits frame by frame until each is decided or the time is
 * up, and posts one event with the outcome. StartTest posts a start event and leaves the rest to
 * the routine runTest. Both events carry the identifier, so a result can be matched to its start.
 * An exception on the way changes the name of the final event and adds its message to the report.
 */
#include "net/network_test_manager.h"

#include "core/service_keys.h"
#include "engine/frame/clock.h"
#include "engine/frame/routine.h"
#include "engine/web/tcp_socket.h"
#include "platform/event_post_manager.h"
#include "platform/native_utility.h"

namespace kvrn {

namespace {

constexpr double kLimit = 7;  // seconds, for all together

struct Probe {
  Probe(const char* name, const std::string& address, int32_t port)
      : name(name),
        socket(std::make_unique<TcpSocket>(address.find(':') != address.npos ? AddressFamily::V6
                                                                             : AddressFamily::V4)) {
    socket->beginConnect(address, static_cast<uint16_t>(port));
  }
  // True for success and for failure alike. A socket that shows neither keeps the routine waiting
  // until the limit.
  bool decided() const { return socket->connected() || socket->poll(TcpSocket::Poll::Error); }

  const char* name;
  std::unique_ptr<TcpSocket> socket;
};

std::string testAddress(const char* name) {
  const std::string& address = serviceKey(name);
  // Thrown inside runTest's try, and before the first probe is made: a key without an address ends
  // as an exception event, with nothing dialled.
  if (!isAddress(address)) throw std::runtime_error(std::string(name) + " is no address");
  return address;
}

// Taken by value, because the routine goes on for frames after StartTest has returned, when a
// reference might no longer be valid.
Routine runTest(std::string identifier) {
  const char* event = "client_app_network_test_result";
  Dict report{{"identifier", identifier}};
  try {
    const std::string v4 = testAddress("NetworkTestManager.IP_V4");
    const std::string v6 = testAddress("NetworkTestManager.IP_V6");
    const std::string mapped = NativeUtility::Convert2IPV6(v4);
    std::vector<Probe> probes;
    probes.emplace_back("v4", v4, NetworkTestManager::PORT_V4);
    probes.emplace_back("v4Mapped", mapped, NetworkTestManager::PORT_V4);
    probes.emplace_back("v6", v6, NetworkTestManager::PORT_V6);

    // One end for the three probes: begun at 100, the wait is over with the first frame at or
    // after 107, however many are undecided.
    const double end = engine::clock().realTime() + kLimit;
    while (engine::clock().realTime() < end &&
           !std::all_of(probes.begin(), probes.end(), std::mem_fn(&Probe::decided))) {
      co_await nextFrame();
    }
    // Reported as 1 or 0. A probe still undecided at the limit counts as 0, the same as one that
    // failed.
    for (auto& probe : probes) report.set(probe.name, int32_t{probe.socket->connected()});
    report.set("ipMapped", mapped);
  } catch (const SocketError& error) {
    event = "client_app_network_test_socket_exception";
    report.set("code", error.name);
    report.set("message", error.what());
  } catch (const std::exception& error) {
    event = "client_app_network_test_exception";
    report.set("message", error.what());
  }
  EventPostManager::post(event, report);
}

}  // namespace

void NetworkTestManager::StartTest(const std::string& identifier) {
  EventPostManager::post("client_app_network_test_start", {{"identifier", identifier}});
  runRoutine(runTest(identifier));
}

void NetworkTestManager::describe(Class<NetworkTestManager>& c) {
  c.name("NetworkTestManager").base<Object>();
  c.property<&NetworkTestManager::Instance>();
  c.methods<&NetworkTestManager::StartTest, &NetworkTestManager::TestConnection>();
}

}  // namespace kvrn
