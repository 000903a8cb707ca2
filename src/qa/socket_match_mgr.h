// Keeps a copy of the login calls, for reports of logins that fail.
#pragma once

#include <set>

#include "engine/object/description.h"
#include "net/buffer.h"

namespace kvrn {

// Scripts switch it on, tell what they log in with, and send it. Off, it costs each call one test.
class SocketMatchMgr final : public Object {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<SocketMatchMgr>& c);
  SocketMatchMgr();

  static SocketMatchMgr& Instance() { return *instance(); }

  static constexpr uint16_t RequestEnterGas_ID = 104;  // the call that is kept

  void Initialize();
  void CleanupBuffer();
  void SetLogEnable(bool logEnable);
  void SetTicketInfo(const std::string& id, const std::string& ticket, const std::string& account,
                     const std::string& clientInfoStr);
  // All four texts are there, and a call.
  bool IsContentValid();

  bool CanWriteBuffer(uint16_t funcid);
  // What has no room is left out. Calls come whole, so that they can be read.
  void WriteBuffer(uint16_t funcid, const Bytes& value, int32_t len);
  template <class Number>
  requires std::is_arithmetic_v<Number>
  void WriteBuffer(uint16_t funcid, Number value);

  // What is uploaded: each text, and the calls, with its length in 4 bytes in front. Of the login
  // ticket there is nothing, and in the calls zeros stand in its place.
  std::optional<Bytes> AssemblyUploadBytes();  // none while the content isn't valid
  Bytes AssemblyUploadBytesInternal();

  using OnUploaded = Callback<void(bool success, const std::string& key)>;
  // Without anything to send they do nothing, and call nobody.
  void UploadByteToS3(const std::string& playerId, const OnUploaded& uploadResult);
  void UploadLogsToS3(const std::string& tag, const std::string& playerId,
                      const std::string& logString, const OnUploaded& uploadResult);

  BufferPtr _cBuffer = std::make_unique<CBuffer>(0);  // never none, whatever scripts replace

 private:
  static SocketMatchMgr* instance();
  void append(uint16_t funcid, ByteView value, int32_t length);

  bool _logEnable = false;
  std::string _id, _ticket, _account, _clientInfoStr;
  std::set<std::string> tickets_;  // of all calls in the buffer
};

}  // namespace kvrn
