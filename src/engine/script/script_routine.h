// Routines whose steps a script function takes: it runs as a coroutine, and each
// `coroutine.yield(wait)` waits as `co_await` does in C++. Without a wait it lasts until the next
// frame. The call answers what the wait has brought, or nil and the text of the failure.
//
// Where C++ asks for a Routine, a script passes the function itself.
#pragma once

#include "engine/frame/routine.h"
#include "engine/script/script_value.h"

namespace engine {

Routine makeRoutine(const ScriptFunction& function);

}  // namespace engine
