// A result that comes later.
//
//   resources.GetAsset<Texture>(path, owner)
//       ->Then([=](Ref<Texture> texture) { return paint(texture); })  // may be a promise again
//       ->Then([=](bool painted) { ... })
//       ->Catch([](const Failure& failure) { ... });
//
// Handlers take the value or nothing. They run inside the call that settles the promise, in the
// order in which they were attached, and at once on a settled promise. A handler may attach
// further ones, settle other promises, and reset or reuse this one. Main thread only.
#pragma once

#include "engine/frame/failure.h"
#include "engine/object/waitable.h"

namespace engine {

enum class PromiseState { Pending, Rejected, Resolved };

template <class T>
class PromiseOf;

// "Promise<Texture>"; lives as long as the program.
const char* nameOfPromise(const TypeInfo& value);

class Promise : public Waitable {
 public:
  static void describe(Class<Promise>& c);
  using Awaited = Value;

  static Ref<Promise> resolved(Value value = {});
  static Ref<Promise> rejected(Failure reason);

  PromiseState state() const { return state_; }
  const Value& value() const { return value_; }      // none unless resolved
  const Failure& reason() const { return reason_; }  // empty unless rejected
  // From one counter for all promises; a reset one gets the next.
  int32_t promiseId() const { return promiseId_; }

  // Settling a settled promise throws.
  void Resolve(Value value = {});
  void Reject(Failure reason);
  // Makes a settled promise as good as new. Throws for a pending one.
  void Reset();

  // Attaches handlers without making another promise. What they throw is logged.
  void OnPromiseEvent(Callback<void(const Value&)> resolved,
                      Callback<void(const Failure&)> rejected = {});
  template <class F>
  requires std::is_invocable_v<F&>
  void OnPromiseEvent(F resolved, Callback<void(const Failure&)> rejected = {}) {
    OnPromiseEvent(Callback<void(const Value&)>([resolved](const Value&) mutable { resolved(); }),
                   std::move(rejected));
  }

  // The promise of what the handler answers, or of what the promise that it answers brings. Without
  // a handler for it, and when one throws, the failure is handed on.
  template <class F>
  auto Then(F resolved) {
    return thenAs<Value>(std::move(resolved));
  }
  // The promise of the same value; after a failure, of what the handler answers.
  template <class F>
  Ref<Promise> Catch(F rejected) {
    Ref<Promise> next = make<Promise>();
    chain(next, {}, [rejected = std::move(rejected)](const Failure& failure) mutable {
      return answerOf(rejected, failure);
    });
    return next;
  }
  // Runs the handler either way, and hands on the value or failure.
  Ref<Promise> Finally(Callback<void()> settled);
  // Ends a chain: logs the failure that nobody has caught.
  void Done();

  // All values as a list, in the order given; rejected with the first rejection.
  static Ref<Promise> All(const std::vector<Ref<Promise>>& promises);
  template <class T>
  static auto All(const std::vector<Ref<PromiseOf<T>>>& promises);
  // Resolved when all have settled, whichever way.
  static Ref<Promise> WaitAll(const std::vector<Ref<Promise>>& promises);
  template <class T>
  static Ref<Promise> WaitAll(const std::vector<Ref<PromiseOf<T>>>& promises) {
    return WaitAll(std::vector<Ref<Promise>>(promises.begin(), promises.end()));
  }

  Ref<Waitable> begin() override;
  bool isReady() override { return state_ != PromiseState::Pending; }

 protected:
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  Promise();

  using OnResolved = std::function<Value(const Value&)>;
  using OnRejected = std::function<Value(const Failure&)>;
  // Settles `next` with what the handlers answer; without one, as this promise is settled.
  void chain(const Ref<Promise>& next, OnResolved resolved, OnRejected rejected);

  // Calls a handler with the value or, when it takes none, without.
  template <class F, class T>
  static decltype(auto) call(F& handler, const T& value) {
    if constexpr (std::is_invocable_v<F&, const T&>)
      return handler(value);
    else
      return handler();
  }
  template <class F, class T>
  static Value answerOf(F& handler, const T& value) {
    using Answer = std::remove_cvref_t<decltype(call(handler, value))>;
    if constexpr (std::is_void_v<Answer>) {
      call(handler, value);
      return {};
    } else if constexpr (std::is_convertible_v<Answer, Value>) {
      return call(handler, value);
    } else {
      Answer answer = call(handler, value);
      return toValue(typeOf<Answer>(), &answer);
    }
  }

