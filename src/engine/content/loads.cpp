#include "engine/content/loads.h"

#include "engine/base/log.h"
#include "engine/content/load_gate.h"
#include "engine/frame/frame.h"
#include "engine/frame/workers.h"

namespace engine {

namespace {

struct Pending {
  std::string name;
  Ref<Operation> operation;
  std::function<bool()> isReady;
  Loads::Finish finish;
  int64_t number;        // in the order in which they were begun
  bool isLarge = false;  // the time of a frame wasn't enough for it

  // The one that was begun first ends first. But nobody waits for all of a large one: it lets a
  // hundred others pass.
  int64_t turn() const { return isLarge ? number + 100 : number; }
};

std::vector<Pending>& pending() {
  static std::vector<Pending> loads;
  return loads;
}

// How long the loads of one frame go on with work that can wait.
constexpr std::chrono::milliseconds kTimeInFrame(4);
std::chrono::steady_clock::time_point timeEnds, workBegan;
bool isFirstWork = true;

int64_t newest = 0;    // the number of the load that was begun last
int64_t asked = 0;     // the number of the one whose turn it is, or 0
bool hadTime = false;  // the same one, in this frame

// True once the load has ended.
bool advance(Pending& load) {
  auto answer = LoadGate::ask(load.name);
  if (answer == LoadGate::Answer::Wait) return false;
  if (answer == LoadGate::Answer::Go) {
    bool isReady = true, success = false;
    guarded(load.operation, [&] {
      isReady = load.isReady();
      if (isReady) success = load.finish();
    });
    if (!isReady) return false;
    load.operation->finish(success);
  }
  load.operation->finish(false);
  return true;
}

const FrameStep finishLoads(
    Phase::Device,
    [] {
      workBegan = std::chrono::steady_clock::now();
      timeEnds = workBegan + kTimeInFrame;
      isFirstWork = true;
      // What is begun meanwhile waits for the next frame.
      auto loads = std::exchange(pending(), {});
      std::ranges::sort(loads, {}, &Pending::turn);
      for (Pending& load : loads) {
        asked = load.number;
        hadTime = false;
        if (advance(load)) continue;
        load.isLarge |= hadTime;
        pending().push_back(std::move(load));
      }
      asked = 0;
    },
    device_order::Loads);

}  // namespace

void Loads::add(const std::string& name, Ref<Operation> operation, std::function<bool()> isReady,
                Finish finish) {
  pending().push_back(
      {name, std::move(operation), std::move(isReady), std::move(finish), ++newest});
}

void Loads::add(const std::string& name, Ref<Operation> operation,
                std::function<Finish()> prepare) {
  auto prepared = inBackground(std::move(prepare));
  add(
      name, std::move(operation), [prepared] { return isReady(prepared); },
      [prepared] { return prepared.get()(); });
}

Ref<Loading> Loads::add(const std::string& name, std::function<bool()> isReady, MakeObject make) {
  auto loading = engine::make<Loading>();
  add(name, loading, std::move(isReady), [loading, make = std::move(make)] {
    loading->object_ = make();
    return loading->object_ != nullptr;
  });
  return loading;
}

Ref<Loading> Loads::add(const std::string& name, std::function<MakeObject()> prepare) {
  auto prepared = inBackground(std::move(prepare));
  return add(
      name, [prepared] { return isReady(prepared); }, [prepared] { return prepared.get()(); });
}

bool Loads::hasTime() {
  if (!usesThreads_) return true;
  // It may take as long as the last one.
  const auto now = std::chrono::steady_clock::now();
  const auto last = now - std::exchange(workBegan, now);
  const bool hasTime = std::exchange(isFirstWork, false) || now + last < timeEnds;
  hadTime |= hasTime;
  return hasTime;
}

// Or the files of the second load could be read before those of the first, which are known later.
void Loads::run(std::function<void()> work) {
  workers().run(std::move(work), asked > 0 ? asked : newest + 1);
}

}  // namespace engine
