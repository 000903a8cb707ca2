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

struct MethodInfo {
  std::string_view name;
  bool isStatic = false;
  void (*run)(const MemberPointer& member, void* self, Call& call) = nullptr;
  MemberPointer member{};
  const TypeInfo& (*result)() = nullptr;
  const ParameterInfo* parameters = nullptr;
  int parameterCount = 0;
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

class ClassInfo {
 public:
  std::string_view name() const { return name_; }          // "CardTable"
  std::string_view fullName() const { return fullName_; }  // "Kvrn.Game.CardTable"
  const ClassInfo* base() const { return base_; }
  const std::vector<const ClassInfo*>& interfaces() const { return interfaces_; }
  const std::vector<const ClassInfo*>& requiredComponents() const { return required_; }
  const std::deque<FieldInfo>& fields() const { return fields_; }     // own ones, as declared
  const std::deque<MethodInfo>& methods() const { return methods_; }  // own ones, as declared
  const std::deque<MethodInfo>& accessors() const { return accessors_; }  // of the properties
  const std::deque<MethodInfo>& constructors() const { return constructors_; }
  HookSlot* constructorHook() const { return constructorHook_; }
  bool isReplaceable() const { return isReplaceable_; }
  bool isObject() const { return isObject_; }
  const TypeInfo* type() const { return type_; }  // of plain types held by value
  uint32_t componentHooks() const { return componentHooks_; }

  // Classes and interfaces, itself included.
  bool isA(const ClassInfo& kind) const {
    if (kind.depth_ < ancestors_.size()) {
      if (ancestors_[kind.depth_] == &kind) return true;
    }
    return kind.isInterface_ && hasInterface(kind);
  }

  // The object as the methods of this class or interface take it.
  void* selfOf(Object& object) const { return toInterface_ ? toInterface_(object) : &object; }

  // Of this class or one above it; null when there is none.
  const FieldInfo* field(std::string_view name) const;
  const MethodInfo* method(std::string_view name) const;
  // The overloads of one name, own class first.
  std::vector<const MethodInfo*> overloads(std::string_view name) const;

  bool canMake() const { return make_ != nullptr; }
  // A new object, for classes made without arguments. Throws for others.
  Ref<Object> make() const;

  // By full name, then by plain name. `find` throws for an unknown one.
  static const ClassInfo& find(std::string_view name);
  static const ClassInfo* tryFind(std::string_view name);
  static const std::vector<const ClassInfo*>& all();
  // Puts class-wide state back to what it was at the start of the program.
  static void resetAll();

 private:
  template <class T>
  friend class Class;
  template <class T>
  friend const ClassInfo& classOf();

  bool hasInterface(const ClassInfo& kind) const;
  void finish();

  std::string_view name_, fullName_;
  const ClassInfo* base_ = nullptr;
  std::vector<const ClassInfo*> ancestors_;  // from the root down to itself
  size_t depth_ = 0;
  std::vector<const ClassInfo*> interfaces_, required_;
  std::deque<FieldInfo> fields_;
  std::deque<MethodInfo> methods_, accessors_, constructors_;
  std::unordered_multimap<std::string_view, const MethodInfo*> methodsByName_;
  std::unordered_map<std::string_view, const FieldInfo*> fieldsByName_;
  HookSlot* constructorHook_ = nullptr;
  bool isReplaceable_ = false;
  bool isObject_ = false;
  bool isInterface_ = false;
  const TypeInfo* type_ = nullptr;
  uint32_t componentHooks_ = 0;
  void* (*toInterface_)(Object&) = nullptr;
  Ref<Object> (*make_)() = nullptr;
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

template <class T, class R, class C, class... A>
MethodInfo method(R (C::*member)(A...)) {
  using Base = CallBase<T>;
  return {{},
          false,
          &Methods<R, A...>::template member<Base>,
          pointer(static_cast<R (Base::*)(A...)>(static_cast<R (T::*)(A...)>(member))),
          &signature::parameterType<R>,
          signature::parameters<A...>,
          sizeof...(A)};
}
template <class T, class R, class C, class... A>
MethodInfo method(R (C::*member)(A...) const) {
  using Base = CallBase<T>;
  return {{},
          false,
          &Methods<R, A...>::template constMember<Base>,
          pointer(static_cast<R (Base::*)(A...) const>(static_cast<R (T::*)(A...) const>(member))),
          &signature::parameterType<R>,
          signature::parameters<A...>,
          sizeof...(A)};
}
template <class T, class R, class... A>
MethodInfo method(R (*function)(A...)) {
  return {{},
          true,
          &Methods<R, A...>::function,
          pointer(function),
          &signature::parameterType<R>,
          signature::parameters<A...>,
          sizeof...(A)};
}
template <class T, class R, class Self, class... A>
MethodInfo extension(R (*function)(Self, A...)) {
  static_assert(std::is_reference_v<Self>, "the object comes by reference");
  return {{},
          false,
          &Methods<R, A...>::template extension<Self>,
          pointer(function),
          &signature::parameterType<R>,
          signature::parameters<A...>,
          sizeof...(A)};
}

}  // namespace classes

// What a `describe` fills in.
template <class T>
class Class {
 public:
  explicit Class(ClassInfo& info) : info_(info) {}

