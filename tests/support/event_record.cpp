/*
 * Gathers texts under a mutex; take() hands them over in order and leaves the list empty.
 */
#include "support/event_record.h"

void EventRecord::add(std::string text) {
  std::lock_guard lock(mutex_);
  texts_.push_back(std::move(text));
}

std::vector<std::string> EventRecord::take() {
  std::lock_guard lock(mutex_);
  return std::exchange(texts_, {});
}
