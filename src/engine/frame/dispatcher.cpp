#include "engine/frame/dispatcher.h"

#include "engine/base/log.h"
#include "engine/frame/frame.h"

namespace engine {

namespace {

std::mutex lock;
std::vector<std::function<void()>> posted;

void runPosted() {
  std::vector<std::function<void()>> now;
  {
    std::lock_guard guard(lock);
    now.swap(posted);
  }
  for (auto& action : now) {
    guarded({}, action);
    action = nullptr;  // what it holds goes before the next one runs
  }
}

const FrameStep logStep(Phase::Dispatch, &log::deliverWaiting, -1);
const FrameStep dispatchStep(Phase::Dispatch, &runPosted);

}  // namespace

void post(std::function<void()> action) {
  std::lock_guard guard(lock);
  posted.push_back(std::move(action));
}

}  // namespace engine
