// What a director has built of a timeline, from one play to its end.
#pragma once

#include "engine/animation/timeline.h"

namespace engine {

class TimelineGraph {
 public:
  // Clips and mixers that fail are logged, and the rest plays.
  TimelineGraph(Director& director, Timeline& timeline);

  // Shows a moment: the clips that the playhead has left hear "pauses", then those that it has
  // entered "starts"; all active ones prepare, and then each track does its work. `jumped` says
  // that the playhead didn't come here by itself.
  void show(double time, float seconds, bool jumped);
  // The active clips pause. Those that are active in the next `show` start again.
  void pause();
  // Everything pauses, stops and is destroyed. A step that runs ends with its present hook.
  void end();

  // Where the first clip starts on the way from one moment to another. A step that stops there lets
  // clips start in the order of their times, however long the frame is.
  std::optional<double> firstStart(double from, double to) const;

  const double duration;
  float speed = 1;
  bool isDone = false;  // the end has been shown

 private:
  struct ClipRun {
    double start, end, timeScale;
    Ref<TimelineBehaviour> behaviour;
    bool isActive = false;
    double time = 0;  // its own, in the last step

    double length() const { return (end - start) * timeScale; }
  };
  struct TrackRun {
    Ref<Track> track;
    std::vector<ClipRun> clips;
    Ref<TrackMixer> mixer;
    std::vector<TrackMixer::Input> inputs;  // of the mixer, one for each clip
  };

  bool contains(const ClipRun& clip, double time) const;
  TimelineStep stepOf(const ClipRun& clip, float seconds) const;
  void takeTimeScales();
  void pause(ClipRun& clip, bool isAtEnd);
  // For every clip, until the graph ends.
  template <class Call>
  void each(Call call);

  Director& director_;
  std::vector<TrackRun> tracks_;
  float lastSeconds_ = 0;  // of the last step that moved
  bool isEnding_ = false;
  bool hasEnded_ = false;
};

}  // namespace engine
