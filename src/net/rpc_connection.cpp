/*
 * Gives scripts one connection to a game server. Connect makes a stream with a handler, which
 * passes the stream's events on to the script callbacks and to DispatchRpc. Incoming calls find
 * their script function in the table that AddUnPackFunc fills, so a function has to be registered
 * before its calls arrive. m_Stream tells whether there is a connection, and streamId_ whose
 * events still count.
 */
#include "app/app_client.h"
#include "core/event_manager.h"
#include "core/logger.h"
#include "net/rpc.h"

namespace kvrn {

// Keeps the connection alive: scripts may know it through its callbacks alone. In each of them they
// may shut it down, forget it or connect it anew.
class RPCConnection::RPCStreamHandler_MainThread final : public INetworkStreamHandler_MainThread {
 public:
  explicit RPCStreamHandler_MainThread(RPCConnection* connection) : m_Conn(connection) {}

  void OnConnected(NetworkStream_MainThread& stream, const std::string& localAddressStr,
                   int localPort) override {
    if (hears(stream)) m_Conn->onConnected(m_Conn, localAddressStr, localPort);
  }
  void OnConnectFailed(NetworkStream_MainThread& stream) override {
    if (hears(stream)) m_Conn->onConnectFailed(m_Conn);
  }
  void OnDisconnected(NetworkStream_MainThread& stream) override {
    // Checked once, before the callback: if the script connects anew inside it, the Disconnect
    // event still goes out for the old stream.
    if (!hears(stream)) return;
    D::guarded([&] { m_Conn->onDisconnected(m_Conn); });
    EventManager::Broadcast(EnumEventType::Disconnect);
  }
  void OnDataReceived(NetworkStream_MainThread& stream, const LuaRPC& rpc) override {
    if (hears(stream)) m_Conn->DispatchRpc(rpc.id, rpc.datas);
  }

 private:
  // An earlier stream may still have something to say.
  bool hears(const NetworkStream_MainThread& stream) const {
    // Shutdown leaves streamId_ as it is, so the last stream is heard until the next Connect. Say
    // stream 7 is shut down: its late events still arrive, but once Connect has made stream 8 they
    // no longer match and are dropped.
    return m_Conn && m_Conn->streamId_ == stream.GetStreamId();
  }

