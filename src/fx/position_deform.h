// Shows a recorded movement in another place.
//
//   map_ = mapStretch(recordedStart, recordedEnd, newStart, newEnd);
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
  // Until the first value comes, the object's place now stands for this recorded one.
  void start(const Transform& transform, Vec3 recorded) {
    recorded_ = recorded;
    shown_ = transform.localPosition();
  }

  // The map works on places below the parent or, with `inWorld`, on those of the world.
  void apply(Transform& transform, const Mat4& map, bool inWorld = false) {
    const Vec3 found = transform.localPosition();
    for (int axis = 0; axis < 3; ++axis) {
      if (!shown_ || found[axis] != (*shown_)[axis]) recorded_[axis] = found[axis];
    }
    if (inWorld) {
      const Transform* parent = transform.parent();
      transform.setPosition(
          transformPoint(map, parent ? parent->pointToWorld(recorded_) : recorded_));
    } else {
      transform.setLocalPosition(transformPoint(map, recorded_));
    }
    shown_ = transform.localPosition();  // as it reads, which may differ by a hair
  }

 private:
  Vec3 recorded_{0};
  std::optional<Vec3> shown_;
};

}  // namespace kvrn
