/*
 * Turns a timeline into running behaviours and drives them from moment to moment. The constructor
 * makes a behaviour for each clip and, where the track wants one, a mixer. `show` compares the
 * playhead with the clips' ranges and sends the hooks in passes, with `isActive` remembering who
 * has been started. A hook may call `end` at any point, so the loops look at `hasEnded_` before
 * they go on.
 */
#include "engine/animation/timeline_graph.h"

#include "engine/animation/director.h"
#include "engine/base/log.h"
#include "engine/frame/clock.h"

namespace engine {

TimelineGraph::TimelineGraph(Director& director, Timeline& timeline)
    : duration(timeline.duration()), director_(director) {
  for (Track* track : timeline.tracks) {
    if (!track) continue;
    TrackRun& run = tracks_.emplace_back();
    run.track = track;
    for (auto& clip : track->clips) {
      ClipRun& made = run.clips.emplace_back(ClipRun{clip.start, clip.end(), clip.timeScale});
      made.behaviour = make<TimelineBehaviour>();  // does nothing, but is active on time
      guarded(track, [&] {
        if (!clip.asset) return;
        if (auto behaviour = clip.asset->makeBehaviour(director)) made.behaviour = behaviour;
        made.behaviour->onCreated(stepOf(made, 0));
      });
    }
    guarded(track,
            [&] { run.mixer = track->makeMixer(director, static_cast<int>(run.clips.size())); });
    if (!run.mixer) continue;
    // Inputs stand in the order of the clips; `show` relies on equal indices when it sets the
    // weights.
    for (auto& clip : run.clips) run.inputs.push_back({0, clip.behaviour});
  }
}

bool TimelineGraph::contains(const ClipRun& clip, double time) const {
  if (time < clip.start) return false;
  // So that the last moment can be shown.
  return time < clip.end || (time == duration && clip.end >= duration);
}

TimelineStep TimelineGraph::stepOf(const ClipRun& clip, float seconds) const {
  return {director_, clock().frame(), seconds, true, clip.time, clip.length()};
}

template <class Call>
void TimelineGraph::each(Call call) {
  for (TrackRun& track : tracks_) {
    for (ClipRun& clip : track.clips) {
      if (hasEnded_) return;
      guarded(track.track, [&] { call(clip); });
    }
  }
}

void TimelineGraph::pause(ClipRun& clip, bool isAtEnd) {
  // Cleared before the hook, so that a hook which ends the graph doesn't pause this clip twice.
  if (!std::exchange(clip.isActive, false)) return;
  if (isAtEnd) clip.time = clip.length();
  TimelineStep step = stepOf(clip, isAtEnd ? lastSeconds_ : 0);
  step.isPlaying = false;
  clip.behaviour->onPauses(step);
}

// Clips may be made faster or slower while they play.
void TimelineGraph::takeTimeScales() {
  for (TrackRun& run : tracks_) {
    // The track may have gained or lost clips since the graph was built; only indices present in
    // both are read.
    const size_t count = run.track ? std::min(run.clips.size(), run.track->clips.size()) : 0;
    for (size_t i = 0; i < count; ++i) run.clips[i].timeScale = run.track->clips[i].timeScale;
  }
}

void TimelineGraph::show(double time, float seconds, bool jumped) {
  if (seconds != 0) lastSeconds_ = seconds;
  takeTimeScales();
  each([&](ClipRun& clip) {
    // All leaving clips pause before any clip starts. Only a playhead that ran past the end counts
    // as finishing: for a clip ending at 5, running to 5.1 does, jumping there doesn't.
    if (!contains(clip, time)) pause(clip, !jumped && time >= clip.end);
  });
  each([&](ClipRun& clip) {
    if (!contains(clip, time)) return;
    // A clip starting at 2 with time scale 2 is at its own time 3 when the timeline shows 3.5.
    clip.time = (time - clip.start) * clip.timeScale;
    if (!std::exchange(clip.isActive, true)) clip.behaviour->onStarts(stepOf(clip, seconds));
  });
  each([&](ClipRun& clip) {
    if (clip.isActive) clip.behaviour->prepare(stepOf(clip, seconds));
  });

  for (TrackRun& track : tracks_) {
    if (hasEnded_) return;
    Object* bound = director_.binding(track.track);
    for (ClipRun& clip : track.clips) {
      if (hasEnded_) return;
      if (!clip.isActive) continue;
      guarded(track.track, [&] { clip.behaviour->process(stepOf(clip, seconds), bound); });
    }
    if (!track.mixer || hasEnded_) continue;
    for (size_t i = 0; i < track.clips.size(); ++i) {
      track.inputs[i].weight = track.clips[i].isActive ? 1 : 0;
    }
    const TimelineStep step{director_, clock().frame(), seconds, true, time, duration};
    guarded(track.track, [&] { track.mixer->process(step, bound, track.inputs); });
  }
}

void TimelineGraph::pause() {
  each([&](ClipRun& clip) { pause(clip, clip.time >= clip.length()); });
}

void TimelineGraph::end() {
  // Hooks below may call `end` again. `hasEnded_` is set only after them, since `each` would
  // otherwise skip them all.
  if (std::exchange(isEnding_, true)) return;
  pause();
  each([](ClipRun& clip) { clip.behaviour->onGraphStops(); });
  each([](ClipRun& clip) { clip.behaviour->onGraphDestroyed(); });
  hasEnded_ = true;
}

std::optional<double> TimelineGraph::firstStart(double from, double to) const {
  std::optional<double> first;
  for (auto& track : tracks_) {
    for (auto& clip : track.clips) {
      // A clip that begins exactly at `from` counts only if the way to `to` would skip it whole.
      // From 1 to 3, an inactive clip from 1 to 1.2 gives 1, while clips starting at 1.5 and 2
      // give 1.5. Clips without length are left out.
      const bool isPassed = clip.end <= to && !contains(clip, to);
      const bool isOnTheWay = clip.start > from ? clip.start < to : clip.start == from && isPassed;
      if (!isOnTheWay || clip.isActive || clip.start >= clip.end) continue;
      if (!first || clip.start < *first) first = clip.start;
    }
  }
  return first;
}

}  // namespace engine
