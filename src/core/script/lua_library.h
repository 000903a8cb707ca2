// What the client adds to the interpreter's library.
#pragma once

#include "engine/base/bytes.h"
#include "engine/object/description.h"
#include "engine/script/script_env.h"

namespace kvrn {

using namespace engine;

// Turns the first `length` bytes of a stored script or protected file into their plain form, and
// back. Needs no interpreter.
void tolua_ddfile(Bytes& bytes, size_t length);

// The bytes of a text argument, valid during the call; none for nil.
std::optional<std::string_view> tolua_tolstring(NativeCall& call, int i);
// The bytes of a text or of a SerializedObject; empty for anything else.
std::string_view Serializable_GetStrByStringOrUData(NativeCall& call, int i);

// Register the library's own functions; answer 0.
int RegisterWrapDLLFun(ScriptEnv& env);
int PropertySerializer_Register(ScriptEnv& env);
int Serializable_Register(ScriptEnv& env);

// Bytes in the hands of the scripts that pass for an object.
class SerializedObject : public Object {
 public:
  static void describe(Class<SerializedObject>& c);

  Bytes data;
};

}  // namespace kvrn
