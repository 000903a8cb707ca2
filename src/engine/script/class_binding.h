// Described classes as scripts see them.
#pragma once

#include <lua.hpp>

#include "engine/object/description.h"

namespace engine::script {

// The metatable of the class's objects or values.
void pushMetatable(lua_State* L, const ClassInfo& kind);
// The table that stands for the class itself.
void pushClass(lua_State* L, const ClassInfo& kind);
// The class that a table stands for, null when it doesn't.
const ClassInfo* classAt(lua_State* L, int index);

// Puts all classes, enumerations and the function `hotfix` into the global table.
void bindClasses(lua_State* L);
void bindHotfix(lua_State* L);
// Lets scripts add functions up; see function_list.cpp.
void bindFunctionLists(lua_State* L);

}  // namespace engine::script
