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
#include "engine/object/value.h"

namespace engine {

template <class T>
struct InOut {
  T& value;
  InOut(T& v) : value(v) {}
  operator T&() const { return value; }
};

struct ParameterInfo {
  const TypeInfo& (*type)();  // of an object parameter: a reference to its class
  bool in = false;
  bool out = false;
  bool isPointer = false;  // a plain pointer to an object
  bool isView = false;     // a std::string_view
};

// What the caller of a function of one signature expects.
struct CallShape {
  const ParameterInfo* parameters;
  int count;
  ParameterInfo result;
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

template <class T>
Object* asObject(T* pointer) {
  if constexpr (std::is_base_of_v<Object, T>)
    return const_cast<std::remove_cv_t<T>*>(pointer);
  else
    return dynamic_cast<Object*>(const_cast<std::remove_cv_t<T>*>(pointer));
}

std::string readString(Call& call, int i);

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
    return readString(call, i);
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
  else if constexpr (ObjectPointer<T>)
    call.put(asObject(value));
  else
    call.write(typeOf<T>(), &value);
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

template <class P>
const TypeInfo& parameterType() {
  static_assert(!std::is_base_of_v<Object, Plain<P>>, "objects come and go as pointers");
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

template <class P>
inline constexpr ParameterInfo parameter{&parameterType<P>, isPassed<P>,
                                         isOut<P> || isInOut<Plain<P>>, ObjectPointer<Plain<P>>,
                                         std::is_same_v<Plain<P>, std::string_view>};
template <class... A>
inline constexpr ParameterInfo parameters[] = {parameter<A>..., {}};
template <class R, class... A>
inline constexpr CallShape shape{parameters<A...>, sizeof...(A), parameter<R>};

// Calls a function whose C++ type, if it has one, doesn't matter; it may be replaced meanwhile.
// `places` are the addresses of the arguments, or for pointers to objects the objects. Out values
// come back after the first result. A missing result is a neutral value, or WrongValue where a
// strict caller needs one.
void callOut(const std::shared_ptr<Callable>& function, const CallShape& shape, bool strict,
             void* const* places, void* result);

template <class P>
void* placeOf(std::remove_reference_t<P>& argument) {
  if constexpr (isInOut<Plain<P>>)
    return &argument.value;
  else if constexpr (ObjectPointer<Plain<P>> && !isOut<P>)
    return asObject(argument);
  else
    return const_cast<Plain<P>*>(&argument);
}

// Texts that belong to somebody else: nobody would keep one that comes back.
template <class T>
inline constexpr bool isBorrowedText =
    std::is_convertible_v<T, std::string_view> && !std::is_same_v<T, std::string>;

template <class R, class... A>
R callOut(const std::shared_ptr<Callable>& function, bool strict,
          std::remove_reference_t<A>&... arguments) {
  static_assert(!isBorrowedText<R>, "answer a std::string");
  static_assert(
      ((!isBorrowedText<Plain<A>> || (std::is_same_v<Plain<A>, std::string_view> && !isOut<A>)) &&
       ...),
      "take a std::string or a std::string_view");
  void* const places[] = {placeOf<A>(arguments)..., nullptr};
  if constexpr (std::is_void_v<R>) {
    callOut(function, shape<R, A...>, strict, places, nullptr);
  } else if constexpr (ObjectPointer<R>) {
    Object* result = nullptr;
    callOut(function, shape<R, A...>, strict, places, &result);
    return cast<std::remove_pointer_t<R>>(result);
  } else {
    R result{};
    callOut(function, shape<R, A...>, strict, places, &result);
    return result;
  }
}

}  // namespace signature
}  // namespace engine
