// Work that goes on over several frames.
//
//   Routine Door::open(Ref<Door> self) {
//     self->unlock();
//     co_await seconds(0.5f);
//     for (float angle = 0; angle < 90; angle += 5) {
//       self->transform().setLocalEuler({0, angle, 0});
//       co_await nextFrame();
//     }
//   }
//   ...
//   opening_ = startRoutine(*this, open(this));
//
// A routine can wait for
//   nextFrame(), endOfFrame(), seconds(s), until(condition)
//   an operation, a web request, a promise: gives its value, or throws the reason of its rejection
//   another Routine: starts it, and goes on in the frame after it ended; throws what that one threw
//   the handle of a running one; for one that has ended, it goes on in the next frame
// The same wait object may be used again and by several routines: each use counts for itself.
//
// A routine outlives the call that makes it: it takes its parameters by value, and a lambda with
// captures can't be one. New types of things to await need a constructor of their own, since the
// compiler destroys temporary aggregates twice.
#pragma once

#include <coroutine>
#include <exception>
#include <memory>

#include "engine/object/waitable.h"
#include "engine/scene/component.h"

namespace engine {

// What a routine does, step by step. C++ coroutines and those of the scripts are both this.
class RoutineBody {
 public:
  // Its end, early or not, frees all it holds.
  virtual ~RoutineBody() = default;

  // Runs from one wait to the next and answers what to wait for, none when it has ended. `done` is
  // what it has waited for, none in the first step; `done->result()` gives the value or throws the
  // failure. To wait for another Routine it answers `startNested(routine)`; `waitFor` (below) does
  // the right thing for a value of any kind.
  virtual Ref<Waitable> step(Waitable* done) = 0;
};

// Made, but not started: the caller does that, once. Copies stand for the same routine.
class Routine {
 public:
  class promise_type;
  static void describe(Class<Routine>& c);

  Routine() = default;
  explicit Routine(std::unique_ptr<RoutineBody> body);
  // False when empty or started before.
  explicit operator bool() const { return body_ && *body_; }

 private:
  friend class RunningRoutine;
  std::shared_ptr<std::unique_ptr<RoutineBody>> body_;
};

// A routine that has been started. It can be waited for.
class RunningRoutine final : public Waitable {
 public:
  static void describe(Class<RunningRoutine>& c);

  bool ended() const { return !body_; }
  bool isReady() override;
  Value result() override;

 private:
  friend class RoutineRunner;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  RunningRoutine(const Routine& routine, Component* component);

  void step();
  void stop();
  void end();
  void fail();
  void reportFailure();

  std::unique_ptr<RoutineBody> body_;  // none once ended
  Ref<Component> component_;
  Ref<Waitable> wait_;
  int64_t since_ = 0;           // the frame, or end of a frame, in which the wait began; or its end
  Ref<RunningRoutine> nested_;  // which this one waits for and takes along when it ends
  // Of outer routines that were ended in a step of this one.
  std::vector<std::unique_ptr<RoutineBody>> outerBodies_;
  std::exception_ptr failure_;  // of a nested one, until the outer one asks for the result
  bool isNested_ = false;
  bool isStepping_ = false;
  bool isStopped_ = false;
};

using RoutineHandle = Ref<RunningRoutine>;

// Runs the routine to its first wait. It ends when the component is destroyed or its object becomes
// inactive, not when the component is disabled. On an inactive object it doesn't start: one error
// line, and no handle.
RoutineHandle startRoutine(Component& component, Routine routine);

// Ends it where it waits. The routine that is running goes on to its next wait. None and ended ones
// are ignored.
void stopRoutine(const RoutineHandle& routine);
void stopRoutines(Component& component);

// Starts a routine in the next dispatcher pass. It belongs to no component. Any thread may call.
RoutineHandle runRoutine(Routine routine);

// For the body that is running and now waits for this routine, which ends with it.
RoutineHandle startNested(Routine routine);

// --- What to wait for ---

Ref<Waitable> nextFrame();
Ref<Waitable> endOfFrame();           // after the picture is finished, even in the same frame
Ref<Waitable> seconds(float length);  // of game time; 0 lasts until the next frame
Ref<Waitable> until(Callback<bool()> condition);  // asked once a frame, from the next one on
// What a script has given to be waited for: one of the above, an operation, a promise, a handle, or
// a Routine, which starts. Anything else lasts until the next frame.
Ref<Waitable> waitFor(const Value& thing);

// --- C++ coroutines ---

// Of functions, only lambdas with captures can't be assigned.
template <class F>
inline constexpr bool hasCaptures = false;
template <class F>
requires requires { &F::operator(); }
inline constexpr bool hasCaptures<F> = !std::is_copy_assignable_v<F>;

template <class T>
class RoutineAwaiter;

class Routine::promise_type {
 public:
  promise_type() = default;
  // Compilers hand over the parameters; the first one of a lambda is itself.
  template <class First, class... Rest>
  explicit promise_type(First&, Rest&...) {
    static_assert(!hasCaptures<std::remove_cvref_t<First>>,
                  "a routine outlives a lambda's captures: make them parameters");
  }
  Routine get_return_object();
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { failure = std::current_exception(); }

  // None lasts until the next frame.
  template <class W>
  requires std::is_base_of_v<Waitable, W> RoutineAwaiter<typename W::Awaited> await_transform(
      Ref<W> wait) {
    return RoutineAwaiter<typename W::Awaited>(*this, wait ? Ref<Waitable>(wait) : nextFrame());
  }
  template <class W>
  requires std::is_base_of_v<Waitable, W> RoutineAwaiter<typename W::Awaited> await_transform(
      W* wait) {
    return await_transform(Ref<W>(wait));
  }
  RoutineAwaiter<void> await_transform(Routine nested);

  Ref<Waitable> wait;
  Waitable* done = nullptr;
  std::exception_ptr failure;
};

template <class T>
class RoutineAwaiter {
 public:
  RoutineAwaiter(Routine::promise_type& routine, Ref<Waitable> wait) : routine_(routine) {
    routine_.wait = std::move(wait);
  }
  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<>) const {}
  T await_resume() const {
    if constexpr (std::is_void_v<T>)
      routine_.done->result();
    else
      return valueTo<T>(routine_.done->result());
  }

 private:
  Routine::promise_type& routine_;
};

inline RoutineAwaiter<void> Routine::promise_type::await_transform(Routine nested) {
  return await_transform(startNested(std::move(nested)));
}

}  // namespace engine
