// The program's own threads.
#pragma once

#include "engine/base/threads.h"

namespace engine {

// Completions run on the main thread, in the next dispatcher pass. When the program ends, what
// hasn't begun is dropped.

// For short work that the player waits for, such as what a window needs.
WorkerPool& workers();
// For all that may take its time: packages that are checked and unpacked, pictures that strangers
// send, files that are written. No window waits behind it.
WorkerPool& slowWorkers();

}  // namespace engine
