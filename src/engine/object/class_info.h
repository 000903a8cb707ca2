// One description per class: its names, base, fields and methods, for scripts, stored templates,
// animations, searches by name and replaceable methods.
//
//   void CardTable::describe(Class<CardTable>& c) {
//     c.name("Kvrn.Game.CardTable").base<Component>();
//     c.field<&CardTable::handRadius>("handRadius");
//     c.method<&CardTable::Deal>("Deal").defaults({0.5});
//   }
//
// A class that describes itself is known by name from the start of the program; the description
// runs when somebody first asks for it.
#pragma once

#include <bit>
#include <cstring>
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/object/hotfix.h"
#include "engine/object/signature.h"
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
  // Puts class-wide state back to what it was at the start of the program.
  static void resetAll();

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
  void (*reset_)() = nullptr;
};

// Names the constants of an enumeration; made once, as a static object beside its users:
//   static Enumeration names("Blend", {{"None", Blend::None}, {"Alpha", Blend::Alpha}});
class Enumeration {
 public:
  struct Constant {
    std::string_view name;
    int64_t number;
    const TypeInfo* type;
    template <class E>
    Constant(const char* constantName, E constant)
        : name(constantName), number(static_cast<int64_t>(constant)), type(&typeOf<E>()) {}
  };

  Enumeration(const char* fullName, std::initializer_list<Constant> constants);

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

template <class T>
class Class;

// Where a type's description is. Types that can't have a member for it specialise this.
template <class T>
struct Description {
  static void apply(Class<T>& c) { T::describe(c); }
};

namespace classes {

// Texts that live as long as the program.
std::string_view keep(std::string text);

using ClassOf = const ClassInfo& (*)();
bool add(ClassOf classOf);

// Exists as soon as a description of T is compiled into the program.
template <class T>
struct Registration {
  static inline const bool done = add(&classOf<T>);
};

template <class R, class... A>
struct Methods {
  template <class C>
  static void member(const MemberPointer& member, void* self, Call& call) {
    auto method = member.as<R (C::*)(A...)>();
    auto* object = static_cast<C*>(self);
    signature::invoke<R, A...>(
        call, [&](auto&&... a) -> R { return (object->*method)(static_cast<A>(a)...); },
        std::index_sequence_for<A...>());
  }
  template <class C>
  static void constMember(const MemberPointer& member, void* self, Call& call) {
    auto method = member.as<R (C::*)(A...) const>();
    auto* object = static_cast<const C*>(self);
    signature::invoke<R, A...>(
        call, [&](auto&&... a) -> R { return (object->*method)(static_cast<A>(a)...); },
        std::index_sequence_for<A...>());
  }
  static void function(const MemberPointer& member, void*, Call& call) {
    signature::invoke<R, A...>(call, member.as<R (*)(A...)>(), std::index_sequence_for<A...>());
  }
  // A function that takes its object as first parameter.
  template <class Self>
  static void extension(const MemberPointer& member, void* self, Call& call) {
    auto function = member.as<R (*)(Self, A...)>();
    auto& object = *static_cast<std::remove_reference_t<Self>*>(self);
    signature::invoke<R, A...>(
        call, [&](auto&&... a) -> R { return function(object, static_cast<A>(a)...); },
        std::index_sequence_for<A...>());
  }
};

template <class M>
MemberPointer pointer(M member) {
  static_assert(sizeof(M) <= sizeof(MemberPointer));
  MemberPointer result{};
  std::memcpy(result.bytes, &member, sizeof(M));
  return result;
}

// Methods of objects are called through the root class, so that all classes share the code of one
// signature.
template <class T>
using CallBase = std::conditional_t<std::is_base_of_v<Object, T>, Object, T>;

template <auto run, bool isStatic, class R, class... A>
inline constexpr MethodCode code{isStatic, run, &signature::parameterType<R>,
                                 signature::parameters<A...>, sizeof...(A)};

struct Method {
  const MethodCode& code;
  MemberPointer member;
};

template <class T, class R, class C, class... A>
Method method(R (C::*member)(A...)) {
  using Base = CallBase<T>;
  return {code<&Methods<R, A...>::template member<Base>, false, R, A...>,
          pointer(static_cast<R (Base::*)(A...)>(static_cast<R (T::*)(A...)>(member)))};
}
template <class T, class R, class C, class... A>
Method method(R (C::*member)(A...) const) {
  using Base = CallBase<T>;
  return {code<&Methods<R, A...>::template constMember<Base>, false, R, A...>,
          pointer(static_cast<R (Base::*)(A...) const>(static_cast<R (T::*)(A...) const>(member)))};
}
template <class T, class R, class... A>
Method method(R (*function)(A...)) {
  return {code<&Methods<R, A...>::function, true, R, A...>, pointer(function)};
}
template <class T, class R, class Self, class... A>
Method extension(R (*function)(Self, A...)) {
  static_assert(std::is_reference_v<Self>, "the object comes by reference");
  return {code<&Methods<R, A...>::template extension<Self>, false, R, A...>, pointer(function)};
}

}  // namespace classes

// The part of `Class` that is the same for all types.
class ClassBuilder {
 public:
  explicit ClassBuilder(ClassInfo& info) : info_(info) {}

