// Which animations of a skeleton play, and which come next.
#pragma once

#include "engine/animation/skeleton.h"
#include "engine/base/event.h"

namespace engine {

// One animation on a track.
class TrackEntry final : public Object {
 public:
  static void describe(Class<TrackEntry>& c);

  bool loops() const { return loops_; }
  float time() const { return static_cast<float>(time_); }  // through all loops

  Event<TrackEntry&> completed;  // once per loop
  Event<TrackEntry&> ended;      // another one has taken its place, or its track was cleared

 private:
  friend class SkeletonTracks;
  template <class T, class... A>
  friend Ref<T> make(A&&...);
  TrackEntry() = default;

  bool isOver() const;
  double nextPassEnd() const;

  const SkeletonAnimation* animation_ = nullptr;  // none only waits, or leads to the setup pose
  bool toSetupPose_ = false;
  bool loops_ = false;
  double startsAt_ = 0;  // in the time of the entry before it
  float mix_ = 0;
  double time_ = 0;
  int passes_ = 0;              // completed ones
  bool passStarts_ = true;      // an event at the start of the pass is still to come
  std::vector<BonePose> from_;  // where the skeleton was when it began
};

class SkeletonTracks final : public Object {
 public:
  static void describe(Class<SkeletonTracks>& c);
  explicit SkeletonTracks(Skeleton* skeleton) : skeleton_(skeleton) {}

  // Seconds in which a new animation takes over from the pose before it.
  float defaultMix = 0;

  // In place of all on the track. Throws std::invalid_argument for an unknown animation.
  TrackEntry* set(int track, const std::string& animation, bool loops);
  // After the last one on the track: so many seconds after its end, or the end of its present loop.
  // Nothing after it leaves the last pose. Throws like `set`.
  TrackEntry* add(int track, const std::string& animation, bool loops, float delay);
  // The skeleton stays as it is.
  void clear(int track);
  void clear();
  // Leads everything back to the setup pose.
  void setEmpty(float mix);

  Event<TrackEntry&> completed;
  Event<TrackEntry&, const std::string&> event;  // with its name

  // Goes on, tells what lies on the way, and poses the skeleton.
  void advance(float seconds);
  // Ends all, a step that runs as well, and tells nobody.
  void stop();

 private:
  struct Track {
    Ref<TrackEntry> current;
    std::vector<Ref<TrackEntry>> next;
  };
  Track& trackAt(int index);
  Ref<TrackEntry> entry(const std::string& animation, bool loops) const;
  void start(int track, Ref<TrackEntry> entry);
  void advance(int track, double seconds);
  void tellEvents(int track, TrackEntry& entry, double to);
  void pose(const TrackEntry& entry);

  Ref<Skeleton> skeleton_;
  std::vector<Track> tracks_;
};

}  // namespace engine