  // The promise that a handler's answer makes.
  template <class Answer>
  struct Next {
    using Type = PromiseOf<Answer>;
  };

  template <class T, class F>
  auto thenAs(F resolved) {
    using Answer = std::remove_cvref_t<decltype(call(resolved, std::declval<const T&>()))>;
    auto next = make<typename Next<Answer>::Type>();
    chain(next,
          [resolved = std::move(resolved)](const Value& value) mutable {
            if constexpr (std::is_same_v<T, Value>)
              return answerOf(resolved, value);
            else
              return answerOf(resolved, valueTo<T>(value));
          },
          {});
    return next;
  }

 private:
  template <class T>
  friend class PromiseOf;
  struct Handler {
    Callback<void(const Value&)> resolved;
    Callback<void(const Failure&)> rejected;
    void call(PromiseState state, const Value& value, const Failure& reason) const;
  };
  void settle(PromiseState state);
  void passTo(const Ref<Promise>& next);

  static inline int32_t lastId = 0;

  PromiseState state_ = PromiseState::Pending;
  int32_t promiseId_;
  Value value_;
  Failure reason_;
  std::vector<Handler> handlers_;
};

template <>
struct Promise::Next<void> {
  using Type = Promise;
};
template <>
struct Promise::Next<Value> {
  using Type = Promise;
};
template <class T>
struct Promise::Next<T*> {
  using Type = typename Next<Ref<T>>::Type;
};
template <class T>
struct Promise::Next<Ref<T>> {
  using Type = PromiseOf<T>;
};
template <>
struct Promise::Next<Ref<Promise>> {
  using Type = Promise;
};
template <class T>
struct Promise::Next<Ref<PromiseOf<T>>> {
  using Type = PromiseOf<T>;
};

// A promise whose value C++ knows the type of: an object of class T, or a plain T.
template <class T>
class PromiseOf final : public Promise {
 public:
  using Awaited = std::conditional_t<std::is_base_of_v<Object, T>, Ref<T>, T>;
  static void describe(Class<PromiseOf>& c) {
    c.name(nameOfPromise(typeOf<Awaited>())).template base<Promise>();
  }

  static Ref<PromiseOf> resolved(Awaited value) {
    Ref<PromiseOf> promise = make<PromiseOf>();
    promise->Resolve(std::move(value));
    return promise;
  }
  static Ref<PromiseOf> rejected(Failure reason) {
    Ref<PromiseOf> promise = make<PromiseOf>();
    promise->Reject(std::move(reason));
    return promise;
  }

  // What scripts make is a plain promise: its typed twin settles with it.
  static Ref<PromiseOf> from(Object* object) {
    if (!object || &object->classInfo() != &classOf<Promise>()) return cast<PromiseOf>(object);
    Ref<PromiseOf> typed = make<PromiseOf>();
    static_cast<Promise*>(object)->passTo(typed);
    return typed;
  }

  Awaited value() const { return valueTo<Awaited>(Promise::value()); }
  void Resolve(Awaited value) { Promise::Resolve(toValue(typeOf<Awaited>(), &value)); }

  template <class F>
  void OnPromiseEvent(F resolved, Callback<void(const Failure&)> rejected = {}) {
    Promise::OnPromiseEvent(
        [resolved = std::move(resolved)](const Value& value) mutable {
          call(resolved, valueTo<Awaited>(value));
        },
        std::move(rejected));
  }
  template <class F>
  auto Then(F resolved) {
    return thenAs<Awaited>(std::move(resolved));
  }

 private:
  template <class U, class... A>
  friend Ref<U> make(A&&...);
  PromiseOf() = default;
};

template <class T>
auto Promise::All(const std::vector<Ref<PromiseOf<T>>>& promises) {
  using Values = std::vector<typename PromiseOf<T>::Awaited>;
  return All(std::vector<Ref<Promise>>(promises.begin(), promises.end()))
      ->Then([](const Value& values) { return valueTo<Values>(values); });
}

}  // namespace engine
