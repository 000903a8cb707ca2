/*
 * Keeps the main thread's half of a connection: the owner's requests leave as commands for the
 * socket's half, and what that half reports is passed to the handler. The two directions close
 * separately, and the stream leaves the main thread's map once sending is closed and nothing more
 * can arrive. Only Shutdown closes sending here, so an owner has to call it even after a failed
 * connect or a lost connection.
 */
#include "net/network_stream.h"

#include "net/tcp_network_stream.h"

namespace kvrn {

// Whoever calls these holds the stream. The handler comes last everywhere: it may do anything.

void NetworkStream_MainThread::TryDestroy() {
  const bool nothingComes = m_RecvClosed || m_ConnectFailed;
  if (m_SendClosed && nothingComes) NetworkMgr_MainThread::Inst().RemoveStream(m_StreamId);
}

void NetworkStream_MainThread::Send(BufferPtr data) {
  // Nothing is kept for later: what is sent before OnConnected has run is gone, and so is what is
  // sent while DropSend is on.
  if (!m_Connected || m_SendClosed || m_DropSend) return;
  NetworkMgr_NetworkThread::Inst().tell(
      m_StreamId, [data = std::move(data)](auto& stream) mutable { stream.Send(std::move(data)); });
}

void NetworkStream_MainThread::SetNetworkEncryptCipher(uint8_t cipher) {
  NetworkMgr_NetworkThread::Inst().tell(
      m_StreamId, [cipher](auto& stream) { stream.SetNetworkEncryptCipher(cipher); });
}

void NetworkStream_MainThread::Shutdown() {
  if (m_SendClosed) return;
  NetworkMgr_NetworkThread::Inst().tell(m_StreamId, [](auto& stream) { stream.Shutdown(); });
  // Has to be set before TryDestroy, which reads it. From here on Send drops everything.
  m_SendClosed = true;
  TryDestroy();
}

void NetworkStream_MainThread::CloseRecv() {
  if (m_RecvClosed) return;
  NetworkMgr_NetworkThread::Inst().tell(m_StreamId, [](auto& stream) { stream.CloseRecv(); });
  // Told at once, without waiting for the network's thread. When that thread reports the end
  // later, m_RecvClosed is already set and the handler doesn't hear it twice.
  OnDisconnected();
}

void NetworkStream_MainThread::OnConnected(const std::string& localEndPoint,
                                           const std::string& remoteEndPoint) {
  m_Connected = true;
  localEndPoint_ = localEndPoint;
  remoteEndPoint_ = remoteEndPoint;
  // The last colon counts, since an IPv6 address has colons of its own. "host:8443" has it at 4,
  // which gives "host" and 8443. Without a colon the whole text is the address and the port is 0.
  const size_t colon = std::min(localEndPoint.rfind(':'), localEndPoint.size());
  m_Handler->OnConnected(
      *this, localEndPoint.substr(0, colon),
      std::atoi(localEndPoint.c_str() + std::min(colon + 1, localEndPoint.size())));
}

void NetworkStream_MainThread::OnConnectFailed() {
  m_ConnectFailed = true;
  TryDestroy();
  m_Handler->OnConnectFailed(*this);
}

void NetworkStream_MainThread::OnDisconnected() {
  if (m_RecvClosed) return;  // a failure after the end tells it again
  m_RecvClosed = true;
  TryDestroy();
  m_Handler->OnDisconnected(*this);
}

void NetworkStream_MainThread::OnLost() {
  // Cleared before the handler runs, so it already sees both as empty. They are cleared even when
  // receiving had ended before and the handler isn't called.
  localEndPoint_ = remoteEndPoint_ = "";
  OnDisconnected();
}

void NetworkStream_MainThread::OnDataReceived(const LuaRPC& data) {
  // Calls that were still in the list when the owner closed receiving end here.
  if (!m_RecvClosed) m_Handler->OnDataReceived(*this, data);
}

void NetworkStream_MainThread::describe(Class<NetworkStream_MainThread>& c) {
  c.name("Kvrn.Engine.Network.NetworkStream_MainThread").base<Object>();
  c.methods<&NetworkStream_MainThread::GetStreamId, &NetworkStream_MainThread::Shutdown,
            &NetworkStream_MainThread::CloseRecv,
            &NetworkStream_MainThread::SetNetworkEncryptCipher,
            &NetworkStream_MainThread::DropSend>();
}

}  // namespace kvrn
