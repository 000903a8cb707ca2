#include "engine/script/container_binding.h"

#include "engine/script/conversion.h"

namespace engine::script {

namespace {

// Where the container is: in `own`, in a field of the owner (user value 1), or an element of the
// container there, by the key in user value 2.
struct ContainerBox : Box {
  static constexpr Form itsForm = Container;
  ContainerBox(const TypeInfo& type, const FieldInfo* field)
      : Box(itsForm), type(&type), field(field) {}
  const TypeInfo* type;
  const FieldInfo* field;
  void release() { dropLater(std::move(own)); }
  std::shared_ptr<AnyPlace> own;
};

bool isList(const TypeInfo& type) { return type.kind == TypeKind::List; }

size_t size(const TypeInfo& type, void* place) {
  return isList(type) ? type.list().size(place) : type.map().size(place);
}

// The element that the key at a stack place names; null when absent.
void* elementAt(lua_State* L, const TypeInfo& type, void* place, int key) {
  if (isList(type)) {
    auto i = static_cast<uint64_t>(readInteger(L, key));
    return i < size(type, place) ? type.list().at(place, i) : nullptr;
  }
  AnyPlace wanted(*type.key);
  lua_pushvalue(L, key);  // reading may turn a number into a text
  read(L, -1, *type.key, wanted.get());
  lua_pop(L, 1);
  return type.map().find(place, wanted.get());
}

// A Value may hold a container itself: then that is meant.
void* enter(const TypeInfo*& type, void* place) {
  if (type->kind != TypeKind::Value) return place;
  auto* value = static_cast<Value*>(place);
  if (auto* list = value->as<Value::List>()) {
    type = &typeOf<Value::List>();
    return list;
  }
  if (auto* dict = value->as<Dict>()) {
    type = &typeOf<Dict>();
    return dict;
  }
  return place;
}

}  // namespace

bool isContainer(const TypeInfo& type) {
  return type.kind == TypeKind::List || type.kind == TypeKind::Map || type.kind == TypeKind::Dict;
}

void* containerAt(lua_State* L, int index, const TypeInfo*& type) {
  auto* box = boxAt<ContainerBox>(L, index);
  if (!box) return nullptr;
  type = box->type;
  if (box->own) return box->own->get();
  if (box->field && box->field->isStatic) return box->field->place;

  index = lua_absindex(L, index);
  lua_getiuservalue(L, index, 1);
  void* place = nullptr;
  if (!box->field) {
    const TypeInfo* outer;
    void* outerPlace = containerAt(L, -1, outer);
    lua_getiuservalue(L, index, 2);
    const TypeInfo* element = outer->element;
    place = elementAt(L, *outer, outerPlace, lua_gettop(L));
    if (place) place = enter(element, place);
    if (element != type) place = nullptr;
    lua_pop(L, 1);
  } else if (auto* owner = boxAt<ObjectBox>(L, -1)) {
    if (owner->object) place = box->field->address(owner->object.get());
  } else {
    place = box->field->address(boxAt<StructBox>(L, -1)->value);
  }
  lua_pop(L, 1);
  if (!place) throw NativeError("the owner of this list or map is gone");
  return place;
}

namespace {

struct Container {
  const TypeInfo* type;
  void* place;
  bool isList() const { return type->kind == TypeKind::List; }
};

// The container that a function is called on.
Container self(lua_State* L) {
  Container self;
  self.place = containerAt(L, 1, self.type);
  if (!self.place) throw NativeError("a list or map was expected, got " + kindText(L, 1));
  return self;
}

void pushContainerMetatable(lua_State* L, bool ownsContent);

// Pushes an element of the container at stack place 1; the key is at `key`.
void pushElement(lua_State* L, const TypeInfo& outer, void* place, int key) {
  const TypeInfo* type = outer.element;
  enter(type, place);
  if (!isContainer(*type)) return push(L, *type, place);
  key = lua_absindex(L, key);
  new (lua_newuserdatauv(L, sizeof(ContainerBox), 2)) ContainerBox(*type, nullptr);
  lua_pushvalue(L, 1);
  lua_setiuservalue(L, -2, 1);
  lua_pushvalue(L, key);
  lua_setiuservalue(L, -2, 2);
  pushContainerMetatable(L, false);
  lua_setmetatable(L, -2);
}

// What can't be read leaves the container as it was.
template <class Place>
void setElement(lua_State* L, const TypeInfo& element, int value, const Place& place) {
  AnyPlace read(element);
  script::read(L, value, element, read.get());
  element.assign(place(), read.get());
}

size_t checkedIndex(lua_State* L, const Container& list, int index, size_t end) {
  auto i = static_cast<uint64_t>(readInteger(L, index));
  if (!list.isList()) throw NativeError("a map has no places");
  if (i >= end) {
    throw NativeError("place " + std::to_string(static_cast<int64_t>(i)) + " of a list of " +
                      std::to_string(size(*list.type, list.place)));
  }
  return i;
}

void setAt(lua_State* L, const Container& c, int key, int value) {
  if (c.isList()) {
    size_t i = checkedIndex(L, c, key, size(*c.type, c.place));
    return setElement(L, *c.type->element, value, [&] { return c.type->list().at(c.place, i); });
  }
  AnyPlace place(*c.type->key);
  read(L, key, *c.type->key, place.get());
  setElement(L, *c.type->element, value,
             [&] { return c.type->map().insert(c.place, place.get()); });
}

void insertAt(lua_State* L, const Container& list, size_t i, int value) {
  setElement(L, *list.type->element, value,
             [&] { return list.type->list().insert(list.place, i); });
}

// Where a list has the value at a stack place; its size when it hasn't.
size_t find(lua_State* L, const Container& list, int value) {
  Value wanted = readAny(L, value);
  size_t i = 0, end = size(*list.type, list.place);
  while (i < end && !(toValue(*list.type->element, list.type->list().at(list.place, i)) == wanted))
    ++i;
  return i;
}

// --- What scripts call ---
// Each answers its number of results.

using Function = int (*)(lua_State* L, Container c);

int add(lua_State* L, Container c) {
  if (c.isList())
    insertAt(L, c, size(*c.type, c.place), 2);
  else
    setAt(L, c, 2, 3);
  return 0;
}

int insert(lua_State* L, Container c) {
  insertAt(L, c, checkedIndex(L, c, 2, size(*c.type, c.place) + 1), 3);
  return 0;
}

int remove(lua_State* L, Container c) {
  bool found;
  if (c.isList()) {
    size_t i = find(L, c, 2);
    found = i < size(*c.type, c.place);
    if (found) c.type->list().erase(c.place, i);
  } else {
    AnyPlace key(*c.type->key);
    read(L, 2, *c.type->key, key.get());
    found = c.type->map().erase(c.place, key.get());
  }
  lua_pushboolean(L, found);
  return 1;
}

int removeAt(lua_State* L, Container c) {
  c.type->list().erase(c.place, checkedIndex(L, c, 2, size(*c.type, c.place)));
  return 0;
}

int clear(lua_State*, Container c) {
  c.isList() ? c.type->list().clear(c.place) : c.type->map().clear(c.place);
  return 0;
}

int contains(lua_State* L, Container c) {
  lua_pushboolean(L, c.isList() ? find(L, c, 2) < size(*c.type, c.place)
                                : elementAt(L, *c.type, c.place, 2) != nullptr);
  return 1;
}

constexpr std::pair<const char*, Function> functions[] = {
    {"Add", add},     {"Insert", insert},     {"Remove", remove},       {"RemoveAt", removeAt},
    {"Clear", clear}, {"Contains", contains}, {"ContainsKey", contains}};

template <Function function>
int call(lua_State* L) {
  return guardedCall(L, [L] {
    try {
      return function(L, self(L));
    } catch (const WrongValue& error) {
      throw NativeError(error.what());
    }
  });
}

int getCount(lua_State* L, Container c) {
  lua_pushinteger(L, static_cast<lua_Integer>(size(*c.type, c.place)));
  return 1;
}

// The names of functions come before the keys of a map.
int get(lua_State* L, Container c) {
  if (lua_type(L, 2) == LUA_TSTRING) {
    if (readText(L, 2) == "Count") return getCount(L, c);
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) == LUA_TFUNCTION || c.isList()) return 1;
  }
  if (void* place = elementAt(L, *c.type, c.place, 2))
    pushElement(L, *c.type, place, 2);
  else
    lua_pushnil(L);
  return 1;
}

