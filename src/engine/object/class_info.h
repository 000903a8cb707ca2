// What is known of a class by name: its base, fields and methods, and the constants of
// enumerations. `description.h` writes it.
#pragma once

#include <cstring>
#include <deque>
#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/object/hotfix.h"
#include "engine/object/value.h"

namespace engine {

// A member or function pointer of any type.
struct MemberPointer {
  alignas(void*) std::byte bytes[2 * sizeof(void*)];
  template <class M>
  M as() const {
    M pointer;
    std::memcpy(&pointer, bytes, sizeof(M));
    return pointer;
  }
};

// What all methods of one signature have in common.
struct MethodCode {
  bool isStatic = false;
  void (*run)(const MemberPointer& member, void* self, Call& call) = nullptr;
  const TypeInfo& (*result)() = nullptr;
  const ParameterInfo* parameters = nullptr;
  int parameterCount = 0;
};

struct MethodInfo : MethodCode {
  std::string_view name;
  MemberPointer member{};
  HookSlot* hook = nullptr;          // of replaceable classes
  std::vector<Value> defaultValues;  // of the last parameters

  void operator()(void* self, Call& call) const { run(member, self, call); }
  MethodInfo& defaults(std::vector<Value> values) {
    defaultValues = std::move(values);
    return *this;
  }
};

struct FieldInfo {
  std::string_view name;
  const TypeInfo* type = nullptr;
  bool isStatic = false;
  bool isStored = false;            // written into templates and copied with its object
  ptrdiff_t offset = 0;             // of a plain field
  void* place = nullptr;            // of a static one
  const MethodInfo* get = nullptr;  // of a property
  const MethodInfo* set = nullptr;  // none when read-only

  bool isProperty() const { return get != nullptr; }
  void* address(void* self) const {
    return isStatic ? place : static_cast<std::byte*>(self) + offset;
  }
  FieldInfo& stored(bool yes = true) {
    isStored = yes;
    return *this;
  }
};

// What the compiler knows of a class, beside its description.
struct ClassFacts {
  const std::type_info* cppType = nullptr;
  bool isObject = false;
  bool isReplaceable = false;
  const TypeInfo* type = nullptr;
  void* (*toInterface)(Object&) = nullptr;  // of interfaces
  Ref<Object> (*make)() = nullptr;
  uint32_t componentHooks = 0, interfaceHooks = 0;
  HookSlot* constructorHook = nullptr;
  void (*describe)(ClassInfo& info) = nullptr;
};

class ClassInfo {
 public:
  // Runs the description. The class lives as long as the program.
  static const ClassInfo& describe(const ClassFacts& facts);

  std::string_view name() const { return name_; }          // "CardTable"
  std::string_view fullName() const { return fullName_; }  // "Kvrn.Game.CardTable"
  const ClassInfo* base() const { return base_; }
  const std::vector<const ClassInfo*>& interfaces() const { return interfaces_; }
  const std::vector<const ClassInfo*>& requiredComponents() const { return required_; }
  const std::deque<FieldInfo>& fields() const { return fields_; }         // own ones, as declared
  const std::deque<MethodInfo>& methods() const { return methods_; }      // own ones, as declared
  const std::deque<MethodInfo>& accessors() const { return accessors_; }  // of the properties
  const std::deque<MethodInfo>& constructors() const { return constructors_; }
  HookSlot* constructorHook() const { return facts_.constructorHook; }
  bool isReplaceable() const { return facts_.isReplaceable; }
  bool isObject() const { return facts_.isObject; }
  const TypeInfo* type() const { return facts_.type; }  // of plain types held by value
  const std::type_info& cppType() const { return *facts_.cppType; }
  uint32_t componentHooks() const { return facts_.componentHooks; }
  // Which operations of an interface with many of them the class overrides, as bits.
  uint32_t interfaceHooks() const { return facts_.interfaceHooks; }

  // Classes and interfaces, itself included.
  bool isA(const ClassInfo& kind) const {
    if (kind.depth_ < ancestors_.size()) {
      if (ancestors_[kind.depth_] == &kind) return true;
    }
    return kind.facts_.toInterface && hasInterface(kind);
  }

  // The object as the methods of this class or interface take it.
  void* selfOf(Object& object) const {
    return facts_.toInterface ? facts_.toInterface(object) : &object;
  }

  // Of this class or one above it; null when there is none.
  const FieldInfo* field(std::string_view name) const;
  const MethodInfo* method(std::string_view name) const;
  // The overloads of one name, own class first.
  std::vector<const MethodInfo*> overloads(std::string_view name) const;

  bool canMake() const { return facts_.make != nullptr; }
  // A new object, for classes made without arguments. Throws for others.
  Ref<Object> make() const;

  // By full name, then by plain name. `find` throws for an unknown one.
  static const ClassInfo& find(std::string_view name);
  static const ClassInfo* tryFind(std::string_view name);
  static const std::vector<const ClassInfo*>& all();

 private:
  friend class ClassBuilder;
  explicit ClassInfo(const ClassFacts& facts) : facts_(facts) {}

  bool hasInterface(const ClassInfo& kind) const;

  const ClassFacts facts_;

  std::string_view name_, fullName_;
  const ClassInfo* base_ = nullptr;
  std::vector<const ClassInfo*> ancestors_;  // from the root down to itself
  size_t depth_ = 0;
  std::vector<const ClassInfo*> interfaces_, required_;
  std::deque<FieldInfo> fields_;
  std::deque<MethodInfo> methods_, accessors_, constructors_;
  std::unordered_multimap<std::string_view, const MethodInfo*> methodsByName_;
  std::unordered_map<std::string_view, const FieldInfo*> fieldsByName_;
};

// Names the constants of an enumeration; made once, as a static object beside its users:
//   static const Enumeration names("Blend", constants<Blend::None, Blend::Alpha>);
class Enumeration {
 public:
  struct Constant {
    std::string_view name;
    int64_t number;
    const TypeInfo* type;
    template <class E>
    Constant(std::string_view constantName, E constant)
        : name(constantName), number(static_cast<int64_t>(constant)), type(&typeOf<E>()) {}
  };

  Enumeration(const char* fullName, std::initializer_list<Constant> constants)
      : Enumeration(fullName, std::span(constants.begin(), constants.size())) {}
  Enumeration(const char* fullName, std::span<const Constant> constants);

  std::string_view fullName() const { return fullName_; }
  const std::vector<std::pair<std::string_view, int64_t>>& values() const { return values_; }
  // None when unknown; "" for a number without a name.
  std::optional<int64_t> number(std::string_view name) const;
  std::string_view name(int64_t number) const;
  static const std::vector<const Enumeration*>& all();

 private:
  std::string_view fullName_;
  std::vector<std::pair<std::string_view, int64_t>> values_;
};

// --- By name ---

// Reads or writes a field or property, or a part of one: "position.x", "materials.2". Throws for an
// unknown name.
Value getField(Object& object, std::string_view path);
void setField(Object& object, std::string_view path, const Value& value);

// Calls a method by name with the arguments it takes: one that wants fewer gets fewer. False when
// there is no such method.
bool callMethod(Object& object, std::string_view name, const std::vector<Value>& arguments = {},
                Value* result = nullptr);

}  // namespace engine
