// Threads and what they share. An exception that ends their work is logged and reported by
// log::escapedExceptions().
#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// Joined at the end of its life at the latest.
class Thread {
 public:
  Thread() = default;
  explicit Thread(std::function<void()> body);
  Thread(Thread&&) = default;
  Thread& operator=(Thread&& other);
  ~Thread() { join(); }

  // Waits for its end; nothing to do when it never started or was joined before.
  void join();

 private:
  std::thread thread_;
};

// Stays set until it is reset.
class ManualResetEvent {
 public:
  void set();
  void reset();
  void wait();
  // False when the time ran out.
  bool wait(std::chrono::milliseconds limit);

 private:
  std::mutex mutex_;
  std::condition_variable changed_;
  bool set_ = false;
};

// Calls `body` on a thread of its own: first after `first`, then with a pause of `period` after
// each call. Its end waits for a call that is running.
class PeriodicTimer {
 public:
  PeriodicTimer(std::chrono::milliseconds first, std::chrono::milliseconds period,
                std::function<void()> body);
  ~PeriodicTimer();

 private:
  ManualResetEvent stop_;
  Thread thread_;
};

// A few threads that do short work.
class WorkerPool {
 public:
  using Post = std::function<void(std::function<void()>)>;

  // `postToMainThread` brings completions there.
  explicit WorkerPool(int threads, Post postToMainThread = {});
  ~WorkerPool() { stop(); }

  // Drops the work that hasn't begun, and all that comes later, and waits for the rest.
  void stop();

  // The lowest turn comes first; of one turn, the order in which it was given counts.
  void run(std::function<void()> work, int64_t turn = 0);
  // `done` gets the answer of `work` on the main thread: false when it failed.
  void runThen(std::function<bool()> work, std::function<void(bool)> done);

 private:
  void loop();

  Post postToMainThread_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::multimap<int64_t, std::function<void()>> work_;
  bool stopping_ = false;
  std::vector<Thread> threads_;
};

}  // namespace engine
