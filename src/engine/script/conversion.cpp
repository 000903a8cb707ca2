#include "engine/script/conversion.h"

#include "engine/script/class_binding.h"
#include "engine/script/script_routine.h"

namespace engine::script {

const char Box::ours = 0;

std::string kindText(lua_State* L, int index) {
  if (auto* box = boxAt<ObjectBox>(L, index)) {
    return box->object ? std::string(box->object->classInfo().name()) : "a destroyed object";
  }
  if (auto* box = boxAt<StructBox>(L, index)) {
    return std::string(box->type.described().name());
  }
  const TypeInfo* type;
  if (containerAt(L, index, type)) return "list or map";
  return lua_type(L, index) == LUA_TNONE ? "nothing" : luaL_typename(L, index);
}

namespace {

[[noreturn]] void refuse(lua_State* L, int index, std::string_view wanted) {
  throw WrongValue(std::string(wanted) + " expected, got " + kindText(L, index));
}

}  // namespace

// --- To the scripts ---

bool updateKind(lua_State* L, int index, ObjectBox& box) {
  const ClassInfo& kind = box.object->classInfo();
  if (box.kind == &kind) return false;
  box.kind = &kind;
  index = lua_absindex(L, index);
  pushMetatable(L, kind);
  lua_setmetatable(L, index);
  return true;
}

void pushObject(lua_State* L, Object* object) {
  if (!object || object->destroyed() || interpreterOf(L).ending) return lua_pushnil(L);
  lua_rawgeti(L, LUA_REGISTRYINDEX, interpreterOf(L).objects);
  auto id = static_cast<lua_Integer>(object->id());
  if (lua_rawgeti(L, -1, id) == LUA_TNIL) {
    lua_pop(L, 1);
    pushMetatable(L, object->classInfo());
    new (lua_newuserdatauv(L, sizeof(ObjectBox), 0)) ObjectBox(object);
    lua_insert(L, -2);
    lua_setmetatable(L, -2);
    lua_pushvalue(L, -1);
    lua_rawseti(L, -3, id);
  } else {
    updateKind(L, -1, *boxAt<ObjectBox>(L, -1));
  }
  lua_remove(L, -2);
}

namespace {

void pushStruct(lua_State* L, const TypeInfo& type, const void* place) {
  if (interpreterOf(L).ending) return lua_pushnil(L);
  pushMetatable(L, type.described());
  if (type.isPlain) {
    constexpr size_t head = (sizeof(StructBox) + 15) / 16 * 16;
    auto* space = static_cast<std::byte*>(lua_newuserdatauv(L, head + type.size, 0));
    std::memcpy(space + head, place, type.size);
    new (space) StructBox(type, space + head);
  } else {
    auto own = std::make_shared<AnyPlace>(type);
    type.assign(own->get(), place);
    auto* box = new (lua_newuserdatauv(L, sizeof(StructBox), 0)) StructBox(type, own->get());
    box->own = std::move(own);
  }
  lua_insert(L, -2);
  lua_setmetatable(L, -2);
}

int callCallable(lua_State* L) {
  return guardedCall(L, [L] {
    NativeCall call(L, 1, lua_gettop(L));
    boxAt<CallableBox>(L, lua_upvalueindex(1))->callable->invoke(call);
    return call.putCount();
  });
}

// The C++ function behind a closure made by pushCallable.
std::shared_ptr<Callable> callableAt(lua_State* L, int index) {
  if (lua_tocfunction(L, index) != callCallable) return nullptr;
  lua_getupvalue(L, index, 1);
  auto callable = boxAt<CallableBox>(L, -1)->callable;
  lua_pop(L, 1);
  return callable;
}

}  // namespace

void pushCallable(lua_State* L, const std::shared_ptr<Callable>& callable) {
  if (!callable || interpreterOf(L).ending) return lua_pushnil(L);
  if (ScriptValue* script = callable->script()) {
    auto* held = static_cast<HeldValue*>(script);
    if (held->owner() == &interpreterOf(L)) return held->push(L);
    return lua_pushnil(L);
  }
  lua_rawgeti(L, LUA_REGISTRYINDEX, interpreterOf(L).callables);
  if (lua_rawgetp(L, -1, callable.get()) == LUA_TNIL) {
    lua_pop(L, 1);
    new (lua_newuserdatauv(L, sizeof(CallableBox), 0)) CallableBox(callable);
    if (luaL_newmetatable(L, "engine.callable")) {
      lua_pushcfunction(L, freeBox<CallableBox>);
      lua_setfield(L, -2, "__gc");
    }
    lua_setmetatable(L, -2);
    lua_pushcclosure(L, callCallable, 1);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, -3, callable.get());
  }
  lua_remove(L, -2);
}

