#include "engine/frame/dispatcher.h"

#include "engine/base/log.h"
#include "engine/frame/frame.h"

namespace engine {

namespace {

std::mutex lock;
auto& posted = *new std::vector<std::function<void()>>;  // never freed: the program may end first

auto takePosted() {
  std::lock_guard guard(lock);
  return std::exchange(posted, {});
}

void runPosted() {
  for (auto& action : takePosted()) {
    guarded({}, action);
    action = nullptr;  // what it holds goes before the next one runs
  }
}

const FrameStep logStep(Phase::Dispatch, &log::deliverWaiting, dispatch_order::Log);
const FrameStep dispatchStep(Phase::Dispatch, &runPosted, dispatch_order::Posted);
const FrameStep dropStep(
    Phase::ShutDown, [] { takePosted(); }, shut_down_order::Posted);

}  // namespace

void post(std::function<void()> action) {
  std::lock_guard guard(lock);
  posted.push_back(std::move(action));
}

}  // namespace engine
