/*
 * Checks script values against what native code expects of them. A missing object is only logged,
 * while a value of the wrong kind throws WrongValue.
 */
#include "core/script/lua_host_type_validate.h"

#include "core/logger.h"
#include "core/script/lua_host_manager.h"

namespace kvrn {

void LuaHostTypeValidate::CheckGameObject(Object* object) {
  if (object) return;
  D::LogError("GameObject in LuaHostTypeValidate.CheckGameObject is null, please check trace , " +
              LuaHostManager::PrintLuaStack(false));
}

void LuaHostTypeValidate::valid(const TypeInfo& type, ScriptKind actualType) {
  std::vector<ScriptKind> accepted;
  switch (type.kind) {
    case TypeKind::Text:
    case TypeKind::Bytes:
      // Nil passes for text and bytes, unlike for booleans and numbers.
      accepted = {ScriptKind::String, ScriptKind::Nil};
      break;
    case TypeKind::Bool:
      accepted = {ScriptKind::Boolean};
      break;
    case TypeKind::Float:
    case TypeKind::Double:
      accepted = {ScriptKind::Number};
      break;
    case TypeKind::Integer:
      accepted = {ScriptKind::Number};
      // A 64-bit integer may also arrive as userdata. That goes to the front, so the message names
      // it before the number.
      if (type.size == sizeof(int64_t)) accepted.insert(accepted.begin(), ScriptKind::Userdata);
      break;
    default:
      throw WrongValue("ValidType not supported: " +
                       (type.described ? std::string(type.described().name()) : "Object"));
  }
  std::string names;
  // The message is gathered during the search. It is complete only when no kind has matched, which
  // is the one case that uses it.
  for (ScriptKind kind : accepted) {
    if (kind == actualType) return;
    names.append(names.empty() ? "" : "|").append(nameOf(kind));
  }
  throw WrongValue("expect: " + names + " but got: " + std::string(nameOf(actualType)));
}

void LuaHostTypeValidate::describe(Class<LuaHostTypeValidate>& c) {
  c.name("LuaHostTypeValidate");
  c.method<&LuaHostTypeValidate::CheckGameObject>();
}

}  // namespace kvrn