void pushAny(lua_State* L, const Value& value) {
  switch (value.kind()) {
    case ValueKind::None:
      return lua_pushnil(L);
    case ValueKind::Bool:
      return lua_pushboolean(L, value.boolean());
    case ValueKind::Int32:
    case ValueKind::Uint32:
    case ValueKind::Int64:
    case ValueKind::Uint64:
      return lua_pushinteger(L, value.integer());
    case ValueKind::Float:
    case ValueKind::Double:
      return pushNumber(L, value.number());
    case ValueKind::Text:
      return push(L, typeOf<std::string>(), value.as<std::string>());
    case ValueKind::Bytes:
      return push(L, typeOf<Bytes>(), value.as<Bytes>());
    case ValueKind::Vec2:
      return push(L, typeOf<Vec2>(), value.as<Vec2>());
    case ValueKind::Vec3:
      return push(L, typeOf<Vec3>(), value.as<Vec3>());
    case ValueKind::Vec4:
      return push(L, typeOf<Vec4>(), value.as<Vec4>());
    case ValueKind::Quat:
      return push(L, typeOf<Quat>(), value.as<Quat>());
    case ValueKind::Color:
      return push(L, typeOf<Color>(), value.as<Color>());
    case ValueKind::DateTime:
      return push(L, typeOf<DateTime>(), value.as<DateTime>());
    case ValueKind::Object:
      return pushObject(L, value.object());
    case ValueKind::Callable:
      return pushCallable(L, value.callable());
    case ValueKind::List:
      return push(L, typeOf<Value::List>(), value.as<Value::List>());
    case ValueKind::Dict:
      return push(L, typeOf<Dict>(), value.as<Dict>());
    case ValueKind::Struct: {
      auto* held = value.as<StructValue>();
      return push(L, *held->type, held->value.get());
    }
  }
}

void push(lua_State* L, const TypeInfo& type, const void* place) {
  auto as = [&]<class T>() -> const T& { return *static_cast<const T*>(place); };
  switch (type.kind) {
    case TypeKind::Void:
      return lua_pushnil(L);
    case TypeKind::Bool:
      return lua_pushboolean(L, as.operator()<bool>());
    case TypeKind::Integer:
    case TypeKind::Enum:
      return lua_pushinteger(L, wholeNumber(type, place));
    case TypeKind::Float:
      return pushNumber(L, as.operator()<float>());
    case TypeKind::Double:
      return pushNumber(L, as.operator()<double>());
    case TypeKind::Text: {
      auto& text = as.operator()<std::string>();
      lua_pushlstring(L, text.data(), text.size());
      return;
    }
    case TypeKind::Bytes: {
      auto& bytes = as.operator()<Bytes>();
      lua_pushlstring(L, reinterpret_cast<const char*>(bytes.data()), bytes.size());
      return;
    }
    case TypeKind::Value:
      return pushAny(L, as.operator()<Value>());
    case TypeKind::Object:
      return pushObject(L, type.object().get(place));
    case TypeKind::Function:
      return pushCallable(L, type.function().get(place));
    case TypeKind::Class: {
      auto* kind = as.operator()<const ClassInfo*>();
      return kind ? pushClass(L, *kind) : lua_pushnil(L);
    }
    case TypeKind::Optional: {
      void* held = type.optional().get(const_cast<void*>(place));
      return held ? push(L, *type.element, held) : lua_pushnil(L);
    }
    case TypeKind::List:
    case TypeKind::Map:
    case TypeKind::Dict:
      return pushContainer(L, type, place);
    case TypeKind::Struct:
      return pushStruct(L, type, place);
  }
}

