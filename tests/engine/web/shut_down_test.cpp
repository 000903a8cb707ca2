/*
 * Starts one of each thing that can wait or run in the background, shuts the engine down, and
 * checks that the waits end soon and no callback comes afterwards.
 */
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>

#include "engine/frame/frame.h"
#include "engine/frame/workers.h"
#include "engine/web/tcp_socket.h"
#include "engine/web/web_request.h"
#include "support/scripted_server.h"
#include "support/test_clock.h"

namespace engine {
namespace {

// A port of this machine whose queue is full: further connects get no answer.
class SilentPort {
 public:
  // Port 0 lets the system choose, and getsockname() reads the choice back. Connects are then
  // piled up until one gets no answer within 50 ms, the sign that the queue is full.
  SilentPort() {
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t length = sizeof address;
    auto* any = reinterpret_cast<sockaddr*>(&address);
    bind(socket_, any, length);
    listen(socket_, 0);
    getsockname(socket_, any, &length);
    number = ntohs(address.sin_port);
    while (true) {
      queued_.push_back(std::make_unique<TcpSocket>(AddressFamily::V4));
      queued_.back()->beginConnect("127.0.0.1", number);
      if (!queued_.back()->waitConnect(50)) break;
    }
  }
  ~SilentPort() { close(socket_); }
  uint16_t number;

 private:
  int socket_ = socket(AF_INET, SOCK_STREAM, 0);
  // Must live as long as the port: closing these sockets could make room in the queue.
  std::vector<std::unique_ptr<TcpSocket>> queued_;
};

TEST(ShutDown, EndsAllWaitsAndThreads) {
  TestClock clock;
  SilentPort port;
  ScriptedServer silent([](auto& peer) { peer.hold(); });
  auto request = make<WebRequest>("GET", silent.address());
  request->send();
  std::atomic<int> late = 0;
  std::atomic<bool> ended = false;
  ManualResetEvent waiting;
  Thread connecting([&] {
    TcpSocket socket(AddressFamily::V4);
    socket.beginConnect("127.0.0.1", port.number);
    waiting.set();
    EXPECT_FALSE(socket.waitConnect(60'000));
  });
  // Adds 1 only if it runs once ended is set, so calls before the end of shutDown() count as 0.
  PeriodicTimer timer(std::chrono::milliseconds(0), std::chrono::minutes(1),
                      [&] { late += ended; });
  for (int i = 0; i < 8; ++i) {
    workers().runThen([] { return true; }, [&](bool) { late += ended; });
  }
  // Makes sure that the thread has begun its connect before the shutdown.
  waiting.wait();

  auto start = std::chrono::steady_clock::now();
  FrameLoop::shutDown();
  ended = true;
  connecting.join();
  // Work handed in after the shutdown must be dropped, not run.
  workers().run([&] { ++late; });
  // Far less than the 60 s of the connect and the minute of the timer, so neither was waited out.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
  EXPECT_EQ(late, 0);
  // The shutdown leaves the request unfinished rather than completing it on the way.
  EXPECT_FALSE(request->isDone());
}

}  // namespace
}  // namespace engine
