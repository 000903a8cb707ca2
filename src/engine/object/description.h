// One description per class: its names, base, fields and methods, for scripts, stored templates,
// animations, searches by name and replaceable methods.
//
//   void CardTable::describe(Class<CardTable>& c) {
//     c.name("Kvrn.Game.CardTable").base<Component>();
//     c.fields<&CardTable::handRadius, &CardTable::deck>();
//     c.method<&CardTable::Deal>().defaults({0.5});
//   }
//
// A class that describes itself is known by name from the start of the program; the description
// runs when somebody first asks for it.
#pragma once

#include <array>
#include <bit>

#include "engine/object/class_info.h"
#include "engine/object/signature.h"

namespace engine {

template <class T>
class Class;

// Where a type's description is. Types that can't have a member for it specialise this.
template <class T>
struct Description {
  static void apply(Class<T>& c) { T::describe(c); }
};

namespace classes {

// What the code calls a member: "Deal" for &CardTable::Deal. Compilers tell it in the name of a
// function made for it, "... [with auto M = &kvrn::CardTable::Deal; ...]".
template <auto M>
constexpr std::string_view findName() {
  std::string_view text = __PRETTY_FUNCTION__;
  text.remove_prefix(text.find("M = "));
  // Of an unnamed namespace, clang says "(anonymous namespace)::".
  if (size_t at = text.find("namespace)"); at != text.npos) text.remove_prefix(at + 10);
  text = text.substr(0, text.find_first_of(";])"));
  size_t begin = 0, end = text.size();  // of what follows the last "::" outside of <...>
  for (size_t i = 0, depth = 0; i < text.size(); ++i) {
    if (text[i] == '<' && depth++ == 0) end = i;
    if (text[i] == '>') --depth;
    if (text[i] == ':' && depth == 0) begin = i + 1, end = text.size();
  }
  return text.substr(begin, end - begin);
}
// Keeps the letters alone: the long text stays out of the program.
template <auto M>
inline constexpr auto nameLetters = [] {
  std::array<char, findName<M>().size()> letters{};
  std::copy_n(findName<M>().data(), letters.size(), letters.data());
  return letters;
}();
template <auto M>
constexpr std::string_view nameOf() {
  static_assert(!std::is_class_v<decltype(M)>, "a lambda has no name: say one");
  return {nameLetters<M>.data(), nameLetters<M>.size()};
}

// Whether M is a member of class T; a plain function isn't. Compilers tell both names:
// "... [with T = kvrn::CardTable; auto M = kvrn::CardTable::Deal; ...]".
template <class T, auto M>
constexpr bool isMember() {
  const std::string_view text = __PRETTY_FUNCTION__;
  const size_t begin = text.find("T = ") + 4, end = text.find_first_of(";,", begin);
  const std::string_view type = text.substr(begin, end - begin);
  std::string_view member = text.substr(text.find("M = ", end) + 4);
  if (member.starts_with('&')) member.remove_prefix(1);
  return member.starts_with(type) && member.substr(type.size()).starts_with("::");
}

// A plain function as scripts call it, which may have replaced it.
template <auto F>
struct PlainFunction;
template <class R, class... A, R (*F)(A...)>
struct PlainFunction<F> {
  static R run(A... arguments) {
    if (auto& fix = hotfix<F>) return fix(arguments...);
    return F(std::forward<A>(arguments)...);
  }
};

// Texts that live as long as the program.
std::string_view keep(std::string text);

using ClassOf = const ClassInfo& (*)();
bool add(ClassOf classOf);

// Exists as soon as a description of T is compiled into the program.
template <class T>
struct Registration {
  static inline const bool done = add(&classOf<T>);
};

// Methods of objects are called through the root class, so that all classes share the code of one
// signature.
template <class T>
using CallBase = std::conditional_t<std::is_base_of_v<Object, T>, Object, T>;

template <class R, class... A>
struct Methods {
  // M is a member function, or a function that takes its object first.
  template <class M, class Self>
  static void ofObject(const MemberPointer& member, void* self, Call& call) {
    auto method = member.as<M>();
    auto& object = static_cast<Self&>(*static_cast<CallBase<Self>*>(self));
    signature::invoke<R, A...>(
        call, [&](auto&&... a) -> R { return std::invoke(method, object, static_cast<A>(a)...); },
        std::index_sequence_for<A...>());
  }
  static void function(const MemberPointer& member, void*, Call& call) {
    signature::invoke<R, A...>(call, member.as<R (*)(A...)>(), std::index_sequence_for<A...>());
  }
};

template <class M>
MemberPointer pointer(M member) {
  static_assert(sizeof(M) <= sizeof(MemberPointer));
  MemberPointer result{};
  std::memcpy(result.bytes, &member, sizeof(M));
  return result;
}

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
  using M = R (Base::*)(A...);
  return {code<&Methods<R, A...>::template ofObject<M, Base>, false, R, A...>,
          pointer(static_cast<M>(static_cast<R (T::*)(A...)>(member)))};
}
template <class T, class R, class C, class... A>
Method method(R (C::*member)(A...) const) {
  using Base = CallBase<T>;
  using M = R (Base::*)(A...) const;
  return {code<&Methods<R, A...>::template ofObject<M, const Base>, false, R, A...>,
          pointer(static_cast<M>(static_cast<R (T::*)(A...) const>(member)))};
}
template <class T, class R, class... A>
Method method(R (*function)(A...)) {
  return {code<&Methods<R, A...>::function, true, R, A...>, pointer(function)};
}
template <class T, class R, class Self, class... A>
Method extension(R (*function)(Self, A...)) {
  static_assert(std::is_reference_v<Self> && std::is_base_of_v<std::remove_cvref_t<Self>, T>,
                "an object of the class comes first, by reference");
  using M = R (*)(Self, A...);
  return {
      code<&Methods<R, A...>::template ofObject<M, std::remove_reference_t<Self>>, false, R, A...>,
      pointer(function)};
}
// A plain function that takes its object first.
template <class T, class R, class Self, class... A>
requires std::is_base_of_v<Object, Self> Method method(R (*function)(Self&, A...)) {
  return extension<T>(function);
}

}  // namespace classes

