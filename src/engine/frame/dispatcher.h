// Brings work to the main thread. `runRoutine` (routine.h) does the same with work that takes
// several frames.
#pragma once

#include <functional>

namespace engine {

// Runs an action on the main thread, in the next dispatcher pass; one posted during a pass waits
// for the next. Any thread may post. Actions run in the order in which they were posted.
void post(std::function<void()> action);

}  // namespace engine
