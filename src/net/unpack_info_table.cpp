/*
 * Registers the calls a server may send and cuts the incoming byte stream into those calls.
 * Registration stores a full record for the main thread and puts a copy of its format into a block
 * shared under a lock; the parser on the network's thread reads that block alone. A call must be
 * registered before its bytes are parsed, because an unknown number ends the stream.
 */
#include "net/unpack_info_table.h"

#include "core/logger.h"
#include "net/rpc.h"

namespace kvrn {

void CLuaUnpackInfoTable::AddUnPackFunc(int16_t nFuncId, const std::string& lpszTableName,
                                        const std::string& lpszFuncName,
                                        const std::string& lpszArgFormat,
                                        const ScriptFunction& LuaRef) {
  const int32_t limit = RPCConnection::MAX_RPCID();
  if (nFuncId >= limit) {
    D::LogErrorFormat("The field {0}:{1} funid than {2}", lpszTableName, lpszFuncName, limit);
  }
  auto info = make<LuaUnPackInfo>();
  info->m_szTableName = lpszTableName;
  info->m_szFuncName = lpszFuncName;
  info->m_szArgFormat = lpszArgFormat;
  info->m_luaFunc = LuaRef;
  info->m_nFuncId = nFuncId;
  info->m_nArgs = CalcUnapckArgCount(lpszArgFormat);
  // The record is complete before it enters the map. Registering a number again replaces both
  // record and format, and the table's hold on the old record ends when info leaves scope.
  std::swap(m_vUnPackInfos[nFuncId], info);
  std::lock_guard lock(formats_->lock);
  formats_->byId[nFuncId] = lpszArgFormat;
}

void CLuaUnpackInfoTable::ResetUnPackFunc(int16_t nFuncId, const ScriptFunction& FuncRef) {
  // Checked while the number is still signed, because GetUnPackInfo takes an unsigned one: -1
  // would arrive there as 65535. The format stays as it was, so the lock isn't needed.
  const bool isValid = nFuncId >= 0 && nFuncId < RPCConnection::MAX_RPCID();
  if (auto info = isValid ? GetUnPackInfo(nFuncId) : nullptr)
    info->m_luaFunc = FuncRef;
  else
    D::LogErrorFormat("****Cannot ResetUnPackFunc:{0}", nFuncId);
}

Ref<LuaUnPackInfo> CLuaUnpackInfoTable::GetUnPackInfo(uint16_t nFuncId) const {
  auto found = m_vUnPackInfos.find(nFuncId);
  return found == m_vUnPackInfos.end() ? nullptr : found->second;
}

int32_t CLuaUnpackInfoTable::CalcUnapckArgCount(const std::string& lpszArgFormat) {
  // Each character of the format counts as one value: three characters give 3, an empty format
  // gives 0.
  return int32_t(lpszArgFormat.size());
}

// The list belongs to the parser and is cleared by the next parse, so the caller must be done with
// it by then. An empty list means that no whole call has arrived yet, nullptr that the stream
// can't be read on.
std::vector<LuaRPC>* RPCStreamParser_NetworkThread::KvrnParse(CBuffer& buffer) {
  constexpr int kHeader = 6;  // the number of the call, and four bytes without a meaning
  _cacheList.clear();
  // Held for the whole parse, so a registration on the main thread waits until it ends.
  std::lock_guard lock(formats_->lock);
  // Nothing can be made of what follows a wrong number: it ends the stream, and the calls that were
  // read together with it are dropped.
  while (buffer.DataLength() >= (_cacheList.empty() ? 2 : kHeader)) {
    LuaRPC call;
    int start = 0;
    buffer.TryGet(call.id, start);
    if (call.id > RPCConnection::MAX_RPCID()) return nullptr;
    // With no call read yet, two bytes are enough to reject a wrong number early. With 4 bytes and
    // a good number the loop stops here and waits for the rest of the header.
    if (buffer.DataLength() < kHeader) break;
    const auto format = formats_->byId.find(call.id);
    if (format == formats_->byId.end()) return nullptr;

    int64_t length = 0;
    // An empty format carries no values, so length stays 0 and just the 6 bytes of the header are
    // skipped.
    if (!format->second.empty() &&
        CRPC::l_unpack(buffer, kHeader, length, format->second, call) < 0) {
      break;  // the rest is still to come
    }
    // The buffer moves on by whole calls, so a partial one is read again from its number next
    // time. Values of 10 bytes move it by 16.
    buffer.Skip(kHeader + int(length));
    _cacheList.push_back(std::move(call));
  }
  return &_cacheList;
}

void CLuaUnpackInfoTable::describe(Class<CLuaUnpackInfoTable>& c) {
  c.name("Kvrn.Engine.RPC.CLuaUnpackInfoTable").base<Object>();
  // The lambda returns by value, so a reader gets a copy of the map, and adding to that copy
  // registers nothing.
  c.property<[](const CLuaUnpackInfoTable& table) { return table.m_vUnPackInfos; }>(
      "m_vUnPackInfos");
  c.methods<&CLuaUnpackInfoTable::AddUnPackFunc, &CLuaUnpackInfoTable::ResetUnPackFunc,
            &CLuaUnpackInfoTable::GetUnPackInfo, &CLuaUnpackInfoTable::CalcUnapckArgCount>();
}

void LuaUnPackInfo::describe(Class<LuaUnPackInfo>& c) {
  c.name("Kvrn.Engine.RPC.LuaUnPackInfo");
  c.property<[](LuaUnPackInfo& info) { return info.m_szTableName; }>("m_szTableName");
  c.property<[](LuaUnPackInfo& info) { return info.m_szFuncName; }>("m_szFuncName");
  c.property<[](LuaUnPackInfo& info) { return info.m_szArgFormat; }>("m_szArgFormat");
  c.property<[](LuaUnPackInfo& info) { return info.m_luaFunc; }>("m_luaFunc");
  c.property<[](LuaUnPackInfo& info) { return info.m_nFuncId; }>("m_nFuncId");
  c.property<[](LuaUnPackInfo& info) { return info.m_nArgs; }>("m_nArgs");
  c.property<[](LuaUnPackInfo& info) { return info.m_nCount; }>("m_nCount");
}

}  // namespace kvrn
