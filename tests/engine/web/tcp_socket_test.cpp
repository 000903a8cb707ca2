/*
 * Checks TcpSocket against real connections on this machine, and the helpers that resolve and
 * classify host names. A connect has three steps: beginConnect() starts it, waitConnect() waits
 * for its outcome, and finishConnect() throws if it failed. errorOf() turns a thrown SocketError
 * into text, so tests can compare number and name in one go.
 */
#include "engine/web/tcp_socket.h"

#include <gmock/gmock.h>

#include <thread>

#include "support/scripted_server.h"

namespace engine {
namespace {

using Poll = TcpSocket::Poll;

// The error that a call ends with: "10061 ConnectionRefused", or "" without one.
template <class Call>
std::string errorOf(Call&& call) {
  // Exceptions of other types pass through and fail the test.
  try {
    call();
  } catch (const SocketError& error) {
    return std::to_string(error.code) + " " + error.name;
  }
  return "";
}

int closedPort() {
  // The server is gone when the function returns, so a connect to its port is refused.
  return ScriptedServer([](auto&) {}).port();
}

TEST(TcpSocket, TalksOverEitherFamily) {
  ScriptedServer server([](auto& peer) { peer.write("<" + peer.read(5) + ">"); });
  struct Case {
    AddressFamily family;
    std::string address;
  } cases[] = {{AddressFamily::V4, "127.0.0.1"},
               {AddressFamily::V4, "localhost"},
               {AddressFamily::V6, "::ffff:127.0.0.1"}};
  for (auto& [family, address] : cases) {
    TcpSocket socket(family);
    // Before a connect there is no remote end, and asking for it is no error.
    EXPECT_EQ(socket.remoteEndPoint(), "");
    socket.beginConnect(address, server.port());
    ASSERT_TRUE(socket.waitConnect(7000));
    socket.finishConnect();
    EXPECT_TRUE(socket.poll(Poll::Write));
    // The server first waits for five bytes, so there is nothing to read yet.
    EXPECT_FALSE(socket.poll(Poll::Read));
    EXPECT_EQ(socket.remoteEndPoint(),
              (family == AddressFamily::V4 ? "127.0.0.1:" : address + ":") +
                  std::to_string(server.port()));
    EXPECT_EQ(socket.send("hello"), 5u);
    char text[16];
    // A stream may hand over the answer in pieces, so they are collected until receive() returns
    // 0, the end of the connection.
    size_t length = 0;
    while (size_t count = socket.receive(text + length, sizeof text - length)) length += count;
    EXPECT_EQ(std::string(text, length), "<hello>");
    EXPECT_TRUE(socket.poll(Poll::Read));  // the end is there to be read
  }
}

TEST(TcpSocket, FailedConnectIsNeverWritable) {
  TcpSocket socket(AddressFamily::V4);
  socket.beginConnect("127.0.0.1", closedPort());
  // True means that the attempt is over, not that it worked.
  ASSERT_TRUE(socket.waitConnect(7000));
  EXPECT_FALSE(socket.poll(Poll::Write));
  EXPECT_FALSE(socket.poll(Poll::Read));
  EXPECT_TRUE(socket.poll(Poll::Error));
  EXPECT_FALSE(socket.connected());
  EXPECT_EQ(errorOf([&] { socket.finishConnect(); }), "10061 ConnectionRefused");
}

TEST(TcpSocket, SendingToAClosedPeerIsAnError) {
  ScriptedServer server([](auto&) {});
  TcpSocket socket(AddressFamily::V4);
  socket.beginConnect("127.0.0.1", server.port());
  ASSERT_TRUE(socket.waitConnect(7000));
  char byte;
  EXPECT_EQ(socket.receive(&byte, 1), 0u);
  // The first sends may succeed, because the refusal of the closed peer arrives later. Which of
  // the two errors follows depends on that timing.
  std::string error;
  while (error.empty()) error = errorOf([&] { socket.send("x"); });
  EXPECT_THAT(error, testing::AnyOf("10054 ConnectionReset", "10058 Shutdown"));
}

TEST(TcpSocket, WithoutWaiting) {
  ScriptedServer server([](auto& peer) { peer.hold(); });
  TcpSocket socket(AddressFamily::V4);
  EXPECT_EQ(errorOf([&] { socket.finishConnect(); }), "10057 NotConnected");
  socket.beginConnect("127.0.0.1", server.port());
  ASSERT_TRUE(socket.waitConnect(7000));
  socket.setNonBlocking(true);
  char byte;
  EXPECT_EQ(errorOf([&] { socket.receive(&byte, 1); }), "10035 WouldBlock");
  EXPECT_EQ(socket.available(), 0u);
  // A full connection takes a part, then nothing.
  Bytes much(64 << 20);
  // 64 << 20 is 64 MiB, more than the connection buffers while the peer reads nothing, so only a
  // part is taken.
  EXPECT_LT(socket.send(much), much.size());
  EXPECT_EQ(errorOf([&] {
              while (true) socket.send(much);
            }),
            "10035 WouldBlock");
  EXPECT_FALSE(socket.poll(Poll::Write));
}

TEST(TcpSocket, ShutDownEndsWaits) {
  ScriptedServer server([](auto& peer) { peer.hold(); });
  TcpSocket socket(AddressFamily::V4);
  socket.beginConnect("127.0.0.1", server.port());
  ASSERT_TRUE(socket.waitConnect(7000));
  // May run before or after receive() starts to wait; the call has to end with an error either
  // way.
  std::thread ender([] { TcpSocket::endWaits(); });
  char byte;
  EXPECT_NE(errorOf([&] { socket.receive(&byte, 1); }), "");
  ender.join();
}

TEST(HostNames, Resolve) {
  using Texts = std::vector<std::string>;
  EXPECT_EQ(resolve("192.0.2.7"), Texts{"192.0.2.7"});
  // Other addresses may be listed beside this one.
  EXPECT_THAT(resolve("localhost"), testing::Contains("127.0.0.1"));
  EXPECT_EQ(errorOf([] { resolve("game.example"); }), "11001 HostNotFound");
  // From here on the name has these addresses without a lookup, in the given order.
  plantName("game.example", {"192.0.2.1", "192.0.2.2"});
  EXPECT_EQ(resolve("game.example"), (Texts{"192.0.2.1", "192.0.2.2"}));
  TcpSocket socket(AddressFamily::V4);
  // This error comes from beginConnect() itself, before any wait.
  EXPECT_EQ(errorOf([&] { socket.beginConnect("game.example", 80); }), "10051 NetworkUnreachable");
}

TEST(HostNames, Addresses) {
  struct Case {
    std::string text, mapped;
    bool isAddress, isLoopback;
  } cases[] = {{"127.1.2.3", "::ffff:127.1.2.3", true, true},
               {"192.0.2.1", "::ffff:192.0.2.1", true, false},
               {"::1", "::1", true, true},
               {"::ffff:127.0.0.1", "::ffff:127.0.0.1", true, true},
               {"2001:db8::1", "2001:db8::1", true, false},
               {"127.1", "127.1", false, false},
               {"1.2.3.4 ", "1.2.3.4 ", false, false},
               {"localhost", "localhost", false, true},
               {"127.0.0.1.example", "127.0.0.1.example", false, false}};
  for (auto& c : cases) {
    EXPECT_EQ(mappedAddress(c.text), c.mapped);
    EXPECT_EQ(isAddress(c.text), c.isAddress) << c.text;
    EXPECT_EQ(isLoopback(c.text), c.isLoopback) << c.text;
  }
}

}  // namespace
}  // namespace engine
