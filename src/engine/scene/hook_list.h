// The components that have a hook for one step of the frame.
#pragma once

#include "engine/scene/component.h"

namespace engine {

// In the order in which they were created. The list may change while it runs: who comes in behind
// the running one still has its turn.
class HookList {
 public:
  void add(Component& component);
  void remove(Component& component);
  bool empty() const { return entries_.empty(); }
  ObjectId newest() const { return empty() ? 0 : entries_.back().id; }

  template <class Call>
  void run(Call call) {
    for (next_ = 0; next_ < std::ssize(entries_);) {
      if (Component* component = entries_[next_++].component) call(*component);
    }
    next_ = 0;
    if (std::exchange(hasGaps_, false)) {
      std::erase_if(entries_, [](const Entry& entry) { return !entry.component; });
    }
  }

 private:
  struct Entry {
    ObjectId id;
    Component* component;  // none once it has been removed
  };
  std::vector<Entry>::iterator find(ObjectId id);

  std::vector<Entry> entries_;
  ptrdiff_t next_ = 0;  // whose turn it is next, while the list runs
  bool hasGaps_ = false;
};

}  // namespace engine
