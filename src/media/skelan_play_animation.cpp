/*
 * Fills track 0 of the object's skeleton once, when the component starts, from the names listed by
 * then.
 */
#include "media/skelan_play_animation.h"

#include "engine/animation/canvas_skeleton.h"
#include "engine/animation/world_skeleton.h"
#include "engine/scene/scene_object.h"

namespace kvrn {

void SkelanPlayAnimation::ModifyAnimationLst(const std::vector<std::string>& animationLst) {
  animationNameLst = animationLst;
}

void SkelanPlayAnimation::onStarted() {
  auto* world = object().get<WorldSkeleton>();
  auto* canvas = object().get<CanvasSkeleton>();
  // A WorldSkeleton goes first; with neither kind, tracks is null and the loop doesn't run.
  SkeletonTracks* tracks = world ? world->tracks() : canvas ? canvas->tracks() : nullptr;
  for (size_t i = 0; tracks && i < animationNameLst.size(); ++i) {
    // Only the last name gets true: of three names, 0 and 1 get false and 2 gets true.
    tracks->add(0, animationNameLst[i], i + 1 == animationNameLst.size(), 0);
  }
}

void SkelanPlayAnimation::describe(Class<SkelanPlayAnimation>& c) {
  c.name("SkelanPlayAnimation").base<Component>();
  c.field<&SkelanPlayAnimation::animationNameLst>();
  c.method<&SkelanPlayAnimation::ModifyAnimationLst>();
}

}  // namespace kvrn