int set(lua_State* L, Container c) {
  setAt(L, c, 2, 3);
  return 0;
}

int same(lua_State* L, Container c) {
  const TypeInfo* type;
  lua_pushboolean(L, containerAt(L, 2, type) == c.place);
  return 1;
}

int toText(lua_State* L, Container c) {
  std::string text = toValue(*c.type, c.place).toText();
  push(L, typeOf<std::string>(), &text);
  return 1;
}

// --- Walking ---
// The container may change meanwhile.

int nextOfList(lua_State* L, Container c) {
  lua_Integer i = lua_isnil(L, 2) ? 0 : lua_tointeger(L, 2) + 1;
  if (static_cast<size_t>(i) >= size(*c.type, c.place)) return 0;
  lua_pushinteger(L, i);
  pushElement(L, *c.type, c.type->list().at(c.place, i), -1);
  return 2;
}

// Upvalues: the keys that the map had at the start, and how many of them are done.
int nextOfMap(lua_State* L, Container c) {
  for (lua_Integer i = lua_tointeger(L, lua_upvalueindex(2)) + 1;; ++i) {
    lua_pushinteger(L, i);
    lua_replace(L, lua_upvalueindex(2));
    if (lua_rawgeti(L, lua_upvalueindex(1), i) == LUA_TNIL) return 0;
    if (void* place = elementAt(L, *c.type, c.place, lua_gettop(L))) {
      pushElement(L, *c.type, place, -1);
      return 2;
    }
    lua_pop(L, 1);
  }
}

