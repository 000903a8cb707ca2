// How C++ signatures meet values known by name. A parameter is, by its C++ type:
//   T, const T&, T* of an object   passed
//   T& of a value type             an out value: not passed, comes back after the result
//   InOut<T>                       passed, and comes back as well
//   Call&                          the call itself, for bodies that take any arguments
#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "engine/object/call.h"

namespace engine {

template <class T>
struct InOut {
  T& value;
  InOut(T& v) : value(v) {}
  operator T&() const { return value; }
};

struct ParameterInfo {
  const TypeInfo& (*type)();  // of an object parameter: a reference to its class
  bool in;
  bool out;
};

namespace signature {

template <class P>
using Plain = std::remove_cv_t<std::remove_reference_t<P>>;

template <class T>
inline constexpr bool isInOut = false;
template <class T>
inline constexpr bool isInOut<InOut<T>> = true;

template <class T>
concept ObjectPointer = std::is_pointer_v<T> && std::is_class_v<std::remove_pointer_t<T>> &&
    !std::is_same_v<std::remove_cv_t<std::remove_pointer_t<T>>, ClassInfo>;

template <class P>
inline constexpr bool isCall = std::is_same_v<P, Call&>;
template <class P>
inline constexpr bool isOut =
    std::is_lvalue_reference_v<P> && !std::is_const_v<std::remove_reference_t<P>> && !isCall<P>;
template <class P>
inline constexpr bool isPassed = !isOut<P> && !isCall<P>;

// Reads an incoming value as a T.
template <class T>
T read(Call& call, int i) {
  if constexpr (std::is_same_v<T, bool>)
    return call.boolean(i);
  else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
    return static_cast<T>(call.integer(i));
  else if constexpr (std::is_floating_point_v<T>)
    return static_cast<T>(call.number(i));
  else if constexpr (std::is_same_v<T, std::string_view>)
    return call.text(i);
  else if constexpr (std::is_same_v<T, std::string>)
    return std::string(call.text(i));
  else if constexpr (ObjectPointer<T>) {
    using Kind = std::remove_cv_t<std::remove_pointer_t<T>>;
    Object* object = call.object(i, classOf<Kind>());
    if constexpr (std::is_base_of_v<Object, Kind>)
      return static_cast<Kind*>(object);
    else
      return dynamic_cast<Kind*>(object);
  } else {
    T value{};
    call.read(i, typeOf<T>(), &value);
    return value;
  }
}

// Puts a value that goes out.
template <class T>
void put(Call& call, const T& value) {
  if constexpr (std::is_same_v<T, bool>)
    call.put(value);
  else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
    call.put(static_cast<int64_t>(value));
  else if constexpr (std::is_floating_point_v<T>)
    call.put(static_cast<double>(value));
  else if constexpr (std::is_convertible_v<const T&, std::string_view>)
    call.put(std::string_view(value));
  else if constexpr (ObjectPointer<T>) {
    using Kind = std::remove_cv_t<std::remove_pointer_t<T>>;
    if constexpr (std::is_base_of_v<Object, Kind>)
      call.put(static_cast<Object*>(const_cast<Kind*>(value)));
    else
      call.put(dynamic_cast<Object*>(const_cast<Kind*>(value)));
  } else {
    call.write(typeOf<T>(), &value);
  }
}

// One parameter of a call into C++.
template <class P>
struct Parameter {
  Plain<P> value;
  Parameter(Call& call, int i) : value(read<Plain<P>>(call, i)) {}
  decltype(auto) get() {
    return static_cast<std::conditional_t<std::is_reference_v<P>, P, P&&>>(value);
  }
  void back(Call&) {}
};
template <class P>
requires isOut<P>
struct Parameter<P> {
  Plain<P> value{};
  Parameter(Call&, int) {}
  P get() { return value; }
  void back(Call& call) { put(call, value); }
};
template <class T>
struct Parameter<InOut<T>> {
  T value;
  Parameter(Call& call, int i) : value(read<T>(call, i)) {}
  InOut<T> get() { return value; }
  void back(Call& call) { put(call, value); }
};
template <>
struct Parameter<Call&> {
  Call& call;
  Parameter(Call& c, int) : call(c) {}
  Call& get() { return call; }
  void back(Call&) {}
};

// Which incoming value belongs to parameter I.
template <class... A>
constexpr int position(size_t parameter) {
  constexpr bool passed[] = {isPassed<A>..., false};
  int position = 0;
  for (size_t i = 0; i < parameter; ++i) position += passed[i];
  return position;
}

template <class R, class Body, class... P>
void run(Call& call, Body&& body, P&&... parameters) {
  if constexpr (std::is_void_v<R>) {
    body(parameters.get()...);
  } else {
    put<Plain<R>>(call, body(parameters.get()...));
  }
  (parameters.back(call), ...);
}

// Runs body(A...) -> R with the call's values.
template <class R, class... A, class Body, size_t... I>
void invoke(Call& call, Body&& body, std::index_sequence<I...>) {
  run<R>(call, body, Parameter<A>(call, position<A...>(I))...);
}

// Types for which none is a value; the others need an answer where one is promised.
template <class T>
inline constexpr bool canBeNone = std::is_void_v<T> || std::is_same_v<T, bool> ||
                                  (!std::is_arithmetic_v<T> && !std::is_enum_v<T> &&
                                   (ObjectPointer<T> || types::kindOf<T>() != TypeKind::Struct));

// Calls a script function with C++ arguments; out values come back after the first result. A
// missing result is a neutral value, or WrongValue where a strict caller needs one.
template <class R, bool strict, class... A>
R callOut(ScriptValue& function, A... arguments) {
  OutgoingCall out(function);
  if (!out) {
    if constexpr (std::is_void_v<R>)
      return;
    else
      return R{};
  }
  (
      [&] {
        if constexpr (isInOut<Plain<A>>)
          put(*out, arguments.value);
        else if constexpr (isPassed<A>)
          put<Plain<A>>(*out, arguments);
      }(),
      ...);
  out.run();
  [[maybe_unused]] int next = std::is_void_v<R> ? 0 : 1;
  (
      [&] {
        if constexpr (isInOut<Plain<A>>)
          arguments.value = read<Plain<decltype(arguments.value)>>(*out, next++);
        else if constexpr (isOut<A>)
          arguments = read<Plain<A>>(*out, next++);
      }(),
      ...);
  if constexpr (!std::is_void_v<R>) {
    if constexpr (strict && !canBeNone<Plain<R>>) {
      if ((*out).isNone(0)) throw WrongValue("the function answered nothing");
    }
    return read<Plain<R>>(*out, 0);
  }
}

template <class P>
const TypeInfo& parameterType() {
  if constexpr (isCall<P>)
    return typeOf<void>();
  else if constexpr (ObjectPointer<Plain<P>>)
    return typeOf<Ref<std::remove_cv_t<std::remove_pointer_t<Plain<P>>>>>();
  else if constexpr (std::is_convertible_v<Plain<P>, std::string_view>)
    return typeOf<std::string>();
  else if constexpr (isInOut<Plain<P>>)
    return typeOf<Plain<decltype(std::declval<P>().value)>>();
  else
    return typeOf<Plain<P>>();
}

template <class... A>
inline constexpr ParameterInfo parameters[] = {
    {&parameterType<A>, isPassed<A>, isOut<A> || isInOut<Plain<A>>}..., {nullptr, false, false}};

}  // namespace signature
}  // namespace engine
