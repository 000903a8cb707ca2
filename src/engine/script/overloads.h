// What a script calls by one name: a method with all its overloads.
#pragma once

#include <lua.hpp>

#include "engine/object/description.h"

namespace engine::script {

class Overloads {
 public:
  Overloads(const ClassInfo& kind, std::string_view name,
            const std::vector<const MethodInfo*>& methods, bool isStatic);
  Overloads(const Overloads&) = delete;

  // Runs the overload that fits the arguments from stack place `first` on; answers the number of
  // results. Throws NativeError when none fits.
  int run(lua_State* L, int first, void* self) const;
  // The same, with the object itself at stack place 1.
  int runOnObject(lua_State* L) const;

  const ClassInfo& kind;
  const std::string_view name;

 private:
  struct Form {
    const MethodInfo* method;
    std::vector<const TypeInfo*> arguments;
    bool takesAnything = false;  // reads its arguments itself
    bool changesAny = false;     // of those that it is given
    int needed() const { return static_cast<int>(arguments.size() - method->defaultValues.size()); }
    // How far the arguments are from those it asks for; -1 when they don't fit.
    int distance(lua_State* L, int first, int count) const;
    // Puts the defaults where arguments are missing; answers how many there are now.
    int fillDefaults(lua_State* L, int first, int count) const;
    // A vector or curve that the method changes is changed in the script's hands, too.
    void changeArguments(lua_State* L, int first, int count) const;
  };
  const Form& choose(lua_State* L, int first, int count) const;

  std::vector<Form> forms_;
  // The only form that takes that many arguments; null where their kinds decide.
  std::vector<const Form*> byCount_;
};

}  // namespace engine::script