 protected:
  struct Accessor {
    classes::Method method;
    HookSlot* hook;
  };

  void setName(const char* fullName);
  void setBase(const ClassInfo& base);
  void addInterface(const ClassInfo& interface);
  void addNeed(const ClassInfo& component);
  void setReset(void (*function)());
  FieldInfo& addField(const char* name, const TypeInfo& type, ptrdiff_t offset);
  FieldInfo& addStatic(const char* name, const TypeInfo& type, void* place);
  FieldInfo& addProperty(const char* name, const Accessor& get, const Accessor* set);
  MethodInfo& addMethod(const char* name, const classes::Method& method, HookSlot* hook);
  MethodInfo& addConstructor(const classes::Method& method);

 private:
  const MethodInfo* addAccessor(const char* prefix, const char* name, const Accessor& accessor);

  ClassInfo& info_;
};

// What a `describe` fills in.
template <class T>
class Class : ClassBuilder {
 public:
  using ClassBuilder::ClassBuilder;

  Class& name(const char* fullName) {
    (void)&classes::Registration<T>::done;
    setName(fullName);
    return *this;
  }
  template <class B>
  Class& base() {
    static_assert(std::is_base_of_v<B, T>);
    setBase(classOf<B>());
    return *this;
  }
  template <class I>
  Class& implements() {
    static_assert(std::is_base_of_v<I, T>);
    addInterface(classOf<I>());
    return *this;
  }
  // Components that are added before this one when the object lacks them.
  template <class C>
  Class& needs() {
    addNeed(classOf<C>());
    return *this;
  }
  // What `ClassInfo::resetAll` runs.
  Class& reset(void (*function)()) {
    setReset(function);
    return *this;
  }

  // A data member, static or not; constants are read-only. A plain one is stored unless said
  // otherwise.
  template <auto M>
  FieldInfo& field(const char* name) {
    if constexpr (std::is_member_object_pointer_v<decltype(M)>) {
      using Type = std::remove_cvref_t<decltype(std::declval<T&>().*M)>;
      return addField(name, typeOf<Type>(), std::bit_cast<ptrdiff_t>(static_cast<Type T::*>(M)));
    } else if constexpr (std::is_const_v<std::remove_pointer_t<decltype(M)>>) {
      auto read = +[]() -> decltype(*M) { return *M; };
      return addProperty(name, {classes::method<T>(read), nullptr}, nullptr);
    } else {
      return addStatic(name, typeOf<std::remove_pointer_t<decltype(M)>>(), M);
    }
  }