  const Ref<RPCConnection> m_Conn;
};

void RPCConnection::SetGameConn() { CAppClient::GasConn = this; }
void RPCConnection::ClearGameConn() {
  // Another connection may have taken the place since, and that one must stay.
  if (CAppClient::GasConn == this) CAppClient::GasConn = nullptr;
}

void RPCConnection::Connect(const std::string& ip, uint16_t port, int32_t connectIndex) {
  if (m_Stream) return;
  // Even values such as 0 and 2 pass true. Odd ones pass false, negative ones too, since -3 % 2 is
  // -1 and not 0.
  m_Stream = NetworkMgr_MainThread::Inst().CreateTCPClient(
      ip, port, connectIndex % 2 == 0, std::make_unique<RPCStreamHandler_MainThread>(this),
      std::make_shared<RPCStreamParser_NetworkThread>(*m_LuaUnpackInfoTable));
  streamId_ = m_Stream->GetStreamId();
  m_Stream->DropSend(true);
}

void RPCConnection::Shutdown() {
  // m_Stream is emptied first, so a callback that runs during the stream's Shutdown finds no
  // connection and can call Connect.
  if (auto stream = std::exchange(m_Stream, nullptr)) stream->Shutdown();
}

void RPCConnection::CloseRecv() {
  // The local reference keeps the stream alive through its own CloseRecv: onDisconnected may call
  // Shutdown, which lets go of m_Stream.
  if (auto stream = m_Stream) stream->CloseRecv();
}

void RPCConnection::DropSend(bool drop) {
  if (m_Stream) m_Stream->DropSend(drop);
}

void RPCConnection::SetNetworkEncryptCipher(uint8_t cipher) {
  if (m_Stream) m_Stream->SetNetworkEncryptCipher(cipher);
}

void RPCConnection::SendData(BufferPtr data) {
  if (m_Stream) m_Stream->Send(std::move(data));
}

void RPCConnection::AddUnPackFunc(int16_t nFuncId, const std::string& lpszTableName,
                                  const std::string& lpszFuncName, const std::string& lpszArgFormat,
                                  const ScriptFunction& nRef) {
  m_LuaUnpackInfoTable->AddUnPackFunc(nFuncId, lpszTableName, lpszFuncName, lpszArgFormat, nRef);
}

void RPCConnection::AddPackFunc(int16_t nFuncId, const std::string& lpszTableName,
                                const std::string& lpszFuncName, const std::string& lpszArgFormat) {
  // Kept in a table of its own with an empty function. DispatchRpc looks in the other table, so
  // nothing noted here is ever called by it.
  m_LuaPackInfoTable->AddUnPackFunc(nFuncId, lpszTableName, lpszFuncName, lpszArgFormat, {});
}

void RPCConnection::ResetUnPackFunc(int16_t nFuncId, const ScriptFunction& nRef) {
  m_LuaUnpackInfoTable->ResetUnPackFunc(nFuncId, nRef);
}

Ref<LuaUnPackInfo> RPCConnection::GetLuaUnPackInfo(uint16_t rpcid) const {
  return m_LuaUnpackInfoTable->GetUnPackInfo(rpcid);
}

bool RPCConnection::TryGetLuaRpcFormat(uint16_t rpcid, std::optional<std::string>& define) const {
  define.reset();
  // An empty format is still a format, so a call without values answers true; false means that
  // there is no entry.
  if (auto info = GetLuaUnPackInfo(rpcid)) define = info->m_szArgFormat;
  return define.has_value();
}

void RPCConnection::RegisterLuaRPC(uint16_t gas2gacRpcId, const std::string& define,
                                   const ScriptFunction& rpcHandler) {
  m_RPCUnpackDefine[gas2gacRpcId] = define;
  m_RPCHandlerTable[gas2gacRpcId] = rpcHandler;
}

void RPCConnection::DispatchRpc(uint16_t rpcId, const std::vector<Value>& datas) {
  auto info = GetLuaUnPackInfo(rpcId);
  // A call without an entry, or whose entry has no function, is dropped silently.
  if (!info || !info->m_luaFunc) return;
  const auto function = info->m_luaFunc.callable();  // it may be replaced meanwhile
  if (!function->script()) return;
  OutgoingCall call(*function->script());
  if (!call) return;
  (*call).putNone();
  (*call).put(this);
  // The values follow nil and the connection, so a call with 2 values reaches the script with 4
  // arguments.
  for (const Value& value : datas) signature::put(*call, value);
  call.run();
}

void RPCConnection::describe(Class<RPCConnection>& c) {
  c.name("Kvrn.Engine.RPC.RPCConnection").base<Object>();
  c.constructor<>();
  c.fields<&RPCConnection::onConnected, &RPCConnection::onConnectFailed,
           &RPCConnection::onDisconnected, &RPCConnection::test, &RPCConnection::m_RpcTableSNO>();
  c.property<[](const RPCConnection& connection) { return connection.m_Stream; }>("m_Stream");
  c.property<[](const RPCConnection& connection) { return connection.m_LuaUnpackInfoTable; }>(
      "m_LuaUnpackInfoTable");
  c.property<[](const RPCConnection& connection) { return connection.m_LuaPackInfoTable; }>(
      "m_LuaPackInfoTable");
  c.property<&RPCConnection::MAX_RPCID, &RPCConnection::setMaxId>();
  c.methods<&RPCConnection::SetGameConn, &RPCConnection::ClearGameConn, &RPCConnection::Connect,
            &RPCConnection::Shutdown, &RPCConnection::CloseRecv, &RPCConnection::IsAlive,
            &RPCConnection::DropSend, &RPCConnection::SetNetworkEncryptCipher>();
  c.method<[](RPCConnection& connection, const Bytes& data) {
    BufferPtr buffer = CBufferMgr::Inst().CreateBuffer();
    // If the bytes can't be written to the buffer, nothing is sent and the script isn't told.
    if (buffer->Write(data)) connection.SendData(std::move(buffer));
  }>("SendData");
  c.methods<&RPCConnection::GetLocalAddressPtr, &RPCConnection::GetRemoteAddressPtr,
            &RPCConnection::GetRpcTableSNO, &RPCConnection::SetRpcTableSNO,
            &RPCConnection::AddUnPackFunc, &RPCConnection::AddPackFunc,
            &RPCConnection::ResetUnPackFunc, &RPCConnection::TryGetLuaRpcFormat,
            &RPCConnection::GetLuaUnPackInfo, &RPCConnection::RegisterLuaRPC>();
}

}  // namespace kvrn
