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
      accepted = {ScriptKind::String, ScriptKind::Nil};
      break;
    case TypeKind::Bool:
      accepted = {ScriptKind::Boolean};
      break;
    case TypeKind::Int8:
    case TypeKind::Uint8:
    case TypeKind::Int16:
    case TypeKind::Uint16:
    case TypeKind::Int32:
    case TypeKind::Uint32:
    case TypeKind::Float:
    case TypeKind::Double:
      accepted = {ScriptKind::Number};
      break;
    case TypeKind::Int64:
    case TypeKind::Uint64:
      accepted = {ScriptKind::Userdata, ScriptKind::Number};
      break;
    default:
      throw WrongValue("ValidType not supported: " +
                       (type.described ? std::string(type.described().name()) : "Object"));
  }
  std::string names;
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
