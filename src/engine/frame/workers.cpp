/*
 * Builds two separate pools, each at its first use, so long jobs don't hold up short ones; the
 * ShutDown step stops both in turn.
 */
#include "engine/frame/workers.h"

#include "engine/frame/dispatcher.h"
#include "engine/frame/frame.h"

namespace engine {
namespace {

const FrameStep joinWorkers(
    Phase::ShutDown,
    [] {
      workers().stop();
      slowWorkers().stop();
    },
    shut_down_order::Workers);

}  // namespace

WorkerPool& workers() {
  static WorkerPool pool(4, post);
  return pool;
}

WorkerPool& slowWorkers() {
  static WorkerPool pool(4, post);
  return pool;
}

}  // namespace engine
