// One connection as its owner on the main thread sees it.
#pragma once

#include "net/network_mgr.h"

namespace kvrn {

// Stays known until both directions are closed.
class NetworkStream_MainThread final : public Object {
 public:
  static void describe(Class<NetworkStream_MainThread>& c);
  NetworkStream_MainThread(int streamId, std::unique_ptr<INetworkStreamHandler_MainThread> handler)
      : m_StreamId(streamId), m_Handler(std::move(handler)) {}

  int GetStreamId() const { return m_StreamId; }
  // Address, ":" and port; "" before it is connected, and once the connection is lost.
  const std::string& localEndPoint() const { return localEndPoint_; }
  const std::string& remoteEndPoint() const { return remoteEndPoint_; }

  // What can't go out is dropped.
  void Send(BufferPtr data);
  void DropSend(bool drop) { m_DropSend = drop; }
  void SetNetworkEncryptCipher(uint8_t cipher);
  void Shutdown();   // after what is on its way
  void CloseRecv();  // the owner hears of it before this returns

  // --- From the network's thread ---
  void OnConnected(const std::string& localEndPoint, const std::string& remoteEndPoint);
  void OnConnectFailed();
  void OnDisconnected();
  void OnLost();  // both directions at once
  void OnDataReceived(const LuaRPC& data);

 private:
  void TryDestroy();

  const int m_StreamId;
  const std::unique_ptr<INetworkStreamHandler_MainThread> m_Handler;
  std::string localEndPoint_, remoteEndPoint_;
  bool m_Connected = false, m_ConnectFailed = false;
  bool m_RecvClosed = false, m_SendClosed = false;
  bool m_DropSend = false;
};

}  // namespace kvrn
