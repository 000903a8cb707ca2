/*
 * Swaps replacements in and out of slots and keeps a list of the filled ones, so that those
 * holding script functions can be emptied together.
 */
#include "engine/object/hotfix.h"

#include <vector>

namespace engine {

namespace {
std::vector<HookSlot*>& filledSlots() {
  // Never destroyed: an interpreter may end with the process.
  static auto& slots = *new std::vector<HookSlot*>;
  return slots;
}
}  // namespace

void HookSlot::set(std::shared_ptr<Callable> replacement) {
  auto* next = replacement ? new std::shared_ptr<Callable>(std::move(replacement)) : nullptr;
  auto* before = replacement_.exchange(next, std::memory_order_relaxed);
  // Only a change between empty and filled touches the list, so a slot stands there once.
  if (next && !before) filledSlots().push_back(this);
  if (before && !next) std::erase(filledSlots(), this);
  delete before;
}

void HookSlot::clearScripts() {
  // Walks a copy, since clear() erases the slot from the list itself.
  for (HookSlot* slot : std::vector(filledSlots())) {
    if ((*slot->replacement_.load())->script()) slot->clear();
  }
}

}  // namespace engine
