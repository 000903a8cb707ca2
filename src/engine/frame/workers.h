// The program's own threads for short pieces of work.
#pragma once

#include "engine/base/threads.h"

namespace engine {

// Completions run on the main thread, in the next dispatcher pass. When the program ends, what
// hasn't begun is dropped.
WorkerPool& workers();

}  // namespace engine
