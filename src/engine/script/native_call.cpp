#include "engine/script/native_call.h"

#include "engine/script/class_binding.h"
#include "engine/script/conversion.h"

namespace engine {

std::string_view nameOf(ScriptKind kind) {
  static constexpr std::string_view names[] = {
      "LUA_TNONE",   "LUA_TNIL",   "LUA_TBOOLEAN",  "LUA_TLIGHTUSERDATA", "LUA_TNUMBER",
      "LUA_TSTRING", "LUA_TTABLE", "LUA_TFUNCTION", "LUA_TUSERDATA",      "LUA_TTHREAD"};
  return names[static_cast<int>(kind) + 1];
}

template <class Read>
auto NativeCall::checked(int i, const Read& read) const {
  try {
    return read();
  } catch (const WrongValue& error) {
    refuse(i, error.what());
  }
}

ScriptKind NativeCall::kind(int i) const {
  return i < count_ ? static_cast<ScriptKind>(lua_type(L, at(i))) : ScriptKind::None;
}

bool NativeCall::isNone(int i) {
  if (i >= count_ || lua_isnoneornil(L, at(i))) return true;
  auto* box = script::boxAt<script::ObjectBox>(L, at(i));
  return box && !box->object;
}

bool NativeCall::boolean(int i) { return i < count_ && lua_toboolean(L, at(i)); }

int64_t NativeCall::integer(int i) {
  if (i >= count_) return 0;
  int fits;
  lua_Integer integer = lua_tointegerx(L, at(i), &fits);
  if (fits) [[likely]]
    return integer;
  return checked(i, [&] { return script::readInteger(L, at(i)); });
}

double NativeCall::number(int i) {
  if (i >= count_) return 0;
  int fits;
  lua_Number number = lua_tonumberx(L, at(i), &fits);
  if (fits) [[likely]]
    return number;
  return checked(i, [&] { return script::readNumber(L, at(i)); });
}

std::string_view NativeCall::text(int i) {
  if (i >= count_) return {};
  return checked(i, [&] { return script::readText(L, at(i)); });
}

Object* NativeCall::object(int i, const ClassInfo& kind) {
  if (i >= count_) return nullptr;
  return checked(i, [&] { return script::readObject(L, at(i), kind); });
}

void NativeCall::read(int i, const TypeInfo& type, void* place) {
  if (i >= count_) return script::clear(type, place);
  checked(i, [&] { script::read(L, at(i), type, place); });
}

int64_t NativeCall::neededInteger(int i) {
  neededNumber(i);
  return integer(i);
}

double NativeCall::neededNumber(int i) {
  if (isNone(i)) refuse(i, "number expected, got " + script::kindText(L, at(i)));
  return number(i);
}

NativeCall NativeCall::upvalue(int i) const { return {L, lua_upvalueindex(i + 2), 1}; }

void NativeCall::putNone() {
  lua_pushnil(L);
  ++put_;
}
void NativeCall::put(bool value) {
  lua_pushboolean(L, value);
  ++put_;
}
void NativeCall::put(int64_t value) {
  lua_pushinteger(L, value);
  ++put_;
}
void NativeCall::put(double value) {
  script::pushNumber(L, value);
  ++put_;
}
void NativeCall::put(std::string_view value) {
  lua_pushlstring(L, value.data(), value.size());
  ++put_;
}
void NativeCall::put(Object* object) {
  script::pushObject(L, object);
  ++put_;
}
void NativeCall::write(const TypeInfo& type, const void* place) {
  script::push(L, type, place);
  ++put_;
}

void NativeCall::refuse(int i, const std::string& reason) const {
  if (areResults_) {
    throw WrongValue("result " + std::to_string(i + 1) + " of the script function: " + reason);
  }
  if (!property.empty()) throw NativeError("field '" + std::string(property) + "': " + reason);
  // The interpreter knows by what name the script called.
  lua_Debug info;
  bool named = lua_getstack(L, 0, &info) && lua_getinfo(L, "n", &info) && info.name;
  const bool isColon =
      named && info.namewhat == std::string_view("method") && script::classAt(L, 1);
  throw NativeError("bad argument #" + std::to_string(i + 1) + " to '" + (named ? info.name : "?") +
                    "' (" + reason + (isColon ? "; a colon in place of a dot?" : "") + ")");
}

}  // namespace engine
