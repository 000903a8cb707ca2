// An address of this machine at which nobody answers.
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

// While one lives, whoever dials 127.0.0.2 at that port waits in vain: its queue is full.
class SilentAddress {
 public:
  explicit SilentAddress(int port) {
    sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(0x7F000002)}, {}};
    auto* any = reinterpret_cast<sockaddr*>(&address);
    EXPECT_EQ(bind(sockets_[0], any, sizeof address) | listen(sockets_[0], 0), 0);
    for (size_t i = 1; i < std::size(sockets_); ++i) {
      [[maybe_unused]] int result = connect(sockets_[i], any, sizeof address);
    }
    usleep(10'000);
  }
  ~SilentAddress() {
    for (int socket : sockets_) close(socket);
  }
  SilentAddress(const SilentAddress&) = delete;

  static constexpr const char* text = "127.0.0.2";

 private:
  static int open() { return socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0); }
  int sockets_[5] = {open(), open(), open(), open(), open()};
};
