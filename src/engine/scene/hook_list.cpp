#include "engine/scene/hook_list.h"

namespace engine {

std::vector<HookList::Entry>::iterator HookList::find(ObjectId id) {
  return std::lower_bound(entries_.begin(), entries_.end(), id,
                          [](const Entry& entry, ObjectId id) { return entry.id < id; });
}

void HookList::add(Component& component) {
  ObjectId id = component.id();
  auto place = entries_.empty() || entries_.back().id < id ? entries_.end() : find(id);
  if (place != entries_.end() && place->id == id) {
    place->component = &component;
    return;
  }
  if (place - entries_.begin() < next_) ++next_;
  entries_.insert(place, {id, &component});
}

void HookList::remove(Component& component) {
  auto place = find(component.id());
  if (place == entries_.end() || place->id != component.id()) return;
  place->component = nullptr;
  hasGaps_ = true;
}

}  // namespace engine
