// Clips on a timeline, played on the object that is bound to their track.
#pragma once

#include "engine/animation/clip.h"
#include "engine/animation/timeline.h"

namespace engine {

class AnimationClipAsset final : public TimelineClipAsset {
 public:
  static void describe(Class<AnimationClipAsset>& c);

  Ref<Clip> clip;

  Ref<TimelineBehaviour> makeBehaviour(Director& director) const override;
};

// Takes any object, or a component of it.
class AnimationTrack final : public Track {
 public:
  static void describe(Class<AnimationTrack>& c);
};

}  // namespace engine
