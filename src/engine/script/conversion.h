// Values between C++ and the interpreter's stack. What doesn't fit throws WrongValue.
#pragma once

#include <lua.hpp>

#include "engine/object/value.h"
#include "engine/script/container_binding.h"
#include "engine/script/interpreter.h"

namespace engine::script {

// How the interpreter holds what isn't a value of its own. Every such userdata begins with a Box,
// told from those of the interpreter's libraries by its mark.
struct Box {
  enum Form : uint8_t { Object, Struct, Container, Callable };
  static const char ours;

  explicit Box(Form form) : form(form) {}
  const void* mark = &ours;
  Form form;
};

struct ObjectBox : Box {
  static constexpr Form itsForm = Object;
  explicit ObjectBox(engine::Object* object)
      : Box(itsForm), object(object), kind(&object->classInfo()) {}
  void release() { dropLater(std::move(object)); }
  Ref<engine::Object> object;
  const ClassInfo* kind;  // whose metatable it has
};
// Gives it the metatable of another class when its object has become one. True when it had to.
bool updateKind(lua_State* L, int index, ObjectBox& box);

// A copy of a vector, a colour or another described value.
struct StructBox : Box {
  static constexpr Form itsForm = Struct;
  StructBox(const TypeInfo& type, void* value) : Box(itsForm), type(type), value(value) {}
  void release() { dropLater(std::move(own)); }
  const TypeInfo& type;
  void* value;  // behind the box, or in `own`
  std::shared_ptr<AnyPlace> own;
};

// A function of C++, kept by the closure that scripts call.
struct CallableBox : Box {
  static constexpr Form itsForm = Callable;
  explicit CallableBox(std::shared_ptr<engine::Callable> callable)
      : Box(itsForm), callable(std::move(callable)) {}
  void release() { dropLater(std::move(callable)); }
  std::shared_ptr<engine::Callable> callable;
};

// The value at a stack place as a box of that kind; null when it is something else.
template <class B>
B* boxAt(lua_State* L, int index) {
  auto* box = static_cast<Box*>(lua_touserdata(L, index));
  return box && box->mark == &Box::ours && box->form == B::itsForm ? static_cast<B*>(box) : nullptr;
}

// The finaliser. What C++ code a destructor runs is not for the middle of a collection.
template <class B>
int freeBox(lua_State* L) {
  if (auto* box = boxAt<B>(L, 1)) {
    box->release();
    box->~B();
    box->mark = nullptr;
  }
  return 0;
}

// What error texts call the value: "number", "Vector3".
std::string kindText(lua_State* L, int index);

// --- To the scripts ---
// Each pushes one value.

inline void pushNumber(lua_State* L, double value) {
  // Scripts know one kind of number and write 5.0 as "5".
  constexpr double exact = 9007199254740992;  // 2^53
  if (value >= -exact && value <= exact) {
    auto whole = static_cast<lua_Integer>(value);
    if (static_cast<double>(whole) == value) return lua_pushinteger(L, whole);
  }
  lua_pushnumber(L, value);
}
void pushObject(lua_State* L, Object* object);
void pushCallable(lua_State* L, const std::shared_ptr<Callable>& callable);
void pushAny(lua_State* L, const Value& value);
void push(lua_State* L, const TypeInfo& type, const void* place);

// --- From the scripts ---

int64_t readInteger(lua_State* L, int index);
double readNumber(lua_State* L, int index);
std::string_view readText(lua_State* L, int index);  // lives as long as the value on the stack
Object* readObject(lua_State* L, int index, const ClassInfo& kind);
std::shared_ptr<Callable> readFunction(lua_State* L, int index);
Value readAny(lua_State* L, int index);
void read(lua_State* L, int index, const TypeInfo& type, void* place);
void clear(const TypeInfo& type, void* place);  // what nil is for the type

}  // namespace engine::script