int walk(lua_State* L, Container c) {
  if (c.isList()) {
    lua_pushcfunction(L, call<nextOfList>);
  } else {
    struct Keys {
      lua_State* L;
      const TypeInfo& type;
      lua_Integer count = 0;
    } keys{L, *c.type->key};
    lua_newtable(L);
    c.type->map().each(c.place, &keys, [](void* context, const void* key, void*) {
      auto& keys = *static_cast<Keys*>(context);
      push(keys.L, keys.type, key);
      lua_rawseti(keys.L, -2, ++keys.count);
    });
    lua_pushinteger(L, 0);
    lua_pushcclosure(L, call<nextOfMap>, 2);
  }
  lua_pushvalue(L, 1);
  return 2;
}

template <size_t... I>
void pushFunctions(lua_State* L, std::index_sequence<I...>) {
  lua_newtable(L);
  ((lua_pushcfunction(L, call<functions[I].second>), lua_setfield(L, -2, functions[I].first)), ...);
}

void pushContainerMetatable(lua_State* L, bool ownsContent) {
  if (!luaL_newmetatable(L, ownsContent ? "engine.container" : "engine.view")) return;
  pushFunctions(L, std::make_index_sequence<std::size(functions)>());
  lua_pushcclosure(L, call<get>, 1);
  lua_setfield(L, -2, "__index");
  const std::pair<const char*, lua_CFunction> others[] = {
      {"__newindex", call<set>},    {"__len", call<getCount>},
      {"__pairs", call<walk>},      {"__eq", call<same>},
      {"__tostring", call<toText>}, {"__gc", ownsContent ? freeBox<ContainerBox> : nullptr}};
  for (auto [name, function] : others) {
    if (!function) continue;
    lua_pushcfunction(L, function);
    lua_setfield(L, -2, name);
  }
}

}  // namespace

void pushView(lua_State* L, const FieldInfo& field, int owner) {
  new (lua_newuserdatauv(L, sizeof(ContainerBox), field.isStatic ? 0 : 1))
      ContainerBox(*field.type, &field);
  if (!field.isStatic) {
    lua_pushvalue(L, owner);
    lua_setiuservalue(L, -2, 1);
  }
  pushContainerMetatable(L, false);
  lua_setmetatable(L, -2);
}

void pushContainer(lua_State* L, const TypeInfo& type, const void* place) {
  if (interpreterOf(L).ending) return lua_pushnil(L);
  auto own = std::make_shared<AnyPlace>(type);
  type.assign(own->get(), place);
  auto* box = new (lua_newuserdatauv(L, sizeof(ContainerBox), 0)) ContainerBox(type, nullptr);
  box->own = std::move(own);
  pushContainerMetatable(L, true);
  lua_setmetatable(L, -2);
}

}  // namespace engine::script
