// A typed function that C++ or a script has made.
#pragma once

#include <functional>
#include <memory>

#include "engine/object/signature.h"

namespace engine {

template <class Signature>
class Callback;

// Equal are copies of one callback, and callbacks made from one script function. Calling an empty
// one does nothing and gives the neutral value; what a script function throws reaches the caller.
template <class R, class... A>
class Callback<R(A...)> {
 public:
  using IsCallback = void;
  static constexpr const CallShape* shape = &signature::shape<R, A...>;

  Callback() = default;
  Callback(std::nullptr_t) {}
  // A C++ function of another signature is refused.
  explicit Callback(std::shared_ptr<Callable> callable) : callable_(std::move(callable)) {
    if (!callable_) return;
    ScriptValue* script = callable_->script();
    if (script ? !script->isFunction() : !dynamic_cast<Native*>(callable_.get())) {
      throw WrongValue(script ? "a function was expected"
                              : "a function with other parameters was expected");
    }
  }
  // Wrapping a callback of another signature would make it unequal to its copies.
  template <class F>
  requires(!types::IsFunction<std::decay_t<F>> && std::is_invocable_r_v<R, F&, A...>)
      Callback(F&& function)
      : callable_(std::make_shared<Native>(std::forward<F>(function))) {}

  explicit operator bool() const { return callable_ != nullptr; }
  const std::shared_ptr<Callable>& callable() const { return callable_; }
  friend bool operator==(const Callback& a, const Callback& b) = default;
  // Calls both, in this order.
  Callback& operator+=(Callback other) requires std::is_void_v<R> {
    if (!callable_) return *this = std::move(other);
    if (!other) return *this;
    return *this = [first = *this, then = std::move(other)](A... arguments) {
      first(arguments...);
      then(arguments...);
    };
  }

  R operator()(A... arguments) const {
    if (!callable_) {
      if constexpr (std::is_void_v<R>)
        return;
      else
        return R{};
    }
    if (callable_->script()) return signature::callOut<R, A...>(callable_, false, arguments...);
    auto running = callable_;  // it may be replaced or cleared meanwhile
    return static_cast<Native&>(*running).function(std::forward<A>(arguments)...);
  }

 private:
  struct Native final : Callable {
    std::function<R(A...)> function;
    template <class F>
    explicit Native(F&& f) : function(std::forward<F>(f)) {}
    void invoke(Call& call) override {
      signature::invoke<R, A...>(call, function, std::index_sequence_for<A...>());
    }
  };

  std::shared_ptr<Callable> callable_;
};

}  // namespace engine
