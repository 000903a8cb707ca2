#include <benchmark/benchmark.h>

#include "engine/animation/director.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "media/timeline/object_clips.h"

namespace kvrn {
namespace {

// A clip of one of the three kinds that do something in every frame.
Ref<TimelineClipAsset> makeMove(int kind, Director& director) {
  auto object = [&, place = 0.f](const std::string& name) mutable {
    SceneObject* made = SceneObject::create(name, &director.transform());
    made->transform().makeRect().setAnchoredPosition({place += 100, 0});
    return ExposedReference{"", made};
  };
  if (kind == 0) {
    auto move = make<RelativeMoveAsset>();
    move->m_EndPos = {100, 100, 0};
    move->m_TargetObj = object("Runner");
    return move;
  }
  if (kind == 1) {
    auto move = make<TranMoveAsset>();
    move->m_FromObject = object("From");
    move->m_ToObject = object("To");
    move->m_MyObject = object("Runner");
    return move;
  }
  auto move = make<BezierMoveAsset4>();
  for (int i = 0; i < 4; ++i) move->points[i] = object("Point");
  move->m_TargetObject = object("Runner");
  return move;
}

// One frame of a timeline with so many tracks, each with ten clips in a row.
void playTimeline(benchmark::State& state) {
  auto* director = SceneObject::create("Stage")->add<Director>();
  auto timeline = make<Timeline>();
  for (int i = 0; i < state.range(0); ++i) {
    auto track = make<Track>();
    const Ref<TimelineClipAsset> move = makeMove(i % 3, *director);
    for (double start = 0; start < 10; ++start) {
      track->clips.push_back({.start = start, .duration = 1, .asset = move});
    }
    timeline->tracks.push_back(track);
  }
  timeline->setDuration(10);
  director->wrapMode = Director::WrapMode::Loop;
  director->play(timeline);
  for (auto _ : state) FrameLoop::step(1 / 60.0);
  LifeCycle::destroyAll();
}
BENCHMARK(playTimeline)->ArgName("tracks")->Arg(0)->Arg(50)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace kvrn
