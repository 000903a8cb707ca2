// Calls between the scripts and the game servers.
//
// On the wire, calls follow each other without a gap: 2 bytes with the number of the call, 4 bytes
// of zeros, the values. Nothing says how long a call is: only its format does, which both sides
// know. A format has a letter for each value; blanks and commas in between count for nothing.
//   A  text with a length of 4 bytes        C H I  unsigned whole number of 1, 2, 4 bytes
//   S  text with a length of 2 bytes        c h i  signed whole number of 1, 2, 4 bytes
//   U  the same, or a SerializedObject      f d    number of single and double precision
//   s  text with a length of 1 byte         b      bool
// One exception: `c` has 2 bytes when it is sent.
#pragma once

#include "engine/script/script_env.h"
#include "net/network_stream.h"
#include "net/unpack_info_table.h"

namespace kvrn {

class RPCException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// One game server, for the scripts. What is sent before `DropSend(false)` is dropped.
class RPCConnection : public Object {
 public:
  static void describe(Class<RPCConnection>& c);

  // The latter is followed by the notice `Disconnect`.
  Callback<void(RPCConnection*, std::string, int32_t)> onConnected;  // own address and port
  Callback<void(RPCConnection*)> onConnectFailed, onDisconnected;
  int32_t test = 0;           // for the scripts
  int64_t m_RpcTableSNO = 0;  // calls made for another table of formats aren't sent; 0 fits all

  // Calls of servers with a higher number are an error.
  static int32_t MAX_RPCID() { return maxId_; }
  static void setMaxId(int32_t id) { maxId_ = id; }

  void SetGameConn();
  void ClearGameConn();

  // Nothing happens while there is a stream, alive or not: Shutdown lets go of it. An odd
  // `connectIndex` dials the IPv6 form of the address.
  void Connect(const std::string& ip, uint16_t port, int32_t connectIndex);
  void Shutdown();
  void CloseRecv();  // onDisconnected is called before this returns
  bool IsAlive() const { return m_Stream != nullptr; }

  void DropSend(bool drop);
  void SetNetworkEncryptCipher(uint8_t cipher);
  virtual void SendData(BufferPtr data);
  // Address, ":" and port; "" without a connection.
  std::string GetLocalAddressPtr() const { return m_Stream ? m_Stream->localEndPoint() : ""; }
  std::string GetRemoteAddressPtr() const { return m_Stream ? m_Stream->remoteEndPoint() : ""; }

  int64_t GetRpcTableSNO() const { return m_RpcTableSNO; }
  void SetRpcTableSNO(int64_t sno) { m_RpcTableSNO = sno; }

  // --- The calls ---
  void AddUnPackFunc(int16_t nFuncId, const std::string& lpszTableName,
                     const std::string& lpszFuncName, const std::string& lpszArgFormat,
                     const ScriptFunction& nRef);
  void ResetUnPackFunc(int16_t nFuncId, const ScriptFunction& nRef);
  bool TryGetLuaRpcFormat(uint16_t rpcid, std::optional<std::string>& define) const;
  Ref<LuaUnPackInfo> GetLuaUnPackInfo(uint16_t rpcid) const;
  // These two are only noted.
  void AddPackFunc(int16_t nFuncId, const std::string& lpszTableName,
                   const std::string& lpszFuncName, const std::string& lpszArgFormat);
  void RegisterLuaRPC(uint16_t gas2gacRpcId, const std::string& define,
                      const ScriptFunction& rpcHandler);

  // Calls the script function that is registered now with (nil, this, values...).
  void DispatchRpc(uint16_t rpcId, const std::vector<Value>& datas);

 private:
  class RPCStreamHandler_MainThread;

  static inline std::atomic<int32_t> maxId_ = 10000;

  Ref<NetworkStream_MainThread> m_Stream;
  int streamId_ = 0;  // of the last one, whose events count
  const Ref<CLuaUnpackInfoTable> m_LuaUnpackInfoTable = make<CLuaUnpackInfoTable>();
  const Ref<CLuaUnpackInfoTable> m_LuaPackInfoTable = make<CLuaUnpackInfoTable>();
  std::unordered_map<uint16_t, ScriptFunction> m_RPCHandlerTable;
  std::unordered_map<uint16_t, std::string> m_RPCUnpackDefine;
};

class CRPC {
 public:
  // For the scripts: (call id, argument format, any object, table serial number) -> a function that
  // is called with (anything, connection, values...), packs the values and sends them.
  static void l_create_pack_cclosure(NativeCall& call);
  static void l_pack(NativeCall& call);

  // Reads the values of a call, which begin at `beginindex`. Answers how many there are, -1 when
  // bytes are missing. `nReadLen` is the number of bytes.
  static int32_t l_unpack(const CBuffer& buffer, int beginindex, int64_t& nReadLen,
                          const std::string& lpszArgFormat, LuaRPC& rpc);
};

}  // namespace kvrn
