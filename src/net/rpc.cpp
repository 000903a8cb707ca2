#include "net/rpc.h"

#include "core/logger.h"
#include "core/script/lua_library.h"

namespace kvrn {

namespace {

template <class T>
void append(Bytes& bytes, T value) {  // least significant byte first, as our processors have it
  auto* first = reinterpret_cast<const uint8_t*>(&value);
  bytes.insert(bytes.end(), first, first + sizeof(T));
}

template <class Length>
void appendText(Bytes& bytes, std::string_view text) {
  append(bytes, static_cast<Length>(text.size()));
  bytes.insert(bytes.end(), text.begin(), text.end());
}

void appendArgument(Bytes& bytes, char letter, NativeCall& call, int i) {
  auto text = [&] { return tolua_tolstring(call, i).value_or(""); };
  switch (letter) {
    case 'A':
      return appendText<int32_t>(bytes, text());
    case 'S':
      return appendText<uint16_t>(bytes, text());
    case 'U':
      return appendText<uint16_t>(bytes, Serializable_GetStrByStringOrUData(call, i));
    case 's':
      return appendText<uint8_t>(bytes, text());
    case 'C':
      return append(bytes, static_cast<uint8_t>(call.neededInteger(i)));
    case 'c':  // one byte when received, two when sent
    case 'H':
    case 'h':
      return append(bytes, static_cast<uint16_t>(call.neededInteger(i)));
    case 'I':
    case 'i':
      return append(bytes, static_cast<uint32_t>(call.neededInteger(i)));
    case 'f':
      return append(bytes, static_cast<float>(call.neededNumber(i)));
    case 'd':
      return append(bytes, call.neededNumber(i));
    case 'b':
      return append(bytes, static_cast<uint8_t>(call.boolean(i)));
  }
  throw NativeError("bad argment");
}

}  // namespace

void CRPC::l_create_pack_cclosure(NativeCall& call) {
  Value handler = signature::read<Value>(call, 2);
  if (!handler.object()) throw NativeError("need a EventPipeHandler as 3rd argument\n");
  ScriptFunction pack = ScriptEnv::closure(
      &l_pack, {call.neededInteger(0), call.text(1), std::move(handler), call.neededInteger(3)});
  signature::put(call, pack);
}

void CRPC::l_pack(NativeCall& call) {
  Bytes frame;
  append(frame, static_cast<uint16_t>(call.upvalue(0).integer(0)));
  append(frame, uint32_t{0});
  NativeCall format = call.upvalue(1);
  int next = 2;
  for (char letter : format.text(0)) {
    if (letter != ' ' && letter != ',') appendArgument(frame, letter, call, next++);
  }

  if (call.kind(1) != ScriptKind::Userdata) return;
  auto* connection = static_cast<RPCConnection*>(call.object(1, classOf<RPCConnection>()));
  if (!connection) return D::LogError("* cant get the con from lua stack");
  int64_t serial = call.upvalue(3).integer(0);
  if (connection->m_RpcTableSNO == 0 || serial == 0 || serial == connection->m_RpcTableSNO) {
    connection->SendData(frame);
  }
}

void RPCConnection::describe(Class<RPCConnection>& c) {
  c.name("Kvrn.Engine.RPC.RPCConnection");
  c.field<&RPCConnection::m_RpcTableSNO>();
}

}  // namespace kvrn
