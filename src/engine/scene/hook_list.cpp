/*
 * Keeps components sorted by id, so that they run in order of creation and can be found by binary
 * search. Removal only empties an entry, which keeps places valid during a run; closeGaps erases
 * the empty ones afterwards.
 */
#include "engine/scene/hook_list.h"

namespace engine {

std::vector<HookList::Entry>::iterator HookList::find(ObjectId id) {
  return std::lower_bound(entries_.begin(), entries_.end(), id,
                          [](const Entry& entry, ObjectId id) { return entry.id < id; });
}

std::vector<ObjectId> HookList::findNew() {
  std::vector<ObjectId> found;
  if (!std::exchange(hasNew_, false)) return found;
  for (const Entry& entry : entries_) {
    if (entry.isNew && entry.component) found.push_back(entry.id);
  }
  return found;
}

void HookList::add(Component& component) {
  hasNew_ = true;
  ObjectId id = component.id();
  auto place = entries_.empty() || entries_.back().id < id ? entries_.end() : find(id);
  if (place != entries_.end() && place->id == id) {
    *place = {id, &component};  // it has left, and is new again
    return;
  }
  // An entry put in before the next turn shifts it. With 2, 5, 9 and 5 running, next_ is 2; adding
  // 3 makes it 3, still 9's turn, where otherwise 5 would run twice.
  if (place - entries_.begin() < next_) ++next_;
  entries_.insert(place, {id, &component});
}

void HookList::remove(Component& component) {
  auto place = find(component.id());
  if (place == entries_.end() || place->id != component.id()) return;
  place->component = nullptr;
  hasGaps_ = true;
}

void HookList::closeGaps() {
  if (!std::exchange(hasGaps_, false)) return;
  std::erase_if(entries_, [](const Entry& entry) { return !entry.component; });
}

}  // namespace engine
