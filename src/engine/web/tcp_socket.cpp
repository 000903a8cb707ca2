/*
 * Connects to a server and moves bytes over a socket that is always in non-blocking mode. Blocking
 * is built on top: send and receive try first and, on EAGAIN, sleep in wait, which polls the
 * socket together with one process-wide event. endWaits makes that event readable for good, so
 * sleepers fail instead of holding up the shutdown. A connect goes from Idle to Connecting, and
 * settle moves it on to Connected or Failed whenever somebody asks.
 */
#include "engine/web/tcp_socket.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

#include "engine/frame/frame.h"

namespace engine {
namespace {

// Readable from the moment the program shuts down.
int shutDownEvent() {
  // Nothing reads this counter, so once endWaits has written to it, waits that begin later end at
  // once too.
  static const int event = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  return event;
}

// Must wrap the system call directly: another call in between could change errno.
int check(ssize_t result) {
  if (result < 0) throw SocketError::fromSystem(errno);
  return static_cast<int>(result);
}

union Address {
  sockaddr any;
  sockaddr_in v4;
  sockaddr_in6 v6;
};

// The first address of a host that a socket of the family can dial.
Address lookUp(const std::string& host, AddressFamily family, uint16_t port) {
  // An IPv4 socket skips addresses that do not parse as IPv4, while an IPv6 socket takes the first
  // of any kind in mapped form. The first that fits decides: when mayReach refuses it, the lookup
  // fails and no later one is tried.
  for (const std::string& text : resolve(host)) {
    Address address{};
    if (family == AddressFamily::V4) {
      address.v4 = {AF_INET, htons(port), {}, {}};
      if (inet_pton(AF_INET, text.c_str(), &address.v4.sin_addr) != 1) continue;
    } else {
      address.v6 = {AF_INET6, htons(port), 0, {}, 0};
      inet_pton(AF_INET6, mappedAddress(text).c_str(), &address.v6.sin6_addr);
    }
    if (!mayReach(text)) throw SocketError::fromSystem(ENETUNREACH);
    return address;
  }
  throw SocketError::fromSystem(EADDRNOTAVAIL);
}

std::string endPoint(int handle, int (*ask)(int, sockaddr*, socklen_t*)) {
  Address address{};
  socklen_t length = sizeof address;
  if (handle < 0 || ask(handle, &address.any, &length) != 0) return "";
  bool isV4 = address.any.sa_family == AF_INET;
  int port = ntohs(isV4 ? address.v4.sin_port : address.v6.sin6_port);
  if (port == 0) return "";
  char text[INET6_ADDRSTRLEN] = "";
  // IPv6 gets no brackets, so the port is what follows the last colon: "::1:80" means port 80 of
  // ::1.
  inet_ntop(address.any.sa_family,
            isV4 ? static_cast<void*>(&address.v4.sin_addr) : &address.v6.sin6_addr, text,
            sizeof text);
  return std::string(text) + ":" + std::to_string(port);
}

const FrameStep endWaits(Phase::ShutDown, &TcpSocket::endWaits, shut_down_order::SocketWaits);

}  // namespace

// ECANCELED, which send and receive throw when the shutdown ends their wait, has no row, and
// neither has EISCONN: both come out with code -1 and are told apart by the text alone.
SocketError SocketError::fromSystem(int error) {
  struct Row {
    int error, code;
    const char* name;
  };
  static constexpr Row rows[] = {
      {EWOULDBLOCK, wouldBlock, "WouldBlock"},
      {EINPROGRESS, wouldBlock, "WouldBlock"},
      {EALREADY, wouldBlock, "WouldBlock"},
      {EADDRNOTAVAIL, 10049, "AddressNotAvailable"},
      {ENETUNREACH, 10051, "NetworkUnreachable"},
      {ECONNABORTED, 10053, "ConnectionAborted"},
      {ECONNRESET, 10054, "ConnectionReset"},
      {ENOTCONN, 10057, "NotConnected"},
      {EPIPE, 10058, "Shutdown"},
      {ETIMEDOUT, 10060, "TimedOut"},
      {ECONNREFUSED, 10061, "ConnectionRefused"},
      {EHOSTUNREACH, 10065, "HostUnreachable"},
  };
  for (const Row& row : rows) {
    if (row.error == error) return {row.code, row.name, strerror(error)};
  }
  return {-1, "SocketError", strerror(error)};
}

TcpSocket::TcpSocket(AddressFamily family)
    : family_(family),
      handle_(check(socket(family == AddressFamily::V4 ? AF_INET : AF_INET6,
                           SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0))) {
  int off = 0, on = 1;
  if (family == AddressFamily::V6) {
    setsockopt(handle_, IPPROTO_IPV6, IPV6_V6ONLY, &off, sizeof off);
  }
  // Calls are small, and the other side waits for each.
  setsockopt(handle_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
}

// The state changes only after the lookup, so a lookup that throws leaves the socket Idle and free
// to try again. A failure that connect reports at once isn't thrown here; finishConnect throws it
// from error_.
void TcpSocket::beginConnect(const std::string& address, uint16_t port) {
  if (state_ != State::Idle) throw SocketError::fromSystem(EISCONN);
  Address target = lookUp(address, family_, port);
  state_ = State::Connecting;
  int result = connect(handle_, &target.any, sizeof target);
  if (result == 0) {
    state_ = State::Connected;
  } else if (errno != EINPROGRESS) {
    state_ = State::Failed;
    error_ = errno;
  }
}

// Errors and hang-ups on the socket count as ready, and the caller's next call learns which. When
// the socket and the shutdown are ready together, the shutdown wins.
bool TcpSocket::wait(short events, int milliseconds) const {
  pollfd sockets[] = {{handle_, events, 0}, {shutDownEvent(), POLLIN, 0}};
  int ready;
  do {
    ready = ::poll(sockets, 2, milliseconds);
  } while (ready < 0 && errno == EINTR);
  check(ready);
  return ready > 0 && !sockets[1].revents;
}

// Finds out how the connect went. The system calls a socket that failed to connect writable too.
void TcpSocket::settle() {
  pollfd socket{handle_, POLLOUT, 0};
  if (state_ != State::Connecting || ::poll(&socket, 1, 0) <= 0) return;
  socklen_t length = sizeof error_;
  // SO_ERROR is 0 after success. Reading it clears it in the system, so error_ keeps the only
  // copy.
  getsockopt(handle_, SOL_SOCKET, SO_ERROR, &error_, &length);
  state_ = error_ ? State::Failed : State::Connected;
}

bool TcpSocket::waitConnect(int milliseconds) {
  if (state_ == State::Connecting && !wait(POLLOUT, milliseconds)) return false;
  settle();
  return true;
}

void TcpSocket::finishConnect() {
  settle();
  if (state_ == State::Idle) throw SocketError::fromSystem(ENOTCONN);
  if (state_ == State::Connecting) throw SocketError::fromSystem(EWOULDBLOCK);
  if (state_ == State::Failed) throw SocketError::fromSystem(error_);
}

bool TcpSocket::connected() {
  settle();
  return state_ == State::Connected;
}

bool TcpSocket::poll(Poll what) {
  settle();
  // Before the connection stands, the system isn't asked: the state alone answers, and only Error
  // after a failed connect is true.
  if (state_ != State::Connected) return what == Poll::Error && state_ == State::Failed;
  // POLLERR arrives without being asked for, hence no events for Error.
  short events = what == Poll::Read ? POLLIN : what == Poll::Write ? POLLOUT : 0;
  pollfd socket{handle_, events, 0};
  if (::poll(&socket, 1, 0) <= 0) return false;
  // The end of the other side is something to read.
  return socket.revents & (what == Poll::Read    ? POLLIN | POLLHUP
                           : what == Poll::Write ? POLLOUT
                                                 : POLLERR);
}

size_t TcpSocket::available() {
  int count = 0;
  check(ioctl(handle_, FIONREAD, &count));
  return count;
}

size_t TcpSocket::send(ByteView bytes) {
  while (true) {
    // The flag turns the signal that would end the process into an error.
    ssize_t sent = ::send(handle_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (sent >= 0) return sent;
    if (errno != EAGAIN || nonBlocking_) throw SocketError::fromSystem(errno);
    // With no time limit, false can only mean the shutdown.
    if (!wait(POLLOUT, -1)) throw SocketError::fromSystem(ECANCELED);
  }
}

size_t TcpSocket::receive(void* to, size_t count) {
  while (true) {
    ssize_t received = recv(handle_, to, count, 0);
    if (received >= 0) return received;
    if (errno != EAGAIN || nonBlocking_) throw SocketError::fromSystem(errno);
    if (!wait(POLLIN, -1)) throw SocketError::fromSystem(ECANCELED);
  }
}

void TcpSocket::shutdownSend() { check(::shutdown(handle_, SHUT_WR)); }
void TcpSocket::shutdownReceive() { check(::shutdown(handle_, SHUT_RD)); }

// A second call finds -1 and closes nothing, so the destructor may follow an explicit close.
void TcpSocket::close() {
  if (handle_ >= 0) ::close(handle_);
  handle_ = -1;
  state_ = State::Idle;
}

std::string TcpSocket::localEndPoint() const { return endPoint(handle_, getsockname); }
std::string TcpSocket::remoteEndPoint() const { return endPoint(handle_, getpeername); }

void TcpSocket::endWaits() {
  uint64_t one = 1;
  [[maybe_unused]] ssize_t written = write(shutDownEvent(), &one, sizeof one);
}

}  // namespace engine
