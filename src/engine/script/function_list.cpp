// `f + g` is a function that calls both, `f - g` one that no longer calls g; nil stands for no
// function. So a field that holds one function takes several listeners:
//   view.onMoved = view.onMoved + listener
#include "engine/script/class_binding.h"

namespace engine::script {

namespace {

// No C++ object lives in these functions, so they raise errors directly.

int callAll(lua_State* L) {
  int arguments = lua_gettop(L);
  auto count = static_cast<lua_Integer>(lua_rawlen(L, lua_upvalueindex(1)));
  for (lua_Integer i = 1; i <= count; ++i) {
    lua_settop(L, arguments);  // the last one's results are the answer
    luaL_checkstack(L, arguments + 1, nullptr);
    lua_rawgeti(L, lua_upvalueindex(1), i);
    for (int a = 1; a <= arguments; ++a) lua_pushvalue(L, a);
    lua_call(L, arguments, LUA_MULTRET);
  }
  return lua_gettop(L) - arguments;
}

// Appends the functions that an operand stands for to the table on top.
void appendFunctions(lua_State* L, int operand) {
  auto count = static_cast<lua_Integer>(lua_rawlen(L, -1));
  if (lua_isnil(L, operand)) return;
  luaL_checktype(L, operand, LUA_TFUNCTION);
  if (lua_tocfunction(L, operand) != callAll) {
    lua_pushvalue(L, operand);
    lua_rawseti(L, -2, count + 1);
    return;
  }
  lua_getupvalue(L, operand, 1);
  for (lua_Integer i = 1, n = static_cast<lua_Integer>(lua_rawlen(L, -1)); i <= n; ++i) {
    lua_rawgeti(L, -1, i);
    lua_rawseti(L, -3, count + i);
  }
  lua_pop(L, 1);
}

// Turns the table on top into one function.
int answer(lua_State* L) {
  switch (lua_rawlen(L, -1)) {
    case 0:
      lua_pushnil(L);
      break;
    case 1:
      lua_rawgeti(L, -1, 1);
      break;
    default:
      lua_pushcclosure(L, callAll, 1);
  }
  return 1;
}

int add(lua_State* L) {
  lua_newtable(L);
  appendFunctions(L, 1);
  appendFunctions(L, 2);
  return answer(L);
}

// Takes away the last place where the functions of the second stand in a row in the first.
int subtract(lua_State* L) {
  lua_newtable(L);
  appendFunctions(L, 1);
  lua_newtable(L);
  appendFunctions(L, 2);
  const int all = 3, gone = 4;
  auto length = static_cast<lua_Integer>(lua_rawlen(L, all));
  auto count = static_cast<lua_Integer>(lua_rawlen(L, gone));
  auto isAt = [&](lua_Integer start) {
    bool same = true;
    for (lua_Integer i = 1; i <= count && same; ++i) {
      lua_rawgeti(L, all, start + i);
      lua_rawgeti(L, gone, i);
      same = lua_rawequal(L, -1, -2);
      lua_pop(L, 2);
    }
    return same;
  };
  lua_Integer start = length - count;
  while (start >= 0 && !isAt(start)) --start;
  if (start >= 0) {
    for (lua_Integer i = start + 1; i <= length; ++i) {
      lua_rawgeti(L, all, i + count);
      lua_rawseti(L, all, i);
    }
  }
  lua_pop(L, 1);
  return answer(L);
}

}  // namespace

void bindFunctionLists(lua_State* L) {
  lua_pushcfunction(L, add);  // any function: all share one metatable
  lua_newtable(L);
  lua_pushcfunction(L, add);
  lua_setfield(L, -2, "__add");
  lua_pushcfunction(L, subtract);
  lua_setfield(L, -2, "__sub");
  lua_setmetatable(L, -2);
  lua_pop(L, 1);
}

}  // namespace engine::script
