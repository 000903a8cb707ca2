// Shows a recorded movement in another place.
//
//   map_ = mapStretch(recordedStart, recordedEnd, newStart, newEnd);
//   deform_.start();
//   ...
//   void onLateUpdate() override { deform_.apply(transform(), map_); }  // once clips have written
#pragma once

#include <optional>

#include "engine/scene/transform.h"

namespace kvrn {

using namespace engine;

// Tells what an animation has written from what was shown last: when it has ended, or leaves an
// axis out, the recorded value stays, and isn't carried on again and again.
class PositionDeform {
 public:
  // The next movement begins.
  void start() { isNew_ = true; }
  // Until the first value comes, the object's place now stands for this recorded one.
  void start(const Transform& transform, Vec3 recorded);

  // The map works on places below the parent or, with `inWorld`, on those of the world.
  void apply(Transform& transform, const Mat4& map, bool inWorld = false);

 private:
  Vec3 recorded_{0};
  std::optional<Vec3> shown_;
  bool isNew_ = false;
};

}  // namespace kvrn
