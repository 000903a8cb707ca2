// Sequences: tracks of clips, each doing its work on time.
#pragma once

#include "engine/object/asset.h"

namespace engine {

class Director;
class SceneObject;

// What a hook is told.
struct TimelineStep {
  Director& director;
  int64_t frame;    // the number of the frame
  float seconds;    // 0 while the time stands; in "pauses" 0 unless the clip has come to its end
  bool isPlaying;   // false in "pauses"
  double time;      // of the clip; in "pauses" its whole duration once it has come to its end
  double duration;  // of the clip
};

// What a clip does while a director plays; made for each play and each clip.
class TimelineBehaviour : public Object {
 public:
  static void describe(Class<TimelineBehaviour>& c);

  virtual void onCreated(const TimelineStep&) {}
  virtual void onStarts(const TimelineStep&) {}  // the playhead comes in, or goes on there
  virtual void prepare(const TimelineStep&) {}
  virtual void process(const TimelineStep&, Object* /*bound*/) {}
  virtual void onPauses(const TimelineStep&) {}  // it leaves, or stops there
  virtual void onGraphStops() {}
  virtual void onGraphDestroyed() {}
};

// Runs after the clips of its track.
class TrackMixer : public Object {
 public:
  static void describe(Class<TrackMixer>& c);

  struct Input {
    float weight = 0;  // above 0 while the clip is active
    Ref<TimelineBehaviour> behaviour;
  };
  virtual void process(const TimelineStep& step, Object* bound,
                       const std::vector<Input>& clips) = 0;
};

// What stands on a clip, as authored.
class TimelineClipAsset : public Asset {
 public:
  static void describe(Class<TimelineClipAsset>& c);

  virtual Ref<TimelineBehaviour> makeBehaviour(Director& director) const = 0;
};

// An object that the director knows by a name, else the one given here.
struct ExposedReference {
  static void describe(Class<ExposedReference>& c);

  std::string name;
  Ref<Object> object;

  Object* resolve(const Director& director) const;
  SceneObject* resolveObject(const Director& director) const;
};

struct TimelineClip {
  static void describe(Class<TimelineClip>& c);

  double start = 0, duration = 0;  // seconds of the timeline
  double timeScale = 1;            // how fast the time of the clip runs
  Ref<TimelineClipAsset> asset;
  std::string displayName;

  double end() const { return start + duration; }
};

// Its name is that of the stream that objects are bound to. This one takes clips of any kind.
class Track : public Asset {
 public:
  static void describe(Class<Track>& c);

  std::vector<TimelineClip> clips;

  // None when the clips are all there is to do.
  virtual Ref<TrackMixer> makeMixer(Director&, int /*clipCount*/) { return nullptr; }
};

class Timeline final : public Asset {
 public:
  static void describe(Class<Timeline>& c);

  std::vector<Ref<Track>> tracks;

  // Until the last clip ends, unless it was set.
  double duration() const;
  void setDuration(double seconds) { duration_ = seconds; }

 private:
  double duration_ = 0;
};

}  // namespace engine
