// The components that have a hook for one step of the frame.
#pragma once

#include "engine/scene/component.h"

namespace engine {

// In the order in which they were created. The list may change while it runs.
class HookList {
 public:
  void add(Component& component);
  void remove(Component& component);
  bool empty() const { return entries_.empty(); }

  // Who comes in behind the running one still has its turn.
  template <class Call>
  void run(Call call) {
    hasNew_ = false;
    for (next_ = 0; next_ < std::ssize(entries_);) {
      Entry& entry = entries_[next_++];
      entry.isNew = false;
      if (entry.component) call(*entry.component);
    }
    next_ = 0;
    closeGaps();
  }

  // Only those that have had no turn since they came in; who comes in meanwhile waits for the next
  // call. False without any.
  template <class Call>
  bool runNew(Call call) {
    const std::vector<ObjectId> newcomers = findNew();
    for (ObjectId id : newcomers) {
      Entry& entry = *find(id);
      if (entry.component && std::exchange(entry.isNew, false)) call(*entry.component);
    }
    closeGaps();
    return !newcomers.empty();
  }

 private:
  struct Entry {
    ObjectId id;
    Component* component;  // none once it has been removed
    bool isNew = true;
  };
  std::vector<Entry>::iterator find(ObjectId id);
  std::vector<ObjectId> findNew();
  void closeGaps();

  std::vector<Entry> entries_;
  ptrdiff_t next_ = 0;  // whose turn it is next, while the list runs
  bool hasGaps_ = false, hasNew_ = false;
};

}  // namespace engine
