// What the components that play skeletons have in common.
#pragma once

#include "engine/animation/skeleton_tracks.h"
#include "engine/scene/component.h"

namespace engine {

// A component whose skeleton goes on with each frame; all of them do in the order of their
// creation.
class SkeletonUser {
 public:
  virtual void advance(float seconds) = 0;

 protected:
  ~SkeletonUser() = default;
  // When the component becomes active, and when it ceases to be.
  static void joinFrames(Component& user);
  static void leaveFrames(Component& user);
};

// Skeleton and tracks exist as soon as there is data, also on inactive objects.
class SkeletonPlayer {
 public:
  // What new data begins with.
  std::string animation;
  bool loops = false;
  std::string skin;

  SkeletonData* data() const { return data_; }
  void setData(SkeletonData* data);

  // None without data.
  Skeleton* skeleton() const;
  SkeletonTracks* tracks() const;

  void advance(float seconds);

 private:
  void build() const;

  Ref<SkeletonData> data_;
  // Made when they are first needed: by then all fields of a template have been set.
  mutable Ref<Skeleton> skeleton_;
  mutable Ref<SkeletonTracks> tracks_;
};

}  // namespace engine
