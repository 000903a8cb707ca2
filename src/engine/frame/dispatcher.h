// Brings work to the main thread.
#pragma once

#include <functional>

#include "engine/frame/routine.h"

namespace engine {

// Runs an action on the main thread, in the next dispatcher pass; one posted during a pass waits
// for the next. Any thread may post. Actions run in the order in which they were posted.
void post(std::function<void()> action);

// Starts a routine in the next dispatcher pass. It belongs to no component.
RoutineHandle runRoutine(Routine routine);

}  // namespace engine
