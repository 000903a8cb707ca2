// One connection on the network's thread: the socket, what waits to go out, what has come in.
#pragma once

#include <atomic>
#include <chrono>
#include <deque>

#include "engine/web/tcp_socket.h"
#include "net/network_mgr.h"

namespace kvrn {

// Lives until both directions are closed and all has been sent, or until something fails.
class TCPNetworkStream_NetworkThread {
 public:
  TCPNetworkStream_NetworkThread(int streamId,
                                 std::shared_ptr<INetworkStreamParser_NetworkThread> parser)
      : m_StreamId(streamId), m_Parser(std::move(parser)) {}

  int GetStreamId() const { return m_StreamId; }

  // Only begins. It is decided within 7 seconds, and until then nothing else is done.
  struct ConnectionInfo {
    std::string rawIp, ipUsed;  // as the owner gave it, and as it is dialled
    uint16_t port = 0;
  };
  void Connect(ConnectionInfo target);
  void Send(BufferPtr data);
  void Shutdown();
  void CloseRecv();
  // From now on both directions are scrambled, with this key to begin with.
  void SetNetworkEncryptCipher(uint8_t cipher);

  // Does what can be done without waiting; false when that was nothing.
  bool Poll();

 private:
  using Socket = std::shared_ptr<TcpSocket>;
  using Time = std::chrono::steady_clock::time_point;

  // What a thread of its own finds out, since looking up a name takes as long as it takes.
  struct Lookup {
    std::atomic<bool> isDone = false;
    Socket socket;
    std::exception_ptr failure;
  };

  static Socket dial(const std::string& address, uint16_t port);
  static Socket dialName(const ConnectionInfo& target, Time until);
  void begin(Socket socket, const std::exception_ptr& failure);
  bool pollConnect();
  void reportConnectException(const std::exception_ptr& failure) const;
  void OnConnected();
  void OnWrite();
  void OnRead();
  void OnError();
  void TryDestroy();
  void Destroy();

  const int m_StreamId;
  const std::shared_ptr<INetworkStreamParser_NetworkThread> m_Parser;
  Socket m_Socket;  // none while a host's name is looked up, and after the end
  std::shared_ptr<Lookup> lookup_;
  ConnectionInfo target_;
  Time connectUntil_;
  uint8_t m_ReadCipher = 0, m_WriteCipher = 0;
  bool m_EnableEncrypt = false;
  bool m_IsFirstWriteBufferEncrypted = false;  // it is on its way, or was tried
  bool m_Connected = false, m_RecvClosed = false, m_SendClosed = false;
  std::deque<BufferPtr> m_SendList;
  CBuffer m_RecvBuffer;
};

}  // namespace kvrn
