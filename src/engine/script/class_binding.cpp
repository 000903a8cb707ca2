/*
 * Lets Lua scripts use the described C++ classes. Each class has two tables, made on demand and
 * cached in the registry: the metatable of its instances, from pushMetatable(), and the table that
 * scripts see under the class's name, from pushClass(). Both rest on a table of members in which a
 * field is light userdata pointing to its FieldInfo, so one raw lookup tells fields from
 * functions. Functions are closures over an Overloads entry, which picks up the call.
 * bindClasses() publishes classes and enumerations as globals.
 */
#include "engine/script/class_binding.h"

#include "engine/base/log.h"
#include "engine/scene/component.h"
#include "engine/script/conversion.h"
#include "engine/script/overloads.h"

namespace engine::script {

namespace {

// What the metatables keep at whole-number keys.
enum : int { kMembers = 1, kClass = 2 };

// Where the registry keeps a class's two tables.
const void* metatableKey(const ClassInfo& kind) { return &kind; }
// The address one byte further is a second key for the same class. It lies inside the ClassInfo,
// so it can't meet the key of another, and nobody reads through it.
const void* classKey(const ClassInfo& kind) { return reinterpret_cast<const char*>(&kind) + 1; }

const Overloads& upvalueOverloads(lua_State* L) {
  return *static_cast<const Overloads*>(lua_touserdata(L, lua_upvalueindex(1)));
}

void pushOverloads(lua_State* L, lua_CFunction call, const ClassInfo& kind, std::string_view name,
                   const std::vector<const MethodInfo*>& methods, bool isStatic) {
  // The closure keeps the bare address, so the entry must neither move nor go while scripts can
  // still call the function.
  auto& overloads = interpreterOf(L).overloads.emplace_back(kind, name, methods, isStatic);
  lua_pushlightuserdata(L, &overloads);
  lua_pushcclosure(L, call, 1);
}

void setText(lua_State* L, std::string_view name) {  // table, value → table
  // A string_view needn't end in a zero, hence the length. The key then goes below the value,
  // where lua_rawset wants it.
  lua_pushlstring(L, name.data(), name.size());
  lua_insert(L, -2);
  lua_rawset(L, -3);
}

int callMethod(lua_State* L) {
  auto& overloads = upvalueOverloads(L);
  return guardedCall(L, [&] { return overloads.runOnObject(L); });
}

// Without an object: the arguments start at place 1.
int callFunction(lua_State* L) {
  auto& overloads = upvalueOverloads(L);
  return guardedCall(L, [&] { return overloads.run(L, 1, nullptr); });
}

// --- Fields and properties ---

int pushField(lua_State* L, const FieldInfo& field, void* self, int owner) {
  // `owner` is the stack place of the object that has the field, or 0 for a static field. A
  // property has no address to read from, so its getter pushes the result and tells how many
  // values there are.
  if (field.isProperty()) {
    NativeCall call(L, 1, 0);
    (*field.get)(self, call);
    return call.putCount();
  }
  if (isContainer(*field.type))
    pushView(L, field, owner);
  else
    push(L, *field.type, field.address(self));
  return 1;
}

// The key at stack place 2, for error texts.
std::string memberName(lua_State* L) {
  return lua_type(L, 2) == LUA_TSTRING ? std::string(readText(L, 2)) : "a " + kindText(L, 2);
}

// Takes the value at stack place 3.
int setField(lua_State* L, const ClassInfo& kind, const FieldInfo* field, void* self) {
  // There is no field either when the key names a function, so methods can't be replaced through
  // an object.
  if (!field || (field->isProperty() && !field->set)) {
    throw NativeError("'" + std::string(kind.name()) + "' has no " + (field ? "writable " : "") +
                      "field '" + memberName(L) + "'");
  }
  if (field->isProperty()) {
    NativeCall call(L, 3, 1);
    call.property = field->name;
    (*field->set)(self, call);
    return 0;
  }
  try {
    if (isContainer(*field->type)) {
      AnyPlace whole(*field->type);  // what fails on the way leaves the field as it was
      read(L, 3, *field->type, whole.get());
      field->type->assign(field->address(self), whole.get());
    } else {
      read(L, 3, *field->type, field->address(self));
    }
  } catch (const WrongValue& error) {
    throw NativeError("field '" + std::string(field->name) + "': " + error.what());
  }
  return 0;
}

// What a member access needs to know about its left side. `members` is mostly the upvalue of the
// running function, but a real stack place when the object has changed its class.
struct Self {
  const ClassInfo* kind;
  void* place;
  int members;  // the stack place of their table
};

// The object or value at stack place 1.
Self selfAt(lua_State* L) {
  if (auto* box = boxAt<ObjectBox>(L, 1)) [[likely]] {
    Object* object = box->object;
    if (!object) {
      // Checked before anything touches the object: the box outlives it, and scripts may hold on
      // to it for long.
      std::string member = memberName(L);
      if (auto& listener = interpreterOf(L).memberOfDestroyed) listener(member);
      throw NativeError("'" + member + "' of a destroyed object");
    }
    if (!updateKind(L, 1, *box)) [[likely]]
      return {box->kind, object, lua_upvalueindex(1)};
    // An object can change its class while scripts hold it, as a Transform does in makeRect(). The
    // upvalue then still belongs to the old class, so the table is fetched from the metatable that
    // the box has now. Both pushed values stay on the stack, above key and value, whose places
    // don't shift.
    lua_getmetatable(L, 1);
    lua_rawgeti(L, -1, kMembers);
    return {box->kind, object, lua_gettop(L)};
  }
  if (auto* box = boxAt<StructBox>(L, 1)) {
    return {&box->type.described(), box->value, lua_upvalueindex(1)};
  }
  throw NativeError("an object was expected, got " + kindText(L, 1));
}

// Pushes the member that the key at stack place 2 names.
const FieldInfo* pushMember(lua_State* L, int members) {
  // The looked-up value stays on top in any case. For a function or nil the caller can therefore
  // return it as it is; for a field it is only the pointer.
  lua_pushvalue(L, 2);
  return lua_rawget(L, members) == LUA_TLIGHTUSERDATA
             ? static_cast<const FieldInfo*>(lua_touserdata(L, -1))
             : nullptr;
}

int getMember(lua_State* L) {
  // The short way, for nearly every call. Nothing in it throws but the getter of a property.
  auto* box = boxAt<ObjectBox>(L, 1);
  Object* object = box ? box->object.get() : nullptr;
  // The upvalue is the right table only while the box knows the object's present class. Destroyed
  // objects, changed classes and struct values take the long way through selfAt(), with nothing
  // pushed yet.
  if (object && box->kind == &object->classInfo()) [[likely]] {
    auto* field = pushMember(L, lua_upvalueindex(1));
    if (!field) return 1;
    return guardedCall(L, [=] { return pushField(L, *field, object, 1); });
  }
  return guardedCall(L, [L] {
    Self self = selfAt(L);
    auto* field = pushMember(L, self.members);
    return field ? pushField(L, *field, self.place, 1) : 1;
  });
}

int setMember(lua_State* L) {
  return guardedCall(L, [L] {
    Self self = selfAt(L);
    return setField(L, *self.kind, pushMember(L, self.members), self.place);
  });
}

// --- Objects and values ---

int toText(lua_State* L) {
  return guardedCall(L, [L] {
    auto* box = boxAt<ObjectBox>(L, 1);
    // Printing a destroyed object gives a text instead of the error that other members raise.
    if (box && !box->object) {
      lua_pushliteral(L, "null");
      return 1;
    }
    return upvalueOverloads(L).runOnObject(L);
  });
}

// Interpreters call an operator for either operand.
int callOperator(lua_State* L) {
  auto& overloads = upvalueOverloads(L);
  return guardedCall(L, [&] {
    // Whether an operand belongs to the class whose operator this is. Objects of derived classes
    // count, destroyed ones don't; values must be of exactly that type.
    auto isOurs = [&](int index) {
      auto* object = boxAt<ObjectBox>(L, index);
      if (object) return object->object && object->object->isA(overloads.kind);
      auto* value = boxAt<StructBox>(L, index);
      return value && &value->type.described() == &overloads.kind;
    };
    // Comparing with something foreign is no error, merely false.
    if (overloads.name == "__eq") {
      if (!isOurs(1) || !isOurs(2)) {
        lua_pushboolean(L, false);
        return 1;
      }
    } else if (!isOurs(1) && (overloads.name == "__add" || overloads.name == "__mul")) {
      // The overloads expect the object first, so (2, v) becomes (v, 2). That is limited to
      // operators whose operands may be swapped; for `2 - v` it would give a wrong result.
      lua_insert(L, 1);  // 2 * v
    }
    return overloads.runOnObject(L);
  });
}

int sameValue(lua_State* L) {
  return guardedCall(L, [L] {
    lua_pushboolean(L, readAny(L, 1) == readAny(L, 2));
    return 1;
  });
}

// Pushes the table of what instances have: functions, and fields as light userdata.
void pushMembers(lua_State* L, const ClassInfo& kind) {
  lua_newtable(L);
  if (kind.base()) {
    // Inherited members are copied, which saves a walk through the base classes at each access.
    // The order decides who wins: base, interfaces, the class's own functions, then its fields,
    // each replacing earlier entries of the same name.
    pushMetatable(L, *kind.base());
    lua_rawgeti(L, -1, kMembers);
    lua_pushnil(L);
    while (lua_next(L, -2)) {
      // Copies the key, since lua_rawset takes one away and lua_next needs the other to go on. The
      // new table is then sixth from the top.
      lua_pushvalue(L, -2);
      lua_insert(L, -2);
      lua_rawset(L, -6);
    }
    lua_pop(L, 2);
  }
  // Functions of the class answer to its objects as well: `Manager.Inst:Count()`.
  auto add = [&](const ClassInfo& source) {
    // Static ones go first, so that a method of the same name for objects replaces them.
    for (const bool isStatic : {true, false}) {
      for (auto& method : source.methods()) {
        if (method.isStatic != isStatic) continue;
        pushOverloads(L, callMethod, source, method.name, source.overloads(method.name), isStatic);
        setText(L, method.name);
      }
    }
  };
  for (auto* interface : kind.interfaces()) add(*interface);
  add(kind);
  for (auto& field : kind.fields()) {
    // Static fields are reached through the class table, see pushStatics().
    if (field.isStatic) continue;
    lua_pushlightuserdata(L, const_cast<FieldInfo*>(&field));
    setText(L, field.name);
  }
}

void makeMetatable(lua_State* L, const ClassInfo& kind) {
  lua_newtable(L);
  pushMembers(L, kind);
  // Both closures share the table that is also stored under kMembers, from where derived classes
  // and selfAt() take it.
  lua_pushvalue(L, -1);
  lua_pushcclosure(L, getMember, 1);
  lua_setfield(L, -3, "__index");
  lua_pushvalue(L, -1);
  lua_pushcclosure(L, setMember, 1);
  lua_setfield(L, -3, "__newindex");
  lua_rawseti(L, -2, kMembers);
  // Plain values have nothing to release, and without `__gc` the collector needn't call anything
  // for them.
  if (!kind.type() || !kind.type()->isPlain) {
    lua_pushcfunction(L, kind.type() ? freeBox<StructBox> : freeBox<ObjectBox>);
    lua_setfield(L, -2, "__gc");
  }
  // Before the loop, so that an `__eq` described by the class itself replaces this comparison.
  if (kind.type()) {
    lua_pushcfunction(L, sameValue);
    lua_setfield(L, -2, "__eq");
  }
  for (const char* name : {"__add", "__sub", "__mul", "__div", "__mod", "__unm", "__eq", "__lt",
                           "__le", "__concat", "__call", "__len"}) {
    auto methods = kind.overloads(name);
    if (methods.empty()) continue;
    pushOverloads(L, callOperator, kind, name, methods, false);
    lua_setfield(L, -2, name);
  }
  if (auto methods = kind.overloads("ToString"); !methods.empty()) {
    pushOverloads(L, toText, kind, "ToString", methods, false);
    lua_setfield(L, -2, "__tostring");
  }
  lua_pushlstring(L, kind.fullName().data(), kind.fullName().size());
  lua_pushvalue(L, -1);
  lua_setfield(L, -3, "__name");
  // With this entry, getmetatable() gives scripts the name instead of the table, and
  // setmetatable() fails. The C functions used here aren't affected.
  lua_setfield(L, -2, "__metatable");
}

}  // namespace

void pushMetatable(lua_State* L, const ClassInfo& kind) {
  if (lua_rawgetp(L, LUA_REGISTRYINDEX, metatableKey(kind)) == LUA_TTABLE) return;
  lua_pop(L, 1);
  // Making a metatable first makes that of the base class, with values left on the stack at each
  // level, so a long line of classes needs room.
  if (!lua_checkstack(L, LUA_MINSTACK)) throw std::runtime_error("the stack is full");
  makeMetatable(L, kind);
  lua_pushvalue(L, -1);
  lua_rawsetp(L, LUA_REGISTRYINDEX, metatableKey(kind));
}

// --- Classes ---

namespace {

const ClassInfo* classOfMetatable(lua_State* L, int metatable) {
  // Only the metatables of class tables have this entry, so those of instances and of the scripts'
  // own tables give none.
  lua_rawgeti(L, metatable, kClass);
  auto* kind =
      lua_islightuserdata(L, -1) ? static_cast<const ClassInfo*>(lua_touserdata(L, -1)) : nullptr;
  lua_pop(L, 1);
  return kind;
}

// Gives the class table at stack place 1 its functions, and its metatable (upvalue 1) the table of
// its fields, when it is used for the first time; pushes that table. Functions that the scripts
// put there themselves stay.
void pushStatics(lua_State* L, const ClassInfo& kind) {
  // The entry is written at the very end of the first run, so finding it means that everything is
  // in place.
  if (lua_rawgeti(L, lua_upvalueindex(1), kMembers) == LUA_TTABLE) return;
  lua_pop(L, 1);
  lua_newtable(L);
  // From the derived class up to its bases: what is there already stays, so the most derived one
  // wins. In pushMembers() it is the other way round, where later entries replace earlier ones.
  for (auto* level = &kind; level; level = level->base()) {
    for (auto& method : level->methods()) {
      if (!method.isStatic) continue;
      lua_pushlstring(L, method.name.data(), method.name.size());
      if (lua_rawget(L, 1) == LUA_TNIL) {
        pushOverloads(L, callFunction, kind, method.name, kind.overloads(method.name), true);
        lua_pushlstring(L, method.name.data(), method.name.size());
        lua_insert(L, -2);
        // Functions go into the class table itself. Lua then finds them without calling `__index`
        // again, whereas a static field has to be read anew each time.
        lua_rawset(L, 1);
      }
      lua_pop(L, 1);
    }
    for (auto& field : level->fields()) {
      if (!field.isStatic) continue;
      // A derived class may have its own of that name.
      lua_pushlstring(L, field.name.data(), field.name.size());
      const bool isNew = lua_rawget(L, -2) == LUA_TNIL;
      lua_pop(L, 1);
      if (!isNew) continue;
      lua_pushlightuserdata(L, const_cast<FieldInfo*>(&field));
      setText(L, field.name);
    }
  }
  lua_pushvalue(L, -1);
  lua_rawseti(L, lua_upvalueindex(1), kMembers);
}

int getStatic(lua_State* L) {
  return guardedCall(L, [L] {
    const ClassInfo& kind = *classOfMetatable(L, lua_upvalueindex(1));
    pushStatics(L, kind);
    // Table and key are at 1 and 2, so the table of fields is at 3. setStatic() has the new value
    // there, which moves it to 4.
    if (auto* field = pushMember(L, 3)) return pushField(L, *field, nullptr, 0);
    // The function may have been put into the table only just now, so it is looked up once more.
    // An unknown name gives nil.
    lua_pushvalue(L, 2);
    lua_rawget(L, 1);
    return 1;
  });
}

int setStatic(lua_State* L) {
  return guardedCall(L, [L] {
    const ClassInfo& kind = *classOfMetatable(L, lua_upvalueindex(1));
    pushStatics(L, kind);
    return setField(L, kind, pushMember(L, 4), nullptr);
  });
}

// Class(arguments)
int construct(lua_State* L) {
  auto& overloads = upvalueOverloads(L);
  // Place 1 holds the class table that was called, so the arguments start at 2.
  return guardedCall(L, [&] { return overloads.run(L, 2, nullptr); });
}

int constructWithoutArguments(lua_State* L) {
  return guardedCall(L, [L] {
    const ClassInfo& kind = *classOfMetatable(L, lua_upvalueindex(1));
    // Components are refused even when their class could be made. Arguments are ignored here, as
    // the class describes no constructor that would take them.
    if (!kind.canMake() || kind.isA(classOf<Component>())) {
      throw NativeError("scripts can't make a new " + std::string(kind.name()));
    }
    pushObject(L, kind.make());
    return 1;
  });
}

void makeClassTable(lua_State* L, const ClassInfo& kind) {
  lua_newtable(L);
  lua_newtable(L);
  lua_pushlightuserdata(L, const_cast<ClassInfo*>(&kind));
  lua_rawseti(L, -2, kClass);
  const std::pair<const char*, lua_CFunction> functions[] = {
      {"__index", getStatic}, {"__newindex", setStatic}, {"__call", constructWithoutArguments}};
  for (auto [name, function] : functions) {
    lua_pushvalue(L, -1);
    // The metatable is its own functions' upvalue: through it they find the class, and later the
    // fields.
    lua_pushcclosure(L, function, 1);
    lua_setfield(L, -2, name);
  }
  // Described constructors replace the plain `__call` set above; all forms share one function,
  // which chooses by the arguments.
  if (!kind.constructors().empty()) {
    std::vector<const MethodInfo*> forms;
    for (auto& form : kind.constructors()) forms.push_back(&form);
    pushOverloads(L, construct, kind, "new", forms, true);
    lua_setfield(L, -2, "__call");
  }
  lua_setmetatable(L, -2);
}

// Puts the value on top where a full name says: namespaces and outer classes are tables.
void setGlobalPath(lua_State* L, std::string_view path) {
  lua_pushglobaltable(L);
  for (size_t dot; (dot = path.find('.')) != std::string_view::npos; path = path.substr(dot + 1)) {
    lua_pushlstring(L, path.data(), dot);
    // For "A.B.C" this enters A, then B, and makes what is missing. Access is raw because A may be
    // a class table, whose `__index` and `__newindex` would look for static fields instead.
    if (lua_rawget(L, -2) != LUA_TTABLE) {
      lua_pop(L, 1);
      lua_newtable(L);
      lua_pushlstring(L, path.data(), dot);
      lua_pushvalue(L, -2);
      lua_rawset(L, -4);
    }
    lua_remove(L, -2);
  }
  lua_insert(L, -2);
  setText(L, path);
  lua_pop(L, 1);
}

}  // namespace

void pushClass(lua_State* L, const ClassInfo& kind) {
  if (lua_rawgetp(L, LUA_REGISTRYINDEX, classKey(kind)) == LUA_TTABLE) return;
  lua_pop(L, 1);
  makeClassTable(L, kind);
  lua_pushvalue(L, -1);
  lua_rawsetp(L, LUA_REGISTRYINDEX, classKey(kind));
}

const ClassInfo* classAt(lua_State* L, int index) {
  // Leaves the stack as it was, whatever is found at the index.
  if (!lua_istable(L, index) || !lua_getmetatable(L, index)) return nullptr;
  auto* kind = classOfMetatable(L, lua_gettop(L));
  lua_pop(L, 1);
  return kind;
}

namespace {

// What an enumeration lacks is nil, as ever, but somebody may have misspelt it.
int missConstant(lua_State* L) {
  return guardedCall(L, [L] {
    // Level 1 is the script code that asked, so the warning starts with its place.
    luaL_where(L, 1);
    log::warning(std::string(readText(L, -1)) + std::string(readText(L, lua_upvalueindex(1))) +
                 " has no constant " + memberName(L));
    return 0;
  });
}

}  // namespace

void bindClasses(lua_State* L) {
  // Outer classes come before those inside them.
  std::vector<const ClassInfo*> classes = ClassInfo::all();
  // A name sorts before its own extensions, "A" before "A.B". The other way round, "A.B" would go
  // into a makeshift table A, which the class A would then replace, and B would be lost.
  std::sort(classes.begin(), classes.end(),
            [](auto* a, auto* b) { return a->fullName() < b->fullName(); });
  for (const ClassInfo* kind : classes) {
    pushClass(L, *kind);
    setGlobalPath(L, kind->fullName());
  }
  // After the classes for the same reason, as an enumeration may belong inside one.
  for (const Enumeration* enumeration : Enumeration::all()) {
    lua_newtable(L);
    for (auto [name, number] : enumeration->values()) {
      lua_pushinteger(L, number);
      setText(L, name);
    }
    lua_newtable(L);
    lua_pushlstring(L, enumeration->fullName().data(), enumeration->fullName().size());
    lua_pushcclosure(L, missConstant, 1);
    // Lua asks `__index` only for keys that the table lacks, so existing constants cost no call.
    lua_setfield(L, -2, "__index");
    lua_setmetatable(L, -2);
    setGlobalPath(L, enumeration->fullName());
  }
  bindHotfix(L);
}

}  // namespace engine::script