  // A value behind a getter and, where it can be written, a setter: member functions, static ones,
  // or lambdas that take the object first. Not stored unless said so.
  template <auto Get, auto Set = nullptr>
  FieldInfo& property(const char* name) {
    Accessor get{codeOf<Get>(), hookOf<Get>()};
    if constexpr (std::is_same_v<decltype(Set), std::nullptr_t>) {
      return addProperty(name, get, nullptr);
    } else {
      Accessor set{codeOf<Set>(), hookOf<Set>()};
      return addProperty(name, get, &set);
    }
  }

  // A member function, a static one, or a lambda that takes the object first. Several of one name
  // are overloads.
  template <auto M>
  MethodInfo& method(const char* name) {
    return addMethod(name, codeOf<M>(), hookOf<M>());
  }

  // A static function written as a lambda.
  template <auto M>
  MethodInfo& function(const char* name) {
    return addMethod(name, classes::method<T>(+M), nullptr);
  }

  // What `Class(arguments)` makes in a script.
  template <class... A>
  MethodInfo& constructor() {
    return addConstructor(classes::method<T>(&construct<A...>));
  }
  // The same by a lambda that answers it.
  template <auto F>
  MethodInfo& constructor() {
    return addConstructor(classes::method<T>(+F));
  }

 private:
  template <auto M>
  static classes::Method codeOf() {
    if constexpr (std::is_class_v<decltype(M)>)
      return classes::extension<T>(+M);
    else
      return classes::method<T>(M);
  }
  template <auto M>
  static HookSlot* hookOf() {
    if constexpr (!std::is_class_v<decltype(M)> && requires { T::replaceable; })
      return &hotfix<M>;
    else
      return nullptr;
  }

  template <class... A>
  static auto construct(A... arguments);
};

// --- Making and telling kinds ---

// A new object, owned by the reference that is returned until somebody else takes one.
template <class T, class... A>
Ref<T> make(A&&... arguments) {
  announceClass(classOf<T>());
  return Ref<T>::adopt(new T(std::forward<A>(arguments)...));
}

template <class T>
template <class... A>
auto Class<T>::construct(A... arguments) {
  if constexpr (std::is_base_of_v<Object, T>)
    return make<T>(std::forward<A>(arguments)...);
  else
    return T(std::forward<A>(arguments)...);
}

namespace classes {

template <class T>
constexpr ClassFacts factsOf() {
  ClassFacts facts;
  facts.isObject = std::is_base_of_v<Object, T>;
  facts.isReplaceable = requires { T::replaceable; };
  if constexpr (!std::is_base_of_v<Object, T>) {
    if constexpr (std::is_polymorphic_v<T>)
      facts.toInterface = [](Object& object) -> void* { return dynamic_cast<T*>(&object); };
    else
      facts.type = &typeOf<T>();
  } else if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
    facts.make = [] { return Ref<Object>(engine::make<T>()); };
  }
  if constexpr (requires { typename T::ComponentHooks; }) {
    facts.componentHooks = T::ComponentHooks::template of<T>();
  }
  if constexpr (requires { typename T::InterfaceHooks; }) {
    facts.interfaceHooks = T::InterfaceHooks::template of<T>();
  }
  if constexpr (requires { T::replaceable; }) facts.constructorHook = &constructorHotfix<T>;
  facts.describe = [](ClassInfo& info) {
    Class<T> description(info);
    Description<T>::apply(description);
  };
  return facts;
}

}  // namespace classes

template <class T>
const ClassInfo& classOf() {
  static const ClassInfo& info = ClassInfo::describe(classes::factsOf<T>());
  return info;
}

template <class U>
U* cast(Object* object) {
  if constexpr (std::is_base_of_v<Object, U>) {
    return object && object->classInfo().isA(classOf<U>()) ? static_cast<U*>(object) : nullptr;
  } else {
    return dynamic_cast<U*>(object);
  }
}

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

#include "engine/object/value_types.h"