// --- From the scripts ---

int64_t readInteger(lua_State* L, int index) {
  int fits;
  lua_Integer integer = lua_tointegerx(L, index, &fits);
  if (fits) return integer;
  double number = readNumber(L, index);
  if (std::isnan(number)) return 0;
  // Unsigned 64-bit numbers keep their bits.
  if (number >= 9223372036854775808.0 && number < 18446744073709551616.0) {
    return static_cast<int64_t>(static_cast<uint64_t>(number));
  }
  return Value(number).integer();
}

double readNumber(lua_State* L, int index) {
  int fits;
  lua_Number number = lua_tonumberx(L, index, &fits);
  if (fits) return number;
  if (lua_isnoneornil(L, index)) return 0;
  refuse(L, index, "number");
}

std::string_view readText(lua_State* L, int index) {
  size_t length;
  if (const char* text = lua_tolstring(L, index, &length)) [[likely]]
    return {text, length};
  if (lua_isnoneornil(L, index)) return {};
  refuse(L, index, "string");
}

Object* readObject(lua_State* L, int index, const ClassInfo& kind) {
  if (auto* box = boxAt<ObjectBox>(L, index)) [[likely]] {
    Object* object = box->object;
    if (!object || object->isA(kind)) return object;
  } else if (lua_isnoneornil(L, index)) {
    return nullptr;
  }
  refuse(L, index, kind.name());
}

std::shared_ptr<Callable> readFunction(lua_State* L, int index) {
  if (lua_isnoneornil(L, index)) return nullptr;
  if (auto callable = callableAt(L, index)) return callable;
  if (!lua_isfunction(L, index)) refuse(L, index, "function");
  return hold(L, index);
}

Value readAny(lua_State* L, int index) {
  switch (lua_type(L, index)) {
    case LUA_TNONE:
    case LUA_TNIL:
    case LUA_TLIGHTUSERDATA:
      return {};
    case LUA_TBOOLEAN:
      return lua_toboolean(L, index) != 0;
    case LUA_TNUMBER:
      if (lua_isinteger(L, index)) return static_cast<int64_t>(lua_tointeger(L, index));
      return lua_tonumber(L, index);
    case LUA_TSTRING:
      return readText(L, index);
    case LUA_TUSERDATA: {
      if (auto* box = boxAt<ObjectBox>(L, index)) return box->object;
      if (auto* box = boxAt<StructBox>(L, index)) return toValue(box->type, box->value);
      const TypeInfo* type;
      if (void* place = containerAt(L, index, type)) return toValue(*type, place);
      break;
    }
    case LUA_TFUNCTION:
      if (auto callable = callableAt(L, index)) return callable;
      break;
  }
  return std::shared_ptr<Callable>(hold(L, index));
}

