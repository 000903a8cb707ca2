#include "engine/script/overloads.h"

#include <climits>

#include "engine/script/class_binding.h"
#include "engine/script/conversion.h"
#include "engine/script/native_call.h"
#include "engine/script/script_routine.h"

namespace engine::script {

namespace {

// How far a kind of value is from one that it converts to.
enum : int { kExact = 0, kClose = 1, kNear = 10, kFar = 100, kAny = 200, kNo = -1 };

int objectDistance(const ClassInfo& from, const ClassInfo& to) {
  if (!from.isA(to)) return kNo;
  int steps = 0;
  for (auto* level = &from; level && level != &to; level = level->base()) ++steps;
  return steps;
}

// How well a value fits a type: 0 exactly, more the further away, -1 not at all.
int distance(lua_State* L, int index, const TypeInfo& type) {
  if (type.kind == TypeKind::Value) return kAny;
  if (type.kind == TypeKind::Optional) return distance(L, index, *type.element);
  bool isNumeric = type.kind >= TypeKind::Integer && type.kind <= TypeKind::Double;
  bool isNumber = isNumeric || type.kind == TypeKind::Enum;
  bool isText = type.kind == TypeKind::Text || type.kind == TypeKind::Bytes;
  switch (lua_type(L, index)) {
    case LUA_TNONE:
    case LUA_TNIL:
      return isNumber || type.kind == TypeKind::Struct ? kFar : kExact;
    case LUA_TBOOLEAN:
      return type.kind == TypeKind::Bool ? kExact : kNo;
    case LUA_TNUMBER: {
      if (isText) return kFar;
      if (!isNumber) return kNo;
      int isWhole;
      lua_tointegerx(L, index, &isWhole);
      if (isWhole || type.kind == TypeKind::Double) return kExact;
      return type.kind == TypeKind::Float ? kClose : kNear;
    }
    case LUA_TSTRING:
      if (isText) return kExact;
      if (type.kind == TypeKind::Class) return kNear;
      return isNumber && lua_isnumber(L, index) ? kFar : kNo;
    case LUA_TFUNCTION:
      if (&type == &typeOf<Routine>()) return kNear;
      return type.kind == TypeKind::Function && !type.function().takesTable ? kExact : kNo;
    case LUA_TTABLE:
      if (type.kind == TypeKind::Class) return classAt(L, index) ? kExact : kNo;
      if (type.kind == TypeKind::Function) return type.function().takesTable ? kExact : kNo;
      return isContainer(type) ? kNear : kNo;
    case LUA_TUSERDATA: {
      if (auto* box = boxAt<ObjectBox>(L, index)) {
        if (type.kind != TypeKind::Object) return kNo;
        return box->object ? objectDistance(box->object->classInfo(), type.described()) : kExact;
      }
      if (auto* box = boxAt<StructBox>(L, index)) return &box->type == &type ? kExact : kNo;
      const TypeInfo* theirs;
      if (!isContainer(type) || !containerAt(L, index, theirs)) return kNo;
      return theirs == &type ? kExact : theirs->kind == type.kind ? kNear : kNo;
    }
  }
  return kNo;
}

}  // namespace

Overloads::Overloads(const ClassInfo& kind, std::string_view name,
                     const std::vector<const MethodInfo*>& methods, bool isStatic)
    : kind(kind), name(name) {
  for (const MethodInfo* method : methods) {
    if (method->isStatic != isStatic) continue;
    Form& form = forms_.emplace_back(Form{method, {}});
    for (int i = 0; i < method->parameterCount; ++i) {
      auto& parameter = method->parameters[i];
      if (parameter.in) form.arguments.push_back(&parameter.type());
      if (!parameter.in && !parameter.out) form.takesAnything = true;
      if (parameter.in && parameter.out) form.changesAny = true;
    }
  }
  if (forms_.size() == 1) return;
  for (auto& form : forms_) {
    if (form.takesAnything) {
      byCount_.clear();
      return;
    }
    byCount_.resize(std::max(byCount_.size(), form.arguments.size() + 1));
  }
  for (size_t count = 0; count < byCount_.size(); ++count) {
    auto takes = [&](const Form& form) {
      return static_cast<int>(count) >= form.needed() && count <= form.arguments.size();
    };
    if (std::count_if(forms_.begin(), forms_.end(), takes) == 1) {
      byCount_[count] = &*std::find_if(forms_.begin(), forms_.end(), takes);
    }
  }
}

int Overloads::run(lua_State* L, int first, void* self) const {
  int count = lua_gettop(L) - first + 1;
  const Form& form = forms_.size() == 1 ? forms_[0] : choose(L, first, count);
  if (!form.method->defaultValues.empty()) count = form.fillDefaults(L, first, count);
  NativeCall call(L, first, count);
  (*form.method)(self, call);
  if (form.changesAny) form.changeArguments(L, first, count);
  return call.putCount();
}

int Overloads::runOnObject(lua_State* L) const {
  void* self = nullptr;
  if (auto* box = boxAt<ObjectBox>(L, 1)) [[likely]] {
    Object* object = box->object;
    if (!object) throw NativeError("'" + std::string(name) + "' of a destroyed object");
    if (object->classInfo().isA(kind)) self = kind.selfOf(*object);
  } else if (auto* box = boxAt<StructBox>(L, 1)) {
    if (&box->type.described() == &kind) self = box->value;
  }
  if (!self) {
    throw NativeError("'" + std::string(name) + "' was called on " + kindText(L, 1) + ", not on " +
                      std::string(kind.name()) + " (a dot in place of a colon?)");
  }
  return run(L, 2, self);
}

const Overloads::Form& Overloads::choose(lua_State* L, int first, int count) const {
  if (static_cast<size_t>(count) < byCount_.size() && byCount_[count]) return *byCount_[count];
  const Form* best = nullptr;
  int bestDistance = INT_MAX;
  for (auto& form : forms_) {
    int distance = form.distance(L, first, count);
    if (distance < 0 || distance >= bestDistance) continue;
    best = &form;
    bestDistance = distance;
  }
  if (best) return *best;
  std::string kinds;
  for (int i = 0; i < count; ++i) kinds += (i ? ", " : "") + kindText(L, first + i);
  throw NativeError("no form of '" + std::string(kind.name()) + "." + std::string(name) +
                    "' takes (" + kinds + ")");
}

int Overloads::Form::distance(lua_State* L, int first, int count) const {
  // The number of arguments counts before their kinds.
  constexpr int leftOut = 100000, anything = 1000000;
  if (takesAnything) return anything;
  int total = static_cast<int>(arguments.size());
  if (count > total || count < needed()) return -1;
  int sum = (total - count) * leftOut;
  for (int i = 0; i < count; ++i) {
    if (i >= needed() && lua_isnil(L, first + i)) continue;
    int one = script::distance(L, first + i, *arguments[i]);
    if (one < 0) return -1;
    sum += one;
  }
  return sum;
}

int Overloads::Form::fillDefaults(lua_State* L, int first, int count) const {
  int total = static_cast<int>(arguments.size());
  if (count < total) lua_settop(L, first + total - 1);
  for (int i = needed(); i < total; ++i) {
    if (!lua_isnil(L, first + i)) continue;
    pushAny(L, method->defaultValues[i - needed()]);
    lua_replace(L, first + i);
  }
  return std::max(count, total);
}

void Overloads::Form::changeArguments(lua_State* L, int first, int count) const {
  int argument = first + static_cast<int>(arguments.size()), result = lua_gettop(L) + 1;
  for (int i = method->parameterCount - 1; i >= 0; --i) {
    auto& parameter = method->parameters[i];
    argument -= parameter.in;
    result -= parameter.out;
    if (!parameter.in || !parameter.out || argument >= first + count) continue;
    auto *given = boxAt<StructBox>(L, argument), *changed = boxAt<StructBox>(L, result);
    if (given && changed && &given->type == &changed->type) {
      given->type.assign(given->value, changed->value);
    }
  }
}

}  // namespace engine::script