  Class& name(const char* fullName) {
    (void)&classes::Registration<T>::done;
    info_.fullName_ = fullName;
    info_.name_ = info_.fullName_.substr(info_.fullName_.rfind('.') + 1);
    return *this;
  }
  template <class B>
  Class& base() {
    static_assert(std::is_base_of_v<B, T>);
    info_.base_ = &classOf<B>();
    return *this;
  }
  template <class I>
  Class& implements() {
    static_assert(std::is_base_of_v<I, T>);
    info_.interfaces_.push_back(&classOf<I>());
    return *this;
  }
  // Components that are added before this one when the object lacks them.
  template <class C>
  Class& needs() {
    info_.required_.push_back(&classOf<C>());
    return *this;
  }
  // What `ClassInfo::resetAll` runs.
  Class& reset(void (*function)()) {
    info_.reset_ = function;
    return *this;
  }

  // A data member, static or not. A plain one is stored unless said otherwise.
  template <auto M>
  FieldInfo& field(const char* name) {
    FieldInfo field;
    field.name = name;
    if constexpr (std::is_member_object_pointer_v<decltype(M)>) {
      using Type = std::remove_cvref_t<decltype(std::declval<T&>().*M)>;
      field.type = &typeOf<Type>();
      field.offset = std::bit_cast<ptrdiff_t>(static_cast<Type T::*>(M));
      field.isStored = true;
    } else {
      using Type = std::remove_pointer_t<decltype(M)>;
      field.type = &typeOf<std::remove_cv_t<Type>>();
      field.place = const_cast<std::remove_cv_t<Type>*>(M);
      field.isStatic = true;
    }
    return info_.fields_.emplace_back(field);
  }

  // A value behind a getter and, where it can be written, a setter: member functions, static ones,
  // or lambdas that take the object first. Not stored unless said so.
  template <auto Get, auto Set = nullptr>
  FieldInfo& property(const char* name) {
    FieldInfo field;
    field.name = name;
    field.get = &accessor<Get>("get_", name);
    field.type = &field.get->result();
    field.isStatic = field.get->isStatic;
    if constexpr (!std::is_same_v<decltype(Set), std::nullptr_t>) {
      field.set = &accessor<Set>("set_", name);
    }
    return info_.fields_.emplace_back(field);
  }

  // A member function, a static one, or a lambda that takes the object first. Several of one name
  // are overloads.
  template <auto M>
  MethodInfo& method(const char* name) {
    return add<M>(info_.methods_, name);
  }

  // A static function written as a lambda.
  template <auto M>
  MethodInfo& function(const char* name) {
    MethodInfo info = classes::method<T>(+M);
    info.name = name;
    return info_.methods_.emplace_back(info);
  }

  // What `Class(arguments)` makes in a script.
  template <class... A>
  MethodInfo& constructor() {
    MethodInfo info = classes::method<T>(&construct<A...>);
    info.name = "new";
    return info_.constructors_.emplace_back(info);
  }

 private:
  template <auto M>
  MethodInfo& add(std::deque<MethodInfo>& to, std::string_view name) {
    MethodInfo info;
    if constexpr (std::is_class_v<decltype(M)>) {
      info = classes::extension<T>(+M);
    } else {
      info = classes::method<T>(M);
      if constexpr (requires { T::replaceable; }) info.hook = &hotfix<M>;
    }
    info.name = name;
    return to.emplace_back(info);
  }
  template <auto M>
  MethodInfo& accessor(const char* prefix, const char* name) {
    return add<M>(info_.accessors_, keepName(std::string(prefix) + name));
  }
  static std::string_view keepName(std::string name);

  template <class... A>
  static auto construct(A... arguments);

  ClassInfo& info_;
};

namespace classes {
// Texts that live as long as the program.
std::string_view keep(std::string text);
}  // namespace classes

template <class T>
std::string_view Class<T>::keepName(std::string name) {
  return classes::keep(std::move(name));
}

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

template <class T>
const ClassInfo& classOf() {
  static const ClassInfo* const info = [] {
    static ClassInfo made;
    constexpr bool isObject = std::is_base_of_v<Object, T>;
    made.isObject_ = isObject;
    made.isReplaceable_ = requires { T::replaceable; };
    if constexpr (!isObject) {
      if constexpr (std::is_polymorphic_v<T>) {
        made.isInterface_ = true;
        made.toInterface_ = [](Object& object) -> void* { return dynamic_cast<T*>(&object); };
      } else {
        made.type_ = &typeOf<T>();
      }
    }
    if constexpr (isObject && std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
      made.make_ = [] { return Ref<Object>(make<T>()); };
    }
    if constexpr (requires { typename T::ComponentHooks; }) {
      made.componentHooks_ = T::ComponentHooks::template of<T>();
    }
    if constexpr (requires { T::replaceable; }) made.constructorHook_ = &constructorHotfix<T>;
    Class<T> description(made);
    Description<T>::apply(description);
    if constexpr (isObject && !std::is_same_v<T, Object>) {
      if (!made.base_) made.base_ = &classOf<Object>();
    }
    made.finish();
    return &made;
  }();
  return *info;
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