namespace {

template <class T>
void store(void* place, T value) {
  *static_cast<T*>(place) = std::move(value);
}

void readList(lua_State* L, int index, const TypeInfo& type, void* place) {
  auto& ops = type.list();
  ops.clear(place);
  lua_Integer length = static_cast<lua_Integer>(lua_rawlen(L, index));
  for (lua_Integer i = 1; i <= length; ++i) {
    lua_rawgeti(L, index, i);
    read(L, -1, *type.element, ops.insert(place, ops.size(place)));
    lua_pop(L, 1);
  }
}

// Maps with text keys take the entries that have one.
void readMap(lua_State* L, int index, const TypeInfo& type, void* place) {
  auto& ops = type.map();
  ops.clear(place);
  AnyPlace key(*type.key);
  bool textKeys = type.key->kind == TypeKind::Text;
  lua_pushnil(L);
  while (lua_next(L, index)) {
    if (!textKeys || lua_type(L, -2) == LUA_TSTRING) {
      lua_pushvalue(L, -2);  // reading may turn a number into a text
      read(L, -1, *type.key, key.get());
      lua_pop(L, 1);
      read(L, -1, *type.element, ops.insert(place, key.get()));
    }
    lua_pop(L, 1);
  }
}

void readContainer(lua_State* L, int index, const TypeInfo& type, void* place) {
  index = lua_absindex(L, index);
  const TypeInfo* theirs;
  if (void* source = containerAt(L, index, theirs)) {
    if (theirs == &type) return type.assign(place, source);
    return fromValue(type, place, toValue(*theirs, source));
  }
  if (!lua_istable(L, index)) refuse(L, index, type.kind == TypeKind::List ? "list" : "map");
  if (!lua_checkstack(L, LUA_MINSTACK)) throw WrongValue("too many nested tables");
  if (type.kind == TypeKind::List)
    readList(L, index, type, place);
  else
    readMap(L, index, type, place);
}

void readHeld(lua_State* L, int index, const TypeInfo& type, void* place) {
  auto& ops = type.function();
  if (auto callable = callableAt(L, index)) {
    // One with other parameters is called the way a script would.
    try {
      return ops.set(place, callable);
    } catch (const WrongValue&) {
    }
  }
  if (lua_type(L, index) != (ops.takesTable ? LUA_TTABLE : LUA_TFUNCTION)) {
    refuse(L, index, ops.takesTable ? "table" : "function");
  }
  ops.set(place, hold(L, index));
}

}  // namespace

void clear(const TypeInfo& type, void* place) {
  if (type.kind == TypeKind::Void) return;
  AnyPlace neutral(type);
  type.assign(place, neutral.get());
}

void read(lua_State* L, int index, const TypeInfo& type, void* place) {
  if (lua_isnoneornil(L, index)) return clear(type, place);
  switch (type.kind) {
    case TypeKind::Void:
      return;
    case TypeKind::Bool:
      return store<bool>(place, lua_toboolean(L, index));
    case TypeKind::Integer:
    case TypeKind::Enum:
      return setWholeNumber(type, place, readInteger(L, index));
    case TypeKind::Float:
      return store(place, static_cast<float>(readNumber(L, index)));
    case TypeKind::Double:
      return store(place, readNumber(L, index));
    case TypeKind::Text:
      return store(place, std::string(readText(L, index)));
    case TypeKind::Bytes:
      return store(place, ByteView(readText(L, index)).copy());
    case TypeKind::Value:
      return store(place, readAny(L, index));
    case TypeKind::Object: {
      Object* object = readObject(L, index, classOf<Object>());
      type.object().set(place, object);
      if (object && !type.object().get(place)) refuse(L, index, type.described().name());
      return;
    }
    case TypeKind::Struct: {
      if (&type == &typeOf<Routine>() && lua_isfunction(L, index)) {
        return store(place, makeRoutine(ScriptFunction(readFunction(L, index))));
      }
      auto* box = boxAt<StructBox>(L, index);
      if (!box || &box->type != &type) refuse(L, index, type.described().name());
      return type.assign(place, box->value);
    }
    case TypeKind::Optional:
      return read(L, index, *type.element, type.optional().emplace(place));
    case TypeKind::List:
    case TypeKind::Map:
    case TypeKind::Dict:
      return readContainer(L, index, type, place);
    case TypeKind::Function:
      return readHeld(L, index, type, place);
    case TypeKind::Class: {
      auto* kind = classAt(L, index);
      if (!kind && lua_type(L, index) == LUA_TSTRING) kind = ClassInfo::tryFind(readText(L, index));
      if (!kind) refuse(L, index, "class");
      return store(place, kind);
    }
  }
}

}  // namespace engine::script
