// Methods whose body the scripts may replace at run time. A class that allows it declares
// `static constexpr bool replaceable = true;` and begins every method with
//   if (auto& fix = hotfix<&Class::Method>) return fix(this, arguments...);
// An overloaded one is named by overload<R(A...)>(&Class::Method). A constructor, once its fields
// are initialised, begins with
//   if (auto& fix = constructorHotfix<Class>) {
//     fix(this, arguments...);
//     return;
//   }
// What only scripts call is a plain function and needs no such line: the description asks.
#pragma once

#include <atomic>
#include <memory>

#include "engine/base/main_thread.h"
#include "engine/object/callback.h"

namespace engine {

// One replaceable body. Empty, it costs its caller a load and a compare.
class HookSlot {
 public:
  // True when a replacement is to run: never on another thread than the main one.
  explicit operator bool() const {
    return replacement_.load(std::memory_order_relaxed) && onMainThread();
  }

  void set(std::shared_ptr<Callable> replacement);
  void clear() { set(nullptr); }

  // Empties every slot that holds a script function.
  static void clearScripts();

 protected:
  // Runs the replacement. Unlike a callback, it has to answer what the method promises.
  template <class R, class... A>
  R replace(std::remove_reference_t<A>&... arguments) const {
    return signature::callOut<R, A...>(*replacement_.load(std::memory_order_relaxed), true,
                                       arguments...);
  }

 private:
  std::atomic<std::shared_ptr<Callable>*> replacement_ = nullptr;  // other threads look, too
};

// The slot of method M, callable like the method with the object in front.
template <auto M, class Type = decltype(M)>
class Hook;

template <auto M, class R, class C, class... A>
class Hook<M, R (C::*)(A...)> : public HookSlot {
 public:
  using Replacement = Callback<R(C*, A...)>;
  R operator()(C* self, A... arguments) const {
    static_assert(C::replaceable);
    return replace<R, C*, A...>(self, arguments...);
  }
  void operator=(Replacement replacement) { set(replacement.callable()); }
};

template <auto M, class R, class C, class... A>
class Hook<M, R (C::*)(A...) const> : public HookSlot {
 public:
  using Replacement = Callback<R(C*, A...)>;
  R operator()(const C* self, A... arguments) const {
    static_assert(C::replaceable);
    return replace<R, const C*, A...>(self, arguments...);
  }
  void operator=(Replacement replacement) { set(replacement.callable()); }
};

template <auto M, class R, class... A>
class Hook<M, R (*)(A...)> : public HookSlot {
 public:
  using Replacement = Callback<R(A...)>;
  R operator()(A... arguments) const { return replace<R, A...>(arguments...); }
  void operator=(Replacement replacement) { set(replacement.callable()); }
};

// Of a plain function that takes its object first.
template <auto M, class R, class C, class... A>
requires std::is_base_of_v<Object, C>
class Hook<M, R (*)(C&, A...)> : public HookSlot {
 public:
  using Replacement = Callback<R(C*, A...)>;
  R operator()(C& self, A... arguments) const {
    C* object = &self;
    return replace<R, C*, A...>(object, arguments...);
  }
  void operator=(Replacement replacement) { set(replacement.callable()); }
};

template <auto M>
inline constinit Hook<M> hotfix;

template <class C>
class ConstructorHook : public HookSlot {
 public:
  template <class... A>
  void operator()(C* self, const A&... arguments) const {
    static_assert(C::replaceable);
    replace<void, C*, const A&...>(self, arguments...);
  }
};

template <class C>
inline constinit ConstructorHook<C> constructorHotfix;

// Picks one of several methods of one name.
template <class Signature, class C>
constexpr auto overload(Signature C::*method) {
  return method;
}
template <class Signature>
constexpr auto overload(Signature* function) {
  return function;
}

}  // namespace engine
