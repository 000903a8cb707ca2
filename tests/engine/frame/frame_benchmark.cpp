/*
 * Measures a frame with nothing to do, a frame with thousands of tweens, sequences or routines
 * under way, and the cost of starting these anew. What a benchmark needs is built before its timed
 * loop, and the large sets are taken down after it: the frame loop is shared, so leftovers would
 * slow down the benchmarks that follow. Tweens that last 1e6 s don't end while they are measured.
 */
#include <benchmark/benchmark.h>

#include "engine/frame/frame.h"
#include "engine/frame/routine.h"
#include "engine/frame/sequence.h"
#include "engine/frame/transform_tweens.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

constexpr int kCount = 5000;

void emptyFrame(benchmark::State& state) {
  for (auto _ : state) FrameLoop::step(1e-6);
}
BENCHMARK(emptyFrame);

void frameWithTweens(benchmark::State& state) {
  std::vector<Ref<Tween>> tweens;
  for (int i = 0; i < kCount; ++i) {
    tweens.push_back(tweenLocalPosition(SceneObject::create()->transform(), {1, 2, 3}, 1e6f));
  }
  for (auto _ : state) FrameLoop::step(1e-3);
  for (auto& tween : tweens) destroy(tween->target());
  // Destroying takes effect in a frame, so one more is run, without time passing and outside the
  // measured loop.
  FrameLoop::step(0);
}
BENCHMARK(frameWithTweens)->Unit(benchmark::kMicrosecond);

void frameWithSequences(benchmark::State& state) {
  std::vector<Ref<Sequence>> sequences;
  // Two tweens go into each sequence, so half as many sequences give the same 5000 tweens as
  // above.
  for (int i = 0; i < kCount / 2; ++i) {
    Transform& transform = SceneObject::create()->transform();
    auto sequence = make<Sequence>();
    sequence->append(tweenLocalPosition(transform, {1, 2, 3}, 1e6f));
    sequence->join(tweenScale(transform, {1, 2, 3}, 1e6f));
    sequences.push_back(sequence);
  }
  for (auto _ : state) FrameLoop::step(1e-3);
  for (auto& sequence : sequences) sequence->kill();
  FrameLoop::step(0);
}
BENCHMARK(frameWithSequences)->Unit(benchmark::kMicrosecond);

// Waits for one frame after another and never ends by itself, so it has to be stopped or go with
// its owner.
Routine everyFrame() {
  for (;;) co_await nextFrame();
}

void frameWithRoutines(benchmark::State& state) {
  std::vector<RoutineHandle> routines;
  for (int i = 0; i < kCount; ++i) routines.push_back(runRoutine(everyFrame()));
  for (auto _ : state) FrameLoop::step(1e-6);
  for (auto& routine : routines) stopRoutine(routine);
  FrameLoop::step(0);
}
BENCHMARK(frameWithRoutines)->Unit(benchmark::kMicrosecond);

void startAndEndATween(benchmark::State& state) {
  Transform& transform = SceneObject::create()->transform();
  for (auto _ : state) {
    // With a duration of 0 the tween ends in the very next step, so tweens don't pile up over the
    // rounds.
    tweenLocalPosition(transform, {1, 2, 3}, 0);
    FrameLoop::step(1e-6);
  }
}
BENCHMARK(startAndEndATween);

// One of many objects with tweens and a routine glides anew, or is hidden and shown.
class Card : public Component {
 public:
  static void describe(Class<Card>& c) { c.name("Bench.Card").base<Component>(); }
};

// Builds 5000 cards below one table, each with a long tween and an endless routine. The destructor
// destroys only the table, the parent of the cards, and runs a frame to carry that out.
struct Cards {
  std::vector<Ref<Card>> all;
  Cards() {
    SceneObject* table = SceneObject::create();
    for (int i = 0; i < kCount; ++i) {
      all.push_back(SceneObject::create("", &table->transform())->add<Card>());
      tweenLocalPosition(all[i]->transform(), {1, 2, 3}, 1e6f);
      startRoutine(*all[i], everyFrame());
    }
  }
  ~Cards() {
    destroy(&all[0]->transform().parent()->object());
    FrameLoop::step(0);
  }
};

void glideAnew(benchmark::State& state) {
  Cards cards;
  size_t i = 0;
  for (auto _ : state) {
    // Takes the cards in turn, beginning with 1 and coming to 0 when i reaches 5000.
    Transform& card = cards.all[++i % kCount]->transform();
    // Without this the card would gather one more tween in every round.
    killTweens(card);
    tweenLocalPosition(card, {1, 2, 3}, 1e6f);
    // A frame runs once in 5000 rounds, so its cost is spread thinly over the restarts being
    // measured.
    if (i % kCount == 0) FrameLoop::step(1e-3);
  }
}
BENCHMARK(glideAnew);

void hideAndShow(benchmark::State& state) {
  Cards cards;
  size_t i = 0;
  for (auto _ : state) {
    Card& card = *cards.all[++i % kCount];
    card.object().setActive(false);
    card.object().setActive(true);
    startRoutine(card, everyFrame());
    if (i % kCount == 0) FrameLoop::step(1e-3);
  }
}
BENCHMARK(hideAndShow);

}  // namespace
}  // namespace engine
