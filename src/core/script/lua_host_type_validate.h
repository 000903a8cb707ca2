// Checks of what scripts pass to the client.
#pragma once

#include "engine/object/description.h"
#include "engine/script/native_call.h"

namespace kvrn {

using namespace engine;

class LuaHostTypeValidate {
 public:
  static void describe(Class<LuaHostTypeValidate>& c);

  // One error line with the scripts' stack when the object is missing.
  static void CheckGameObject(Object* object);

  // Throws unless a script value of that kind can become a T.
  template <class T>
  static void Valid(ScriptKind actualType) {
    valid(typeOf<T>(), actualType);
  }

 private:
  static void valid(const TypeInfo& type, ScriptKind actualType);
};

}  // namespace kvrn
