// How scripts replace methods of C++ classes.
#include "engine/script/class_binding.h"
#include "engine/script/conversion.h"
#include "engine/script/native_call.h"

namespace engine::script {

namespace {

// Fills every slot of that name; a missing function empties them.
void replaceMethod(const ClassInfo& kind, std::string_view name,
                   const std::shared_ptr<Callable>& function) {
  std::vector<HookSlot*> slots;
  if (name == ".ctor") {
    if (kind.constructorHook()) slots.push_back(kind.constructorHook());
  } else {
    for (auto* methods : {&kind.methods(), &kind.accessors()}) {
      for (auto& method : *methods) {
        if (method.name == name && method.hook) slots.push_back(method.hook);
      }
    }
  }
  if (slots.empty()) {
    throw NativeError("'" + std::string(kind.fullName()) + "' has no replaceable method '" +
                      std::string(name) + "'");
  }
  for (HookSlot* slot : slots) slot->set(function);
}

// hotfix(class, name, function) or hotfix(class, {name = function, ...}); nil, or false in a table,
// brings the built-in body back.
void replaceMethods(lua_State* L) {
  NativeCall call(L, 1, lua_gettop(L));
  const ClassInfo* kind = signature::read<const ClassInfo*>(call, 0);
  if (!kind) throw NativeError("hotfix needs a class");
  if (!lua_istable(L, 2)) return replaceMethod(*kind, readText(L, 2), readFunction(L, 3));
  lua_pushnil(L);
  while (lua_next(L, 2)) {
    auto function = lua_toboolean(L, -1) ? readFunction(L, -1) : nullptr;
    if (lua_type(L, -2) == LUA_TSTRING) replaceMethod(*kind, readText(L, -2), function);
    lua_pop(L, 1);
  }
}

int hotfixMethods(lua_State* L) {
  return guardedCall(L, [L] {
    try {
      replaceMethods(L);
    } catch (const WrongValue& error) {
      throw NativeError(std::string("hotfix: ") + error.what());
    }
    return 0;
  });
}

}  // namespace

void bindHotfix(lua_State* L) {
  lua_pushcfunction(L, hotfixMethods);
  lua_setglobal(L, "hotfix");
}

}  // namespace engine::script
