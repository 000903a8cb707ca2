/*
 * Runs work on threads of its own and keeps exceptions from leaving them. An event that stays set
 * until reset lets threads wait for one another, and the periodic timer uses it as a pause that
 * can be cut short. The pool's threads share one queue under a mutex: run() fills it, loop()
 * empties it, stop() ends both.
 */
#include "engine/base/threads.h"

#include "engine/base/log.h"

namespace engine {

Thread::Thread(std::function<void()> body)
    : thread_([body = std::move(body)] {
        try {
          body();
        } catch (...) {
          // An exception that leaves the body of a std::thread ends the process.
          log::escapedException();
        }
      }) {}

Thread& Thread::operator=(Thread&& other) {
  // Assigning to a std::thread that is still joinable would end the process.
  join();
  thread_ = std::move(other.thread_);
  return *this;
}

void Thread::join() {
  if (thread_.joinable()) thread_.join();
}

void ManualResetEvent::set() {
  std::lock_guard lock(mutex_);
  set_ = true;
  changed_.notify_all();
}

void ManualResetEvent::reset() {
  std::lock_guard lock(mutex_);
  set_ = false;
}

void ManualResetEvent::wait() {
  std::unique_lock lock(mutex_);
  // The condition covers a set() that came before the wait, and wake-ups without cause.
  changed_.wait(lock, [this] { return set_; });
}

bool ManualResetEvent::wait(std::chrono::milliseconds limit) {
  std::unique_lock lock(mutex_);
  return changed_.wait_for(lock, limit, [this] { return set_; });
}

PeriodicTimer::PeriodicTimer(std::chrono::milliseconds first, std::chrono::milliseconds period,
                             std::function<void()> body)
    : thread_([this, first, period, body = std::move(body)] {
        if (stop_.wait(first)) return;
        do {
          // The period counts from the end of the body: 30 ms of work and a period of 100 start
          // about 130 ms apart.
          guarded({}, body);
        } while (!stop_.wait(period));
      }) {}

PeriodicTimer::~PeriodicTimer() { stop_.set(); }

WorkerPool::WorkerPool(int threads, Post postToMainThread)
    : postToMainThread_(std::move(postToMainThread)) {
  for (int i = 0; i < threads; ++i) threads_.emplace_back([this] { loop(); });
}

void WorkerPool::stop() {
  {
    std::lock_guard lock(mutex_);
    stopping_ = true;
    changed_.notify_all();
  }
  // The lock is released by now, because loop() needs it to see stopping_ and return.
  threads_.clear();
  work_.clear();
}

void WorkerPool::run(std::function<void()> work, int64_t turn) {
  std::lock_guard lock(mutex_);
  if (stopping_) return;
  work_.emplace(turn, std::move(work));
  changed_.notify_one();
}

void WorkerPool::runThen(std::function<bool()> work, std::function<void(bool)> done) {
  // After stop(), run() drops this, and done is not called.
  run([this, work = std::move(work), done = std::move(done)]() mutable {
    // Stays false when work() throws.
    bool answer = false;
    guarded({}, [&] { answer = work(); });
    postToMainThread_([done = std::move(done), answer] { done(answer); });
  });
}

void WorkerPool::loop() {
  std::unique_lock lock(mutex_);
  while (true) {
    changed_.wait(lock, [this] { return stopping_ || !work_.empty(); });
    // Checked before the queue, so work not yet begun is left there.
    if (stopping_) return;
    auto work = std::move(work_.extract(work_.begin()).mapped());
    // Unlocked while working, so that other threads can take work and the work itself can call
    // run().
    lock.unlock();
    guarded({}, work);
    work = nullptr;  // what it holds may use the pool again
    lock.lock();
  }
}

}  // namespace engine
