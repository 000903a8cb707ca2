// Which calls a server may send, how their values are laid out, and who receives them.
#pragma once

#include "engine/script/script_value.h"
#include "net/network_mgr.h"

namespace kvrn {

// One call. Only the function ever changes, and only the main thread uses it.
class LuaUnPackInfo : public Object {
 public:
  static void describe(Class<LuaUnPackInfo>& c);

  std::string m_szTableName, m_szFuncName;  // of the scripts, for messages
  std::string m_szArgFormat;                // see CRPC
  ScriptFunction m_luaFunc;
  int32_t m_nFuncId = 0;
  int32_t m_nArgs = 0;
  int32_t m_nCount = 0;
};

// The main thread has the records; the network's thread reads the formats alone.
class CLuaUnpackInfoTable final : public Object {
 public:
  static void describe(Class<CLuaUnpackInfoTable>& c);

  void AddUnPackFunc(int16_t nFuncId, const std::string& lpszTableName,
                     const std::string& lpszFuncName, const std::string& lpszArgFormat,
                     const ScriptFunction& LuaRef);
  void ResetUnPackFunc(int16_t nFuncId, const ScriptFunction& FuncRef);
  Ref<LuaUnPackInfo> GetUnPackInfo(uint16_t nFuncId) const;  // none when it isn't registered

  static int32_t CalcUnapckArgCount(const std::string& lpszArgFormat);

 private:
  friend class RPCStreamParser_NetworkThread;

  std::unordered_map<uint16_t, Ref<LuaUnPackInfo>> m_vUnPackInfos;
  struct Formats {
    std::mutex lock;
    std::unordered_map<uint16_t, std::string> byId;  // under the lock
  };
  const std::shared_ptr<Formats> formats_ = std::make_shared<Formats>();
};

// Cuts a stream into calls. It knows the formats alone, since all else belongs to the scripts.
class RPCStreamParser_NetworkThread final : public INetworkStreamParser_NetworkThread {
 public:
  explicit RPCStreamParser_NetworkThread(const CLuaUnpackInfoTable& table)
      : formats_(table.formats_) {}
  std::vector<LuaRPC>* KvrnParse(CBuffer& buffer) override;

 private:
  const std::shared_ptr<CLuaUnpackInfoTable::Formats> formats_;
  std::vector<LuaRPC> _cacheList;
};

}  // namespace kvrn
