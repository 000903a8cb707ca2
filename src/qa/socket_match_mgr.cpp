#include "qa/socket_match_mgr.h"

#include "core/helpers/utilities.h"
#include "core/singleton.h"
#include "engine/base/files.h"
#include "net/http/amazon_s3_manager.h"

namespace kvrn {

SocketMatchMgr::SocketMatchMgr() {
  if (auto& fix = constructorHotfix<SocketMatchMgr>) {
    fix(this);
    return;
  }
  Initialize();
}

SocketMatchMgr* SocketMatchMgr::instance() {
  if (auto& fix = hotfix<&SocketMatchMgr::instance>) return fix();
  return Singleton<SocketMatchMgr>::Instance();
}

void SocketMatchMgr::Initialize() {
  if (auto& fix = hotfix<&SocketMatchMgr::Initialize>) return fix(this);
  _cBuffer = CBufferMgr::Inst().CreateBuffer();
}

void SocketMatchMgr::CleanupBuffer() {
  if (auto& fix = hotfix<&SocketMatchMgr::CleanupBuffer>) return fix(this);
  _cBuffer->CleanUp();
  tickets_ = {_ticket};
}

void SocketMatchMgr::SetLogEnable(bool logEnable) {
  if (auto& fix = hotfix<&SocketMatchMgr::SetLogEnable>) return fix(this, logEnable);
  _logEnable = logEnable;
}

void SocketMatchMgr::SetTicketInfo(const std::string& id, const std::string& ticket,
                                   const std::string& account, const std::string& clientInfoStr) {
  if (auto& fix = hotfix<&SocketMatchMgr::SetTicketInfo>) {
    return fix(this, id, ticket, account, clientInfoStr);
  }
  _id = id;
  _ticket = ticket;
  _account = account;
  _clientInfoStr = clientInfoStr;
  tickets_.insert(ticket);
}

bool SocketMatchMgr::IsContentValid() {
  if (auto& fix = hotfix<&SocketMatchMgr::IsContentValid>) return fix(this);
  return !_id.empty() && !_ticket.empty() && !_account.empty() && !_clientInfoStr.empty() &&
         _cBuffer->DataLength() > 0;
}

// --- The copy ---

bool SocketMatchMgr::CanWriteBuffer(uint16_t funcid) {
  if (auto& fix = hotfix<&SocketMatchMgr::CanWriteBuffer>) return fix(this, funcid);
  return _logEnable && funcid == RequestEnterGas_ID;
}

void SocketMatchMgr::append(uint16_t funcid, ByteView value, int32_t length) {
  D::guarded([&] {
    if (CanWriteBuffer(funcid)) _cBuffer->Write(value, length);
  });
}

// The only one of that name that takes bytes.
static constexpr void (SocketMatchMgr::*writeBytes)(uint16_t, const Bytes&,
                                                    int32_t) = &SocketMatchMgr::WriteBuffer;
void SocketMatchMgr::WriteBuffer(uint16_t funcid, const Bytes& value, int32_t len) {
  if (auto& fix = hotfix<writeBytes>) {
    return fix(this, funcid, value, len);
  }
  append(funcid, value, len);
}

template <class Number>
requires std::is_arithmetic_v<Number>
void SocketMatchMgr::WriteBuffer(uint16_t funcid, Number value) {
  if (auto& fix = hotfix<&SocketMatchMgr::WriteBuffer<Number>>) return fix(this, funcid, value);
  append(funcid, {&value, sizeof value}, sizeof value);
}

// --- Uploads ---

static void blank(Bytes& bytes, const std::string& secret) {
  if (secret.empty()) return;
  const Bytes ticket(secret.begin(), secret.end());
  const std::boyer_moore_searcher search(ticket.begin(), ticket.end());
  for (auto at = bytes.begin(); at != bytes.end();) {
    const auto [begin, end] = search(at, bytes.end());
    std::fill(begin, end, 0);
    at = end;
  }
}

std::optional<Bytes> SocketMatchMgr::AssemblyUploadBytes() {
  if (auto& fix = hotfix<&SocketMatchMgr::AssemblyUploadBytes>) return fix(this);
  if (!IsContentValid()) return {};
  return AssemblyUploadBytesInternal();
}

Bytes SocketMatchMgr::AssemblyUploadBytesInternal() {
  if (auto& fix = hotfix<&SocketMatchMgr::AssemblyUploadBytesInternal>) return fix(this);
  Bytes calls = _cBuffer->unread().copy();
  for (auto& ticket : tickets_) blank(calls, ticket);

  const std::string noTicket;
  CBuffer upload(CBuffer::DEFAULT_BUFFER_SIZE, std::numeric_limits<int>::max());
  for (ByteView part : {ByteView(_id), ByteView(noTicket), ByteView(_account),
                        ByteView(_clientInfoStr), ByteView(calls)}) {
    const auto length = static_cast<int32_t>(part.size());
    upload.Write(length);
    upload.Write(part, length);
  }
  return upload.unread().copy();
}

void SocketMatchMgr::UploadByteToS3(const std::string& playerId, const OnUploaded& uploadResult) {
  if (auto& fix = hotfix<&SocketMatchMgr::UploadByteToS3>) {
    return fix(this, playerId, uploadResult);
  }
  D::guarded([&] {
    const std::optional<Bytes> bytes = AssemblyUploadBytes();
    if (!bytes || bytes->empty()) return;
    D::LogFormat("!!! UploadLoginInfo bytes length: {0}", bytes->size());
    const std::string key = playerId + "_" + Utilities::GetNewGUID() + ".bin";
    AmazonS3Manager::Instance()->PostLoginInfo(*bytes, key, uploadResult);
  });
}

void SocketMatchMgr::UploadLogsToS3(const std::string& tag, const std::string& playerId,
                                    const std::string& logString, const OnUploaded& uploadResult) {
  if (auto& fix = hotfix<&SocketMatchMgr::UploadLogsToS3>) {
    return fix(this, tag, playerId, logString, uploadResult);
  }
  try {
    if (logString.empty()) return;
    D::LogFormat("!!! UploadLogsToS3 bytes length: {0}", logString.size());
    const std::string key = tag + "_" + playerId + "_" + Utilities::GetNewGUID() + ".bin";
    AmazonS3Manager::Instance()->PostLoginInfo(ByteView(logString).copy(), key, tag, uploadResult);
  } catch (const std::exception& error) {
    D::Log(error.what());
  }
}

static std::string ReadStringFromBinLogFile(const std::string& filePath) {
  return readText(filePath);
}

void SocketMatchMgr::describe(Class<SocketMatchMgr>& c) {
  using Self = SocketMatchMgr;
  c.name("SocketMatchMgr").base<Object>();
  c.property<&Self::instance>("Instance");
  c.field<&Self::RequestEnterGas_ID>();
  c.methods<&Self::Initialize, &Self::CleanupBuffer, &Self::SetLogEnable, &Self::SetTicketInfo,
            &Self::IsContentValid, &Self::CanWriteBuffer>();
  c.method<writeBytes>("WriteBuffer");
  // A script's number fits them all: it finds the first one.
  c.method<&Self::WriteBuffer<int32_t>>("WriteBuffer");
  c.method<&Self::WriteBuffer<uint32_t>>("WriteBuffer");
  c.method<&Self::WriteBuffer<int16_t>>("WriteBuffer");
  c.method<&Self::WriteBuffer<uint16_t>>("WriteBuffer");
  c.method<&Self::WriteBuffer<int8_t>>("WriteBuffer");
  c.method<&Self::WriteBuffer<uint8_t>>("WriteBuffer");
  c.method<&Self::WriteBuffer<float>>("WriteBuffer");
  c.method<&Self::WriteBuffer<double>>("WriteBuffer");
  c.methods<&Self::AssemblyUploadBytes, &Self::AssemblyUploadBytesInternal, &Self::UploadByteToS3,
            &Self::UploadLogsToS3, &ReadStringFromBinLogFile>();
  c.state<&SocketMatchMgr::_logEnable, &SocketMatchMgr::_id, &SocketMatchMgr::_ticket,
          &SocketMatchMgr::_account, &SocketMatchMgr::_clientInfoStr>();
}

}  // namespace kvrn
