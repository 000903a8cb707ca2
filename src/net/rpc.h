// Calls from the scripts to the game servers.
#pragma once

#include "engine/base/bytes.h"
#include "engine/object/description.h"
#include "engine/script/script_env.h"

namespace kvrn {

using namespace engine;

class RPCConnection : public Object {
 public:
  static void describe(Class<RPCConnection>& c);

  // Without a stream, what is sent is dropped.
  virtual void SendData(const Bytes&) {}

  int64_t m_RpcTableSNO = 0;
};

class CRPC {
 public:
  // For the scripts: (call id, argument format, any object, table serial number) -> a function that
  // is called with (anything, connection, values...), packs the values and sends them.
  static void l_create_pack_cclosure(NativeCall& call);
  static void l_pack(NativeCall& call);
};

}  // namespace kvrn
