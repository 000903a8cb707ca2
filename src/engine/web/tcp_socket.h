// A TCP connection to a server.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/bytes.h"
#include "engine/web/host_names.h"
#include "engine/web/socket_error.h"

namespace engine {

// What fails throws SocketError. For one thread at a time. Every wait ends at once, in failure,
// when the program shuts down.
class TcpSocket {
 public:
  enum class Poll { Read, Write, Error };

  // An IPv6 socket also dials IPv4 addresses in their mapped form.
  explicit TcpSocket(AddressFamily family);
  TcpSocket(const TcpSocket&) = delete;
  ~TcpSocket() { close(); }

  // Starts to connect and answers at once; several sockets can connect at the same time. A host
  // name is looked up first, which blocks.
  void beginConnect(const std::string& address, uint16_t port);
  // False when the time ran out or the program ends; true says only that the outcome is known.
  bool waitConnect(int milliseconds);
  // Throws when the connection failed, and "would block" while it is still being made.
  void finishConnect();
  bool connected();

  // After this, `send` and `receive` throw "would block" where they would have waited.
  void setNonBlocking(bool nonBlocking) { nonBlocking_ = nonBlocking; }

  // Without waiting. A socket is writable only once it has truly connected; one that couldn't
  // reports an error.
  bool poll(Poll what);
  // Bytes that can be received without waiting.
  size_t available();
  // Answers how many bytes were taken; the rest is the caller's to send again.
  size_t send(ByteView bytes);
  // 0 when the other side has closed.
  size_t receive(void* to, size_t count);
  void shutdownSend();
  void shutdownReceive();
  void close();

  // Address, ":" and port; "" when there is none.
  std::string localEndPoint() const;
  std::string remoteEndPoint() const;

  // Ends all waits of all sockets, for good.
  static void endWaits();

 private:
  enum class State { Idle, Connecting, Connected, Failed };

  // Waits for one of the events; -1 is for ever. False when the time ran out or the program ends.
  bool wait(short events, int milliseconds) const;
  void settle();

  AddressFamily family_;
  int handle_;
  State state_ = State::Idle;
  int error_ = 0;  // of a connect that failed
  bool nonBlocking_ = false;
};

}  // namespace engine
