/*
 * Progress reports stay between 0 and 0.99 until the first finish(), which alone sets 1 and fixes
 * success or failure for good.
 */
#include "engine/object/operation.h"

namespace engine {

void Operation::setProgress(float progress) {
  if (!done_) progress_ = std::clamp(progress, 0.f, 0.99f);
}

void Operation::finish(bool success) {
  if (std::exchange(done_, true)) return;
  failed_ = !success;
  progress_ = 1;
}

void Operation::describe(Class<Operation>& c) {
  c.name("Operation").base<Waitable>();
  c.property<&Operation::isDone>();
  c.property<&Operation::failed>();
  c.property<&Operation::progress>();
}

}  // namespace engine
