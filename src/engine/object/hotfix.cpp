#include "engine/object/hotfix.h"

#include <algorithm>
#include <vector>

namespace engine {

namespace {
std::vector<HookSlot*>& filledSlots() {
  static std::vector<HookSlot*> slots;
  return slots;
}
}  // namespace

void HookSlot::set(std::shared_ptr<Callable> replacement) {
  auto& filled = filledSlots();
  if (replacement_) {
    delete std::exchange(replacement_, nullptr);
    filled.erase(std::find(filled.begin(), filled.end(), this));
  }
  if (replacement) {
    replacement_ = new std::shared_ptr<Callable>(std::move(replacement));
    filled.push_back(this);
  }
}

void HookSlot::clearScripts() {
  for (HookSlot* slot : std::vector(filledSlots())) {
    if ((*slot->replacement_)->script()) slot->clear();
  }
}

}  // namespace engine
