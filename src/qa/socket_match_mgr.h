// Keeps a copy of the login calls, for reports.
#pragma once

#include "net/buffer.h"

namespace kvrn {

class SocketMatchMgr {
 public:
  static SocketMatchMgr& Instance() {
    static SocketMatchMgr manager;
    return manager;
  }

  static constexpr uint16_t RequestEnterGas_ID = 104;

  void SetLogEnable(bool logEnable) { _logEnable = logEnable; }
  bool CanWriteBuffer(uint16_t funcid) const { return _logEnable && funcid == RequestEnterGas_ID; }
  // The bytes of a call as they go out. What has no room is left out.
  void WriteBuffer(uint16_t funcid, ByteView frame) {
    if (CanWriteBuffer(funcid)) _cBuffer->Write(frame, int(frame.size()));
  }

  const BufferPtr _cBuffer = CBufferMgr::Inst().CreateBuffer();

 private:
  bool _logEnable = false;
};

}  // namespace kvrn
