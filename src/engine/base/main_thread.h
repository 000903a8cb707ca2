// Which thread runs the frames.
#pragma once

namespace engine {

// The thread that started the program, unless another one has taken its place.
bool onMainThread();

// From now on the calling thread is the main thread.
void becomeMainThread();

}  // namespace engine
