// Routines that stop for the rest of the frame when its budget is spent.
//
//   Enumerator loadWindow(std::string path) {
//     auto load = startLoad(path);
//     co_yield load;     // goes on when it is ready
//     build(load);
//     co_yield nullptr;  // goes on at once, if the budget allows
//     show();
//   }
#pragma once

#include <coroutine>

#include "core/time/waitables.h"

namespace kvrn {

// A resumable sequence of steps; each hands back what to wait for, or nothing. Parameters come by
// value, since it outlives the call that makes it.
class Enumerator {
 public:
  struct promise_type {
    Enumerator get_return_object() {
      return Enumerator(std::coroutine_handle<promise_type>::from_promise(*this));
    }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    std::suspend_always yield_value(Ref<IWaitable> wait) {
      current = std::move(wait);
      return {};
    }
    void return_void() {}
    void unhandled_exception() { failure = std::current_exception(); }

    Ref<IWaitable> current;
    std::exception_ptr failure;
  };

  Enumerator(Enumerator&& other) noexcept : steps_(std::exchange(other.steps_, nullptr)) {}
  ~Enumerator() {
    if (steps_) steps_.destroy();
  }

  // Runs to the next step; false at the end. Throws what the body throws, which ends it.
  bool MoveNext() {
    if (steps_.done()) return false;
    steps_.resume();
    if (auto failure = std::exchange(steps_.promise().failure, nullptr)) {
      std::rethrow_exception(failure);
    }
    return !steps_.done();
  }
  const Ref<IWaitable>& Current() const { return steps_.promise().current; }

 private:
  explicit Enumerator(std::coroutine_handle<promise_type> steps) : steps_(steps) {}

  std::coroutine_handle<promise_type> steps_;
};

// A routine that has been started: ready when it has ended or was cancelled.
class CCoroutine : public IWaitable {
 public:
  static void describe(Class<CCoroutine>& c);

  bool Cancelled = false;
};

class CCoroutineMgr {
 public:
  static CCoroutineMgr& Inst();

  // Runs it as far as the budget and its waits allow.
  Ref<CCoroutine> StartCoroutine(Enumerator routine);
  // Resumes what is ready; to be called once a frame.
  void Update();
  // Ignores none and routines that have ended.
  void CancelCoroutine(CCoroutine* routine);

 private:
  class CCoroutineInternal;

  std::vector<Ref<CCoroutineInternal>> m_CoroutineList, m_CoroutineList_Back;
};

}  // namespace kvrn
