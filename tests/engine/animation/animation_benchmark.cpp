#include <benchmark/benchmark.h>

#include "engine/animation/clip_player.h"
#include "engine/animation/state_machine.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"

namespace engine {
namespace {

// What a moving card or widget has: place, turn and size, each with a few keys, and a fading part.
Ref<Clip> makeClip() {
  auto clip = make<Clip>();
  clip->wrapMode = WrapMode::Loop;
  const Curve curve({{0, 0}, {0.3, 1, 2, 2}, {0.7, -1, 1, 1}, {1, 0}});
  for (const char* field : {"localPosition.x", "localPosition.y", "localPosition.z", "localEuler.z",
                            "localScale.x", "localScale.y", "localScale.z"}) {
    clip->add({"Body", "Transform", field, curve});
  }
  clip->add({"", "ClipPlayer", "playsAutomatically", curve});
  return clip;
}

// One frame of so many running clips.
void playClips(benchmark::State& state) {
  Ref<Clip> clip = makeClip();
  for (int64_t i = 0; i < state.range(0); ++i) {
    SceneObject* object = SceneObject::create();
    SceneObject::create("Body", &object->transform());
    auto* player = object->add<ClipPlayer>();
    player->setDefaultClip(clip);
    player->play();
  }
  for (auto _ : state) FrameLoop::step(0.016);
  LifeCycle::destroyAll();
}
BENCHMARK(playClips)->Arg(0)->Arg(200)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
