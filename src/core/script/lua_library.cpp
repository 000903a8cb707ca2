#include "core/script/lua_library.h"

namespace kvrn {

void tolua_ddfile(Bytes& bytes, size_t length) {
  // Not a secret: it keeps the files from being read by chance.
  static constexpr uint8_t key[8] = {0x5A, 0xC3, 0x17, 0x8E, 0x2B, 0xF4, 0x69, 0xD0};
  for (size_t i = 0; i < std::min(length, bytes.size()); ++i) bytes[i] ^= key[i % 8];
}

std::optional<std::string_view> tolua_tolstring(NativeCall& call, int i) {
  if (call.isNone(i)) return {};
  return call.text(i);
}

std::string_view Serializable_GetStrByStringOrUData(NativeCall& call, int i) {
  if (call.kind(i) == ScriptKind::String) return call.text(i);
  auto* object = cast<SerializedObject>(signature::read<Value>(call, i).object());
  return object ? ByteView(object->data).text() : std::string_view();
}

// The library's functions are those that described classes bring along.
int RegisterWrapDLLFun(ScriptEnv&) { return 0; }
int PropertySerializer_Register(ScriptEnv&) { return 0; }
int Serializable_Register(ScriptEnv&) { return 0; }

void SerializedObject::describe(Class<SerializedObject>& c) {
  c.name("SerializedObject");
  c.field<&SerializedObject::data>();
}

}  // namespace kvrn
