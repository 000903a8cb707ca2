// A list of listeners that may change while it is being called.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace engine {

using ListenerId = uint64_t;

// Listeners hear in the order in which they were added. One added during a call hears from the next
// call on; one removed during a call is not called any more.
template <class... Args>
class Event {
 public:
  using Listener = std::function<void(Args...)>;

  ListenerId add(Listener listener) {
    listeners_.push_back(std::make_shared<Entry>(Entry{++lastId_, std::move(listener)}));
    return lastId_;
  }

  bool remove(ListenerId id) {
    for (size_t i = 0; i < listeners_.size(); ++i) {
      if (listeners_[i]->id != id) continue;
      // What goes with a listener may remove others: it goes last.
      const auto gone = std::move(listeners_[i]);
      gone->id = 0;
      listeners_.erase(listeners_.begin() + i);
      return true;
    }
    return false;
  }

  void clear() {
    const auto gone = std::exchange(listeners_, {});
    for (auto& entry : gone) entry->id = 0;
  }

  bool empty() const { return listeners_.empty(); }
  size_t size() const { return listeners_.size(); }

  // What a listener throws reaches the caller.
  void operator()(Args... args) const {
    if (listeners_.empty()) return;
    auto now = listeners_;
    for (auto& entry : now) {
      if (entry->id) entry->call(args...);
    }
  }

 private:
  struct Entry {
    ListenerId id;
    Listener call;
  };

  std::vector<std::shared_ptr<Entry>> listeners_;
  ListenerId lastId_ = 0;
};

}  // namespace engine
