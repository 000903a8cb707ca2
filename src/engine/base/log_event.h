// The events of the log. Include this where listeners are added; lines are written with log.h
// alone.
#pragma once

#include <algorithm>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/log.h"

namespace engine {

// Listeners may be added, removed and called on any thread. They hear in the order in which they
// were added. One that logs, or fails, in its own call doesn't hear the lines that this makes.
template <class... Args>
class LogEvent {
 public:
  using Listener = std::function<void(Args...)>;

  ListenerId add(Listener listener) {
    std::lock_guard lock(mutex_);
    listeners_.push_back(std::make_shared<Entry>(Entry{++lastId_, std::move(listener), {}}));
    return lastId_;
  }

  // When this returns, the listener no longer runs on any other thread.
  bool remove(ListenerId id) {
    std::unique_lock lock(mutex_);
    auto found = std::find_if(listeners_.begin(), listeners_.end(),
                              [id](auto& entry) { return entry->id == id; });
    if (found == listeners_.end()) return false;
    auto entry = *found;
    listeners_.erase(found);
    entry->id = 0;
    ended_.wait(lock, [&] {
      return std::all_of(entry->running.begin(), entry->running.end(),
                         [](auto thread) { return thread == std::this_thread::get_id(); });
    });
    return true;
  }

  bool empty() const {
    std::lock_guard lock(mutex_);
    return listeners_.empty();
  }

  void operator()(Args... args) {
    std::unique_lock lock(mutex_);
    auto now = listeners_;
    for (auto& entry : now) {
      auto& running = entry->running;
      auto self = std::this_thread::get_id();
      if (!entry->id || std::find(running.begin(), running.end(), self) != running.end()) continue;
      running.push_back(self);
      lock.unlock();
      try {
        entry->call(args...);
      } catch (...) {
        log::currentException();
      }
      lock.lock();
      running.erase(std::find(running.begin(), running.end(), self));
      ended_.notify_all();
    }
  }

 private:
  struct Entry {
    ListenerId id;  // 0 once removed
    Listener call;
    std::vector<std::thread::id> running;
  };

  mutable std::mutex mutex_;
  std::condition_variable ended_;
  std::vector<std::shared_ptr<Entry>> listeners_;
  ListenerId lastId_ = 0;
};

}  // namespace engine
