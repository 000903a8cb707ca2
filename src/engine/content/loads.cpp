#include "engine/content/loads.h"

#include <future>

#include "engine/base/log.h"
#include "engine/content/load_gate.h"
#include "engine/frame/frame.h"
#include "engine/frame/workers.h"

namespace engine {

namespace {

struct Pending {
  std::string name;
  Ref<Operation> operation;
  std::future<Loads::Finish> prepared;
};

std::vector<Pending>& pending() {
  static std::vector<Pending> loads;
  return loads;
}

bool usesThreads = false;

// True once the load has ended.
bool advance(Pending& load) {
  auto answer = LoadGate::ask(load.name);
  if (answer == LoadGate::Answer::Wait) return false;
  if (answer == LoadGate::Answer::Go) {
    if (load.prepared.wait_for(std::chrono::seconds(0)) == std::future_status::timeout)
      return false;
    bool success = false;
    guarded(load.operation, [&] { success = load.prepared.get()(); });
    load.operation->finish(success);
  }
  load.operation->finish(false);
  return true;
}

const FrameStep finishLoads(
    Phase::Device,
    [] {
      // What is begun meanwhile waits for the next frame.
      auto loads = std::exchange(pending(), {});
      std::erase_if(loads, advance);
      pending().insert(pending().begin(), std::make_move_iterator(loads.begin()),
                       std::make_move_iterator(loads.end()));
    },
    device_order::Loads);

}  // namespace

void Loads::add(const std::string& name, Ref<Operation> operation,
                std::function<Finish()> prepare) {
  std::future<Finish> prepared;
  if (usesThreads) {
    auto task = std::make_shared<std::packaged_task<Finish()>>(std::move(prepare));
    prepared = task->get_future();
    workers().run([task] { (*task)(); });
  } else {
    prepared = std::async(std::launch::deferred, std::move(prepare));
  }
  pending().push_back({name, std::move(operation), std::move(prepared)});
}

Ref<Loading> Loads::add(const std::string& name, std::function<MakeObject()> prepare) {
  auto loading = make<Loading>();
  add(name, loading, [loading, prepare = std::move(prepare)]() -> Finish {
    return [loading, make = prepare()] {
      loading->object_ = make();
      return loading->object_ != nullptr;
    };
  });
  return loading;
}

void Loads::useThreads(bool use) { usesThreads = use; }

}  // namespace engine
