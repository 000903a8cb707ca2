/*
 * Turns script calls into frames for the game server, and received bytes back into values, both
 * led by a format with one letter for each argument. l_create_pack_cclosure binds an id, a format,
 * a handler and a serial to a script function, and each call of that function runs l_pack, which
 * fills a new buffer and may send it. l_unpack walks a format over a buffer by position and leaves
 * the buffer as it is. The letters of a format have to agree with what the other end writes or
 * expects, as the bytes carry no types.
 */
#include "net/rpc.h"

#include "core/logger.h"
#include "core/script/lua_library.h"
#include "qa/socket_match_mgr.h"

namespace kvrn {

namespace {

bool isSeparator(char letter) { return letter == ' ' || letter == ','; }

// --- Packing ---
// A call that is cut short would spoil all that follow it.

template <class T>
void append(CBuffer& frame, T value) {
  // Errors in packing leave l_pack before it reaches SendData, so nothing of a failed frame goes
  // out.
  if (!frame.Write(value)) throw NativeError("the call is too long");
}

template <class Length>
void appendText(CBuffer& frame, std::string_view text) {
  // Checked before the cast below, which would cut the length: with uint8_t, 255 bytes pass, but
  // 256 would be written as length 0 with the text still following.
  if (text.size() > size_t(std::numeric_limits<Length>::max())) {
    throw NativeError("a text of " + std::to_string(text.size()) + " bytes is too long");
  }
  append(frame, static_cast<Length>(text.size()));
  if (!text.empty() && !frame.Write(text, int(text.size()))) {
    throw NativeError("the call is too long");
  }
}

void appendArgument(CBuffer& frame, char letter, NativeCall& call, int i) {
  // What can't be had as text is packed as an empty one, without an error.
  auto text = [&] { return tolua_tolstring(call, i).value_or(""); };
  switch (letter) {
    case 'A':
      return appendText<int32_t>(frame, text());
    case 'S':
      return appendText<uint16_t>(frame, text());
    case 'U':
      return appendText<uint16_t>(frame, Serializable_GetStrByStringOrUData(call, i));
    case 's':
      return appendText<uint8_t>(frame, text());
    case 'C':
      // The cast keeps the low bits without complaint: 300 goes out as 44.
      return append(frame, static_cast<uint8_t>(call.neededInteger(i)));
    case 'c':  // one byte when received, two when sent
    case 'H':
    case 'h':
      // Signed and unsigned share this, since the bits are the same: -1 is written as 65535 and
      // read back as -1 by 'h'.
      return append(frame, static_cast<uint16_t>(call.neededInteger(i)));
    case 'I':
    case 'i':
      return append(frame, static_cast<uint32_t>(call.neededInteger(i)));
    case 'f':
      return append(frame, static_cast<float>(call.neededNumber(i)));
    case 'd':
      return append(frame, call.neededNumber(i));
    case 'b':
      return append(frame, call.boolean(i));
  }
  throw NativeError("bad argment");
}

// --- Unpacking ---

// As a value of type As. False when bytes are missing.
template <class T, class As = T>
bool take(const CBuffer& buffer, int& start, std::vector<Value>& values) {
  T value;
  if (!buffer.TryGet(value, start)) return false;
  values.emplace_back(static_cast<As>(value));
  return true;
}

using TakeText = bool (CBuffer::*)(std::string&, int&) const;

bool takeText(const CBuffer& buffer, TakeText method, int& start, std::vector<Value>& values) {
  std::string text;
  if (!(buffer.*method)(text, start)) return false;
  values.emplace_back(std::move(text));
  return true;
}

bool takeValue(const CBuffer& buffer, char letter, int& start, std::vector<Value>& values) {
  switch (letter) {
    case 'A':
      return takeText(buffer, &CBuffer::TryGetAString, start, values);
    case 'S':
    case 'U':
      return takeText(buffer, &CBuffer::TryGetWString, start, values);
    case 's':
      return takeText(buffer, &CBuffer::TryGet, start, values);
    case 'C':
      return take<uint8_t, int32_t>(buffer, start, values);
    case 'c':
      return take<int8_t, int32_t>(buffer, start, values);
    case 'H':
      return take<uint16_t, int32_t>(buffer, start, values);
    case 'h':
      return take<int16_t, int32_t>(buffer, start, values);
    case 'I':
      // Stays unsigned, unlike the shorter types above: 4294967295 would not fit into an int32_t.
      return take<uint32_t>(buffer, start, values);
    case 'i':
      return take<int32_t>(buffer, start, values);
    case 'f':
      return take<float>(buffer, start, values);
    case 'd':
      return take<double>(buffer, start, values);
    case 'b':
      return take<bool>(buffer, start, values);
  }
  // An unknown letter is an error in the format and throws, while missing bytes only give false.
  // The values taken before it are still in the list then.
  throw RPCException("CRPC.l_unpack:bad argment");
}

}  // namespace

void CRPC::l_create_pack_cclosure(NativeCall& call) {
  Value handler = signature::read<Value>(call, 2);
  if (!handler.object()) throw NativeError("need a EventPipeHandler as 3rd argument\n");
  // l_pack reads these by position: 0 is the id, 1 the format, 3 the serial. Their order must stay
  // in step with it.
  ScriptFunction pack = ScriptEnv::closure(
      &l_pack, {call.neededInteger(0), call.text(1), std::move(handler), call.neededInteger(3)});
  signature::put(call, pack);
}

void CRPC::l_pack(NativeCall& call) {
  BufferPtr frame = CBufferMgr::Inst().CreateBuffer();
  const auto id = static_cast<uint16_t>(call.upvalue(0).integer(0));
  append(*frame, id);
  // Follows the two bytes of the id, so six bytes stand before the first argument.
  append(*frame, uint32_t{0});
  NativeCall format = call.upvalue(1);
  // Argument 1 is the connection, so the packed ones begin at 2. Separators use up none: with "I,
  // s", argument 2 is packed as 'I' and 3 as 's'.
  int next = 2;
  for (char letter : format.text(0)) {
    if (!isSeparator(letter)) appendArgument(*frame, letter, call, next++);
  }
  // Comes before the connection is looked at, so SocketMatchMgr also gets frames that are not sent
  // afterwards.
  SocketMatchMgr::Instance().WriteBuffer(id, frame->Data(), frame->DataLength());

  if (call.kind(1) != ScriptKind::Userdata) return;
  auto* connection = static_cast<RPCConnection*>(call.object(1, classOf<RPCConnection>()));
  if (!connection) return D::LogError("* cant get the con from lua stack");
  int64_t serial = call.upvalue(3).integer(0);
  // A 0 on either side fits everything. Otherwise the two must be equal: with 5 on the connection,
  // a function bound to 5 or 0 sends, and one bound to 4 drops the frame without an error.
  if (connection->m_RpcTableSNO == 0 || serial == 0 || serial == connection->m_RpcTableSNO) {
    connection->SendData(std::move(frame));
  }
}

int32_t CRPC::l_unpack(const CBuffer& buffer, int beginindex, int64_t& nReadLen,
                       const std::string& lpszArgFormat, LuaRPC& rpc) {
  rpc.datas.clear();
  rpc.datas.reserve(lpszArgFormat.size());
  int start = beginindex;
  for (char letter : lpszArgFormat) {
    if (isSeparator(letter) || takeValue(buffer, letter, start, rpc.datas)) continue;
    // Too few bytes: the values taken so far are thrown away, so that nobody sees half a call. The
    // caller can try again from the same beginindex.
    rpc.datas.clear();
    rpc.len = 0;
    nReadLen = 0;
    return -1;
  }
  // Counted from the start of the buffer, whereas nReadLen covers the arguments alone. With
  // beginindex 6 and the format "HC", start ends at 9: len is 9, nReadLen is 3 and the result is
  // 2.
  rpc.len = start;
  nReadLen = start - beginindex;
  return int32_t(rpc.datas.size());
}

}  // namespace kvrn
