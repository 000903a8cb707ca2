/*
 * Carries a result, or the reason for its absence, to handlers that may be added before or after
 * it is known. Resolve and Reject both end in settle, which calls the waiting handlers; later ones
 * are called as they are added. Chaining, All, WaitAll and routines are all built on
 * OnPromiseEvent, each settling an object of its own from the handlers. A promise settles once,
 * until Reset makes it pending again under a new id.
 */
#include "engine/frame/promise.h"

namespace engine {

namespace {

// What a routine asks in place of the promise, which may be reset and used again meanwhile.
class PromiseWait final : public Waitable {
 public:
  static void describe(Class<PromiseWait>& c) { c.name("PromiseWait").base<Waitable>(); }
  bool isReady() override { return settled_; }
  Value result() override {
    // Throws the reason into whoever asks for the result, so a rejection shows up there as an
    // exception.
    if (reason_) reason_.rethrow();
    return value_;
  }
  void settle(Value value, Failure reason) {
    value_ = std::move(value);
    reason_ = std::move(reason);
    settled_ = true;
  }

 private:
  bool settled_ = false;
  Value value_;
  Failure reason_;
};

}  // namespace

const char* nameOfPromise(const TypeInfo& value) {
  return classes::keep("Promise<" + nameOf(value) + ">").data();
}

Promise::Promise() { promiseId_ = ++lastId; }

Ref<Promise> Promise::resolved(Value value) {
  auto promise = make<Promise>();
  promise->Resolve(std::move(value));
  return promise;
}

Ref<Promise> Promise::rejected(Failure reason) {
  auto promise = make<Promise>();
  promise->Reject(std::move(reason));
  return promise;
}

void Promise::Resolve(Value value) {
  if (state_ != PromiseState::Pending) throw std::logic_error("the promise is settled already");
  value_ = std::move(value);
  settle(PromiseState::Resolved);
}

void Promise::Reject(Failure reason) {
  if (state_ != PromiseState::Pending) throw std::logic_error("the promise is settled already");
  // An empty failure counts as "nothing failed", so a rejection is given a reason in any case.
  reason_ = reason ? std::move(reason) : std::runtime_error("rejected without a reason");
  settle(PromiseState::Rejected);
}

void Promise::Reset() {
  // Resetting a pending promise would drop its handlers without ever calling them.
  if (state_ == PromiseState::Pending) throw std::logic_error("Reset CurState == Pending");
  state_ = PromiseState::Pending;
  value_ = {};
  reason_ = {};
  handlers_.clear();
  setName("");
  // A new id tells this use from the last one, although the object is the same.
  promiseId_ = ++lastId;
}

void Promise::settle(PromiseState state) {
  // Set before any handler runs, so a handler added by another is called at once instead of being
  // queued.
  state_ = state;
  // A handler may drop, reset or reuse this promise.
  Ref<Promise> alive(this);
  // Copies, because a handler may reset the promise and clear the members while later handlers
  // still need the outcome.
  Value value = value_;
  Failure reason = reason_;
  // The list is taken out first: a handler that resets the promise and adds to it fills a fresh
  // list, not the one being walked.
  auto handlers = std::move(handlers_);
  handlers_.clear();
  for (Handler& handler : handlers) handler.call(state, value, reason);
  // A pooled promise keeps its room for handlers.
  handlers.clear();
  // Skipped when handlers have joined meanwhile, as they would be lost.
  if (handlers_.empty()) handlers_ = std::move(handlers);
}

void Promise::Handler::call(PromiseState state, const Value& value, const Failure& reason) const {
  // Each handler is guarded by itself, so one that throws neither stops the others nor reaches
  // whoever settled the promise.
  guarded({}, [&] { state == PromiseState::Resolved ? resolved(value) : rejected(reason); });
}

void Promise::OnPromiseEvent(Callback<void(const Value&)> resolved,
                             Callback<void(const Failure&)> rejected) {
  Handler handler{std::move(resolved), std::move(rejected)};
  // The promise keeps no handler once it is settled; a late one is called before this returns,
  // with copies that outlast a reset.
  if (state_ == PromiseState::Pending)
    handlers_.push_back(std::move(handler));
  else
    handler.call(state_, Value(value_), Failure(reason_));
}

void Promise::chain(const Ref<Promise>& next, OnResolved resolved, OnRejected rejected) {
  // Settles the next promise from what the handler does: a throw rejects it, a plain value
  // resolves it, even when the handler was dealing with a rejection.
  auto settleNext = [next](auto& handler, const auto& outcome) {
    Value answer;
    try {
      answer = handler(outcome);
    } catch (...) {
      return next->Reject(Failure::current());
    }
    // An answer that is itself a promise isn't handed on as a value: next takes over its outcome
    // and stays pending until then.
    if (auto* promise = cast<Promise>(answer.object()))
      promise->passTo(next);
    else
      next->Resolve(std::move(answer));
  };
  // Without a handler for the outcome, it passes to next unchanged, so a rejection travels down
  // the chain to the first handler for it.
  OnPromiseEvent(
      [=](const Value& value) { resolved ? settleNext(resolved, value) : next->Resolve(value); },
      [=](const Failure& reason) {
        rejected ? settleNext(rejected, reason) : next->Reject(reason);
      });
}

void Promise::passTo(const Ref<Promise>& next) { chain(next, {}, {}); }

Ref<Promise> Promise::Finally(Callback<void()> settled) {
  auto next = make<Promise>();
  chain(
      next,
      [settled](const Value& value) {
        // Should this throw, chain rejects the next promise with that exception, in place of the
        // earlier outcome.
        settled();
        return value;
      },
      [settled](const Failure& reason) -> Value {
        settled();
        // Chain catches this and rejects next with the same reason, so cleaning up doesn't swallow
        // the failure.
        reason.rethrow();
      });
  return next;
}

void Promise::Done() {
  // Ends a chain: a rejection that got this far is logged.
  OnPromiseEvent({}, [](const Failure& reason) { reason.log(); });
}

Ref<Promise> Promise::All(const std::vector<Ref<Promise>>& promises) {
  auto all = make<Promise>();
  // Shared by the handlers, which outlive this call.
  auto values = std::make_shared<Value::List>(promises.size());
  auto left = std::make_shared<size_t>(promises.size());
  // With no promises no handler would ever run, and the result would stay pending.
  if (promises.empty()) all->Resolve(Value::List());
  for (size_t i = 0; i < promises.size(); ++i) {
    promises[i]->OnPromiseEvent(
        [=](const Value& value) {
          (*values)[i] = value;
          // A rejected promise never counts down, so zero means that all have resolved. Values sit
          // at the place of their promise: if the third of three resolves first, it still fills
          // index 2.
          if (--*left == 0) all->Resolve(std::move(*values));
        },
        [=](const Failure& reason) {
          // Only the first rejection counts; another would make Reject throw.
          if (all->state() == PromiseState::Pending) all->Reject(reason);
        });
  }
  return all;
}

Ref<Promise> Promise::WaitAll(const std::vector<Ref<Promise>>& promises) {
  auto all = make<Promise>();
  auto left = std::make_shared<size_t>(promises.size());
  if (promises.empty()) all->Resolve();
  // Takes either outcome, so rejections count down too and never reject the result.
  auto settled = [=](const auto&) {
    if (--*left == 0) all->Resolve();
  };
  for (auto& promise : promises) promise->OnPromiseEvent(settled, settled);
  return all;
}

Ref<Waitable> Promise::begin() {
  // The routine holds this object and not the promise, so a Reset after settling doesn't take the
  // outcome away. For a promise settled already, it is ready on return.
  auto wait = make<PromiseWait>();
  OnPromiseEvent([wait](const Value& value) { wait->settle(value, {}); },
                 [wait](const Failure& reason) { wait->settle({}, reason); });
  return wait;
}

// --- For scripts ---

namespace {

static const Enumeration states(
    "PromiseState",
    constants<PromiseState::Pending, PromiseState::Rejected, PromiseState::Resolved>);

using OnValue = Callback<Value(const Value&)>;
using OnFailure = Callback<Value(const Failure&)>;

// Scripts may give any value as reason.
Failure toFailure(const Value& reason) {
  auto* held = reason.as<StructValue>();
  // A failure that a script hands on is copied whole and keeps its exception type; anything else
  // becomes a runtime_error with the value's text.
  if (held && held->type == &typeOf<Failure>()) {
    return *static_cast<const Failure*>(held->value.get());
  }
  return std::runtime_error(reason.toText());
}

}  // namespace

void Promise::describe(Class<Promise>& c) {
  c.name("Promise").base<Waitable>();
  c.constructor<>();
  c.property<&Promise::state>();
  c.property<&Promise::value>();
  c.property<&Promise::reason>();
  c.property<&Promise::promiseId>();
  c.method<&Promise::Resolve>().defaults({Value()});
  c.method<[](Promise& promise, const Value& reason) { promise.Reject(toFailure(reason)); }>(
      "Reject");
  c.method<&Promise::Reset>();
  c.method<[](Promise& promise, Callback<void(const Value&)> resolved,
              Callback<void(const Failure&)> rejected) {
    promise.OnPromiseEvent(std::move(resolved), std::move(rejected));
  }>("OnPromiseEvent");
  c.method<[](Promise& promise, OnValue resolved) { return promise.Then(std::move(resolved)); }>(
      "Then");
  c.method<[](Promise& promise, OnFailure rejected) { return promise.Catch(std::move(rejected)); }>(
      "Catch");
  c.methods<&Promise::Finally, &Promise::Done>();
  c.method<overload<Ref<Promise>(const std::vector<Ref<Promise>>&)>(&Promise::All)>();
  c.method<overload<Ref<Promise>(const std::vector<Ref<Promise>>&)>(&Promise::WaitAll)>();
  c.method<&Promise::resolved>().defaults({Value()});
}

}  // namespace engine
