// Lists and maps as scripts see them: live, counted from 0.
#pragma once

#include <lua.hpp>

#include "engine/object/description.h"

namespace engine::script {

bool isContainer(const TypeInfo& type);

// A view of a field; its owner is at stack place `owner`, unless the field is a static one.
void pushView(lua_State* L, const FieldInfo& field, int owner);
// A copy that belongs to the scripts.
void pushContainer(lua_State* L, const TypeInfo& type, const void* place);

// The container at a stack place, null when there is none. Throws when its owner is gone.
void* containerAt(lua_State* L, int index, const TypeInfo*& type);

}  // namespace engine::script
