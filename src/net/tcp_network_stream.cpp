/*
 * Runs one TCP connection without blocking the thread that polls it. Connect dials an address or
 * starts a lookup thread, and Poll drives the rest: pollConnect until the connection stands or
 * fails, afterwards OnRead and OnWrite. Events and received calls go to the owner as commands
 * under the stream's number. Shutdown and CloseRecv each close one direction; TryDestroy ends the
 * stream when both are closed and the send list is empty, while OnError ends it at once.
 */
#include "net/tcp_network_stream.h"

#include <algorithm>
#include <thread>

#include "engine/frame/failure.h"
#include "net/network_stream.h"
#include "platform/event_post_manager.h"

namespace kvrn {

namespace {

using namespace std::chrono_literals;

constexpr auto kConnectLimit = 7s;
constexpr int kTogether = 16 * 1024;  // bytes

template <class F>
void tellOwner(int streamId, F command) {
  NetworkMgr_MainThread::Inst().tell(streamId, std::move(command));
}

// The other side, or a failure, may have closed it before: that is as good.
void closeHalf(TcpSocket& socket, void (TcpSocket::*half)()) {
  try {
    (socket.*half)();
  } catch (const SocketError&) {
  }
}

}  // namespace

// --- Connecting ---

void TCPNetworkStream_NetworkThread::Connect(ConnectionInfo target) {
  // The limit runs from here, so looking up a name and dialling share it.
  connectUntil_ = std::chrono::steady_clock::now() + kConnectLimit;
  target_ = std::move(target);
  if (!isAddress(target_.ipUsed)) {
    // The lookup is shared and the thread has its own copies of the target and the time, so it can
    // finish after this stream is gone.
    lookup_ = std::make_shared<Lookup>();
    // Nobody waits for it, not even the end of the program.
    std::thread([lookup = lookup_, target = target_, until = connectUntil_] {
      try {
        lookup->socket = dialName(target, until);
      } catch (...) {
        // An exception that left the thread's function would end the program.
        lookup->failure = std::current_exception();
      }
      // Set last: pollConnect reads the socket and the failure after it has seen this flag, and
      // the atomic makes those writes visible to it.
      lookup->isDone = true;
    }).detach();
    return;
  }
  try {
    begin(dial(target_.ipUsed, target_.port), nullptr);
  } catch (...) {
    begin(nullptr, std::current_exception());
  }
}

TCPNetworkStream_NetworkThread::Socket TCPNetworkStream_NetworkThread::dial(
    const std::string& address, uint16_t port) {
  const bool isV6 = address.find(':') != std::string::npos;
  auto socket = std::make_shared<TcpSocket>(isV6 ? AddressFamily::V6 : AddressFamily::V4);
  socket->setNonBlocking(true);
  socket->beginConnect(address, port);
  return socket;
}

// Tries the addresses of a name one after the other, IPv4 first. A dead one leaves the others their
// share of the time.
TCPNetworkStream_NetworkThread::Socket TCPNetworkStream_NetworkThread::dialName(
    const ConnectionInfo& target, Time until) {
  auto addresses = resolve(target.ipUsed);
  std::ranges::stable_partition(addresses,
                                [](auto& address) { return address.find(':') == address.npos; });
  Socket socket;
  for (size_t left = addresses.size(); left > 0; --left) {
    // The time that is left is divided among the addresses that are left. With 6 s and 3 addresses
    // the first gets 2 s; if it fails at once, the second gets nearly 3 s.
    const auto share = (until - std::chrono::steady_clock::now()) / left;
    try {
      socket = dial(addresses[addresses.size() - left], target.port);
      socket->waitConnect(std::max(0, static_cast<int>(share / 1ms)));
      if (socket->connected()) break;
    } catch (const SocketError&) {
      // Earlier failures are passed over, the last one is reported. If the last address merely
      // runs out of its share, its unconnected socket is returned and pollConnect decides.
      if (left == 1) throw;
    }
  }
  return socket;
}

void TCPNetworkStream_NetworkThread::begin(Socket socket, const std::exception_ptr& failure) {
  m_Socket = std::move(socket);
  if (!failure) return;
  reportConnectException(failure);
  OnError();
}

void TCPNetworkStream_NetworkThread::reportConnectException(
    const std::exception_ptr& exception) const {
  NetworkMgr_MainThread::Inst().AddCommand([target = target_, failure = Failure(exception)] {
    Dict body{{"rawIp", target.rawIp},
              {"ipUsed", target.ipUsed},
              {"port", int32_t{target.port}},
              {"exStr", failure.message()},
              {"exMsg", failure.message()}};
    const auto* error = failure.as<SocketError>();
    if (error) {
      body.set("exStr", error->name + ": " + error->what());
      body.set("code", error->name);
    }
    EventPostManager::post(
        error ? "client_app_connect_socket_exception" : "client_app_connect_exception", body);
  });
}

bool TCPNetworkStream_NetworkThread::pollConnect() {
  if (lookup_ && lookup_->isDone) {
    // Taken out of lookup_, so the result is used once. From the next Poll on, the socket is
    // watched like one that was dialled directly.
    const auto found = std::exchange(lookup_, nullptr);
    begin(found->socket, found->failure);
    return true;
  }
  if (m_Socket && m_Socket->connected()) {
    OnConnected();
  } else if (m_Socket && m_Socket->poll(TcpSocket::Poll::Error)) {
    try {
      // Called for its exception, which carries the reason for the event.
      m_Socket->finishConnect();
    } catch (...) {
      reportConnectException(std::current_exception());
    }
    OnError();
  } else if (std::chrono::steady_clock::now() > connectUntil_) {
    // Running out of time posts no event of its own, but the owner still hears OnConnectFailed.
    OnError();
  } else {
    return false;
  }
  return true;
}

void TCPNetworkStream_NetworkThread::OnConnected() {
  m_Connected = true;
  tellOwner(m_StreamId, [local = m_Socket->localEndPoint(), remote = m_Socket->remoteEndPoint()](
                            auto& stream) { stream.OnConnected(local, remote); });
  // What the owner has closed meanwhile.
  if (m_SendClosed) closeHalf(*m_Socket, &TcpSocket::shutdownSend);
  if (m_RecvClosed) closeHalf(*m_Socket, &TcpSocket::shutdownReceive);
  TryDestroy();
}

// --- What the owner asks for ---

void TCPNetworkStream_NetworkThread::Send(BufferPtr data) {
  if (!m_Connected || m_SendClosed) return;
  // Small calls go out together, since each way into the socket costs more than a call. The first
  // buffer may be on its way.
  CBuffer* last = m_SendList.size() > 1 ? m_SendList.back().get() : nullptr;
  // With one buffer waiting, the next call opens a second, and later calls may join that one. Up
  // to 16384 bytes go together: 10000 and 6000 join, 10000 and 7000 don't.
  if (last && last->DataLength() + data->DataLength() <= kTogether) {
    last->Write(data->unread(), data->DataLength());
    CBufferMgr::Inst().ReleaseBuffer(std::move(data));
  } else {
    m_SendList.push_back(std::move(data));
  }
}

void TCPNetworkStream_NetworkThread::Shutdown() {
  if (m_SendClosed) return;
  m_SendClosed = true;
  // OnConnected closes this half once there is a connection, or OnWrite once the list has run
  // empty.
  if (!m_Connected || !m_SendList.empty()) return;  // later
  closeHalf(*m_Socket, &TcpSocket::shutdownSend);
  TryDestroy();
}

void TCPNetworkStream_NetworkThread::CloseRecv() {
  if (m_RecvClosed) return;
  m_RecvClosed = true;
  if (!m_Connected) return;
  closeHalf(*m_Socket, &TcpSocket::shutdownReceive);
  TryDestroy();
}

void TCPNetworkStream_NetworkThread::SetNetworkEncryptCipher(uint8_t cipher) {
  m_ReadCipher = m_WriteCipher = cipher;
  m_EnableEncrypt = true;
}

// --- Sending and receiving ---

bool TCPNetworkStream_NetworkThread::Poll() {
  try {
    if (!m_Connected) return pollConnect();
    bool worked = false;
    if (!m_RecvClosed && m_Socket->poll(TcpSocket::Poll::Read)) {
      OnRead();
      worked = true;
    }
    // OnRead may have ended the stream and let go of the socket, so it is checked again.
    if (m_Socket && !m_SendList.empty() && m_Socket->poll(TcpSocket::Poll::Write)) {
      OnWrite();
      worked = true;
    }
    return worked;
  } catch (...) {
    OnError();
    return true;
  }
}

void TCPNetworkStream_NetworkThread::OnWrite() {
  while (!m_SendList.empty()) {
    CBuffer& buffer = *m_SendList.front();
    // Encrypted once, when its turn comes. The flag outlasts partial sends; without it the rest
    // would be scrambled twice.
    if (m_EnableEncrypt && !m_IsFirstWriteBufferEncrypted) {
      buffer.Encrypt(m_WriteCipher);
      m_IsFirstWriteBufferEncrypted = true;
    }
    size_t sent = 0;
    try {
      sent = m_Socket->send(buffer.unread());
    } catch (const SocketError& error) {
      // A full socket counts as 0 bytes sent, and the buffer stays at the front for a later Poll.
      if (error.code != SocketError::wouldBlock) throw;
    }
    if (sent < buffer.unread().size()) {
      // What has begun in the clear ends so.
      if (sent > 0) m_IsFirstWriteBufferEncrypted = true;
      buffer.Skip(int(sent));
      return;
    }
    m_IsFirstWriteBufferEncrypted = false;
    CBufferMgr::Inst().ReleaseBuffer(std::move(m_SendList.front()));
    m_SendList.pop_front();
  }
  if (m_SendClosed) closeHalf(*m_Socket, &TcpSocket::shutdownSend);
  TryDestroy();
}

void TCPNetworkStream_NetworkThread::OnRead() {
  const int waiting = int(std::min<size_t>(m_Socket->available(), CBuffer::MAX_BUFFER_SIZE));
  // Room for at least 1 byte is needed: when the other side has closed, the socket is readable
  // with 0 bytes available, and receive has to be called to find that out.
  m_RecvBuffer.optimizeAndResize(std::max(waiting, 1));
  // All complete calls have been taken out, so what fills the largest buffer can never end.
  if (m_RecvBuffer.writeableBytes() <= 0) throw std::length_error("a call is too long");

  const int count =
      int(m_Socket->receive(m_RecvBuffer.writePlace(), m_RecvBuffer.writeableBytes()));
  if (count == 0) {
    // The other side has finished sending. What is queued here can still go out, and the stream
    // lives on until the owner has called Shutdown too.
    tellOwner(m_StreamId, [](auto& stream) { stream.OnDisconnected(); });
    return CloseRecv();
  }
  m_RecvBuffer.moveWriteIndex(count);
  // Just the new bytes: with 3 left over from an unfinished call and 10 received, 10 are
  // decrypted, since the 3 were dealt with when they came.
  if (m_EnableEncrypt) m_RecvBuffer.Decrypt(count, m_ReadCipher);

  std::vector<LuaRPC>* calls = m_Parser->KvrnParse(m_RecvBuffer);
  if (!calls) return OnError();
  for (LuaRPC& call : *calls) {
    tellOwner(m_StreamId, [call = std::move(call)](auto& stream) { stream.OnDataReceived(call); });
  }
}

// --- The end ---

void TCPNetworkStream_NetworkThread::OnError() {
  if (m_Connected)
    tellOwner(m_StreamId, [](auto& stream) { stream.OnLost(); });
  else
    tellOwner(m_StreamId, [](auto& stream) { stream.OnConnectFailed(); });
  Destroy();
}

void TCPNetworkStream_NetworkThread::TryDestroy() {
  if (m_Connected && m_RecvClosed && m_SendClosed && m_SendList.empty()) Destroy();
}

void TCPNetworkStream_NetworkThread::Destroy() {
  // The object has to outlive this call, since the next line still uses it, and so does Poll after
  // OnRead.
  NetworkMgr_NetworkThread::Inst().RemoveStream(m_StreamId);
  m_Socket.reset();
}

}  // namespace kvrn
