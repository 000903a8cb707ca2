/*
 * Drives the engine frame by frame. Static FrameStep objects enter their functions in a list per
 * phase, sorted by order; each frame advances the clock and then runs the phases in turn. Fixed
 * steps run as often as game time demands, perhaps not at all. Quitting only sets a flag, so the
 * current frame is finished before the loop shuts down.
 */
#include "engine/frame/frame.h"

#include <array>
#include <chrono>
#include <limits>
#include <thread>

#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/frame/clock.h"
#include "engine/scene/life_cycle.h"

namespace engine {

namespace {

constexpr double kFixedStep = 0.02;
// After a longer break the game doesn't try to catch up.
constexpr double kLongestRealFrame = 1.0 / 3;
constexpr int kUsualFrameRate = 60;

struct Step {
  void (*run)();
  int order;
};

std::vector<Step>& stepsOf(Phase phase) {
  // Made on first use, because steps register from static objects of other files, whose order of
  // construction isn't fixed.
  static std::array<std::vector<Step>, static_cast<size_t>(Phase::ShutDown) + 1> steps;
  return steps[static_cast<size_t>(phase)];
}

void run(Phase phase) {
  for (const Step& step : stepsOf(phase)) guarded({}, step.run);
}

void runFixedSteps() {
  // Counted rather than summed, so no rounding error builds up. At a game time of 0.05 two steps
  // are done, and the third waits for 0.06.
  static int64_t done = 0;
  // The sum of many frame times may fall short by a hair.
  const double now = clock().preciseTime() + 1e-9;
  for (; (done + 1) * kFixedStep <= now; ++done) run(Phase::FixedStep);
}

void runPhases() {
  for (int phase = 0; phase < static_cast<int>(Phase::ShutDown); ++phase) {
    if (static_cast<Phase>(phase) == Phase::FixedStep)
      runFixedSteps();
    else
      run(static_cast<Phase>(phase));
  }
  // After the phases, so that changes made in this frame are saved with it.
  guarded({}, [] { settings().saveIfChanged(); });
}

bool isQuitting = false;

// The objects know nothing of the frame that drives them.
const FrameStep lifeCycle[] = {
    {Phase::Device, [] { LifeCycle::beginFrame(clock().preciseTime()); }, device_order::Messages},
    {Phase::Device, &LifeCycle::changeScenes, device_order::Scenes},
    {Phase::Start, &LifeCycle::start},
    {Phase::FixedStep, &LifeCycle::fixedStep},
    {Phase::Update, &LifeCycle::update, update_order::Components},
    {Phase::LateUpdate, &LifeCycle::lateUpdate, late_update_order::Components},
    {Phase::Destroy, &LifeCycle::destroyDoomed},
};

}  // namespace

FrameStep::FrameStep(Phase phase, void (*run)(), int order) {
  auto& steps = stepsOf(phase);
  // Finds the place behind all steps of the same or a lower order, so a step with the same order
  // can only be the one just before. With 0 and 2 present, 1 goes between them and another 2
  // throws.
  auto after = std::upper_bound(steps.begin(), steps.end(), order,
                                [](int order, const Step& step) { return order < step.order; });
  if (after != steps.begin() && std::prev(after)->order == order) {
    throw std::logic_error("two steps of phase " + std::to_string(static_cast<int>(phase)) +
                           " have the order " + std::to_string(order));
  }
  steps.insert(after, {run, order});
}

void FrameLoop::step(double seconds) {
  // No cap here: the frame takes exactly the time asked for, times the scale.
  clock().advance(seconds, std::numeric_limits<double>::infinity());
  runPhases();
}

int FrameLoop::run(std::optional<double> fixedSeconds) {
  while (fixedSeconds && !isQuitting) step(*fixedSeconds);
  // Read just before the loop, so the first frame doesn't count the time spent starting up.
  int64_t last = clock().stopwatch();
  while (!isQuitting) {
    int64_t now = clock().stopwatch();
    double seconds = static_cast<double>(now - last) * 1e-7;
    last = now;
    clock().advance(seconds, kLongestRealFrame);
    runPhases();

    // Drawing usually waits for the screen; without one, the frame rate ends here.
    int rate = clock().targetFrameRate() > 0 ? clock().targetFrameRate() : kUsualFrameRate;
    // What remains of the frame in steps of 100 ns: at 60 frames per second 166,666 less the time
    // used. A frame that took longer gives a negative number and no sleep.
    int64_t left = 10'000'000 / rate - (clock().stopwatch() - now);
    if (left > 0) std::this_thread::sleep_for(std::chrono::nanoseconds(left * 100));
  }
  shutDown();
  return 0;
}

void FrameLoop::quit() {
  if (!std::exchange(isQuitting, true) && quitHeard) quitHeard();
}

bool FrameLoop::quitting() { return isQuitting; }

void FrameLoop::shutDown() {
  static bool isDown = false;
  // The flag is set before the work, so a quit hook that calls this again returns at once.
  if (std::exchange(isDown, true)) return;
  guarded({}, &LifeCycle::quit);
  guarded({}, &LifeCycle::destroyAll);
  // Comes after the quit hooks and the destruction of objects, so settings changed there are still
  // written.
  settings().save();
  ::engine::run(Phase::ShutDown);
}

}  // namespace engine