// The constants of an enumeration, each by its own name. Two of one number need their names said.
template <auto... constant>
inline const Enumeration::Constant constants[] = {{classes::nameOf<constant>(), constant}...};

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
  FieldInfo& addField(std::string_view name, const TypeInfo& type, ptrdiff_t offset);
  FieldInfo& addStatic(std::string_view name, const TypeInfo& type, void* place);
  FieldInfo& addProperty(std::string_view name, const Accessor& get, const Accessor* set);
  MethodInfo& addMethod(std::string_view name, const classes::Method& method, HookSlot* hook);
  MethodInfo& addConstructor(const classes::Method& method);

 private:
  const MethodInfo* addAccessor(const char* prefix, std::string_view name,
                                const Accessor& accessor);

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
    static_assert(std::is_base_of_v<B, T> && !std::is_same_v<B, T>);
    static_assert(std::is_base_of_v<Object, B> == std::is_base_of_v<Object, T>);
    setBase(classOf<B>());
    return *this;
  }
  template <class I>
  Class& implements() {
    static_assert(std::is_base_of_v<I, T> && !std::is_base_of_v<Object, I>);
    addInterface(classOf<I>());
    return *this;
  }
  // Components that are added before this one when the object lacks them.
  template <class C>
  Class& needs() {
    addNeed(classOf<C>());
    return *this;
  }

  // A data member, static or not; constants are read-only. A plain one is stored unless said
  // otherwise.
  template <auto M>
  FieldInfo& field(std::string_view name = classes::nameOf<M>()) {
    if constexpr (isConstantOfObject<M>()) {
      using Type = std::remove_cvref_t<decltype(std::declval<T&>().*M)>;
      return addProperty(name, {codeOf<[](T& self) -> Type { return self.*M; }>(), nullptr},
                         nullptr);
    } else if constexpr (std::is_member_object_pointer_v<decltype(M)>) {
      using Type = std::remove_cvref_t<decltype(std::declval<T&>().*M)>;
      // Counted from where the object begins, which needn't be its class's first base.
      auto member = static_cast<Type classes::CallBase<T>::*>(static_cast<Type T::*>(M));
      return addField(name, typeOf<Type>(), std::bit_cast<ptrdiff_t>(member));
    } else if constexpr (std::is_const_v<std::remove_pointer_t<decltype(M)>>) {
      auto read = +[]() -> decltype(*M) { return *M; };
      return addProperty(name, {classes::method<T>(read), nullptr}, nullptr);
    } else {
      return addStatic(name, typeOf<std::remove_pointer_t<decltype(M)>>(), M);
    }
  }
  // Several, each by its own name.
  template <auto... M>
  void fields() {
    (field<M>(), ...);
  }
  // Those that only hot fixes need to reach: they are neither stored nor copied.
  template <auto... M>
  void state() {
    (field<M>().stored(false), ...);
  }

  // A value behind a getter and, where it can be written, a setter: member functions, static ones,
  // or lambdas that take the object first. Not stored unless said so. Scripts get a copy of a list:
  // where they change one in place, describe a field.
  template <auto Get, auto Set = nullptr>
  FieldInfo& property(std::string_view name = classes::nameOf<Get>()) {
    Accessor get{codeOf<Get>(), hookOf<Get>()};
    if constexpr (std::is_same_v<decltype(Set), std::nullptr_t>) {
      return addProperty(name, get, nullptr);
    } else {
      Accessor set{codeOf<Set>(), hookOf<Set>()};
      return addProperty(name, get, &set);
    }
  }

  // A member function, a static one, a plain function, or a lambda that takes the object first.
  // Several of one name are overloads.
  // What only scripts call is best a plain function, `static` in its source file; one that takes a
  // T& first is called on the object. Scripts may replace it like a method, without a line of its
  // own that asks for the replacement.
  template <auto M>
  MethodInfo& method(std::string_view name = classes::nameOf<M>()) {
    return addMethod(name, codeOf<M>(), hookOf<M>());
  }
  template <auto... M>
  void methods() {
    (method<M>(), ...);
  }

  // A static function written as a lambda.
  template <auto M>
  MethodInfo& function(std::string_view name) {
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
  static constexpr bool isConstantOfObject() {
    if constexpr (std::is_member_object_pointer_v<decltype(M)>)
      return std::is_const_v<std::remove_reference_t<decltype(std::declval<T&>().*M)>>;
    else
      return false;
  }
  template <auto M>
  static classes::Method codeOf() {
    if constexpr (std::is_class_v<decltype(M)>)
      return classes::extension<T>(+M);
    else if constexpr (std::is_pointer_v<decltype(M)> && !classes::isMember<T, M>() &&
                       requires { T::replaceable; })
      return classes::method<T>(&classes::PlainFunction<M>::run);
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
  return Ref<T>::adopt(::new T(std::forward<A>(arguments)...));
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
  facts.cppType = &typeid(T);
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

}  // namespace engine

#include "engine/object/value_types.h"
