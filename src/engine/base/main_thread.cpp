#include "engine/base/main_thread.h"

#include <atomic>
#include <thread>

namespace engine {
namespace {

std::atomic<std::thread::id>& mainThread() {
  static std::atomic<std::thread::id> id = std::this_thread::get_id();
  return id;
}

// Asked for while the program starts, so that no worker is the first to ask.
[[maybe_unused]] const auto& asked = mainThread();

}  // namespace

bool onMainThread() { return mainThread() == std::this_thread::get_id(); }

void becomeMainThread() { mainThread() = std::this_thread::get_id(); }

}  // namespace engine
